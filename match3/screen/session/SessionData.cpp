/*
 * Makes the data for a level and launches levels from such data. Whether cheats are on is not a
 * flag but a matter of type: one function picks the class, the other looks at the arguments.
 */
#include "match3/screen/session/SessionData.h"

#include <utility>

namespace Puzzle::Match3 {

std::shared_ptr<IMatch3SessionData> ConstructSessionData(std::string levelUid, bool isCheat) {
    constexpr bool skipGoalsPreview = true;
    if (isCheat) return std::make_shared<Match3CheatGameSessionData>(std::move(levelUid), skipGoalsPreview);
    return std::make_shared<Match3GameSessionData>(std::move(levelUid), skipGoalsPreview);
}

void LaunchLevel(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data) {
    // Has to be read before `data` is moved into the launch.
    const bool isCheat = dynamic_cast<Match3CheatGameSessionArgs*>(&data->SessionArgs());
    if (isCheat)
        controller.LaunchGameplayCheatSession(std::move(data));
    else
        controller.LaunchGame(std::move(data));
}

} // namespace Puzzle::Match3
