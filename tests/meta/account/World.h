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

/// What takes long to make. The devices use it one after the other.
struct Machine {
    Machine();
    virtual ~Machine() = default;
    /// Whatever its name is, each server is the world.
    void SetServers();
    /// The game, or as much of it as a test needs.
    virtual std::unique_ptr<PlayedGame> Start(World& world, Device& device) = 0;

    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::vector<std::shared_ptr<void>> configs; // are read only once
};

/// What lies outside of all devices: the true time, a network with a server at its end, and a store.
struct World {
    World(Machine& machine, std::uint64_t seed)
        : machine(machine), random(seed), keepsPatches(Chance(50)), hasTimeServer(Chance(50)) {}

    Machine& machine;
    Base::Random random;
    Base::DateTime now{2026, 12, 23, 12};
    struct Payment {
        Dodi::StorePurchase purchase;
        std::string device, account; // in whose progress it was made; without a name it is that of the device
    };
    std::vector<Payment> paid;
    int Paid() const { return static_cast<int>(paid.size()); }

    enum class Mood { Well, Slow, Refusing, Silent };
    Mood mood = Mood::Well;
    int requests = 0;
    /// The server reads from copies of what it has, which catch up within a minute.
    bool hasCopies = false;

    /// Some servers name presents of support until they have a save that has come since, and others for good.
    const bool keepsPatches, hasTimeServer;
    int patches = 0;

    bool Chance(int percent) { return random.Whole(0, 100) < percent; }
    void GivePresent();
    void Send(const Engine::WebRequest& request, Engine::Web::Handler answer);
    /// What has arrived meanwhile.
    void Pass(double seconds);
    /// Nobody waits for answers any more; what was sent still gets there.
    void Forget() {
        for (Letter& letter : letters) letter.answer = nullptr;
    }

    /// For whoever wants to know what happened.
    void Tell(const std::string& what) const;

private:
    struct Letter {
        Base::DateTime arrives;
        Engine::WebRequest request;
        Engine::Web::Handler answer;
        std::optional<Engine::WebAnswer> reply; // on its way back
    };
    Engine::WebAnswer Reply(const Engine::WebRequest& request);
    struct Save {
        Base::DateTime arrived;
        Engine::Json json;
    };
    /// As the copy has it that is asked.
    Engine::Json Read(const std::vector<Save>& saves);

    std::deque<Letter> letters;
    std::map<std::string, std::vector<Save>> saves; // by account, the newest last
    Engine::Json waiting = Engine::Json::List();
    bool areTold = false; // those patches
};

/// A telephone or a tablet, with what lies on it while it rests.
struct Device {
    /// On that of an account nobody ever signs out.
    explicit Device(const std::string& name, std::string account = "");
    ~Device() { std::filesystem::remove_all(folder); }

    std::string Name() const { return folder.filename().string(); }

    const std::string account;
    std::filesystem::path folder;
    Base::TimeSpan error; // of its clock
    bool isOff = false;
    std::vector<Dodi::StorePurchase> paid;
    int orders = 0;
};

/// The store of a device. It takes the money, and answers when it likes, wrongly or never.
class SlyStore final : public Dodi::IStoreManager {
public:
    SlyStore(World& world, Device& device) : world(world), device(device) {}

    std::function<std::string()> account; // that pays

    const std::vector<Dodi::StoreItem>& StoreItems() const override { return items; }
    bool IsPurchasesInSandbox() const override { return false; }
    void Purchase(const Dodi::StoreItem& item, const std::string& payload,
                  Engine::Completion<Dodi::StoreAnswer> done) override;
    std::vector<Dodi::StorePurchase> GetPendingPurchases() const override { return device.paid; }
    void ConfirmPendingPurchase(const std::string& id) override {
        if (!device.isOff) std::erase_if(device.paid, [&](auto& purchase) { return purchase.TransactionId == id; });
    }
    void PayDeferred();

private:
    void Pay(const Dodi::StorePurchase& purchase);

    World& world;
    Device& device;
    const std::vector<Dodi::StoreItem> items{{"sack", "small.sack", 5, 4.99f}};
    std::vector<Dodi::StorePurchase> deferred;
    std::vector<Engine::Completion<Dodi::StoreAnswer>> silent;
};

/// What the player has got for nothing, and how often. It stands in the save with the things.
class PresentsStorage final : public Dodi::StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Presents";
    static constexpr int StorageVersion = 1;

    int Coins = 0, Days = 0;
    std::map<std::string, int> Pinatas; // by event and number
    bool EndedEarly = false;            // an event, before its time
    void Describe(Base::Fields& f) override { FIELDS(f, Coins, Days, Pinatas, EndedEarly); }
};

/// What all these games have in common.
struct PartsOfTheGame {
    SlyStore& store;
    Dodi::StorageManager& storage;
    Dodi::Consumables& consumables;
    Dodi::Currencies& currencies;
    Dodi::Match3Progress& progress;
    Dodi::PurchaseManager& purchases;
    Dodi::ZephOnlineManager& online;
};

/// A game that somebody plays: he buys from a sly store, and wins levels.
class PlayedGame : public PartsOfTheGame {
public:
    static constexpr int CoinsOfAPurchase = 1000, CoinsOfALevel = 10, CoinsOfAPatch = 100, FirstLevel = 50;

    explicit PlayedGame(const PartsOfTheGame& parts);
    virtual ~PlayedGame() = default;
    static Dodi::ShopItem Sack() { return {"sack", {Dodi::RewardInfo::HardCurrency(CoinsOfAPurchase)}, "Bank"}; }
    template <class Record>
    Record& Save() {
        return storage.GetOrCreateItem<Record>();
    }

    void Win();
    /// It is clear with which progress he goes on.
    virtual void DataArrived(bool isSaveReplaced) = 0;
    virtual void Begin() {}
    /// He takes all that is there for him.
    virtual void ComeHome(Session&) {}

    std::function<void()> saved = [] {}; // before anybody else hears of it

protected:
    virtual void PlayLevel();

    Base::Connections events;
};

/// One device in somebody's hand, from the start of the game to its end.
class Session {
public:
    Session(World& world, Device& device, bool hasNetwork);
    ~Session();

    /// The battery is empty: what was not saved is lost.
    void Kill();
    /// When so many saves are written, and nothing that follows from the last one.
    void KillAtSave(int number);
    /// Nothing is left to do but to start the game again.
    bool IsOver() const;
    /// Without a name he signs out. It takes its time, and may fail.
    void SignIn(const std::string& account);
    std::string Account() const;
    void Touch();
    /// Something that players do.
    void Act();
    void Pass(double seconds, double frame = 0.1);

    World& world;
    Device& device;
    Engine::Application& app;
    std::unique_ptr<PlayedGame> game;

private:
    /// He signs in or out: until that is done, a window keeps his fingers from all else.
    const std::shared_ptr<bool> isWaiting = std::make_shared<bool>();
};

/// Ann and Bob share a telephone and a tablet, with accounts and without. In the end all that was paid has to be where
/// its payer can reach it.
void ShareDevices(Machine& machine, std::uint64_t seed);

/// GAMES lets more worlds be played, from SEED on, and TRACE tells what happens there.
void TryWorlds(int games, const std::function<void(std::uint64_t seed)>& live);
