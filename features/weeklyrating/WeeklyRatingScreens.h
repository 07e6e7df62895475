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

/// Shows the week: its page in the bar along the lower edge, the way there, what the player hears of his place, and
/// everybody below the window of a victory.
class WeeklyRatingScreens final {
public:
    WeeklyRatingScreens(MainManager& game, WeeklyRatingFeatureController& rating, const WeeklyRatingEventConfig& config,
                        const WeeklyRatingStateStorage& save);

    /// What changes with time.
    void Update() const;
    void ComeHome();
    /// The week is another one, or stands otherwise.
    void Fill() const;
    /// The list has come or changed, and there he was before.
    void PlayersChanged(int previousIndex);
    /// What he has got for his place, and after that the new week, which comes with `goOn`.
    void ShowPrize(int place, const FeatureRewardPackConfig& prize, std::function<void()> goOn);
    /// Leads him there for the first time. False where there is no such screen, or no way to it.
    bool ShowTutorial();
    void ShowPanel(Engine::SceneObject& place) const;

private:
    void BindScreen();
    std::vector<LeaderboardPlayerResultInfo> Players() const;
    std::string TimeLeft() const;
    bool IsWeekSeen() const;
    /// Perhaps to the week.
    void PageChanged();
    void ShowPositionChange();
    void TellPositionChange();
    /// In the bar along the lower edge; null where there is none.
    Engine::SceneObject* HudButton() const;
    void RefreshHud() const;

    MainManager& game;
    WeeklyRatingFeatureController& rating;
    const WeeklyRatingEventConfig& config;
    const WeeklyRatingStateStorage& save;

    Engine::Ref<RatingScreen> screen;
    // The last change of his place.
    int previousIndex = -1;    // before it
    bool isChangeNew = false;  // he has not opened the week since,
    bool isSlideDue = false;   // nor seen his line move
    bool isChangeTold = false; // at home
    Base::Connections screenEvents;
    Base::Connection tutorialClick;
    Base::Lifetime lifetime;
};

} // namespace Dodi
