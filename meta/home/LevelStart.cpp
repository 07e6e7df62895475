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

/// What the next level has besides, on its button or in its window.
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
        // With lives he begins anew: this window comes back, and he chooses once more.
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

/// The window before the next level. It may outlive whoever has opened it.
static void ShowBriefing(MainManager& game, const Engine::Completion<Shown>& turn) {
    if (game.progress.GetMainBranchLevelNumber() < 2) { // it begins without a question
        turn(Shown::EndsTheChain);
        return PlayNextLevel(game);
    }
    const LevelKind kind = game.levelKinds.Current();
    const bool isKnown = game.progress.GetMainBranchLevelNumber() > 5; // before that, nothing is special yet
    const char* name = isKnown && kind.type == LevelType::Bonus  ? "LevelBriefingBonus"
                       : isKnown && kind.type == LevelType::Bank ? "LevelBriefingRobbery"
                                                                 : "LevelBriefingWindow";
    const auto fill = [&game, kind, turn](LevelBriefingWindow* window) {
        if (!window) return turn(Shown::Something);
        FillBriefing(game, *window, kind, turn);
    };
    const auto close = [&game, name, turn] {
        auto* window = game.ui.Windows->Find<LevelBriefingWindow>(name);
        if (window && !window->IsActive()) window->Clear(); // else it was asked for anew
        turn(Shown::Something);
    };
    game.ui.Windows->Show<LevelBriefingWindow>(name, ShowingQueueType::ReplaceServed, fill, close);
}

/// The contest after the last level may have something else to show first.
static bool IsTakenByContest(const MainManager& game) {
    return std::ranges::any_of(game.features.GetActiveFeatures<ILevelStartHandler>(),
                               &ILevelStartHandler::TakesLevelStart);
}

/// None is left, or none is to be played before the contest begins.
static bool HasLevel(const MainManager& game) {
    const int number = game.progress.GetActiveBranchLevelNumber();
    const bool isBeyond = std::ranges::any_of(game.features.GetActiveFeatures<IEndContentEvent>(), [=](auto* rounds) {
        return !rounds->IsInProgress() && number > rounds->GetStartLevel();
    });
    return !isBeyond && !game.campaign.LevelUid(number).empty();
}

void StartLevel(MainManager& game, Engine::Completion<Shown> turn) {
    Home* const home = game.CurrentHome;
    // A window may answer when he is on his way already.
    const bool isThere = game.states.State() == (home ? GameState::Design : GameState::Merge);
    if (!isThere || (home && !home->Screen())) return turn(Shown::EndsTheChain);
    if (home && home->Tutorials().TryShowPromoBriefing(turn)) return;
    if (IsTakenByContest(game)) return turn(Shown::Something);
    if (HasLevel(game)) return ShowBriefing(game, turn);
    turn(home ? Shown::Something : Shown::EndsTheChain);
    if (home) return home->Screen()->ShowMoreLevelsText();
    game.states.SwitchToState(GameState::Design); // there he learns what comes after the last one
}

void LeaveForLevel(MainManager& game, Engine::Completion<Shown>& turn) {
    Engine::Completion<Shown> rest = std::move(turn); // the window that goes would answer it
    game.ui.Windows->HideAll();
    StartLevel(game, std::move(rest));
}

void ShowNoInternetText(MainManager& game) {
    game.ui.Windows->HideAll();
    const MetaScreen* screen = HomeScreen(game);
    if (screen && game.ui.Tabs->Served() == screen) return screen->ShowNoInternetText();
    MessageWindow::Open(MessageType::NoInternetConnection); // he is somewhere else
}

void ShowLevelLabels(MainManager& game, const MetaScreen& screen) {
    using enum Match3LevelLabelsAvailabilityType;
    const bool isDouble = game.multiplier.IsMultiplierActive();
    MetaScreenLevelButton& button = screen.LevelButton();
    if (!isDouble || button.IsX2Shown() || !RewardsWindow::IsToCome(game.ui, "Multiplier")) {
        button.SetupX2(isDouble, GetTimeString(game.multiplier.TimeLeft()));
        AddLabels(game, button);
        const bool isRound = game.progress.GetActiveBranch() != Match3Progress::MainBranch; // it tells nothing else
        button.SetupMatch3LevelLabels(!isRound   ? FindLevelLabel(game, PlayButton)
                                      : isDouble ? Match3LevelLabelsType::X2
                                                 : Match3LevelLabelsType::None);
    }
    if (auto* window = dynamic_cast<LevelBriefingWindow*>(game.ui.Windows->Served()))
        window->SetLevelLabel(FindLevelLabel(game, LevelBriefing), game.match3.GetAdditionalMovesOnStart());
}

} // namespace Dodi
