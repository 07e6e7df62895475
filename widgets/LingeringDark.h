#pragma once

#include "base/Math.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Dimming around a window. When the window closes, it fades out, and the screen stays dark for a moment: if another
/// window opens, its dimming takes over without a flash, else the screen fades to bright. The old dimming waits up to a
/// second for the new one to begin, so a window that will not be dimmed must disable this component.
class LingeringDark final : public Engine::Component {
public:
    /// Seconds from the closing of a window until the screen is bright, if no other window opens. Animations that the
    /// player should see wait for this time.
    static constexpr float UntilLight = 0.3f;

    /// Removes the remaining dimming at once. For covers that hide the whole screen, and for windows that no other one
    /// follows.
    static void End();
    /// Lets the remaining dimming fade without waiting for another window. For what the player should see at once.
    static void Lift();

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    /// Returns the present color of the dimming, with its alpha.
    Base::Color Shade() const;

    bool lingers = true; // false: takes over from the dimming of the last window, but leaves none
    Base::Color lastShade = Base::Color::Clear; // dimming in the last frame
    bool isFadingIn = false;                    // replaces earlier dimming meanwhile
    double enabledAt = 0;                       // in seconds of the game's clock
};

} // namespace Dodi
