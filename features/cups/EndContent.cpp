#include "features/cups/EndContent.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/files/Preferences.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "features/cups/EndContentStartWindow.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/profile/ChooseAvatarController.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObjectCurtains.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

namespace {

constexpr const char* RoomLocker = "EndContentEventController";
constexpr const char* StartLevelKey = "cheatEndContentStartLevel"; // in the preferences

} // namespace

void EndContentEventConfig::StartTime::Describe(Base::Fields& f) {
    f("startDayOfWeek", startDayOfWeek, AWeekday)("startHour", startHour, AnHour)("durationTime", durationTime);
    FIELDS(f, startMinTimeLeft);
}

void EndContentEventConfig::Describe(Base::Fields& f) {
    CupConfig::Describe(f);
    REMOTE_FIELDS(f, StartTimeCondition, ChainName);
    f.Remote("ChainsCount", ChainsCount, {.atMost = 1000});
    f.Remote("EventRevision", EventRevision);
    f.Remote("endContentMatch3CollectedObject", ItemToShield);
    REMOTE_FIELDS(f, endContentStartWindowGate);
    f.Remote("CompleteEventRewardInfos", RewardsByPlace, {.atLeast = 1});
}

void EndContentEventStorage::Describe(Base::Fields& f) {
    f("StateType", StateType)("EndTime", EndTime)("StartTime", StartTime)("EndContentEventId", EventId);
    f("EndContentEventRevision", EndContentEventRevision)("EndContentPresented", EndContentPresented);
    f("LastClustersCount", LastClustersCount)("LastPlayedCluster", LastPlayedCluster);
    f("GeneratedClustersSequence", GeneratedClustersSequence)("Wins", Wins)("TotalKeys", TotalKeys);
}

/// It had two more ways to wait.
bool EndContentEventStorage::MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) {
    const auto* old = dynamic_cast<const EndContentEventStorageV1*>(&previous);
    if (!old) return false;
    *this = old->values;
    StateType = StateType == 3 ? 1 : StateType == 4 ? 2 : 0;
    return true;
}

EndContentEventController::EndContentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                                                     const EndContentEventConfig& config)
    : CupController("EndContentEventController", game, leaderboards, config,
                    game.storage.GetOrCreateItem<EndContentEventStorage>(),
                    {.name = "EndContent",
                     .startWindow = "EndContentPreStartWindow",
                     .leaderboardWindow = "EndContentLeaderBoardWindow",
                     .startRewardWindow = "EndContentStartRewardWidnow",
                     .rewardWindow = "EndContentStartRewardWidnow",
                     .texts = "endcontent",
                     .notifications = nullptr,
                     .startReason = "end_content_started",
                     .completeReason = "end_content_completed",
                     .states = {CupState::Rest, CupState::InProgress, CupState::Completed, CupState::PreStarted},
                     .completed = "timer.complete",
                     .tableCompleted = "kingscup.leaderboardwindow_completed",
                     .opensPrize = true,
                     .callsPlayer = false,
                     .needsInternet = true,
                     .showsPlaceOffline = true,
                     .paysOffline = true}),
      ownConfig(config), ownSave(game.storage.GetOrCreateItem<EndContentEventStorage>()),
      startLevel(static_cast<int>(App().preferences.GetInteger(StartLevelKey))) {
    if (State() == CupState::InProgress && ownSave.EndContentEventRevision != ownConfig.EventRevision)
        ownSave.EndTime = game.now();
    // He comes back from a round to where he has begun it, and not into his room, where he would be paid.
    arriving = game.states.GameStateChanged.Subscribe([this](GameState state) {
        const bool isHome = state == GameState::Design && this->game.CurrentHome;
        if (isHome && Activated() && IsInProgress() && !isInRoom) ShowPlace(true);
    });
}

// --- when

/// Without a number it is after the last level that there is.
int EndContentEventController::GetStartLevel() const {
    const int last = startLevel > 0 ? startLevel : ownConfig.StartEventTriggerData.Match3LevelIndex;
    return last > 0 ? last : game.campaign.LastLevel();
}

int EndContentEventController::GetCurrentScore() const { return Leaderboard() ? Leaderboard()->GetPlayer().score : 0; }

std::vector<DeveloperCommand> EndContentEventController::DeveloperCommands() {
    auto all = CupController::DeveloperCommands();
    all.push_back({"After this level", [this] { SetStartLevel(game.progress.GetMainBranchLevelNumber()); }});
    all.push_back({"After the last level", [this] { SetStartLevel(0); }});
    return all;
}

void EndContentEventController::SetStartLevel(int level) {
    startLevel = level;
    if (level == 0) return App().preferences.Delete(StartLevelKey);
    App().preferences.SetInteger(StartLevelKey, level);
    App().preferences.Save();
}

bool EndContentEventController::CanBeStarted() const {
    const int last = GetStartLevel();
    const bool hasPlayedAll = last > 0 && game.progress.GetMainBranchLevelNumber() > last;
    return leaderboards.Knows(config.LeaderboardId) && (hasPlayedAll || CheatActivated());
}

/// From the last day on which it begins; that may be today, and the hour still to come.
EventWindow EndContentEventController::CurrentWindow() const {
    const auto& time = ownConfig.StartTimeCondition;
    const Base::DateTime today = game.now().Date();
    const int daysAgo = (static_cast<int>(today.DayOfWeek()) - time.startDayOfWeek + 7) % 7;
    const Base::DateTime start = today - TimeSpan::FromDays(daysAgo) + TimeSpan::FromHours(time.startHour);
    return OrAnyTime({start, time.durationTime, 0, time.durationTime + 24 * 60});
}

// --- the event

void EndContentEventController::EnterMeta(GameState from) {
    if (State() == CupState::InProgress) rounds.Play();
    Present();
    CupController::EnterMeta(from);
    ShowPlace(State() == CupState::InProgress && !isInRoom);
    screenEvents.Clear();
    MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    if (!screen) return;
    screenEvents += screen->OnEndContentPressed.Subscribe([this] { EndButtonPressed(); });
    for (auto* toRoom : {&screen->OnTasksPressed, &screen->OnNewPressed, &screen->ComingSoonPressed})
        screenEvents += toRoom->Subscribe([this] {
            isInRoom = true;
            ShowPlace(false);
        });
}

void EndContentEventController::Update() {
    if (game.states.State() == GameState::Design) CupController::Update();
}

/// There will be a next one, of which he hears as soon as he is home.
void EndContentEventController::CompleteCurrentEvent() {
    if (State() != CupState::Completed) ownSave.EndContentPresented = false;
    CupController::CompleteCurrentEvent();
    if (isInRoom) ShowPlace(true);
}

/// As if a round had just been won.
void EndContentEventController::ResumeCup() { toldScore = State() == CupState::InProgress ? 1 : 0; }

void EndContentEventController::Present() {
    if (!CanBeStarted() || std::exchange(ownSave.EndContentPresented, true)) return;
    MarkForSaving();
    Tell("get", {});
}

void EndContentEventController::ShowPlace(bool isShown) {
    const auto* rooms = App().scenes.Find<RoomManager>();
    auto* curtains = rooms ? rooms->Curtains() : nullptr;
    if (curtains && isShown && !curtains->EndContentStartWindowGate())
        if (const auto gate = App().content.Load<Engine::SceneObject>(ownConfig.endContentStartWindowGate))
            curtains->InstantiateEndContentGate(gate);
    place = curtains ? curtains->EndContentStartWindowGate() : nullptr;
    if (place) place->SetActive(isShown);
    if (isShown || State() != CupState::InProgress) isInRoom = false;
    isInRoom ? game.ui.UiInput->Lock(RoomLocker, InputManager::LockLevel::LockSwipes)
             : game.ui.UiInput->RemoveLocker(RoomLocker);
    RefreshWidget();
}

void EndContentEventController::RefreshWidget() {
    using enum EndContentMetaScreenState;
    CupController::RefreshWidget();
    if (State() != CupState::InProgress) game.ui.UiInput->RemoveLocker(RoomLocker); // it may end while he is there
    MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    if (!screen) return;
    screen->SetEndContentState(State() == CupState::InProgress  ? (isInRoom ? InProgressRoomState : InProgress)
                               : State() == CupState::Completed ? Completed
                               : CanBeStarted()                 ? WaitToStart
                                                                : Inactive);
}

/// It stands where the next level would be.
void EndContentEventController::EndButtonPressed() {
    if (State() == CupState::InProgress) return ShowPlace(true);
    State() == CupState::Rest ? ShowGate() : ButtonPressed();
}

bool EndContentEventController::TakesLevelStart() {
    if (isInRoom) ShowPlace(true); // where he comes back to
    const bool hasWindow = State() != CupState::InProgress && (State() != CupState::Rest || CanBeStarted());
    if (hasWindow && !game.CurrentHome && State() == CupState::Completed)
        game.states.SwitchToState(GameState::Design); // where the results are
    else if (hasWindow)
        ButtonPressed();
    return hasWindow;
}

void EndContentEventController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (lastScore > 0 && place) {
        if (const auto* view = place->Get<EndContentStartWindowGate>()) view->PlayEndContentAnimation();
        PlaySound("EndContent_Pig_Coins");
        Engine::CallAfter(0.1f, game.ui, [] { App().haptics.Play(Engine::Haptic::Success); });
    }
    CupController::PlayEndLevelAnimation(std::move(done));
}

bool EndContentEventController::TakeAnnouncement() { return !std::exchange(isInviteShown, true); }

/// Wherever he comes from, he needs no second invitation.
void EndContentEventController::ButtonPressed() {
    isInviteShown |= State() == CupState::Rest && game.internet.IsInternetAvailable();
    CupController::ButtonPressed();
}

/// He has only been told of it, and begins when he likes.
Engine::Routine EndContentEventController::Join(Engine::Completion<Shown> done) {
    done(Shown::Something);
    if (game.states.State() == GameState::Merge) game.states.SwitchToState(GameState::Design);
    co_return;
}

void EndContentEventController::ShowGate() {
    if (!game.internet.IsInternetAvailable()) return ShowNoInternetText(game);
    const auto fill = [this](EndContentStartWindow* gate) {
        if (!gate) return StartCup();
        gateEvents.Clear();
        gateEvents += gate->PlayPressed.Subscribe([this, gate](std::function<void()> open) {
            open();
            if (game.internet.IsInternetAvailable()) // who has no name yet gives it while he goes through
                ChooseAvatarController::CheckPlayerAvatar(
                    game.ui, [this] { StartCup(); }, game.ui.Popups.get());
            else // it leads back home
                gateEvents += gate->GateOpened.Subscribe([this] { ShowNoInternetText(game); });
        });
    };
    game.ui.Windows->Show<EndContentStartWindow>("EndContentStartWindow", ShowingQueueType::ReplaceServed, fill);
}

void EndContentEventController::StartCup() {
    rounds.BeginAnew();
    ownSave.EndContentEventRevision = ownConfig.EventRevision;
    ownSave.StartTime = CurrentWindow().Start;
    SetEndTime();
    toldScore = 0;
    StartEvent(0);
    Tell("start", {{"speadlvl", game.progress.GetAverageLevelsPerDay()}}); // with the last level of the others
    rounds.Play();
    ShowPlace(true);
}

/// A key for each won level, however hard it was. It has to be won in time.
void EndContentEventController::LevelPlayed(bool isWin, int) {
    if (State() == CupState::Rest) return;
    if (TimeLeft() <= TimeSpan()) CompleteCurrentEvent();
    const int keys = game.multiplier.MultiplierFactor();
    const bool counts = State() == CupState::InProgress;
    if (counts) {
        if (isWin) ownSave.TotalKeys += keys;
        rounds.RoundPlayed();
        if (isWin) AddPoints(keys);
        LetOthersPlay(isWin, 1);
        MarkForSaving();
    }
    Tell("score", {{"score", toldScore}, {"position", ToldPlace()}, {"factor_active", keys}});
}

void EndContentEventController::HasWon(int place) { ownSave.Wins += place == 1 ? 1 : 0; }

void EndContentEventController::IsReset() {
    rounds.End();
    ShowPlace(false);
    isInviteShown = false;
    Present();
}

void EndContentEventController::MarkForSaving() const { game.storage.MarkForSaving<EndContentEventStorage>(); }

void EndContentEventController::Tell(const char* event, std::initializer_list<Engine::Json::Member> values) const {
    if (std::string_view(event) == "finish" && PlayerPlace() == 0)
        return Engine::Log::Error("[EndContent-Analytics] Leaderboard " + ownConfig.LeaderboardId + " has disposes");
    Engine::Json json = game.analytics.Begin({.quest = false});
    for (auto& [key, value] : values)
        json.Append(key == "factor_active" ? key : (key == "speadlvl" ? "cup_" : "grand_") + key, value);
    json.Append("grand_id", ownSave.EventId);
    game.analytics.SendEvent(std::string("event_grand_") + event, json);
}

} // namespace Dodi
