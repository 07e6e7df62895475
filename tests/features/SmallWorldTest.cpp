#include "tests/features/SmallWorld.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/files/Preferences.h"
#include "engine/time/Clock.h"
#include "features/pinata/Pinata.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/utilities/HashUtilities.h"

#include <array>
#include <cstdlib>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

constexpr int DaysOfLives = 20;

/// What somebody does who is followed by bad luck.
struct SmallWorld : testing::Test {
    struct Belongings {
        int level = 0, coins = 0;
        std::size_t purchases = 0, patches = 0;
        PresentsStorage presents;
        friend bool operator==(const Belongings& a, const Belongings& b) {
            return std::tie(a.level, a.coins, a.purchases, a.patches, a.presents.Days, a.presents.Pinatas) ==
                   std::tie(b.level, b.coins, b.purchases, b.patches, b.presents.Days, b.presents.Pinatas);
        }
    };

    Machine machine;
    std::optional<World> world;
    std::deque<Device> devices;
    /// Where no server says what time it is, a clock that is ahead can't be told from one that is right.
    bool isTimeKnown = true;
    bool tells = std::getenv("TRACE");

    void Tell(const std::string& what) const {
        if (tells) std::printf("%s  %s\n", world->now.ToText().c_str(), what.c_str());
    }
    static Belongings Of(SmallGame& small) {
        return {small.game.progress.GetMainBranchLevelNumber(), small.game.currencies.GetHardCurrency(),
                PurchasesSavedData::AllPurchases().size(), small.Save<MetaSystemStorage>().Patches.size(),
                small.Save<PresentsStorage>()};
    }

    void Act(Session& session) {
        SmallGame& game = *session.game;
        session.Touch();
        switch (world->random.Whole(0, 11)) {
        case 0:
        case 1:
        case 2: return Tell("wins"), game.Win();
        case 3:
            Tell("buys");
            game.purchases.PurchaseAction(SmallGame::Sack(), [](auto...) {});
            return;
        case 4: return Tell("pays late"), game.store.PayDeferred();
        case 5: return Tell("waits for the store no longer"), game.purchases.StopWaiting();
        case 6: {
            const bool isThere = session.app.web.IsOnline();
            Tell(isThere ? "loses the network" : "has a network");
            return session.app.web.SetReachability(isThere ? Engine::Reachability::None : Engine::Reachability::Local);
        }
        case 7: return Tell("looks elsewhere"), session.app.Pause(), session.Pass(1), session.app.Resume();
        case 8: world->mood = static_cast<World::Mood>(world->random.Whole(0, 4)); return;
        case 9: return Tell("comes home"), session.ComeHome();
        default: Tell("does nothing"), session.Pass(world->random.Whole(1, 90), 0.5);
        }
    }
    void Play(Device& device) {
        world->Pass(world->random.Real(0, 1) * 24 * 3600);
        if (world->Chance(20)) Tell("support gives him something"), world->GivePresent();
        constexpr std::array hours = {-24 * 365 * 20, -240, -48, -12, -1, 1, 12, 48, 720};
        const bool isWrong = world->Chance(30);
        device.error = TimeSpan::FromHours(isWrong ? world->random.Pick(hours) : 0);
        if (!world->hasTimeServer) isTimeKnown &= device.error <= TimeSpan();
        Tell(Base::Format("{0}, whose clock is wrong by {1} hours", device.folder.filename().string(),
                          device.error.TotalHours()));
        Session session(*world, device, world->Chance(70));
        for (int steps = world->random.Whole(1, 12); steps > 0; --steps) {
            Act(session);
            session.Pass(world->random.Real(0, 2));
        }
        if (world->Chance(30)) Tell("is killed"), session.Kill();
        device.error = {};
    }

    // --- two people who share both devices

    void Visit(Device& device) {
        world->Pass(world->random.Real(0, 1) * (world->Chance(50) ? 60 : 24 * 3600));
        Session session(*world, device, world->Chance(80));
        Tell(device.Name() + " of " + session.Account());
        if (world->Chance(20)) session.KillAtSave(world->random.Whole(1, 10));
        for (int steps = world->random.Whole(1, 8); steps > 0 && !session.IsOver(); --steps) {
            if (world->Chance(70)) {
                Act(session);
            } else {
                const std::string who = !session.Account().empty() ? "" : world->Chance(50) ? "ann" : "bob";
                Tell(who.empty() ? "signs out" : who + " signs in");
                session.SignIn(who);
            }
            session.Pass(world->random.Real(0, 3));
        }
        if (session.IsOver()) Tell("it is over");
        if (world->Chance(30)) Tell("is killed"), session.Kill();
    }
    struct Account {
        ShopStorage purchases;
        int coins, paidFor, presents;
    };
    /// With a good network, and time.
    Account Be(Device& device, const std::string& who) {
        for (int attempt = 0; attempt < 10; ++attempt) {
            Session session(*world, device, true);
            session.Touch();
            session.game->Win();
            session.Pass(20, 0.2);
            if (session.IsOver()) continue;
            if (session.Account() == who)
                return {session.game->Save<ShopStorage>(), session.game->game.currencies.GetHardCurrency(),
                        static_cast<int>(PurchasesSavedData::AllPurchases().size()),
                        session.game->Save<PresentsStorage>().Coins};
            session.SignIn(session.Account().empty() ? who : "");
            session.Pass(60, 0.5);
        }
        ADD_FAILURE() << device.Name() << " does not get into the account '" << who << "'";
        return {};
    }
    void Share(std::uint64_t seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        devices.clear();
        world.emplace(machine, seed);
        world->hasCopies = world->Chance(50);
        for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name);
        for (int time = 0; time < 8; ++time) Visit(devices[world->random.Whole(0, 2)]);

        Tell("all is well again");
        world->mood = World::Mood::Well;
        world->hasCopies = false;
        std::map<std::string, Account> saves; // by account or device
        std::vector<std::string> accounts;
        for (const std::string who : {"ann", "bob"}) {
            accounts.push_back(Modules::General::HashUtilities::Sha256Hash(who));
            for (const int i : {0, 1, 0, 1}) // what one has got further with takes the place of what the other has
                saves[accounts.back()] = Be(devices[i], who);
        }
        for (Device& device : devices) saves[device.Name()] = Be(device, "");
        for (auto& [whose, save] : saves)
            EXPECT_EQ(save.coins, 500 + save.presents + SmallGame::CoinsOfAPurchase * save.paidFor) << whose;
        for (const auto& [purchase, device, account] : world->paid) {
            SCOPED_TRACE(purchase.TransactionId + " of " + account);
            const auto isIn = [&](const std::string& whose) {
                return saves[whose].purchases.IsDelivered(KeyOf(purchase));
            };
            // Without an account it goes along into the first one.
            EXPECT_TRUE(account.empty() ? std::ranges::any_of(accounts, isIn) : isIn(account));
        }
    }
    /// With a good network, and time.
    Belongings Rest(Device& device, bool playsOn) {
        world->mood = World::Mood::Well;
        for (;;) {
            Session session(*world, device, true);
            if (playsOn) session.Touch(), session.game->Win(), session.ComeHome();
            session.Pass(20, 0.2);
            session.game->purchases.FinishPendingPurchases();
            session.Pass(20, 0.2);
            if (!session.game->game.technicalWindows.Find(TechnicalWindow::RebootRequest)) return Of(*session.game);
        }
    }

    void Live(std::uint64_t seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        devices.clear();
        machine.app.preferences.DeleteAll();
        world.emplace(machine, seed);
        isTimeKnown = true;
        for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name, "ann");
        const DateTime end = world->now + TimeSpan::FromDays(DaysOfLives);
        if (world->hasTimeServer) Tell("there is a time server");
        {
            Session session(*world, devices[0], true);
            session.Touch();
            session.game->Win();
            session.game->game.lives.StartOrExtendInfinityLivesMode(end - world->now, ExpenseType::Paid, "bank");
            session.Pass(20, 0.2);
        }
        Rest(devices[1], true);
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
            const auto& pinata = session.game->Save<PinataStorage>();
            const EventWindow window = PinataConfig::Instance()->CurrentWindow(world->now);
            if (isTimeKnown && window.CanBeStarted(world->now)) EXPECT_EQ(pinata.StartTime, window.Start) << "it is on";
            const TimeSpan left = end - world->now;
            if (left > TimeSpan::FromHours(1))
                EXPECT_GT(session.game->game.lives.InfinityLivesModeTimeLeft(), TimeSpan());
        }
        EXPECT_EQ(last[0], last[1]);
        EXPECT_EQ(last[0].purchases, static_cast<std::size_t>(world->Paid()));
        if (world->keepsPatches) EXPECT_EQ(last[0].patches, static_cast<std::size_t>(world->patches));
        const Belongings& all = last[0];
        Tell(Base::Format("{0} purchases, {1} patches of {2}, {3} daily presents, {4} pinatas, {5} levels",
                          all.purchases, all.patches, world->patches, all.presents.Days, all.presents.Pinatas.size(),
                          all.level));
        EXPECT_EQ(all.coins, 500 + all.presents.Coins + SmallGame::CoinsOfAPurchase * world->Paid() +
                                 SmallGame::CoinsOfAPatch * static_cast<int>(all.patches));
        for (auto& [pinata, times] : all.presents.Pinatas) EXPECT_EQ(times, 1) << pinata;
        if (!isTimeKnown) return;
        EXPECT_FALSE(all.presents.EndedEarly);
        world->Pass(24 * 3600);
        EXPECT_EQ(Rest(devices[0], true).presents.Days, all.presents.Days + 1) << "each day brings a present";
    }
};

/// GAMES lets more of them be played, from SEED on, and TRACE tells what happens there.
void Try(int games, const std::function<void(std::uint64_t seed)>& live) {
    const auto setting = [](const char* name, int otherwise) {
        const char* const text = std::getenv(name);
        return text ? std::atoi(text) : otherwise;
    };
    const int first = setting("SEED", 1), end = first + setting("GAMES", games);
    for (int seed = first; seed < end && !testing::Test::HasFailure(); ++seed) live(static_cast<std::uint64_t>(seed));
}

TEST_F(SmallWorld, LosesNothing) {
    if (!std::getenv("SEED")) // endless lives, and a clock that is a month ahead: twice, or while he wins some minutes
        for (const int seed : {5026, 5127}) Live(static_cast<std::uint64_t>(seed));
    Try(20, [this](auto seed) { Live(seed); });
}

TEST_F(SmallWorld, HasEachPaymentWhereItsPayerCanReachIt) {
    Try(30, [this](auto seed) { Share(seed); });
}

} // namespace
