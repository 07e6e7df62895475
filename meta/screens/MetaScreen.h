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

/// State of the current room, which decides which buttons are visible. InProgress: there are quests. Robbery: the next
/// level is a bank level, and the room was not finished during this visit. Complete: all quests are done, and the next
/// room is available. CompleteComingSoon: there is no next room yet. Finalization: the room is shown without buttons.
/// Unknown and Minigame change nothing.
enum class MetaScreenState { Unknown, InProgress, Finalization, Complete, CompleteComingSoon, Minigame, Robbery };

/// State of the endless rounds, the contest that follows the last level. In InProgress the level button starts them; in
/// the other states except Inactive the contest has a button of its own. InProgressRoomState: the player works in the
/// room during the contest.
enum class EndContentMetaScreenState { Inactive, WaitToStart, InProgress, InProgressRoomState, Completed };

/// Home screen over the room: counters, buttons for the next level and the quests, and buttons of features.
class MetaScreen final : public BaseFrame {
public:
    /// Raised by buttons and counters: OnNewPressed by the button that leads to the next room, and OnGemsPressed by the
    /// counter of stars.
    Base::Signal<> OnLevelPressed, OnTasksPressed, OnNewPressed, OnLivesPressed, OnCoinsPressed, OnGemsPressed;
    Base::Signal<> OnAdsLevelPressed, OnEndContentPressed, ComingSoonPressed;

    void SetState(MetaScreenState newState);
    MetaScreenState State() const { return state; }
    void SetEndContentState(EndContentMetaScreenState newState);
    EndContentMetaScreenState EndContentState() const { return endContentState; }

    MetaScreenLevelButton& LevelButton() const { return *levelButton; }
    MetaScreenTasksButton& TasksButton() const { return *tasksButton; }
    MetaScreenStatisticsContainer& StarsCounter() const { return *gems; }
    MetaScreenStatisticsContainer& LivesCounter() const { return *lives; }

    /// `description` is the text below the counter, such as the time until the next life.
    void SetLivesData(int amount, bool isEndless, bool isFull, const std::string& description);
    void SetCoinsData(int amount);
    void SetGemsData(int amount); // gems are the stars
    /// Lets the reward of a level fly to the counters, which show `allCoins` and `allStars` afterwards. A touch
    /// completes the animation.
    Engine::Routine PlayReward(int coinsWon, int starsWon, int allCoins, int allStars);

    /// Lets a coin fly from a point of the screen to its counter, which shows `allCoins` afterwards.
    void PlayCoin(Base::Vector2 from, int found, int allCoins);
    /// These texts appear above the buttons for a moment.
    void ShowMoreLevelsText() const;
    void ShowNoInternetText() const;
    /// Announces the level that unlocks events.
    void ShowEventsAnnouncerText(int level) const;
    /// True until the last of these texts has disappeared.
    bool IsTextShown() const;

    /// Adds the player's profile before the counters.
    template <class T>
    T& AddProfile(const T& original) {
        T& added = Engine::Copy(original, counters.Get());
        added.Object().SetAsFirstSibling();
        return added;
    }

    /// Leaves the back button to Home, which asks whether to quit the game.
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
    float delayCoins = 0.84f;        // seconds after the stars
    float progressPanelShiftY = 400; // by how much the buttons move down in InProgressRoomState
    MetaScreenState state = MetaScreenState::Unknown;
    EndContentMetaScreenState endContentState = EndContentMetaScreenState::Inactive;
    Base::Connections clicks;
};

} // namespace Dodi
