#pragma once

#include "base/Signal.h"
#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// On a tablet shows all that is in its object larger, in the same room: a list that would leave half of the screen
/// empty.
class WideScreenZoom final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    void Describe(Base::Fields& f) override { FIELDS(f, zoom, leastRatio); }

protected:
    void Enabled() override;
    void Disabled() override { changes.Disconnect(); }

private:
    void Refresh();

    struct Shape {
        Base::Vector2 low, high, extra;
    };
    float zoom = 1.28f, leastRatio = 0.7f; // of the screen's width to its height
    std::optional<Shape> designed;
    Base::Connection changes;
};

} // namespace Dodi
