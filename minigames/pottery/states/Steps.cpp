/*
 * Holds the facts about the steps of the game in one constant table, and finds the row for a type.
 * A row combines plain values with functions that are called later: `hasSettings`, `hasChoice` and
 * `wheel` look into a given environment, and `make` adds the state to a scene object. The small
 * functions before the table supply most of these, so that a row can simply name a class or a
 * member.
 */
#include "minigames/pottery/states/Steps.h"

#include "minigames/pottery/states/BrushesGameplayState.h"
#include "minigames/pottery/states/FinalGameplayState.h"
#include "minigames/pottery/states/FiringGameplayState.h"
#include "minigames/pottery/states/GlassStates.h"
#include "minigames/pottery/states/OrnamentStates.h"
#include "minigames/pottery/states/PaintingGameplayState.h"
#include "minigames/pottery/states/SculptingGameplayState.h"
#include "minigames/pottery/states/SegmentStates.h"
#include "minigames/pottery/states/TurningGameplayState.h"
#include "minigames/pottery/states/WoodBurningGameplayState.h"
#include "minigames/pottery/tournament/ClayStates.h"

#include <algorithm>

namespace QuonMinigames::Potter {

namespace {

// Turns a state class into a plain function, so that rows for different classes hold values of the
// same type. The new state is returned as its base, TableState.
template <class State>
TableState& Make(Engine::SceneObject& object) {
    return object.Add<State>();
}

// `Settings` is a pointer to a member of the environment. As `auto`, it can point to members of
// different types, while the signature stays the same for the table.
template <auto Settings>
bool Has(const MinigameEnvironment& environment) {
    return bool(environment.*Settings);
}
template <auto Settings>
std::shared_ptr<Engine::Material> WheelOf(const MinigameEnvironment& environment) {
    // The check matters for MovingBlank, whose row names the wheel of Painting but has no
    // `hasSettings`: without those settings the result is null.
    return environment.*Settings ? (environment.*Settings)->PotteryWheelMaterial : nullptr;
}
// WheelOf() doesn't fit here, because `Sculpting` is a member object and not something that may be
// empty. The same goes for `Ornaments` below.
std::shared_ptr<Engine::Material> WheelOfClay(const MinigameEnvironment& environment) {
    return environment.Sculpting.PotteryWheelMaterial;
}
std::shared_ptr<Engine::Material> WheelOfLamps(const MinigameEnvironment& environment) {
    return environment.Ornaments.PotteryWheelMaterial;
}

using enum StateType;
using Step::Cover::Always, Step::Cover::ForClay;
using Event = MainPanelEvent::TypeOfEvent;
using Environment = MinigameEnvironment;
// Fields that a row leaves out keep the defaults of Step, and those it names must stand in the
// order in which Step declares them. Ask `hasSettings` before `hasChoice`: without Brushes in the
// environment, for example, the latter would look for BrushAssets in settings that don't exist.
// The rows for ornaments need no such test, as they read `Ornaments` directly.
constexpr Step Steps[] = {
    {.type = Sculpting,
     .make = Make<SculptingGameplayState>,
     .isShaping = true,
     .isRaw = true,
     .wheel = WheelOfClay,
     .isTimed = true},
    {.type = RawSelection,
     .make = Make<PotterPvP::ClaySelectionGameplayState>,
     .isRaw = true,
     .offersClay = true,
     .wheel = WheelOfClay},
    {.type = SculptingRawSelection,
     .make = Make<PotterPvP::SculptingClaySelectionGameplayState>,
     .isShaping = true,
     .isRaw = true,
     .offersClay = true,
     .wheel = WheelOfClay,
     .isTimed = true},
    {.type = Firing, .make = Make<FiringGameplayState>, .isRaw = true, .goesOnByItself = true, .isStage = false},
    {.type = Turning,
     .make = Make<TurningGameplayState>,
     .isShaping = true,
     .isRaw = true,
     .undone = Step::Undone::All},
    {.type = MovingBlank, // from the lathe to the wheel
     .make = Make<MovingBlankGameplayState>,
     .isRaw = true,
     .goesOnByItself = true,
     .wheel = WheelOf<&Environment::Painting>},
    {.type = GlassHeating,
     .make = Make<GlassHeatingGameplayState>,
     .isRaw = true,
     .goesOnByItself = true,
     .hint = Step::Hint{"GlassHeating", Event::TouchDown}},
    {.type = GlassBlowing, .make = Make<GlassBlowingGameplayState>, .isShaping = true, .isRaw = true},
    {.type = WoodBurning,
     .make = Make<WoodBurningGameplayState>,
     .paint = PaintKind::Burnt,
     .hasSettings = Has<&Environment::WoodBurning>,
     .coverBefore = Always,
     .isCoveredAfter = true,
     .hint = Step::Hint{"BurnWood", Event::TouchDown, true, true}},
    {.type = Painting,
     .make = Make<PaintingGameplayState>,
     .hasSettings = Has<&Environment::Painting>,
     .hasChoice = [](const Environment& e) { return !e.Painting->PaintingMaterials.empty(); },
     .wheel = WheelOf<&Environment::Painting>,
     .coverBefore = ForClay,
     .isCoveredAfter = true,
     .hint = Step::Hint{"ChoosePaint", Event::ButtonGroup_Click, false, true},
     .keepsChoice = true},
    {.type = Brushes,
     .make = Make<BrushesGameplayState>,
     .paint = PaintKind::Strokes,
     .hasSettings = Has<&Environment::Brushes>,
     .hasChoice = [](const Environment& e) { return !e.Brushes->BrushAssets.empty(); },
     .wheel = WheelOf<&Environment::Brushes>,
     .coverBefore = Always,
     .isCoveredAfter = true,
     .hint = Step::Hint{"PaintWithBrush", Event::TouchDown}},
    {.type = Colouring,
     .make = Make<ColouringGameplayState>,
     .paint = PaintKind::Bands,
     .hasSettings = Has<&Environment::Colouring>,
     .hasChoice = [](const Environment& e) { return !e.Colouring->ColouringAssets.empty(); },
     .wheel = WheelOf<&Environment::Colouring>,
     .coverBefore = Always,
     .isCoveredAfter = true},
    {.type = Stencils,
     .make = Make<StencilsGameplayState>,
     .paint = PaintKind::Prints,
     .hasSettings = Has<&Environment::Stencils>,
     .hasChoice = [](const Environment& e) { return !e.Stencils->StencilAssets.empty(); },
     .wheel = WheelOf<&Environment::Stencils>,
     .coverBefore = Always,
     .isCoveredAfter = true,
     .hint = Step::Hint{"ArrangeStencil", Event::TouchDown}},
    {.type = PropsDecoration,
     .make = Make<PropsDecorationGameplayState>,
     .ornament = OrnamentKind::Ring,
     .hasChoice = [](const Environment& e) { return !e.Ornaments.Props.empty(); },
     .isCoveredAfter = true,
     .undone = Step::Undone::Last},
    {.type = HandleDecoration,
     .make = Make<HandleDecorationState>,
     .ornament = OrnamentKind::Handle,
     .hasChoice = [](const Environment& e) { return !e.Ornaments.Handles.empty(); },
     .isCoveredAfter = true,
     .undone = Step::Undone::Last},
    {.type = Decoration,
     .make = Make<DecorationGameplayState>,
     .ornament = OrnamentKind::Lamp,
     .hasChoice = [](const Environment& e) { return !e.Ornaments.FinalLamps.empty() || e.LampFor(0) >= 0; },
     .wheel = WheelOfLamps,
     .keepsChoice = true},
    {.type = Final, .make = Make<FinalGameplayState>, .isStage = false},
};

} // namespace

const Step& Step::Of(StateType type) {
    // Returned for a type that has no row. It is static because the caller gets a reference, which
    // must stay valid after the return.
    static constexpr Step none;
    // Takes the first row with this type, so a second row for the same type would have no effect.
    const auto* found = std::ranges::find(Steps, type, &Step::type);
    return found == std::end(Steps) ? none : *found;
}

} // namespace QuonMinigames::Potter
