/*
 * Checks what the records of merge events must keep when events change, the clock is wrong or the
 * save is old, and how events, energy and stages are counted. The tests of `MergeEventSave` work
 * on plain records, with days counted from a fixed date. Those of `MergeEvents` either read the
 * real config or put an `EventInstance` on a record; the instance changes that record directly, so
 * the results are read from there.
 */
#include "base/Find.h"
#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "features/merge/MergeEvent.h"
#include "tests/app/shop/ShopFixture.h"

#include <gtest/gtest.h>

#include <set>
#include <utility>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

const DateTime Today(2026, 12, 1);
// Negative numbers are allowed and give days before Today.
DateTime Day(int day) { return Today + TimeSpan::FromDays(day); }

/// Returns the config of an event of three weeks, which begins `start` days after Today.
EventConfig Garden(const char* id = "Garden", int start = 0) {
    EventConfig config;
    config.Id = id;
    config.StartDate = Day(start);
    config.EndDate = Day(start + 21);
    config.StartEnergy = 100;
    return config;
}

TEST(MergeEventSave, TakesOverUnusedRewardsOfTheLastEvent) {
    MergeEventSave last(Garden(), {}, Day(2));
    last.energy = 7;
    last.PendingData.emplace().Id = "paid";
    last.NonClaimedApologyRewards = {{"MergeCurrency", "MergeEnergy", 20}};
    last.Game.State.Tutorials.emplace().Save = {"Energy", 2, {{"Merge", true}}};

    // The player begins this event on day 30, although it runs from day 21 to day 42. Its end must
    // come from the config, not from the first visit.
    MergeEventSave next(Garden("Next", 21), {}, Day(30));
    next.TakeOver(last);
    // The new event begins with its own start energy; the 7 left from the last one are not carried
    // over.
    EXPECT_EQ(next.energy, 100);
    EXPECT_EQ(next.EndDate, Day(42)) << "the end must not depend on when the player has begun";
    ASSERT_TRUE(next.PendingData);
    EXPECT_EQ(next.PendingData->Id, "paid");
    EXPECT_EQ(next.NonClaimedApologyRewards.size(), 1u);
    EXPECT_FALSE(next.Game.State.Tutorials) << "tutorials must begin again in each event";
    EXPECT_TRUE(!last.PendingData && last.NonClaimedApologyRewards.empty()) << "rewards must be taken over only once";
}

TEST(MergeEventSave, EndsAtItsTimeWhateverTheClockHasShown) {
    MergeEventSave event(Garden(), {}, Day(0));
    event.IsActive = false; // as if the clock had been ahead, and the event was paid
    // The date decides whether an event is over, not `IsActive`. The end itself no longer belongs
    // to the event: day 20 is still inside, day 21 is not.
    EXPECT_FALSE(event.IsOver(Day(20)));
    event.Reopen(Garden(), Day(20));
    EXPECT_TRUE(event.IsActive);
    EXPECT_TRUE(event.IsOver(Day(21)));

    MergeFeatureSave save;
    save.Events.emplace_back(Garden("Next", 21), MergeGame::MergeSaveData(), Day(25)).BattlePass.IsPremiumActive = true;
    save.Events.front().EndDate = Day(1); // as if this event had ended when the clock was set right
    // Another record follows, so the one under test is no longer the last in the list and is a
    // candidate for removal.
    save.Events.emplace_back().ConfigId = "Another";
    // By its wrong end the record is 39 days old, but it holds a bought pass and must stay.
    save.RemoveCompletedSaves(Day(40), 30);
    MergeEventSave& ahead = save.Events.front();
    // The stored end of day 1 must not count here: the event really runs from day 21 to day 42.
    // `Reopen` then repairs the stored date from the config.
    EXPECT_FALSE(ahead.IsOver(Day(22)));
    ahead.Reopen(Garden("Next", 21), Day(22));
    EXPECT_EQ(ahead.EndDate, Day(42));
    EXPECT_TRUE(ahead.BattlePass.IsPremiumActive) << "the bought pass must still be there";
}

/// The game is started twice while the clock is two months ahead.
TEST(MergeEventSave, BoughtPassOutlivesAWrongClock) {
    MergeFeatureSave save;
    // Makes two events with bought passes: "Last" from day -21 to day 0, and "Garden" from day 0
    // to day 21.
    for (const int start : {-21, 0})
        save.Events.emplace_back(Garden(start ? "Last" : "Garden", start), MergeGame::MergeSaveData(), Day(start))
            .BattlePass.IsPremiumActive = true;
    save.Events.emplace_back(Garden("Ahead", 63), MergeGame::MergeSaveData(), Day(70));
    save.RemoveCompletedSaves(Day(70), 30);
    // Of the two ended events with a bought pass only the later one stays, next to the event that
    // the wrong clock has started.
    ASSERT_EQ(save.Events.size(), 2u) << "passes of earlier events must not fill the save";
    EXPECT_EQ(save.Events.front().ConfigId, "Garden");
}

TEST(MergeEventSave, OldRecordsStayUntilTheirPurchasesHaveReachedABoard) {
    MergeFeatureSave save;
    for (const char* id : {"first", "second"})
        save.Events.emplace_back(Garden(id), MergeGame::MergeSaveData(), Day(0)).PendingData.emplace().Id = id;
    save.Events.emplace_back(Garden("Next", 60), MergeGame::MergeSaveData(), Day(60));
    for (const char* id : {"first", "second"}) { // as at each visit to the board
        // The removal runs first, as the stricter order: a record whose purchase still waits must
        // survive it. In the first round "first" is moved while "second" has to wait in its own
        // record.
        save.RemoveCompletedSaves(Day(60), 30);
        save.MoveUndeliveredTo(save.Events.back());
        // A record holds a single pending purchase, so it is taken out, as if it had reached the
        // board, before the next round can bring another.
        const auto purchase = std::exchange(save.Events.back().PendingData, {});
        ASSERT_TRUE(purchase) << id;
        EXPECT_EQ(purchase->Id, id);
    }
    // With both purchases delivered, nothing keeps the two old records any longer.
    save.RemoveCompletedSaves(Day(60), 30);
    EXPECT_EQ(save.Events.size(), 1u);
}

TEST(MergeEvents, FollowEachOtherForFiveYears) {
    TestApplication app{"build/content"};
    app.content.configs.Add<MergeFeatureConfig>();
    const auto config = app.content.Load<MergeFeatureConfig>("features/merge/MergeFeatureConfig");
    const EventConfig* event = config->Data.GetConfigForDate({2026, 5, 1});
    ASSERT_TRUE(event);
    const std::size_t passLevels = event->BattlePass.Levels.size();
    std::set<std::string> ids{event->Id};
    // Day 1830 lies in December 2031, so the chain is followed for five years after Today.
    while (event->EndDate < Day(5 * 366)) {
        // The end of an event is the first moment of the next one, so a search for that date must
        // not find the old event again.
        const EventConfig* const next = config->Data.GetConfigForDate(event->EndDate);
        ASSERT_TRUE(next) << event->Id;
        SCOPED_TRACE(next->Id);
        EXPECT_TRUE(ids.insert(next->Id).second);
        EXPECT_EQ(next->StartDate, event->EndDate) << "there must be no pause between two events";
        EXPECT_EQ(next->EndDate, next->StartDate + TimeSpan::FromDays(21));
        const DateTime christmas(next->StartDate.Year(), 12, 25);
        // The start belongs to the event and the end doesn't: an event from December 4 to 25 is no
        // Christmas event, one from December 5 to 26 is.
        const bool isInWinter = next->StartDate <= christmas && christmas < next->EndDate;
        EXPECT_EQ(next->MergeSkinType == MergeGame::MergeSkinType::Christmas, isInWinter);
        EXPECT_EQ(next->InvitationPlace.ends_with("Winter"), isInWinter) << next->InvitationPlace;
        EXPECT_EQ(next->BattlePass.Levels.size(), passLevels) << "each pass must have the same number of levels";
        // Only events that begin after the start of 2027 have to alternate; earlier neighbours may
        // share a board.
        if (next->StartDate > DateTime(2027, 1, 1)) EXPECT_NE(next->Board, event->Board) << "themes must take turns";
        event = next;
    }
    for (int number = 1; number <= 35; ++number) {
        const std::string id = Base::Format("Garden{0}", number);
        const EventConfig* const party = Base::FindBy(config->Data.EventsConfigs, id, &EventConfig::Id);
        ASSERT_TRUE(party) << id << ": players who have begun it with an older version of the game must not lose it";
        EXPECT_EQ(party->MergeSkinType == MergeGame::MergeSkinType::Christmas, number == 12 || number == 29) << id;
    }
}

/// Energy comes back every 600 seconds, up to 10.
TEST(MergeEvents, EnergyIsRestoredInWholeSteps) {
    TestApplication app;
    GameWithShop game;
    struct Case {
        int energy, passed, buffer, energyThen, bufferThen;
    };
    // The first case adds the buffer: 50 + 1900 = 1950 seconds are three steps and a rest of 150,
    // so 3 becomes 6. In the second, 9 + 3 is cut to 10; in the third, 12 is above the limit and
    // stays. In the last, 599 seconds are less than a step since the last check, so nothing is
    // counted, although the buffer would make it 649.
    for (const auto& [energy, passed, buffer, energyThen, bufferThen] :
         {Case{3, 1900, 50, 6, 150}, Case{9, 1900, 50, 10, 150}, Case{12, 1900, 50, 12, 150},
          Case{3, 599, 50, 3, 50}}) {
        EventConfig config = Garden();
        config.MaxEnergy = 10;
        config.EnergyRestoreDurationSec = 600;
        MergeEventSave save(config, {}, Day(0));
        save.energy = energy;
        save.EnergyCheckTimeBuffer = buffer;
        EventInstance event(config, save, game.consumables);
        const DateTime now = Day(0) + TimeSpan::FromSeconds(passed);
        event.CheckEnergyTimer(now);
        EXPECT_EQ(save.energy, energyThen);
        EXPECT_EQ(save.EnergyCheckTimeBuffer, bufferThen);
        // A check that comes too early must leave the time of the last check alone, or frequent
        // checks would keep energy from ever coming back.
        EXPECT_EQ(save.LastEnergyCheckTime, passed < 600 ? Day(0) : now);
        // The check has to accept the earlier date. The day from there to Day(0) is then worth 144
        // steps, enough to reach the limit from any of the cases.
        event.CheckEnergyTimer(Day(-1)); // as if the clock had been wrong
        event.CheckEnergyTimer(Day(0));
        EXPECT_GE(save.energy, 10) << "energy must still come back after the clock was wrong";
        save.energy = 3;
        // A date of 1970 must be treated differently from a clock that is one day behind: if it
        // were taken as the last check, the return to Day(0) would fill up the energy.
        for (const DateTime shown : {DateTime(1970, 1, 1), Day(0)}) event.CheckEnergyTimer(shown);
        EXPECT_EQ(save.energy, 3) << "no energy may come because the date was lost";
    }
}

TEST(MergeEvents, AnalyticsCountWhatThePlayerHas) {
    TestApplication app;
    GameWithShop game;
    const EventConfig config = Garden();
    MergeEventSave save(config, {}, Day(0));
    EventInstance event(config, save, game.consumables);
    event.ResetStatistics();
    event.AddEnergy(20, ExpenseType::Free, "Match3");
    event.SpendEnergy(5, "item_gen_Garden");
    event.AddQuestPoints(30);
    event.SpendQuestPoints(10);
    // 100 at the start + 20 - 5 = 115 energy, and 30 - 10 = 20 points. The counters below must
    // agree with these totals, so they have to include the start energy as well as the changes.
    EXPECT_EQ(std::pair(save.energy, save.questPoints), std::pair(115, 20));
    auto& counted = game.storage.GetOrCreateItem<ConsumableContainersStorage>();
    EXPECT_EQ(counted.Of(ConsumableType::MergeEnergy).FreeContentCount, save.energy);
    EXPECT_EQ(counted.Of(ConsumableType::MergeQuestPoints).FreeContentCount, save.questPoints);
}

TEST(MergeEvents, ThreeMoreStagesAreAlwaysAvailable) {
    TestApplication app;
    GameWithShop game;
    EventConfig config = Garden();
    config.EventRewardsStages.assign(5, {.PointsRequired = 10});
    config.EndlessRewardsStages = {{.PointsRequired = 10}};
    MergeEventSave save(config, {}, Day(0));
    EventInstance event(config, save, game.consumables);
    // Each stage costs 10 points. At 20 points two stages are reached, and with three more the
    // five of the config are enough. At 30 points 3 + 3 = 6 stages are needed, so one is added; at
    // 100 points 10 + 3 = 13, so eight are.
    for (const auto& [points, added] : {std::pair(19, 0), {20, 0}, {30, 1}, {100, 8}}) {
        // The record is shared by the steps, so only the difference to the wanted total is added:
        // 19, 1, 10 and 70 points.
        event.AddQuestPoints(points - save.questPoints);
        EXPECT_EQ(save.AddedInfitiveRewards, added) << points;
        EXPECT_EQ(event.StagesCount(), 5 + added);
    }
}

TEST(MergeEventSave, KeepsFieldsThatOthersUse) {
    MergeEventSave save, again;
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"AddedInfitiveRewards": 3, "EnergyCheckTimeBuffer": 7, "EnergyBeforeExit": 5, "IsStartEventSent": true})",
        save));
    // The second record gets its values from the written text alone, so a field that is read but
    // not written fails below. The names in the text must stay as they are, odd spelling included,
    // for saves to remain readable.
    ASSERT_TRUE(Engine::FromJsonText(Engine::ToJson(save).ToText(), again));
    EXPECT_EQ(again.AddedInfitiveRewards, 3);
    EXPECT_EQ(again.EnergyCheckTimeBuffer, 7);
    EXPECT_EQ(again.EnergyBeforeExit, 5);
    EXPECT_TRUE(again.IsStartEventSent);
}

/// A bundle that the player has paid for must also be read from an old save, where it lacks newer fields.
TEST(MergeEventSave, OldSavesKnowThePendingPurchase) {
    MergeEventSave save;
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"PendingData": {"IsBigBundle": true, "Id": "a", "GroupId": "a", "Bundle": {"id": "a", "objectBundleItems": [],
            "energyCount": 40, "hardCurrencyCount": 7, "bundleLocalizationKey": "b", "Tier": "1", "seasonPassLevel": 0,
            "segments": []}}})",
        save));
    ASSERT_TRUE(save.PendingData && save.PendingData->Bundle);
    EXPECT_EQ(save.PendingData->Bundle->energyCount, 40);
}

} // namespace
