#include "features/races/RaceScreens.h"

#include "app/network/InternetManager.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/races/RaceController.h"
#include "features/races/RaceScreen.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

RaceScreens::RaceScreens(MainManager& game, RaceController& races, EventButton& button,
                         const BottomContentConfig& panelConfig, Kind kind)
    : game(game), races(races), button(button), panelConfig(panelConfig), kind(std::move(kind)) {}

// --- the button

/// Returns the function for the text on the button, which fits the present state of the race. RefreshWidget() sets a
/// new one.
std::function<std::string()> RaceScreens::TimeText() const {
    const auto fixedText = [](const std::string& text) { return [text] { return text; }; };
    if (!races.Event()) return fixedText(Base::Format(Engine::Translate("eventsannouncer.level"), races.FirstLevel()));
    const auto race = races.ActualRace();
    if (race && IsCalling(*race)) return fixedText(Engine::Translate("event.open"));
    return race && race->IsOver() ? fixedText(Engine::Translate(kind.completed)) : EventTimeText();
}

/// Returns a text that counts down to the end of the event, even if races begin and end meanwhile.
std::function<std::string()> RaceScreens::EventTimeText() const {
    return lifetime.Guard([this]() -> std::string {
        return races.Event()
                   ? GetTimeString(races.Event()->EndTime - game.now(), {.atEnd = Engine::Translate(kind.completed)})
                   : Engine::Translate(kind.completed);
    });
}

bool RaceScreens::IsCalling(const Race& race) const {
    return kind.asksToClaim && race.CanClaim() && race.TimeLeft() > TimeSpan();
}

void RaceScreens::OnEnterHome() {
    scoreChanges = 0; // steps that could not be shown by now are not animated any more
    RefreshWidget();
}

void RaceScreens::RefreshWidget() {
    using enum EventButton::Look;
    const auto race = races.ActualRace();
    if (race && scoreChanges > 0 && button) return; // PlaySteps() will refresh it
    const auto look = !races.Event()             ? (races.IsAnnounced() ? Locked : Hidden)
                      : races.HasEndedQuietly()  ? Hidden
                      : !race || !race->IsOver() ? Counting
                      : IsCalling(*race)         ? Claim
                                                 : Completed;
    const bool isPlaceHidden = race && !kind.keepsPlaceAfterEnd && race->TimeLeft() <= TimeSpan();
    hasNotifications |= race && (kind.marksOnlyResult ? race->IsOver() : race->HasNews());
    if (!button.Show(look, TimeText(), hasNotifications && !isPlaceHidden ? 1 : 0)) return;
    button->SetIcon(App().content.Load<Engine::Sprite>(IconAddress()));
    if (auto* label = button->Object().GetBelow<CupPlace>(Engine::Inactive::Too))
        label->Show(race && !isPlaceHidden ? race->PlayerRatingInfo().position : 0);
    // The last variant is for a finished race.
    if (auto* background = button->Object().GetBelow<VariantsSelector>(Engine::Inactive::Too))
        background->SelectVariant(look == Completed ? background->VariantsAmount() - 1 : Variant());
}

bool RaceScreens::HasStepsToShow() const { return scoreChanges != 0 && button && races.ActualRace(); }

void RaceScreens::PlaySteps(Engine::Completion<> done) {
    button.Play([this] { return ReceiveSteps(); }, std::move(done));
}

Engine::Routine RaceScreens::ReceiveSteps() {
    const int steps = std::exchange(scoreChanges, 0);
    const auto onLanded = [this] {
        if (!kind.showsPlaceAfterFlight) RefreshWidget();
    };
    co_await button->Receive(App().content.Load<Engine::Sprite>(StepIconAddress()), steps, false,
                             lifetime.Guard(onLanded));
    RefreshWidget();
    ShowLevelsLeft();
}

/// Shows how many levels are left to the goal. The tooltip decides whether the goal is near enough for that.
void RaceScreens::ShowLevelsLeft() const {
    const auto race = races.ActualRace();
    auto* tooltip = button->Object().Get<MomentaryTooltip>();
    if (tooltip && race && !race->IsOver()) tooltip->Show(race->Rules.goal - race->PlayerRatingInfo().score);
}

// --- windows

void RaceScreens::Open(Engine::Completion<Shown> done) {
    playing.Start([this, done] { return ShowEventWindows(done); });
}

/// Leads the player through the windows: an invitation, a race, its prize, the next invitation, and so on while the
/// player wants to and there is time.
Engine::Routine RaceScreens::ShowEventWindows(Engine::Completion<Shown> done) {
    const bool isEvent = races.Event(); // otherwise the event is only announced
    const auto hasRunOut = [=, this] { return isEvent && !races.ActualRace() && !races.HasTimeForRace(); };
    int previousPlace = 0;
    for (;;) {
        if (!races.ActualRace()) {
            const bool isAccepted = !hasRunOut() && co_await Invite(previousPlace);
            if (hasRunOut()) { // the time may have run out while the invitation was open
                races.DisposeEvent();
                co_await ShowEndWindow();
                break;
            }
            if (!isAccepted) break;
            if (!races.Event() && (kind.invitesOffline || game.internet.IsInternetAvailable()))
                co_return LeaveForLevel(game, done); // lets the player reach the level that unlocks the event
        }
        if (!races.CanBeOpened()) {
            ShowNoInternetText(game);
            break;
        }
        if (!races.ActualRace() && kind.startsBeforeAvatar && !races.StartNewRace()) break;
        if (TakeFirstInfo()) {
            game.ui.Windows->Hide();
            co_await Engine::Ask<>([this](auto onClosed) { ShowInfoWindow(onClosed); });
        }
        if (!co_await ChooseAvatarController::CheckPlayerAvatar(game.ui)) break;
        if (!races.ActualRace() && !races.StartNewRace()) break;
        const auto chest = co_await ShowRace(); // null if the player has closed the window
        if (!chest) break;
        const auto race = races.ActualRace();
        const bool isOffline = *chest && !game.internet.IsInternetAvailable();
        const bool isClaiming = *chest && !isOffline && race && race->IsOver();
        if (!isClaiming) game.ui.Windows->Hide(); // otherwise the race closes when the rewards cover it
        if (isOffline) {
            ShowNoInternetText(game);
            break;
        }
        if (!race || !race->IsOver() || (race->CanClaim() && !isClaiming)) break;
        previousPlace = *chest ? race->PlayerRatingInfo().position : 0;
        if (!*chest) {
            // A race that opponents have decided while its window was open is shown again, now with the result.
            if (isResultShown) races.CloseRace();
            continue;
        }
        const auto closeRaceScreen = [&game = game, name = kind.raceScreen] { game.ui.HideActiveFrame(name); };
        PaidRewards prize = TakePrize(*chest);
        prize.onLanded = closeRaceScreen; // closes the race as soon as the rewards cover it
        co_await Engine::Ask<>([&](auto onClosed) {
            RewardsWindow::Open(game, std::move(prize), lifetime.Guard([this, onClosed] {
                races.OnPrizeTaken();
                onClosed();
            }));
        });
        closeRaceScreen(); // if there were no rewards to show
    }
    done(Shown::Something);
}

Engine::Ask<bool> RaceScreens::ShowEndWindow() {
    return Engine::Ask<bool>(
        [this](auto respond) { NoticeWindow::Open(game.ui, kind.endWindow, {.answer = respond}); });
}

// --- invitation

/// Shows the player and some opponents in a window.
void RaceScreens::ShowRacers(BaseFrame& frame) const {
    const auto views = frame.Object().GetAllBelow<LeaderboardPlayerInfoControl>(Engine::Inactive::Too);
    if (views.empty()) return;
    auto racers = races.Opponents(views.size() - 1);
    racers.push_back(LeaderboardPlayerResultInfo::OfPlayer());
    racers.back().userName = ChooseAvatarController::PlayerName();
    for (std::size_t i = 0; i < views.size(); ++i) views[i]->Fill(racers[i]);
}

Engine::Ask<> RaceScreens::Invite(int previousPlace) {
    return AskWindow<CupStartWindow>(kind.startWindow, [=, this](CupStartWindow& window, auto accept) {
        const bool isLocked = !races.Event();
        window.Show(TimeText(), isLocked ? races.FirstLevel() : 0, races.RulesOf(nullptr).prizes,
                    StartText(previousPlace));
        VariantsSelector::SelectBelow(window.Object(), Variant());
        ShowRacers(window);
        hasNotifications = false;
        RefreshWidget();
        return window.PlayPressed.Subscribe(accept);
    });
}

// --- the race

Engine::Ask<Engine::Ref<Engine::SceneObject>> RaceScreens::ShowRace() {
    using Chest = Engine::Ref<Engine::SceneObject>;
    return AskWindow<RaceScreen, Chest>(kind.raceScreen, [this](RaceScreen& screen, auto respond) {
        Base::Connections events;
        if (!races.ActualRace()) { // the race may have ended while another window was open
            respond(Chest());
            return events;
        }
        FillRaceScreen(screen);
        game.ui.Popups->Prewarm(kind.rewardsWindow, {}); // the chest must open without delay
        const auto markSeen = [this, rating = races.ActualRace()->ActualRating()] { MarkRaceSeen(rating); };
        events += screen.Presented.Subscribe(lifetime.Guard(markSeen)); // the screen may outlive this object
        events += screen.ClosePressed.Subscribe([respond] { respond(Chest()); });
        events += screen.InfoPressed.Subscribe([this] { ShowInfoWindow({}); });
        events += screen.ClaimPressed.Subscribe([respond](Engine::SceneObject& chest) { respond(&chest); });
        return events;
    });
}

/// Returns the last part of the text's key for the state of a race.
std::string RaceScreens::StateTerm(const Race& race) const {
    if (!race.IsOver()) return RunningTerm();
    const bool isTooLate = kind.showsTimeOverToWinners && race.TimeLeft() <= TimeSpan();
    return isTooLate ? "timeover" : race.HasPlayerWon() ? "won" : race.IsDecided() ? "lost" : "timeover";
}

void RaceScreens::FillRaceScreen(RaceScreen& screen) {
    auto race = races.ActualRace();
    race->CheckAndFreezeBots();
    races.MarkForSaving();
    RacePage page{.before = race->Record.LastPresentedRating,
                  .now = race->ActualRating(),
                  .prizes = race->Rules.prizes,
                  .goal = race->Rules.goal,
                  .isOver = race->IsOver(),
                  // Also offline: a touch then says why the prize can't be taken.
                  .canClaim = race->HasPlayerWon() && !race->Record.RewardsClaimed,
                  .title = RaceTitle(&race->Record),
                  .text = Base::Format(Engine::Translate(kind.texts + ".race." + StateTerm(*race)), race->Rules.goal),
                  .timeLeft = EventTimeText(),
                  .isOnline = lifetime.Guard([this] { return game.internet.IsInternetAvailable(); })};
    for (auto* rating : {&page.before, &page.now}) {
        if (std::ssize(*rating) != race->Rules.racers) Engine::Log::Error(kind.logPrefix + "Rating capacity != config");
        const auto unknownCount = std::erase_if(*rating, [](auto& racer) { return racer.userId.empty(); });
        for (std::size_t i = 0; i < unknownCount; ++i)
            Engine::Log::Error(kind.emptyIdMessage); // only in a damaged save
        for (auto& racer : *rating) racer.lowestLevel = LowestLevel();
    }
    isResultShown = page.isOver;
    screen.Show(page);
    VariantsSelector::SelectBelow(screen.Object(), Variant());
}

void RaceScreens::MarkRaceSeen(const std::vector<LeaderboardPlayerResultInfo>& rating) {
    if (auto race = races.ActualRace()) race->Record.LastPresentedRating = rating;
    hasNotifications = false;
    races.MarkForSaving();
    RefreshWidget();
}

PaidRewards RaceScreens::TakePrize(Engine::Ref<Engine::SceneObject> chest) {
    const int place = races.ActualRace()->PlayerRatingInfo().position;
    const FeatureRewardPackConfig prize = races.PayPrize();
    return {.titleTerm = kind.texts + ".reward",
            .rewards = prize.RewardInfos,
            .chest = prize.PackRewardViewId,
            .text = PlaceText(place),
            .source = chest,
            .window = kind.rewardsWindow};
}

// --- below the windows of a level

void RaceScreens::ShowPanel(LevelWindow window, Engine::SceneObject& place) {
    const auto fill = [this, window](auto& content) { FillPanel(window, content); };
    const auto onPressed = [this] {
        game.ui.Windows->Hide();
        Open({});
    };
    const std::string panelTemplate = panelConfig.TemplateOr(kind.panel);
    if (*kind.missingPanelMessage && !App().content.Load<StandingsPanel>(panelTemplate))
        Engine::Log::Error(kind.missingPanelMessage);
    // The panel has only three layouts.
    if (Variant() > 2) Engine::Log::Error(Base::Format("Undefined state {0}", Variant() + 1));
    panelEvents = StandingsPanel::Add(window, place, IconAddress(), panelTemplate, fill, onPressed);
}

/// Fills the panel with the standings, with the player's prize, or with an invitation.
void RaceScreens::FillPanel(LevelWindow window, StandingsPanel::Content& content) const {
    const auto race = races.ActualRace();
    content.variant = Variant();
    content.isClickable = race.has_value(); // invitations are only accepted with the button
    content.time = race && !race->CanClaim() ? EventTimeText()() : TimeText()();
    content.title = RaceTitle(race ? &race->Record : nullptr);
    if (race && race->CanClaim()) {
        content.invitation = PlaceText(race->PlayerRatingInfo().position);
        content.chestPicture = race->Prize().PackRewardViewId;
        content.button = window == LevelWindow::Briefing ? "m3_get" : "";
    } else if (race) {
        content.players = race->ActualRating();
        content.goal = race->Rules.goal;
        if (kind.showsLastFirst) std::ranges::reverse(content.players);
    } else {
        content.invitation = Engine::Translate(kind.texts + ".invitation");
        content.button = "Play";
    }
}

} // namespace Dodi
