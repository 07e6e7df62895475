#pragma once

#include "base/Curve.h"
#include "engine/ui/Button.h"

namespace QuonMinigames {

/// What is done again and again for as long as a finger is held, faster and faster if that is wanted.
class RepeatAction {
public:
    RepeatAction() = default;
    /// It is told how often it was called in this hold: 1, 2, 3 …. The pauses depend on how often it came by itself;
    /// none: it never does.
    RepeatAction(std::function<void(int)> action, const Base::Curve& pauses)
        : action(std::move(action)), pauses(pauses) {}

    void StartCalling();
    /// Without a reset the next hold goes on at the pace of this one.
    void StopCalling(bool withReset = true);
    bool IsCalling() const { return isCalling; }
    /// At once; the next pause stays the same.
    void CallAction();
    /// Once a frame.
    void Update(float seconds);
    /// In this hold.
    int CallCount() const { return number; }

private:
    std::function<void(int)> action;
    Base::Curve pauses;
    bool isCalling = false;
    float waited = 0;
    int calls = 0, number = 0;
};

/// Lets a button do its work again and again while it is held. Its clicks do nothing.
class RepeatActionButton final : public Engine::Component,
                                 public Engine::PointerDownHandler,
                                 public Engine::PointerUpHandler {
public:
    /// `callOnPressDown`: it does not wait for the first pause.
    void Init(std::function<void(int)> newAction, const Base::Curve& newPauses, bool callOnPressDown);
    /// Though the finger is still there.
    void Stop() { repeated.StopCalling(); }

    void OnPointerDown(Engine::PointerEvent&) override;
    void OnPointerUp(Engine::PointerEvent&) override { Stop(); }

protected:
    void Update() override;
    void Disabled() override { Stop(); }

private:
    bool isAtOnce = false;
    RepeatAction repeated;
};

} // namespace QuonMinigames
