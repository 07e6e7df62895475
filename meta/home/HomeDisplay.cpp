/*
 * Copies values from the game's managers to the home screen, mostly when a signal reports a
 * change; lives and level labels are also polled every half second. RefreshState() is the full
 * pass: it chooses the state of the screen and runs the narrower refreshes for level, counters,
 * tasks and rooms. Amounts whose rewards are still to fly to a counter are held back, and handlers
 * for landed rewards catch up on some of them. The constructor subscribes before there is a
 * screen, so the refreshes it triggers test for one first.
 */
#include "meta/home/HomeDisplay.h"

#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "engine/text/Languages.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/home/LivesSale.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/UnseenCoins.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "rooms/locations/LocationsScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Counter.h"

namespace Dodi {

// The handlers capture `this`. `events` is the last member of the class and therefore destroyed
// first, before the routines that the handlers start.
HomeDisplay::HomeDisplay(MainManager& game, const QuestFlow& quests, MetaScreenTutorialsDriver& tutorials)
    : game(game), quests(quests), tutorials(tutorials) {
    events += game.currencies.CurrencyChanged.Subscribe([this](auto, int) {
        RefreshCounters();
        this->tutorials.Refresh(); // new stars may start the tutorial of the tasks
    });
    events += game.progress.OnLevelNumberChanged.Subscribe([this](int) { RefreshState(); });
    events += game.levels.LevelsChanged.Subscribe([this] { RefreshState(); });
    // One generic handler serves both signals, whatever value each passes. The check for pending
    // lives runs a frame late, so that it can see a reward window opened in the meantime.
    const auto onLivesChanged = [this](auto) {
        livesChange.Start([this]() -> Engine::Routine {
            co_await Engine::NextFrame(); // by then, a window may be open from which new lives fly to the counter
            RefreshLives();
        });
    };
    events += game.lives.CurrentLivesCountChanged.Subscribe(onLivesChanged);
    events += game.lives.InfinityLivesModeTimeLeftChanged.Subscribe(onLivesChanged);
}

void HomeDisplay::Begin(MetaScreen& newScreen) {
    screen = &newScreen;
    if (auto* target = screen->LevelButton().Object().Get<RewardTarget>())
        // the labels for doubled points and for additional moves appear when their rewards have landed
        events += target->Landed.Subscribe([this](const RewardInfo& reward) {
            // A reward can land after the screen has gone.
            if (!screen) return;
            if (reward.Type == "Multiplier")
                screen->LevelButton().SetupX2(game.multiplier.IsMultiplierActive(),
                                              GetTimeString(game.multiplier.TimeLeft()));
            if (reward.IsSteps()) RefreshMoves();
        });
    // Calls ShowLives() directly, because RefreshLives() would skip the update if lives still
    // counted as pending.
    if (auto* target = screen->LivesCounter().Icon().Get<RewardTarget>())
        events += target->Landed.Subscribe([this](auto&) { ShowLives(); });
    // The wait stands in the step of the loop, so the first pass has no delay before it. Polling
    // keeps the remaining times moving between signals.
    ticking.Start([this]() -> Engine::Routine {
        for (;; co_await Engine::RealSeconds(0.5)) {
            RefreshLives();
            ShowLevelLabels(game, *screen);
        }
    });
}

/// Updates coins, stars and tasks. Rewards that are still to fly to a counter are left out.
void HomeDisplay::RefreshCounters() {
    if (!screen) return;
    // While a chest or a currency reward is pending, the old number stays. Otherwise unseen coins
    // are subtracted: 500 coins with 40 unseen are shown as 460.
    if (!quests.IsChestPending() && !RewardsWindow::HasPendingReward(game.ui, "Currency"))
        screen->SetCoinsData(game.currencies.GetHardCurrency() - UnseenCoins(game));
    screen->SetGemsData(game.currencies.GetSoftCurrency() - game.match3.LastRewardToPay.Stars());
    if (!RewardsWindow::HasPendingReward(game.ui, "Steps")) RefreshMoves();
    RefreshTasks();
}

// Needs a screen and doesn't test for one: both callers have done so.
void HomeDisplay::RefreshMoves() const {
    screen->LevelButton().EnableMoves(game.match3.GetAdditionalMovesOnStart());
    ShowLevelLabels(game, *screen);
}

/// Updates the tasks button. Does nothing while the object of a completed quest appears or its stars fly to the button.
void HomeDisplay::RefreshTasks() {
    // The first call goes through even while an object appears, as the button has no numbers yet.
    const bool wasShown = shownTasks >= 0;
    if (!screen || (wasShown && quests.IsObjectAppearing())) return;
    constexpr float fillTime = 0.4f;
    const RoomQuests& roomQuests = game.meta.Quests();
    const int completed = static_cast<int>(roomQuests.Completed().size());
    // Compare before `shownTasks` is overwritten. Going from 3 to 4 fills the bar in 0.4 seconds;
    // the first call, an equal count, or a drop such as 12 to 0 sets it at once.
    const bool isIncrease = wasShown && completed > shownTasks;
    shownTasks = completed;
    const int room = game.meta.CurrentRoomIndex() + 1;
    screen->TasksButton().SetData({.room = Engine::Translate("metascreen.zone") + " " + std::to_string(room),
                                   .completed = completed,
                                   .overall = static_cast<int>(roomQuests.All().size()),
                                   .buyCount = game.meta.GetQuestsCountReadyToComplete()},
                                  isIncrease ? fillTime : 0, [&game = game, isIncrease] {
                                      // The callback may run after this home has gone, so it
                                      // captures the game instead of `this` and looks up the
                                      // current home.
                                      if (!game.CurrentHome) return;
                                      if (isIncrease) game.CurrentHome->Tutorials().ReturnToRoom();
                                      game.CurrentHome->Tutorials().Refresh();
                                  });
}

void HomeDisplay::RefreshLives() const {
    if (!RewardsWindow::HasPendingReward(game.ui, "Lives")) ShowLives();
}

void HomeDisplay::ShowLives() const {
    if (!screen) return;
    const std::string time = game.livesSale.TimeText();
    screen->SetLivesData(game.lives.CurrentLivesCount(), game.lives.IsInfinityLives(), game.lives.IsMaxLives(), time);
}

void HomeDisplay::RefreshLevel() const {
    if (!screen) return;
    const LevelKind kind = game.levelKinds.Current();
    // The number counts within the active branch, but the tutorial flag looks at the main branch:
    // round 1 of a contest isn't a tutorial if the main level is 8.
    screen->LevelButton().SetData(
        {.number = game.progress.GetActiveBranchLevelNumber(),
         .difficulty = kind.difficulty,
         .isBank = kind.type == Puzzle::Match3::LevelType::Bank,
         .isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch,
         .isTutorial = MetaScreenTutorialsDriver::IsUseNewFlow() && game.progress.GetMainBranchLevelNumber() == 1});
    if (const auto* hud = game.ui.Screens->Find<MetaHudScreen>("MetaHudScreen"))
        hud->SetLevelDifficulty(kind.difficulty);
    ShowLevelLabels(game, *screen);
}

// Changes that arrive while the screen is hidden are dropped here, and Show() makes up for them
// with a full pass. Counters and lives are still written meanwhile, as their own refreshes ignore
// `isHidden`.
void HomeDisplay::RefreshState() {
    if (!screen || isHidden) return;
    // A bank level in an unfinished room gives Robbery, whatever quests are current. In the other
    // cases the quests decide first, then whether a next room is available.
    const bool isBank = game.levelKinds.Current().type == Puzzle::Match3::LevelType::Bank;
    const bool hasQuests = !game.meta.Quests().Current().empty();
    RefreshLevel();
    // After the last quest of a room the button leads to the next room, even if the next level is a bank level.
    screen->SetState(isBank && !quests.IsRoomFinished() ? MetaScreenState::Robbery
                     : hasQuests                        ? MetaScreenState::InProgress
                     : game.meta.IsNextRoomAvailable()  ? MetaScreenState::Complete
                                                        : MetaScreenState::CompleteComingSoon);
    RefreshCounters();
    RefreshLocations();
    tutorials.RefreshChain();
    tutorials.Refresh();
}

// The flag is set even without a screen, so a screen that arrives later gets no state before
// Show().
void HomeDisplay::Hide() {
    isHidden = true;
    if (screen) screen->SetState(MetaScreenState::Finalization);
}

// The flag must be cleared first, or RefreshState() would return at once.
void HomeDisplay::Show() {
    isHidden = false;
    RefreshState();
}

// Works without the home screen, but does nothing if the tab with the rooms isn't found.
void HomeDisplay::RefreshLocations() const {
    const RoomQuests& roomQuests = game.meta.Quests();
    if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
        locations->UpdateAllRooms(roomQuests.Room(), static_cast<int>(roomQuests.Completed().size()),
                                  static_cast<int>(roomQuests.All().size()));
}

} // namespace Dodi
