#pragma once

#include "merge/rules/SaveData.h"

#include <functional>

/// Merge boards to try things on, without an event.
struct TestLevel {
    std::string name;
    std::function<MergeGame::BoardData()> BoardData;
};
/// Those that are built here, and those that lie as files in the folder "boards" of the player's data, as designers
/// hand them over.
std::vector<TestLevel> TestLevels();
