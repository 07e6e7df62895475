/*
 * Turns the settings of an environment into the concrete course and look of a craft. StateOrder()
 * is the base: it decides which steps take place, and Check(), AreBandsOnTop() and Table() build
 * on its list. Table() then gives each step its settings and camera, and CoverSteps() adds the
 * fades between neighbours. RestoreResultObject() uses the same settings to rebuild a finished
 * piece from its record, without going through any step.
 */
#include "minigames/pottery/MinigameEnvironment.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "minigames/pottery/MinigameRestorableData.h"
#include "minigames/pottery/Pot.h"
#include "minigames/pottery/states/Steps.h"

#include <algorithm>

namespace QuonMinigames::Potter {

void MinigameEnvironment::Describe(Base::Fields& f) {
    QuonMinigames::MinigameEnvironment::Describe(f);
    FIELDS(f, toolPrefab, BrushPrefab, BurnerPrefab);
    FIELDS(f, minigameType, typeOfMinigame, meshType, useCustomCamera, stateOrder, ownStates, isSegmentationAdjustable,
           sculptMaterial, bruntMaterial, customGameplaySettings, RawSelection, isTournament, GlassBlowing, WoodBurning,
           Sculpting, Painting, Brushes, Colouring, Stencils, Ornaments, needDecors, needPlafondState, presetPlafond,
           plafondNumberFromMaterial, finalHatchType, IsDecorRenderable, CustomFOV, previewChangeType, previewSpeed);
}

// `typeOfMinigame` counts only while `minigameType` is UseOld. Its values Plafond and Cap are
// pottery too; they differ only in the mesh, see TypeOfMesh().
MinigameType MinigameEnvironment::TypeOfMinigame() const {
    if (minigameType != MinigameType::UseOld) return minigameType;
    return typeOfMinigame == OldMinigameType::Turning   ? MinigameType::Turning
           : typeOfMinigame == OldMinigameType::Blowing ? MinigameType::Blowing
                                                        : MinigameType::Potter;
}

MeshType MinigameEnvironment::TypeOfMesh() const {
    // Asks TypeOfMinigame() rather than a field, so woodturning gets its own mesh whichever of the
    // two fields chose it. `meshType` has no effect there.
    if (TypeOfMinigame() == MinigameType::Turning) return MeshType::Turning;
    if (minigameType != MinigameType::UseOld) return meshType;
    return typeOfMinigame == OldMinigameType::Plafond ? MeshType::Plafond
           : typeOfMinigame == OldMinigameType::Cap   ? MeshType::Cap
                                                      : MeshType::Classic;
}

// Returns the first problem found. The clay is checked before the exception for tournaments, so a
// tournament needs clay as well if one of its steps offers it. A step without a `hasChoice`
// function has nothing to check.
Base::Result<> MinigameEnvironment::Check() const {
    const auto offersClay = [](StateType step) { return Step::Of(step).offersClay; };
    if (RawSelection.empty() && std::ranges::any_of(StateOrder(), offersClay))
        return Base::Error{"there is no clay to choose from", ""};
    if (isTournament) return {}; // there the player can leave any step
    for (const StateType type : StateOrder())
        if (const auto hasChoice = Step::Of(type).hasChoice; hasChoice && !hasChoice(*this))
            return Base::Error{"there is nothing to choose from in the step " + Base::NameOf(type), ""};
    return {};
}

std::vector<IngameTarget> MinigameEnvironment::Targets() const {
    std::vector<IngameTarget> result = targets;
    for (IngameTarget& target : result)
        if (target.source == "Contour")
            target.comparing = 1; // reached or not
        else
            target.comparing = Sculpting.TargetComparingValue;
    return result;
}

// A chosen list wins, but loses the steps whose settings are absent; a step without a
// `hasSettings` function stays. Nothing is added to it, not even Final. Without such a list the
// order follows from the craft and the settings present: pottery with Painting and Brushes gives
// Sculpting, Firing, Painting, Brushes, Final. Colouring takes place only if a chosen list names
// it.
std::vector<StateType> MinigameEnvironment::StateOrder() const {
    if (!stateOrder.empty()) {
        std::vector<StateType> chosen = stateOrder;
        std::erase_if(chosen, [this](StateType type) {
            const auto hasSettings = Step::Of(type).hasSettings;
            return hasSettings && !hasSettings(*this);
        });
        // Comes after the filter, which may itself have removed Turning. Without Turning there is
        // no blank to move.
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

// Keeps the segments about equally high, whatever the height of the piece. With 20 segments for a
// default height of 2, a height of 3 gives 30, and 2.05 gives 20.5, rounded up to 21. A default
// height of 0 or less can't be divided by, so the default count applies. The result is at least 1.
int MinigameEnvironment::SegmentCount(int defaultCount, float height) const {
    if (!isSegmentationAdjustable || Sculpting.PotDefaultHeight <= 0) return std::max(defaultCount, 1);
    return std::max(Base::Truncate(std::ceil(height * float(defaultCount) / Sculpting.PotDefaultHeight)), 1);
}

const FinalPotMaterialAsset& MinigameEnvironment::Clay(int clay) const {
    // A negative index becomes a huge one by the cast, so it leads to the fallback just like one
    // past the end.
    return std::size_t(clay) < RawSelection.size() ? RawSelection[std::size_t(clay)].material : sculptMaterial;
}

Base::Vector2 MinigameEnvironment::DrawingResolution(PaintKind kind) const {
    if (kind == PaintKind::Burnt && WoodBurning) return WoodBurning->BurnerMaskResolution;
    if (kind == PaintKind::Strokes && Brushes) return Brushes->MinimumDrawingResolution;
    if (kind == PaintKind::Bands && Colouring) return Colouring->MinimumDrawingResolution;
    if (kind == PaintKind::Prints && Stencils) return Stencils->MinimumDrawingResolution;
    return PaintResolution;
}

// Looks for Colouring only from the first Brushes onwards. Colouring before Brushes gives false,
// and so does an order without Brushes, as the second search then has an empty range.
bool MinigameEnvironment::AreBandsOnTop() const {
    const std::vector<StateType> order = StateOrder();
    const auto strokes = std::ranges::find(order, StateType::Brushes);
    return std::find(strokes, order.end(), StateType::Colouring) != order.end();
}

// Tries the chosen paint first, then the material that belongs to the clay, then the general one.
// An index below 0 counts as not chosen, as in Clay().
const FinalPotMaterialAsset& MinigameEnvironment::Glaze(int index, int clay) const {
    if (Painting && std::size_t(index) < Painting->PaintingMaterials.size())
        return Painting->PaintingMaterials[std::size_t(index)];
    return std::size_t(clay) < RawSelection.size() ? RawSelection[std::size_t(clay)].finalPotMaterialAsset
                                                   : bruntMaterial;
}

void MinigameConfig::Describe(Base::Fields& f) {
    QuonMinigames::MinigameConfig::Describe(f);
    FIELDS(f, defaultMinigameGameplaySettings, outline, rotorConfig, states, potteryStates, turningStates,
           glassBlowingStates, music, ambient, finalAnimationClip, targetObjectRotationAngleCurve, furnace,
           glassFurnace, isRotationAppliable, plafondSounds, capSounds);
}

// Only adds fades: a fade that the settings of a step already ask for stays. Neighbours are those
// in the table, even if a tournament leaves some of them out during the run.
static void CoverSteps(TableSettings& table, MinigameType type, bool isFinaleCovered) {
    StateType previous = StateType::None;
    for (std::size_t i = 0; i < table.states.size(); ++i) {
        GameplayStateSettings& settings = table.states[i].settings;
        const Step& step = Step::Of(*Base::ValueOf<StateType>(table.states[i].state));
        const bool isBeforeEnd =
            !isFinaleCovered && i + 1 < table.states.size() && table.states[i + 1].state == "Final";
        // After MovingBlank even a step that is otherwise always covered begins without a fade.
        settings.needStartingFade |= step.coverBefore == Step::Cover::Always && previous != StateType::MovingBlank;
        settings.needStartingFade |= step.coverBefore == Step::Cover::ForClay && type == MinigameType::Potter;
        // The step right before the finale doesn't fade out at its end, unless the finale itself
        // is to be covered.
        settings.needFinishingFade |= step.isCoveredAfter && !isBeforeEnd;
        if (isFinaleCovered && step.type == StateType::Final) {
            settings.needStartingFade = true;
            settings.startingDelay = 0.1f; // the screen is still covered
            // Falls from 1 to 0, so the cover begins complete and then clears.
            settings.startingFadeCurve = Base::Curve::Linear({0, 1}, {1, 0});
        }
        previous = step.type;
    }
}

TableSettings MinigameConfig::Table(const MinigameEnvironment& environment, bool isFinaleCovered) const {
    const MinigameGameplaySettings& gameplay = SettingsFor(environment);
    // The gameplay settings of the environment go before the general ones, for the clip and the
    // curve each on its own.
    const auto& clip = gameplay.finalAnimationClip ? gameplay.finalAnimationClip : finalAnimationClip;
    const auto& turning = gameplay.targetObjectRotationAngleCurve ? gameplay.targetObjectRotationAngleCurve
                                                                  : targetObjectRotationAngleCurve;
    TableSettings table{.rotorConfig = rotorConfig,
                        .music = music,
                        .ambient = ambient,
                        .finalAnimationClip = clip,
                        .targetObjectRotationAngleCurve = turning};
    const auto& craftStates = environment.TypeOfMinigame() == MinigameType::Turning   ? turningStates
                              : environment.TypeOfMinigame() == MinigameType::Blowing ? glassBlowingStates
                                                                                      : potteryStates;
    for (const StateType type : environment.StateOrder()) {
        CraftStep& step = table.states.emplace_back();
        // Goes from general to special: all crafts, this craft, this environment. A later entry
        // replaces the whole step and isn't merged, so an own entry for Painting must also repeat
        // what it wants to keep from the others.
        for (const auto* source : {&states, &craftStates, &environment.ownStates})
            if (const auto found = source->find(type); found != source->end()) step = found->second;
        // Set after the loop, because an entry found there has overwritten the whole step, its
        // name included.
        step.state = Base::NameOf(type);
        if (environment.isTournament && type == StateType::Final)
            step.settings.customRotorConfig.reset(); // the player turns the vase as in other steps
        if (environment.useCustomCamera && step.SecondCamera) {
            step.camera = step.SecondCamera->position;
            step.cameraPitch = step.SecondCamera->pitch;
            step.cameraYaw = step.SecondCamera->yaw;
            step.cameraFieldOfView = step.SecondCamera->fieldOfView;
        }
        // Comes after the second camera, so that in the finale this field of view wins over that
        // of either camera. 0 or less means none.
        if (type == StateType::Final && environment.CustomFOV > 0) step.cameraFieldOfView = environment.CustomFOV;
    }
    // Needs the complete list, as it looks at the next step too, and settings that can no longer
    // be replaced.
    CoverSteps(table, environment.TypeOfMinigame(), isFinaleCovered);
    return table;
}

Engine::SceneObject* MinigameConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* potteryEnvironment = dynamic_cast<const MinigameEnvironment*>(&environment);
    const auto* pieceData = dynamic_cast<const MinigameRestorableData*>(&data);
    // Tested before the scene is added, so data of another minigame leaves no empty scene behind.
    if (!potteryEnvironment || !pieceData) return nullptr;
    Pot& pot = Engine::App().scenes.Add("Result").Add<Pot>();
    // A copy, so that leaving out ornaments below doesn't change the record.
    Ornaments ornaments = pieceData->ChosenOrnaments;
    if (!potteryEnvironment->IsDecorRenderable) ornaments.decorID = ornaments.plafondID = std::nullopt;
    const FinalPotMaterialAsset& glaze = potteryEnvironment->Glaze(pieceData->MaterialID, pieceData->ClayID);
    pot.Init(SettingsFor(*potteryEnvironment), potteryEnvironment->TypeOfMesh(), pieceData->Shape);
    // A glaze can bring a separate material for this purpose. The handles still take their surface
    // from the glaze itself.
    pot.SetMaterial(glaze.renderMaterial ? FinalPotMaterialAsset{*glaze.renderMaterial} : glaze);
    pot.SetPaint(pieceData->Painted, pieceData->uvStart, potteryEnvironment->AreBandsOnTop());
    const PlacedOrnaments placed =
        AddOrnaments(pot, potteryEnvironment->Ornaments, ornaments, pieceData->MaterialID, glaze.HandleSurface());
    // `plafondID` is the index into FinalLamps here, so a placed lamp requires that it's set.
    // Where decor isn't to be shown, it was cleared above.
    if (placed.lamp) {
        const PotterLampAsset& lamp = potteryEnvironment->Ornaments.FinalLamps[std::size_t(*ornaments.plafondID)];
        SetLampLight(pot, *placed.lamp, lamp, lamp.finalStateLightRange);
    }
    if (isRotationAppliable) pot.Object().SetEuler({0, pieceData->MainRotation, 0});
    return &pot.Object();
}

} // namespace QuonMinigames::Potter
