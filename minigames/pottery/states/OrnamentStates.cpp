#include "minigames/pottery/states/OrnamentStates.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

/// What was placed goes when the player turns back.
template <class Info>
void TakeBack(std::vector<Engine::Ref<Engine::SceneObject>>& placed, std::vector<Info>& records) {
    records.resize(records.size() - std::min(placed.size(), records.size()));
    for (auto& object : placed) TakeAway(object);
    placed.clear();
}

} // namespace

// --- rings

float PropsDecorationGameplayState::HeldAngle() const {
    // A single one goes with the finger.
    return Asset().count == 1 ? AngleUnderFinger() : place.Angle + ThePot().Object().Euler().y - turnedBefore;
}

void PropsDecorationGameplayState::OnSegment(int band) {
    TakeAway(preview);
    if (band == None || std::size_t(Chosen()) >= Environment().Ornaments.Props.size()) return;
    place = {Asset().id, band, Count(), TouchedAngle()};
    preview = &AddProps(ThePot(), Asset(), place);
    turnedBefore = ThePot().Object().Euler().y;
}

void PropsDecorationGameplayState::UpdateSelf() {
    if (preview) preview->SetLocalEuler({0, place.Angle - HeldAngle(), 0});
}

void PropsDecorationGameplayState::OnRelease(int /*band*/) {
    if (!preview) return;
    place.Angle = HeldAngle(); // here it stays
    TakeAway(preview);
    Info().Worn.Props.push_back(place);
    Info().props.emplace_back(&AddProps(ThePot(), Asset(), place));
}

void PropsDecorationGameplayState::Undo() { TakeBack(Info().props, Info().Worn.Props); }

// --- handles

void HandleDecorationState::OnEntered() {
    Panel().Group(1).SetContent(Environment().Ornaments.Handles);
    Panel().Group(1).SetSelection(chosen);
    Panel().ApplyPreset(MainPanel::Preset::CloseApplyContent1);
    Panel().ShowBack(true);
    Controller().AllowUserRotation = false;
}

void HandleDecorationState::UpdateSelf() {
    if (isTouched) Follow();
}

void HandleDecorationState::OnClose() { TakeAway(preview); }

void HandleDecorationState::Follow() {
    const auto& assets = Environment().Ornaments.Handles;
    if (isRotated || std::size_t(chosen) >= assets.size()) return;
    const HandleDecorationAsset& asset = assets[std::size_t(chosen)];
    const Base::Vector3 spot = PlaceOf(finger) - ThePot().Object().Position();
    // On the side of the finger, however far the piece has turned.
    place = HandleAt(ThePot(), asset, spot.XY(), ThePot().Object().Euler().y);
    const bool fits = FitsHandle(ThePot(), Environment().Ornaments, Info().Worn, asset, *place);
    const PotSurface blocked{.color = {1, 0.3f, 0.3f, 1}, .glossiness = 0.8f};
    const PotSurface surface = fits ? Controller().Surface().HandleSurface() : blocked;
    if (!preview) preview = &AddHandle(ThePot(), asset, *place, surface);
    ChangeHandle(ThePot(), *preview, asset, *place);
    CoverHandle(*preview, surface);
    if (!fits) place.reset();
}

void HandleDecorationState::Attach() {
    if (place && preview) {
        Info().Worn.Handles.push_back(*place);
        Info().handles.push_back(preview);
        preview = nullptr;
        Controller().Applied(place->Id);
        TheMinigame().Services().Play("minigames/Select");
    }
    TakeAway(preview);
    place.reset();
}

std::optional<GameplayState::Stroke> HandleDecorationState::StrokeToShow() const {
    const float height = ThePot().Shape().Height() * 0.55f, wall = ThePot().RadiusAt(height);
    const Base::Vector3 axis = ThePot().Object().Position() + Base::Vector3::Up * height;
    return Stroke{axis + Base::Vector3::Right * (wall + 0.5f), axis + Base::Vector3::Right * (wall + 0.1f)};
}

void HandleDecorationState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: // maybe by a second finger
        chosen = event.ButtonIndex;
        TakeAway(preview);
        place.reset();
        isTouched = false;
        break;
    case Type::ButtonRevert_Click:
        TakeBack(Info().handles, Info().Worn.Handles);
        Controller().EnterPrevState();
        break;
    case Type::ButtonApply_Click:
        Panel().ApplyPreset(MainPanel::Preset::HideAll);
        Controller().EnterNextState();
        break;
    case Type::TouchDown:
        isTouched = true;
        // Below the piece the finger turns the wheel.
        isRotated = event.TouchPoint.y < Controller().camera->WorldToScreen(ThePot().Object().Position()).y;
        Controller().AllowUserRotation = isRotated;
        finger = event.TouchPoint;
        Follow();
        break;
    case Type::TouchMove: finger = event.TouchPoint; break;
    case Type::TouchUp:
        if (isTouched) Follow();
        isTouched = false;
        Controller().AllowUserRotation = false;
        Attach();
        break;
    default: break;
    }
}

// --- lamps

void DecorationGameplayState::OnEntered() {
    std::vector<PotterLampAsset> lamps = Environment().Ornaments.FinalLamps;
    for (auto& lamp : lamps) lamp.icon = lamp.GetIcon(Info().paintingMaterialIndex);
    Panel().Group(1).SetContent(lamps);
    Panel().ApplyPreset(MainPanel::Preset::CloseContent1);
    if (const auto worn = Info().Worn.plafondID) { // he has come back
        Panel().Group(1).SetSelection(*worn);
        Panel().ShowApply(true);
    }
    const int preset = Environment().LampFor(Info().paintingMaterialIndex);
    if (preset < 0) return;
    if (const PotterLampAsset* lamp = MountPlafond(preset))
        ShineOn(ThePot(), *Info().lamp, *lamp, lamp->decorationStateLightRange);
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().EnterNextState();
}

const PotterLampAsset* DecorationGameplayState::MountPlafond(int index) {
    if (Info().Worn.plafondID == index || std::size_t(index) >= Environment().Ornaments.FinalLamps.size())
        return nullptr;
    Info().Worn.plafondID = index;
    TheMinigame().Result().FinalDataResult["decor"] = std::to_string(index);
    Controller().MountLamp();
    return Controller().Lamp();
}

void DecorationGameplayState::InitPlafond(int index) {
    const PotterLampAsset* asset = MountPlafond(index);
    if (!asset) return;
    Controller().Applied(asset->id);
    Controller().ShowWholePiece();
    constexpr float comes = 0.5f;
    Engine::PopIn(*Info().lamp, comes);
    const auto& config = Controller().Config();
    if (const MeshType type = Environment().TypeOfMesh(); type != MeshType::Turning)
        TheMinigame().Services().PlayNth(type == MeshType::Cap ? config.capSounds : config.plafondSounds, index);
    Engine::CallAfter(comes, *this, [this, lamp = Info().lamp, asset] {
        if (lamp) LightLamp(ThePot(), *lamp, *asset, asset->decorationStateLightRange);
        Dodi::MakeVibro("Medium");
    });
}

void DecorationGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::ButtonGroup_Click) {
        InitPlafond(event.ButtonIndex);
        Panel().ShowApply(true, true);
    } else if (event.EventType == Type::ButtonApply_Click) {
        Panel().ApplyPreset(MainPanel::Preset::HideAll);
        Controller().AllowUserRotation = false;
        Controller().EnterNextState();
    }
}

} // namespace QuonMinigames::Potter
