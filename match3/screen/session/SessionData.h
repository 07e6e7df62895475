#pragma once

#include "match3/session/Session.h"

#include <functional>
#include <memory>
#include <string>

namespace Replays {
class ReplayRepository;
}

namespace Puzzle {
class Game;
class GameRules;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Options of a session that plays a level.
struct Match3GameSessionArgs : Match3SessionArgs {
    bool skipGoalsPreview = false;
    std::string levelUid;
    std::shared_ptr<const LevelData> customLevelData; // replaces the level that levelUid names
    std::shared_ptr<const GameRules> customGameRules; // replaces the rules of the host
    /// A running game to continue. Another try starts the level from the beginning.
    std::shared_ptr<Puzzle::Game> customGame;
    /// Plays `customGame` up to the point where the player takes over. Called when the board is visible, so that its
    /// views see everything that happens.
    std::function<void(Puzzle::Game&)> catchUp;
    /// Set while a developer tries out a level in the editor. Called when the level ends, in place of the victory
    /// window or the offer of another try.
    std::function<void(const Match3GameSessionArgs& played, bool isWon)> trialEnded;
    /// Where the level is recorded; null = nowhere. Set by IMatch3SessionsController::SetupReplayRepository().
    Replays::ReplayRepository* replayRepository = nullptr;
};

/// Options of a level with cheats.
struct Match3CheatGameSessionArgs final : Match3GameSessionArgs {
    bool cheatPanelActive = false; // whether the panel of cheats is open, at the start and now
};

template <class Args>
class Match3SessionData final : public IMatch3SessionData {
public:
    explicit Match3SessionData(std::string levelUid, bool skipGoalsPreview = false) {
        args.levelUid = std::move(levelUid);
        args.skipGoalsPreview = skipGoalsPreview;
    }

    std::string LevelUid() const override { return args.levelUid; }
    Args& SessionArgs() const override { return args; }

private:
    mutable Args args;
};
using Match3GameSessionData = Match3SessionData<Match3GameSessionArgs>;
using Match3CheatGameSessionData = Match3SessionData<Match3CheatGameSessionArgs>;

/// Data for a level that begins without a preview of its goals.
std::shared_ptr<IMatch3SessionData> ConstructSessionData(std::string levelUid, bool isCheat);
/// Plays the level, with cheats if `data` has Match3CheatGameSessionArgs.
void LaunchLevel(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data);

} // namespace Puzzle::Match3
