#pragma once

#include <memory>

namespace Puzzle::Match3 {

class GuideStepData;
class LevelWords;

/// Reads a step from a level text; content/README.md describes the format.
std::shared_ptr<GuideStepData> ReadGuideStep(LevelWords& words);

} // namespace Puzzle::Match3
