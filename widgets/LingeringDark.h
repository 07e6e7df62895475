#pragma once

#include "engine/scene/Component.h"

namespace Dodi {

/// Darkens the screen around a window. When that goes, the screen stays as dark until the next one has come, or grows
/// bright again little by little: nothing flashes in between. A window that will not get dark switches it off.
class LingeringDark final : public Engine::Component {
protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    float Alpha() const;

    float seen = 0; // in the last frame
    bool isComing = false;
};

} // namespace Dodi
