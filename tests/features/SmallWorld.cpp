#include "tests/features/SmallWorld.h"

#include "app/configs/Environment.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/NobodyWaits.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "features/Features.h"
#include "features/dailyreward/DailyRewardController.h"
#include "features/dailyreward/DailyRewardWindow.h"
#include "features/pinata/PinataController.h"
#include "features/pinata/PinataWindows.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "online/network/NetworkConfig.h"
#include "online/services/Storage.h"
#include "online/services/Versioner.h"
#include "sdk/RegisterSdk.h"
#include "sdk/device/TargetSettings.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using Base::TimeSpan;
using Engine::Json;
using Engine::WebAnswer;
using Engine::WebResult;
namespace fs = std::filesystem;

/// Whatever its name is, each server is the world.
template <class... Config>
static void SetServer(Machine& machine) {
    const auto set = [&](std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig> config) {
        config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = "http://server";
        machine.configs.push_back(std::move(config));
    };
    (set(machine.app.content.Load<Config>("online/" + std::string(Base::TypeName<Config>()))), ...);
}

Machine::Machine() {
    app.drawing.isOn = false;
    Modules::General::RegisterSdk(app.content);
    EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage;
    MainManager::Register(app.content);
    RegisterFeatures(app.content);
    app.scenes.Create("Game");
    sounds.emplace(app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 1, true);
    SetServer<ZephOnline::NetworkConfig, ZephOnline::StorageConfig, ZephOnline::VersionerConfig>(*this);
    for (const char* folder : {"meta", "rooms", "shop", "features"})
        std::ranges::copy(app.content.LoadAll<ZephOnline::BaseFeatureRemoteConfig>(folder),
                          std::back_inserter(configs));
}

// --- the server

void World::GivePresent() {
    waiting.Add(Json::Object({{"Id", "present " + std::to_string(++patches)},
                              {"Operation", "IncreaseGold"},
                              {"Args", Json::List({std::to_string(SmallGame::CoinsOfAPatch)})}}));
    areTold = false;
}

void World::Send(const Engine::WebRequest& request, Engine::Web::Handler answer) {
    ++requests;
    const double way = mood == Mood::Slow ? random.Real(1, 40) : random.Real(0, 0.5f);
    letters.push_back({now + TimeSpan::FromSeconds(way), request, std::move(answer), {}});
    if (Chance(3)) letters.push_back({now + TimeSpan::FromSeconds(random.Real(0, 60)), request, nullptr, {}});
}

void World::Pass(double seconds) {
    now += TimeSpan::FromSeconds(seconds);
    for (std::size_t i = 0; i < letters.size();) {
        if (letters[i].arrives > now) {
            ++i;
            continue;
        }
        Letter letter = std::move(letters[i]);
        letters.erase(letters.begin() + static_cast<std::ptrdiff_t>(i));
        if (letter.reply) {
            if (letter.answer) letter.answer(*letter.reply);
        } else if (mood != Mood::Silent) {
            const bool isLost = mood == Mood::Slow && Chance(20);
            letter.reply = mood == Mood::Refusing ? WebAnswer{.result = WebResult::HttpError, .status = 500}
                                                  : Reply(letter.request);
            letter.arrives = now + TimeSpan::FromSeconds(mood == Mood::Slow ? random.Real(0, 5) : 0.05);
            if (!isLost) letters.push_back(std::move(letter));
        }
    }
}

WebAnswer World::Reply(const Engine::WebRequest& request) {
    const std::string path = request.address.substr(request.address.find("//server") + 8);
    const auto say = [](const std::string& data) {
        return WebAnswer{
            .result = WebResult::Success, .status = 200, .body = R"({"isSuccess":true,"data":)" + data + "}"};
    };
    if (path.starts_with("/v1/info/time"))
        return {
            .result = WebResult::Success, .status = 200, .body = '"' + now.ToText("yyyy-MM-ddTHH:mm:ss.fffZ") + '"'};
    if (path == "/account/login") return say(R"({"accessToken":"A","refreshToken":"R"})");
    if (path == "/versions") return say("{}");
    const std::int64_t version = std::as_const(save)["saveVersion"].Integer();
    if (path == "/saves/meta") {
        areTold = true;
        return say(
            Json::Object({{"hasSave", !save.IsNone()}, {"saveVersion", version}, {"patches", waiting}}).ToText());
    }
    if (path == "/saves/get") return say(save.IsNone() ? "null" : save.ToText());
    if (path == "/saves/send") {
        const auto sent = Json::Parse(request.body);
        const bool isOld = version > (*sent)["saveVersion"].Integer();
        if (!isOld) save = Json::Object({{"saveVersion", (*sent)["saveVersion"]}, {"data", (*sent)["data"]}});
        if (!isOld && areTold && !keepsPatches) waiting = Json::List();
        return say(Json::Object({{"hasMoreProgressiveVersion", isOld}}).ToText());
    }
    return {.result = WebResult::HttpError, .status = 404};
}

// --- the store

void SlyStore::Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) {
    using enum PurchaseItemResultCode;
    const int way = world.random.Whole(0, 10);
    if (way == 0) return done({Canceled});
    const StorePurchase purchase{device.folder.filename().string() + std::to_string(++device.orders), item.ProductId,
                                 "a receipt"};
    if (way == 1) { // somebody else pays later
        deferred.push_back(purchase);
        return done({DeferredPrePurchased, purchase.TransactionId});
    }
    ++world.paid;
    device.paid.push_back(purchase);
    if (way == 2) return done({Failed});
    if (way == 3) return silent.push_back(std::move(done));
    done({Ok, purchase.TransactionId, "", purchase.Receipt});
}

void SlyStore::PayDeferred() {
    for (auto& purchase : std::exchange(deferred, {})) ++world.paid, device.paid.push_back(purchase);
    OnPurchaseArrived.Raise();
}

// --- the game

static FeatureSet SomeFeatures() {
    FeatureSet features = AllFeatures({"PinataConfig", "DailyRewardEventConfig"});
    features.registerStorageTypes = [registerAll = features.registerStorageTypes](StorageManager& storage) {
        registerAll(storage);
        storage.RegisterStorageType<PresentsStorage>();
    };
    return features;
}

SmallGame::SmallGame(World& world, Device& device)
    : game(*world.machine.sounds, SomeFeatures()), store(world, device),
      purchases(store, {.storage = game.storage,
                        .analytics = game.analytics,
                        .consumables = game.consumables,
                        .currencies = game.currencies,
                        .lives = game.lives,
                        .rewards = game.rewards,
                        .now = game.now,
                        .mainLevel = [this] { return game.progress.GetMainBranchLevelNumber(); },
                        .account = [this] { return game.online.OwnerOfProgress(); }}) {
    purchases.FindItem = [](const std::string&) { return Sack(); };
    presents += game.consumables.Changed.Subscribe([this](const GameValuesChange& change) {
        if (change.FreeReceived.empty()) return;
        Save<PresentsStorage>().Coins +=
            static_cast<int>((*Json::Parse(change.FreeReceived))["hard_currency"].Integer());
        game.storage.MarkForSaving<PresentsStorage>();
    });
    presents += game.analytics.Sent.Subscribe([this, &world](const std::string& name, const Json& values) {
        auto& got = Save<PresentsStorage>();
        const auto& pinata = Save<PinataStorage>();
        if (name == "daily_bonus_screen_claimed") ++got.Days;
        if (name == "event_pinata_reward_open")
            ++got.Pinatas[values["pinata_id"].ToText() + "-" + values["pinata_name"].ToText()];
        if (name == "event_pinata_finish" && world.now >= pinata.StartTime)
            got.EndedEarly |= world.now < PinataConfig::Instance()->CurrentWindow(pinata.StartTime).End();
        game.storage.MarkForSaving<PresentsStorage>();
    });
}

void SmallGame::Win() {
    game.features.ForeachActiveFeatures<IMatch3LevelStartHandler>([](auto& feature) { feature.StartMatch3(); });
    game.progress.IncrementLevelNumber();
    game.currencies.AddHardCurrency(CoinsOfALevel, ExpenseType::Free, "level");
    game.features.ForeachActiveFeatures<IMatch3LevelCompleteHandler>(
        [](auto& feature) { feature.CompleteMatch3(true, 1); });
    Save<CommonStorage>().HasProgress = true;
    game.storage.MarkForSaving<CommonStorage>();
    game.storage.Flush();
}

// --- a device

Device::Device(const std::string& name) : folder(fs::temp_directory_path() / (name + "-" + std::to_string(getpid()))) {
    fs::remove_all(folder);
}

Session::Session(World& world, Device& device, bool hasNetwork) : world(world), device(device), app(world.machine.app) {
    fs::remove_all(TestApplication::Folder());
    if (fs::exists(device.folder)) fs::rename(device.folder, TestApplication::Folder());
    app.clock.SetScale(1);
    app.web.SetReachability(hasNetwork ? Engine::Reachability::Local : Engine::Reachability::None);
    app.web.simulated = [this](auto& request, auto answer) { this->world.Send(request, std::move(answer)); };
    Modules::General::TargetSettings::Instance().timeHost = world.hasTimeServer ? "http://server" : "";
    const AccountRecord ann{"ann", AuthorizedBy::Facebook}; // all devices are those of one player
    ZephOnlineCurrentAuthorization().Apply(ann);
    ZephSavesOwner("").ApplyNewOwner(ann);
    Pass(0);
    game.emplace(world, device);
    bool isReady = false;
    game->game.online.Init([&](bool isSaveReplaced) {
        game->game.DataArrived(isSaveReplaced);
        isReady = true;
    });
    for (int frame = 0; frame < 1000 && !isReady; ++frame) Pass(0.1);
    EXPECT_TRUE(isReady);
    auto& progress = game->game.progress;
    if (progress.GetMainBranchLevelNumber() < SmallGame::FirstLevel) progress.SetLevelNumber(SmallGame::FirstLevel);
    game->purchases.FinishPendingPurchases();
    game->game.features.TryActivate([] {});
    Pass(0.2);
    game->game.storage.Save(); // as soon as he is at home
}

Session::~Session() {
    if (!isKilled) game->game.storage.Flush();
    const Engine::NobodyWaits end;
    world.Forget();
    Engine::SceneObject& screens = game->game.ui.Object();
    game.reset();
    screens.DestroyNow();
    if (!isKilled) fs::rename(TestApplication::Folder(), device.folder);
}

void Session::Kill() {
    game->game.storage.WaitUntilWritten(); // one that dies before has done as much less
    isKilled = true;
    fs::copy(TestApplication::Folder(), device.folder, fs::copy_options::recursive);
}

void Session::Touch() {
    app.input.PressKey(Engine::Key::Space);
    app.input.ReleaseKey(Engine::Key::Space);
    Pass(0);
}

void Session::ComeHome() {
    MainManager& whole = game->game;
    const auto served = [&]<class Window>(Window*& window) {
        window = dynamic_cast<Window*>(whole.ui.Windows->Served());
        return window != nullptr;
    };
    whole.features.ForeachActiveFeatures<IEnterMetaHandler>(
        [](auto& feature) { feature.EnterMeta(GameState::Match3); });
    for (auto* feature : whole.features.GetActiveFeatures<IEnterMetaShowChainHandler>()) {
        feature->Show(GameState::Match3, {});
        Pass(0.2);
        if (DailyRewardWindow * calendar; served(calendar)) calendar->OnTake();
        for (PinataMainWindow* pinata; served(pinata);) {
            const int broken = game->Save<PinataStorage>().PinataProgress;
            pinata->OnAction();
            if (broken == game->Save<PinataStorage>().PinataProgress) break; // none is full any more
        }
        whole.ui.Windows->Hide();
    }
}

void Session::Pass(double seconds, double frame) {
    for (double time = 0; time <= seconds; time += frame) {
        world.Pass(frame);
        app.clock.SetUtcTicks((world.now + device.error).Ticks());
        app.RunFrame(frame);
    }
}
