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

/// A level on the screen.
struct PlayedLevel {
    Match3GameSession& session;
    const Puzzle::Game& game;
    Match3Service& service;
    IMatch3SessionsController& sessions;
    std::string levelUid;
};

/// What developers add to levels. Players have none of it.
class ILevelTools {
public:
    virtual ~ILevelTools() = default;

    /// Where the levels of this device are recorded.
    virtual Replays::ReplayRepository& SuitableReplayRepository() = 0;
    /// Whoever is to pass on to a game what it is told, and to record it there.
    virtual std::unique_ptr<IGameController> ControllerOf(Puzzle::Game& game, const std::string& levelUid,
                                                          Replays::ReplayRepository& repository) = 0;
    /// One that was launched with cheats. What is added to the session's object goes with the level.
    virtual void LevelShown(const PlayedLevel& level) = 0;
};

} // namespace Puzzle::Match3
