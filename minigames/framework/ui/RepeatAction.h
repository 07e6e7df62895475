#pragma once

#include "base/Curve.h"

namespace QuonMinigames {

/// What goes on for as long as a finger is held, faster and faster if that is wanted.
class RepeatAction {
public:
    void Begin(float firstPause = 0) {
        left = firstPause;
        count = 0;
    }
    /// Once a frame while it is held: whether it is due again. The pauses depend on how often it was.
    bool IsDue(const Base::Curve& pauses, float seconds) {
        if ((left -= seconds) > 0) return false;
        left = pauses.At(float(++count));
        return true;
    }
    int Count() const { return count; }

private:
    float left = 0;
    int count = 0;
};

} // namespace QuonMinigames
