/*
 * Lets a tester start a cup, set scores, end it at a chosen place or replay a climb without
 * playing levels. Commands that set scores work on the real leaderboard and demand a cup in
 * progress; after a score change, Scored_ByCheats() corrects the places before the button is
 * redrawn. The climb is different: it rearranges a copy of the page that CupScreens builds, so the
 * standings themselves stay as they were.
 */
#include "base/Text.h"
#include "features/cups/CupController.h"
#include "features/cups/CupScreens.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameState.h"

#include <algorithm>

/// Commands with which developers test cups.
namespace Dodi {

void CupController::ForceStart() {
    EventFeature::ForceStart();
    // A cup that is in progress or completed keeps its state and scores; for it, just the arrival
    // at home is replayed.
    if (State() == CupState::Rest || State() == CupState::PreStarted) Begin_ByCheats();
    EnterMeta(GameState::Design);
}

auto CupController::GetProgress() const -> Progress {
    const bool isRunning = State() == CupState::Rest ? CanBeStarted() : State() != CupState::Completed;
    return {isRunning, Leaderboard() ? Leaderboard()->GetPlayer().score : 0};
}

std::vector<DeveloperCommand> CupController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{{"Reset", [this] { Reset_ByCheats(); }},
                                           {"20 points", [this] { SetScore_Cheats(20); }},
                                           {"Last level: 5 points", [this] { SetLastScore_Cheats(5); }},
                                           {"Climb from 20 to 10", [this] { ShowDebugMatch3Flow(20, 10, 5); }}};
    // The place is captured by value, because the command runs after the loop variable is gone.
    for (const int place : {2, 3, 10})
        commands.push_back({Base::Format("End at place {0}", place), [this, place] { EndAtPlace_Cheats(place); }});
    return commands;
}

void CupController::Scored_ByCheats() {
    CorrectPlaces(true);
    RefreshWidget();
}

void CupController::SetScore_Cheats(int score) {
    if (!Leaderboard() || State() != CupState::InProgress) return;
    Leaderboard()->SetScore(LocalLeaderboard::PlayerId(), score);
    Scored_ByCheats();
}

void CupController::AddScore_Cheats(int score) {
    if (!Leaderboard() || State() != CupState::InProgress) return;
    Leaderboard()->SubmitPlayerScore(score);
    Scored_ByCheats();
}

void CupController::EndAtPlace_Cheats(int place) {
    auto* table = Leaderboard();
    // Place 1 is refused because the code below needs an opponent ahead of the player:
    // players.back() on an empty list is undefined.
    if (!table || State() != CupState::InProgress || place < 2) return;
    auto players = table->LivePlayers();
    if (place > std::ssize(players)) return;
    if (PlayerPlace() != place) {
        std::erase_if(players, [](auto& player) { return player.userId == LocalLeaderboard::PlayerId(); });
        players.resize(static_cast<std::size_t>(place - 1)); // opponents who will be ahead of the player
        // For place 3 with opponents at 50, 40 and 30, the first two rise to 52 and 42, and the
        // player gets 41. The third stays at 30, so nobody slips in between.
        for (const auto& opponent : players) table->SetScore(opponent.userId, opponent.score + 2);
        table->SetScore(LocalLeaderboard::PlayerId(), players.back().score + 1);
    }
    CompleteCurrentEvent();
}

void CupController::Reset_ByCheats() {
    Rest();
    ShowStartWindow();
}

void CupController::OnBalanceCheatChanged() {
    if (auto* table = Leaderboard()) table->SetDifficulty(Difficulty(), 0);
}

void CupController::SetLastScore_Cheats(int score) { Screens().SetNewPoints(score); }

void CupController::ShowDebugMatch3Flow(int fromPosition, int toPosition, int cups) {
    Screens().ShowClimb_ByCheats(fromPosition, toPosition, cups);
}

void CupScreens::ShowClimb_ByCheats(int fromPosition, int toPosition, int points) {
    game.ui.Windows->Show<LeaderboardWindow>(kind.leaderboardWindow, [=, this](auto* window) {
        LeaderboardPage page = Page();
        auto& players = page.players;
        const auto player =
            std::ranges::find(players, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
        if (!window || player == players.end()) return;
        const auto target = players.begin() + std::clamp(toPosition, 1, static_cast<int>(players.size())) - 1;
        // Moves the player's row to the target and shifts the rows between by one. From index 4 to
        // index 1, the rows 1 to 3 become 2 to 4, and their order stays the same.
        if (target < player)
            std::rotate(target, player, player + 1);
        else
            std::rotate(player, player + 1, target + 1);
        // Places and scores must fit the new order. With 30 rows and 5 points, the scores fall
        // from 35 in the first row to 6 in the last.
        for (std::size_t i = 0; i < players.size(); ++i) {
            players[i].position = static_cast<int>(i) + 1;
            players[i].score = static_cast<int>(players.size() - i) + points;
        }
        page.previousPlace = fromPosition;
        page.newPoints = points; // the window stays open until the player closes it, even if the cup is over
        page.isOver = false;
        page.button = LeaderboardPage::Button::None;
        page.hasRules = false;
        page.wayOut = LeaderboardPage::WayOut::Cross;
        window->Show(page);
    });
}

} // namespace Dodi
