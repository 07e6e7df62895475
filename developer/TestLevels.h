#pragma once

#include "merge/rules/SaveData.h"

#include <functional>

/// Merge board for tests, without an event.
struct TestLevel {
    std::string name;
    std::function<MergeGame::BoardData()> BoardData;
};
/// Returns the boards that are built in code, and those that lie as files in the folder "boards" of the player's data,
/// where designers can put them.
std::vector<TestLevel> TestLevels();
