#include "meta/home/LevelStart.h"

#include "app/analytics/Analytics.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LivesSale.h"
#include "meta/home/TutorialsDriver.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/LabelX2Control.h"
#include "meta/screens/LevelLabels.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>

namespace Dodi {

using Puzzle::Match3::LevelType;

void PlayNextLevel(MainManager& game) {
    game.analytics.SendLevelEvent("tap_m3_button");
    game.states.SwitchToState(GameState::Match3);
}

static void FillBriefing(MainManager& game, LevelBriefingWindow& window, LevelKind kind,
                         const std::function<void(Shown)>& done) {
    const int difficulty = static_cast<int>(kind.difficulty);
    if (!window.IsBuying()) game.boosters.ResetStartBoosterSelection();
    window.Show(game.levels, game.match3);
    game.match3.SetupBottomContent(LevelWindow::Briefing, window.BottomContent(), difficulty);
    game.features.ForeachActiveFeatures<IOpenBriefingWindowHandler>(
        [&](auto& feature) { feature.BriefingShown(window.Offer()); });
    window.Reward().Follow(
        [&game, difficulty, type = kind.type] { return game.levelRewards.LabelValues(difficulty, type); });
    window.Reward().UpdateGoalsVisuals(window.Object());
    window.ExtraMoves().Show(game.features, game.match3.GetAdditionalMovesOnStart());
    const auto play = [&game, done] {
        // After buying lives, the player returns to this window and chooses the boosters again.
        if (!game.lives.CanPlay()) return game.livesSale.ShowWindow([&game] { game.ui.Windows->Hide(); });
        done(Shown::EndsTheChain);
        game.ui.Windows->Hide();
        PlayNextLevel(game);
    };
    // SubscribeAs() replaces the handlers from the last time that this window was filled
    window.OnPlayPressed.SubscribeAs(&game, play).Release();
    if (const auto onTutorialEnd = game.match3.BeginBoosterTutorial()) {
        window.ShowBoosterTutorial();
        window.OnBoosterTutorialFinish.SubscribeAs(&game, onTutorialEnd).Release();
    }
}

/// Opens the window before the next level. It may outlive the object that has called for it.
static void ShowBriefing(MainManager& game, const Engine::Completion<Shown>& done) {
    if (game.progress.GetMainBranchLevelNumber() < 2) { // the first level begins without a window
        done(Shown::EndsTheChain);
        return PlayNextLevel(game);
    }
    const LevelKind kind = game.levelKinds.Current();
    const bool mayBeSpecial = game.progress.GetMainBranchLevelNumber() > 5; // the first levels have no special window
    const char* name = mayBeSpecial && kind.type == LevelType::Bonus  ? "LevelBriefingBonus"
                       : mayBeSpecial && kind.type == LevelType::Bank ? "LevelBriefingRobbery"
                                                                      : "LevelBriefingWindow";
    const auto fill = [&game, kind, done](LevelBriefingWindow* window) {
        if (!window) return done(Shown::Something);
        FillBriefing(game, *window, kind, done);
    };
    const auto close = [&game, name, done] {
        auto* window = game.ui.Windows->Find<LevelBriefingWindow>(name);
        if (window && !window->IsActive()) window->Clear(); // an active one has been opened again meanwhile
        done(Shown::Something);
    };
    game.ui.Windows->Show<LevelBriefingWindow>(name, ShowingQueueType::ReplaceServed, fill, close);
}

/// Lets the contest after the last level show something instead of a level. Returns whether it does.
static bool TryShowContest(const MainManager& game) {
    return std::ranges::any_of(game.features.GetActiveFeatures<ILevelStartHandler>(),
                               &ILevelStartHandler::TryReplaceLevelStart);
}

/// Returns false after the last level, and for levels that belong to a contest which hasn't begun.
static bool HasLevel(const MainManager& game) {
    return game.match3.MayPlayOn() && !game.campaign.CurrentLevelUid().empty();
}

void StartLevel(MainManager& game, Engine::Completion<Shown> done) {
    Home* const home = game.CurrentHome;
    // A window may call this while the game is already leaving home.
    const bool canStart = game.states.State() == (home ? GameState::Design : GameState::Merge);
    if (!canStart || (home && !home->Screen())) return done(Shown::EndsTheChain);
    if (home && home->Tutorials().TryShowPromoBriefing(done)) return;
    if (TryShowContest(game)) return done(Shown::Something);
    if (HasLevel(game)) return ShowBriefing(game, done);
    done(home ? Shown::Something : Shown::EndsTheChain);
    if (home) {
        game.ui.Windows->HideAll(); // a window with a button to play may still be open above the text
        return home->Screen()->ShowMoreLevelsText();
    }
    game.states.SwitchToState(GameState::Design); // the home screen tells the player what follows the last level
}

void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& done) {
    Engine::Completion<Shown> keptDone = std::move(done); // hiding the window would call `done`
    game.ui.Windows->HideAll();
    StartLevel(game, std::move(keptDone));
}

void ShowNoInternetText(MainManager& game) {
    game.ui.Windows->HideAll();
    const MetaScreen* screen = HomeScreen(game);
    if (screen && game.ui.Tabs->Served() == screen) return screen->ShowNoInternetText();
    MessageWindow::Open(MessageType::NoInternetConnection); // not at home
}

void ShowLevelLabels(MainManager& game, const MetaScreen& screen) {
    const bool isDouble = game.multiplier.IsMultiplierActive();
    MetaScreenLevelButton& button = screen.LevelButton();
    if (!isDouble || button.IsX2Shown() || !RewardsWindow::HasPendingReward(game.ui, "Multiplier")) {
        button.SetupX2(isDouble, GetTimeString(game.multiplier.TimeLeft()));
        button.AddLabels(game.features);
        // rounds of a contest show no other label
        const bool isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch;
        constexpr auto Place = Match3LevelLabelsAvailabilityType::PlayButton;
        button.SetupMatch3LevelLabels(!isRound   ? FindLevelLabel(game.features, Place, isDouble)
                                      : isDouble ? Match3LevelLabelsType::X2
                                                 : Match3LevelLabelsType::None);
    }
    if (auto* window = dynamic_cast<LevelBriefingWindow*>(game.ui.Windows->Served()))
        window->ExtraMoves().Show(game.features, game.match3.GetAdditionalMovesOnStart());
}

} // namespace Dodi
