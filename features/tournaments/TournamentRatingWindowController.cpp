/*
 * Runs the standings window of one tournament, from the countdown before it begins to the claim of
 * its prize. Show() and Join() set which tournament is meant, and Open() then passes a callback
 * that connects the window's signals and fills it. While `joining` is set, the page describes a
 * tournament without a stored record; when the countdown ends, PlayTournament() supplies one and
 * `shownTournament` takes its id. Pages are built anew from the record, its model and its
 * leaderboard, so the controller keeps an id instead of a pointer to the record.
 */
#include "features/tournaments/TournamentRatingWindowController.h"

#include "app/economy/Currencies.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/common/InstructionWindow.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/tournaments/TournamentWindows.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Counter.h"

namespace Dodi {

using Base::Format;

namespace {

constexpr const char *WindowName = "TournamentRatingWindow", *CountdownName = "TournamentCountdown";

} // namespace

TournamentRatingWindowController::TournamentRatingWindowController(MainManager& game, TournamentManager& tournaments,
                                                                   const TournamentFeatureConfig& config,
                                                                   TournamentsStorage& save,
                                                                   std::function<void()> playLevel)
    : game(game), tournaments(tournaments), config(config), save(save), playLevel(std::move(playLevel)) {}

// The state is set before Open(), because Fill() reads it. Clearing `joining` also disarms a
// countdown that may still run for another tournament.
void TournamentRatingWindowController::Show(int tournamentInstanceId, ShowingQueueType queueType, bool newIsForPrize) {
    shownTournament = tournamentInstanceId;
    isForPrize = newIsForPrize;
    joining = nullptr;
    Open(queueType);
}

/// Opens the standings and a countdown. The fee is paid when the tournament begins, so leaving before that costs
/// nothing.
void TournamentRatingWindowController::Join(const TournamentModel& model) {
    // The address of the model is kept here and in the callbacks below, so the model must live at
    // least until the countdown is over.
    joining = &model;
    isForPrize = false;
    Open(ShowingQueueType::ReplaceServed);
    game.ui.Popups->Show<TournamentCountdown>(CountdownName, [this, &model](auto* countdown) {
        const auto begin = [this, &model] {
            if (joining != &model) return; // already begun, or the player has chosen another tournament
            // Must be cleared before Refresh(), which does nothing while a tournament is being
            // joined.
            joining = nullptr;
            const auto* started = tournaments.PlayTournament(model);
            shownTournament = started ? started->TournamentInstanceId : -1;
            if (!started) return game.ui.Windows->Hide();
            Refresh();
            if (window) window->ShowStart();
        };
        // Without a countdown frame, the tournament begins at once.
        if (countdown)
            countdown->Play(begin);
        else
            begin();
    });
}

void TournamentRatingWindowController::Open(ShowingQueueType queueType) {
    game.ui.Windows->Show<LeaderboardWindow>(WindowName, queueType, [this](auto* shown) {
        window = shown;
        if (!window) return;
        // This callback can run again for a window that is already connected. Without clearing,
        // one click would then be handled twice.
        events.Clear();
        events +=
            window->InfoPressed.Subscribe([this] { InstructionWindow::Open(game.ui, "TournamentInstructionWindow"); });
        events += window->PlayPressed.Subscribe([this] { playLevel(); });
        // With `joining` cleared, a countdown that still reaches its end starts nothing, and so no
        // fee is taken.
        events += window->OnHidden.Subscribe([this] {
            joining = nullptr; // the player has left during the countdown
            game.ui.HideActiveFrame(CountdownName);
        });
        events += window->ClaimPressed.Subscribe([this] { Claim(shownTournament, *window->HardCurrencyContainer()); });
        events += window->CoinsPressed.Subscribe(
            // When the bank closes, the outer callback is called again, and updates the coins.
            [this] { game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue); });
        Fill();
    });
}

bool TournamentRatingWindowController::IsOpen() const { return game.ui.Windows->IsInQueue(WindowName); }

void TournamentRatingWindowController::Fill() {
    // During the countdown the fee is subtracted only on display: with 500 coins and a fee of 100
    // the window shows 400. This agrees with the count that the fee's flight has left on the
    // tournament screen.
    const int fee = joining ? joining->EntryFee : 0;
    window->HardCurrencyContainer()->SetCount(game.currencies.GetHardCurrency() - fee);
    if (joining) {
        // A temporary record with no active players, which PageOf() and PlayersOf() take as "not
        // begun yet".
        TournamentInfo upcoming;
        upcoming.TournamentModelId = joining->Id;
        window->Show(PageOf(upcoming));
    } else if (const auto* tournament = save.FindTournament(shownTournament)) {
        // A missing model is logged, but the page is still shown, without prizes and free places.
        if (!config.FindTournament(tournament->TournamentModelId))
            Engine::Log::Error(Format("Tournament {0} Config not found ", tournament->TournamentModelId));
        window->Show(PageOf(*tournament));
    } else {
        Engine::Log::Error(Format("Tournament {0} Info not found ", shownTournament));
    }
}

void TournamentRatingWindowController::Refresh() {
    if (!window || !window->IsActive() || joining) return;
    const auto* tournament = save.FindTournament(shownTournament);
    if (tournament && tournaments.Board(*tournament))
        window->Refresh(PageOf(*tournament)); // otherwise the window keeps its content
    tournaments.OnUserLooksAtTournaments();
}

// Joins the leaderboard with free places up to the capacity of the model. With a capacity of 5 and
// 3 players on the board, places 4 and 5 are added as free. If the model is unknown, the capacity
// is 0 and none are added.
std::vector<LeaderboardPlayerResultInfo>
TournamentRatingWindowController::PlayersOf(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const auto* board = tournaments.Board(tournament);
    const int capacity = model ? model->PlayerCapacity : 0;
    std::vector<LeaderboardPlayerResultInfo> players;
    if (board) players = board->GetLeaderboard(0, capacity);
    for (auto& player : players) player.RemoveOpponentColors();
    // Replaces whatever the board gave with the player alone at place 1; the loop below then adds
    // the free places from 2 on.
    if (tournament.ActivePlayers.empty()) { // the tournament has not begun yet
        players = {LeaderboardPlayerResultInfo::OfPlayer()};
        players.front().position = 1;
    }
    while (!tournament.Completed() && std::ssize(players) < capacity) {
        LeaderboardPlayerResultInfo freePlace;
        freePlace.position = static_cast<int>(players.size()) + 1;
        players.push_back(std::move(freePlace));
    }
    return players;
}

LeaderboardPage TournamentRatingWindowController::PageOf(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const bool hasBegun = !tournament.ActivePlayers.empty();
    LeaderboardPage page;
    page.competition = std::to_string(tournament.TournamentInstanceId);
    page.players = PlayersOf(tournament);
    if (model) page.prizes = model->Prizes();
    // Before the beginning, the full duration is shown, as no time has been used yet.
    const Base::TimeSpan timeLeft =
        !hasBegun && model ? model->CalibrationDuration() : tournaments.TimeToComplete(tournament);
    page.isOver = tournament.Completed();
    // The player's own time can be over while opponents still play; the text then says that the
    // results are awaited.
    const char* atEnd = page.isOver ? "tournament.completed" : "tournament.waiting";
    // The text is made once, and the function returns this same text each time. The clock moves on
    // only when Refresh() builds a new page.
    page.timeLeft = [text = GetTimeString(timeLeft, {.atEnd = Engine::Translate(atEnd)})] { return text; };
    page.begins = LeaderboardPage::Begins::WithThePlayerLast;
    using enum LeaderboardPage::Button;
    // Compares addresses, so the caller must pass the stored record: a copy would not be
    // recognized as the current tournament.
    const bool isCurrent = &tournament == tournaments.GetCurrentPlayingTournament();
    // The order matters: a prize that can be claimed comes before playing, and leaving is what
    // remains.
    page.button = !hasBegun ? None : tournament.Reward.CanClaim() ? Claim : isCurrent ? Play : Leave;
    if (!hasBegun || isForPrize) page.wayOut = LeaderboardPage::WayOut::BackButton;
    page.hasRules = !isForPrize;
    return page;
}

// After the end of the week several prizes can be paid at once: 100 and 50 become one flight of
// 150 coins. If nothing was paid, there is no flight.
void TournamentRatingWindowController::Claim(int tournamentInstanceId, MetaScreenStatisticsContainer& counter) {
    int sum = 0;
    for (const RewardInfo& reward : tournaments.ClaimRewards(tournamentInstanceId)) sum += reward.Amount;
    if (sum == 0) return;
    Refresh();
    const auto paid = lifetime.Guard([this] { game.currencies.NotifyCurrenciesUpdated(); });
    game.ui.Popups->Show<TournamentRewardsWindow>(TournamentRewardsWindow::Name, [&counter, sum, paid](auto* coins) {
        if (coins) coins->PlayIncreaseCoinsAnimation(counter, sum, paid);
    });
}

} // namespace Dodi
