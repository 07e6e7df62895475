/*
 * Builds whole games for the simulated world of the tests, and drives what screens would otherwise
 * drive. WholeMachine prepares once what its games share, such as features, scene, sounds and
 * configs. Start then makes a SmallGame: its base GameWithStore creates the game and puts the fake
 * store into the shop, and only then does PlayedGame get the parts. A listener on the analytics
 * counts presents in the save itself, so the counts travel with the progress and can be compared
 * between devices.
 */
#include "tests/features/SmallWorld.h"

#include "app/configs/Environment.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/pinata/PinataController.h"
#include "features/pinata/PinataWindows.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "online/configs/FeatureConfig.h"
#include "sdk/RegisterSdk.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using Engine::Json;

WholeMachine::WholeMachine() {
    Modules::General::RegisterSdk(app.content);
    EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage;
    MainManager::Register(app.content);
    RegisterFeatures(app.content);
    app.scenes.Create("Game");
    sounds.emplace(app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 1, true);
    SetServers();
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder),
                          std::back_inserter(configs));
}

std::unique_ptr<PlayedGame> WholeMachine::Start(World& world, Device& device) {
    return std::make_unique<SmallGame>(*this, world, device);
}

static FeatureSet SomeFeatures() {
    FeatureSet features = AllFeatures({"PinataConfig", "DailyRewardEventConfig"});
    // The capture copies the old function before the assignment replaces it. The new one can
    // therefore register the usual records first and add PresentsStorage to them.
    features.registerStorageTypes = [registerAll = features.registerStorageTypes](StorageManager& storage) {
        registerAll(storage);
        storage.RegisterStorageType<PresentsStorage>();
    };
    return features;
}

GameWithStore::GameWithStore(WholeMachine& machine, World& world, Device& device) : store(world, device) {
    game.emplace(*machine.sounds, SomeFeatures());
    // Creates the purchases again, with the fake store of this device
    auto& purchases = game->shop.purchases;
    // The purchases are replaced in place, so their address stays the same and the game later
    // destroys the new object as its own. Nothing may use them between these two statements.
    std::destroy_at(&purchases);
    std::construct_at(&purchases, store,
                      ShopGame{.storage = game->storage,
                               .analytics = game->analytics,
                               .consumables = game->consumables,
                               .currencies = game->currencies,
                               .lives = game->lives,
                               .rewards = game->rewards,
                               .now = game->now,
                               .mainLevel = [this] { return game->progress.GetMainBranchLevelNumber(); },
                               .account = [this] { return game->online.OwnerOfProgress(); }});
}

GameWithStore::~GameWithStore() {
    // Taken before the reset, because game->ui is gone afterwards. The scene object goes last, so
    // the game can still reach it while it ends.
    Engine::SceneObject& uiRoot = game->ui.Object();
    game.reset();
    uiRoot.DestroyNow();
}

SmallGame::SmallGame(WholeMachine& machine, World& world, Device& device)
    : GameWithStore(machine, world, device),
      PlayedGame(PartsOfTheGame{GameWithStore::store, game->storage, game->consumables, game->currencies,
                                game->progress, game->shop.purchases, game->online}) {
    events += game->analytics.Sent.Subscribe([this, &world](const std::string& name, const Json& values) {
        auto& presents = Save<PresentsStorage>();
        const auto& pinata = Save<PinataStorage>();
        if (name == "daily_bonus_screen_claimed") ++presents.Days;
        if (name == "event_pinata_reward_open")
            ++presents.Pinatas[values["pinata_id"].ToText() + "-" + values["pinata_name"].ToText()];
        // A start that lies in the future of the world is not judged. Otherwise the start selects
        // the window: if that ends on day 7, a finish on day 5 sets EndedEarly and one on day 8
        // doesn't. Once set, the flag stays.
        if (name == "event_pinata_finish" && world.now >= pinata.StartTime)
            presents.EndedEarly |= world.now < PinataConfig::Instance()->CurrentWindow(pinata.StartTime).End();
        storage.MarkForSaving<PresentsStorage>();
    });
}

void SmallGame::Begin() {
    game->features.TryActivate([] {});
}

void SmallGame::PlayLevel() {
    game->features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    PlayedGame::PlayLevel();
    game->features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
        [](auto& feature) { feature.CompleteMatch3(true, 1); });
}

void SmallGame::ComeHome(Session& session) {
    auto& windows = *game->ui.Windows;
    // Points the given pointer to the served window if that has the wanted type. If there is none
    // or it has another type, the pointer becomes null and the result is false.
    const auto isShown = [&]<class Window>(Window*& window) {
        window = dynamic_cast<Window*>(windows.Served());
        return window != nullptr;
    };
    game->features.ForeachActiveFeatures<IEnterMetaHandler>(
        [](auto& feature) { feature.EnterMeta(GameState::Match3); });
    const auto& pinatas = Save<PinataStorage>();
    for (auto* feature : game->features.GetActiveFeatures<IEnterMetaShowChainHandler>()) {
        feature->Show(GameState::Match3, {});
        session.Pass(0.2);
        if (DailyRewardWindow * calendar; isShown(calendar)) calendar->OnTake();
        // Looks for the window again in each turn, since the press may have closed it. Progress
        // from 2 to 3 gives another turn, 3 after 3 ends the loop.
        for (PinataMainWindow* pinata; isShown(pinata);) {
            const int brokenBefore = pinatas.PinataProgress;
            pinata->ActionPressed.Raise();
            session.Pass(0.2);
            if (brokenBefore == pinatas.PinataProgress) break; // no pinata is full any more
        }
        // Otherwise the next feature of the chain would find this window still served.
        windows.Hide();
    }
}
