#include "features/leaderboards/StandingsPanel.h"

#include "engine/text/Text.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct Standings : GameWithFeatures {
    Standings() : GameWithFeatures({"LeaderboardsConfig"}) {}
};

TEST_F(Standings, FollowTheCompetitionWhileTheyAreSeen) {
    auto& panel = StandingsPanel::Add(game->ui.Object(), "features/tickets/Tickets");
    int secondsLeft = 30;
    Base::Connection telling = panel.Refreshing.Subscribe([&](StandingsPanel::Content& content) {
        content.time = std::to_string(secondsLeft--);
        content.players = {{.userId = secondsLeft > 28 ? "ann" : "bo", .userName = "x", .position = 1, .score = 3}};
    });
    panel.Refresh();
    const auto sees = [&](const std::string& text) {
        return std::ranges::any_of(panel.Object().GetAllBelow<Engine::Text>(),
                                   [&](auto* shown) { return shown->GetText() == text; });
    };
    const auto leader = [&] { return panel.Object().GetBelow<LeaderboardPlayerInfoControl>()->UserId(); };
    EXPECT_TRUE(sees("30"));
    EXPECT_EQ(leader(), "ann");
    Play(2.5);
    EXPECT_TRUE(sees("28"));
    EXPECT_EQ(leader(), "bo");
    telling.Disconnect(); // the competition is gone
    Play(2);
    EXPECT_TRUE(sees("28"));
}

} // namespace
