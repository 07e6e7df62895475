#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Puzzle::Match3 {
enum class DifficultyType : std::int32_t;
}

namespace Dodi {

enum class Match3LevelLabelsType : std::int32_t;
class MetaScreenStatisticsContainer;
class PaddingProgressBar;

/// How far the player is in the room.
enum class MetaScreenState { Unknown, InProgress, Finalization, Complete, CompleteComingSoon, Minigame, Robbery };

/// The contest of those who have played all levels. It takes the place of the next level; while the player works in the
/// room, a button leads back to it.
enum class EndContentMetaScreenState { Inactive, WaitToStart, InProgress, InProgressRoomState, Completed };

/// What lies over the room: what the player owns, the next level, and what there is to do.
class MetaScreen final : public BaseFrame {
public:
    Base::Signal<> OnLevelPressed, OnTasksPressed, OnNewPressed, OnLivesPressed, OnCoinsPressed, OnGemsPressed;
    Base::Signal<> OnEndContentPressed;

    void SetState(MetaScreenState newState);
    MetaScreenState State() const { return state; }
    void SetEndContentState(EndContentMetaScreenState newState);

    /// Hard levels look different. After the last one there are rounds.
    void SetLevelData(int level, Puzzle::Match3::DifficultyType difficulty, bool isRound);
    /// A chain keeps the next level closed. It breaks when that is over.
    void SetLocked(bool isLocked);
    /// The player has tried it.
    void PlayChainTap() const;
    /// Whether events count double, and for how long; without a time it is for the next level.
    void SetLevelX2Data(bool isDouble, const std::string& timeLeft);
    /// That the next level begins with.
    void SetExtraMoves(int moves);
    /// There is room for one of both, and for a picture of where the moves come from.
    void SetLevelLabel(Match3LevelLabelsType label);
    /// Those of the room, and how many can be done now.
    void SetTasksData(int completed, int overall, int readyCount);
    /// The text below says when the next one comes.
    void SetLivesData(int amount, bool isEndless, const std::string& description);
    void SetCoinsData(int amount);
    void SetGemsData(int amount); // the stars
    /// Stars of new things fly there.
    Engine::SceneObject& TasksButton() const { return tasksButton->Object(); }
    Engine::SceneObject& LevelButton() const { return levelButton->Object(); }
    const MetaScreenStatisticsContainer& StarsCounter() const { return *gems; }
    /// What was won flies to the counters, which go up with it to these numbers. A touch lets all of it be there at
    /// once.
    Engine::Routine PlayReward(int coinsWon, int starsWon, int allCoins, int allStars);

    /// A coin flies from a point of the screen to its counter, which shows the new number then.
    void PlayCoin(Base::Vector2 from, int allCoins);
    /// Says something above the buttons for a moment.
    void ShowMessage(const std::string& term);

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

private:
    Engine::Ref<Engine::SceneObject> x2Label, lockChain, robbery, labelIcons;
    Engine::Ref<Engine::Text> x2TimerText, tasksProgressText, message;
    Engine::Ref<PaddingProgressBar> tasksProgress;
    Engine::Ref<MetaScreenStatisticsContainer> lives, coins, gems;
    Engine::Ref<Engine::Text> levelText, tasksCount, extraMoves;
    Engine::Ref<Engine::Button> levelButton, tasksButton, newButton, endContentButton;
    Engine::Ref<Engine::SceneObject> tasksBadge, comingSoon, counters, leftWidgets, rightWidgets, topControl;
    MetaScreenState state = MetaScreenState::Unknown;
    EndContentMetaScreenState endContentState = EndContentMetaScreenState::Inactive;
    Base::Connections clicks;
};

} // namespace Dodi
