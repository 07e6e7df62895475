#include "features/tickets/TicketsScreens.h"

#include "engine/text/Languages.h"
#include "features/common/InstructionWindow.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/tickets/TicketsTournament.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"

#include <utility>

namespace Dodi {

TicketsScreens::TicketsScreens(MainManager& game, TicketsTournamentEventController& tickets, EventButton& button,
                               const TicketsTournamentEventConfig& config)
    : CupScreens(game, tickets, button, config), tickets(tickets), config(config) {}

static constexpr const char* RulesName = "TicketsInstructionWindow";

std::vector<std::string> TicketsScreens::Windows() const {
    auto windows = CupScreens::Windows();
    windows.push_back(RulesName);
    return windows;
}

Engine::Routine TicketsScreens::Join(Engine::Completion<Shown> done) {
    if (tickets.State() != CupState::PreStarted) { // the event is only announced
        co_await CupScreens::Join(done);
        co_return;
    }
    PaidRewards gift = StartGift(); // the player's time starts after the gift has landed
    gift.isPaidLater = true;
    co_await RewardsWindow::Taken(game, std::move(gift));
    co_await Begin(done);
}

Engine::Routine TicketsScreens::Begin(Engine::Completion<Shown> done) {
    if (tickets.HasBegun()) co_return done(Shown::Something);
    tickets.StartPlaying();
    RefreshWidget();
    const auto location = [this] { return std::pair(game.states.State(), game.ui.Tabs->Served()); };
    const auto startLocation = location();
    co_await Engine::Seconds(0.4); // time to see the gift in its counter
    const bool hasPlayerMovedOn = game.ui.IsCovered() || game.states.IsStateSwitching() || location() != startLocation;
    if (hasPlayerMovedOn) co_return done(Shown::Something);
    co_await ChooseAvatarController::CheckPlayerAvatar(game.ui);
    co_await ShowTable(done);
}

void TicketsScreens::ShowInfo(std::function<void()>) { InstructionWindow::Open(game.ui, RulesName); }

// --- below the windows of levels

void TicketsScreens::ShowPanel(LevelWindow window, Engine::SceneObject& place) {
    const auto fill = [this, window](auto& content) { FillPanel(window, content); };
    const auto onPressed = [this] {
        if (tickets.State() == CupState::PreStarted) ShowStartWindow();
        if (tickets.State() == CupState::Completed) ShowLeaderboardWindow();
    };
    const std::string panelTemplate = config.BriefingConfig.TemplateOr(StandingsPanel::DefaultTemplate);
    panelEvents = StandingsPanel::Add(window, place, "features/tickets/Tickets", panelTemplate, fill, onPressed);
}

/// Fills the panel. After a victory it still shows the standings when the time is over, because the prize is taken at
/// home.
void TicketsScreens::FillPanel(LevelWindow window, StandingsPanel::Content& content) const {
    const bool isOver = tickets.State() == CupState::Completed;
    content.time = TimeText()();
    content.lines = config.PlayersCount;
    content.invitation = Engine::Translate(isOver ? "tickets.claim" : "tickets.invitation");
    content.button = isOver ? "m3_get" : "Play";
    content.isClickable = false; // invitations are only accepted with the button
    const bool isSeen = tickets.State() == CupState::InProgress || (isOver && window == LevelWindow::Victory);
    const auto* table = isSeen ? tickets.Leaderboard() : nullptr;
    if (!table) return;
    content.players = table->GetLeaderboard(0, config.PlayersCount);
    // The last row of the panel is for the player, however far down they are.
    if (const auto player = table->GetPlayer(); player.position > config.PlayersCount)
        content.players.push_back(player);
}

} // namespace Dodi
