#include "minigames/sculpting/states/SculptingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

namespace QuonMinigames::DigIt {

using Type = MainPanelEvent::TypeOfEvent;

void SculptingGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::ProgressBarAndSkip);
    Panel().ShowBack(Controller().IsTherePreviewState());
    Panel().SetProgress(0);
    Controller().stone->VeilRest(true);
    kickSounds = Modules::Sound::RandomSoundList(Controller().Config().stoneKickSounds);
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
        const float way = (event.TouchViewportPoint() - touchDown.TouchViewportPoint()).Length();
        const MinigameGameplaySettings& settings = Controller().Settings();
        if (isTouched && (touchTime > settings.maxClickTime || way > settings.maxViewportDeltaToMove))
            Controller().AllowUserRotation = true;
        break;
    }
    case Type::TouchUp:
        if (std::exchange(isTouched, false) && !Controller().AllowUserRotation) KickStone(touchDown.TouchPoint);
        Controller().AllowUserRotation = true;
        break;
    case Type::ButtonApply_Click:
    case Type::ButtonSkip_Click:
        if (skipping.IsRunning()) break;
        Controller().GameplaySkipped = true;
        Panel().buttonSkip->Hide();
        Controller().EndTutorial();
        Controller().stone->SkipGameplay();
        skipping.Start(this, [this] { return ForceCompleteRoutine(); });
        break;
    default: TableState::OnUIEvent(event);
    }
}

void SculptingGameplayState::KickStone(Base::Vector2 point) {
    const Engine::Ray ray = Controller().camera->ScreenRay(point);
    if (!Controller().stone->KickTheStone(ray, Controller().Settings().tapRadius)) {
        constexpr int enough = 3;
        if (++missed % enough == 0) ShowWhatIsLeft();
        return;
    }
    missed = 0;
    Panel().HideTutorialWidget("Knock");
    Controller().HeedHint();
    Dodi::MakeVibro("Heavy");
    TheMinigame().Services().Play(kickSounds.Get());
    TheMinigame().Analytics().SendEvent("digit_tap_object");
}

void SculptingGameplayState::ShowWhatIsLeft() {
    MinigameController& controller = Controller();
    const auto& stage =
        controller.Environment().sculptingStages[std::size_t(controller.stone->CurrentSculptingStageIndex())];
    RotationSettings rotation = stage.RotationSettings;
    if (!std::exchange(rotation.FixAngle, true)) { // otherwise all of it is in front
        rotation.FixedAngle =
            controller.Table.Angle() + controller.stone->TurnToRest(controller.camera->Object().Position());
        controller.TurnTable(rotation);
    }
    if (!Panel().IsTutorialWidgetShown("Knock")) Panel().ShowTutorialWidget("Knock", "");
}

void SculptingGameplayState::OnClose() {
    Controller().stone->VeilRest(false);
    Panel().HideTutorialWidget("Knock");
}

void SculptingGameplayState::CheckComplete(float progress) {
    StoneController& stone = *Controller().stone;
    const int stage = stone.CurrentSculptingStageIndex();
    if (stage < 0 || CurrentStage() != Stage::Working) return;
    const auto& stages = Controller().Environment().sculptingStages;
    constexpr float nearlyAll = 0.95f;
    const float done = progress / stages[std::size_t(stage)].PercentToComplete;
    if (done <= nearlyAll) return Panel().SetProgress(done);
    Panel().SetProgressImmediately(1);
    stone.CompleteCurrentSculptingStage();
    Controller().CelebrateStage(stages[std::size_t(stage)]);
    const int next = stone.CurrentSculptingStageIndex();
    if (next < 0) return Controller().NextState();
    Panel().ShowSkip(true); // this one, too, if he likes
    Controller().ApplyRotation(stages[std::size_t(next)].RotationSettings);
}

void SculptingGameplayState::UpdateSelf() {
    touchTime += Engine::App().clock.UnscaledDelta();
    CheckComplete(Controller().stone->GetCurrentSculptingStageProgress());
}

Engine::Routine SculptingGameplayState::ForceCompleteRoutine() {
    StoneController& stone = *Controller().stone;
    const MinigameGameplaySettings& settings = Controller().Settings();
    std::optional<Base::Vector3> last;
    const auto next = [&](const std::vector<Base::Vector3>& places) {
        constexpr int draws = 6;
        Base::Vector3 best = random.Pick(places);
        for (int i = 1; last && i < draws && (best - *last).Length() >= settings.minSkipTapDistance; ++i)
            if (const Base::Vector3 other = random.Pick(places); (other - *last).Length() < (best - *last).Length())
                best = other;
        last = best;
        return best;
    };
    const int stage = stone.CurrentSculptingStageIndex();
    for (int i = 0; i < settings.skipTapMaxCount && stone.CurrentSculptingStageIndex() == stage; ++i) {
        std::vector<Base::Vector3> places;
        for (const StoneConfigPiece& piece : stone.Stone().Pieces())
            if (!piece.isRemoved && piece.group == stage) places.push_back(piece.Position);
        stone.KickTheStone(stone.Object().LocalToWorld(next(places)), settings.skipTapRadius);
        Controller().HeedHint(); // he looks on
        co_await Engine::Seconds(settings.skipTapInterval);
    }
    if (stone.CurrentSculptingStageIndex() == stage) CheckComplete(1); // the next one is the player's again
}

} // namespace QuonMinigames::DigIt
