/*
 * Lets the player knock the stone off the figure with taps, stage by stage. A touch counts as a
 * tap until it lasts too long or moves too far; from then on it turns the table instead. A tap
 * becomes a ray that the stone controller tests for pieces, and UpdateSelf compares the share of
 * removed pieces with the stage's requirement. Skipping starts a routine that deals the blows
 * itself, while UpdateSelf keeps checking alongside it. Both end in CheckComplete, which moves to
 * the next stage or the next step.
 */
#include "minigames/sculpting/states/SculptingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

namespace QuonMinigames::DigIt {

using Type = MainPanelEvent::TypeOfEvent;

void SculptingGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::ProgressBarAndSkip);
    Panel().SetProgress(0);
    kickSounds = Modules::Sound::RandomSoundList(Controller().Config().stoneKickSounds);
    // The index is -1 when all stages are done; the clamp turns that into 0, so that the lookup
    // below stays valid.
    const auto stage = std::size_t(std::max(Controller().stone->CurrentSculptingStageIndex(), 0));
    Controller().ApplyRotation(Controller().Environment().sculptingStages[stage].RotationSettings);
}

void SculptingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
        isTouched = true;
        touchDown = event;
        touchTime = 0;
        Controller().AllowUserRotation = false;
        break;
    case Type::TouchActive:
    case Type::TouchMove: {
        const float distance = (event.TouchViewportPoint() - touchDown.TouchViewportPoint()).Length();
        const MinigameGameplaySettings& settings = Controller().Settings();
        // Once set, this holds for the rest of the touch, even if the finger returns to where it
        // began. With a maxClickTime of 0.3, a finger that rests for 0.4 s turns the table and no
        // longer strikes.
        if (isTouched && (touchTime > settings.maxClickTime || distance > settings.maxViewportDeltaToMove))
            Controller().AllowUserRotation = true;
        break;
    }
    case Type::TouchUp:
        // The exchange lets each touch strike at most once and ignores a release without a press.
        // The blow lands where the finger went down, not where it was lifted.
        if (std::exchange(isTouched, false) && !Controller().AllowUserRotation) KickStone(touchDown.TouchPoint);
        Controller().PutOffHint();
        break;
    case Type::ButtonSkip_Click:
        if (skipping.IsRunning()) break;
        Controller().GameplaySkipped = true;
        Panel().buttonSkip->Hide();
        Controller().EndTutorial();
        // Set before the routine starts, so that pieces broken by its blows leave the stone all at
        // once.
        Controller().stone->SkipGameplay();
        skipping.Start(this, [this] { return ForceCompleteRoutine(); });
        break;
    default: TableState::OnUIEvent(event);
    }
}

void SculptingGameplayState::KickStone(Base::Vector2 point) {
    const Engine::Ray ray = Controller().camera->ScreenRay(point);
    // A tap that hits no piece has no effect: no sound or vibration, and the hint is not
    // completed.
    if (!Controller().stone->KickTheStone(ray, Controller().Settings().tapRadius)) return;
    Controller().CompleteHint();
    if (TheMinigame().Params().TutorialEnabled) Panel().ShowBack(Controller().IsTherePreviewState());
    Dodi::MakeVibro("Heavy");
    TheMinigame().Services().Play(kickSounds.Get());
    TheMinigame().Analytics().SendEvent("digit_tap_object");
}

void SculptingGameplayState::CheckComplete(float progress) {
    StoneController& stone = *Controller().stone;
    const int stage = stone.CurrentSculptingStageIndex();
    if (stage < 0 || CurrentStage() != Stage::Working) return;
    const auto& stages = Controller().Environment().sculptingStages;
    constexpr float nearlyAll = 0.95f;
    const float stageProgress = progress / stages[std::size_t(stage)].PercentToComplete;
    // A stage ends a little early: with PercentToComplete at 0.8, it is complete once progress
    // exceeds 0.76, since 0.76 / 0.8 = 0.95.
    if (stageProgress <= nearlyAll) return Panel().SetProgress(stageProgress);
    Panel().SetProgressImmediately(1);
    stone.CompleteCurrentSculptingStage();
    Controller().CelebrateStage(stages[std::size_t(stage)]);
    // Read again because completing the stage has changed it; a negative value means that no stone
    // stage is left.
    const int next = stone.CurrentSculptingStageIndex();
    if (next < 0) return Controller().NextState();
    Controller().ApplyRotation(stages[std::size_t(next)].RotationSettings);
}

void SculptingGameplayState::UpdateSelf() {
    // Unscaled, so that slowed or paused game time does not stretch what counts as a tap.
    touchTime += Engine::App().clock.UnscaledDelta();
    CheckComplete(Controller().stone->GetCurrentSculptingStageProgress());
}

void SculptingGameplayState::OnClose() {
    Panel().ShowBack(false);
    // Fits HasCloseButton: without the polishing, later steps have no close button, unless the
    // sculpting is left out as well, and then this method does not run.
    if (Controller().Environment().isPolishingGameplayStateSkippable) Panel().ApplyPreset(MainPanel::Preset::HideAll);
}

Engine::Routine SculptingGameplayState::ForceCompleteRoutine() {
    StoneController& stone = *Controller().stone;
    const MinigameGameplaySettings& settings = Controller().Settings();
    const auto& pieces = stone.Stone().Pieces();
    Base::Vector3 lastPoint;
    for (int i = 0; i < settings.skipTapMaxCount; ++i) {
        std::size_t pieceIndex = 0;
        for (int draw = 0; draw < 20; ++draw) {
            pieceIndex = std::size_t(random.Integer(0, static_cast<int>(pieces.size())));
            if (pieces[pieceIndex].isRemoved ||
                (pieces[pieceIndex].Position - lastPoint).Length() < settings.minSkipTapDistance)
                break;
        }
        lastPoint = pieces[pieceIndex].Position;
        // Piece positions are in the stone's space, while KickTheStone expects a point in the
        // world.
        stone.KickTheStone(stone.Object().LocalToWorld(lastPoint), settings.skipTapRadius);
        co_await Engine::Seconds(settings.skipTapInterval);
    }
    // Completes whichever stage is current after the last blow. If UpdateSelf has already finished
    // the last stage meanwhile, CheckComplete returns at once.
    CheckComplete(1);
}

} // namespace QuonMinigames::DigIt
