#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/scene/Ref.h"

#include <functional>
#include <string>
#include <vector>

namespace Engine {
class SceneObject;
}

namespace Dodi {

class MainManager;
class RatingScreen;
class WeeklyRatingEventConfig;
class WeeklyRatingFeatureController;
class WeeklyRatingStateStorage;
struct FeatureRewardPackConfig;
struct LeaderboardPlayerResultInfo;

/// Screens of the weekly rating: its tab, the button in the bar at the bottom, messages about the player's place, and
/// the panel below the window of a victory.
class WeeklyRatingScreens final {
public:
    WeeklyRatingScreens(MainManager& game, WeeklyRatingFeatureController& rating, const WeeklyRatingEventConfig& config,
                        const WeeklyRatingStateStorage& save);

    /// Updates the timer and the button, and tells the player of a new place.
    void Update();
    void OnHomeEntered();
    /// Updates the screen when the week or its players have changed.
    void Fill() const;
    /// Called when the players of the group have changed. `previousIndex` is the player's index before.
    void PlayersChanged(int previousIndex);
    /// Shows the prize for a place, and then the new week, which `showNewWeek` fills in.
    void ShowPrize(int place, const FeatureRewardPackConfig& prize, std::function<void()> showNewWeek);
    /// Tells the player that the prize could not be claimed, unless they have left the rating since.
    void ShowFailedClaim() const;
    /// Leads the player to the rating for the first time. Returns false if the screen or its button is missing.
    bool ShowTutorial();
    void ShowPanel(Engine::SceneObject& container) const;

private:
    void BindScreen();
    std::vector<LeaderboardPlayerResultInfo> Players() const;
    std::string TimeLeft() const;
    bool IsWeekVisible() const;
    /// Called when another tab or leaderboard was opened.
    void PageChanged();
    void ShowPositionChange();
    void ShowPositionTooltip();
    /// Returns the button in the bar at the bottom of the home screen, or null.
    Engine::SceneObject* HudButton() const;
    void RefreshHud() const;

    MainManager& game;
    WeeklyRatingFeatureController& rating;
    const WeeklyRatingEventConfig& config;
    const WeeklyRatingStateStorage& save;

    Engine::Ref<RatingScreen> screen;
    // The last change of the player's place.
    int previousIndex = -1;       // index before the change
    bool isChangeNew = false;     // the player has not opened the rating since
    bool isAnimationDue = false;  // the animation of the change is still to be shown
    bool wasTooltipShown = false; // about this change
    Base::Connections screenEvents;
    Base::Connection tutorialClick;
    Base::Lifetime lifetime;
};

} // namespace Dodi
