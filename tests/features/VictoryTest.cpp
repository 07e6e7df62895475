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

#include <cstdlib>
#include <sstream>

using namespace Dodi;
using Engine::Json;

namespace {

/// Many close the game while a victory is celebrated. All that counts levels is running.
struct Victory : GameWithFeatures {
    /// All that a save says, by where it stands.
    using Facts = std::map<std::string, std::string>;
    std::vector<Facts> saves; // each of them may be the last one

    Victory() {
        game->progress.SetLevelNumber(64);
        for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // he is no newcomer
        SetClock(Base::DateTime(2026, 12, 25, 9));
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
    static void Read(const Json& json, const std::string& place, Facts& facts) {
        for (auto& [name, value] : json.Members()) Read(value, place + "." + name, facts);
        int number = 0;
        for (const Json& entry : json.Entries()) Read(entry, place + "." + std::to_string(number++), facts);
        if (json.Members().empty() && json.Entries().empty()) facts[place] = json.ToText();
    }
    /// What follows the clock, and what was for the next try at this level.
    static bool IsOfTheMoment(const std::string& place) {
        return place.find("Time") != place.npos || place.starts_with(".BonusOutOfMoves.");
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

/// LEVELS plays others.
TEST_F(Victory, IsWholeInEachSaveFromTheFirstOneOn) {
    const auto saving = game->storage.StorageSaved.Subscribe([this](const std::string& text) {
        saves.emplace_back();
        Read(*Json::Parse(text), "", saves.back());
    });
    const char* const wanted = std::getenv("LEVELS");
    std::istringstream levels(wanted ? wanted : "22 31 40 64");
    for (int level = 0; levels >> level;) {
        game->progress.SetLevelNumber(level);
        game->storage.Save();
        const Facts before = saves.back();
        saves.clear();
        Win();
        const Facts all = saves.back();
        const auto count = [](const Facts& save, const char* what) { return std::atoi(save.at(what).c_str()); };
        for (const char* what : {".Match3.Match3LevelsPlayed", ".CascadeEvent.TotalProgress"})
            EXPECT_GT(count(all, what), count(before, what)) << what << " in " << level;
        for (auto& save : saves) {
            if (save.at(".Match3.Match3LevelsPlayed") == before.at(".Match3.Match3LevelsPlayed")) continue;
            for (auto& [place, value] : all) {
                if (IsOfTheMoment(place)) continue;
                const auto known = save.find(place);
                const std::string was = known == save.end() ? "nothing" : known->second;
                EXPECT_EQ(was, value) << place << " in " << level;
            }
        }
        game->states.SwitchToState(GameState::Design);
        Play(3);
        AcceptAll();
        Play(3); // he may have accepted the way to the merge board
        LeaveBoard();
        CloseWindows();
    }
}

} // namespace
