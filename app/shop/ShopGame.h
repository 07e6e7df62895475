#pragma once

#include "app/economy/LivesManager.h"
#include "engine/content/Json.h"

namespace Dodi {

class Analytics;
class Currencies;
class RewardEnroller;
class StorageManager;

/// What the shop needs of the rest of the game.
struct ShopGame {
    StorageManager& storage;
    const Analytics& analytics;
    Consumables& consumables;
    Currencies& currencies;
    LivesManager& lives;
    const RewardEnroller& rewards;
    CheckedTime now;
    std::function<int()> mainLevel, activeLevel; // the next one of the main branch, and of the one that is played
    std::function<std::string(int)> levelUid;    // of the active branch

    /// What most events say of the player.
    Engine::Json LevelValues(int level) const;
};

} // namespace Dodi
