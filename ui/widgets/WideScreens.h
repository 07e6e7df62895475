#pragma once

#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// On a tablet shows all that is in its object larger, in the same room: a list that would leave half of the screen
/// empty.
class WideScreenZoom final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, zoom); }

protected:
    void Created() override;

private:
    void Refresh();

    struct Shape {
        Base::Vector2 low, high, extra;
    };
    float zoom = 1.28f;
    std::optional<Shape> designed;
};

/// On a tablet its object stands elsewhere, so that there is more room for what matters.
class WideScreenPlace final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, anchorMin, anchorMax, position, size, scale); }

protected:
    void Created() override;

private:
    void Refresh();

    std::optional<Base::Vector2> anchorMin, anchorMax, position, size; // as those of its rectangle; none: as on phones
    std::optional<float> scale;
    bool isWide = false;
};

} // namespace Dodi
