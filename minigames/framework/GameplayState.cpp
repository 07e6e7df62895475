/*
 * Runs the steps of a minigame one after the other. A step goes from Entering through Working to
 * Closing, and is then destroyed. GameFlow asks the current step to close, and makes and enters
 * the next one in the callback that follows. Delays and fades end in later frames, so their
 * callbacks check that the step still exists and is in the expected stage.
 */
#include "minigames/framework/GameplayState.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void GameplayStateSettings::Describe(Base::Fields& f) {
    FIELDS(f, needStartingFade, needFinishingFade, startingFadeCurve, finishingFadeCurve, startingDelay,
           OnEnterStateUiPreset, hint, ambient, customRotorConfig, rotorSetConfigDuration, rotation,
           isUserRotationAvailable, timeMultiplier);
}

void GameplayStateBase::Enter(MainPanel& newPanel, GameplayStateSettings newSettings) {
    if (stage != Stage::None) return Engine::Log::Error("Try to reenter state " + Object().Name());
    stage = Stage::Entering;
    panel = &newPanel;
    settings = std::move(newSettings);
    settings.needStartingFade |= Panel().IsCovered();        // the previous step has closed the cover
    settings.needStartingFade &= !Panel().IsCoveredByHost(); // the cover between the states of the game opens instead
    // Puts the cover at the start of its curve at once, so that it already has this state during
    // the delay, before the fade begins.
    if (settings.needStartingFade) Panel().Fade(settings.startingFadeCurve.At(0));
    if (settings.OnEnterStateUiPreset != MainPanel::Preset::None) Panel().ApplyPreset(settings.OnEnterStateUiPreset);
    Panel().ChooseBackIcon(BackBeginsAnew());
    OnEntered();
    Panel().ShowHint(settings.hint);
    Engine::Log::Message("STATE: " + StateName());
    StartRoutine([this]() -> Engine::Routine {
        // The starting delay counts only from the moment when the host's cover is gone.
        co_await Engine::Until([this] { return !Panel().IsCoveredByHost(); });
        if (settings.startingDelay > 0) co_await Engine::RealSeconds(settings.startingDelay);
        const auto begin = [this] {
            stage = Stage::Working;
            OnWorking();
            // Close() was called while the step was still entering and only stored its callback.
            // The closing it asked for begins here, after OnWorking().
            if (onClosed) StartClosing();
        };
        if (settings.needStartingFade)
            Panel().Fade(settings.startingFadeCurve, [self = Engine::Ref(this), begin] {
                if (self && self->stage == Stage::Entering) begin();
            });
        else
            begin();
    });
}

// The time also runs while the step is entering, so StateTime() includes the starting delay and
// the fade.
void GameplayStateBase::Update() {
    stateTime += Engine::App().clock.UnscaledDelta() * settings.timeMultiplier;
    if (stage != Stage::None) UpdateSelf();
}

void GameplayStateBase::Close(std::function<void()> newOnClosed, bool isNextCovered) {
    // The first request counts. A later one is dropped together with its callback.
    if (stage == Stage::Closing || onClosed) return;
    settings.needFinishingFade |= isNextCovered;
    onClosed = std::move(newOnClosed);
    if (stage == Stage::Working) StartClosing();
}

void GameplayStateBase::StartClosing() {
    stage = Stage::Closing;
    const auto finish = [self = Engine::Ref(this)] {
        // CloseImmediately() may have ended the step during the fade. The callback isn't called
        // then.
        if (!self || self->stage != Stage::Closing) return;
        // Taken out first, because CloseImmediately() destroys this object. The callback runs
        // last, so the next step is made only after OnClose() of this one.
        const auto done = std::move(self->onClosed);
        self->CloseImmediately();
        if (done) done();
    };
    if (!settings.needFinishingFade) return finish();
    // Hides all buttons but the one to close the craft: they would still be there when the next step appears.
    Panel().ApplyPreset(Panel().buttonClose->IsShown(), false, false, false, false, false, false);
    Panel().Fade(settings.finishingFadeCurve, finish);
}

void GameplayStateBase::CloseImmediately() {
    if (stage == Stage::None) return;
    // Set before OnClose(), so that a call to this method from there returns at once.
    stage = Stage::None;
    Engine::Guarded("the end of a step", [this] { OnClose(); });
    Object().Destroy();
}

void GameFlow::LoadState(std::function<GameplayStateBase&()> make, GameplayStateSettings settings,
                         std::function<void()> onLoaded) {
    // A request during a switch is dropped, and its `onLoaded` is never called.
    if (isSwitching) return;
    isSwitching = true;
    // Read before `settings` is moved into the lambda below. Close() needs it to know whether the
    // old step must close the cover.
    const bool isCovered = settings.needStartingFade;
    const auto enter = [this, make = std::move(make), settings = std::move(settings), onLoaded = std::move(onLoaded)] {
        Enter(make(), settings);
        if (onLoaded) onLoaded();
    };
    if (!current) return enter();
    const auto enterOrEnd = [this, enter] {
        if (minigame->IsGoingToClose()) return; // the player has left while the step was closing
        try {
            enter();
        } catch (...) {
            Engine::Log::Exception("the start of a craft's next step");
            isSwitching = true; // for good: no other step can be loaded
            if (current) current->CloseImmediately();
            minigame->Abort();
        }
    };
    current->Close(enterOrEnd, isCovered);
}

void GameFlow::Enter(GameplayStateBase& next, const GameplayStateSettings& settings) {
    // Both members are set before the step is entered, so OnEntered() already sees it as the
    // current one and may itself request the next.
    current = &next;
    isSwitching = false;
    next.Enter(minigame->Panel(), settings);
}

} // namespace QuonMinigames
