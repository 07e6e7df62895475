#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "app/shop/PurchaseManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeCheckManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/NobodyWaits.h"
#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "engine/files/Preferences.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "meta/RegisterMeta.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/RegisterSdk.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/sdk/TestApplication.h"
#include "ui/RegisterUi.h"
#include "ui/frames/InputManager.h"

#include <array>
#include <cstdlib>
#include <deque>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;
using Engine::Json;
using Engine::WebAnswer;
using Engine::WebResult;
namespace fs = std::filesystem;

namespace {

constexpr int CoinsOfALevel = 10, CoinsOfAPurchase = 1000, DaysOfLives = 10;

struct Device;

/// What lies outside of all devices: the true time, a network with a server at its end, and who has paid for what.
struct World {
    explicit World(std::uint64_t seed) : random(seed) {}

    Base::Random random;
    DateTime now{2026, 12, 23, 12};
    int paid = 0; // purchases

    enum class Mood { Well, Slow, Refusing, Silent };
    Mood mood = Mood::Well;
    int requests = 0;

    bool Chance(int percent) { return random.Whole(0, 100) < percent; }
    void Send(const Engine::WebRequest& request, Engine::Web::Handler answer);
    /// What has arrived meanwhile.
    void Pass(double seconds);
    /// Nobody waits for answers any more; what was sent still gets there.
    void Forget() {
        for (Letter& letter : letters) letter.answer = nullptr;
    }

private:
    struct Letter {
        DateTime arrives;
        Engine::WebRequest request;
        Engine::Web::Handler answer;
        std::optional<WebAnswer> reply; // on its way back
    };
    WebAnswer Reply(const Engine::WebRequest& request);

    std::deque<Letter> letters;
    Json save; // that was sent last
};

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
    if (path == "/saves/meta")
        return say(Json::Object({{"hasSave", !save.IsNone()}, {"saveVersion", version}}).ToText());
    if (path == "/saves/get") return say(save.IsNone() ? "null" : save.ToText());
    if (path == "/saves/send") {
        const auto sent = Json::Parse(request.body);
        const bool isOld = version > (*sent)["saveVersion"].Integer();
        if (!isOld) save = Json::Object({{"saveVersion", (*sent)["saveVersion"]}, {"data", (*sent)["data"]}});
        return say(Json::Object({{"hasMoreProgressiveVersion", isOld}}).ToText());
    }
    return {.result = WebResult::HttpError, .status = 404};
}

/// A telephone or a tablet, with what lies on it while it rests.
struct Device {
    explicit Device(std::string name) : folder(fs::temp_directory_path() / (name + "-" + std::to_string(getpid()))) {
        fs::remove_all(folder);
    }
    ~Device() { fs::remove_all(folder); }

    fs::path folder;
    TimeSpan error; // of its clock
    bool wasWrong = false;
    std::vector<StorePurchase> paid;
    int orders = 0;
};

/// The store of a device. It takes the money, and answers when it likes, wrongly or never.
class SlyStore final : public IStoreManager {
public:
    SlyStore(World& world, Device& device) : world(world), device(device) {}

    const std::vector<StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return false; }
    void Purchase(const StoreItem& item, const std::string&, Engine::Completion<StoreAnswer> done) override {
        using enum PurchaseItemResultCode;
        const int way = world.random.Whole(0, 10);
        if (way == 0) return done({Canceled});
        const StorePurchase purchase{device.folder.filename().string() + std::to_string(++device.orders),
                                     item.ProductId, "a receipt"};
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
    std::vector<StorePurchase> GetPendingPurchases() const override { return device.paid; }
    void ConfirmPendingPurchase(const std::string& id) override {
        std::erase_if(device.paid, [&](auto& purchase) { return purchase.TransactionId == id; });
    }
    void PayDeferred() {
        for (auto& purchase : std::exchange(deferred, {})) ++world.paid, device.paid.push_back(purchase);
        OnPurchaseArrived.Raise();
    }

private:
    World& world;
    Device& device;
    const std::vector<StoreItem> items{{"coins", "game.coins", 5, 4.99f}};
    std::vector<StorePurchase> deferred;
    std::vector<Engine::Completion<StoreAnswer>> silent;
};

/// As much of the game as there is to lose.
struct SmallGame {
    SmallGame(World& world, Device& device) : store(world, device) {
        purchases.FindItem = [](const std::string&) { return Coins(); };
    }
    static ShopItem Coins() { return {"coins", {RewardInfo::HardCurrency(CoinsOfAPurchase)}, "Bank"}; }

    struct SavedGame final : StorageManager {
        SavedGame() : StorageManager(SaveFile(TestApplication::Folder() + "/storage.json", "key")) {
            RegisterAllStorageTypes(*this);
            Load();
            CommonSavedData::Prepare("1.0");
        }
    };

    ZephOnline::RemoteFeaturesContainer configs{{}};
    Analytics analytics;
    InternetManager internet;
    SavedGame storage;
    TimeCheckManager time{internet, false};
    const CheckedTime now = [this] { return time.TimeChecker().CheckedDateUtc(); };
    Consumables consumables;
    BaseDataConfig data;
    Currencies currencies{consumables, data};
    LivesManager lives{now, consumables, data};
    Match3Progress progress;
    const std::function<int()> level = [this] { return progress.GetMainBranchLevelNumber(); };
    BoostersSettings boostersSettings;
    BoostersManager boosters{boostersSettings, level, now, consumables};
    MultiplierManager multiplier{now};
    RewardEnroller rewards{currencies, lives, boosters, multiplier};
    SlyStore store;
    PurchaseManager purchases{store, {storage, analytics, consumables, currencies, lives, rewards, now, level}};
    Engine::SceneObject& blocker = Engine::App().scenes.Add("Blocker");
    InputManager input{blocker};
    TechnicalUiManager windows{input};
    ZephOnlineManager online{{storage, configs, currencies, progress, analytics, windows, [] { return false; }}};
};

/// One device in somebody's hand, from the start of the game to its end.
class Session {
public:
    Session(World& world, Device& device, bool hasNetwork) : world(world), device(device) {
        fs::remove_all(TestApplication::Folder());
        if (fs::exists(device.folder)) fs::rename(device.folder, TestApplication::Folder());
        app.emplace("build/content");
        app->web.SetReachability(hasNetwork ? Engine::Reachability::Local : Engine::Reachability::None);
        app->web.simulated = [this](auto& request, auto answer) { this->world.Send(request, std::move(answer)); };
        Modules::General::RegisterSdk(app->content);
        RegisterUi(app->content);
        RegisterMeta(app->content);
        app->scenes.Create("Game");
        SetServer<ZephOnline::NetworkConfig, ZephOnline::StorageConfig, ZephOnline::VersionerConfig>();
        services.emplace();
        SignIn();
        Pass(0);
        game.emplace(world, device);
        bool isReady = false;
        game->online.Init([&](bool) { isReady = true; });
        for (int frame = 0; frame < 1000 && !isReady; ++frame) Pass(0.1);
        EXPECT_TRUE(isReady);
        game->purchases.FinishPendingPurchases();
        game->storage.Save(); // as soon as he is at home
    }
    ~Session() {
        if (!isKilled) Rest();
        End();
        if (!isKilled) fs::rename(TestApplication::Folder(), device.folder);
    }

    /// The battery is empty: what was not saved is lost.
    void Kill() {
        isKilled = true;
        fs::copy(TestApplication::Folder(), device.folder, fs::copy_options::recursive);
    }

    void Touch() {
        app->input.PressKey(Engine::Key::Space);
        app->input.ReleaseKey(Engine::Key::Space);
        Pass(0);
    }
    void Pass(double seconds, double frame = 0.1) {
        for (double time = 0; time <= seconds; time += frame) {
            world.Pass(frame);
            app->clock.SetUtcTicks((world.now + device.error).Ticks());
            app->RunFrame(frame);
        }
    }

    World& world;
    Device& device;
    std::optional<TestApplication> app;
    std::optional<Modules::General::ServiceRoot> services;
    std::optional<SmallGame> game;

private:
    bool isKilled = false;
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> settings;

    template <class... Config>
    void SetServer() {
        (settings.push_back(app->content.Load<Config>("online/" + std::string(Base::TypeName<Config>()))), ...);
        for (auto& config : settings) config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = "http://server";
    }
    /// All devices are those of one player.
    static void SignIn() {
        const AccountRecord ann{"ann", AuthorizedBy::Facebook};
        ZephOnlineCurrentAuthorization().Apply(ann);
        ZephSavesOwner("").ApplyNewOwner(ann);
    }
    void Rest() { game->storage.Flush(); }
    void End() {
        const Engine::NobodyWaits end;
        world.Forget();
        game.reset();
        services.reset();
        app->Quit();
    }
};

/// What somebody does who is followed by bad luck.
struct SmallWorld : testing::Test {
    struct Belongings {
        int level = 0, coins = 0;
        std::size_t purchases = 0;
        friend bool operator==(const Belongings&, const Belongings&) = default;
    };

    std::optional<World> world;
    std::deque<Device> devices;
    bool tells = std::getenv("TRACE");

    void Tell(const char* what) const {
        if (tells) std::printf("%s  %s\n", world->now.ToText().c_str(), what);
    }
    static Belongings Of(SmallGame& game) {
        return {game.progress.GetMainBranchLevelNumber(), game.currencies.GetHardCurrency(),
                PurchasesSavedData::AllPurchases().size()};
    }

    void Win(SmallGame& game) {
        game.progress.IncrementLevelNumber();
        game.currencies.AddHardCurrency(CoinsOfALevel, ExpenseType::Free, "level");
        game.storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
        game.storage.MarkForSaving<CommonStorage>();
        game.storage.Flush();
    }
    void Act(Session& session) {
        SmallGame& game = *session.game;
        session.Touch();
        switch (world->random.Whole(0, 10)) {
        case 0:
        case 1:
        case 2: return Tell("wins"), Win(game);
        case 3:
            Tell("buys");
            game.purchases.PurchaseAction(SmallGame::Coins(), [](auto...) {});
            return;
        case 4: return Tell("pays late"), game.store.PayDeferred();
        case 5: return Tell("waits for the store no longer"), game.purchases.StopWaiting();
        case 6: {
            const bool isThere = session.app->web.IsOnline();
            Tell(isThere ? "loses the network" : "has a network");
            return session.app->web.SetReachability(isThere ? Engine::Reachability::None : Engine::Reachability::Local);
        }
        case 7: return Tell("looks elsewhere"), session.app->Pause(), session.Pass(1), session.app->Resume();
        case 8: world->mood = static_cast<World::Mood>(world->random.Whole(0, 4)); return;
        default: Tell("does nothing"), session.Pass(world->random.Whole(1, 90), 0.5);
        }
    }
    void Play(Device& device) {
        world->Pass(world->random.Real(0, 1) * 24 * 3600);
        constexpr std::array hours = {-24 * 365 * 20, -240, -48, -12, -1, 1, 12, 48, 720};
        const bool isWrong = &device == &devices[0] && !device.wasWrong && world->Chance(40); // for one visit
        device.wasWrong = isWrong;
        device.error = TimeSpan::FromHours(isWrong ? world->random.Pick(hours) : 0);
        Tell(Base::Format("{0}, whose clock is wrong by {1} hours", device.folder.filename().string(),
                          device.error.TotalHours())
                 .c_str());
        Session session(*world, device, world->Chance(70));
        for (int steps = world->random.Whole(1, 12); steps > 0; --steps) {
            Act(session);
            session.Pass(world->random.Real(0, 2));
        }
        if (world->Chance(30)) Tell("is killed"), session.Kill();
        device.error = {};
    }
    /// With a good network, and time.
    Belongings Rest(Device& device, bool playsOn) {
        world->mood = World::Mood::Well;
        for (;;) {
            Session session(*world, device, true);
            if (playsOn) session.Touch(), Win(*session.game);
            session.Pass(20);
            session.game->purchases.FinishPendingPurchases();
            session.Pass(20);
            if (!session.game->windows.Find(TechnicalWindow::RebootRequest)) return Of(*session.game);
        }
    }

    void Live(std::uint64_t seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        devices.clear();
        world.emplace(seed);
        for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name);
        for (Device& device : devices) Rest(device, true);
        const DateTime end = world->now + TimeSpan::FromDays(DaysOfLives);
        {
            Session session(*world, devices[0], true);
            session.Touch();
            session.game->lives.StartOrExtendInfinityLivesMode(end - world->now, ExpenseType::Paid, "bank");
            session.Pass(20);
        }
        for (Device& device : devices) Rest(device, false);
        for (int time = 0; time < 6; ++time) Play(devices[world->random.Whole(0, 2)]);

        Tell("all is well again");
        std::vector<Belongings> last;
        for (int round = 0; round < 3; ++round) {
            last.clear();
            for (Device& device : devices) last.push_back(Rest(device, round == 0));
        }
        for (Device& device : devices) {
            Session session(*world, device, true);
            session.Pass(60, 0.5);
            world->requests = 0;
            session.Pass(600, 1);
            EXPECT_LE(world->requests, 5) << "nobody does anything";
            const TimeSpan left = end - world->now;
            if (left > TimeSpan::FromHours(1)) EXPECT_GT(session.game->lives.InfinityLivesModeTimeLeft(), TimeSpan());
        }
        EXPECT_EQ(last[0], last[1]);
        EXPECT_EQ(last[0].purchases, static_cast<std::size_t>(world->paid));
        EXPECT_EQ(last[0].coins, 500 + CoinsOfALevel * (last[0].level - 1) + CoinsOfAPurchase * world->paid);
    }
};

/// GAMES lets more of them be played, from SEED on, and TRACE tells what happens there.
TEST_F(SmallWorld, LosesNothing) {
    const auto setting = [](const char* name, int otherwise) {
        const char* const text = std::getenv(name);
        return text ? std::atoi(text) : otherwise;
    };
    const int first = setting("SEED", 1), games = setting("GAMES", 20);
    for (int seed = first; seed < first + games && !HasFailure(); ++seed) Live(static_cast<std::uint64_t>(seed));
}

} // namespace
