/*
 * Checks how the standings react to changes while they are on screen: the passing of time, the
 * return of the network, and tabs that come and go. Each test changes one condition, lets some
 * game time run with `Play`, and reads the result from the objects of the interface.
 */
#include "features/leaderboards/StandingsPanel.h"

#include "app/features/Hooks.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/net/Web.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct Standings : GameWithFeatures {
    Standings() : GameWithFeatures({"LeaderboardsConfig"}) {}
};

TEST_F(Standings, AreUpdatedWhileVisible) {
    int secondsLeft = 30;
    const auto fillContent = [&](StandingsPanel::Content& content) {
        // The counter falls before the next line reads it. The first call gives "30" and then
        // compares 29, so "ann" leads; the second gives "29" and compares 28, so "bo" leads from
        // then on.
        content.time = std::to_string(secondsLeft--);
        content.players = {{.userId = secondsLeft > 28 ? "ann" : "bo", .userName = "x", .position = 1, .score = 3}};
    };
    auto events = StandingsPanel::Add(LevelWindow::Victory, game->ui.Object(), "features/tickets/Tickets",
                                      StandingsPanel::DefaultTemplate, fillContent, {});
    const auto& panel = *game->ui.Object().GetBelow<StandingsPanel>();
    const auto showsText = [&](const std::string& text) {
        return std::ranges::any_of(panel.Object().GetAllBelow<Engine::Text>(),
                                   [&](auto* shown) { return shown->GetText() == text; });
    };
    const auto leader = [&] { return panel.Object().GetBelow<LeaderboardPlayerInfoControl>()->UserId(); };
    EXPECT_TRUE(showsText("30"));
    EXPECT_EQ(leader(), "ann");
    Play(1.2);
    // "28" comes from the third call of `fillContent`, so the panel must have been filled twice
    // more within these 1.2 seconds.
    EXPECT_TRUE(showsText("28"));
    EXPECT_EQ(leader(), "bo");
    events.Clear(); // removes the competition
    Play(2);
    EXPECT_TRUE(showsText("28"));
}

TEST_F(Standings, AppearWhenTheNetworkIsBack) {
    ComeHome();
    // The network goes away before the tab is opened, so the screen has to start in its offline
    // state.
    app.web.SetReachability(Engine::Reachability::None);
    game->ui.Tabs->ShowTab("RatingScreen", true);
    Play(1);
    const auto& panel = *game->ui.Tabs->Find("RatingScreen")->Object().FindChild("Panel");
    const auto isOffline = [&] {
        return panel.FindChild("Offline")->IsActive() && !panel.FindChild("Pages")->IsActive();
    };
    EXPECT_TRUE(isOffline());
    app.web.SetReachability(Engine::Reachability::Local);
    Play(1);
    EXPECT_FALSE(isOffline());
    // `isOffline` turns false as soon as one of its two conditions fails, so the pages are also
    // checked by themselves.
    EXPECT_TRUE(panel.FindChild("Pages")->IsActive());
}

TEST_F(Standings, OuterTabsAreRounded) {
    ComeHome();
    game->ui.Tabs->ShowTab("RatingScreen", true);
    auto* boards = LeaderBoardsWidget::Find(game->ui);
    ASSERT_TRUE(boards);
    auto& tabs = *boards->Object().GetBelow<TabSwitcher>();
    const auto spritesOfTabs = [&] {
        // Lets the tabs take their new look before the sprites are read. A tab whose sprite is
        // none of the four adds no name, so the list would come out too short.
        Play(0.1);
        std::vector<std::string> names;
        for (auto* tab : tabs.Object().GetAllBelow<Engine::Toggle>())
            for (const char* name : {"TabCorner", "TabCornerChosen", "TabCenter", "TabCenterChosen"})
                if (tab->Object().FindChild("Back")->Get<Engine::Image>()->GetSprite() ==
                    app.content.Load<Engine::Sprite>(std::string("ui/") + name))
                    names.emplace_back(name);
        return names;
    };
    using Names = std::vector<std::string>;
    EXPECT_EQ(spritesOfTabs(), (Names{"TabCornerChosen", "TabCorner"}));
    boards->SetAvailable(LeaderBoardsWidget::Tab::Friends, true);
    // With three tabs in view, 1 chooses the middle one, while 3 below chooses the tab of friends.
    // The number is therefore not a position among the visible tabs.
    tabs.SelectTab(1);
    EXPECT_EQ(spritesOfTabs(), (Names{"TabCorner", "TabCenterChosen", "TabCorner"}));
    tabs.SelectTab(3);
    boards->SetAvailable(LeaderBoardsWidget::Tab::Friends, false); // removes the selected tab
    // With the selected tab gone, the choice must return to the first tab, and the two that remain
    // are both corners again.
    EXPECT_EQ(spritesOfTabs(), (Names{"TabCornerChosen", "TabCorner"}));
}

} // namespace
