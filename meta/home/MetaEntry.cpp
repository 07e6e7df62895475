/*
 * Runs the sequence of a visit home as one routine, Run(), which waits for each part before it
 * begins the next: winnings, features, a new booster, tutorials and extra steps. Late features are
 * activated in a second routine beside it, and OfferExtraSteps() has a third. Two shared values
 * steer the rest of the game meanwhile: `phase` tells others how far the visit is, and `inputLock`
 * holds back the player. Since a feature may lead the player away at nearly any point, the parts
 * check IsAtHome() again after they have waited.
 */
#include "meta/home/MetaEntry.h"

#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/InTurn.h"
#include "app/shop/Advertisement.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "meta/MainManager.h"
#include "meta/account/AccountSwitch.h"
#include "meta/home/Home.h"
#include "meta/home/UnlockSequence.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/UnseenCoins.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/NoticeWindow.h"
#include "sdk/metrics/Monitoring.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/UnlockBoosterRewardWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/Interstitials.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"
#include "widgets/Flights.h"
#include "widgets/Hurry.h"

#include <algorithm>
#include <optional>

namespace Dodi {

using Engine::App;

// There is one lock at a time: emplace() drops the old one before it makes the new one, so a call
// can tighten or loosen the lock without Unlock().
void MetaEntry::Lock(InputManager::LockLevel level) { inputLock.emplace(game.ui, "ApplicationContext", level); }

// Clears what the last visit has left before the routine starts. With an old entry in
// `notifiedFeatures`, that feature would miss EnterMeta() on this visit.
void MetaEntry::Begin(GameState from) {
    shownFeatures = 0;
    phase = Phase::Settling;
    notifiedFeatures.clear();
    running.Start([this, from] { return Run(from); });
}

// Decides by `from` and by a new win which parts are shown. A return from the merge board with a
// win brings winnings and news; without a win, features are only notified. Another room, which is
// Design to Design, brings no news, but a win is still shown.
Engine::Routine MetaEntry::Run(GameState from) {
    if (game.transitions.IsAnyVisible()) { // after the start of the game, the loading screen has to disappear first
        Lock(InputManager::LockLevel::LockSwipes);
        co_await Engine::Until([this] { return !game.transitions.IsAnyVisible(); });
    }
    auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    // Keeps the later date, so that a clock that was set back can't move it into the past.
    common.LastEnterMetaDate = std::max(common.LastEnterMetaDate, game.now());
    game.storage.MarkForSaving<CommonStorage>();
    // Read now, because PayReward() clears the flag during ShowWinnings().
    const bool hasWon = game.match3.LastRewardToPay.IsNewAtHome;
    const bool hasNews = from != GameState::Design && (hasWon || from != GameState::Merge);
    if (hasWon) co_await ShowWinnings();
    if (hasNews)
        co_await ShowNews(from);
    else if (from == GameState::Merge)
        NotifyFeatures(from); // neither a visit to the merge board alone nor another room brings other news
    // Set before the state check, so that IsLookingAround() is true even if a feature has led the
    // player away and the routine ends here.
    phase = Phase::LookingAround;
    Unlock();
    if (!IsAtHome()) co_return; // a feature has led the player to another state
    if (hasNews) EnterFreeroam(from);
    home.Display().RefreshState();
}

void MetaEntry::EnterFreeroam(GameState from) {
    Engine::Log::Message("<color=orange>>>>>>OnCompleteShowingPopups<<<<<</color>");
    game.features.ForeachActiveFeatures<IEnterMetaInFreeroamStateHandler>(
        [from](auto& feature) { feature.EnterMetaInFreeroamState(from); });
    Engine::Log::Message("EnterMetaInFreeroamState");
    // Reset after the features were called, so that their handlers still find the data as it was.
    game.multiplier.ResetLocalData();
}

bool MetaEntry::IsAtHome() const { return game.states.State() == GameState::Design; }

// Shows an ad, the reward and the animations of features, in this order, and unlocks new features
// at the end. ShowNews() relies on that last step, since it notifies the features that are active
// by then.
Engine::Routine MetaEntry::ShowWinnings() {
    if (game.match3.LastRewardToPay.HasPendingReward()) // false if the merge board has paid the reward already
        co_await ShowInterstitial(game, InterstitialPlacements::AfterMatch3Complete);
    // Asked before the reward and the animations, because the answer decides whether the player
    // may already act during the animations.
    const bool isMoreToCome = IsAnythingInteresting();
    Lock(InputManager::LockLevel::LockAllInput);
    co_await PayReward();
    co_await PlayEndLevelAnimations(isMoreToCome);
    // The animations may have loosened the lock to swipes only.
    Lock(InputManager::LockLevel::LockAllInput);
    co_await UnlockFeatures(game.features);
}

// Coming from Quon skips the windows of features and the new booster, but not the tutorials and
// the extra steps. After each wait, the next part only begins if the player is still at home.
Engine::Routine MetaEntry::ShowNews(GameState from) {
    Engine::Log::Message("<color=orange>>>>>>OnStartShowingPopups<<<<<</color>");
    Lock(InputManager::LockLevel::LockSwipes);
    NotifyFeatures(from);         // features that were just unlocked must start before their buttons are updated
    co_await Engine::NextFrame(); // both calls take a good part of a frame
    AnnounceFeatures(game.features);
    // Isn't awaited, so a slow download doesn't hold up the rest of the visit.
    if (from == GameState::Initializing) activating.Start([this] { return ActivateLateFeatures(); });
    if (from != GameState::Quon) {
        co_await Engine::Until([this] { return !home.IsBusy(); }); // the craft may have finished the room
        // An empty result counts as free, as if no feature had led the player away.
        const bool isFree = (co_await ShowFeatures(from)).value_or(true);
        if (!isFree) co_await WaitForPlayer();
        if (IsAtHome()) co_await ShowNewBooster();
    }
    // From here on IsSettling() is false, while IsShowing() stays true until the phase is
    // LookingAround.
    phase = Phase::Leading;
    if (IsAtHome()) co_await home.Tutorials().ShowTutorials(from);
    if (IsAtHome()) co_await ShowExtraSteps();
}

void MetaEntry::NotifyFeatures(GameState from) {
    game.features.ForeachActiveFeatures<IEnterMetaHandler>([this, from](auto& feature) {
        // insert() reports true only for a new entry. When ActivateLateFeatures() calls this
        // again, the features of the first call are passed over and just the late ones get
        // EnterMeta().
        if (notifiedFeatures.insert(&feature).second) feature.EnterMeta(from);
    });
}

Engine::Routine MetaEntry::ActivateLateFeatures() {
    auto& monitoring = Modules::General::Monitoring::Instance();
    const bool isDownloading = game.features.TryDownload();
    if (isDownloading) monitoring.SetTag("featuresDownloaded", "1");
    // Passes at once if no download is running; TryActivate() is called in either case.
    co_await Engine::Until([this] { return !game.features.IsDownloading(); });
    if (isDownloading) monitoring.SendMetricsNow();
    co_await Engine::Ask<>([this](auto done) { game.features.TryActivate(done); });
    // The download can outlast the stay at home. The features are then activated but not announced
    // here; the next Begin() empties the set, so they are notified on that visit.
    if (game.states.State() != GameState::Design || game.states.IsStateSwitching()) co_return;
    NotifyFeatures(GameState::Initializing);
    AnnounceFeatures(game.features);
    game.bank.RefreshItems(); // the new features may have offers in the bank
    game.account.RefreshAuthorizationButtons();
}

// Opens the home for the player in the middle of the sequence: for this time IsShowing() is false
// and IsLookingAround() is true. It also ends when the player goes to another state, so the caller
// has to check IsAtHome() afterwards.
Engine::Routine MetaEntry::WaitForPlayer() {
    Unlock();
    home.Display().RefreshState();
    phase = Phase::LookingAround;
    co_await Engine::Until([this] { return IsFreeAtHome(game) || game.states.State() != GameState::Design; });
    phase = Phase::Settling;
}

bool MetaEntry::IsAnythingShown() const {
    const bool hasText = home.Screen() && home.Screen()->IsTextShown();
    return game.ui.IsCovered() || !game.ui.LoadingLayers.empty() || hasText || home.IsBusy();
}

Engine::Routine MetaEntry::WaitUntilNothingIsShown() {
    while (IsAtHome() && IsAnythingShown()) {
        // Leaving home ends the wait too, or the routine would hang on a window that belongs to
        // another state.
        co_await Engine::Until([this] { return !IsAtHome() || !IsAnythingShown(); });
        co_await Engine::NextFrame(); // a purchase may go on with its next window
    }
}

Engine::Routine MetaEntry::PayReward() {
    // Cleared before the animation, so that the same win isn't taken for a new one if the player
    // leaves while it plays.
    game.match3.LastRewardToPay.IsNewAtHome = false;
    const auto reward = game.match3.LastRewardToPay.Take();
    // The coins passed as the balance leave out those the player hasn't seen yet: with 500 coins
    // and UnseenCoins() at 40, it is 460. Without a reward to take, or without a screen, nothing
    // is played.
    if (reward && home.Screen())
        co_await home.Screen()->PlayReward(reward->coins, reward->stars,
                                           game.currencies.GetHardCurrency() - UnseenCoins(game),
                                           game.currencies.GetSoftCurrency());
    // Reached without a reward as well, so the displays are brought up to date in either case.
    game.currencies.NotifyCurrenciesUpdated();
}

const BoosterSettings<InGameBoosterType>* MetaEntry::NewBooster() const {
    const auto& boosters = game.boosters.Settings.InGameBoostersSettings;
    const int level = game.progress.GetMainBranchLevelNumber();
    // A booster allowed from level 7 is found when the next level is 8, just after level 7 was
    // won. The test for levels above 1 keeps a booster allowed from 0 from being found before any
    // level was played.
    const auto found = std::ranges::find_if(
        boosters, [level](const auto& booster) { return level > 1 && level == booster.LevelAllowedFrom + 1; });
    return found == boosters.end() || game.boosters.IsUnlocked(found->BoosterType) ? nullptr : &*found;
}

// The handler must also be a FeatureController: the cast is to a reference and throws
// std::bad_cast otherwise.
template <class Handler>
static const std::string& NameOf(const Handler& feature) {
    return dynamic_cast<const FeatureController&>(feature).FeatureName();
}

bool MetaEntry::IsAnythingInteresting() const {
    const auto isDue = [](const auto& features) {
        const auto due =
            std::ranges::find_if(features, [](auto* feature) { return feature->IsNeedLockInputBeforeShowChain(); });
        if (due == features.end()) return false;
        Engine::Log::Message("<color=cyan>Any interesting is present in " + NameOf(**due) + "</color>");
        return true;
    };
    // The second list is asked only if the first has nothing due, so the log names the first
    // feature found and no further ones.
    const bool isPresent = isDue(game.features.GetActiveFeatures<IEnterMetaShowChainHandler>()) ||
                           isDue(game.features.GetActiveFeatures<IEnterMetaPostShowChainHandler>());
    Engine::Log::Message(Base::Format("<color=green>CheckIsPresentAnyInteresting = {0}</color>", isPresent));
    const bool isAny = isPresent || home.Tutorials().IsAboutToTeach() || NewBooster();
    Engine::Log::Message(Base::Format("<color=green>CheckAnyInterestingActivity = {0}</color>", isAny));
    return isAny;
}

/// Plays what the last level has brought to features. A tap completes everything at once: flying objects land, and bars
/// are full.
Engine::Routine MetaEntry::PlayEndLevelAnimations(bool isMoreToCome) {
    // Features in the queue come first and play one by one; the others follow, overlapping, each a
    // delay after the one before. Both sorts are stable: the higher order goes first within each
    // group, and equal orders keep their places.
    auto features = game.features.GetActiveFeatures<IEndLevelAnimationPlayer>();
    std::ranges::stable_sort(features, std::greater(), &IEndLevelAnimationPlayer::EndLevelAnimationOrder);
    std::ranges::stable_partition(features, &IEndLevelAnimationPlayer::IsInQueue);
    // Counts the animations that still run. It is shared, because a feature may report its end
    // after this routine is gone.
    const auto playing = std::make_shared<int>(0);
    const auto isOver = [playing] { return *playing == 0; };
    bool isSkipped = false;
    Base::Connection tap; // the player wants to skip the rest
    std::optional<double> nextStart;
    for (auto* feature : features) {
        const bool isQueued = feature->IsInQueue();
        if (!isQueued) {
            if (!isMoreToCome) Lock(InputManager::LockLevel::LockSwipes); // nothing follows, so the player may act
            // Taps count from the first feature outside the queue on, so a tap in a window of a
            // queued feature doesn't skip anything.
            if (!nextStart) tap = game.ui.UiInput->OnSkipTap.Subscribe([&isSkipped] { isSkipped = true; });
            const double start = nextStart.value_or(App().clock.Now());
            // The delay is added even if the feature has no animation. With a start at 10.0 and
            // delays of 0.5 and 0.3, the second feature starts at 10.5 and a third at 10.8.
            nextStart = start + feature->AnimationDelay();
            if (feature->HasEndLevelAnimation())
                co_await Engine::Until([&] { return isSkipped || App().clock.Now() >= start; });
        }
        if (!feature->HasEndLevelAnimation()) continue;
        // Counted before the call, since the feature may complete at once; the counter would drop
        // below zero otherwise, and isOver() would be false.
        ++*playing;
        Engine::Guarded("PlayEndLevelAnimation() of a feature",
                        [&] { feature->PlayEndLevelAnimation(Engine::Completion<>([playing] { --*playing; })); });
        if (!isQueued) continue;
        // The player can use the windows of this feature. Between them all input is locked, or the player could leave
        // home.
        const auto isPlayerAsked = [&ui = game.ui] {
            const BaseFrame* popup = ui.Popups->Served(); // a popup without a button expects no answer
            return ui.Windows->Served() || ui.Tutorials->Served() ||
                   (popup && popup->Object().GetBelow<Engine::Button>());
        };
        // Each round sets the lock for the present situation and sleeps until that changes or the
        // animation is over.
        while (!isOver()) {
            const bool wasPlayerAsked = isPlayerAsked();
            Lock(wasPlayerAsked ? InputManager::LockLevel::LockSwipes : InputManager::LockLevel::LockAllInput);
            co_await Engine::Until([&] { return isOver() || isPlayerAsked() != wasPlayerAsked; });
        }
        Lock(InputManager::LockLevel::LockAllInput);
    }
    // After a tap, the loop above no longer waits, so all remaining animations have been started
    // by now and can be hurried together.
    co_await Engine::Until([&] { return isOver() || isSkipped; });
    if (isOver()) co_return;
    LandAllFlights();
    Hurry hurry;
    hurry.Start();
    co_await Engine::Until(isOver);
}

/// Logs a warning if too many features come before the daily reward, which all players should see at the start.
static void CheckDailyReward(const FeaturesManager& features, int maxCount) {
    std::string before;
    // Counts from 1: with a limit of 3, the daily reward at position 3 is fine, and at position 4
    // it is logged with the names before it.
    for (int position = 1; const auto* feature : ByPriority<IEnterMetaShowChainHandler>(features)) {
        const std::string& name = NameOf(*feature);
        before += (before.empty() ? "" : ",") + name;
        const bool isDaily = name == "DailyRewardEventController";
        if (isDaily && position > maxCount)
            Engine::Log::Warning(
                Base::Format("[Features] Daily Rewards feature anomaly. Should be shown on startup, but "
                             "{0} features found before: {1}",
                             position, before));
        if (isDaily) return;
        ++position;
    }
}

template <class Handler>
Engine::RoutineOf<bool> MetaEntry::RunChain(std::string kind, std::function<void(Handler&, Done)> show) {
    const auto features = ByPriority<Handler>(game.features);
    if (features.empty()) co_return true;
    Engine::Log::Message(Base::Format("Starting {0}features count {1}", kind, features.size()));
    const auto begin = [&](Handler& feature, Done done) {
        // A wait between two features may have seen the player leave. Ending the chain here keeps
        // the remaining windows from opening in another state.
        if (!IsAtHome()) return done(Shown::EndsTheChain);
        // only the first chain logs the priorities
        const std::string priority = Base::Format(" with priority <color=green>{0}</color>", feature.GetPriority());
        Engine::Log::Message(Base::Format("<color=cyan>Start</color> showing {0}feature <color=yellow>{1}</color>{2}",
                                          kind, NameOf(feature), kind.empty() ? priority : ""));
        show(feature, done);
    };
    const auto onShown = [&](Handler& feature, Shown shown) -> Engine::Routine {
        Engine::Log::Message(Base::Format("<color=cyan>Finish</color> showing {0}feature <color=yellow>{1}</color>",
                                          kind, NameOf(feature)));
        // Adds 1 only for a feature that has shown something; one that had nothing to show, or
        // that led the player away, leaves the count alone.
        shownFeatures += shown == Shown::Something;
        if (shown != Shown::EndsTheChain) co_await WaitUntilNothingIsShown();
    };
    const int maxCount = FeaturesConfig::LimitOf(&FeaturesConfig::MaxPopupsChainCountAtTime);
    co_return (co_await InTurn<Handler>(features, maxCount, begin, onShown)).value_or(true);
}

Engine::RoutineOf<bool> MetaEntry::ShowFeatures(GameState from) {
    using Chain = IEnterMetaShowChainHandler;
    using PostChain = IEnterMetaPostShowChainHandler;
    CheckDailyReward(game.features, FeaturesConfig::LimitOf(&FeaturesConfig::MaxPopupsChainCountAtTime));
    const auto show = [from](Chain& feature, Done done) { feature.Show(from, done); };
    // The second chain runs only if the first hasn't led the player away. Each chain gets the full
    // limit, so with a limit of 3 both together may show up to 6 features.
    if (!(co_await RunChain<Chain>("", show)).value_or(true)) co_return false;
    const auto postStart = [from](PostChain& feature, Done done) { feature.PostStart(from, done); };
    co_return (co_await RunChain<PostChain>("post ", postStart)).value_or(true);
}

/// Unlocks the new booster and hands over its first pack.
Engine::Routine MetaEntry::ShowNewBooster() {
    const auto* booster = NewBooster();
    if (!booster) co_return;
    // Unlocked before the window opens: NewBooster() returns null from now on, so the pack is
    // handed over once.
    game.boosters.Unlock(booster->BoosterType);
    const RewardInfo pack = AsReward(booster->BoosterType, booster->PackSize);
    // `done` is passed through the first window to the second, so the routine goes on only when
    // the reward window has finished too.
    co_await Engine::Ask<>([&](auto done) {
        NoticeWindow::Open(
            game.ui, "UnlockBoosterWindow",
            {.text = Engine::Translate(booster->DescriptionTerm),
             .rewards = {pack},
             .answer = [&ui = game.ui, pack, done](bool) { UnlockBoosterRewardWindow::Open(ui, pack, done); },
             .subTitle = booster->NameTerm});
    });
}

void MetaEntry::OfferExtraSteps(std::function<void()> done) {
    // The caller's next step must not depend on whether the steps are shown, so `done` is called
    // here as well, if there is one.
    if (IsShowing() || offering.IsRunning()) return done ? done() : void();
    offering.Start([this, done = std::move(done)]() -> Engine::Routine {
        co_await ShowExtraSteps();
        if (done) done();
    });
}

Engine::Routine MetaEntry::ShowExtraSteps() {
    Engine::Log::Message("ExtraEnterMetaAfterEverythingState");
    using Step = IAfterEnterMetaExtraShowChainHandler;
    const auto show = [this](Step& step, Done done) {
        if (home.IsBusy()) return done(Shown::EndsTheChain); // the player has begun to unpack something
        AsTurn (&Step::ExtraEnterMeta)(step, done);
    };
    // The features come in the order of the manager's list, not by priority as in RunChain(). The
    // result isn't needed, since nothing in this routine depends on it.
    co_await InTurn(game.features.GetActiveFeatures<Step>(),
                    FeaturesConfig::LimitOf(&FeaturesConfig::MaxPopupsChainCountAtTime), show);
}

} // namespace Dodi
