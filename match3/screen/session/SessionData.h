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

/// How a level is to be played.
struct Match3GameSessionArgs : Match3SessionArgs {
    bool skipGoalsPreview = false;
    std::string levelUid;
    std::shared_ptr<const LevelData> customLevelData; // in place of the level's own
    std::shared_ptr<const GameRules> customGameRules; // in place of those of today
    /// A running one, which goes on. Another try begins with the level.
    std::shared_ptr<Puzzle::Game> customGame;
    /// Plays it up to where it is to go on, so that its views have seen all that has happened until then.
    std::function<void(Puzzle::Game&)> catchUp;
    /// For those who try a level that they make: this follows its end. Nothing is paid then, and nothing asked.
    std::function<void(const Match3GameSessionArgs& played, bool isWon)> trialEnded;
    /// Where it is recorded, or null. The sessions' controller knows it.
    Replays::ReplayRepository* replayRepository = nullptr;
};

/// With cheats.
struct Match3CheatGameSessionArgs final : Match3GameSessionArgs {
    bool cheatPanelActive = false; // its panel is open: from the start, and now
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

/// For a level that begins at once.
std::shared_ptr<IMatch3SessionData> ConstructSessionData(std::string levelUid, bool isCheat);
/// Plays the level, with cheats if its data is for that.
void LaunchLevel(IMatch3SessionsController& controller, std::shared_ptr<IMatch3SessionData> data);

} // namespace Puzzle::Match3
