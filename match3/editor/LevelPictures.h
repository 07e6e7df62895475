#pragma once

#include "base/Function.h"
#include "engine/time/Routine.h"

#include <string>

namespace Puzzle {
class LevelChain;
}

namespace Puzzle::Match3 {

class IMatch3SessionsController;

/// Saves a picture of this frame, named after the level and the time.
Engine::Routine SaveLevelPicture(std::string name);

/// Starts all levels of the chain, one after the other, and saves a picture of each in the folder "LevelsPictures".
void SaveLevelPictures(IMatch3SessionsController& controller, LevelChain& chain, std::function<void()> done);

} // namespace Puzzle::Match3
