/*
 * Checks the home screen while many events run at once: which prizes they offer, whether they
 * survive a wrong date, and how their buttons share the space. The first fixture brings a player
 * of level 83 home on a date with many events; the second allows only one event, to follow its
 * window into a level and back. Tests change the save, the clock or the level first and then come
 * home, since the chain of windows starts there. Two further tests take pictures of the same
 * screens.
 */
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <set>

using namespace Dodi;

namespace {

/// Home screen while all events run that can run at the same time.
struct HomeWithEvents : GameWithFeatures {
    HomeWithEvents() {
        game->progress.SetLevelNumber(83);
        // Completes the first quests, so that the player is no newcomer
        for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
        SetClock(Base::DateTime(2026, 6, 5, 13));
        ComeHome();
    }
};

/// The prizes of an event may only contain tools that the player gets at most three levels after its first level.
TEST_F(HomeWithEvents, PrizesContainOnlyToolsForTheirPlayers) {
    // Searches the whole text of each config, so that prizes are found however deeply they are
    // nested.
    constexpr int levelsToWait = 3;
    // The pass and the daily presents last for weeks. Offers choose their players by conditions.
    const std::set<std::string_view> exceptions{"BattlePassFeatureConfig", "DailyRewardEventConfig",
                                                "OffersRemoteConfig"};
    const auto boosters = app.content.Load<BoostersSettings>("meta/BoostersSettings");
    int eventsWithTools = 0;
    for (const auto& config : app.content.LoadAll<ControllerConfig>("features")) {
        const std::string values = config->SerializeToJToken().ToText();
        if (exceptions.contains(config->ClassName()) || values.find("IngameBooster") == values.npos) continue;
        ++eventsWithTools;
        for (auto& tool : boosters->InGameBoostersSettings) {
            // For example, a tool with LevelAllowedFrom 14 is first usable at level 15. An event
            // that starts at level 12 may contain it, as 15 is not above 12 + 3, but one that
            // starts at level 10 may not.
            const int firstLevel = tool.LevelAllowedFrom + 1;
            if (firstLevel > config->StartEventTriggerData.Match3LevelIndex + levelsToWait)
                EXPECT_THAT(values, testing::Not(testing::HasSubstr('"' + AsReward(tool.BoosterType, 1).Subtype + '"')))
                    << config->ClassName() << ": the tool is locked until level " << firstLevel;
        }
    }
    // Without this, the test would pass even if no config mentioned a tool any more.
    EXPECT_GT(eventsWithTools, 5);
}

/// After its battery was empty, a device may show a date long ago until it reaches a network.
TEST_F(HomeWithEvents, RunningEventsOutliveALostDate) {
    // Saves under the old date before the clock changes, then opens the game anew, so that it
    // meets the new date as it starts.
    const auto comeBackAt = [this](Base::DateTime time) {
        game->storage.Flush();
        SetClock(time);
        Open();
        ComeHome();
        AcceptAll();
        CloseWindows();
    };
    // Collects names instead of pointers, because the features are created anew whenever the game
    // is opened.
    const auto runningEvents = [this] {
        std::set<std::string> names;
        for (auto* feature : game->features.GetFeatures<FeatureController>())
            if (const auto* event = dynamic_cast<IDeveloperEvent*>(feature); event && event->GetProgress().IsRunning)
                names.insert(feature->FeatureName());
        return names;
    };
    for (int i = 0; i < 2; ++i) PlayLevel(); // cups begin with the first levels
    const Base::DateTime now = app.clock.UtcNow();
    // Restarts once without a change of date, so that both sets are taken after the same steps and
    // differ only by the lost date.
    comeBackAt(now);
    const auto runningBefore = runningEvents();
    EXPECT_GT(runningBefore.size(), 5u);
    comeBackAt(Base::DateTime(1970, 1, 1, 0, 10));
    comeBackAt(now + Base::TimeSpan::FromMinutes(10));
    // More events may have begun in the meantime, but none may be missing.
    EXPECT_THAT(runningEvents(), testing::IsSupersetOf(runningBefore));
}

TEST_F(HomeWithEvents, ButtonsAreArrangedInTwoColumns) {
    // Each round may uncover further windows; the limit keeps a chain that never ends from
    // blocking the test.
    for (int i = 0; i < 5 && game->CurrentHome->IsRewardsChainShowing(); ++i) {
        AcceptAll();
        CloseWindows(); // declines an invitation to a level
    }
    ASSERT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    Play(0.2);
    const auto& screen = game->CurrentHome->Screen()->Object();
    // Returns two opposite corners: `first` has the smaller x and y, `second` the larger ones.
    const auto areaOf = [](const Engine::SceneObject& object) {
        const auto corners = object.Get<Engine::RectTransform>()->WorldCorners();
        return std::pair(corners[0], corners[2]);
    };
    const auto visibleWidgets = [](const Engine::SceneObject& column) {
        std::vector<Engine::SceneObject*> widgets;
        for (const auto& widget : column.Children())
            if (widget->IsActive()) widgets.push_back(widget.get());
        return widgets;
    };
    const auto &left = *screen.FindDescendant("Left"), &right = *screen.FindDescendant("Right");
    const auto& top = *screen.FindDescendant("Top");
    ASSERT_EQ(visibleWidgets(top).size(), 1u);
    EXPECT_EQ(visibleWidgets(top)[0]->Name(), "CascadeControl(Clone)");
    // The columns may reach down to the upper edge of this button, but not over it.
    const float levelButtonTop = areaOf(*screen.FindDescendant("LevelButton")).second.y;
    for (const auto* side : {&left, &right}) {
        EXPECT_GT(visibleWidgets(*side).size(), 2u);
        for (const auto* widget : visibleWidgets(*side)) {
            const auto place = Engine::Hand::PlaceOf(*widget);
            ASSERT_TRUE(place) << widget->Name();
            // Being visible is not enough: a touch at this place must also reach the button.
            EXPECT_TRUE(Engine::Hand::CanPress(*widget, *place)) << widget->Name();
            EXPECT_GE(areaOf(*widget).first.y, levelButtonTop) << widget->Name();
        }
    }
    // The widget at the top must fit between the columns without overlapping either.
    EXPECT_LT(areaOf(left).second.x, areaOf(*visibleWidgets(top)[0]).first.x);
    EXPECT_GT(areaOf(right).first.x, areaOf(*visibleWidgets(top)[0]).second.x);

    auto& container = *screen.Get<MetaEventWidgetContainer>();
    // Measured in the right column, which gets no new buttons, so that any shift comes from the
    // layout that both columns share.
    const float topBefore = areaOf(*visibleWidgets(right)[0]).second.y;
    // Six more buttons make the left column too long for its space; their ids must differ to count
    // as separate widgets.
    for (const char* id : {"a", "b", "c", "d", "e", "f"})
        container.AddWidgetAsync<EventWidgetController>(
            {"features/EventWidget", id, 1, MetaWidgetAlignment::Left, ""}, [](auto*) {}, MetaWidgetState::Active);
    Play(0.1);
    EXPECT_LT(left.LocalScale().x, 1);
    EXPECT_EQ(left.LocalScale().x, right.LocalScale().x) << "both columns of buttons must have the same scale";
    EXPECT_GE(areaOf(*visibleWidgets(left).back()).first.y, levelButtonTop);
    EXPECT_GT(areaOf(*visibleWidgets(right)[0]).second.y, topBefore)
        << "the gap above the buttons must be used before they shrink";
    EXPECT_EQ(container.TryGetWidgetAlignment(*visibleWidgets(right)[0]), MetaWidgetAlignment::Right);
    // The column itself is no widget, so it has no alignment.
    EXPECT_FALSE(container.TryGetWidgetAlignment(right));
}

struct HomeWithPinata : GameWithFeatures {
    HomeWithPinata() : GameWithFeatures({"PinataConfig"}) { SetClock(Base::DateTime(2026, 12, 22, 9)); }
};

// Follows the order of windows: the event's window, the briefing of the level, and only after that
// the new booster.
TEST_F(HomeWithPinata, PlayButtonLeadsDirectlyToTheLevel) {
    // Makes the game forget which boosters were already announced, so that the one of this level
    // gets its window.
    Save<BoostersStorage>().InGameBoostersUnlockStates.clear();
    game->progress.SetLevelNumber(28); // unlocks a booster and the event
    game->currencies.AddSoftCurrency(100);
    ComeHome();
    ASSERT_TRUE(Window<BaseFrame>("PinataMainWindow"));
    Touch("playButton");
    Play(2);
    ASSERT_TRUE(Window<BaseFrame>("LevelBriefingWindow"));
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing())
        << "other windows must wait until the player has left the one of the level";
    // Leaves the briefing without playing, which lets the waiting chain continue.
    game->ui.Windows->Hide();
    Play(1);
    ASSERT_TRUE(Window<BaseFrame>("UnlockBoosterWindow"));
    Touch("acceptButton");
    Play(4);
    // After the last window the chain must be over and the player back in the room.
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(HomeWithPinata, Pictures) {
    // The cleared states bring the window of a new booster into the picture.
    TakePictures({{"new", [this] { Save<BoostersStorage>().InGameBoostersUnlockStates.clear(); }}});
}

TEST_F(HomeWithEvents, Pictures) {
    // The entries build on each other: "lose" needs the level that "play" has started, as it
    // dereferences the current game.
    TakePictures(
        {{"double", [this] { game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1.9)); }},
         {"play", [this] { game->states.SwitchToState(GameState::Match3); }},
         {"lose", [this] {
              using namespace Puzzle::Match3;
              const auto& session = dynamic_cast<Match3GameSession&>(*game->levels.CurrentGame());
              // The session only hands out a const game, so the cast is needed to end the level
              // from outside.
              const_cast<Puzzle::Game&>(*session.GetGame()).Action(std::make_shared<ChangeGameStateCommand>(false));
          }}});
}

} // namespace
