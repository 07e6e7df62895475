#pragma once

#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// From this ratio of width to height on a screen is wide: a tablet's.
constexpr float WideScreenRatio = 0.7f;

/// On a tablet shows all that is in its object larger, in the same room: a list that would leave half of the screen
/// empty.
class WideScreenZoom final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, zoom, leastRatio); }

protected:
    void Created() override;

private:
    void Refresh();

    struct Shape {
        Base::Vector2 low, high, extra;
    };
    float zoom = 1.28f, leastRatio = WideScreenRatio;
    std::optional<Shape> designed;
};

/// On a tablet its object stands elsewhere, so that there is more room for what matters.
class WideScreenPlace final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, anchorMin, anchorMax, position, size, scale, leastRatio); }

protected:
    void Created() override;

private:
    void Refresh();

    std::optional<Base::Vector2> anchorMin, anchorMax, position, size; // as those of its rectangle; none: as on phones
    std::optional<float> scale;
    float leastRatio = WideScreenRatio;
    bool isWide = false;
};

} // namespace Dodi
