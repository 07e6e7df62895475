/*
 * Simulates two players who share two devices, with a server, a network and a store that fail at
 * random, and checks that coins and purchases end up where they belong. ShareDevices() plays
 * random visits, then brings both accounts onto both devices and compares the saves with the
 * payments noted in World. A Session is one run of the game: it moves the device's folder into the
 * application's, starts the game and finally hands the folder back. Session::Pass() moves packets,
 * clock and frames together. Sessions must not overlap, because they share one application and one
 * folder.
 */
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
    // The machine keeps a pointer to each changed config, so the object with the simulated address
    // stays alive.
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

void World::GiveGift() {
    gifts.Add(Json::Object({{"Id", "present " + std::to_string(++giftCount)},
                            {"Operation", "IncreaseGold"},
                            {"Args", Json::List({std::to_string(PlayedGame::CoinsOfAGift)})}}));
    // A gift that was not reported yet must survive the next upload. If /saves/meta reported one
    // gift and a second is added before /saves/send, the cleared flag keeps both.
    areGiftsSent = false;
}

void World::Send(const Engine::WebRequest& request, Engine::Web::Handler respond) {
    ++requestCount;
    const double delay = mood == Mood::Slow ? random.Float(1, 40) : random.Float(0, 0.5f);
    packets.push_back({now + TimeSpan::FromSeconds(delay), request, std::move(respond), {}});
    // Now and then a request arrives twice. The copy can come up to a minute later, after newer
    // requests, and nobody receives its answer.
    if (Chance(3)) packets.push_back({now + TimeSpan::FromSeconds(random.Float(0, 60)), request, nullptr, {}});
}

void World::Pass(double seconds) {
    now += TimeSpan::FromSeconds(seconds);
    for (std::size_t i = 0; i < packets.size();) {
        if (packets[i].arrives > now) {
            ++i;
            continue;
        }
        // A packet passes through this list twice: without a reply on its way to the server, with
        // one on its way back. It is taken out first, because its handler may send a new request
        // and make the list grow. After the removal, i already stands for the next packet.
        Packet packet = std::move(packets[i]);
        packets.erase(packets.begin() + static_cast<std::ptrdiff_t>(i));
        if (packet.reply) {
            if (packet.respond) packet.respond(*packet.reply);
        } else if (mood != Mood::Silent) {
            // A lost reply is still computed, so the server may have stored a save without the
            // game hearing of it. A refusing server answers with 500 and stores nothing; a silent
            // one drops the request.
            const bool isLost = mood == Mood::Slow && Chance(20);
            packet.reply = mood == Mood::Refusing ? WebAnswer{.result = WebResult::HttpError, .status = 500}
                                                  : Reply(packet.request);
            packet.arrives = now + TimeSpan::FromSeconds(mood == Mood::Slow ? random.Float(0, 5) : 0.05);
            if (!isLost) packets.push_back(std::move(packet));
        }
    }
}

Json World::Read(const std::vector<Save>& saves) {
    // A read may come from a copy that lags by up to a minute. With saves from seconds 10 and 50
    // and a read time of 40, the one from 10 is returned.
    const auto readTime = now - TimeSpan::FromSeconds(hasCopies && Chance(50) ? random.Float(0, 60) : 0);
    const auto save = std::ranges::find_if(saves.rbegin(), saves.rend(),
                                           [&](auto& candidate) { return candidate.arrived <= readTime; });
    return save == saves.rend() ? Json() : save->json;
}

void World::Trace(const std::string& what) const {
    static const bool isEnabled = std::getenv("TRACE");
    if (isEnabled) std::printf("%s  %s\n", now.ToText().c_str(), what.c_str());
}

WebAnswer World::Reply(const Engine::WebRequest& request) {
    const std::string path = request.address.substr(request.address.find("//server") + 8);
    const auto succeed = [](const std::string& data) {
        return WebAnswer{
            .result = WebResult::Success, .status = 200, .body = R"({"isSuccess":true,"data":)" + data + "}"};
    };
    // The time is a bare quoted string without the envelope of succeed(), and it needs neither a
    // body nor a token.
    if (path.starts_with("/v1/info/time"))
        return {
            .result = WebResult::Success, .status = 200, .body = '"' + now.ToText("yyyy-MM-ddTHH:mm:ss.fffZ") + '"'};
    const auto body = Json::Parse(request.body);
    // The token is the email of the request, so the Authorization header can later serve as the
    // key that keeps the saves of the accounts apart.
    if (path == "/account/login")
        return succeed(Json::Object({{"accessToken", (*body)["email"]}, {"refreshToken", "R"}}).ToText());
    if (path == "/versions") return succeed("{}");
    const auto token = std::ranges::find(request.headers, "Authorization", &std::pair<std::string, std::string>::first);
    if (token == request.headers.end()) return {.result = WebResult::HttpError, .status = 404};
    auto& history = saves[token->second];
    // An upload is compared with the true latest save, while the other requests may see a lagging
    // copy.
    const Json save = path == "/saves/send" ? (history.empty() ? Json() : history.back().json) : Read(history);
    const std::int64_t version = save["saveVersion"].Integer();
    if (path == "/saves/meta") {
        areGiftsSent = true;
        return succeed(
            Json::Object({{"hasSave", !save.IsNone()}, {"saveVersion", version}, {"patches", gifts}}).ToText());
    }
    if (path == "/saves/get") return succeed(save.IsNone() ? "null" : save.ToText());
    if (path == "/saves/send") {
        // An equal version is accepted: over a stored 5, another 5 is stored, but a 4 is refused
        // with hasMoreProgressiveVersion.
        const bool isOld = version > (*body)["saveVersion"].Integer();
        if (!isOld) {
            history.push_back(
                {now, Json::Object({{"saveVersion", (*body)["saveVersion"]}, {"data", (*body)["data"]}})});
            // Keeps what a lagging read may still ask for. With saves from seconds 0, 30 and 100
            // and the time at 100, the first goes, since the second was already there 60 seconds
            // ago. The second stays.
            while (history.size() > 1 && history[1].arrived < now - TimeSpan::FromMinutes(1))
                history.erase(history.begin());
        }
        if (!isOld && areGiftsSent && !keepsGifts) gifts = Json::List();
        return succeed(Json::Object({{"hasMoreProgressiveVersion", isOld}}).ToText());
    }
    return {.result = WebResult::HttpError, .status = 404};
}

// --- store

void UnreliableStore::Pay(const StorePurchase& purchase) {
    // Notes the account of this moment, in which ShareDevices() later expects the purchase. The
    // pending purchase is kept in the device, so it outlasts a killed session.
    world.payments.push_back({purchase, device.Name(), account()});
    device.pendingPurchases.push_back(purchase);
}

void UnreliableStore::Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) {
    using enum PurchaseItemResultCode;
    if (device.isOff) return;
    // The upper bound is excluded, so 4 to 9 mean success. With 2 the player has paid although the
    // answer says Failed, and with 3 no answer comes. ShareDevices() expects the delivery in both
    // cases.
    const int outcome = world.random.Integer(0, 10);
    if (outcome == 0) return done({Canceled});
    const StorePurchase purchase{device.Name() + std::to_string(++device.purchaseCount), item.ProductId, "a receipt"};
    if (outcome == 1) { // somebody else will pay later, see PayDeferred()
        deferred.push_back(purchase);
        return done({DeferredPrePurchased, purchase.TransactionId});
    }
    Pay(purchase);
    if (outcome == 2) return done({Failed});
    // Kept rather than destroyed, so the game goes on waiting for an answer.
    if (outcome == 3) return unanswered.push_back(std::move(done));
    done({Ok, purchase.TransactionId, "", purchase.Receipt});
}

void UnreliableStore::PayDeferred() {
    if (device.isOff) return;
    // The list is emptied before the payments, so a second call does not pay again. Pay() asks for
    // the account now, which may differ from the one at the time of the order.
    for (auto& purchase : std::exchange(deferred, {})) Pay(purchase);
    OnPurchaseArrived.Raise();
}

// --- game

PlayedGame::PlayedGame(const PartsOfTheGame& parts) : PartsOfTheGame(parts) {
    store.account = [this] { return online.OwnerOfProgress(); };
    purchases.FindItem = [](const std::string&) { return Sack(); };
    events += storage.StorageSaved.Subscribe([this](auto&) { onSaved(); });
    // Adds up the free coins in the same save as the balance. When another save replaces this one,
    // both change together, and the sum that ShareDevices() checks still holds.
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
    // What an earlier session left here must go first, since a folder cannot be renamed onto one
    // with content. A new device has no folder yet and starts without a save.
    fs::remove_all(TestApplication::Folder());
    if (fs::exists(device.folder)) fs::rename(device.folder, TestApplication::Folder());
    app.clock.SetScale(1);
    app.web.SetReachability(hasNetwork ? Engine::Reachability::Local : Engine::Reachability::None);
    app.web.simulated = [this](auto& request, auto respond) {
        if (!this->device.isOff) this->world.Send(request, std::move(respond));
    };
    TargetSettings::Instance().timeHost = world.hasTimeServer ? "http://server" : "";
    // Rebuilt in place after the rename, so that it reads the preferences of this device while its
    // address stays the same. The two singletons below are replaced because they would carry the
    // sign-in of the previous session over.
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
    // Time has to pass for the answers of the network to arrive, so frames run until the callback
    // of Init() comes, for at most 1000 rounds.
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
    // A normal end writes what is still unsaved. A killed device skips this and keeps the folder
    // that Kill() copied.
    if (!device.isOff) {
        game->storage.Flush();
        app.preferences.Save();
    }
    const Engine::AllowDroppedCompletions end;
    // No packet may call into the game once it is gone. Destroying the game also drops the answers
    // that the store still owes, which is allowed until the end of this scope.
    world.DropCallbacks();
    game.reset();
    if (!device.isOff) fs::rename(TestApplication::Folder(), device.folder);
}

bool Session::IsOver() const { return device.isOff || game->storage.IsLocked(); }

std::string Session::Account() const {
    const auto& account = game->online.Authorization().Account();
    return account.IsAuthorized() ? account.ID : "";
}

void Session::SignIn(const std::string& account) {
    // Does nothing while an earlier sign-in runs. The callback shares ownership of the flag, so it
    // can still clear it after the session is gone.
    if (std::exchange(*isSigningIn, true)) return;
    const auto done = [isSigningIn = isSigningIn] { *isSigningIn = false; };
    if (account.empty()) return game->online.LogOut(done);
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    game->online.Authorize(AuthorizedBy::Facebook, done);
    for (int second = 0; second < 60 && !messages.Shown() && *isSigningIn; ++second) Pass(1, 0.5);
    // Set before the message is answered, so that the sign-in finds the right player.
    Modules::General::SocialNetwork::Instance().user.id = account;
    if (messages.Shown()) messages.Press(1);
}

void Session::Kill() {
    if (std::exchange(device.isOff, true)) return;
    // Copies the files as they are, without a flush, so unsaved progress is lost. The game object
    // lives on until the destructor, but with isOff set its requests and purchases go nowhere.
    fs::copy(TestApplication::Folder(), device.folder, fs::copy_options::recursive);
    world.DropCallbacks();
}

void Session::KillAtSave(int number) {
    // Counts from this call on, not from the start of the session: with 1, the device is killed at
    // the next save.
    game->onSaved = [this, number]() mutable {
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
    // Yields 0 to 10, so three of eleven values win a level and only 10 reaches the default case.
    const int action = world.random.Integer(0, 11);
    if (*isSigningIn && (action < 4 || action == 9)) return; // a window covers the game
    switch (action) {
    case 0:
    case 1:
    case 2:
        world.Trace("wins");
        game->Win();
        break;
    case 3:
        world.Trace("buys");
        game->purchases.PurchaseAction(PlayedGame::Sack(), [](auto...) {});
        break;
    case 4:
        world.Trace("pays late");
        game->store.PayDeferred();
        break;
    case 5:
        world.Trace("waits for the store no longer");
        game->purchases.StopWaiting();
        break;
    case 6: {
        const bool isOnline = app.web.IsOnline();
        world.Trace(isOnline ? "loses the network" : "has a network");
        app.web.SetReachability(isOnline ? Engine::Reachability::None : Engine::Reachability::Local);
        break;
    }
    case 7:
        world.Trace("looks elsewhere");
        app.Pause();
        Pass(1);
        app.Resume();
        break;
    // Also affects requests already on their way, because World::Pass() looks at the mood when
    // they arrive.
    case 8: world.mood = static_cast<World::Mood>(world.random.Integer(0, 4)); break;
    case 9:
        world.Trace("comes home");
        game->ComeHome(*this);
        break;
    default:
        world.Trace("does nothing");
        Pass(world.random.Integer(1, 90), 0.5);
        break;
    }
}

void Session::Pass(double seconds, double frame) {
    // The end is included: Pass(0) runs one frame and Pass(1, 0.5) runs three, 1.5 seconds in all.
    // The world goes first, so that the frame sees the new time and the answers that have just
    // arrived.
    for (double time = 0; time <= seconds; time += frame) {
        world.Pass(frame);
        app.clock.SetUtcTicks((world.now + device.clockError).Ticks());
        app.RunFrame(frame);
    }
}

// --- two players

static void Visit(World& world, Device& device) {
    world.Pass(world.random.Float(0, 1) * (world.Chance(50) ? 60 : 24 * 3600));
    Session session(world, device, world.Chance(80));
    world.Trace(device.Name() + " of " + session.Account());
    if (world.Chance(20)) session.KillAtSave(world.random.Integer(1, 10));
    for (int steps = world.random.Integer(1, 8); steps > 0 && !session.IsOver(); --steps) {
        if (world.Chance(70)) {
            session.Act();
        } else {
            std::string account; // signs out if there is one already
            // Changing to the other account therefore takes two steps, first out and then in.
            if (session.Account().empty()) account = world.Chance(50) ? "ann" : "bob";
            world.Trace(account.empty() ? "signs out" : account + " signs in");
            session.SignIn(account);
        }
        session.Pass(world.random.Float(0, 3));
    }
    if (session.IsOver()) world.Trace("it is over");
    if (world.Chance(30)) {
        world.Trace("is killed");
        session.Kill();
    }
}

namespace {
struct Belongings {
    ShopStorage purchases;
    int coins = 0, paidFor = 0, presents = 0;
};
} // namespace

/// Plays with a good network until the device uses the account `account` (empty: none). Returns what the player has
/// there.
static Belongings PlayAs(World& world, Device& device, const std::string& account) {
    // A sign-in or sign-out is checked in the next session. From the wrong account, the first
    // attempt signs out, the second signs in and the third returns, if all goes well.
    for (int attempt = 0; attempt < 10; ++attempt) {
        Session session(world, device, true);
        session.Touch();
        session.game->Win();
        session.Pass(20, 0.2);
        if (session.IsOver()) continue;
        if (session.Account() == account)
            return {session.game->Save<ShopStorage>(), session.game->currencies.GetHardCurrency(),
                    static_cast<int>(PurchasesSavedData::AllPurchases().size()),
                    session.game->Save<PresentsStorage>().Coins};
        session.SignIn(session.Account().empty() ? account : "");
        session.Pass(60, 0.5);
    }
    ADD_FAILURE() << device.Name() << " does not get into the account '" << account << "'";
    return {};
}

void ShareDevices(Machine& machine, std::uint64_t seed) {
    SCOPED_TRACE("SEED=" + std::to_string(seed));
    World world(machine, seed);
    world.hasCopies = world.Chance(50);
    std::deque<Device> devices;
    for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name);
    for (int time = 0; time < 8; ++time) Visit(world, devices[world.random.Integer(0, 2)]);

    world.Trace("all is well again");
    // From here on the server answers promptly and without lagging copies, so a missing purchase
    // cannot be a mere delay.
    world.mood = World::Mood::Well;
    world.hasCopies = false;
    std::map<std::string, Belongings> saves; // by account, or by device for those without an account
    std::vector<std::string> accounts;
    for (const std::string player : {"ann", "bob"}) {
        // Payments name their account by this hash, so the saves are kept under it too.
        accounts.push_back(Modules::General::HashUtilities::Sha256Hash(player));
        // Each round overwrites the entry, so the checks see what the second device has at the
        // end.
        for (const int i : {0, 1, 0, 1}) // progress that has got further replaces the other device's
            saves[accounts.back()] = PlayAs(world, devices[i], player);
    }
    for (Device& device : devices) saves[device.Name()] = PlayAs(world, device, "");
    // The balance must match exactly: 40 free coins and no purchase make 540. A purchase whose
    // coins came twice or not at all breaks the sum.
    for (auto& [owner, save] : saves)
        EXPECT_EQ(save.coins, 500 + save.presents + PlayedGame::CoinsOfAPurchase * save.paidFor) << owner;
    for (const auto& [purchase, device, account] : world.payments) {
        SCOPED_TRACE(purchase.TransactionId + " of " + account);
        const auto isIn = [&](const std::string& owner) { return saves[owner].purchases.IsDelivered(purchase); };
        // Purchases without an account go into the first account that takes over the progress.
        EXPECT_TRUE(account.empty() ? std::ranges::any_of(accounts, isIn) : isIn(account));
    }
}

void ForEachSeed(int count, const std::function<void(std::uint64_t seed)>& play) {
    const auto setting = [](const char* name, int defaultValue) {
        const char* const text = std::getenv(name);
        return text ? std::atoi(text) : defaultValue;
    };
    const int first = setting("SEED", 1), end = first + setting("GAMES", count);
    // Stops after the first seed that fails. SEED=7 with GAMES=1 plays just seed 7; without them,
    // a count of 100 plays 1 to 100.
    for (int seed = first; seed < end && !testing::Test::HasFailure(); ++seed) play(static_cast<std::uint64_t>(seed));
}
