#include "meta/home/LevelStart.h"

#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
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

/// Adds the labels that features have for the next level to its button or window.
static void AddLabels(const MainManager& game, auto& place) {
    for (const auto* feature : game.features.GetActiveFeatures<ILevelLabelProvider>())
        place.AddLabel(feature->LevelLabel(), feature->LevelLabelView());
}

static void FillBriefing(MainManager& game, LevelBriefingWindow& window, LevelKind kind,
                         const std::function<void(Shown)>& turn) {
    const int difficulty = static_cast<int>(kind.difficulty);
    if (!window.IsBuying()) game.boosters.ResetStartBoosterSelection();
    window.Show(game.levels, game.match3);
    game.match3.SetupBottomContent(LevelWindow::Briefing, window.BottomContent(), difficulty);
    game.features.ForeachActiveFeatures<IOpenBriefingWindowHandler>(
        [&](auto& feature) { feature.BriefingShown(window.Offer()); });
    window.Reward().Follow(
        [&game, difficulty, type = kind.type] { return game.levelRewards.Special(difficulty, type); });
    window.Reward().UpdateGoalsVisuals(window.Object());
    AddLabels(game, window);
    window.SetLevelLabel(FindLevelLabel(game, Match3LevelLabelsAvailabilityType::LevelBriefing),
                         game.match3.GetAdditionalMovesOnStart());
    const auto play = [&game, turn] {
        // After buying lives, the player returns to this window and chooses the boosters again.
        if (!game.lives.CanPlay()) return game.livesSale.ShowWindow([&game] { game.ui.Windows->Hide(); });
        turn(Shown::EndsTheChain);
        game.ui.Windows->Hide();
        PlayNextLevel(game);
    };
    window.OnPlayPressed.SubscribeAs(&game, play).Release();
    if (const auto tellOfEnd = game.match3.BeginBoosterTutorial()) {
        window.ShowBoosterTutorial();
        window.OnBoosterTutorialFinish.SubscribeAs(&game, tellOfEnd).Release();
    }
}

/// Opens the window before the next level. It may outlive the object that has called for it.
static void ShowBriefing(MainManager& game, const Engine::Completion<Shown>& turn) {
    if (game.progress.GetMainBranchLevelNumber() < 2) { // the first level begins without a window
        turn(Shown::EndsTheChain);
        return PlayNextLevel(game);
    }
    const LevelKind kind = game.levelKinds.Current();
    const bool isKnown = game.progress.GetMainBranchLevelNumber() > 5; // the first levels have no special window
    const char* name = isKnown && kind.type == LevelType::Bonus  ? "LevelBriefingBonus"
                       : isKnown && kind.type == LevelType::Bank ? "LevelBriefingRobbery"
                                                                 : "LevelBriefingWindow";
    const auto fill = [&game, kind, turn](LevelBriefingWindow* window) {
        if (!window) return turn(Shown::Something);
        FillBriefing(game, *window, kind, turn);
    };
    const auto close = [&game, name, turn] {
        auto* window = game.ui.Windows->Find<LevelBriefingWindow>(name);
        if (window && !window->IsActive()) window->Clear(); // an active one has been opened again meanwhile
        turn(Shown::Something);
    };
    game.ui.Windows->Show<LevelBriefingWindow>(name, ShowingQueueType::ReplaceServed, fill, close);
}

/// Returns true if the contest after the last level shows something of its own instead.
static bool IsTakenByContest(const MainManager& game) {
    return std::ranges::any_of(game.features.GetActiveFeatures<ILevelStartHandler>(),
                               &ILevelStartHandler::TakesLevelStart);
}

/// Returns false after the last level, and for levels that belong to a contest which hasn't begun.
static bool HasLevel(const MainManager& game) {
    const int number = game.progress.GetActiveBranchLevelNumber();
    const bool isBeyond = std::ranges::any_of(game.features.GetActiveFeatures<IEndContentEvent>(), [=](auto* rounds) {
        return !rounds->IsInProgress() && number > rounds->GetStartLevel();
    });
    return !isBeyond && !game.campaign.LevelUid(number).empty();
}

void StartLevel(MainManager& game, Engine::Completion<Shown> turn) {
    Home* const home = game.CurrentHome;
    // A window may call this while the game is already leaving home.
    const bool isThere = game.states.State() == (home ? GameState::Design : GameState::Merge);
    if (!isThere || (home && !home->Screen())) return turn(Shown::EndsTheChain);
    if (home && home->Tutorials().TryShowPromoBriefing(turn)) return;
    if (IsTakenByContest(game)) return turn(Shown::Something);
    if (HasLevel(game)) return ShowBriefing(game, turn);
    turn(home ? Shown::Something : Shown::EndsTheChain);
    if (home) return home->Screen()->ShowMoreLevelsText();
    game.states.SwitchToState(GameState::Design); // the home screen tells the player what follows the last level
}

void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn) {
    Engine::Completion<Shown> rest = std::move(turn); // hiding the window would call `turn`
    game.ui.Windows->HideAll();
    StartLevel(game, std::move(rest));
}

void ShowNoInternetText(MainManager& game) {
    game.ui.Windows->HideAll();
    const MetaScreen* screen = HomeScreen(game);
    if (screen && game.ui.Tabs->Served() == screen) return screen->ShowNoInternetText();
    MessageWindow::Open(MessageType::NoInternetConnection); // not at home
}

void ShowLevelLabels(MainManager& game, const MetaScreen& screen) {
    using enum Match3LevelLabelsAvailabilityType;
    const bool isDouble = game.multiplier.IsMultiplierActive();
    MetaScreenLevelButton& button = screen.LevelButton();
    if (!isDouble || button.IsX2Shown() || !RewardsWindow::IsToCome(game.ui, "Multiplier")) {
        button.SetupX2(isDouble, GetTimeString(game.multiplier.TimeLeft()));
        AddLabels(game, button);
        // rounds of a contest show no other label
        const bool isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch;
        button.SetupMatch3LevelLabels(!isRound   ? FindLevelLabel(game, PlayButton)
                                      : isDouble ? Match3LevelLabelsType::X2
                                                 : Match3LevelLabelsType::None);
    }
    if (auto* window = dynamic_cast<LevelBriefingWindow*>(game.ui.Windows->Served()))
        window->SetLevelLabel(FindLevelLabel(game, LevelBriefing), game.match3.GetAdditionalMovesOnStart());
}

} // namespace Dodi
