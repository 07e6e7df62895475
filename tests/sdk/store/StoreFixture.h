/*
 * Gives each store test a fresh application, a clock set to a fixed moment and a local store that
 * keeps its records in the test folder. Tests move the clock with `At` to let subscriptions run,
 * and buy with `Buy`.
 */
#pragma once

#include "engine/time/Clock.h"
#include "sdk/store/Store.h"
#include "tests/TestApplication.h"

namespace Modules::General {

/// Local store with a product of each type.
struct StoreTest : testing::Test {
    TestApplication app;
    const Base::DateTime begin{2026, 6, 1, 10};
    LocalStore store{{{"coins", "game.coins", 5, 4.99f},
                      {"house", "game.house", 10, 9.99f, "USD", ProductType::NonConsumable},
                      {"club", "game.club", 5, 4.99f, "USD", ProductType::Subscription, SubscriptionType::Weekly},
                      {"gold", "game.gold", 9, 8.99f, "USD", ProductType::Subscription, SubscriptionType::Monthly}},
                     TestApplication::Folder() + "/store.json"};

    StoreTest() { At(0); }
    /// Sets the clock to so many days after `begin`.
    void At(double days) { app.clock.SetUtcTicks((begin + Base::TimeSpan::FromDays(days)).Ticks()); }
    // Ignores the answer, so a test must ask the store whether the purchase worked. The id must
    // belong to a product, since the item found is dereferenced at once.
    void Buy(const char* id) {
        store.Purchase(*store.GetStoreItem(id), "", Engine::Completion<StoreAnswer>([](auto) {}, {}));
    }
};

} // namespace Modules::General
