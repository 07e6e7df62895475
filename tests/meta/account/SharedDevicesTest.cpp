/*
 * Builds a game without screens around the save, shop and account code and lets ShareDevices()
 * play it with many random seeds. LightMachine holds the application for the whole test, while
 * Start() makes a new LightGame for each session. LightGameParts wires the managers together by
 * reference, so its members must stay in an order in which each comes after those it uses while
 * being built.
 */
#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "meta/RegisterMeta.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/RegisterSdk.h"
#include "sdk/device/TargetSettings.h"
#include "tests/meta/account/World.h"
#include "ui/RegisterUi.h"
#include "ui/frames/InputManager.h"

using namespace Dodi;

namespace {

/// The parts of a LightGame: those that decide what the player owns, such as the save, the shop and the account.
struct LightGameParts {
    LightGameParts(World& world, Device& device) : store(world, device) {
        // Both events share one handler, so pending purchases are finished around a change of the
        // account as well as after a replaced save.
        for (auto* change : {&online.AccountChanging, &online.SaveReplaced})
            events += change->Subscribe([this] { purchases.FinishPendingPurchases(); });
    }
    // The application outlives the game, so without this its scene would keep one more Blocker
    // after each session.
    ~LightGameParts() { blocker.DestroyNow(); }

    struct SavedGame final : StorageManager {
        SavedGame()
            : StorageManager(SaveFile(TestApplication::Folder() + "/storage.json",
                                      Modules::General::TargetSettings::Instance().saveKey)) {
            // Load() follows the registrations so that the types it reads are known, and Prepare()
            // follows Load() so that it finds the loaded data.
            RegisterAllStorageTypes(*this);
            RegisterStorageType<PresentsStorage>();
            Load();
            CommonSavedData::Prepare("1.0");
        }
    } storage;
    const Base::Connection saving = Engine::App().Paused.Subscribe([this] { storage.Flush(); });
    UnreliableStore store;
    // Follows the application's clock, which Session::Pass() sets to the time of the world plus
    // the clock error of the device.
    CheckedTime now = [] { return Engine::App().clock.UtcNow(); };
    Match3Progress progress;
    const std::function<int()> level = [this] { return progress.GetMainBranchLevelNumber(); };
    Analytics analytics{level};
    Consumables consumables;
    BaseDataConfig data;
    Currencies currencies{consumables, data};
    LivesManager lives{now, consumables, data};
    BoostersSettings boostersSettings;
    BoostersManager boosters{boostersSettings, level, now, consumables};
    MultiplierManager multiplier{now};
    RewardEnroller rewards{currencies, lives, boosters, multiplier};
    Engine::SceneObject& blocker = Engine::App().scenes.Add("Blocker");
    InputManager input{blocker};
    TechnicalUiManager windows{input};
    ZephOnline::RemoteFeaturesContainer configs{{}};
    ZephOnlineManager online{{storage, configs, currencies, progress, analytics, windows, [] { return false; }}};
    // Asks the same OwnerOfProgress() as the store does for its record of payments, so both name
    // an account in the same way.
    PurchaseManager purchases{store,
                              {.storage = storage,
                               .analytics = analytics,
                               .consumables = consumables,
                               .currencies = currencies,
                               .lives = lives,
                               .rewards = rewards,
                               .now = now,
                               .mainLevel = level,
                               .account = [this] { return online.OwnerOfProgress(); }}};
    Base::Connections events;
};

/// The game without screens and events.
struct LightGame final : private LightGameParts, public PlayedGame {
    // LightGameParts is the first base, so its members exist before PlayedGame gets references to
    // them. Both bases have members of the same names, which is why the code here qualifies them.
    LightGame(World& world, Device& device)
        : LightGameParts(world, device),
          PlayedGame(PartsOfTheGame{LightGameParts::store, LightGameParts::storage, LightGameParts::consumables,
                                    LightGameParts::currencies, LightGameParts::progress, LightGameParts::purchases,
                                    LightGameParts::online}) {}
    void DataArrived(bool isSaveReplaced) override {
        // A replaced save holds other data than the constructor of SavedGame prepared. IsPayer()
        // is asked after that, and the consumables are defined before any purchase is finished.
        if (isSaveReplaced) CommonSavedData::Prepare("1.0");
        LightGameParts::consumables.DefineAll(PurchasesSavedData::IsPayer());
        LightGameParts::purchases.FinishPendingPurchases();
    }
};

struct LightMachine final : Machine {
    LightMachine() {
        Modules::General::RegisterSdk(app.content);
        RegisterUi(app.content);
        RegisterMeta(app.content);
        // The scene must exist before the first game adds its Blocker. SetServers() loads configs
        // from the content and therefore follows the registrations.
        app.scenes.Create("Game");
        SetServers();
    }
    std::unique_ptr<PlayedGame> Start(World& world, Device& device) override {
        return std::make_unique<LightGame>(world, device);
    }
};

TEST(SharedDevices, PurchasesStayWithinReachOfTheirPayer) {
    // One machine serves all seeds; ShareDevices() makes a new world and new devices for each.
    LightMachine machine;
    ForEachSeed(100, [&](auto seed) { ShareDevices(machine, seed); });
}

} // namespace
