#pragma once

#include "app/shop/PurchaseManager.h"
#include "app/storage/StorageManager.h"
#include "base/DateTime.h"
#include "base/Random.h"
#include "base/Signal.h"
#include "engine/content/Json.h"
#include "engine/net/Web.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

#include <deque>
#include <map>
#include <memory>

namespace Dodi {
class Consumables;
class Currencies;
class Match3Progress;
class ZephOnlineManager;
} // namespace Dodi

class PlayedGame;
class Session;
struct Device;
struct World;

/// Application and configs of the simulated devices. They take long to create, so the devices share them, one after the
/// other.
struct Machine {
    Machine();
    virtual ~Machine() = default;
    /// Lets all server configs lead to the World.
    void SetServers();
    /// Creates the game, or those parts of it that a test needs.
    virtual std::unique_ptr<PlayedGame> Start(World& world, Device& device) = 0;

    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::vector<std::shared_ptr<void>> configs; // keeps configs in memory, which would otherwise be loaded again
};

/// Everything outside of the simulated devices: the true time, a network with a server, and all payments.
struct World {
    World(Machine& machine, std::uint64_t seed)
        : machine(machine), random(seed), keepsGifts(Chance(50)), hasTimeServer(Chance(50)) {}

    Machine& machine;
    Base::Random random;
    Base::DateTime now{2026, 12, 23, 12};
    struct Payment {
        Dodi::StorePurchase purchase;
        std::string device, account; // account whose progress has the purchase; empty: the device's own
    };
    std::vector<Payment> payments;
    int PaymentCount() const { return static_cast<int>(payments.size()); }

    /// What the network and the server do. Refusing: each request fails. Silent: none is answered.
    enum class Mood { Well, Slow, Refusing, Silent };
    Mood mood = Mood::Well;
    int requestCount = 0;
    /// True: the server answers from copies of its data, which may be up to a minute old.
    bool hasCopies = false;

    /// keepsGifts: the server names gifts of support forever. Otherwise it forgets them with the next save that it
    /// gets.
    const bool keepsGifts, hasTimeServer;
    int giftCount = 0; // of all gifts of support so far

    /// True with this probability.
    bool Chance(int percent) { return random.Integer(0, 100) < percent; }
    /// Lets support give the player coins. The server names this gift when it is asked about the save; see keepsGifts.
    void GiveGift();
    void Send(const Engine::WebRequest& request, Engine::Web::Handler respond);
    /// Lets time pass, and delivers the requests and answers that are due.
    void Pass(double seconds);
    /// Drops the callbacks of all requests, as the game has ended. Requests that were sent still reach the server.
    void DropCallbacks() {
        for (Packet& packet : packets) packet.respond = nullptr;
    }

    /// Prints what happens if the environment variable TRACE is set.
    void Trace(const std::string& what) const;

private:
    /// A request on its way to the server, or with `reply` on its way back.
    struct Packet {
        Base::DateTime arrives;
        Engine::WebRequest request;
        Engine::Web::Handler respond;
        std::optional<Engine::WebAnswer> reply;
    };
    Engine::WebAnswer Reply(const Engine::WebRequest& request);
    struct Save {
        Base::DateTime arrived;
        Engine::Json json;
    };
    /// Returns the newest save, or an older one while the server reads from copies.
    Engine::Json Read(const std::vector<Save>& saves);

    std::deque<Packet> packets;
    std::map<std::string, std::vector<Save>> saves; // by account, the newest last
    Engine::Json gifts = Engine::Json::List();      // gifts of support that the server still names
    bool areGiftsSent = false;                      // the game has been told of `gifts`
};

/// A simulated telephone or tablet, with its files while the game is closed.
struct Device {
    /// With an `account`, the device is signed in at each start.
    explicit Device(const std::string& name, std::string account = "");
    ~Device() { std::filesystem::remove_all(folder); }

    std::string Name() const { return folder.filename().string(); }

    const std::string account;
    std::filesystem::path folder;
    Base::TimeSpan clockError;                         // how far the clock of this device is ahead
    bool isOff = false;                                // killed during the current session
    std::vector<Dodi::StorePurchase> pendingPurchases; // paid, but not confirmed by the game yet
    int purchaseCount = 0;
};

/// Fake store of a device. It takes the money, but may answer late, wrongly or never.
class UnreliableStore final : public Dodi::IStoreManager {
public:
    UnreliableStore(World& world, Device& device) : world(world), device(device) {}

    std::function<std::string()> account; // returns the account that pays

    const std::vector<Dodi::StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return false; }
    void Purchase(const Dodi::StoreItem& item, const std::string& payload,
                  Engine::Completion<Dodi::StoreAnswer> done) override;
    std::vector<Dodi::StorePurchase> GetPendingPurchases() const override { return device.pendingPurchases; }
    void ConfirmPendingPurchase(const std::string& id) override {
        if (!device.isOff)
            std::erase_if(device.pendingPurchases, [&](auto& purchase) { return purchase.TransactionId == id; });
    }
    void PayDeferred();

private:
    void Pay(const Dodi::StorePurchase& purchase);

    World& world;
    Device& device;
    const std::vector<Dodi::StoreItem> items{{"sack", "small.sack", 5, 4.99f}};
    std::vector<Dodi::StorePurchase> deferred;
    std::vector<Engine::Completion<Dodi::StoreAnswer>> unanswered;
};

/// Record with all free gifts that the player got, so that tests can check that none was lost or paid twice.
class PresentsStorage final : public Dodi::StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Presents";
    static constexpr int StorageVersion = 1;

    int Coins = 0, Days = 0;
    std::map<std::string, int> Pinatas; // how often each was paid, by event and number
    bool EndedEarly = false;            // an event ended before its time
    void Describe(Base::Fields& f) override { FIELDS(f, Coins, Days, Pinatas, EndedEarly); }
};

/// Parts that all simulated games have.
struct PartsOfTheGame {
    UnreliableStore& store;
    Dodi::StorageManager& storage;
    Dodi::Consumables& consumables;
    Dodi::Currencies& currencies;
    Dodi::Match3Progress& progress;
    Dodi::PurchaseManager& purchases;
    Dodi::ZephOnlineManager& online;
};

/// A simulated game, in which the player buys from an UnreliableStore and wins levels.
class PlayedGame : public PartsOfTheGame {
public:
    static constexpr int CoinsOfAPurchase = 1000, CoinsOfALevel = 10, CoinsOfAGift = 100, FirstLevel = 50;

    explicit PlayedGame(const PartsOfTheGame& parts);
    virtual ~PlayedGame() = default;
    static Dodi::ShopItem Sack() { return {"sack", {Dodi::RewardInfo::HardCurrency(CoinsOfAPurchase)}, "Bank"}; }
    template <class Record>
    Record& Save() {
        return storage.GetOrCreateItem<Record>();
    }

    void Win();
    /// Called when it is known with which progress the player goes on.
    virtual void DataArrived(bool isSaveReplaced) = 0;
    virtual void Begin() {}
    /// Lets the player take everything that waits at home.
    virtual void ComeHome(Session&) {}

    std::function<void()> onSaved = [] {}; // called after each save, before all other subscribers

protected:
    virtual void PlayLevel();

    Base::Connections events;
};

/// A run of the game on one device, from its start to its end.
class Session {
public:
    Session(World& world, Device& device, bool hasNetwork);
    ~Session();

    /// Ends the game without saving, as when the battery is empty.
    void Kill();
    /// Ends the game right after the `number`-th save.
    void KillAtSave(int number);
    /// True when the player can only start the game again.
    bool IsOver() const;
    /// Signs in, or out if `account` is empty. This takes time and may fail.
    void SignIn(const std::string& account);
    std::string Account() const;
    void Touch();
    /// Does something at random that players do.
    void Act();
    void Pass(double seconds, double frame = 0.1);

    World& world;
    Device& device;
    Engine::Application& app;
    std::unique_ptr<PlayedGame> game;

private:
    /// True during a sign-in or sign-out. A window covers everything else then.
    const std::shared_ptr<bool> isSigningIn = std::make_shared<bool>();
};

/// Simulates two players, Ann and Bob, who share a telephone and a tablet, with accounts and without. In the end, each
/// purchase must be in the progress that paid for it.
void ShareDevices(Machine& machine, std::uint64_t seed);

/// Calls `play` with the seeds 1 to `count`, until a test fails. The environment variables GAMES and SEED set another
/// number of seeds and another first one; TRACE prints what happens.
void ForEachSeed(int count, const std::function<void(std::uint64_t seed)>& play);
