#pragma once

#include "base/Signal.h"
#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// Keeps clear of notches and system bars: its anchors count from the edges of what they leave free. The parent fills
/// the screen.
class SafeArea final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    void Refresh();
    /// Where on the screen it is, in pixels.
    void ApplySafeArea(Base::Rect area);
    Base::Signal<> SafeAreaApplied;

    void Describe(Base::Fields& f) override { FIELDS(f, ConformX, ConformY, conformYBottom); }

protected:
    void Enabled() override;
    void Disabled() override { changes.Disconnect(); }

private:
    struct Anchors {
        Base::Vector2 low, high;
    };

    bool ConformX = true, ConformY = true; // else it reaches from edge to edge
    bool conformYBottom = true;            // else it may reach down to the edge of the screen
    std::optional<Anchors> designed;
    Base::Connection changes;
};

} // namespace Dodi
