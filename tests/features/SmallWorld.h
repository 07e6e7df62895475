#pragma once

#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/DateTime.h"
#include "base/Random.h"
#include "engine/content/Json.h"
#include "engine/net/Web.h"
#include "meta/MainManager.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/sdk/TestApplication.h"

#include <deque>
#include <map>
#include <optional>

/// What takes long to make. The devices use it one after the other.
struct Machine {
    Machine();

    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::vector<std::shared_ptr<void>> configs; // are read only once
    std::optional<Modules::Sound::SoundManager> sounds;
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

/// The whole game without its screens: he buys from a sly store, gets a present each day, and fills pinatas.
struct SmallGame {
    static constexpr int CoinsOfAPurchase = 1000, CoinsOfALevel = 10, CoinsOfAPatch = 100, FirstLevel = 50;

    SmallGame(World& world, Device& device);
    static Dodi::ShopItem Sack() { return {"sack", {Dodi::RewardInfo::HardCurrency(CoinsOfAPurchase)}, "Bank"}; }
    template <class Record>
    Record& Save() {
        return game.storage.GetOrCreateItem<Record>();
    }

    void Win();

    SlyStore store;
    Dodi::MainManager game;
    Dodi::PurchaseManager& purchases = game.shop.purchases;
    std::function<void()> saved = [] {}; // before anybody else hears of it
    Base::Connections presents;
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
    bool IsOver() const { return device.isOff || game->game.storage.IsLocked(); }
    /// Without a name he signs out. It takes its time, and may fail.
    void SignIn(const std::string& account);
    std::string Account() const;
    void Touch();
    /// He takes all that is there for him.
    void ComeHome();
    void Pass(double seconds, double frame = 0.1);

    World& world;
    Device& device;
    Engine::Application& app;
    std::optional<SmallGame> game;
};
