#pragma once

#include "base/Curve.h"
#include "engine/ui/Button.h"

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

/// Lets a button do its work again and again while it is held. That it is let go then does nothing more.
class RepeatActionButton final : public Engine::Component {
public:
    /// `callOnPressDown`: it does not wait for the first pause.
    void Init(std::function<void()> newAction, const Base::Curve& newPauses, bool callOnPressDown);
    void Stop() { action = nullptr; }
    /// In the press that is on, or has just ended.
    bool HasActed() const { return action && repeated.Count() > 0; }

protected:
    void Update() override;

private:
    std::function<void()> action;
    Base::Curve pauses;
    bool isAtOnce = false, isHeld = false;
    RepeatAction repeated;
};

} // namespace QuonMinigames
