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
#include "engine/files/Preferences.h"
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
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/signin/AuthorizationServices.h"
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

Json World::Read(const std::vector<Save>& saves) {
    const auto seen = now - TimeSpan::FromSeconds(hasCopies && Chance(50) ? random.Real(0, 60) : 0);
    const auto save =
        std::ranges::find_if(saves.rbegin(), saves.rend(), [&](auto& one) { return one.arrived <= seen; });
    return save == saves.rend() ? Json() : save->json;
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
    const auto body = Json::Parse(request.body);
    if (path == "/account/login")
        return say(Json::Object({{"accessToken", (*body)["email"]}, {"refreshToken", "R"}}).ToText());
    if (path == "/versions") return say("{}");
    const auto token = std::ranges::find(request.headers, "Authorization", &std::pair<std::string, std::string>::first);
    if (token == request.headers.end()) return {.result = WebResult::HttpError, .status = 404};
    auto& known = saves[token->second];
    const Json save = path == "/saves/send" ? (known.empty() ? Json() : known.back().json) : Read(known);
    const std::int64_t version = save["saveVersion"].Integer();
    if (path == "/saves/meta") {
        areTold = true;
        return say(
            Json::Object({{"hasSave", !save.IsNone()}, {"saveVersion", version}, {"patches", waiting}}).ToText());
    }
    if (path == "/saves/get") return say(save.IsNone() ? "null" : save.ToText());
    if (path == "/saves/send") {
        const bool isOld = version > (*body)["saveVersion"].Integer();
        if (!isOld) {
            known.push_back({now, Json::Object({{"saveVersion", (*body)["saveVersion"]}, {"data", (*body)["data"]}})});
            while (known.size() > 1 && known[1].arrived < now - TimeSpan::FromMinutes(1)) known.erase(known.begin());
        }
        if (!isOld && areTold && !keepsPatches) waiting = Json::List();
        return say(Json::Object({{"hasMoreProgressiveVersion", isOld}}).ToText());
    }
    return {.result = WebResult::HttpError, .status = 404};
}

// --- the store

void SlyStore::Pay(const StorePurchase& purchase) {
    world.paid.push_back({purchase, device.Name(), account()});
    device.paid.push_back(purchase);
}

void SlyStore::Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) {
    using enum PurchaseItemResultCode;
    if (device.isOff) return;
    const int way = world.random.Whole(0, 10);
    if (way == 0) return done({Canceled});
    const StorePurchase purchase{device.Name() + std::to_string(++device.orders), item.ProductId, "a receipt"};
    if (way == 1) { // somebody else pays later
        deferred.push_back(purchase);
        return done({DeferredPrePurchased, purchase.TransactionId});
    }
    Pay(purchase);
    if (way == 2) return done({Failed});
    if (way == 3) return silent.push_back(std::move(done));
    done({Ok, purchase.TransactionId, "", purchase.Receipt});
}

void SlyStore::PayDeferred() {
    if (device.isOff) return;
    for (auto& purchase : std::exchange(deferred, {})) Pay(purchase);
    OnPurchaseArrived.Raise();
}

// --- the game

template <class T, class... Arguments>
static void PutAnew(T& old, Arguments&&... arguments) {
    std::destroy_at(&old);
    std::construct_at(&old, std::forward<Arguments>(arguments)...);
}

static FeatureSet SomeFeatures() {
    FeatureSet features = AllFeatures({"PinataConfig", "DailyRewardEventConfig"});
    features.registerStorageTypes = [registerAll = features.registerStorageTypes](StorageManager& storage) {
        registerAll(storage);
        storage.RegisterStorageType<PresentsStorage>();
    };
    return features;
}

SmallGame::SmallGame(World& world, Device& device) : store(world, device), game(*world.machine.sounds, SomeFeatures()) {
    presents += game.storage.StorageSaved.Subscribe([this](auto&) { saved(); });
    store.account = [this] { return game.online.OwnerOfProgress(); };
    PutAnew(purchases, store,
            ShopGame{.storage = game.storage,
                     .analytics = game.analytics,
                     .consumables = game.consumables,
                     .currencies = game.currencies,
                     .lives = game.lives,
                     .rewards = game.rewards,
                     .now = game.now,
                     .mainLevel = [this] { return game.progress.GetMainBranchLevelNumber(); },
                     .account = store.account});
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

Device::Device(const std::string& name, std::string account)
    : account(std::move(account)), folder(fs::temp_directory_path() / (name + "-" + std::to_string(getpid()))) {
    fs::remove_all(folder);
}

Session::Session(World& world, Device& device, bool hasNetwork) : world(world), device(device), app(world.machine.app) {
    device.isOff = false;
    fs::remove_all(TestApplication::Folder());
    if (fs::exists(device.folder)) fs::rename(device.folder, TestApplication::Folder());
    app.clock.SetScale(1);
    app.web.SetReachability(hasNetwork ? Engine::Reachability::Local : Engine::Reachability::None);
    app.web.simulated = [this](auto& request, auto answer) {
        if (!this->device.isOff) this->world.Send(request, std::move(answer));
    };
    Modules::General::TargetSettings::Instance().timeHost = world.hasTimeServer ? "http://server" : "";
    using namespace Modules::General;
    PutAnew(app.preferences, app.settings.dataFolder + "/preferences.json");
    SocialNetwork::Instance() = SocialNetwork();
    AuthorizationManager::Instance() = AuthorizationManager();
    auto& messages = Services::GetOrCreateService<SystemPopupService>();
    while (messages.Shown()) messages.Close();
    if (!device.account.empty()) {
        const AccountRecord owner{device.account, AuthorizedBy::Facebook};
        ZephOnlineCurrentAuthorization().Apply(owner);
        ZephSavesOwner("").ApplyNewOwner(owner);
    }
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
    game->Save<CommonStorage>().HasProgress = true;
    game->game.storage.MarkForSaving<CommonStorage>();
    game->game.storage.Save(); // as soon as he is at home
}

Session::~Session() {
    if (!device.isOff) game->game.storage.Flush(), app.preferences.Save();
    const Engine::NobodyWaits end;
    world.Forget();
    Engine::SceneObject& screens = game->game.ui.Object();
    game.reset();
    screens.DestroyNow();
    if (!device.isOff) fs::rename(TestApplication::Folder(), device.folder);
}

std::string Session::Account() const {
    const auto& account = game->game.online.Authorization().Account();
    return account.IsAuthorized() ? account.ID : "";
}

void Session::SignIn(const std::string& account) {
    if (account.empty()) return game->game.online.LogOut([] {});
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    const auto isRefused = std::make_shared<bool>();
    game->game.online.Authorize(AuthorizedBy::Facebook, [isRefused] { *isRefused = true; });
    for (int second = 0; second < 60 && !messages.Shown() && !*isRefused; ++second) Pass(1, 0.5);
    Modules::General::SocialNetwork::Instance().user.id = account;
    if (messages.Shown()) messages.Press(1);
}

void Session::Kill() {
    game->game.storage.WaitUntilWritten(); // one that dies before has done as much less
    if (std::exchange(device.isOff, true)) return;
    fs::copy(TestApplication::Folder(), device.folder, fs::copy_options::recursive);
    world.Forget();
}

void Session::KillAtSave(int number) {
    game->saved = [this, number]() mutable {
        if (--number == 0) Kill();
    };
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
