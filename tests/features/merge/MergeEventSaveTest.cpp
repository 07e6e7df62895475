#include "engine/content/JsonFields.h"
#include "features/merge/MergeEvent.h"

#include <gtest/gtest.h>

using namespace Dodi;
using Base::DateTime;
using Base::TimeSpan;

namespace {

const DateTime Today(2026, 12, 1);
DateTime Day(int day) { return Today + TimeSpan::FromDays(day); }

/// It takes 21 days for each player, and begins anew.
EventConfig Garden() {
    EventConfig config;
    config.Id = "Garden";
    config.StartDate = DateTime(2020, 1, 1);
    config.EndDate = DateTime(2100, 1, 1);
    config.DurationDays = 21;
    config.StartEnergy = 100;
    return config;
}

TEST(MergeEventSave, TakesOverWhatTheLastOneHasNotBroughtToTheBoard) {
    MergeEventSave last(Garden(), {}, Day(0));
    last.energy = 7;
    last.PendingData.emplace().Id = "paid";
    last.NonClaimedApologyRewards = {{"MergeCurrency", "MergeEnergy", 20}};
    last.Game.State.Tutorials.emplace().Save = {"Energy", 2, {{"Merge", true}}};
    last.Game.State.Tutorials->IsMainTutorialCompleted = true;

    MergeEventSave next(Garden(), {}, Day(30));
    next.TakeOver(last);
    EXPECT_EQ(next.energy, 100);
    EXPECT_EQ(next.EndDate, Day(51));
    ASSERT_TRUE(next.PendingData);
    EXPECT_EQ(next.PendingData->Id, "paid");
    EXPECT_EQ(next.NonClaimedApologyRewards.size(), 1u);
    EXPECT_EQ(next.Game.State.Tutorials->Save.TutorStepInfos.size(), 1u) << "he need not learn it again";
    EXPECT_TRUE(next.Game.State.Tutorials->Save.ActiveFlowID.empty());
    EXPECT_TRUE(!last.PendingData && last.NonClaimedApologyRewards.empty()) << "once";
}

TEST(MergeEventSave, IsTheOneOfItsTimeWhateverTheClockHasShown) {
    MergeFeatureSave save;
    save.Events.emplace_back(Garden(), MergeGame::MergeSaveData(), Day(0));
    save.Events.emplace_back(Garden(), MergeGame::MergeSaveData(), Day(100)).BattlePass.IsPremiumActive = true;
    for (MergeEventSave& event : save.Events) event.IsActive = false; // both were paid
    save.Events.back().EndDate = Day(1);                              // when the clock was set right
    const auto isGoldenOn = [&](int day) {
        MergeEventSave* const own = save.Find("Garden", Day(day));
        if (own) own->Reopen(Garden(), Day(day));
        return own && own->IsActive && Day(day) < own->EndDate ? std::optional(own->BattlePass.IsPremiumActive)
                                                               : std::nullopt;
    };
    EXPECT_EQ(isGoldenOn(1), false) << "the first one goes on";
    save.RemoveCompletedSaves(Day(60), 30);
    save.Events.emplace_back().ConfigId = "Another";
    save.RemoveCompletedSaves(Day(60), 30);
    EXPECT_EQ(isGoldenOn(60), true) << "what was bought for the second one is there";
    EXPECT_EQ(isGoldenOn(80), true);
    EXPECT_EQ(isGoldenOn(81), std::nullopt) << "and over with it";
}

TEST(MergeEventSave, HandsOnWhatOthersKeepInIt) {
    MergeEventSave save, again;
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"AddedInfitiveRewards": 3, "EnergyCheckTimeBuffer": 7, "EnergyBeforeExit": 5, "IsStartEventSent": true})",
        save));
    ASSERT_TRUE(Engine::FromJsonText(Engine::ToJson(save).ToText(), again));
    EXPECT_EQ(again.AddedInfitiveRewards, 3);
    EXPECT_EQ(again.EnergyCheckTimeBuffer, 7);
    EXPECT_EQ(again.EnergyBeforeExit, 5);
    EXPECT_TRUE(again.IsStartEventSent);
}

} // namespace
