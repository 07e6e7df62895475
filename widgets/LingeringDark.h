#pragma once

#include "base/Math.h"
#include "engine/scene/Component.h"

namespace Dodi {

/// Darkens the screen around a window. When that goes, the screen stays as dark until the next one has come, or grows
/// bright again little by little: nothing flashes in between. It waits for a second. A window that will not get dark
/// switches it off.
class LingeringDark final : public Engine::Component {
public:
    /// Seconds from the end of its window on, when no other one comes. What is to be seen waits for it.
    static constexpr float UntilLight = 0.3f;

    /// Something covers all of the screen, and another one will be there when it goes.
    static void End();

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    Base::Color Shade() const;

    Base::Color seen = Base::Color::Clear; // in the last frame
    bool isComing = false;
    double since = 0; // on the clock of the game
};

} // namespace Dodi
