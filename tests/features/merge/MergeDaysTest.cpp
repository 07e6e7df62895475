/*
 * Measures the pace of a merge event day by day, on the rules alone and without the scenes of the
 * game. `PlayEvent` runs `PlayDay`, which runs `Visit`; a visit lets the simulated player act,
 * moves the shared clock `now` and collects what was earned. The board reaches the fixture through
 * `IMergeHost`, so what it spends and earns lands in `save` and `event`, while rewarded items go
 * back onto its stack. Each day is summed up in a `Day`, and the two tests hold these sums against
 * limits.
 */
#include "base/Find.h"
#include "base/Text.h"
#include "engine/content/Content.h"
#include "features/merge/MergeEvent.h"
#include "features/merge/MergePackages.h"
#include "tests/app/shop/ShopFixture.h"
#include "tests/merge/rules/BoardPlayer.h"

#include <iomanip>
#include <map>
#include <ranges>
#include <set>
#include <sstream>

using namespace Dodi;
using namespace MergeGame;
using Base::TimeSpan;

namespace {

// Describes one kind of player as a test parameter. The suites below fill it by position, so the
// order of the fields matters.
struct Player {
    const char* name;
    bool isCareful;
    int wonLevels = 0; // before each visit; each brings energy
    bool comesOnceADay = false;
};

/// Simulates a whole merge event, for a player who visits the board for ten minutes at a time and never pays.
/// Players without levels are the last to finish the event; those with many levels are the first who run out of orders.
/// The environment variable TABLE prints what happens on each day.
struct MergeDays : testing::TestWithParam<std::tuple<Player, const char*>>, IMergeHost {
    using CurrencyType = MergeGame::CurrencyType;
    static constexpr int Days = 21;
    struct Day {
        int orders = 0, energy = 0, coins = 0, chests = 0; // completed; spent; won; reached
        int pass = 0, boxes = 0, people = 0; // in the evening: level of the pass, closed boxes, people with orders
        int rivals = 0;                      // in the evening: open orders that want the same large item
        double idle = 0;                     // seconds without any order
        std::vector<std::string> news;       // items that the player has never had before
        std::vector<std::string> asking;     // people with orders, and how many orders of each are done
    };

    TestApplication app{"build/content"};
    GameWithShop game;
    const Player player = std::get<0>(GetParam());
    Base::DateTime now;
    std::shared_ptr<MainConfig> main;
    std::shared_ptr<MergeFeatureConfig> config;
    // These are filled in the constructor's body because they need the loaded config. The event
    // changes `save` itself and the board calls back into this object. Members are destroyed in
    // reverse order, so the board goes first, then the event, then the save.
    std::optional<MergeEventSave> save;
    std::optional<EventInstance> event;
    std::optional<HiddenBoard> board;
    int coins = 0, spent = 0;
    std::set<std::string> knownItems;
    std::ostringstream table; // what happened on each day

    MergeDays() {
        RegisterRules(app.content);
        app.content.configs.Add<MergeFeatureConfig>();
        config = app.content.Load<MergeFeatureConfig>("features/merge/MergeFeatureConfig");
        const std::string id = std::get<1>(GetParam());
        const EventConfig& eventConfig = *Base::FindBy(config->Data.EventsConfigs, id, &EventConfig::Id);
        // The first visit comes eight hours after the start of the event. With the pauses in
        // `PlayDay`, the visits of a day lie about 8, 13 and 20 hours after that start.
        now = eventConfig.StartDate + TimeSpan::FromHours(8);
        main = MainConfigOf(eventConfig.MergeMainConfig);
        save.emplace(eventConfig, ReadStartBoard(eventConfig.Board), now);
        event.emplace(eventConfig, *save, game.consumables);
        board.emplace(*main, *this, eventConfig.Board);
        board->player.isCareful = player.isCareful;
    }

    // The board gets the simulated clock here, so its time and that of the event can't drift
    // apart.
    Base::DateTime RealTime() const override { return now; }
    int Amount(CurrencyType currency) const override {
        return currency == CurrencyType::Energy ? save->energy : currency == CurrencyType::Coins ? coins : 0;
    }
    // Only cameras, which become quest points, and energy are booked. Coins that the board adds
    // are dropped: `coins` grows in `Pay` alone, so `Day::coins` counts rewards only.
    void Add(CurrencyType currency, int value, const std::string&, bool) override {
        if (currency == CurrencyType::Cameras) event->AddQuestPoints(value);
        if (currency == CurrencyType::Energy) save->energy += value;
    }
    void Spend(CurrencyType currency, int value, const std::string&, bool) override {
        if (currency != CurrencyType::Energy) return;
        // Energy for the time that has passed must be settled before the spending. With a limit of
        // 10, a step of 600 seconds and 1900 seconds since the last check, spending 5 of 10 first
        // would let the timer give 3 of them back.
        event->CheckEnergyTimer(now);
        save->energy -= value;
        spent += value;
    }
    int CurrentProgressLevel() const override { return event->Pass->Stage(); }
    bool CheckCondition(const std::string&) const override { return false; }

    // Books coins, energy and merge items; rewards of other kinds have no effect on the
    // simulation. Items are pushed one by one, with the number from `AdditionalInfo`, which `atoi`
    // reads as 0 if it isn't a number.
    void Pay(const std::vector<RewardInfo>& rewards) {
        for (const RewardInfo& reward : rewards) {
            if (reward.Subtype == "Hard") coins += reward.Amount;
            if (reward.Subtype == "MergeEnergy") save->energy += reward.Amount;
            if (const auto item = Base::ValueOf<ObjectType>(reward.Subtype); item && reward.Type == "MergeObject")
                for (int i = 0; i < reward.Amount; ++i)
                    board->stack.Push({*item, std::atoi(reward.AdditionalInfo.c_str())});
        }
    }
    void TakeAll() {
        for (int stage = 0; stage < event->ReachedStages(); ++stage)
            if (!event->IsClaimed(stage)) Pay(*event->ClaimRewardsStage(stage));
        Pay(event->ClaimAll());
        // `paidLevels` refers to the field of the save, so the loop itself records what is paid,
        // and the next call goes on from there. If the field is 1 and the reached level is 3, the
        // rewards 0 and 1 are paid and the field ends at 3.
        for (int& paidLevels = save->LastReceivedLevelUpReward; paidLevels < event->ReachedLevel(); ++paidLevels)
            Pay(event->Config.LevelUp.FindReward(paidLevels - 1));
    }
    void NoteNewItems(Day& day) {
        for (auto& item : board->board.ObjectsList()) {
            // An item below a blocker counts only if that blocker is a web; under others it is
            // news once it has been uncovered. `knownItems` lives as long as the event, so an icon
            // is news on one day only, and the items visible on the start board are news of the
            // first day.
            const bool isSeen = !item->Cell->ChildBlocker || item->Cell->ChildBlocker->IsWeb();
            if (isSeen && knownItems.insert(item->Skin().icon).second) day.news.push_back(item->Skin().icon);
        }
    }
    void Visit(Day& day) {
        event->CheckEnergyTimer(now);
        // The energy of levels is added after the timer was checked. Added first, it could lift
        // the energy above the limit, and the hours since the last visit would bring nothing.
        save->energy += player.wonLevels * event->Config.DefaultEnergyForMatch3;
        for (double secondsLeft = 600; secondsLeft > 0;) {
            const double seconds = board->player.Act().value_or(10); // without any possible act, waits for energy
            // The last act may overrun the ten minutes, and the clock keeps the excess. The loop
            // relies on each act taking some time.
            secondsLeft -= seconds;
            now += TimeSpan::FromSeconds(seconds);
            event->CheckEnergyTimer(now);
            board->EndFrame();
            TakeAll();
            NoteNewItems(day);
            if (board->quests.ActiveQuests().empty()) day.idle += seconds;
        }
    }
    // Returns how many targets of open orders name the same item, for the most wanted item of
    // stage 4 or higher. Two orders for one such item and a third for another give 2.
    int CountRivals() const {
        constexpr int FirstLargeStage = 4;
        std::map<std::pair<ObjectType, int>, int> orderCounts;
        for (auto& quest : board->quests.ActiveQuests())
            for (const QuestTarget& target : quest.Stage.StageList)
                if (target.Stage >= FirstLargeStage) ++orderCounts[{target.Type, target.Stage}];
        // The maximum of an empty range is undefined, so a board without such orders needs its own
        // answer.
        return orderCounts.empty() ? 0 : std::ranges::max(orderCounts | std::views::values);
    }
    Day PlayDay() {
        Day day;
        // These totals run through the whole event, so the day's share is the difference at the
        // end. `spent` is simply reset instead.
        const int before = coins, orders = board->quests.PassedQuestsCount(), chests = event->ReachedStages();
        spent = 0;
        // hours after the visits in the morning, at noon and in the evening
        for (const double pause : player.comesOnceADay ? std::vector<double>{24} : std::vector<double>{5, 7, 12}) {
            Visit(day);
            // The pauses add up to 24 hours and the visits come on top. Three visits add at least
            // half an hour a day, so the visits drift: the 21st day begins at least ten hours
            // later than the first did.
            now += TimeSpan::FromHours(pause);
        }
        day.orders = board->quests.PassedQuestsCount() - orders;
        day.energy = spent;
        // The state of the board is read after the last pause, which moves only the clock, so it
        // is still that of the last visit.
        day.pass = event->Pass->ActualLevel();
        day.boxes = static_cast<int>(board->board.Blockers().size());
        day.people = static_cast<int>(std::ranges::count_if(board->quests.ActiveQuests(), BoardPlayer::IsCommon));
        day.coins = coins - before;
        day.chests = event->ReachedStages() - chests;
        day.rivals = CountRivals();
        for (auto& quest : board->quests.ActiveQuests())
            if (BoardPlayer::IsCommon(quest))
                day.asking.push_back(Base::Format("{0} {1}", quest.ChainID(), quest.Number));
        return day;
    }
    std::vector<Day> PlayEvent() {
        table << "day orders energy   pass  boxes people rivals  coins chests  what is new\n";
        std::vector<Day> days;
        for (int i = 1; i <= Days; ++i) {
            // The reference is used only until the next `emplace_back`, which may move the days.
            const Day& day = days.emplace_back(PlayDay());
            table << std::setw(3) << i;
            for (const int number :
                 {day.orders, day.energy, day.pass, day.boxes, day.people, day.rivals, day.coins, day.chests})
                table << std::setw(7) << number;
            table << "  " << Base::Join(day.news, ", ") << "  (" << Base::Join(day.asking, ", ") << ")\n";
        }
        // The table is built even when it isn't printed, because the tests attach it to their
        // failures.
        if (std::getenv("TABLE")) std::puts(table.str().c_str());
        return days;
    }
};

TEST_P(MergeDays, EveryDayHasOrdersAndNewItems) {
    constexpr int HalfAnHourOfLevels = 600, FirstDayToComplete = 14;
    const std::vector<Day> days = PlayEvent();
    SCOPED_TRACE(table.str());
    int daysWithoutNews = 0, daysWithoutChests = 0;
    for (const Day& day : days) {
        // This counts days in a row and starts again with each new item: after news on day 1 and
        // none on days 2 to 6 it reaches 5 and fails. `daysWithoutChests` below never starts
        // again, it is a sum over the whole event.
        daysWithoutNews = day.news.empty() ? daysWithoutNews + 1 : 0;
        EXPECT_LT(daysWithoutNews, 5) << "five days without a new item are too many";
        daysWithoutChests += day.chests == 0;
        EXPECT_EQ(day.idle, 0) << "there must always be an order";
        EXPECT_GT(day.people, 0) << "there must be common orders, not only those of passers-by";
        // The reward for the complete album may fall on any day, so it is added to the limit of
        // each day.
        EXPECT_LE(day.coins, HalfAnHourOfLevels + event->Config.CardsCollectionsCompleteReward.Amount);
    }
    EXPECT_LE(daysWithoutChests, 2) << "quest points must also bring chests when the album is complete";
    // Days are counted from 0 here, so index 12 is the 13th day.
    const Day& dayBefore = days[FirstDayToComplete - 2];
    EXPECT_LT(dayBefore.pass, event->Pass->LevelCount()) << "the pass must not be complete before the 14th day";
    EXPECT_GT(dayBefore.boxes, 0) << "some boxes must still be closed before the 14th day";
    EXPECT_TRUE(event->Pass->AllLevelsCompleted() && days.back().boxes == 0)
        << "daily visits must be enough to complete the event";
}

const auto nameOfParameters = [](const testing::TestParamInfo<MergeDays::ParamType>& info) {
    // The name becomes part of the test's name, where gtest accepts only letters, digits and
    // underscores, for example "WhoKeepsThingsForPeopleAtGarden1".
    return std::string(std::get<0>(info.param).name) + "At" + std::get<1>(info.param);
};
const auto eventOfEachTheme = testing::Values("Garden1", "Lanterns13");

// Three players and two events make six runs. Four levels before each of three visits are twelve
// levels a day.
INSTANTIATE_TEST_SUITE_P(Of, MergeDays,
                         testing::Combine(testing::Values(Player{"WhoKeepsThingsForPeople", true},
                                                          Player{"WhoKeepsThingsAndPlaysLevels", true, 4},
                                                          Player{"WhoHandsInWhateverIsReadyAndPlaysLevels", false, 4}),
                                          eventOfEachTheme),
                         nameOfParameters);

/// Players who spend some 150 energy a day. They don't complete the event.
using MergeDaysWithOneVisit = MergeDays;

// The alias gives gtest a suite with its own parameters, so these players run this test and not
// the one above.
TEST_P(MergeDaysWithOneVisit, BringNewThings) {
    constexpr int FirstDays = 10, MostLevels = 7;
    const std::vector<Day> days = PlayEvent();
    SCOPED_TRACE(table.str());
    int pass = 0, daysWithoutNews = 0, daysWithRivals = 0;
    for (int i = 0; i < Days; ++i) {
        const Day& day = days[std::size_t(i)];
        // A new level of the pass also counts as news here. The comparison needs the level of the
        // day before, so `pass` may be updated only after it.
        daysWithoutNews = day.news.empty() && day.pass == pass ? daysWithoutNews + 1 : 0;
        pass = day.pass;
        if (i < FirstDays) EXPECT_LT(daysWithoutNews, 3) << "no new item and no new level of the pass for three days";
        // Counts the days that end with three or more targets for the same large item.
        daysWithRivals += day.rivals > 2;
        EXPECT_EQ(day.idle, 0) << "there must always be an order";
    }
    EXPECT_GE(pass, MostLevels);
    EXPECT_LE(daysWithRivals, 5) << "three open orders must rarely want the same item";
}

INSTANTIATE_TEST_SUITE_P(Of, MergeDaysWithOneVisit,
                         testing::Combine(testing::Values(Player{"WhoKeepsThingsForPeople", true, 1, true},
                                                          Player{"WhoHandsInWhateverIsReady", false, 1, true}),
                                          eventOfEachTheme),
                         nameOfParameters);

} // namespace
