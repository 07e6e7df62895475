/*
 * Lets the player choose a tournament, join it, or take the prize of an earlier one. FillCards()
 * turns either the available models or the saved records into cards, so a card's id is a model id
 * on one tab and an instance id in the history; the click handlers check the tab before they use
 * it. Joining leads from TryPlayTournament() through the flight of the fee and the avatar check to
 * the rating window, which starts the tournament after its countdown. The fee is taken there, so
 * every step before it can still be abandoned.
 */
#include "features/tournaments/TournamentScreenController.h"

#include "app/economy/Currencies.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "features/common/InstructionWindow.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/tournaments/TournamentDtoMapper.h"
#include "features/tournaments/TournamentRatingWindowController.h"
#include "features/tournaments/TournamentWindows.h"
#include "meta/MainManager.h"
#include "meta/match3/Match3Progress.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "widgets/Counter.h"

#include <algorithm>

namespace Dodi {

using Base::Format;

namespace {

constexpr const char *ScreenName = "TournamentScreen", *PopupName = "PlayTournamentPopup";

// A fee of 0 is written as the word for "free" instead of a number.
std::string FeeText(const TournamentModel& model) {
    return model.EntryFee > 0 ? std::to_string(model.EntryFee) : Engine::Translate("common.free");
}
// The duration is given in minutes: 300 seconds are shown as 5.
std::string DetailsOf(const TournamentModel& model) {
    return Format(Engine::Translate("tournament.details"), model.PlayerCapacity, model.CalibrationDurationSeconds / 60);
}

} // namespace

TournamentScreenController::TournamentScreenController(MainManager& game, TournamentManager& tournaments,
                                                       const TournamentFeatureConfig& config, TournamentsStorage& save,
                                                       TournamentRatingWindowController& rating)
    : game(game), tournaments(tournaments), config(config), save(save), rating(rating) {}

void TournamentScreenController::ShowScreen(ShowingQueueType queueType) {
    game.ui.Windows->Show<TournamentScreen>(ScreenName, queueType, [this](auto* shown) {
        screen = shown;
        if (!screen) return;
        // The callback runs again after a visit to the bank, so the old subscriptions are dropped
        // first; otherwise a click would be handled twice.
        screenEvents.Clear();
        screenEvents += screen->TabChanged.Subscribe([this] { FillCards(); });
        // The end of a tournament changes its record, so only the history has to be filled again.
        screenEvents += tournaments.TournamentsEnded.Subscribe([this] {
            if (screen && screen->CurrentTabIsHistory()) FillCards();
        });
        screenEvents += screen->CoinsPressed.Subscribe([this] { ShowBank(); });
        screenEvents +=
            screen->InfoPressed.Subscribe([this] { InstructionWindow::Open(game.ui, "TournamentInstructionWindow"); });
        screenEvents += screen->CardClicked.Subscribe([this](int id) { CardClicked(id); });
        screenEvents += screen->ActionClicked.Subscribe([this](int id) { ActionClicked(id); });
        screen->GoldWidget().SetCount(game.currencies.GetHardCurrency());
        FillCards();
    });
}

bool TournamentScreenController::IsOpen() const { return game.ui.Windows->IsInQueue(ScreenName); }

// When the week is over, the popup and the screen are hidden. A fee that is still flying then
// leads nowhere, because `join` in TryPlayTournament() checks that the screen is active.
void TournamentScreenController::Refresh() {
    if (!tournaments.Event.IsActiveEvent())
        for (const char* name : {PopupName, ScreenName}) game.ui.HideActiveFrame(name);
    if (!screen || !screen->IsActive()) return;
    screen->SetNotify(save.FindUnclaimed());
    tournaments.OnUserLooksAtTournaments();
}

// --- cards

void TournamentScreenController::FillCards() {
    // Needs an existing screen, as it is read without a check. The reward mark is set on both
    // tabs, so the player sees it without opening the history.
    std::vector<TournamentCardData> cards;
    if (screen->CurrentTabIsHistory())
        cards = HistoryCards();
    else
        for (const auto* model : tournaments.AvailableTournaments()) cards.push_back(CardOf(*model));
    screen->Show(cards);
    screen->SetNotify(save.FindUnclaimed());
}

/// Returns the running tournaments first, and then those that are over, each with the latest one on top.
std::vector<TournamentCardData> TournamentScreenController::HistoryCards() const {
    std::vector<TournamentCardData> cards;
    // Goes from the back, where the latest records are.
    for (auto tournament = save.Tournaments.rbegin(); tournament != save.Tournaments.rend(); ++tournament) {
        if (tournament->EventId != save.WeeklyEventSave.InstanceID) continue;
        // A tournament that has left the config keeps its card as long as its prize can be
        // claimed.
        const bool isKnown = config.FindTournament(tournament->TournamentModelId) || tournament->Reward.CanClaim();
        const bool hasCard = isKnown && tournaments.Board(*tournament);
        if (hasCard)
            cards.push_back(CardOf(*tournament));
        else
            Engine::Log::Error("Leaderboard data not found for tournament " + tournament->LeaderboardId);
    }
    // The stable partition keeps the order inside both groups and returns the second one. If C and
    // A are over and B is running, then C, B, A becomes B, C, A, with headings above B and C.
    const auto completed =
        std::ranges::stable_partition(cards, [this](auto& card) { return !save.FindTournament(card.Id)->Completed(); });
    // The two beginnings differ only if at least one tournament is running. Without cards they are
    // equal, and no heading is set.
    if (completed.begin() != cards.begin()) cards.front().heading = Engine::Translate("tournament.heading.current");
    if (!completed.empty()) completed.front().heading = Engine::Translate("tournament.heading.completed");
    return cards;
}

TournamentCardData TournamentScreenController::CardOf(const TournamentModel& model) const {
    TournamentCardData card{.Id = model.Id, .name = model.Name(), .details = DetailsOf(model)};
    // The card shows the sum of all places: prizes of 100, 50 and 25 give 175.
    for (auto& reward : model.PrizePlaceRewards) card.prize += reward.Amount;
    card.button = FeeText(model);
    card.hasFee = model.EntryFee > 0;
    // `unlockLevel` is set only while the player is below the level. Left at 0, it tells the card
    // that it is not locked.
    const int level = model.MinLevelForStart.Match3LevelIndex;
    if (game.progress.CurrentMatch3LevelIndex() < level) card.unlockLevel = level;
    card.needTutorial = model.IsTutorial;
    return card;
}

TournamentCardData TournamentScreenController::CardOf(const TournamentInfo& tournament) const {
    // If the model is gone, a default one takes its place, so that the record can still be mapped
    // and shown.
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const TournamentInfoDto info = TournamentDtoMapper::ToDto(tournament, model ? *model : TournamentModel());
    TournamentCardData card{.Id = info.TournamentInstanceId, .name = info.TournamentName, .details = ""};
    // PlayerPlace() gives 1 if the place is unknown. The card takes a place above 0 as the sign of
    // a joined tournament, and 0 as that of an offer.
    card.place = tournaments.PlayerPlace(tournament);
    // A running tournament returns here with neither prize nor button text, and TournamentCard
    // hides its button when the text is empty.
    if (!info.Completed) {
        card.details = Format(Engine::Translate("tournament.running"), info.ActivePlayersCount, info.PlayersCapacity);
        return card;
    }
    const auto& reward = info.RewardStateDto.RewardInfo;
    card.details = Engine::Translate(reward ? "tournament.won" : "tournament.lost") + "\n" +
                   info.EndDateTime.ToText("dd.MM.yyyy") + ", " +
                   Format(Engine::Translate("tournament.players"), info.PlayersCapacity);
    card.prize = reward ? reward->Amount : 0;
    if (info.RewardStateDto.CanClaim()) card.button = Engine::Translate("m3_get");
    return card;
}

void TournamentScreenController::CardClicked(int id) {
    if (screen->CurrentTabIsHistory()) return rating.Show(id, ShowingQueueType::OutOfQueue);
    const auto* model = config.FindTournament(id);
    if (model) ShowDetails(*model);
}

void TournamentScreenController::ActionClicked(int id) {
    if (screen->CurrentTabIsHistory()) {
        rating.Claim(id, screen->GoldWidget());
        // Filled again because the claim has changed the records: the card must not go on offering
        // a prize that was paid.
        return FillCards();
    }
    if (const auto* model = config.FindTournament(id)) TryPlayTournament(*model);
}

// The callbacks keep a reference to the model, so it must outlive the popup; the caller takes it
// from the config.
void TournamentScreenController::ShowDetails(const TournamentModel& model) {
    game.ui.Popups->Show<PlayTournamentPopup>(PopupName, [this, &model](auto* popup) {
        if (!popup) return;
        popup->Fill(model.Name(), DetailsOf(model), model.EntryFee, model.Prizes());
        popupEvents.Clear();
        popupEvents += popup->PlayPressed.Subscribe([this, &model] { TryPlayTournament(model); });
    });
}

void TournamentScreenController::ShowBank() const {
    // When the bank closes, the callback in ShowScreen() is called again, and updates the coins.
    game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue);
}

// --- joining

void TournamentScreenController::TryPlayTournament(const TournamentModel& model) {
    // The coins fly to this button, so without a card for the model nothing happens.
    auto* const button = screen ? screen->EnterButton(model.Id) : nullptr;
    if (!button) return;
    // An early check, before the flight begins. PlayTournament() has the last word, because the
    // week can end or the coins can change until the countdown is over.
    if (!tournaments.CanPayEntryFee(model)) return ShowBank();
    // Runs when the fee has landed, or directly if there is none.
    const auto join = [this, &model] {
        if (!screen->IsActive()) return; // the player has left, or the week is over
        ChooseAvatarController::CheckPlayerAvatar(
            game.ui, [this, &model] { rating.Join(model); }, game.ui.Popups.get(), ShowingQueueType::OutOfQueue);
    };
    if (model.EntryFee == 0) return join();
    game.ui.Popups->Show<TournamentRewardsWindow>(
        TournamentRewardsWindow::Name, [this, fee = model.EntryFee, button, join](auto* coins) {
            if (coins) coins->PlayDecreaseCoinsAnimation(screen->GoldWidget(), *button, fee, join);
        });
}

} // namespace Dodi
