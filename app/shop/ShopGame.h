#pragma once

#include "app/time/CheckedTime.h"

namespace Dodi {

class Analytics;
class Consumables;
class Currencies;
class LivesManager;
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
    std::function<int()> mainLevel;                      // the next level of the main branch
    std::function<int()> movesBought = [] { return 0; }; // how often the player has bought moves in this level
    /// Returns the account of a player who has signed in. Several accounts may have begun with the same progress.
    std::function<std::string()> account = [] { return std::string(); };
};

} // namespace Dodi
