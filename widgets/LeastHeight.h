#pragma once

#include "base/Math.h"
#include "engine/ui/RectTransform.h"

namespace Dodi {

/// Fills the area between its anchors, and guarantees its children a height of at least `height` canvas units: if
/// notches and system bars leave less, the object is scaled down.
class LeastHeight final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    void Describe(Base::Fields& f) override { FIELDS(f, height); }

protected:
    void Created() override { Update(); }
    void Update() override;

private:
    float height = 0;
    Base::Vector2 lastArea; // between the anchors, in canvas units
};

} // namespace Dodi
