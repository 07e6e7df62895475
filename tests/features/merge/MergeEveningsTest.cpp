/*
 * Compares the coins that a merge event pays out in the running game with the sum that its config
 * promises. `Listen` books each rise of the hard currency under its reason, while the other
 * methods play the board and touch the buttons that claim rewards. The test leaves some rewards of
 * the pass unclaimed on purpose, lets the event end, and expects them to be paid when the next
 * event has begun. Coins from levels are taken out before the sums are compared.
 */
#include "app/economy/Consumables.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "features/merge/MergeFeatureController.h"
#include "features/merge/MergePackages.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/merge/rules/BoardPlayer.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using namespace MergeGame;
using Base::TimeSpan;

namespace {

int CoinsIn(const std::vector<RewardInfo>& rewards) {
    int coins = 0;
    for (const RewardInfo& reward : rewards) coins += reward.IsHardCurrency() ? reward.Amount : 0;
    return coins;
}

/// Plays a whole merge event in the whole game: each evening the player wins two levels, spends their energy on the
/// board within a quarter of an hour, and takes all rewards. The environment variable TABLE prints each evening.
/// The parameter is the id of the event.
struct MergeEvenings : GameWithFeatures, testing::WithParamInterface<const char*> {
    std::map<std::string, int> coins; // coins that the player got, by their reason
    Base::Connection paying;

    MergeEvenings() : GameWithFeatures({"MergeFeatureConfig"}) {
        game->progress.SetLevelNumber(10);
        const std::string id = GetParam();
        const auto& config = *Base::FindBy(MergeFeatureConfig::Instance()->Data.EventsConfigs, id, &EventConfig::Id);
        // The old state is cleared before the clock is set and the event is entered, so the event
        // begins afresh on its own first evening.
        Feature().Clear_ByCheats();
        SetClock(config.StartDate + TimeSpan::FromHours(20));
        MainConfigOf(config.MergeMainConfig)->Seed = 1;
        // This must come before the first call of `Save`, which takes the last record of the list
        // and needs one to be there.
        Feature().EnterMeta(GameState::Design);
        Save().StartMetaTutorialShown = true;
        // Marks each tutorial flow as finished, so that no tutorial interrupts the evenings.
        auto& tutorials = Save().Game.State.Tutorials.emplace();
        for (auto& flow : app.content.Load<TutorialsConfig>("merge/TutorialsConfig")->Flows)
            tutorials.Save.TutorStepInfos.push_back({flow.FlowID, true});
        tutorials.IsMainTutorialCompleted = true;
        Save().EventScreenFirstOpenTutorialShown = true;
        // Listening starts last, so that coins from the preparation aren't counted.
        Listen();
    }
    void Listen() {
        paying = game->consumables.Changed.Subscribe(
            [this, lastCoins = game->currencies.GetHardCurrency()](const GameValuesChange& change) mutable {
                // The last amount is updated on each change, but only rises are booked. From 100
                // to 130 books 30; spending down to 90 books nothing, and a later rise to 100
                // books 10.
                const int before = std::exchange(lastCoins, game->currencies.GetHardCurrency());
                if (lastCoins > before) coins[change.Reason] += lastCoins - before;
            });
    }
    MergeFeatureController& Feature() { return *game->features.FindFeature<MergeFeatureController>(); }
    // Returns the newest record, which is another one once the next event has begun. What is
    // needed of the old event must be copied before that.
    MergeEventSave& Save() { return game->storage.GetOrCreateItem<MergeFeatureSave>().Events.back(); }

    void PlayBoard() {
        constexpr double Evening = 900, Patience = 5; // seconds
        game->states.SwitchToState(GameState::Merge);
        Play(3);
        auto* const board = app.scenes.Find<MergeController>();
        // A failed assertion leaves only this function, and the test goes on with the next step.
        ASSERT_TRUE(board);
        BoardPlayer player(board->Board(), board->Control(), board->Hints(), board->Stack(), board->Quests());
        // Ends after 900 seconds of acts, or after five attempts in a row without a possible act,
        // each of which lasts one second. Any act sets `idle` back to 0.
        for (double time = 0, idle = 0; time < Evening && idle < Patience;) {
            const auto seconds = player.Act();
            idle = seconds ? 0 : idle + 1;
            time += seconds.value_or(1);
            // The duration of an act is split into two equal frames: an act of one second runs as
            // two frames of half a second.
            for (int frame = 0; frame < 2; ++frame) app.RunFrame(seconds.value_or(1) / 2);
            if (game->ui.Popups->Served()) TryTouch("Dim"); // closes the window of a new level of the pass
        }
    }
    void TakeChests() {
        Feature().Album().Show();
        Play(2);
        auto& list = *game->ui.FindActiveFrame("MergeEventScreen")->Object().GetBelow<Engine::ScrollView>();
        while (Feature().CurrentEvent()->UnclaimedStages() > 0) {
            const int before = Feature().CurrentEvent()->UnclaimedStages();
            // Gives each stage up to 20 tries of half a second. The list moves in ten steps from 0
            // to 1, so these are two full passes over it.
            for (int i = 0; i < 20 && Feature().CurrentEvent()->UnclaimedStages() == before; ++i) {
                TryTouch("Claim"); // the next card can be taken only after this one
                TryTouch("Dim");
                Play(0.5);
                list.SetPosition(Engine::Axis::Vertical, static_cast<float>(i % 10) / 9); // looks for the next stage
            }
            // Without progress the outer loop would never end, so a stage that can't be claimed
            // stops the method here.
            ASSERT_LT(Feature().CurrentEvent()->UnclaimedStages(), before);
        }
        CloseWindows();
    }
    void TakePassRewards() {
        Feature().Pass().ShowEventScreen();
        Play(2);
        TryTouch("claimButton");
        Play(1);
        CloseWindows();
    }
};

TEST_P(MergeEvenings, EachRewardIsPaidOnce) {
    // Both values are copied now, because `Save` gives the next event's record at the end of the
    // test.
    const std::string firstEvent = Save().ConfigId;
    const Base::DateTime end = Save().EndDate;
    int evening = 1;
    // Stops when no more than a day of the event is left, so that `PassDays(1)` after the loop
    // leads past its end.
    for (; game->now() + TimeSpan::FromDays(1) < end; ++evening, PassDays(1)) {
        // On evenings 5, 10, 15 and so on the game is opened again, and the listener has to
        // subscribe to the consumables of the game that is then in place. The sums in `coins` are
        // kept.
        if (evening % 5 == 0) Open(), Listen();
        ComeHome();
        AcceptAll();
        for (int i = 0; i < 2; ++i) PlayLevel();
        PlayBoard();
        TakeChests();
        if (evening < 14) TakePassRewards(); // the other rewards are left for the end
        const EventInstance& event = *Feature().CurrentEvent();
        if (std::getenv("TABLE"))
            std::printf("day %2d: energy %3d, points %3d, pass %d, cards %zu\n", evening, Save().energy,
                        Save().questPoints, event.Pass->ActualLevel(), Save().CollectedCards.size());
        game->states.SwitchToState(GameState::Design);
        Play(3);
    }
    // The expected sum is worked out before the clock passes the end, as long as `CurrentEvent` is
    // still the event that was played.
    const EventInstance& event = *Feature().CurrentEvent();
    const BattlePassController& pass = *event.Pass;
    EXPECT_GE(pass.ActualLevel(), pass.LevelCount() / 2);
    std::size_t cards = 0;
    for (auto& group : event.Config.CardsGroups) cards += group.Cards.size();
    EXPECT_EQ(Save().CollectedCards.size(), cards) << "who plays each evening must be able to complete the album";
    // Adds up what the event owes: the finish, the album, each reached stage and each free reward
    // of the reached levels of the pass. Premium rewards are left out, because the golden pass
    // isn't bought.
    int won = CoinsIn(event.Config.FinishRewards) + CoinsIn({event.Config.CardsCollectionsCompleteReward});
    for (int stage = 0; stage < event.ReachedStages(); ++stage) won += CoinsIn(event.Stage(stage).Rewards);
    for (int level = 0; level < pass.ActualLevel(); ++level)
        won += CoinsIn(pass.Config.Levels[std::size_t(level)].FreeRewards.RewardInfos);
    // Something must still be unclaimed here, or the payment at the end of the event wouldn't be
    // tested.
    EXPECT_GT(pass.AvailableUnclaimedRewardAmount(), 0);

    PassDays(1);
    ComeHome();
    for (int i = 0; i < 4; ++i) TryTouch("closeButton"), Play(1); // declines the offer of the golden pass
    // The second round must not pay again: a reward that is handed out twice would make `paid`
    // larger than `won`.
    for (int visit = 0; visit < 2; ++visit) AcceptAll(), ComeHome();
    EXPECT_NE(Save().ConfigId, firstEvent) << "the next event must have begun";
    EXPECT_EQ(Save().questPoints, 0);
    EXPECT_GE(Save().energy, Feature().CurrentEvent()->Config.StartEnergy);
    coins.erase("match3"); // coins of levels
    int paid = 0;
    for (auto& [reason, sum] : coins) paid += sum;
    EXPECT_EQ(paid, won) << "these coins were paid: " << testing::PrintToString(coins);
}

INSTANTIATE_TEST_SUITE_P(At, MergeEvenings, testing::Values("Lanterns13", "Garden14"), // one event of each theme
                         [](auto& event) { return event.param; });

} // namespace
