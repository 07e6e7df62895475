/*
 * Runs the step in which a bucket swings over the canvases and pours. Finger movements drag or
 * push the bucket at once, and are also gathered once per frame, so that their average becomes the
 * launch speed on release. The update of each frame drives the tutorial, shows the buttons and
 * uses up the paint. A button, an empty bucket or skipped gameplay all lead to GoToFinalState,
 * which saves the images and enters the next state.
 */
#include "minigames/painting/pendulum/GameplayState.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <limits>

namespace QuonMinigames::Pendulum {

using Base::Vector2;
using Type = MainPanelEvent::TypeOfEvent;

void GameplayGameStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, buckets, pendulumAsset, shouldStopWhenSwitchPreset, solidSound, blotsSound, solidAndBlotsSound, stopIcon,
           refreshIcon);
}

PaintingState& GameplayGameStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<GameplayState>(); }

void GameplayState::OnEntered() {
    canCatchBucket = Controller().Settings().GetControllingSettings().CaptureBucketByTouch;
    pendulum = &Object().AddChild("Pendulum").Add<PendulumController>();
    pendulum->Init(Settings().pendulumAsset, Settings().buckets, Controller().Settings(), Controller().Canvases());
    counter = AddOrRestoreStatistics<IngameStatisticsDrawingCounter>();
    // A restored step counts as painted, so the apply button can appear without another launch.
    hasDrawnSomething = IsRestored();
    if (IsRestored()) Data().RestoreImages(true);
    remainingPaint = Controller().Environment().paintFlowAmount;

    Panel().ApplyPreset(MainPanel::Preset::CloseNoSkip);
    ActivateTargets(TargetID::Second);
    Panel().SetBackIcon(Settings().stopIcon);
    Panel().Group(2).SetContent(Settings().buckets);
    // Needs the pendulum and the counter created above, because choosing a bucket may go through
    // StopPendulum, which uses both.
    OnSelectPreset(0);
    if (Controller().GameplaySkipped) {
        for (auto& part : Object().Children()) part->SetActive(false); // the player needn't see the pendulum
        return GoToFinalState();
    }
    // The bucket is let down from above the screen.
    constexpr float height = 70, seconds = 0.35f;
    // The target is read before the bucket is lifted, since the move must end at the place that
    // Init left it in.
    const Base::Vector3 position = pendulum->Object().Position();
    pendulum->Object().SetPosition(position + Base::Vector3::Up * height);
    arrival = Engine::MoveTo(pendulum->Object(), position, seconds).SetEase(Engine::Ease::OutQuad);
}

void GameplayState::OnWorking() {
    // Skipped gameplay can have ended the step already; the group must not reappear on the hidden
    // panel.
    if (!HasEnded()) Panel().ShowGroup(2, Settings().buckets.size() > 1);
}

void GameplayState::OnSelectPreset(int index) {
    // Stopping clears IsDrawing, so the sound at the end of this method stays off. Without this
    // setting the bucket swings on, and its loop changes to the sound of the new bucket.
    if (Settings().shouldStopWhenSwitchPreset) StopPendulum(true);
    Panel().Group(2).SetSelection(index);
    pendulum->SwitchBucket(index);
    const auto& outlets = pendulum->CurrentBucket().Preset().outlets;
    const auto drips = std::ranges::count_if(outlets, [](const BucketPreset::Outlet& outlet) {
        return outlet.brush.brushType == Brush::TypeOfBrush::Blots;
    });
    // With three outlets, no dripping one gives the solid sound, three give the blots sound, and
    // one or two give the mixed sound. A bucket without outlets counts as solid.
    paintSound = drips == 0                     ? Settings().solidSound
                 : drips == std::ssize(outlets) ? Settings().blotsSound
                                                : Settings().solidAndBlotsSound;
    if (pendulum->IsDrawing) PlayLoopedSound(paintSound);
}

void GameplayState::LaunchPaint(Vector2 initialSpeed) {
    pendulum->IsDrawing = pendulum->IsMoving = hasDrawnSomething = true;
    PlayLoopedSound(paintSound);
    pendulum->StartPainting(initialSpeed);
    TheMinigame().Analytics().SendEvent("pendulum_start_bucket_painting");
}

void GameplayState::StopPendulum(bool resetBucketPosition) {
    // Must be checked before IsDrawing is cleared below. A reset by the back button or by a change
    // of bucket sends no event.
    if (!resetBucketPosition && pendulum->IsDrawing)
        TheMinigame().Analytics().SendEvent("pendulum_stop_bucket_painting");
    pendulum->IsDrawing = pendulum->IsMoving = false;
    StopLoopedAudio();
    pendulum->ResetPendulum(resetBucketPosition);
    counter->OnUserStopsBucket();
    TheMinigame().Targets().Refresh();
}

void GameplayState::OnPanelEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonRevert_Click:
        // The tutorial puts off its reminder while this is above 0.01, so after the button the
        // reminder can count until paint flows again.
        drawingTime = 0;
        if (pendulum->IsMoving) StopPendulum(true);
        Controller().Tutorial().CompleteIfCurrent("StopBucket");
        break;
    case Type::ButtonSkip_Click:
    case Type::ButtonApply_Click:
        Controller().Tutorial().Complete();
        GoToFinalState();
        break;
    case Type::ButtonGroup_Click: OnSelectPreset(event.ButtonIndex); break;
    default: OnTouch(event);
    }
}

void GameplayState::OnTouch(const MainPanelEvent& event) {
    // Catching leaves the bucket where it is and clears IsMoving. The following movements
    // therefore drag it, and lifting the finger launches it again. If catching is off, movements
    // push the swinging bucket instead, and lifting the finger starts nothing new.
    if (event.EventType == Type::TouchDown && canCatchBucket) {
        Dodi::MakeVibro("Medium");
        StopPendulum(false);
    } else if (event.EventType == Type::TouchMove) {
        lastDelta = event.TouchViewportDelta() * Controller().Settings().sencitivity;
        if (pendulum->IsMoving)
            pendulum->AddVelocity(lastDelta);
        else
            pendulum->Move(lastDelta);
    } else if (event.EventType == Type::TouchUp) {
        Dodi::MakeVibro("Light");
        Vector2 sum;
        for (const Vector2 delta : lastInputs) sum += delta;
        // Frames without movement count as zero: a single movement of (10, 0) in the last five
        // frames gives (2, 0), so a finger that rests before release throws gently.
        const Vector2 average = sum / float(lastInputs.size());
        lastInputs = {};
        if (!pendulum->IsMoving) LaunchPaint(average);
        Controller().Tutorial().CompleteIfCurrent("PushBucket");
    }
}

void GameplayState::Demonstrate() {
    pendulum->ResetPendulum(false); // removes falling paint, as the bucket will jump aside
    LaunchPaint({});
    pendulum->Move({-500, -500});
    StartRoutine([this]() -> Engine::Routine {
        co_await Engine::NextFrame();
        pendulum->AddVelocity({0, 1000});
        co_await Engine::Seconds(2);
        // The player may have finished the step during these two seconds, and the panel must then
        // stay hidden.
        if (!HasEnded()) Panel().ShowApply(true);
    });
}

void GameplayState::UpdateTutorial(float seconds) {
    MinigameTutorial& tutorial = Controller().Tutorial();
    if (!tutorial.IsActive()) return;
    tutorial.CompleteStage("DrawWithBlots");
    tutorial.CompleteStage("PulsingNext");
    if (tutorial.Start("PushBucket")) PointHintAt(pendulum->CurrentBucket().Object().Position());
    // The demonstration launches the bucket itself, so it must run only when this stage has just
    // been started, not in each frame of it.
    if (tutorial.Start("StopBucket")) Demonstrate(); // the player needs a moving bucket to stop
    Panel().buttonBack->SetPulsating(tutorial.IsStageActive("StopBucket"));
    if (!tutorial.IsStageActive("PushBucket")) tutorial.Start("PulsingFinish"); // an active "PushBucket" is a reminder
    if (drawingTime > 0.01f) tutorial.PutOffReminder();
    if (tutorial.IsStageActive("PulsingFinish")) tutorial.Remind("PushBucket", seconds);
}

void GameplayState::UpdateSelf() {
    if (HasEnded() || CurrentStage() != Stage::Working) return;
    const float seconds = Engine::App().clock.Delta();
    // The history moves on once per frame: a, b, c, d, e becomes b, c, d, e and the new movement.
    // Emptying lastDelta keeps an old movement from being counted twice.
    std::shift_left(lastInputs.begin(), lastInputs.end(), 1);
    lastInputs.back() = std::exchange(lastDelta, {});
    if (!arrival.IsPlaying()) UpdateTutorial(seconds); // its hand points at the bucket

    constexpr float skipButtonWaitingTime = 3;
    if (StateTime() > skipButtonWaitingTime) Panel().ShowSkip(true);
    if (pendulum->IsMoving) Panel().ShowBack(true);
    const MinigameTutorial& tutorial = Controller().Tutorial();
    const bool isTutorialActive = tutorial.IsActive();
    // During the tutorial the button waits for the "PulsingFinish" stage, even if there is paint
    // on the canvases.
    if (hasDrawnSomething && (!isTutorialActive || tutorial.IsStageActive("PulsingFinish")))
        Panel().ShowApply(true, isTutorialActive || TheMinigame().Targets().IsCompleted(TargetID::Second));

    // From here on just the frames count in which the bucket both swings and pours; a resting
    // bucket uses no paint.
    if (!pendulum->IsDrawing || !pendulum->IsMoving) return;
    counter->Refresh(pendulum->Motion().Position());
    TheMinigame().Targets().Refresh();
    drawingTime += seconds;
    const float paintAmount = Controller().Environment().paintFlowAmount;
    if (paintAmount <= 0) return; // the paint never runs out
    // With an amount of 10 and a consumption of 2 per second, the step ends after 5 seconds of
    // pouring. Stopping the bucket doesn't refill it.
    remainingPaint -= pendulum->CurrentBucket().Preset().paintFlowConsumptionPerSecond * seconds;
    if (remainingPaint <= 0) GoToFinalState();
}

void GameplayState::SetInfinitePaint(bool value) {
    // A second call with the same value must do nothing, or the huge amount would be saved as the
    // real one.
    if (savedPaint.has_value() == value) return;
    if (value) {
        savedPaint = remainingPaint;
        // So large a float isn't changed by subtracting the small consumption of a frame.
        remainingPaint = std::numeric_limits<float>::max();
    } else {
        remainingPaint = *savedPaint;
        savedPaint.reset();
    }
}

void GameplayState::GoToFinalState() {
    if (!End()) return;
    TheMinigame().Targets().DeactivateTargets();
    // IsMoving is left as it is, so a swinging bucket isn't halted here; just its paint stops.
    pendulum->IsDrawing = false;
    Data().SaveImages();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    StopLoopedAudio();
    constexpr float inertia = 0.95f;
    pendulum->SetInertia(inertia);
    Controller().EnterNextState();
}

void GameplayState::OnClose() {
    PaintingState::OnClose();
    // The panel is used by the following steps too, so what this step has changed on it is undone
    // here.
    Panel().ShowGroup(2, false);
    Panel().buttonBack->SetPulsating(false);
    Panel().SetBackIcon(Settings().refreshIcon);
}

} // namespace QuonMinigames::Pendulum
