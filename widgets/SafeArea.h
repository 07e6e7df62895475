#pragma once

#include "base/Signal.h"
#include "engine/ui/RectTransform.h"

#include <optional>

namespace Dodi {

/// Keeps its object clear of notches and system bars: its anchors are relative to the safe area of the screen. The
/// parent must fill the screen.
class SafeArea final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;

    void Refresh();
    /// Places the object in `area`, in pixels of the screen.
    void ApplySafeArea(Base::Rect area);
    Base::Signal<> SafeAreaApplied;

    void Describe(Base::Fields& f) override { FIELDS(f, ConformX, ConformY, conformYBottom); }

protected:
    void Enabled() override;
    void Disabled() override { changes.Disconnect(); }
    void CopiedFrom(const Component& original) override {
        designedAnchors = static_cast<const SafeArea&>(original).designedAnchors;
    }

private:
    struct Anchors {
        Base::Vector2 low, high;
    };

    bool ConformX = true, ConformY = true;  // false: ignores the safe area in this direction
    bool conformYBottom = true;             // false: ignores it at the lower edge
    std::optional<Anchors> designedAnchors; // those of the template
    Base::Connection changes;
};

} // namespace Dodi
