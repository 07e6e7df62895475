/*
 * Lets the player decorate the piece with rings, handles, and a lampshade or lid. Rings and
 * handles share one pattern: a preview follows the finger, and lifting it destroys the preview and
 * adds the real ornament to the piece at the last valid placement. A lamp is instead mounted as
 * soon as its button is clicked, and "apply" only leaves the step. If the environment presets a
 * lamp for the glaze, that step mounts it and moves on at once.
 */
#include "minigames/pottery/states/OrnamentStates.h"

#include "engine/app/Log.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

/// Begins to calculate the surfaces of the models, since the player will soon add one.
static void BeginSurfaces(const auto& ornaments) {
    for (const auto& ornament : ornaments)
        if (ornament.model) ornament.model->BeginSurface();
}

// --- rings

void PropsDecorationGameplayState::Offer(ButtonGroup& group) const {
    BeginSurfaces(Environment().Ornaments.Props);
    group.SetContent(Environment().Ornaments.Props);
}

// Angle on the piece that is in front at the moment: 270 degrees when it is not turned, 300 after
// a turn of 30.
float PropsDecorationGameplayState::FrontAngle() const { return 270 + ThePot().Object().Euler().y; }

int PropsDecorationGameplayState::BandAt(float heightFraction) const {
    const float bands = float(Count());
    // Clamping to the middles of the outer bands keeps the result within 0 to Count() - 1. With 4
    // bands, a height of 0.6 gives 2.4 - 0.5 = 1.9 and so band 2, while 1.0 is cut to 3.5 and
    // gives band 3. Needs at least one band.
    return static_cast<int>(std::lrint(std::clamp(bands * heightFraction, 0.5f, bands - 0.5f) - 0.5f));
}

void PropsDecorationGameplayState::OnSegment(int band) {
    // Comes before the checks, so that leaving the bands also removes the old preview.
    DestroyOrnament(preview);
    // A negative choice becomes a huge number in the cast and is rejected as well.
    if (band == None || std::size_t(Chosen()) >= Environment().Ornaments.Props.size()) return;
    previewPlacement = {Asset().id, band, Count(), FrontAngle()};
    preview = &AddProps(ThePot(), Asset(), previewPlacement);
}

void PropsDecorationGameplayState::UpdateSelf() {
    // Cancels the turning of the piece since the preview was made, so it keeps facing the player.
    // Made at 270 with the front now at 300, it is turned by -30.
    if (preview) preview->SetLocalEuler({0, previewPlacement.Angle - FrontAngle(), 0});
}

void PropsDecorationGameplayState::OnRelease(int /*band*/) {
    if (!preview) return;
    previewPlacement.Angle = FrontAngle(); // keeps the angle at which the finger was lifted
    DestroyOrnament(preview);
    ThePiece().Add(Asset(), previewPlacement);
    TheMinigame().Services().Play("minigames/Beads");
}

// --- handles

void HandleDecorationState::OnEntered() {
    BeginSurfaces(Environment().Ornaments.Handles);
    Panel().Group(1).SetContent(Environment().Ornaments.Handles);
    Panel().Group(1).SetSelection(chosen, true);
    Panel().ApplyPreset(MainPanel::Preset::CloseContent1);
}

void HandleDecorationState::UpdateSelf() {
    // Renews the preview in each frame of a touch, so `TouchMove` only has to store the finger.
    if (isTouched) UpdatePreview();
}

void HandleDecorationState::OnClose() { DestroyOrnament(preview); }

void HandleDecorationState::UpdatePreview() {
    const auto& assets = Environment().Ornaments.Handles;
    // `finger` is empty until the touch has hit the piece for the first time.
    if (!finger || isTurningWheel || std::size_t(chosen) >= assets.size()) return;
    const HandleDecorationAsset& asset = assets[std::size_t(chosen)];
    if (!asset.model) return;
    const Base::Vector3 position = ScreenToWorld(*finger) - ThePot().Object().Position();
    // The handle is on the side of the finger, however far the piece has turned.
    const HandleInfo placement = HandleAt(ThePot(), asset, position.XY(), ThePot().Object().Euler().y);
    const Fastenings ends =
        FasteningsOf(ThePot(), Environment().Ornaments, ThePiece().ChosenOrnaments(), asset, placement);
    const bool fits = ends.top && ends.bottom;
    // An empty placement is what stops `Attach` from adding a handle that lacks a fastening at
    // either end; the red preview shows the same to the player.
    previewPlacement = fits ? std::optional(placement) : std::nullopt;
    const PotSurface blocked{.color = {1, 0.3f, 0.3f, 1}, .glossiness = 0.8f};
    const PotSurface surface = fits ? ThePiece().Surface().HandleSurface() : blocked;
    if (!preview) preview = &AddHandle(ThePot(), asset, placement, surface);
    MoveHandle(ThePot(), *preview, asset, placement, ends);
    // Set again each time, since an existing preview can change between fitting and blocked as it
    // moves.
    SetSurface(*preview, surface);
}

void HandleDecorationState::MoveFinger(Base::Vector2 point) {
    // A point beside the piece is ignored, so the handle stays where the finger last hit it.
    if (ThePot().Hit(Controller().camera->ScreenRay(point))) finger = point;
}

void HandleDecorationState::WarnOfMissingModel() const {
    const auto& assets = Environment().Ornaments.Handles;
    // Called once per touch, as `UpdatePreview` passes over a missing model silently in every
    // frame.
    if (std::size_t(chosen) < assets.size() && !assets[std::size_t(chosen)].model)
        Engine::Log::Warning("Prefab null for asset with id=" + assets[std::size_t(chosen)].id);
}

void HandleDecorationState::Attach() {
    if (previewPlacement) {
        ThePiece().Add(Environment().Ornaments.Handles[std::size_t(chosen)], *previewPlacement);
        TheMinigame().Services().Play("minigames/Handle");
        Controller().Applied(previewPlacement->Id);
        Panel().ShowApply(true);
    }
    // Cleared whether or not a handle was added, so another `TouchUp` can't attach the same one
    // twice.
    DestroyOrnament(preview);
    previewPlacement.reset();
}

void HandleDecorationState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: // may come from a second finger
        if (chosen == event.ButtonIndex) break;
        chosen = event.ButtonIndex;
        // Ends the drag of the former handle. The finger that is still down then attaches nothing
        // when it is lifted, because the placement is empty and `isTouched` is false.
        DestroyOrnament(preview);
        previewPlacement.reset();
        isTouched = false;
        break;
    case Type::TouchDown:
        isTouched = true;
        // A finger below the piece turns the wheel.
        isTurningWheel = event.TouchPoint.y < Controller().camera->WorldToScreen(ThePot().Object().Position()).y;
        Controller().AllowUserRotation = isTurningWheel;
        // Forgets the previous touch; otherwise a touch that misses the piece would show a handle
        // at the old place.
        finger.reset();
        MoveFinger(event.TouchPoint);
        WarnOfMissingModel();
        UpdatePreview();
        break;
    case Type::TouchMove: MoveFinger(event.TouchPoint); break;
    case Type::TouchUp:
        // Takes in the last stored movement before `Attach` uses the placement.
        if (isTouched) UpdatePreview();
        isTouched = false;
        Controller().AllowUserRotation = false;
        Attach();
        break;
    default: GameplayState::OnUIEvent(event);
    }
}

// --- lampshades and lids

void DecorationGameplayState::OnEntered() {
    // A copy, because the icons are replaced to suit the glaze of this piece.
    std::vector<PotterLampAsset> lamps = Environment().Ornaments.FinalLamps;
    for (auto& lamp : lamps) lamp.icon = lamp.GetIcon(ThePiece().Glaze());
    Panel().Group(1).SetContent(lamps);
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    ThePieceCamera().ShowRoomAbove(FullHeight(lamps));
    const int preset = Environment().LampFor(ThePiece().Glaze());
    // A negative index means that there is no preset and the player chooses.
    if (preset < 0) return Panel().ShowGroup(1, true);
    if (MountPlafond(preset)) {
        const PotterLampAsset& lamp = *ThePiece().Lamp();
        SetLampLight(ThePot(), *ThePiece().Placed().lamp, lamp, lamp.decorationStateLightRange);
    }
    // With a preset lampshade there is nothing to choose, so the step is skipped invisibly.
    settings.needStartingFade = false;
    settings.startingDelay = 0;
    Panel().Fade(0);
    settings.hint.clear();
    Controller().EnterNextState();
}

bool DecorationGameplayState::MountPlafond(int index) {
    if (!ThePiece().SetLamp(index)) return false;
    // Written only after the lamp has been mounted; a later choice overwrites the entry.
    TheMinigame().Result().FinalDataResult["decor"] = std::to_string(index);
    return true;
}

void DecorationGameplayState::InitPlafond(int index) {
    if (!MountPlafond(index)) return;
    const PotterLampAsset* asset = ThePiece().Lamp();
    Controller().Applied(asset->id);
    constexpr float vibrationDelay = 0.5f;
    PlayLampAppearance(*ThePiece().Placed().lamp, *asset);
    const auto& config = Controller().Config();
    // A `Turning` mesh gets no sound; for the others, the index of the lamp picks one from the
    // list for its type.
    if (const MeshType type = Environment().TypeOfMesh(); type != MeshType::Turning)
        TheMinigame().Services().PlayNth(type == MeshType::Cap ? config.capSounds : config.plafondSounds, index);
    SwitchOnLamp(ThePot(), *ThePiece().Placed().lamp, *asset, asset->decorationStateLightRange);
    Engine::CallAfter(vibrationDelay, *this, [] { Dodi::MakeVibro("Medium"); });
}

void DecorationGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) {
        InitPlafond(event.ButtonIndex);
        Panel().ShowApply(true, true);
    } else if (event.EventType == Type::ButtonApply_Click) {
        Controller().AllowUserRotation = false;
        MoveToNextState();
    }
}

} // namespace QuonMinigames::Potter
