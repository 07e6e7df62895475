#pragma once

#include "merge/rules/SaveData.h"

/// Merge boards to try things on, without an event.
struct TestLevel {
    const char* name;
    MergeGame::BoardData (*BoardData)();
};
const std::vector<TestLevel>& TestLevels();
