#pragma once

#include "base/Math.h"
#include "engine/ui/RectTransform.h"

namespace Dodi {

/// Fills the area between its anchors, and offers what lies in it at least so much height: where notches and bars leave
/// less, all of that is smaller.
class LeastHeight final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    void Describe(Base::Fields& f) override { FIELDS(f, height); }

protected:
    void Created() override { Update(); }
    void Update() override;

private:
    float height = 0;
    Base::Vector2 filled; // the area for which this was done
};

} // namespace Dodi
