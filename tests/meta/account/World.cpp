#include "tests/meta/account/World.h"

#include "app/economy/Currencies.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/AllowDroppedCompletions.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Preferences.h"
#include "engine/input/Input.h"
#include "engine/time/Clock.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "online/network/NetworkConfig.h"
#include "online/services/Storage.h"
#include "online/services/Versioner.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/Services.h"
#include "sdk/signin/AuthorizationServices.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/OwnFolder.h"

#include <cstdlib>

using namespace Dodi;
using Base::TimeSpan;
using Engine::Json;
using Engine::WebAnswer;
using Engine::WebResult;
namespace fs = std::filesystem;

template <class... Config>
static void SetServer(Machine& machine) {
    const auto set = [&](std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig> config) {
        config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = "http://server";
        machine.configs.push_back(std::move(config));
    };
    (set(machine.app.content.Load<Config>("online/" + std::string(Base::TypeName<Config>()))), ...);
}

Machine::Machine() { app.drawing.isOn = false; }

void Machine::SetServers() {
    SetServer<ZephOnline::NetworkConfig, ZephOnline::StorageConfig, ZephOnline::VersionerConfig>(*this);
}

// --- server

void World::GivePresent() {
    waiting.Add(Json::Object({{"Id", "present " + std::to_string(++patches)},
                              {"Operation", "IncreaseGold"},
                              {"Args", Json::List({std::to_string(PlayedGame::CoinsOfAPatch)})}}));
    areTold = false;
}

void World::Send(const Engine::WebRequest& request, Engine::Web::Handler answer) {
    ++requests;
    const double way = mood == Mood::Slow ? random.Float(1, 40) : random.Float(0, 0.5f);
    letters.push_back({now + TimeSpan::FromSeconds(way), request, std::move(answer), {}});
    if (Chance(3)) letters.push_back({now + TimeSpan::FromSeconds(random.Float(0, 60)), request, nullptr, {}});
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
            letter.arrives = now + TimeSpan::FromSeconds(mood == Mood::Slow ? random.Float(0, 5) : 0.05);
            if (!isLost) letters.push_back(std::move(letter));
        }
    }
}

Json World::Read(const std::vector<Save>& saves) {
    const auto seen = now - TimeSpan::FromSeconds(hasCopies && Chance(50) ? random.Float(0, 60) : 0);
    const auto save =
        std::ranges::find_if(saves.rbegin(), saves.rend(), [&](auto& one) { return one.arrived <= seen; });
    return save == saves.rend() ? Json() : save->json;
}

void World::Tell(const std::string& what) const {
    static const bool isTold = std::getenv("TRACE");
    if (isTold) std::printf("%s  %s\n", now.ToText().c_str(), what.c_str());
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

// --- store

void SlyStore::Pay(const StorePurchase& purchase) {
    world.paid.push_back({purchase, device.Name(), account()});
    device.paid.push_back(purchase);
}

void SlyStore::Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) {
    using enum PurchaseItemResultCode;
    if (device.isOff) return;
    const int way = world.random.Integer(0, 10);
    if (way == 0) return done({Canceled});
    const StorePurchase purchase{device.Name() + std::to_string(++device.orders), item.ProductId, "a receipt"};
    if (way == 1) { // somebody else will pay later, see PayDeferred()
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

// --- game

PlayedGame::PlayedGame(const PartsOfTheGame& parts) : PartsOfTheGame(parts) {
    store.account = [this] { return online.OwnerOfProgress(); };
    purchases.FindItem = [](const std::string&) { return Sack(); };
    events += storage.StorageSaved.Subscribe([this](auto&) { saved(); });
    events += consumables.Changed.Subscribe([this](const GameValuesChange& change) {
        if (change.FreeReceived.empty()) return;
        Save<PresentsStorage>().Coins +=
            static_cast<int>((*Json::Parse(change.FreeReceived))["hard_currency"].Integer());
        storage.MarkForSaving<PresentsStorage>();
    });
}

void PlayedGame::PlayLevel() {
    progress.IncrementLevelNumber();
    currencies.AddHardCurrency(CoinsOfALevel, ExpenseType::Free, "level");
}

void PlayedGame::Win() {
    PlayLevel();
    Save<CommonStorage>().HasProgress = true;
    storage.MarkForSaving<CommonStorage>();
    storage.Flush();
}

// --- device

Device::Device(const std::string& name, std::string account) : account(std::move(account)), folder(OwnFolder(name)) {
    fs::remove_all(folder);
}

Session::Session(World& world, Device& device, bool hasNetwork) : world(world), device(device), app(world.machine.app) {
    using namespace Modules::General;
    device.isOff = false;
    fs::remove_all(TestApplication::Folder());
    if (fs::exists(device.folder)) fs::rename(device.folder, TestApplication::Folder());
    app.clock.SetScale(1);
    app.web.SetReachability(hasNetwork ? Engine::Reachability::Local : Engine::Reachability::None);
    app.web.simulated = [this](auto& request, auto answer) {
        if (!this->device.isOff) this->world.Send(request, std::move(answer));
    };
    TargetSettings::Instance().timeHost = world.hasTimeServer ? "http://server" : "";
    std::destroy_at(&app.preferences);
    std::construct_at(&app.preferences, app.settings.dataFolder + "/preferences.json");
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
    game = world.machine.Start(world, device);
    bool isReady = false;
    game->online.Init([&](bool isSaveReplaced) {
        game->DataArrived(isSaveReplaced);
        isReady = true;
    });
    for (int frame = 0; frame < 1000 && !isReady; ++frame) Pass(0.1);
    EXPECT_TRUE(isReady);
    if (game->progress.GetMainBranchLevelNumber() < PlayedGame::FirstLevel)
        game->progress.SetLevelNumber(PlayedGame::FirstLevel);
    game->purchases.FinishPendingPurchases();
    game->Begin();
    Pass(0.2);
    game->Save<CommonStorage>().HasProgress = true;
    game->storage.MarkForSaving<CommonStorage>();
    game->storage.Save(); // the first checkpoint at home
}

Session::~Session() {
    if (!device.isOff) game->storage.Flush(), app.preferences.Save();
    const Engine::AllowDroppedCompletions end;
    world.Forget();
    game.reset();
    if (!device.isOff) fs::rename(TestApplication::Folder(), device.folder);
}

bool Session::IsOver() const { return device.isOff || game->storage.IsLocked(); }

std::string Session::Account() const {
    const auto& account = game->online.Authorization().Account();
    return account.IsAuthorized() ? account.ID : "";
}

void Session::SignIn(const std::string& account) {
    if (std::exchange(*isWaiting, true)) return;
    const auto done = [isWaiting = isWaiting] { *isWaiting = false; };
    if (account.empty()) return game->online.LogOut(done);
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    game->online.Authorize(AuthorizedBy::Facebook, done);
    for (int second = 0; second < 60 && !messages.Shown() && *isWaiting; ++second) Pass(1, 0.5);
    Modules::General::SocialNetwork::Instance().user.id = account;
    if (messages.Shown()) messages.Press(1);
}

void Session::Kill() {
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

void Session::Act() {
    Touch();
    const int act = world.random.Integer(0, 11);
    if (*isWaiting && (act < 4 || act == 9)) return;
    switch (act) {
    case 0:
    case 1:
    case 2: return world.Tell("wins"), game->Win();
    case 3: return world.Tell("buys"), game->purchases.PurchaseAction(PlayedGame::Sack(), [](auto...) {});
    case 4: return world.Tell("pays late"), game->store.PayDeferred();
    case 5: return world.Tell("waits for the store no longer"), game->purchases.StopWaiting();
    case 6: {
        const bool isThere = app.web.IsOnline();
        world.Tell(isThere ? "loses the network" : "has a network");
        return app.web.SetReachability(isThere ? Engine::Reachability::None : Engine::Reachability::Local);
    }
    case 7: return world.Tell("looks elsewhere"), app.Pause(), Pass(1), app.Resume();
    case 8: world.mood = static_cast<World::Mood>(world.random.Integer(0, 4)); return;
    case 9: return world.Tell("comes home"), game->ComeHome(*this);
    default: world.Tell("does nothing"), Pass(world.random.Integer(1, 90), 0.5);
    }
}

void Session::Pass(double seconds, double frame) {
    for (double time = 0; time <= seconds; time += frame) {
        world.Pass(frame);
        app.clock.SetUtcTicks((world.now + device.error).Ticks());
        app.RunFrame(frame);
    }
}

// --- two players

static void Visit(World& world, Device& device) {
    world.Pass(world.random.Float(0, 1) * (world.Chance(50) ? 60 : 24 * 3600));
    Session session(world, device, world.Chance(80));
    world.Tell(device.Name() + " of " + session.Account());
    if (world.Chance(20)) session.KillAtSave(world.random.Integer(1, 10));
    for (int steps = world.random.Integer(1, 8); steps > 0 && !session.IsOver(); --steps) {
        if (world.Chance(70)) {
            session.Act();
        } else {
            const std::string who = !session.Account().empty() ? "" : world.Chance(50) ? "ann" : "bob";
            world.Tell(who.empty() ? "signs out" : who + " signs in");
            session.SignIn(who);
        }
        session.Pass(world.random.Float(0, 3));
    }
    if (session.IsOver()) world.Tell("it is over");
    if (world.Chance(30)) world.Tell("is killed"), session.Kill();
}

namespace {
struct Belongings {
    ShopStorage purchases;
    int coins = 0, paidFor = 0, presents = 0;
};
} // namespace

/// Plays with a good network until the device uses the account `who` (empty: none). Returns what the player has there.
static Belongings Be(World& world, Device& device, const std::string& who) {
    for (int attempt = 0; attempt < 10; ++attempt) {
        Session session(world, device, true);
        session.Touch();
        session.game->Win();
        session.Pass(20, 0.2);
        if (session.IsOver()) continue;
        if (session.Account() == who)
            return {session.game->Save<ShopStorage>(), session.game->currencies.GetHardCurrency(),
                    static_cast<int>(PurchasesSavedData::AllPurchases().size()),
                    session.game->Save<PresentsStorage>().Coins};
        session.SignIn(session.Account().empty() ? who : "");
        session.Pass(60, 0.5);
    }
    ADD_FAILURE() << device.Name() << " does not get into the account '" << who << "'";
    return {};
}

void ShareDevices(Machine& machine, std::uint64_t seed) {
    SCOPED_TRACE("SEED=" + std::to_string(seed));
    World world(machine, seed);
    world.hasCopies = world.Chance(50);
    std::deque<Device> devices;
    for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name);
    for (int time = 0; time < 8; ++time) Visit(world, devices[world.random.Integer(0, 2)]);

    world.Tell("all is well again");
    world.mood = World::Mood::Well;
    world.hasCopies = false;
    std::map<std::string, Belongings> saves; // by account, or by device for those without an account
    std::vector<std::string> accounts;
    for (const std::string who : {"ann", "bob"}) {
        accounts.push_back(Modules::General::HashUtilities::Sha256Hash(who));
        for (const int i : {0, 1, 0, 1}) // progress that has got further replaces the other device's
            saves[accounts.back()] = Be(world, devices[i], who);
    }
    for (Device& device : devices) saves[device.Name()] = Be(world, device, "");
    for (auto& [whose, save] : saves)
        EXPECT_EQ(save.coins, 500 + save.presents + PlayedGame::CoinsOfAPurchase * save.paidFor) << whose;
    for (const auto& [purchase, device, account] : world.paid) {
        SCOPED_TRACE(purchase.TransactionId + " of " + account);
        const auto isIn = [&](const std::string& whose) { return saves[whose].purchases.IsDelivered(purchase); };
        // Purchases without an account go into the first account that takes over the progress.
        EXPECT_TRUE(account.empty() ? std::ranges::any_of(accounts, isIn) : isIn(account));
    }
}

void TryWorlds(int games, const std::function<void(std::uint64_t seed)>& live) {
    const auto setting = [](const char* name, int otherwise) {
        const char* const text = std::getenv(name);
        return text ? std::atoi(text) : otherwise;
    };
    const int first = setting("SEED", 1), end = first + setting("GAMES", games);
    for (int seed = first; seed < end && !testing::Test::HasFailure(); ++seed) live(static_cast<std::uint64_t>(seed));
}
