/*
 * Leads a run through its steps and holds what they share. OnEntered() builds the studio, then
 * OnMinigameReady() creates the tutorial and enters step 0; from there the steps call
 * EnterNextState() or EnterPrevState(), which both end in GoTo(). The lists in IngameData work as
 * stacks: steps add to them on the way forward and take from them on the way back. WorkState adds
 * skipping, which stays in force for later steps.
 */
#include "minigames/painting/PaintingController.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

void CameraController::LookAtSynchronize(bool immediately) {
    if (!lookAtObject) return;
    const Vector3 targetPosition = lookAtObject->Position(), position = Object().Position();
    // For an unrotated object at the origin, a direction of (0, 0, 1) and a distance of 10 place
    // the camera at (0, 0, -10), before the offset.
    const Vector3 wantedPosition =
        targetPosition -
        lookAtObject->LocalToWorldDirection(faceForwardOfLookAtObject) * faceLookAtObjectOffsetDistance +
        cameraPositionOffset;
    // A frame of 0.02 seconds at speed 10 covers 0.2 of the remaining way. The clamp keeps frames
    // longer than 0.1 seconds from overshooting.
    const float t = immediately ? 1 : Base::Clamp01(Engine::App().clock.Delta() * speedSynchronization);
    Object().SetPosition(Base::Mix(position, wantedPosition, t));
    const Vector3 direction = (targetPosition - Object().Position()).Normalized();
    if (direction == Vector3::Zero) return;
    const auto rotation =
        Base::Quaternion::Euler(cameraRotationOffset) *
        Base::Quaternion::Euler(Vector3(-std::asin(direction.y), std::atan2(direction.x, direction.z), 0) *
                                Base::RadiansToDegrees);
    Object().SetRotation(Base::Slerp(Object().Rotation(), rotation, t));
}

void CameraController::Describe(Base::Fields& f) {
    FIELDS(f, lookAtObject, faceForwardOfLookAtObject, faceLookAtObjectOffsetDistance, cameraPositionOffset,
           cameraRotationOffset, speedSynchronization);
}

MinigameRestorableData::Images IngameData::CopyImages() const {
    MinigameRestorableData::Images copies;
    for (auto& canvas : CanvasAsset->Canvases()) copies.push_back(canvas->Surface().GetCurrentTextureCopy());
    return copies;
}

void IngameData::RestoreImages(bool destructive) {
    if (Images.empty()) { // nothing had been painted
        for (auto& canvas : CanvasAsset->Canvases()) canvas->Surface().Clear();
        return;
    }
    // Images belong to canvases by index, in the order in which CopyImages() went through them.
    for (std::size_t i = 0; i < Images.back().size(); ++i)
        CanvasAsset->Canvases()[i]->Surface().TakeTexture(*Images.back()[i]);
    // With three saved sets, two remain, and the next SaveImages() puts the third in place again.
    if (destructive) Images.pop_back();
}

MinigameController::MinigameController() = default;
MinigameController::~MinigameController() = default;

void MinigameController::Describe(Base::Fields& f) {
    FIELDS(f, camera, level, canvasTargetRoot, finalCamera, wall, sparkles);
}

void MinigameController::ShowFinalScene(bool isShown) {
    // The final camera is switched with its whole object, the other one just as a component, so
    // its CameraController can go on following the work.
    finalCamera->Object().SetActive(isShown);
    camera->CameraObject().SetEnabled(!isShown);
    if (!isShown) RestoreLight();
}

void MinigameController::RestoreLight() { Engine::App().drawing.forAllShaders.Remove("_LightDirection"); }

void MinigameController::OnEntered() {
    // Config() and Environment() cast without checking, so this must come before their first use.
    if (!dynamic_cast<const PaintingConfig*>(&GetMinigame().Config()) ||
        !dynamic_cast<const PaintingEnvironment*>(&GetMinigame().Environment()))
        throw std::invalid_argument("This is no environment for painting");
    Begin(Config().music);
    ShowFinalScene(false);

    CopyOfTemplate<Engine::SceneObject>(Environment().levelAsset, *level);
    CanvasAsset& asset = Environment().MakeCanvasAsset(level.Get());
    Data.CanvasAsset = &asset;
    // Finds canvases of the level and of the work, so both must have been created below `level` by
    // now.
    for (Canvas* canvas : level->GetAllBelow<Canvas>()) canvases.emplace_back(canvas);
    // Floor, A, floor, B becomes A, B, floor, floor; the order within both groups is kept.
    std::ranges::stable_partition(canvases, [](const auto& canvas) { return !canvas->isFloor; });
    for (Canvas* canvas : Canvases()) canvas->Init();
    asset.ApplyCanvasBaseMaterial(Environment().canvasMaterialAsset.ingameCanvasMaterial);
    asset.SetCanvasFrame(Environment().canvasFrames);
    asset.SwitchActivityCanvasFrame(false);
    asset.TurnRealtimeShadows(false);
    MultistateItemBase::SwitchToMain(asset.Object());

    if (Settings().UseCustomCamSettings) {
        camera->faceLookAtObjectOffsetDistance = Settings().CamDistance;
        camera->cameraPositionOffset = Settings().CamOffset;
    }
    camera->lookAtObject = &asset.Object();
    camera->LookAtSynchronize(true);
}

void MinigameController::OnMinigameReady() {
    // Must come before GoTo(), as steps use Tutorial(), which needs a value.
    tutorial.emplace(GetMinigame(), Config().FindTutorial(GetMinigame().Result().EnvironmentID, Config().tutorial));
    PlayAmbient(Config().ambient);
    GoTo(0);
}

std::shared_ptr<IMinigameRestorableData> MinigameController::CurrentWork() const {
    return std::make_shared<MinigameRestorableData>(Data.CopyImages());
}

std::vector<Canvas*> MinigameController::Canvases() const {
    std::vector<Canvas*> result;
    for (auto& canvas : canvases) result.push_back(canvas.Get());
    return result;
}

void MinigameController::GoTo(int index) {
    // Requests during a switch are dropped, so a double click can't jump over a step. An index
    // past the last step makes at() throw.
    if (index < 0 || IsSwitching()) return;
    const GameStateConfig& config = *Environment().states.at(std::size_t(index));
    GameplayStateSettings settings = config.settings;
    if (GameplaySkipped) settings.hint.clear(); // steps in which the player still chooses show it themselves
    LoadState(
        [this, index, &config]() -> GameplayStateBase& {
            PaintingState& state = config.AddTo(Object().AddChild("State"));
            state.controller = this;
            state.config = &config;
            // Must be compared before the index changes: from step 3 to 2 the step counts as
            // restored, from 3 to 4 it doesn't, nor does step 0 at the start, when the index is
            // -1.
            state.isRestored = index < currentStateIndex;
            currentStateIndex = index;
            return state;
        },
        std::move(settings));
}

/// Reports changes of steps to analytics. A step may lead on to another one while it begins; the player never sees it.
/// Such steps are collected, and all are reported as left for the step that the player sees now, the latest first.
void MinigameController::OnStepEntered(const std::string& from) {
    unreportedSteps.push_back(from);
    if (IsSwitching()) return;
    // If A leads to B, and B on to C while it begins, "A" waits here until C is entered; then "B"
    // and "A" are reported.
    for (; !unreportedSteps.empty(); unreportedSteps.pop_back()) CraftController::OnStepEntered(unreportedSteps.back());
}

void MinigameController::Update() {
    if (tutorial) tutorial->UpdateSelf(Engine::App().clock.Delta());
}

void PaintingState::GoBack() {
    if (controller->IsFirstState()) return;
    // Comes first, so that the previous step finds the shared data as it had left them.
    TakeBack();
    controller->EnterPrevState();
}

bool PaintingState::PassBack() {
    if (!isRestored || controller->IsFirstState()) return false;
    settings.needStartingFade = false;
    GoBack();
    // Ending the step also stops further panel events from reaching OnPanelEvent().
    return End();
}

void PaintingState::PointHintAt(Vector3 position) {
    controller->Tutorial().PointAt(controller->camera->CameraObject().WorldToScreen(position).XY());
}

void PaintingState::ActivateTargets(TargetID targets) const {
    TheMinigame().Targets().ActivateTargets(
        targets,
        [statistics = Data().Statistics.back()](const std::string& source) { return statistics->Count(source); });
}

void PaintingState::PlayLoopedSound(std::string_view sound) {
    // The handle is about to be replaced; without this, the old loop could no longer be stopped.
    StopLoopedAudio();
    loopedSound = TheMinigame().Services().Play(sound, true);
}

void WorkState::OnWorking() {
    // After a skip in an earlier step, this one is done by the game from its beginning.
    if (IsSkipped())
        SkipWork();
    else
        OnPlayable();
}

void WorkState::OnUIEvent(const MainPanelEvent& event) {
    if (IsSkipped()) return;
    if (event.EventType == Type::ButtonSkip_Click)
        SkipWork();
    else
        PaintingState::OnUIEvent(event);
}

void WorkState::SkipWork() {
    // Set before Skip(), so that whatever it triggers already sees the step as skipped. GoTo()
    // then leaves out the hints of later steps.
    Controller().GameplaySkipped = true;
    Controller().Tutorial().Complete();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().ShowHint("");
    Skip();
}

} // namespace QuonMinigames::PaintingMinigames
