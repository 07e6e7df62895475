#pragma once

#include "engine/content/Config.h"

#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// Level files that those who make levels hand to each other to try something on. The game plays none of them.
class TestLevelsConfig final : public Engine::Config {
public:
    std::string TestLevel;
    std::vector<std::string> TestLevels;

    void Describe(Base::Fields& f) override { FIELDS(f, TestLevel, TestLevels); }
};

} // namespace Puzzle::Match3
