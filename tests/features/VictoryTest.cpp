#include "engine/content/Json.h"
#include "features/duel/PvpFeature.h"
#include "features/tickets/TicketsTournament.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using Engine::Json;

namespace {

/// Many close the game while a victory is celebrated. All that counts levels is running.
struct Victory : GameWithFeatures {
    using Earned = std::map<std::string, std::int64_t>;
    std::vector<Earned> saves; // each of them may be the last one

    Victory() {
        game->progress.SetLevelNumber(64);
        for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // he is no newcomer
        SetClock(Base::DateTime(2026, 12, 22, 9));
        ComeHome();
        AcceptAll();
        CloseWindows();
        game->features.FindFeature<PvpFeature>()->StartDuel();
        game->features.FindFeature<TicketsTournamentEventController>()->ShowStartWindow();
        Play(1);
        TryTouch("playButton");
        for (int i = 0; i < 4; ++i) Play(2), TryTouch("Dim");
        CloseWindows();
    }
    static Earned EarnedIn(const std::string& text) {
        const Json save = *Json::Parse(text);
        Earned earned{{"pieces", save["CascadeEvent"]["TotalProgress"].Integer()},
                      {"levels", save["Match3"]["Match3LevelsPlayed"].Integer()}};
        for (auto& [name, table] : save["LocalLeaderboard"]["Leaderboards"].Members())
            for (const Json& player : table["players"].Entries())
                if (player["userId"].Text() == save["Common"]["UserId"].Text())
                    earned[name] = player["score"].Integer();
        return earned;
    }
    /// With all its moves left.
    void Win() {
        game->states.SwitchToState(GameState::Match3);
        Play(6);
        game->match3.TakeRewardToPay();
        game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
        for (int second = 0; second < 60 && !game->match3.HasRewardToPay(); ++second) Play(1);
        game->storage.Save();
    }
};

TEST_F(Victory, IsWholeInEachSaveFromTheFirstOneOn) {
    const auto saving =
        game->storage.StorageSaved.Subscribe([this](const std::string& text) { saves.push_back(EarnedIn(text)); });
    for (const int level : {22, 31, 40, 64}) {
        game->progress.SetLevelNumber(level);
        game->storage.Save();
        const Earned before = saves.back();
        saves.clear();
        Win();
        const Earned all = saves.back();
        for (const char* what : {"levels", "pieces"})
            EXPECT_GT(all.at(what), before.at(what)) << what << " in " << level;
        for (auto& [what, amount] : all) {
            for (auto& save : saves)
                if (save.at("levels") > before.at("levels"))
                    EXPECT_EQ(save.at(what), amount) << what << " in " << level;
        }
        game->states.SwitchToState(GameState::Design);
        Play(3);
        AcceptAll();
        CloseWindows();
    }
}

} // namespace
