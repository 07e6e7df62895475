#pragma once

#include "engine/content/Config.h"

#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// Files of test levels that developers pass on to each other. The game does not use them.
class TestLevelsConfig final : public Engine::Config {
public:
    std::string TestLevel;
    std::vector<std::string> TestLevels;

    void Describe(Base::Fields& f) override { FIELDS(f, TestLevel, TestLevels); }
};

} // namespace Puzzle::Match3
