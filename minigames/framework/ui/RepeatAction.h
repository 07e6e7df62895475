#pragma once

#include "base/Curve.h"
#include "engine/ui/Button.h"

namespace QuonMinigames {

/// Repeats an action while a button is held, at changing intervals.
class RepeatAction {
public:
    RepeatAction() = default;
    /// `action` receives the number of its calls since the button was pressed: 1, 2, 3 …. `pauses` gives the seconds
    /// before the next call, by the number of repetitions so far; empty = no repetitions.
    RepeatAction(std::function<void(int)> action, const Base::Curve& pauses)
        : action(std::move(action)), pauses(pauses) {}

    void StartCalling();
    /// Without `withReset`, the pauses continue from here when the button is held again.
    void StopCalling(bool withReset = true);
    bool IsCalling() const { return isCalling; }
    /// Calls the action at once. The next pause stays the same.
    void CallAction();
    /// Must be called once a frame.
    void Update(float seconds);
    /// Number of calls since the button was pressed.
    int CallCount() const { return callsSincePress; }

private:
    std::function<void(int)> action;
    Base::Curve pauses;
    bool isCalling = false;
    float waited = 0;
    int repetitions = 0, callsSincePress = 0;
};

/// Repeats the action of its button while that is held. Clicks on the button are ignored.
class RepeatActionButton final : public Engine::Component,
                                 public Engine::PointerDownHandler,
                                 public Engine::PointerUpHandler {
public:
    /// With `callOnPressDown` the first call comes at once, not after the first pause.
    void Init(std::function<void(int)> newAction, const Base::Curve& newPauses, bool callOnPressDown);
    /// Ends the repetition, though the finger may still be on the button.
    void Stop() { repetition.StopCalling(); }

    void OnPointerDown(Engine::PointerEvent&) override;
    void OnPointerUp(Engine::PointerEvent&) override { Stop(); }

protected:
    void Update() override;
    void Disabled() override { Stop(); }

private:
    bool callsOnPress = false;
    RepeatAction repetition;
};

} // namespace QuonMinigames
