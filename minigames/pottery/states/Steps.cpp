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

template <class State>
TableState& Make(Engine::SceneObject& place) {
    return place.Add<State>();
}

using enum StateType;
constexpr Step Steps[] = {
    {.type = Sculpting, .make = Make<SculptingGameplayState>},
    {.type = RawSelection, .make = Make<PotterPvP::ClaySelectionGameplayState>},
    {.type = SculptingRawSelection, .make = Make<PotterPvP::SculptingClaySelectionGameplayState>},
    {.type = Firing, .make = Make<FiringGameplayState>, .goesOnByItself = true},
    {.type = Turning, .make = Make<TurningGameplayState>},
    {.type = MovingBlank, .make = Make<MovingBlankGameplayState>, .goesOnByItself = true},
    {.type = GlassHeating, .make = Make<GlassHeatingGameplayState>, .goesOnByItself = true},
    {.type = GlassBlowing, .make = Make<GlassBlowingGameplayState>},
    {.type = WoodBurning, .make = Make<WoodBurningGameplayState>, .paint = PaintKind::Burnt},
    {.type = Painting, .make = Make<PaintingGameplayState>},
    {.type = Brushes, .make = Make<BrushesGameplayState>, .paint = PaintKind::Strokes},
    {.type = Colouring, .make = Make<ColouringGameplayState>, .paint = PaintKind::Bands},
    {.type = Stencils, .make = Make<StencilsGameplayState>, .paint = PaintKind::Prints},
    {.type = PropsDecoration, .make = Make<PropsDecorationGameplayState>, .ornament = OrnamentKind::Ring},
    {.type = HandleDecoration, .make = Make<HandleDecorationState>, .ornament = OrnamentKind::Handle},
    {.type = Decoration, .make = Make<DecorationGameplayState>, .ornament = OrnamentKind::Lamp},
    {.type = Final, .make = Make<FinalGameplayState>},
};

} // namespace

const Step& Step::Of(StateType type) {
    static constexpr Step none;
    const auto* found = std::ranges::find(Steps, type, &Step::type);
    return found == std::end(Steps) ? none : *found;
}

} // namespace QuonMinigames::Potter
