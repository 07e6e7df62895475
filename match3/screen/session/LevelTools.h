#pragma once

#include "match3/session/Session.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle {
class Game;
}
namespace Replays {
class ReplayRepository;
}

namespace Puzzle::Match3 {

class Match3GameSession;
class Match3Service;

/// A running level, as the developer tools get it.
struct PlayedLevel {
    Match3GameSession& session;
    const Puzzle::Game& game;
    Match3Service& service;
    IMatch3SessionsController& sessions;
    std::string levelUid;
};

/// Developer tools that a host can add to levels. Players don't get them.
class ILevelTools {
public:
    virtual ~ILevelTools() = default;

    /// Repository in which levels played on this device are recorded.
    virtual Replays::ReplayRepository& SuitableReplayRepository() = 0;
    /// Returns a controller that passes all commands on to the game and records them in the repository.
    virtual std::unique_ptr<IGameController> MakeRecordingController(Puzzle::Game& game, const std::string& levelUid,
                                                                     Replays::ReplayRepository& repository) = 0;
    /// Called when a level launched with cheats is on the screen. Components that the tools add to the session's object
    /// are destroyed with the level.
    virtual void LevelShown(const PlayedLevel& level) = 0;
};

} // namespace Puzzle::Match3
