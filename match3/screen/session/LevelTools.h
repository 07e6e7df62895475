#pragma once

#include "match3/session/Session.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle {
class Game;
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

    /// Whoever is to pass on to a game what it is told.
    virtual std::unique_ptr<IGameController> ControllerOf(Puzzle::Game& game, const std::string& levelUid) = 0;
    /// What is added to the session's object goes with the level.
    virtual void LevelShown(const PlayedLevel& level) = 0;
};

} // namespace Puzzle::Match3
