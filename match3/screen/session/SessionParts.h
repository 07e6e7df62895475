#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "match3/rules/boosters/MetaGameComponent.h"

#include <map>
#include <memory>
#include <string>

// Steps that all sessions with a board share, whether a level is played or a replay is shown.
namespace Puzzle::Match3 {

class IBrixMetaGame;
class IGameController;
class LevelFeedback;
class LevelReports;
class Match3GameUI;
class Match3Service;
class ViewFactory;

/// Features of the camera pipeline that the level needs, by name.
std::map<std::string, bool> GetCustomCameraSettings(const Board& board);

/// Returns the command that passes the player's coins and boosters, and the reward of the level, to the rules.
SetMetaGameDataCommand MakeMetaGameDataCommand(const IBrixMetaGame& host, const Board& board);

/// Builds views for the special pieces of the win streak in advance: they appear in the first second, when the game is
/// busy.
void PrewarmWinStreakBoosters(const IBrixMetaGame& host, ViewFactory& views);

/// Sends the commands that adapt a level to the player: start boosters, easier levels after losses, running events and
/// the win streak.
void SendStartConditions(IGameController& level, const Game& game, const IBrixMetaGame& host, LevelReports& reports);

/// Connects the sound, music and vibration switches in the settings with `feedback`, and lowers the music while windows
/// are open.
void FollowSwitches(Match3GameUI& ui, LevelFeedback& feedback, Base::Connections& events);

/// Turns taps, swipes and drags on the board into commands and passes them to `play`, unless the input of the board is
/// locked.
void ForwardMoves(Match3Service& service, std::function<void(std::shared_ptr<const ICommand>)> play);

/// Replaces the goals by the coins of the reward.
void RevealReward(const Match3Service& service);

} // namespace Puzzle::Match3
