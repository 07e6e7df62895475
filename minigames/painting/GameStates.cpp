// All kinds of steps that the config of a painting craft can list.

#include "minigames/painting/FinalState.h"
#include "minigames/painting/pendulum/DecorationStates.h"
#include "minigames/painting/pendulum/GameplayState.h"
#include "minigames/painting/pendulum/PrepareState.h"
#include "minigames/painting/strings/RopeStates.h"

namespace QuonMinigames::PaintingMinigames {

// Links the names used in configs to the classes that hold the settings of a step.
// MinigameController::GoTo() later calls AddTo() of such a config to create the step itself:
// "Final" stands for FinalStateConfig, which adds a FinalState. The order here has no influence on
// a run, which follows the list of the environment. The table is built in the first call and kept,
// so the returned reference stays valid.
const Base::NamedClasses<GameStateConfig>& GameStateConfig::Classes() {
    static const auto classes = Base::NamedClasses<GameStateConfig>()
                                    .Add<Pendulum::PrepareGameStateConfig>("Balls")
                                    .Add<Pendulum::PlaceholderPrepareStateConfig>("Placeholder")
                                    .Add<Pendulum::GameplayGameStateConfig>("Pendulum")
                                    .Add<Pendulum::StencilAttachStateConfig>("StencilAttach")
                                    .Add<Pendulum::StencilDetachStateConfig>("StencilDetach")
                                    .Add<Pendulum::SilhouetteGameStateConfig>("Silhouette")
                                    .Add<StringPull::PrepareStateConfig>("Contour")
                                    .Add<StringPull::PlaceRopeStateConfig>("PlaceRope")
                                    .Add<StringPull::DragRopeStateConfig>("DragRope")
                                    .Add<FinalStateConfig>("Final");
    return classes;
}

} // namespace QuonMinigames::PaintingMinigames
