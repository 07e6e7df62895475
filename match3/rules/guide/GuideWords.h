#pragma once

#include <memory>

namespace Puzzle::Match3 {

class GuideStepData;
class LevelWords;

/// Reads a step as the texts of levels write it; content/README.md says how.
std::shared_ptr<GuideStepData> ReadGuideStep(LevelWords& words);

} // namespace Puzzle::Match3
