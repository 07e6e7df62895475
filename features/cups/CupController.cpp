/*
 * Runs a cup from its time window to the paid prize, as a state machine whose state lies in the
 * save. EnterMeta() fixes the end time, StartEvent() begins the competition, levels arrive through
 * CompleteMatch3(), Update() or Resume() finishes the cup when its time is up, and PayPrize()
 * returns it to rest. The leaderboard is looked up by its id on each use and may be null, so
 * callers have to test it. What the player sees is left to Screens().
 */
#include "features/cups/CupController.h"

#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "features/cups/CupScreens.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/MainManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

// Of the fields that CupConfig adds, this registers just LeaderboardId. A derived config has to
// describe the others itself if they are to be read.
void CupConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, LeaderboardId);
}

// The save and the kind are kept by reference, so both must outlive the controller.
CupController::CupController(std::string_view className, MainManager& game, LeaderboardsManager& leaderboards,
                             const CupConfig& config, CupSave& save, const CupKind& kind)
    : EventFeature(className, game, config, save), leaderboards(leaderboards), kind(kind) {
    balanceChanges = leaderboards.CheatBalanceChanged.Subscribe([this] { OnBalanceCheatChanged(); });
}

// --- dates and state

/// Damaged saves may contain any number.
CupState CupController::State() const {
    // The cast turns a negative number into a huge one, so a single comparison rejects both ends:
    // -1 fails it just as 4 does.
    const auto number = static_cast<std::size_t>(save.StateType);
    return number < kind.states.size() ? kind.states[number] : CupState::Rest;
}

TimeSpan CupController::TimeLeft() const {
    // At rest the time runs to the end of the current window. Once the cup has begun, the saved
    // end counts, so a changed config doesn't move it.
    return (State() == CupState::Rest ? CurrentWindow().End() : save.EndTime) - game.now();
}

EventWindow CupController::CurrentWindow() const { return OrAnyTime(GetStartEventTimeInfo(config.Times, game.now())); }

bool CupController::IsNewEventDue() const {
    if (!leaderboards.Knows(config.LeaderboardId)) return false;
    // The cheat skips the time window and the rule about exclusive cups, but not the test above: a
    // cup without a known leaderboard can't begin even then.
    if (CheatActivated()) return true;
    if (!CurrentWindow().CanBeStarted(game.now())) return false;
    // Another exclusive cup blocks this one until its prize is claimed, because
    // IsStateInProgress() is also true for Completed.
    return !kind.isExclusive || std::ranges::none_of(Manager().GetFeatures<CupController>(), [this](auto* other) {
        return other != this && other->kind.isExclusive && other->IsStateInProgress();
    });
}

/// Only the first cup is announced.
bool CupController::IsAnnounced() const {
    return EventFeature::IsAnnounced() && State() == CupState::Rest && save.EventId == 0 && IsNewEventDue();
}

bool CupController::IsNeedToBeActive() const {
    return State() != CupState::Rest || CanBeStarted() || IsAnnounced() || CheatActivated();
}

void CupController::SetState(CupState state) {
    // Saves the first index that holds the state. If the kind doesn't have this state, find()
    // returns the end, so 4 is saved, and State() reads that as Rest.
    save.StateType = static_cast<std::int32_t>(std::ranges::find(kind.states, state) - kind.states.begin());
    isInvited = false; // for the next invitation
    MarkForSaving();
}

void CupController::SetEndTime() {
    save.EndTime = CurrentWindow().End();
    MarkForSaving();
}

bool CupController::IsWithinWindow() const {
    const EventWindow window = CurrentWindow();
    // The start belongs to the window, the end does not, so two windows that touch never both
    // match.
    return window.Start <= game.now() && game.now() < window.End();
}

std::vector<RunningEvent> CupController::RunningEvents() {
    if (State() != CupState::PreStarted && State() != CupState::InProgress) return {};
    return {{save.EndTime, CurrentWindow()}};
}

void CupController::Resume() {
    networkChanges =
        game.internet.InternetStatusChanged.Subscribe([this](bool isOnline) { Screens().NetworkChanged(isOnline); });
    if (State() == CupState::PreStarted && !leaderboards.Knows(config.LeaderboardId)) Rest(); // it can't begin now
    ResumeCup();
    if (State() == CupState::Rest && !save.LeaderboardId.empty()) { // a damaged save still has the leaderboard
        InitLeaderboard();
        Rest();
    }
    if (State() == CupState::InProgress || State() == CupState::Completed) InitLeaderboard();
    // The time may have run out while the game was closed. The leaderboard must be set up before
    // this, because finishing the cup plays its last moves and reads the final place.
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan()) CompleteCurrentEvent();
}

void CupController::End() {
    EventFeature::End();
    networkChanges.Disconnect();
    Screens().Stop();
}

std::vector<std::string> CupController::Windows() const { return Screens().Windows(); }

void CupController::Update() {
    if (!updates.TakeTurn(game.now())) return;
    // Unless the kind ends anywhere, the end waits until the player has left the level. The state
    // stays InProgress until then, so that level can still bring points.
    const bool canEnd = kind.endsAnywhere || game.states.State() != GameState::Match3;
    if (State() == CupState::InProgress && TimeLeft() <= TimeSpan() && canEnd) CompleteCurrentEvent();
    if (State() == CupState::Completed && !Leaderboard()) Rest(); // nothing to see or to claim
    // The button was shown for a cup that nobody joined, and its window has passed. The redraw
    // takes the button away.
    const bool isMissed = State() == CupState::Rest && button && !CanBeStarted() && !IsAnnounced();
    if (isMissed) RefreshWidget();
}

// --- the competition

const std::string& CupController::LeaderboardId() const {
    // The saved id wins, so a running cup keeps its leaderboard when the config names another one.
    return save.LeaderboardId.empty() ? config.LeaderboardId : save.LeaderboardId;
}

LocalLeaderboard* CupController::Leaderboard() const { return leaderboards.GetLeaderboardInstance(LeaderboardId()); }

int CupController::PlayerPlace() const { return Leaderboard() ? Leaderboard()->GetPlayer().position : 0; }

int CupController::ReportedPlace() const { return Leaderboard() ? PlayerPlace() : -1; }

int CupController::Difficulty() const { return leaderboards.LevelDifficulty(); }

/// The opponents' timetable begins with the cup, but they score only after the player has joined. The current time
/// window may belong to another cup: to the next one after a long absence, or to a changed config.
void CupController::InitLeaderboard() {
    const EventWindow window = CurrentWindow();
    // The earlier of the two starts is taken. If the saved end is Monday noon, the window lasts
    // 1440 minutes and the current one begins on Wednesday, the timetable starts on Sunday noon.
    const auto start = std::min(window.Start, save.EndTime - TimeSpan::FromMinutes(window.DurationMinutes));
    if (save.LeaderboardId.empty()) {
        save.LeaderboardId = config.LeaderboardId;
        MarkForSaving();
    }
    auto* table =
        leaderboards.InitializeLeaderboard(save.LeaderboardId, {start, save.EndTime}, State() != CupState::Completed);
    // The old subscription goes first, or a second call would leave two handlers for one table.
    refreshes.Clear();
    if (table)
        refreshes += table->Refreshed.Subscribe([this] {
            CorrectPlaces(false);
            RefreshWidget();
        });
    CorrectPlaces(true);
}

void CupController::GrantStartReward() const {
    // Pays the first entry, or nothing if the list is empty. CupScreens::StartGift() shows the
    // same entry, so the two must change together.
    const auto& rewards = config.StartReward.RewardInfos;
    if (!rewards.empty()) game.rewards.ApplyReward(rewards.front(), kind.startReason, false);
}

void CupController::StartEvent(int score) {
    // save.EndTime must be set before this call, because InitLeaderboard() derives the timetable
    // from it. The state comes first, since InitLeaderboard() passes on whether the cup is
    // completed.
    SetState(CupState::InProgress);
    InitLeaderboard();
    if (auto* table = Leaderboard()) {
        table->SetDifficulty(Difficulty(), 0);
        table->SubmitPlayerScore(score);
        // Unless everyone starts at zero, the opponents play one round now, with the difficulty
        // set above.
        if (!kind.allStartAtZero) table->RefreshLeaderboard(true);
    }
    MarkForSaving();
}

void CupController::CompleteMatch3(bool isWin, int pointsFactor) {
    // A level played at rest counts if the cup could begin now and accepts points before the
    // player has joined.
    if (State() != CupState::Rest || (CanBeStarted() && CountsFirstLevel())) LevelPlayed(isWin, pointsFactor);
}

std::shared_ptr<Engine::Sprite> CupController::CollectionItemIcon() const {
    return State() == CupState::InProgress ? App().content.Load<Engine::Sprite>(config.ItemToShield) : nullptr;
}

void CupController::AddPoints(int points) {
    auto* table = Leaderboard();
    if (!table) return;
    reportedScore = points;
    // The screens learn of the points before the score changes. If submitting redraws the button,
    // it then still shows the old place for kinds that keep it.
    Screens().SetNewPoints(points);
    table->SubmitPlayerScore(points);
}

void CupController::LetOthersPlay(bool isWin, int factor) {
    if (auto* table = Leaderboard()) table->RefreshLeaderboard(isWin, factor);
}

void CupController::CompleteCurrentEvent() {
    // A second call must not count the cup twice in EventId or report its end again.
    if (State() == CupState::Completed) return;
    if (auto* table = Leaderboard()) {
        table->Update(); // moves that were due before the end
        table->SetRunning(false);
    }
    SetState(CupState::Completed);
    // Places are corrected before the report and before Screens().Ended(), so both use the final
    // standings.
    CorrectPlaces(true);
    const auto* table = Leaderboard();
    const int missingScore = ReportedPlace(); // without a leaderboard, also sent as the score
    SendAnalytics("finish",
                  {{"position", ReportedPlace()}, {"finalscore", table ? table->GetPlayer().score : missingScore}});
    ++save.EventId;
    MarkForSaving();
    Screens().Ended();
}

// Reads the place and copies the prize before Rest(), which disposes of the leaderboard. Place 1
// takes entry 0; with three prizes, place 4 gets an empty prize, and the cup is still put to rest.
auto CupController::PayPrize() -> Result {
    CorrectPlaces(true);
    Result result{.place = FinalPlace()};
    if (HasPrize(result.place)) result.prize = config.RewardsByPlace[static_cast<std::size_t>(result.place - 1)];
    if (result.place == 1) ++save.Wins;
    Rest(); // updates the home screen, which must not count the prize yet
    game.rewards.ApplyRewards(result.prize.RewardInfos, kind.completeReason, false);
    return result;
}

void CupController::Rest() {
    // The table is disposed of before the id is cleared. In the other order LeaderboardId() would
    // fall back to the config, which may name another table.
    leaderboards.DisposeLeaderboard(LeaderboardId());
    save.LeaderboardId.clear();
    refreshes.Clear();
    Screens().Forget();
    OnRest();
    // OnRest() above still sees the old state, while the button below is drawn from the new one.
    SetState(CupState::Rest);
    RefreshWidget();
}

// --- at home

void CupController::EnterMeta(GameState) {
    if (State() == CupState::Rest && CanBeStarted()) {
        // The end time has to be in place before OnStartPossible(), because a cup may begin there
        // and its leaderboard needs it.
        SetEndTime();
        OnStartPossible();
    }
    Screens().OnEnterHome();
}

void CupController::RefreshWidget() { Screens().RefreshWidget(); }

void CupController::ButtonPressed() { Screens().ButtonPressed(); }

void CupController::ShowStartWindow() { Screens().ShowStartWindow(); }

void CupController::ShowLeaderboardWindow(std::function<void()> onHidden, int newPoints) {
    Screens().ShowLeaderboardWindow(std::move(onHidden), newPoints);
}

int CupController::GetPriority() const {
    return State() == CupState::Completed ? config.ApplyRewardPriority : config.ShowPriority;
}

bool CupController::IsNeedLockInputBeforeShowChain() const { return Screens().HasNews(); }

void CupController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    Screens().ShowNews(std::move(done));
}

bool CupController::HasEndLevelAnimation() const { return Screens().HasPointsToShow(); }

void CupController::PlayEndLevelAnimation(Engine::Completion<> done) { Screens().PlayPoints(std::move(done)); }

// --- while the player is away

void CupController::RegisterPushNotifications() {
    if (!kind.notifications) return;
    const Base::DateTime now = game.now();
    const auto schedule = [this](const char* key, Base::DateTime time,
                                 Base::DateTime tooLate = Base::DateTime::Latest) {
        Remind(kind.notifications + std::string(key), time, tooLate);
    };
    if (State() != CupState::InProgress && CanBeStarted()) schedule("event_started", CurrentWindow().Start);
    if (State() == CupState::Completed) {
        if (HasPrize(PlayerPlace())) schedule("finish_reward", now + TimeSpan::FromHours(1));
    } else if (State() == CupState::InProgress) {
        // For an end at 18:00 this is due at 17:00 and has 18:00 as its limit. The reminder about
        // the end itself has no limit.
        schedule("ending", save.EndTime - TimeSpan::FromHours(1), save.EndTime);
        schedule("finish", save.EndTime);
    }
}

} // namespace Dodi
