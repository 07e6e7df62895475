#include "features/tournaments/TournamentEventFeatureController.h"

#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "features/common/InstructionWindow.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/tournaments/TournamentDtoMapper.h"
#include "features/tournaments/TournamentWindows.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Counter.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Base::Format;
using Base::TimeSpan;
using Engine::App;

namespace {

constexpr const char* Picture = "features/tournaments/Tournament";
constexpr const char *ScreenName = "TournamentScreen", *PopupName = "PlayTournamentPopup",
                     *RatingName = "TournamentRatingWindow", *AnnouncementName = "TournamentStartWindow",
                     *RewardsName = "TournamentRewardWindow", *CountdownName = "TournamentCountdown";

std::string FeeText(const TournamentModel& model) {
    return model.EntryFee > 0 ? std::to_string(model.EntryFee) : Engine::Translate("common.free");
}
std::string DetailsOf(const TournamentModel& model) {
    return Format(Engine::Translate("tournament.details"), model.PlayerCapacity, model.CalibrationDurationSeconds / 60);
}

} // namespace

TournamentEventFeatureController::TournamentEventFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                                   const TournamentFeatureConfig& config)
    : GameFeature("TournamentEventFeatureController", game, config), Tournaments(game, leaderboards, config, save) {}

void TournamentEventFeatureController::End() { button.Close(); }

// --- all the time

void TournamentEventFeatureController::Update() {
    EndTurn();
    if (!updates.IsDue(game.now())) return;
    Tournaments.Event.IsAtAnyTime = CheatActivated();
    Tournaments.RefreshSelf();
    RefreshWindows();
    RefreshWidget();
}

/// The next feature's turn comes when the player has closed the last window, but not when he has gone to play.
void TournamentEventFeatureController::EndTurn() const {
    if (!turn) return;
    const bool hasLeft = game.states.State() != GameState::Design;
    const bool isOver = !game.ui.Windows->IsInQueue(ScreenName) && !game.ui.Windows->IsInQueue(RatingName);
    if (isOver || hasLeft) turn(hasLeft ? Shown::EndsTheChain : Shown::Nothing);
}

void TournamentEventFeatureController::RefreshWindows() {
    const bool seesScreen = screen && screen->IsActive(), seesRating = rating && rating->IsActive() && !joining;
    if (!Tournaments.Event.IsActiveEvent())
        for (const char* name : {PopupName, ScreenName}) game.ui.HideActiveFrame(name);
    if (seesScreen) screen->SetNotify(save.FindUnclaimed());
    const auto* shown = save.FindTournament(shownTournament);
    if (seesRating && shown && Tournaments.Board(*shown)) rating->Refresh(PageOf(*shown)); // else it keeps the last one
    if (seesScreen || seesRating) Tournaments.OnUserLooksAtTournaments();
}

void TournamentEventFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    if (!Tournaments.Event.IsInProcess()) return void(button.Show(Hidden));
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    const TimeSpan left =
        playing ? Tournaments.TimeToComplete(*playing) : save.WeeklyEventSave.EndDateTime() - game.now();
    const std::string time = GetTimeString(Tournaments.Event.IsActiveEvent() ? left : TimeSpan(),
                                           {.atEnd = Engine::Translate("tournament.completed")});
    button.Show(
        Counting, [time] { return time; }, Tournaments.NeedNotify() ? 1 : 0);
}

void TournamentEventFeatureController::WidgetPressed() {
    if (const auto* playing = Tournaments.GetCurrentPlayingTournament())
        ShowRating(playing->TournamentInstanceId);
    else if (Tournaments.Event.IsActiveEvent())
        ShowScreen();
    else if (const auto* won = save.FindUnclaimed())
        ShowRating(won->TournamentInstanceId);
}

// --- for developers

auto TournamentEventFeatureController::GetProgress() const -> Progress {
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    const auto* board = playing ? Tournaments.Board(*playing) : nullptr;
    return {Tournaments.Event.IsActiveEvent(), board ? board->GetPlayer().score : 0};
}

void TournamentEventFeatureController::AddScore_ByCheats(int score) {
    const auto free = Tournaments.AvailableTournaments();
    if (!Tournaments.GetCurrentPlayingTournament() && !free.empty()) Tournaments.PlayTournament(*free.front());
    Tournaments.CompleteMatch3(true, score, 0);
}

void TournamentEventFeatureController::CompleteEvent_ByCheats() {
    for (auto& tournament : save.Tournaments) Tournaments.CompleteByCheats(tournament);
    save.WeeklyEventSave.endDateTimeTicks = game.now().Ticks();
    MarkForSaving();
}

// --- what levels bring

void TournamentEventFeatureController::CompleteMatch3(bool isWin, int pointsFactor) {
    const int score = pointsFactor * config.GetMatch3Score(game.match3.WonDifficulty());
    if (isWin && Tournaments.GetCurrentPlayingTournament()) lastSubmittedScore = score;
    Tournaments.CompleteMatch3(isWin, score, pointsFactor);
}

std::shared_ptr<Engine::Sprite> TournamentEventFeatureController::CollectionItemIcon() const {
    return Tournaments.Event.IsInProcess() ? App().content.Load<Engine::Sprite>(config.Data.FlyingChipPrefab) : nullptr;
}

void TournamentEventFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    RefreshWidget();
    if (!HasEndLevelAnimation()) return done();
    const auto chip = App().content.Load<Engine::Sprite>(config.Data.FlyingChipPrefab);
    button->Receive(chip, std::exchange(lastSubmittedScore, 0), game.multiplier.MultiplierFactor() > 1).OnEnd(done);
}

int TournamentEventFeatureController::BottomContentPriority(LevelWindow window) const {
    if (!Tournaments.Event.IsActiveEvent()) return -1;
    return window == LevelWindow::Briefing || Tournaments.GetCurrentPlayingTournament() ? 0 : -1;
}

void TournamentEventFeatureController::SetupBottomContent(LevelWindow window, Engine::SceneObject& place) {
    panelEvents.Clear();
    auto* panel = StandingsPanel::Add(place, Picture, config.Data.BriefingPanel);
    if (!panel) return;
    panelEvents += panel->Refreshing.Subscribe([this](auto& content) { FillPanel(content); });
    if (window == LevelWindow::Briefing)
        panelEvents += panel->Clicked.Subscribe([this] {
            const auto* playing = Tournaments.GetCurrentPlayingTournament();
            playing ? ShowRating(playing->TournamentInstanceId, ShowingQueueType::OutOfQueue) : ShowScreen();
        });
    panel->Refresh();
}

void TournamentEventFeatureController::FillPanel(StandingsPanel::Content& content) const {
    content.invitation = Engine::Translate("tournament.invitation");
    content.button = "Play";
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    content.leadsOn = playing != nullptr; // an invitation is only accepted with its button
    if (!playing) return;
    content.players = PageOf(*playing).players;
    content.time = GetTimeString(Tournaments.TimeToComplete(*playing));
}

// --- at home

int TournamentEventFeatureController::GetPriority() const {
    if (IsInvitationDue()) return config.ShowPriority;
    return save.FindUnclaimed() ? config.ApplyRewardPriority : std::numeric_limits<int>::min();
}

bool TournamentEventFeatureController::IsInvitationDue() const {
    return Tournaments.Event.IsActiveEvent() && save.LastPresentedTournamentId != save.WeeklyEventSave.InstanceID;
}

bool TournamentEventFeatureController::IsNeedLockInputBeforeShowChain() const {
    return Tournaments.Event.IsInProcess() &&
           (IsInvitationDue() || (save.FindUnclaimed() && !Tournaments.GetCurrentPlayingTournament()));
}

/// It takes no other feature's turn, whatever the player does in its windows.
void TournamentEventFeatureController::Show(GameState, Engine::Completion<Shown> chain) {
    const auto tell = [chain](Shown what) { chain(what == Shown::EndsTheChain ? what : Shown::Nothing); };
    const Engine::Completion<Shown> done(tell, Shown::Nothing);
    if (!Tournaments.Event.IsInProcess()) return done(Shown::Nothing);
    if (IsInvitationDue()) {
        save.LastPresentedTournamentId = save.WeeklyEventSave.InstanceID;
        MarkForSaving();
        return NoticeWindow::Open(game.ui, AnnouncementName,
                                  {.answer =
                                       [this, done](bool isAccepted) {
                                           if (!isAccepted) return done(Shown::Nothing);
                                           turn = done;
                                           ShowScreen(ShowingQueueType::EndOfQueue);
                                       }},
                                  ShowingQueueType::EndOfQueue);
    }
    const auto* won = save.FindUnclaimed();
    if (!won || Tournaments.GetCurrentPlayingTournament()) return done(Shown::Nothing);
    turn = done;
    ShowRating(won->TournamentInstanceId, ShowingQueueType::EndOfQueue, true);
}

// --- the screen

void TournamentEventFeatureController::ShowScreen(ShowingQueueType way) {
    game.ui.Windows->Show<TournamentScreen>(ScreenName, way, [this](auto* shown) {
        screen = shown;
        if (!screen) return;
        screenEvents.Clear();
        screenEvents += screen->TabChanged.Subscribe([this] { FillScreen(); });
        screenEvents += screen->CoinsPressed.Subscribe([this] { ShowBank(); });
        screenEvents +=
            screen->InfoPressed.Subscribe([this] { InstructionWindow::Open(game.ui, "TournamentInstructionWindow"); });
        screenEvents += screen->CardClicked.Subscribe([this](int id) { CardClicked(id); });
        screenEvents += screen->ActionClicked.Subscribe([this](int id) { ActionClicked(id); });
        screenEvents += screen->OnHidden.Subscribe([this] { SkipCoins(); });
        FillScreen();
    });
}

void TournamentEventFeatureController::FillScreen() {
    FillCards();
    if (screen) screen->GoldWidget().SetCount(game.currencies.GetHardCurrency());
}

void TournamentEventFeatureController::FillCards() {
    if (!screen) return;
    std::vector<TournamentCardData> cards;
    if (screen->CurrentTabIsHistory()) {
        for (auto tournament = save.Tournaments.rbegin(); tournament != save.Tournaments.rend(); ++tournament) {
            if (tournament->EventId != save.WeeklyEventSave.InstanceID) continue;
            const bool isKnown = config.FindTournament(tournament->TournamentModelId) || tournament->Reward.CanClaim();
            const bool hasCard = isKnown && Tournaments.Board(*tournament);
            hasCard ? cards.push_back(CardOf(*tournament))
                    : Engine::Log::Error("Leaderboard data not found for tournament " + tournament->LeaderboardId);
        }
        const auto completed = std::ranges::stable_partition(
            cards, [this](auto& card) { return !save.FindTournament(card.Id)->Completed(); });
        if (completed.begin() != cards.begin()) cards.front().heading = Engine::Translate("tournament.heading.current");
        if (!completed.empty()) completed.front().heading = Engine::Translate("tournament.heading.completed");
    } else {
        for (const auto* model : Tournaments.AvailableTournaments()) cards.push_back(CardOf(*model));
    }
    screen->Show(cards);
    screen->SetNotify(save.FindUnclaimed());
}

TournamentCardData TournamentEventFeatureController::CardOf(const TournamentModel& model) const {
    TournamentCardData card{.Id = model.Id, .name = model.Name(), .details = DetailsOf(model)};
    for (auto& reward : model.PrizePlaceRewards) card.prize += reward.Amount;
    card.button = FeeText(model);
    card.hasFee = model.EntryFee > 0;
    const int level = model.MinLevelForStart.Match3LevelIndex;
    if (game.progress.CurrentMatch3LevelIndex() < level) card.unlockLevel = level;
    card.needTutorial = model.IsTutorial;
    return card;
}

TournamentCardData TournamentEventFeatureController::CardOf(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const TournamentInfoDto info = TournamentDtoMapper::ToDto(tournament, model ? *model : TournamentModel());
    TournamentCardData card{.Id = info.TournamentInstanceId, .name = info.TournamentName, .details = ""};
    card.place = Tournaments.PlayerPlace(tournament);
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

void TournamentEventFeatureController::CardClicked(int id) {
    if (screen->CurrentTabIsHistory()) return ShowRating(id, ShowingQueueType::OutOfQueue);
    const auto* model = config.FindTournament(id);
    if (model) ShowDetails(*model);
}

void TournamentEventFeatureController::ActionClicked(int id) {
    if (screen->CurrentTabIsHistory()) return Claim(id);
    const auto* model = config.FindTournament(id);
    if (!model) return;
    if (model->IsTutorial) Tournaments.TutorialStepCompleted(1);
    TryPlayTournament(*model);
}

void TournamentEventFeatureController::ShowDetails(const TournamentModel& model) {
    game.ui.Popups->Show<PlayTournamentPopup>(PopupName, [this, &model](auto* popup) {
        if (!popup) return;
        popup->Fill(model.Name(), DetailsOf(model), model.EntryFee, model.Prizes());
        popupEvents.Clear();
        popupEvents += popup->PlayPressed.Subscribe([this, &model] { TryPlayTournament(model); });
    });
}

void TournamentEventFeatureController::ShowBank() {
    game.bank.ShowBankWindow(false, ShowingQueueType::OutOfQueue, {}, [this] { FillScreen(); });
}

// --- a tournament

void TournamentEventFeatureController::TryPlayTournament(const TournamentModel& model) {
    auto* const button = screen ? screen->EnterButton(model.Id) : nullptr;
    if (!button) return;
    if (!Tournaments.CanPayEntryFee(model)) return ShowBank();
    const auto join = [this, &model] {
        if (!screen->IsActive()) return; // he has left, or the week has ended meanwhile
        ChooseAvatarController::CheckPlayerAvatar(
            game.ui, [this, &model] { Join(model); }, game.ui.Popups.get(), ShowingQueueType::OutOfQueue);
    };
    if (model.EntryFee == 0) return join();
    game.ui.Popups->Show<TournamentRewardsWindow>(RewardsName, [this, fee = model.EntryFee, button, join](auto* coins) {
        if (coins) coins->PlayDecreaseCoinsAnimation(screen->GoldWidget(), *button, fee, join);
    });
}

/// The fee is taken when it begins: who leaves before that has lost nothing.
void TournamentEventFeatureController::Join(const TournamentModel& model) {
    joining = &model;
    isShownForPrize = false;
    OpenRating(ShowingQueueType::ReplaceServed);
    game.ui.Popups->Show<TournamentCountdown>(CountdownName, [this, &model](auto* countdown) {
        const auto begin = [this, &model] {
            if (joining != &model) return; // it has begun, or he has chosen another one
            joining = nullptr;
            const auto* begun = Tournaments.PlayTournament(model);
            shownTournament = begun ? begun->TournamentInstanceId : -1;
            if (!begun) return game.ui.Windows->Hide();
            RefreshWindows();
            if (rating) rating->ShowStart();
        };
        countdown ? countdown->Play(begin) : begin();
    });
}

void TournamentEventFeatureController::ShowRating(int tournamentInstanceId, ShowingQueueType way, bool isForPrize) {
    shownTournament = tournamentInstanceId;
    isShownForPrize = isForPrize;
    joining = nullptr;
    OpenRating(way);
}

void TournamentEventFeatureController::OpenRating(ShowingQueueType way) {
    game.ui.Windows->Show<LeaderboardWindow>(RatingName, way, [this](auto* shown) {
        rating = shown;
        if (!rating) return;
        ratingEvents.Clear();
        ratingEvents +=
            rating->InfoPressed.Subscribe([this] { InstructionWindow::Open(game.ui, "TournamentInstructionWindow"); });
        ratingEvents += rating->PlayPressed.Subscribe([this] { PlayLevel(); });
        ratingEvents += rating->OnHidden.Subscribe([this] {
            joining = nullptr; // he has left before it has begun
            game.ui.HideActiveFrame(CountdownName);
            SkipCoins();
        });
        ratingEvents += rating->ClaimPressed.Subscribe([this] { Claim(shownTournament); });
        ratingEvents += rating->CoinsPressed.Subscribe([this] { ShowBank(); }); // it is filled anew after that
        rating->HardCurrencyContainer()->SetCount(game.currencies.GetHardCurrency() -
                                                  (joining ? joining->EntryFee : 0));
        if (joining) {
            TournamentInfo first;
            first.TournamentModelId = joining->Id;
            rating->Show(PageOf(first));
        } else if (auto* tournament = save.FindTournament(shownTournament)) {
            if (!config.FindTournament(tournament->TournamentModelId))
                Engine::Log::Error(Format("Tournament {0} Config not found ", tournament->TournamentModelId));
            rating->Show(PageOf(*tournament));
        } else {
            Engine::Log::Error(Format("Tournament {0} Info not found ", shownTournament));
        }
    });
}

/// Places that nobody has taken yet are seen for as long as somebody may come.
LeaderboardPage TournamentEventFeatureController::PageOf(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const auto* board = Tournaments.Board(tournament);
    const int capacity = model ? model->PlayerCapacity : 0;
    LeaderboardPage page;
    if (board) page.players = board->GetLeaderboard(0, capacity);
    for (auto& player : page.players) player.ShowPlainOpponent();
    if (tournament.ActivePlayers.empty()) // it has not begun
        page.players = {{LocalLeaderboard::PlayerId(), CommonSavedData::ProfileName(), "",
                         CommonSavedData::ProfileAvatar(), CommonSavedData::ProfileFrame(),
                         CommonSavedData::ProfileNameColor(), 1}};
    while (!tournament.Completed() && std::ssize(page.players) < capacity) {
        LeaderboardPlayerResultInfo free;
        free.position = static_cast<int>(page.players.size()) + 1;
        page.players.push_back(std::move(free));
    }
    if (model) page.prizes = model->Prizes();
    const TimeSpan left = tournament.ActivePlayers.empty() && model ? model->CalibrationDuration()
                                                                    : Tournaments.TimeToComplete(tournament);
    page.isOver = tournament.Completed();
    const char* atEnd = page.isOver ? "tournament.completed" : "tournament.waiting";
    page.timeLeft = [text = GetTimeString(left, {.atEnd = Engine::Translate(atEnd)})] { return text; };
    page.begins = LeaderboardPage::Begins::WithThePlayerLast;
    using enum LeaderboardPage::Button;
    const bool isCurrent = &tournament == Tournaments.GetCurrentPlayingTournament();
    page.button = tournament.ActivePlayers.empty() ? None
                  : tournament.Reward.CanClaim()   ? Claim
                  : isCurrent                      ? Play
                                                   : Leave;
    if (tournament.ActivePlayers.empty() || isShownForPrize) page.wayOut = LeaderboardPage::WayOut::BackButton;
    page.hasRules = !isShownForPrize;
    return page;
}

void TournamentEventFeatureController::Claim(int tournamentInstanceId) {
    const std::vector<RewardInfo> rewards = Tournaments.ClaimRewards(tournamentInstanceId);
    int sum = 0;
    for (const RewardInfo& reward : rewards) sum += reward.Amount;
    if (sum == 0) return;
    auto* const counter = rating && rating->IsActive() ? rating->HardCurrencyContainer() : &screen->GoldWidget();
    RefreshWindows();
    FillCards();
    const auto paid = lifetime.Guard([this] {
        game.currencies.NotifyCurrenciesUpdated();
        FillScreen();
    });
    game.ui.Popups->Show<TournamentRewardsWindow>(RewardsName, [counter, sum, paid](auto* coins) {
        if (coins) coins->PlayIncreaseCoinsAnimation(*counter, sum, paid);
    });
}

/// Whoever leaves has them all.
void TournamentEventFeatureController::SkipCoins() const {
    if (auto* coins = game.ui.FindActiveFrame<TournamentRewardsWindow>(RewardsName)) coins->Skip();
}

void TournamentEventFeatureController::PlayLevel() { LeaveForLevel(game, turn); }

} // namespace Dodi
