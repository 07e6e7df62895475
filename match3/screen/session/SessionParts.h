#pragma once

#include "base/Function.h"
#include "base/Signal.h"
#include "match3/rules/boosters/MetaGameComponent.h"

#include <map>
#include <memory>
#include <string>

/// What every session of a level needs, however it is put together.
namespace Puzzle::Match3 {

class IBrixMetaGame;
class IGameController;
class LevelFeedback;
class LevelReports;
class Match3GameUI;
class Match3Service;
class ViewFactory;

/// Which cameras of the pipeline the level has something for.
std::map<std::string, bool> GetCustomCameraSettings(const Board& board);

/// The means of the player, and what the level is worth.
SetMetaGameDataCommand MeansOf(const IBrixMetaGame& host, const Board& board);

/// Views of the pieces that the win streak brings: they come in the first second of the level, when there is enough to
/// do.
void PrewarmWinStreakBoosters(const IBrixMetaGame& host, ViewFactory& views);

/// How the player's boosters, earlier tries and running events change the level.
void SendStartConditions(IGameController& level, const Game& game, const IBrixMetaGame& host, LevelReports& reports);

/// The player's switches for sounds, music and vibration hold for the level, and the music makes room for windows.
void FollowSwitches(Match3GameUI& ui, LevelFeedback& feedback, Base::Connections& events);

/// Taps, swipes and drags on the board become commands, unless what is shown there keeps the player from it.
void ForwardMoves(Match3Service& service, std::function<void(std::shared_ptr<const ICommand>)> play);

} // namespace Puzzle::Match3
