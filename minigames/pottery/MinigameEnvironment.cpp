#include "minigames/pottery/MinigameEnvironment.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/Pot.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void MinigameEnvironment::Describe(Base::Fields& f) {
    QuonMinigames::MinigameEnvironment::Describe(f);
    FIELDS(f, toolPrefab, BrushPrefab, BurnerPrefab);
    FIELDS(f, minigameType, typeOfMinigame, meshType, useCustomCamera, stateOrder, ownStates, isSegmentationAdjustable,
           sculptMaterial, bruntMaterial, customGameplaySettings, RawSelection, isTournament, GlassBlowing, WoodBurning,
           Sculpting, Painting, Brushes, Colouring, Stencils, Ornaments, needDecors, needPlafondState, presetPlafond,
           PropsSegmentCount, plafondNumberFromMaterial, finalHatchType, IsDecorRenderable, CustomFOV,
           previewChangeType, previewSpeed);
}

MinigameType MinigameEnvironment::TypeOfMinigame() const {
    if (minigameType != MinigameType::UseOld) return minigameType;
    return typeOfMinigame == OldMinigameType::Turning   ? MinigameType::Turning
           : typeOfMinigame == OldMinigameType::Blowing ? MinigameType::Blowing
                                                        : MinigameType::Potter;
}

MeshType MinigameEnvironment::TypeOfMesh() const {
    if (TypeOfMinigame() == MinigameType::Turning) return MeshType::Turning;
    if (minigameType != MinigameType::UseOld) return meshType;
    return typeOfMinigame == OldMinigameType::Plafond ? MeshType::Plafond
           : typeOfMinigame == OldMinigameType::Cap   ? MeshType::Cap
                                                      : MeshType::Classic;
}

bool MinigameEnvironment::HasSettingsFor(StateType type) const {
    switch (type) {
    case StateType::WoodBurning: return WoodBurning.has_value();
    case StateType::Painting: return Painting != nullptr;
    case StateType::Brushes: return Brushes != nullptr;
    case StateType::Colouring: return Colouring.has_value();
    case StateType::Stencils: return Stencils.has_value();
    default: return true;
    }
}

Base::Result<> MinigameEnvironment::Check() const {
    const auto offersClay = [](StateType step) {
        return step == StateType::RawSelection || step == StateType::SculptingRawSelection;
    };
    if (RawSelection.empty() && std::ranges::any_of(StateOrder(), offersClay))
        return Base::Error{"there is no clay to choose from", ""};
    return {};
}

std::vector<StateType> MinigameEnvironment::StateOrder() const {
    if (!stateOrder.empty()) {
        std::vector<StateType> chosen = stateOrder;
        std::erase_if(chosen, [this](StateType type) { return !HasSettingsFor(type); });
        if (!std::ranges::count(chosen, StateType::Turning)) std::erase(chosen, StateType::MovingBlank);
        return chosen;
    }
    const MinigameType type = TypeOfMinigame();
    std::vector<StateType> order = {StateType::Sculpting, StateType::Firing};
    if (type == MinigameType::Turning) order = {StateType::Turning, StateType::MovingBlank};
    if (type == MinigameType::Blowing) order = {StateType::GlassHeating, StateType::GlassBlowing};
    if (type == MinigameType::Turning && WoodBurning) order.push_back(StateType::WoodBurning);
    if (Painting) order.push_back(StateType::Painting);
    if (Brushes) order.push_back(StateType::Brushes);
    if (Stencils) order.push_back(StateType::Stencils);
    if (needPlafondState) order.push_back(StateType::Decoration);
    order.push_back(StateType::Final);
    return order;
}

int MinigameEnvironment::SegmentCount(int wanted, float height) const {
    if (!isSegmentationAdjustable || Sculpting.PotDefaultHeight <= 0) return std::max(wanted, 1);
    return std::max(Base::Truncate(std::ceil(height * float(wanted) / Sculpting.PotDefaultHeight)), 1);
}

const FinalPotMaterialAsset& MinigameEnvironment::Clay(int clay) const {
    return std::size_t(clay) < RawSelection.size() ? RawSelection[std::size_t(clay)].material : sculptMaterial;
}

std::shared_ptr<Engine::Material> MinigameEnvironment::WheelMaterial(StateType step) const {
    switch (step) {
    case StateType::Sculpting:
    case StateType::RawSelection:
    case StateType::SculptingRawSelection: return Sculpting.PotteryWheelMaterial;
    case StateType::MovingBlank: // on its way to where it is painted
    case StateType::Painting: return Painting ? Painting->PotteryWheelMaterial : nullptr;
    case StateType::Brushes: return Brushes ? Brushes->PotteryWheelMaterial : nullptr;
    case StateType::Colouring: return Colouring ? Colouring->PotteryWheelMaterial : nullptr;
    case StateType::Stencils: return Stencils ? Stencils->PotteryWheelMaterial : nullptr;
    case StateType::Decoration: return Ornaments.PotteryWheelMaterial;
    default: return nullptr;
    }
}

Base::Vector2 MinigameEnvironment::DrawingResolution(PaintKind kind) const {
    if (kind == PaintKind::Burnt && WoodBurning) return WoodBurning->BurnerMaskResolution;
    if (kind == PaintKind::Strokes && Brushes) return Brushes->MinimumDrawingResolution;
    if (kind == PaintKind::Bands && Colouring) return Colouring->MinimumDrawingResolution;
    if (kind == PaintKind::Prints && Stencils) return Stencils->MinimumDrawingResolution;
    return PaintResolution;
}

bool MinigameEnvironment::AreBandsOnTop() const {
    const std::vector<StateType> order = StateOrder();
    const auto strokes = std::ranges::find(order, StateType::Brushes);
    return std::find(strokes, order.end(), StateType::Colouring) != order.end();
}

const FinalPotMaterialAsset& MinigameEnvironment::Glaze(int index, int clay) const {
    if (Painting && std::size_t(index) < Painting->PaintingMaterials.size())
        return Painting->PaintingMaterials[std::size_t(index)];
    return std::size_t(clay) < RawSelection.size() ? RawSelection[std::size_t(clay)].finalPotMaterialAsset
                                                   : bruntMaterial;
}

void MinigameConfig::Describe(Base::Fields& f) {
    QuonMinigames::MinigameConfig::Describe(f);
    FIELDS(f, defaultMinigameGameplaySettings, rotorConfig, states, potteryStates, turningStates, glassBlowingStates,
           tutorials, music, ambient, finalAnimationClip, targetObjectRotationAngleCurve, furnace, glassFurnace,
           isRotationAppliable, plafondSounds, capSounds);
}

/// A cover closes between the steps in which a piece is decorated, but before its finale only
/// where pictures are taken of it there.
static void CoverSteps(TableSettings& table, MinigameType type, bool isTournament) {
    using enum StateType;
    constexpr StateType opening[] = {Brushes, Colouring, Stencils, WoodBurning},
                        closing[] = {Painting,    Brushes,         Colouring,       Stencils,
                                     WoodBurning, PropsDecoration, HandleDecoration};
    StateType last = None;
    for (std::size_t i = 0; i < table.states.size(); ++i) {
        GameplayStateSettings& settings = table.states[i].settings;
        const StateType state = *Base::ValueOf<StateType>(table.states[i].state);
        const bool isBeforeEnd = !isTournament && i + 1 < table.states.size() && table.states[i + 1].state == "Final";
        settings.needStartingFade |= std::ranges::find(opening, state) != std::end(opening) && last != MovingBlank;
        settings.needStartingFade |= state == Painting && type == MinigameType::Potter;
        settings.needFinishingFade |= std::ranges::find(closing, state) != std::end(closing) && !isBeforeEnd;
        last = state;
    }
}

TableSettings MinigameConfig::Table(const MinigameEnvironment& environment) const {
    const MinigameGameplaySettings& gameplay = SettingsFor(environment);
    const auto& clip = gameplay.finalAnimationClip ? gameplay.finalAnimationClip : finalAnimationClip;
    const auto& turning = gameplay.targetObjectRotationAngleCurve ? gameplay.targetObjectRotationAngleCurve
                                                                  : targetObjectRotationAngleCurve;
    TableSettings table{.rotorConfig = rotorConfig,
                        .music = music,
                        .ambient = ambient,
                        .finalAnimationClip = clip,
                        .targetObjectRotationAngleCurve = turning};
    const auto& own = environment.TypeOfMinigame() == MinigameType::Turning   ? turningStates
                      : environment.TypeOfMinigame() == MinigameType::Blowing ? glassBlowingStates
                                                                              : potteryStates;
    for (const StateType type : environment.StateOrder()) {
        CraftStep& step = table.states.emplace_back();
        for (const auto* known : {&states, &own, &environment.ownStates})
            if (const auto found = known->find(type); found != known->end()) step = found->second;
        step.state = Base::NameOf(type);
        if (environment.useCustomCamera && step.SecondCamera) {
            step.camera = step.SecondCamera->position;
            step.cameraPitch = step.SecondCamera->pitch;
            step.cameraYaw = step.SecondCamera->yaw;
        }
    }
    CoverSteps(table, environment.TypeOfMinigame(), environment.isTournament);
    return table;
}

Engine::SceneObject* MinigameConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* own = dynamic_cast<const MinigameEnvironment*>(&environment);
    const auto* made = dynamic_cast<const MinigameRestorableData*>(&data);
    if (!own || !made) return nullptr;
    Pot& pot = Engine::App().scenes.Add("Result").Add<Pot>();
    Ornaments worn = made->Worn;
    if (!own->IsDecorRenderable) worn.decorID = worn.plafondID = std::nullopt;
    const FinalPotMaterialAsset& glaze = own->Glaze(made->MaterialID, made->ClayID);
    pot.Init(SettingsFor(*own), own->TypeOfMesh(), made->Shape);
    pot.SetMaterial(glaze.renderMaterial ? FinalPotMaterialAsset{*glaze.renderMaterial} : glaze);
    pot.SetPaint(made->Painted, made->uvStart, own->AreBandsOnTop());
    Dress(pot, own->Ornaments, worn, made->MaterialID, glaze.HandleSurface());
    if (isRotationAppliable) pot.Object().SetEuler({0, made->MainRotation, 0});
    return &pot.Object();
}

} // namespace QuonMinigames::Potter
