#pragma once

#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// Shows its object larger on a tablet, in the same area: for a list that would leave half of the screen empty.
class WideScreenZoom final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, zoom); }

protected:
    void Created() override;
    void CopiedFrom(const Component& original) override {
        designed = static_cast<const WideScreenZoom&>(original).designed;
    }

private:
    void Refresh();

    struct Shape {
        Base::Vector2 anchorMin, anchorMax, extraSize;
    };
    float zoom = 1.28f;
    std::optional<Shape> designed; // layout of the template, for phones
};

/// Moves its object on a tablet, so that there is more room for what matters.
class WideScreenPlace final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, anchorMin, anchorMax, position, size, scale); }

protected:
    void Created() override;
    void CopiedFrom(const Component& original) override {
        isWide = static_cast<const WideScreenPlace&>(original).isWide;
    }

private:
    void Refresh();

    // Layout for tablets; nullopt = as on phones. On a tablet, these fields keep the layout for phones meanwhile.
    std::optional<Base::Vector2> anchorMin, anchorMax, position, size;
    std::optional<float> scale;
    bool isWide = false; // the object has the layout for tablets
};

} // namespace Dodi
