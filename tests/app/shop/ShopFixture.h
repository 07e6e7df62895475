/*
 * Builds the object graph that a purchase runs through, from the loaded save over currencies,
 * lives, boosters and rewards up to the shop. Members are constructed in the order of their
 * declaration and receive earlier ones in their constructors, so that order must stay. Tests steer
 * the graph by changing time and level, which the lambdas read at each call, and check the
 * analytics events collected in a list.
 */
#pragma once

#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/shop/PurchaseManager.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

namespace Dodi {

/// The parts of the game that purchases need. A new instance loads the save of the former instance.
/// A new player has 100 coins.
struct GameWithShop {
    Modules::General::ServiceRoot services;
    struct SavedGame final : StorageManager {
        // The types are registered before Load, so that the records in the file find their types.
        SavedGame() : StorageManager(SaveFile(TestApplication::Folder() + "/storage.json", "key")) {
            RegisterStorageTypes(*this);
            Load();
        }
    } storage;
    Base::DateTime time{2026, 6, 1};
    int level = 10;
    CheckedTime now = [this] { return time; };
    Analytics analytics{[this] { return level; }, [](int number) { return "level" + std::to_string(number); }};
    Consumables consumables;
    BaseDataConfig data;
    Currencies currencies{consumables, data};
    LivesManager lives{now, consumables, data};
    BoostersSettings boostersSettings;
    BoostersManager boosters{boostersSettings, [this] { return level; }, now, consumables};
    MultiplierManager multiplier{now};
    RewardEnroller rewards{currencies, lives, boosters, multiplier};
    ShopGame shopGame{storage, analytics, consumables, currencies, lives, rewards, now, [this] { return level; }};

    std::vector<std::pair<std::string, Engine::Json>> events;
    // Declared after the list it fills, so it is destroyed first and no event can reach a
    // destroyed list.
    Base::Connection connection = analytics.Sent.Subscribe(
        [this](const std::string& name, const Engine::Json& values) { events.emplace_back(name, values); });
    // Runs after all members are built, so Currencies is handed data before this amount is set.
    GameWithShop() { data.HardCurrencyDefault = 100; }
    /// Returns the values of the last analytics event with this name, or null.
    Engine::Json Event(std::string_view name) const {
        for (auto event = events.rbegin(); event != events.rend(); ++event)
            if (event->first == name) return event->second;
        return {};
    }
};

inline std::vector<StoreItem> Products() {
    return {{"coins", "game.coins", 5, 4.99f}, {"house", "game.house", 10, 9.99f, "USD", ProductType::NonConsumable}};
}

} // namespace Dodi
