#pragma once

#include "base/Function.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/view/input/UserInputBroker.h"

#include <map>
#include <memory>
#include <string>

/// What every session of a level needs, however it is put together.
namespace Puzzle::Match3 {

class IBrixMetaGame;

/// Which cameras of the pipeline the level has something for.
std::map<std::string, bool> GetCustomCameraSettings(const Board& board);

/// The means of the player, and what the level is worth.
SetMetaGameDataCommand MeansOf(const IBrixMetaGame& host, const Board& board);

/// Taps, swipes and drags on the board become commands.
void ForwardMoves(UserInputBroker& input, std::function<void(std::shared_ptr<const ICommand>)> play);

} // namespace Puzzle::Match3
