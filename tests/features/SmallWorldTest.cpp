/*
 * Simulates players with random faults and checks that their progress adds up in the end. For each
 * seed, SimulatePlayer starts a new world, gives the telephone endless lives, lets the tablet join
 * and plays six visits with random devices, clocks and crashes. Then both devices play with a good
 * network until they settle. What they own is compared between them and with what the world has
 * counted. Checks that need the right time are left out if the game had no way to learn it.
 */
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

constexpr int DaysOfEndlessLives = 20;

/// Player with two devices, wrong clocks, a bad network and servers with faults. They must lose nothing.
struct SmallWorld : testing::Test {
    struct Belongings {
        int level = 0, coins = 0;
        std::size_t purchases = 0, gifts = 0; // gifts of support
        PresentsStorage presents;
        // Leaves out presents.Coins and presents.EndedEarly, so devices that differ only there
        // count as equal.
        friend bool operator==(const Belongings& a, const Belongings& b) {
            return std::tie(a.level, a.coins, a.purchases, a.gifts, a.presents.Days, a.presents.Pinatas) ==
                   std::tie(b.level, b.coins, b.purchases, b.gifts, b.presents.Days, b.presents.Pinatas);
        }
    };

    WholeMachine machine;
    std::optional<World> world;
    std::deque<Device> devices;
    /// False: without a time server, the game can't know that the clock was wrong.
    bool isTimeKnown = true;

    void Trace(const std::string& what) const { world->Trace(what); }
    static Belongings BelongingsOf(PlayedGame& game) {
        return {game.progress.GetMainBranchLevelNumber(), game.currencies.GetHardCurrency(),
                PurchasesSavedData::AllPurchases().size(), game.Save<MetaSystemStorage>().Patches.size(),
                game.Save<PresentsStorage>()};
    }

    void PlaySession(Device& device) {
        world->Pass(world->random.Float(0, 1) * 24 * 3600);
        if (world->Chance(20)) {
            Trace("support gives the player something");
            world->GiveGift();
        }
        // The errors reach from twenty years back to 720 hours, which is 30 days, ahead.
        constexpr std::array hours = {-24 * 365 * 20, -240, -48, -12, -1, 1, 12, 48, 720};
        const bool isWrong = world->Chance(30);
        device.clockError = TimeSpan::FromHours(isWrong ? world->random.Pick(hours) : 0);
        // Without a time server, one wrong clock makes the flag false for the rest of this player.
        // Later visits with a right clock don't set it again.
        if (!world->hasTimeServer) isTimeKnown &= device.clockError == TimeSpan();
        Trace(Base::Format("{0}, whose clock is wrong by {1} hours", device.folder.filename().string(),
                           device.clockError.TotalHours()));
        Session session(*world, device, world->Chance(70));
        for (int steps = world->random.Integer(1, 12); steps > 0; --steps) {
            session.Act();
            session.Pass(world->random.Float(0, 2));
        }
        if (world->Chance(30)) {
            Trace("is killed");
            session.Kill();
        }
        device.clockError = {};
    }

    /// Plays with a good network until the game needs no restart. Returns what the player has then. If `winsLevels` is
    /// true, the player wins a level after each start.
    Belongings PlayUntilSettled(Device& device, bool winsLevels) {
        world->mood = World::Mood::Well;
        // Each turn is a new start of the game, as the session ends with the turn. The request for
        // a restart is looked for while the session still lives.
        for (;;) {
            Session session(*world, device, true);
            if (winsLevels) {
                session.Touch();
                session.game->Win();
                session.game->ComeHome(session);
            }
            session.Pass(20, 0.2);
            // The wait before lets the start do its work, the wait after lets the purchases finish
            // before the belongings are read.
            session.game->purchases.FinishPendingPurchases();
            session.Pass(20, 0.2);
            if (!SmallGame::Of(session).game->technicalWindows.Find(TechnicalWindow::RebootRequest))
                return BelongingsOf(*session.game);
        }
    }

    void SimulatePlayer(std::uint64_t seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed));
        devices.clear();
        // The machine is shared by all seeds, so the preferences of the former player must not
        // reach the next one.
        machine.app.preferences.DeleteAll();
        world.emplace(machine, seed);
        isTimeKnown = true;
        for (const char* name : {"telephone", "tablet"}) devices.emplace_back(name, "ann");
        const DateTime end = world->now + TimeSpan::FromDays(DaysOfEndlessLives);
        if (world->hasTimeServer) Trace("there is a time server");
        {
            // This block ends the session before the tablet plays. The lives are given as the time
            // left until `end`: if a minute has passed since `end` was computed, they last 20 days
            // less a minute.
            Session session(*world, devices[0], true);
            session.Touch();
            session.game->Win();
            SmallGame::Of(session).game->lives.StartOrExtendInfinityLivesMode(end - world->now, ExpenseType::Paid,
                                                                              "bank");
            session.Pass(20, 0.2);
        }
        PlayUntilSettled(devices[1], true);
        // Integer must exclude its upper bound here, as there are only the devices 0 and 1. The
        // waits before the six visits take at most six days in all, well within the 20 days of
        // lives.
        for (int visit = 0; visit < 6; ++visit) PlaySession(devices[world->random.Integer(0, 2)]);

        Trace("all is well again");
        std::vector<Belongings> results;
        // In round 0 each device wins a level, so the telephone's result is outdated once the
        // tablet has won. The next two rounds win nothing and only exchange progress. Just the
        // results of the last round are compared.
        for (int round = 0; round < 3; ++round) {
            results.clear();
            for (Device& device : devices) results.push_back(PlayUntilSettled(device, round == 0));
        }
        for (Device& device : devices) {
            Session session(*world, device, true);
            session.Pass(60, 0.5);
            // Counting begins here, so that the requests of the start don't matter.
            world->requestCount = 0;
            session.Pass(600, 1);
            EXPECT_LE(world->requestCount, 5) << "an idle game must send few requests";
            const auto& pinata = session.game->Save<PinataStorage>();
            const EventWindow window = PinataConfig::Instance()->CurrentWindow(world->now);
            if (isTimeKnown && window.CanBeStarted(world->now))
                EXPECT_EQ(pinata.StartTime, window.Start) << "the running event must have begun for the player";
            const TimeSpan remaining = end - world->now;
            if (remaining > TimeSpan::FromHours(1))
                EXPECT_GT(SmallGame::Of(session).game->lives.InfinityLivesModeTimeLeft(), TimeSpan())
                    << "the endless lives must last as long as they were given for";
        }
        EXPECT_EQ(results[0], results[1]) << "both devices must have the same progress";
        EXPECT_EQ(results[0].purchases, static_cast<std::size_t>(world->PaymentCount()))
            << "each payment must bring one purchase";
        // In other worlds gifts may get lost. The sum of coins below therefore uses the gifts that
        // the player has, not those that were given.
        if (world->keepsGifts)
            EXPECT_EQ(results[0].gifts, static_cast<std::size_t>(world->giftCount)) << "no gift of support may be lost";
        const Belongings& result = results[0];
        Trace(Base::Format("{0} purchases, {1} gifts of {2}, {3} daily presents, {4} pinatas, {5} levels",
                           result.purchases, result.gifts, world->giftCount, result.presents.Days,
                           result.presents.Pinatas.size(), result.level));
        // A new player has 500 coins
        EXPECT_EQ(result.coins, 500 + result.presents.Coins + PlayedGame::CoinsOfAPurchase * world->PaymentCount() +
                                    PlayedGame::CoinsOfAGift * static_cast<int>(result.gifts));
        // The checks from here on depend on days and event windows, which a game with an unnoticed
        // wrong clock can't get right.
        if (!isTimeKnown) return;
        for (auto& [pinata, times] : result.presents.Pinatas) EXPECT_EQ(times, 1) << "paid more than once: " << pinata;
        EXPECT_FALSE(result.presents.EndedEarly) << "no event may end before its time";
        world->Pass(24 * 3600);
        // Exactly one more: two presents on the next day fail as well as none.
        EXPECT_EQ(PlayUntilSettled(devices[0], true).presents.Days, result.presents.Days + 1)
            << "the next day must bring a present";
    }
};

TEST_F(SmallWorld, PlayerLosesNothing) {
    // Seeds of former faults with endless lives: the clock was a month ahead, twice or while the player won some
    // minutes
    if (!std::getenv("SEED"))
        for (const int seed : {5026, 5127}) SimulatePlayer(static_cast<std::uint64_t>(seed));
    ForEachSeed(20, [this](auto seed) { SimulatePlayer(seed); });
}

TEST_F(SmallWorld, PurchasesStayWithinReachOfTheirPayer) {
    ForEachSeed(3, [this](auto seed) { ShareDevices(machine, seed); });
}

} // namespace
