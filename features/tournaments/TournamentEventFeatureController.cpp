/*
 * Connects the rules in TournamentManager with the home button, the panel of the level windows,
 * the end of levels and the chain of windows at home. A level's points go to the manager and also
 * wait in lastSubmittedScore until PlayEndLevelAnimation() lets them fly to the button. At home,
 * Show() opens a window and stores turnDone, and a later Update() ends the turn once the windows
 * are closed or the player has left. Saved data changes mostly in the manager; this class itself
 * writes the id of the last invitation.
 */
#include "features/tournaments/TournamentEventFeatureController.h"

#include "app/economy/MultiplierManager.h"
#include "base/Numbers.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"

#include <limits>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

namespace {

constexpr const char* Picture = "features/tournaments/Tournament";

} // namespace

// The callback reads turnDone when it runs, not here, so Rating gets whatever turn Show() has
// stored by then, or an empty one if the window was opened with the button.
TournamentEventFeatureController::TournamentEventFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                                   const TournamentFeatureConfig& config)
    : GameFeature("TournamentEventFeatureController", game, config), Tournaments(game, leaderboards, config, save),
      Rating(game, Tournaments, config, save, [this] { LeaveForLevel(this->game, turnDone); }),
      Screen(game, Tournaments, config, save, Rating) {}

void TournamentEventFeatureController::End() { button.Close(); }

// --- regular updates

void TournamentEventFeatureController::Update() {
    // Runs before the pace check, so the chain can go on in the first update after a window closes
    // and doesn't wait for the next slow refresh.
    EndTurnIfClosed();
    if (!updates.TakeTurn(game.now())) return;
    // Must be set before RefreshSelf(), which updates the state of the event.
    Tournaments.Event.IsAtAnyTime = CheatActivated();
    Tournaments.RefreshSelf();
    Screen.Refresh();
    Rating.Refresh();
    RefreshWidget();
}

/// Ends the feature's turn in the show chain when the player has closed the last window. If they have left for a level,
/// the whole chain ends.
void TournamentEventFeatureController::EndTurnIfClosed() const {
    if (!turnDone) return;
    // Checked apart from the windows, because a level can begin while one of them still counts as
    // open.
    const bool hasLeft = game.states.State() != GameState::Design;
    if (hasLeft || (!Screen.IsOpen() && !Rating.IsOpen())) turnDone(hasLeft ? Shown::EndsTheChain : Shown::Nothing);
}

void TournamentEventFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    if (!Tournaments.Event.IsInProcess()) {
        lastSubmittedScore = 0; // otherwise the points would fly in the next event
        return void(button.Show(Hidden));
    }
    // While the player is in a tournament the button counts down their own time, otherwise the
    // time until the week ends.
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    const TimeSpan timeLeft =
        playing ? Tournaments.TimeToComplete(*playing) : save.WeeklyEventSave.EndDateTime() - game.now();
    const char* atEnd =
        playing ? "tournament.last" : "tournament.completed"; // players may finish what they have joined
    // Once the week is no longer active, an empty span makes the button show the closing text
    // instead of a countdown, even if the player's own time still runs.
    const std::string time =
        GetTimeString(Tournaments.Event.IsActiveEvent() ? timeLeft : TimeSpan(), {.atEnd = Engine::Translate(atEnd)});
    button.Show(
        Counting, [time] { return time; }, Tournaments.NeedNotify() ? 1 : 0);
}

// The order matters: a running tournament comes before the list, and the list before an old prize.
// Unclaimed results are therefore opened from here only after the active part of the week. They
// are found through the list until then.
void TournamentEventFeatureController::WidgetPressed() {
    if (const auto* playing = Tournaments.GetCurrentPlayingTournament())
        Rating.Show(playing->TournamentInstanceId);
    else if (Tournaments.Event.IsActiveEvent())
        Screen.ShowScreen();
    else if (const auto* unclaimed = save.FindUnclaimed())
        Rating.Show(unclaimed->TournamentInstanceId);
    else // only opponents still play
        TextTooltip::ShowFor(2.5, button->Object(), Engine::Translate("tournament.waiting"), TooltipAlign::Right);
}

// --- for developers

auto TournamentEventFeatureController::GetProgress() const -> Progress {
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    const auto* board = playing ? Tournaments.Board(*playing) : nullptr;
    // Without a tournament or its leaderboard the score is 0.
    return {Tournaments.Event.IsActiveEvent(), board ? board->GetPlayer().score : 0};
}

// Joins the cheapest available tournament first if the player is in none, which costs its entry
// fee. If joining fails, the score reaches no tournament.
void TournamentEventFeatureController::AddScore_ByCheats(int score) {
    const auto available = Tournaments.AvailableTournaments();
    if (!Tournaments.GetCurrentPlayingTournament() && !available.empty())
        Tournaments.PlayTournament(*available.front());
    Tournaments.CompleteMatch3(true, score, 0);
}

// Only moves the times. The next refresh finds the tournaments over, pays the prizes and lets the
// week end.
void TournamentEventFeatureController::CompleteEvent_ByCheats() {
    for (auto& tournament : save.Tournaments) Tournaments.CompleteByCheats(tournament);
    save.WeeklyEventSave.endDateTimeTicks = game.now().Ticks();
    MarkForSaving();
}

// --- levels

void TournamentEventFeatureController::CompleteMatch3(bool isWin, int pointsFactor) {
    // Multiplied in 64 bits, as the product may not fit into an int: 3 * 1,000,000,000 is more
    // than 2,147,483,647. Truncate() then narrows the result.
    const int score = Base::Truncate(std::int64_t{pointsFactor} * config.GetMatch3Score(game.match3.WonDifficulty()));
    // Points are kept for the animation only after a win inside a tournament. A loss still goes to
    // the manager, which counts the session.
    if (isWin && Tournaments.GetCurrentPlayingTournament()) lastSubmittedScore = score;
    Tournaments.CompleteMatch3(isWin, score, pointsFactor);
}

std::shared_ptr<Engine::Sprite> TournamentEventFeatureController::CollectionItemIcon() const {
    return Tournaments.Event.IsInProcess() ? App().content.Load<Engine::Sprite>(config.Data.FlyingChipPrefab) : nullptr;
}

void TournamentEventFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    // Comes first because it clears lastSubmittedScore when the week has ended. The check below
    // then skips the animation and calls `done` at once, so the end of the level doesn't wait for
    // it.
    RefreshWidget();
    if (!HasEndLevelAnimation()) return done();
    const auto chip = App().content.Load<Engine::Sprite>(config.Data.FlyingChipPrefab);
    // The exchange clears the points as they are handed over, so the same points can't fly twice.
    button->Receive(chip, std::exchange(lastSubmittedScore, 0), game.multiplier.MultiplierFactor() > 1).OnEnd(done);
}

// The briefing can invite new players, so it gets the panel in any active week. Other windows get
// it only during a tournament of the player, and then with the higher value 1.
int TournamentEventFeatureController::BottomContentPriority(LevelWindow window) const {
    if (!Tournaments.Event.IsActiveEvent()) return -1;
    return window == LevelWindow::Briefing ? 0 : Tournaments.GetCurrentPlayingTournament() ? 1 : -1;
}

void TournamentEventFeatureController::SetupBottomContent(LevelWindow window, Engine::SceneObject& container) {
    const auto fill = [this](auto& content) { FillPanel(content); };
    const auto onPressed = [this] {
        // Looked up at the press and not when the panel is filled, because the tournament may have
        // ended or begun in between.
        const auto* playing = Tournaments.GetCurrentPlayingTournament();
        if (playing)
            Rating.Show(playing->TournamentInstanceId, ShowingQueueType::OutOfQueue);
        else
            Screen.ShowScreen();
    };
    // Kept in a member, so the connections last beyond this call. Setting up another panel
    // replaces them.
    panelEvents = StandingsPanel::Add(window, container, Picture, config.Data.BriefingPanel, fill, onPressed);
}

void TournamentEventFeatureController::FillPanel(StandingsPanel::Content& content) const {
    content.invitation = Engine::Translate("tournament.invitation");
    content.button = "Play";
    const auto* playing = Tournaments.GetCurrentPlayingTournament();
    content.isClickable = playing != nullptr; // invitations are only accepted with the button
    if (!playing) return;
    content.players = Rating.PlayersOf(*playing);
    // A level that was begun in time may end after the tournament.
    content.time =
        GetTimeString(Tournaments.TimeToComplete(*playing), {.atEnd = Engine::Translate("tournament.waiting")});
}

// --- at home

int TournamentEventFeatureController::GetPriority() const {
    // Tests the invitation first, in the same order as Show(). An unclaimed prize raises the
    // priority even while the player is in another tournament; Show() then ends its turn without a
    // window.
    if (IsInvitationDue()) return config.ShowPriority;
    return save.FindUnclaimed() ? config.ApplyRewardPriority : std::numeric_limits<int>::min();
}

// LastPresentedTournamentId holds the id of a week, not of a tournament, so each week invites
// once.
bool TournamentEventFeatureController::IsInvitationDue() const {
    return Tournaments.Event.IsActiveEvent() && save.LastPresentedTournamentId != save.WeeklyEventSave.InstanceID;
}

// Has the same conditions as Show() for opening a window. Input would otherwise be locked for a
// turn that shows nothing.
bool TournamentEventFeatureController::IsNeedLockInputBeforeShowChain() const {
    return Tournaments.Event.IsInProcess() &&
           (IsInvitationDue() || (save.FindUnclaimed() && !Tournaments.GetCurrentPlayingTournament()));
}

/// Never counts as one of the windows that the show chain may open, whatever the player does.
void TournamentEventFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    const auto report = [done](Shown shown) { done(shown == Shown::EndsTheChain ? shown : Shown::Nothing); };
    const Engine::Completion<Shown> quietDone(report, Shown::Nothing);
    if (!Tournaments.Event.IsInProcess()) return quietDone(Shown::Nothing);
    if (IsInvitationDue()) {
        // Saved before the window opens, so a refusal or a restart doesn't bring the invitation
        // back in the same week.
        save.LastPresentedTournamentId = save.WeeklyEventSave.InstanceID;
        MarkForSaving();
        const auto accept = [this, quietDone](bool isAccepted) {
            if (!isAccepted) return quietDone(Shown::Nothing);
            // Must be stored before the screen opens. From then on EndTurnIfClosed() ends the
            // turn, while a refusal ends it directly.
            turnDone = quietDone;
            Screen.ShowScreen(ShowingQueueType::EndOfQueue);
        };
        return NoticeWindow::Open(game.ui, "TournamentStartWindow", {.answer = accept}, ShowingQueueType::EndOfQueue);
    }
    const auto* unclaimed = save.FindUnclaimed();
    // A prize waits while the player is in another tournament, so that its result doesn't
    // interrupt the running one.
    if (!unclaimed || Tournaments.GetCurrentPlayingTournament()) return quietDone(Shown::Nothing);
    turnDone = quietDone;
    Rating.Show(unclaimed->TournamentInstanceId, ShowingQueueType::EndOfQueue, true);
}

} // namespace Dodi
