#pragma once

#include "engine/scene/Copy.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class MetaScreenEndContentButton;
class MetaScreenLevelButton;
class MetaScreenNewButton;
class MetaScreenStatisticsContainer;
class MetaScreenTasksButton;
class MetaScreenTextControl;

/// How far the player is in the room.
enum class MetaScreenState { Unknown, InProgress, Finalization, Complete, CompleteComingSoon, Minigame, Robbery };

/// The contest of those who have played all levels. It takes the place of the next level; while the player works in the
/// room, a button leads back to it.
enum class EndContentMetaScreenState { Inactive, WaitToStart, InProgress, InProgressRoomState, Completed };

/// What lies over the room: what the player owns, the next level, and what there is to do.
class MetaScreen final : public BaseFrame {
public:
    Base::Signal<> OnLevelPressed, OnTasksPressed, OnNewPressed, OnLivesPressed, OnCoinsPressed, OnGemsPressed;
    Base::Signal<> OnAdsLevelPressed, OnEndContentPressed, ComingSoonPressed;

    void SetState(MetaScreenState newState);
    MetaScreenState State() const { return state; }
    void SetEndContentState(EndContentMetaScreenState newState);
    EndContentMetaScreenState EndContentState() const { return endContentState; }

    MetaScreenLevelButton& LevelButton() const { return *levelButton; }
    MetaScreenEndContentButton& EndContentButton() const { return *endContentButton; }
    MetaScreenTasksButton& TasksButton() const { return *tasksButton; }
    MetaScreenNewButton& NewButton() const { return *newButton; }
    MetaScreenStatisticsContainer& StarsCounter() const { return *gems; }

    /// The text below says when the next one comes.
    void SetLivesData(int amount, bool isEndless, bool isFull, const std::string& description);
    void SetCoinsData(int amount);
    void SetGemsData(int amount); // the stars
    /// What was won flies to the counters, which go up with it to these numbers. A touch lets all of it be there at
    /// once.
    Engine::Routine PlayReward(int coinsWon, int starsWon, int allCoins, int allStars);

    /// A coin flies from a point of the screen to its counter, which shows the new number then.
    void PlayCoin(Base::Vector2 from, int found, int allCoins);
    /// The player has gone all the way. It is said above the buttons for a moment.
    void ShowMoreLevelsText() const;
    void ShowNoInternetText() const;
    /// With which level there will be events.
    void ShowEventsAnnouncerText(int level) const;

    /// The player himself, before what he owns.
    template <class T>
    T& AddProfile(const T& original) {
        T& added = Engine::Copy(original, counters.Get());
        added.Object().SetAsFirstSibling();
        return added;
    }

    /// It never closes.
    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;

private:
    Engine::Ref<MetaScreenStatisticsContainer> lives, coins, gems;
    Engine::Ref<MetaScreenLevelButton> levelButton;
    Engine::Ref<MetaScreenTasksButton> tasksButton;
    Engine::Ref<MetaScreenNewButton> newButton;
    Engine::Ref<MetaScreenTextControl> moreLevelsText, noInternetText, eventsAnnouncerText;
    Engine::Ref<MetaScreenEndContentButton> endContentButton;
    Engine::Ref<Engine::Button> comingSoonButton;
    Engine::Ref<Engine::SceneObject> counters, leftWidgets, rightWidgets, topControl, livesPlus,
        endlessLives;
    Engine::Ref<Engine::RectTransform> buttonsContainer;
    float delayCoins = 0.84f;        // seconds, after the star
    float progressPanelShiftY = 400; // while the player works in the room during the contest, the buttons stand lower
    MetaScreenState state = MetaScreenState::Unknown;
    EndContentMetaScreenState endContentState = EndContentMetaScreenState::Inactive;
    Base::Connections clicks;
};

} // namespace Dodi
