/*
 * Runs the steps of a painting that lay stencils on the canvases, take them off again, or print a
 * silhouette. A step sets up the panel in OnEntered(), does its work in OnWorking() or after a
 * delay, and leaves through FinishState(). A stencil has two independent sides: the visible sheet,
 * which is animated, and the mask that limits paint on the canvas below. Finished steps push one
 * entry to Data().Stencils or Data().Silhouettes, and a restored step pops its own entry first.
 * This pairing has to stay exact, because going back reads the last entry to rebuild the previous
 * look.
 */
#include "minigames/painting/pendulum/DecorationStates.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "minigames/framework/CopyOfTemplate.h"
#include "minigames/framework/rendering/CutOut.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

namespace {

constexpr float LiftSeconds = 0.45f;
const Vector3 Lifted(0, 26, 0);

/// Removes the stencil from the canvas. Returns the duration in seconds, as LayStencil() does.
float RemoveStencil(Canvas& canvas) {
    if (!canvas.Stencil) return 0;
    Engine::SceneObject& sheet = canvas.Stencil->Object();
    // Detaches the sheet before its animation, so that a new one can be laid at once and a second
    // call returns 0 instead of removing it twice.
    canvas.Stencil = nullptr;
    // Without a clip, the sheet flies up and sideways for 0.45 * 1.6 = 0.72 seconds. Otherwise the
    // length of the clip counts.
    float seconds = LiftSeconds * 1.6f;
    if (auto* player = sheet.Get<Engine::ClipPlayer>(); player && player->Play("MaskOff"))
        seconds = player->Length("MaskOff");
    else
        Engine::MoveLocalTo(sheet, Lifted + Vector3(70, 10, 0), seconds).SetEase(Engine::Ease::InQuad);
    sheet.DestroyAfter(seconds);
    return seconds;
}

// Replaces any present sheet and returns how long the new one takes to come to rest. The sheet is
// a Canvas itself, with its own surface and mask. It doesn't limit paint on the canvas below;
// LimitPaint() does that.
float LayStencil(Canvas& canvas, const StencilAsset& asset) {
    RemoveStencil(canvas);
    const auto holes = asset.texture ? CutOut(*asset.texture) : nullptr;
    auto* fromTemplate = CopyOfTemplate<Canvas>(asset.sheet, canvas.Object());
    Canvas& sheet = fromTemplate ? *fromTemplate : canvas.Object().AddChild("Stencil").Add<Canvas>();
    if (!fromTemplate) {
        sheet.BoundsSize = canvas.BoundsSize; // as large as the canvas: paint in a hole has to be exactly below it
        sheet.textureDimensions = canvas.textureDimensions;
    }
    sheet.Init();
    auto& body = *sheet.Object().Get<Engine::MeshRenderer>();
    // Changes a copy, so that other users of the shared material keep their look.
    Engine::Material material(*body.SharedMaterial()); // of the template, if there is one
    material.SetColor("_Color", asset.color);
    material.SetTexture("_Holes", holes);
    material.SetInt("_HasHoles", 1);
    material.SetFloat("_ThreadHeight", 0);
    sheet.SetMaterial(material);
    sheet.Surface().SetMask(holes, true);
    body.SetOrder(canvas.Object().Get<Engine::MeshRenderer>()->Order() + 1);
    canvas.Stencil = &sheet;
    constexpr float gap = 0.03f; // else the edges of the holes would flicker
    // Relative to the canvas: upper planes at 0.1 and 0.05 put the sheet at 0.18.
    const Vector3 restingPosition(0, canvas.UpperPlaneY() + sheet.UpperPlaneY() + gap, 0);
    // Registered now because RemoveStencil() later looks for the clip by this name.
    if (asset.maskOffAnimationClip)
        sheet.Object().GetOrAdd<Engine::ClipPlayer>().Add("MaskOff", asset.maskOffAnimationClip);
    if (asset.maskOnAnimationClip) {
        sheet.Object().SetLocalPosition(restingPosition);
        PlayClip(sheet.Object(), "MaskOn", asset.maskOnAnimationClip);
        return asset.maskOnAnimationClip->length;
    }
    sheet.Object().SetLocalPosition(Lifted);
    Engine::MoveLocalTo(sheet.Object(), restingPosition, LiftSeconds).SetEase(Engine::Ease::OutQuad);
    return LiftSeconds;
}

/// Limits paint to the holes of a stencil. Null = no limit.
void LimitPaint(Canvas& canvas, const StencilAsset* asset) {
    canvas.Surface().SetMask(asset && asset->texture ? CutOut(*asset->texture) : nullptr);
}

// Frees the paint at once and starts the removals side by side, so the result is the longest one
// and not the sum. It is 0 if no canvas has a stencil.
float RemoveStencils(PaintingMinigames::CanvasAsset& asset) {
    float seconds = 0;
    for (auto& canvas : asset.Canvases()) {
        LimitPaint(*canvas, nullptr);
        seconds = std::max(seconds, RemoveStencil(*canvas));
    }
    return seconds;
}

} // namespace

void StencilAttachStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, AnalyticsId, masks, uniqueStencilsForCanvas, PresetIndex);
}

PaintingState& StencilAttachStateConfig::AddTo(Engine::SceneObject& object) const {
    return object.Add<StencilAttachState>();
}

void StencilAttachState::OnEntered() {
    const auto& config = Config<StencilAttachStateConfig>();
    TheMinigame().Targets().DeactivateTargets();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    // Drops the entry that FinishState() made. This must happen before the possible return below,
    // or the entry would stay behind.
    if (IsRestored()) Data().Stencils.pop_back();
    if (config.PresetIndex >= 0 && PassBack()) return;
    Panel().Group(2).SetContent(config.masks);
    // A negative PresetIndex means that the player chooses, starting with the first mask.
    selected = std::max(config.PresetIndex, 0);
    Panel().Group(2).SetSelection(selected);
}

void StencilAttachState::OnWorking() {
    if (HasEnded()) return;
    const float seconds = LayStencils();
    const auto& config = Config<StencilAttachStateConfig>();
    if (config.PresetIndex >= 0) {
        // With a preset mask the step needs no input and ends as soon as the sheets are at rest.
        Engine::CallAfter(seconds, *this, [this] { FinishState(); });
        return;
    }
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent2);
    Panel().ShowHint(config.settings.hint); // also after a skipped step
}

void StencilAttachState::TakeBack() {
    // Has to come first, or a running change would lay new stencils after the removal.
    changing.Stop();
    RemoveStencils(TheCanvasAsset());
}

void StencilAttachState::SelectMask(int index) {
    selected = index;
    Panel().Group(2).SetSelection(index);
    // A running change reads `selected` only after its wait. If the player taps mask 1 and then
    // mask 2 while the old sheet leaves, mask 2 is laid, without a second routine.
    if (changing.IsRunning()) return;
    changing.Start(this, [this]() -> Engine::Routine {
        co_await Engine::Seconds(RemoveStencils(TheCanvasAsset()));
        LayStencils();
    });
}

float StencilAttachState::LayStencils() {
    float seconds = 0;
    const auto& canvases = TheCanvasAsset().Canvases();
    for (std::size_t i = 0; i < canvases.size(); ++i)
        if (const StencilAsset* mask = MaskFor(i)) seconds = std::max(seconds, LayStencil(*canvases[i], *mask));
    return seconds;
}

// With unique stencils, canvas 0 gets mask 0, canvas 1 gets mask 1, and so on; with 3 canvases and
// 2 masks the last canvas gets null. Otherwise they share the selected mask.
const StencilAsset* StencilAttachState::MaskFor(std::size_t canvas) const {
    const auto& config = Config<StencilAttachStateConfig>();
    const std::size_t index = config.uniqueStencilsForCanvas ? canvas : std::size_t(selected);
    return index < config.masks.size() ? &config.masks[index] : nullptr;
}

void StencilAttachState::OnPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonRevert_Click) GoBack();
    if (event.EventType == Type::ButtonApply_Click) FinishState();
    if (event.EventType == Type::ButtonGroup_Click) SelectMask(event.ButtonIndex);
}

void StencilAttachState::FinishState() {
    if (!End()) return;
    // The old sheets may be gone and the new ones not yet laid, so they are laid here before the
    // routine is stopped.
    if (changing.IsRunning()) LayStencils(); // the player doesn't wait for the animation
    changing.Stop();
    auto& stencils = Data().Stencils.emplace_back();
    for (auto& canvas : TheCanvasAsset().Canvases()) {
        // The size before the push is the index of the current canvas. Null is stored too, which
        // keeps the entries in line with the canvases for StencilDetachState::TakeBack(). The
        // pointers lead into the config's masks, so the config must outlive them.
        stencils.push_back(MaskFor(stencils.size()));
        LimitPaint(*canvas, stencils.back());
    }
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().EnterNextState();
}

PaintingState& StencilDetachStateConfig::AddTo(Engine::SceneObject& object) const {
    return object.Add<StencilDetachState>();
}

void StencilDetachState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    if (IsRestored()) Data().Stencils.pop_back();
    if (PassBack()) return;
    // Finishes once the slowest sheet is gone.
    Engine::CallAfter(RemoveStencils(TheCanvasAsset()), *this, [this] { FinishState(); });
}

// Rebuilds what the step before had left: the last entry tells, canvas by canvas, which mask to
// limit paint with and which sheet to lay. An empty entry changes nothing.
void StencilDetachState::TakeBack() {
    if (Data().Stencils.empty()) return;
    const auto& stencils = Data().Stencils.back();
    for (std::size_t i = 0; i < stencils.size(); ++i) {
        Canvas& canvas = *TheCanvasAsset().Canvases()[i];
        LimitPaint(canvas, stencils[i]);
        if (stencils[i]) LayStencil(canvas, *stencils[i]);
    }
}

void StencilDetachState::OnPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonRevert_Click) GoBack();
    if (event.EventType == Type::ButtonApply_Click) FinishState();
}

void StencilDetachState::FinishState() {
    if (!End()) return;
    // An empty entry stands for no stencils. It is still needed, as OnEntered() pops one when this
    // step is restored.
    Data().Stencils.emplace_back();
    Controller().EnterNextState();
}

void SilhouetteGameStateConfig::Describe(Base::Fields& f) {
    GameStateConfig::Describe(f);
    FIELDS(f, AnalyticsId, silhouettesAssets);
}

PaintingState& SilhouetteGameStateConfig::AddTo(Engine::SceneObject& object) const {
    return object.Add<SilhouetteState>();
}

void SilhouetteState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().Group(2).SetContent(Silhouettes());
    if (IsRestored()) { // the painting has the player's print
        Data().RestoreImages(true);
        currentSilhouette = Data().Silhouettes.back();
        Data().Silhouettes.pop_back();
        Panel().Group(2).SetSelection(currentSilhouette);
    }
    // With fewer than two silhouettes there is nothing to choose, so going back doesn't stop here,
    // just as OnWorking() finishes by itself.
    if (Silhouettes().size() < 2) PassBack();
    if (!IsRestored() && !Silhouettes().empty()) SelectSilhouette(0);
}

void SilhouetteState::OnWorking() {
    if (Silhouettes().size() < 2) return FinishState();
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent2);
    Panel().ShowHint(Config<SilhouetteGameStateConfig>().settings.hint); // also after a skipped step
}

void SilhouetteState::SelectSilhouette(int index) {
    currentSilhouette = index;
    Panel().Group(2).SetSelection(index);
    // Has to run before drawing, or the prints of several choices would pile up.
    Data().RestoreImages(); // removes the last print
    const StencilAsset& asset = Silhouettes().at(std::size_t(index));
    Engine::Material print("Paint");
    print.SetTexture("_MainTex", asset.texture ? CutOut(*asset.texture) : nullptr);
    print.SetColor("_ChannelColorR", asset.color);
    const std::string& effect = asset.appearanceVfx;
    const auto appearance =
        Engine::App().content.Load<Engine::ParticleEffect>(effect.empty() ? "minigames/painting/Appearance" : effect);
    for (auto& canvas : TheCanvasAsset().Canvases()) {
        canvas->Surface().DrawEverywhere(print);
        // The effect is optional: if it can't be loaded, the print appears without it.
        if (appearance) Engine::Copy(*appearance, &canvas->Object()).Object().DestroyAfter(1);
    }
}

void SilhouetteState::OnPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonRevert_Click) GoBack();
    if (event.EventType == Type::ButtonApply_Click) FinishState();
    // A tap on the current silhouette would only repeat the same print and its effect.
    if (event.EventType == Type::ButtonGroup_Click && event.ButtonIndex != currentSilhouette)
        SelectSilhouette(event.ButtonIndex);
}

void SilhouetteState::FinishState() {
    if (!End()) return;
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    // Stores the painting with the print and then the choice, before the next state is entered, so
    // that OnEntered() can bring back both.
    Data().SaveImages();
    Data().Silhouettes.push_back(currentSilhouette);
    Controller().EnterNextState();
}

} // namespace QuonMinigames::Pendulum
