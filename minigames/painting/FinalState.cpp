/*
 * Runs the finale: OnEntered() hangs the work on the wall and starts the signature, and
 * UpdateSelf() waits until that has been written. Then Praise() starts the moving clip, while
 * UpdateSelf() fades from floor to wall, turns the light and at last lets the canvases sway. The
 * step is completed by the apply button or by the callback given to the Finale. Going back leads
 * through OnClose() to TakeFromWall(), which has to undo whatever HangUp() and the updates changed
 * in the studio.
 */
#include "minigames/painting/FinalState.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Shader.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/framework/rendering/MultistateItem.h"

#include <algorithm>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector3;

namespace {

/// Added to the sorting order, so that the work is in front of the wall and everything else.
constexpr int OrderOnWall = 60;

// Shifts the orders instead of setting them, so the parts keep their order among themselves: 3
// becomes 63 and later 3 again. Calls must come in pairs with opposite offsets. Inactive parts are
// included because HangUp() switches the frame on after this.
void ChangeOrder(const CanvasAsset& asset, int offset) {
    for (auto* part : asset.Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too))
        part->SetOrder(part->Order() + offset);
}

void AttachTo(Engine::SceneObject& parent, const CanvasAsset& asset) {
    asset.Object().SetParent(&parent, Engine::Keep::Local);
    asset.Object().SetLocalPosition({});
    asset.Object().SetLocalRotation({});
}

} // namespace

void FinalStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, autographTextColor, autographTextFinalColor, autographBackColor, autographBackFinalColor,
           shouldPlayAutographAnimation, finalLight, DisappearCurve, DisappearTime, finalRenderingNormalsOffset,
           rotationCurve, idleAnimationSpeed, rotationAxis, stepBefore);
}

PaintingState& FinalStateConfig::AddTo(Engine::SceneObject& object) const { return object.Add<FinalState>(); }

void FinalState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().ShowSettings(false);
    Controller().Tutorial().Complete();
    const std::string& stepBefore = Config<FinalStateConfig>().stepBefore;
    if (!stepBefore.empty()) TheMinigame().Analytics().OnSceneChanged(stepBefore, StateName());
    Finale::PlaySounds(Controller(), *this);
    HangUp();
    Sign();
}

void FinalState::OnPanelEvent(const MainPanelEvent& event) {
    using Type = MainPanelEvent::TypeOfEvent;
    if (event.EventType == Type::ButtonApply_Click) Complete();
    if (event.EventType != Type::ButtonRevert_Click) return;
    settings.needFinishingFade = true;
    GoBack();
}

void FinalState::OnClose() {
    PaintingState::OnClose();
    // The light stays turned as well; MinigameController::Disabled() restores it.
    if (TheMinigame().IsGoingToClose()) return; // the work stays visible until the scene is gone
    Panel().HideComplete();
    Panel().ShowSettings(true);
    Controller().sparkles->StopAndClear();
    Controller().PlayAmbient(Controller().Config().ambient);
    TakeFromWall();
}

void FinalState::HangUp() {
    CanvasAsset& asset = TheCanvasAsset();
    if (asset.shadow) asset.shadow->SetActive(false);
    ChangeOrder(asset, OrderOnWall);
    AttachTo(*Controller().canvasTargetRoot, asset);
    asset.ApplyCanvasBaseMaterial(Controller().Environment().canvasMaterialAsset.finalSceneCanvasMaterial);
    asset.SwitchActivityCanvasFrame(true);
    MultistateItemBase::SwitchToFinalScene(asset.Object());
    asset.TurnRealtimeShadows(true);
    for (auto& canvas : asset.Canvases()) canvas->Spreading = false;
    Controller().ShowFinalScene(true);
    ShowWall(0);
}

// Besides reversing HangUp(), this removes the sway and the movement of the clip. The camera comes
// last: UpdateSelf() may have taken its object away, and it must jump to where the work is after
// AttachTo().
void FinalState::TakeFromWall() {
    CanvasAsset& asset = TheCanvasAsset();
    RewindClip(*Controller().canvasTargetRoot);
    TurnCanvases(0);
    asset.SwitchActivityCanvasFrame(false);
    asset.RemoveAutographAnimation();
    asset.ApplyCanvasBaseMaterial(Controller().Environment().canvasMaterialAsset.ingameCanvasMaterial);
    MultistateItemBase::SwitchToMain(asset.Object());
    asset.TurnRealtimeShadows(false);
    for (auto& canvas : asset.Canvases()) canvas->Spreading = true;
    ChangeOrder(asset, -OrderOnWall);
    if (asset.shadow) asset.shadow->SetActive(true);
    AttachTo(*Controller().level, asset);
    ShowWall(0);
    Controller().ShowFinalScene(false);
    Controller().camera->lookAtObject = &asset.Object();
    Controller().camera->LookAtSynchronize(true);
}

void FinalState::ShowWall(float progress) {
    // At 0 the curve is not asked, so the floor is fully visible whatever the curve begins with. A
    // curve value of 0.3 gives the wall an opacity of 0.3 and the floors 0.7.
    const float wallAlpha = progress > 0 ? Config<FinalStateConfig>().DisappearCurve.At(progress) : 0;
    Controller().wall->color.a = wallAlpha;
    for (Canvas* canvas : Controller().Canvases())
        if (canvas->isFloor) canvas->SetOpacity(1 - wallAlpha);
}

void FinalState::Sign() {
    const auto& config = Config<FinalStateConfig>();
    if (!config.shouldPlayAutographAnimation) return;
    TheCanvasAsset().SetAutographColor(config.autographTextColor, config.autographBackColor);
    TheCanvasAsset().PlayAutographAnimation();
}

void FinalState::Praise() {
    const MinigameGameplaySettings& settings = Controller().Settings();
    // A clip of 3 seconds and an autoCompleteTime of 4 make 7 seconds; without a clip, 4 remain.
    // The callback uses `this`, so it must not be called after the step is gone.
    const float movingSeconds = settings.finalAnimationClip ? settings.finalAnimationClip->length : 0;
    Object().Add<Finale>().Begin(Controller(),
                                 {.clip = settings.finalAnimationClip,
                                  .object = Controller().canvasTargetRoot.Get(),
                                  .sparklesAtEnd = true,
                                  .hasBegun = true,
                                  .seconds = movingSeconds + settings.autoCompleteTime},
                                 [this] { Complete(); });
}

void FinalState::Complete() {
    // Hands over the paintings saved last, not new copies of the canvases. If no step has saved
    // any, the result is empty.
    TheMinigame().Complete(std::make_shared<MinigameRestorableData>(
        Data().Images.empty() ? MinigameRestorableData::Images() : Data().Images.back()));
}

void FinalState::UpdateSelf() {
    const auto& clock = Engine::App().clock;
    finalProgressTime += clock.Delta();
    if (!isSigned) {
        // Until the signature is finished, nothing below runs. The clock then starts again at 0,
        // and the same frame goes on with the fade.
        if (finalProgressTime <= TheCanvasAsset().MaxAutographAnimationLength()) return;
        isSigned = true;
        finalProgressTime = 0;
        Praise();
    }
    // With a DisappearTime of 0.8, a frame of 0.02 seconds adds 0.025. The lower limit prevents a
    // division by zero. Unscaled time keeps the fade independent of the time scale, unlike the
    // signature, the light and the sway.
    disappearProgress += clock.UnscaledDelta() / std::max(Config<FinalStateConfig>().DisappearTime, 0.01f);
    ShowWall(std::min(disappearProgress, 1.0f));

    const auto& clip = Controller().Settings().finalAnimationClip;
    // Without a clip, or with one of length 0, the light is turned at once and the sway begins in
    // the same frame.
    const float progress = clip && clip->length > 0 ? finalProgressTime / clip->length : 1;
    TurnLight(Base::Clamp01(progress));
    if (progress < 1) return;
    // Without an object, LookAtSynchronize() leaves the camera where it is.
    Controller().camera->lookAtObject = nullptr;
    Sway(clock.Delta());
}

void FinalState::TurnLight(float progress) {
    // Starts from the default of the shader, not from the current value, so the result depends on
    // `progress` alone. The value set here applies to all shaders until RestoreLight() removes it.
    const Base::Vector4 defaultDirection = Engine::Shader::Named("Lit")->Find("_LightDirection")->standard;
    const Vector3 light = Base::Mix({defaultDirection.x, defaultDirection.y, defaultDirection.z},
                                    Config<FinalStateConfig>().finalLight, progress);
    Engine::App().drawing.forAllShaders.SetVector("_LightDirection", {light.x, light.y, light.z});
}

// Moves the position between -maxPosition and maxPosition and turns round at the ends, which the
// clamp makes it hit exactly. The curve describes one side and the sign of the position mirrors
// it: with the default curve, -10 gives -10 degrees. At the default speed of 7, the way from 0 to
// 15 takes about 2.1 seconds. An empty range is left out, as std::clamp needs ordered limits.
void FinalState::Sway(float seconds) {
    const auto& config = Config<FinalStateConfig>();
    const float maxPosition = config.rotationCurve.Duration();
    if (maxPosition <= 0) return;
    rotationCurvePosition = std::clamp(rotationCurvePosition + seconds * config.idleAnimationSpeed * idleAnimationSign,
                                       -maxPosition, maxPosition);
    if (std::abs(rotationCurvePosition) >= maxPosition) idleAnimationSign = rotationCurvePosition > 0 ? -1 : 1;
    TurnCanvases(std::copysign(config.rotationCurve.At(std::abs(rotationCurvePosition)), rotationCurvePosition));
}

// Sets the whole rotation anew instead of adding to it, so an angle of 0 brings back the pose
// without sway.
void FinalState::TurnCanvases(float angle) {
    // Templates turn all canvases by 180 degrees.
    for (auto& canvas : TheCanvasAsset().Canvases())
        canvas->Object().SetLocalRotation(Base::Quaternion::About(Config<FinalStateConfig>().rotationAxis, angle) *
                                          Base::Quaternion::About(Vector3::Up, 180));
}

} // namespace QuonMinigames::PaintingMinigames
