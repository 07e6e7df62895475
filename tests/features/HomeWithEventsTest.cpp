#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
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
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// Everything that can run at once.
struct HomeWithEvents : GameWithFeatures {
    HomeWithEvents() {
        game->progress.SetLevelNumber(70);
        for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // he is no newcomer
        SetClock(Base::DateTime(2026, 6, 5, 13));
        ComeHome();
    }
};

TEST_F(HomeWithEvents, LeavesTheRoomToThePlayer) {
    AcceptAll();
    CloseWindows();
    ASSERT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    Play(0.2);
    const auto& screen = game->CurrentHome->Screen()->Object();
    const float below = screen.FindDescendant("LevelButton")->Get<Engine::RectTransform>()->WorldCorners()[1].y;
    const auto shown = [](const Engine::SceneObject& place) {
        std::vector<std::string> names;
        for (const auto& widget : place.Children())
            if (widget->IsActive()) names.push_back(widget->Name());
        return names;
    };
    const auto& left = *screen.FindDescendant("Left");
    EXPECT_THAT(shown(left), testing::ElementsAre("BattlePassWidget(Clone)", "MergeWidget(Clone)",
                                                  "CascadeControl(Clone)", "Drawer"));
    EXPECT_THAT(shown(*screen.FindDescendant("Right")), testing::IsEmpty());
    for (const auto& widget : left.Children())
        if (widget->IsActive())
            EXPECT_GE(widget->Get<Engine::RectTransform>()->WorldCorners()[0].y, below) << widget->Name();

    const auto& waiting = *left.FindDescendant("Widgets");
    EXPECT_GT(shown(waiting).size(), 3u);
    EXPECT_FALSE(waiting.IsLive());
    const std::string last = shown(waiting).back();
    Touch("Drawer");
    Play(0.5);
    EXPECT_TRUE(waiting.IsLive());
    const auto place = Engine::Hand::PlaceOf(*waiting.FindChild(last));
    ASSERT_TRUE(place);
    EXPECT_TRUE(Engine::Hand::Reaches(*waiting.FindChild(last), *place)) << last;
    const Base::Vector2 room = app.screen.Size() * Base::Vector2(0.85f, 0.45f);
    app.scenes.routines.Start([room] { return Engine::Hand::Tap(room); });
    Play(0.5);
    EXPECT_FALSE(waiting.IsLive()) << "any touch closes it";
    Touch("Drawer");
    Play(0.5);
    Touch("LevelButton");
    Play(0.5);
    EXPECT_TRUE(Window<BaseFrame>("LevelBriefingWindow")) << "and does what it is meant for";
}

struct HomeWithPinata : GameWithFeatures {
    HomeWithPinata() : GameWithFeatures({"PinataConfig"}) { SetClock(Base::DateTime(2026, 12, 22, 9)); }
};

TEST_F(HomeWithPinata, WhoWantsToPlayIsLedToTheLevelAndNowhereElse) {
    Save<BoostersStorage>().InGameBoostersUnlockStates.clear();
    game->progress.SetLevelNumber(28); // it has a new booster and the event
    game->currencies.AddSoftCurrency(100);
    ComeHome();
    ASSERT_TRUE(Window<BaseFrame>("PinataMainWindow"));
    Touch("playButton");
    Play(2);
    ASSERT_TRUE(Window<BaseFrame>("LevelBriefingWindow"));
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing()) << "what else there is waits until he has decided";
    game->ui.Windows->Hide();
    Play(1);
    ASSERT_TRUE(Window<BaseFrame>("UnlockBoosterWindow"));
    Touch("acceptButton");
    Play(4);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(HomeWithEvents, Pictures) {
    TakePictures(
        {{"double", [this] { game->multiplier.StartOrExtendMultiplierMode(Base::TimeSpan::FromHours(1.9)); }},
         {"play", [this] { game->states.SwitchToState(GameState::Match3); }},
         {"lose", [this] {
              using namespace Puzzle::Match3;
              const auto& session = dynamic_cast<Match3GameSession&>(*game->levels.CurrentGame());
              const_cast<Puzzle::Game&>(*session.GetGame()).Action(std::make_shared<ChangeGameStateCommand>(false));
          }}});
}

} // namespace
