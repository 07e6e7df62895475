#pragma once

#include "base/Signal.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <functional>
#include <string>
#include <utility>

namespace Engine {
class Button;
class RectTransform;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {
enum class DifficultyType : std::int32_t;
}

namespace Dodi {

class FeaturesManager;
enum class Match3LevelLabelsType : std::int32_t;
class LiveText;
class PaddingProgressBar;

/// Chain that locks the level button. It shakes now and then, and breaks when the level is unlocked.
class MetaLockChainControl final : public Engine::Component {
public:
    /// Plays when the player touches the locked button.
    Engine::Tween PlayTap();
    void PlayUnlock(std::function<void()> onUnlocked);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { PlayIdle(); }

private:
    void PlayIdle();

    std::string onLockChainTapSoundKey = "chain_tap_locked", unlockChainSound = "chain_unlcok";
    float idleDelay = 5, chainDestroyTime = 1, tapAnimationDuration = 0.5f; // seconds
};

/// Button that starts the next level, with labels for its bonuses.
class MetaScreenLevelButton final : public Engine::Component {
public:
    struct Level {
        int number = 0;
        Puzzle::Match3::DifficultyType difficulty{}; // the button of hard levels looks different
        bool isBank = false;                         // a level with a robbery (LevelType::Bank)
        bool isRound = false;                        // one of the endless rounds after the last level
        bool isTutorial = false;                     // for newcomers who haven't played a level yet; hides the number
    };
    void SetData(const Level& level);
    void SetLocker(bool isLocked) const;
    MetaLockChainControl& Chain() const { return *lockChain; }
    /// Shows whether points are doubled, and for how long. Without a time they are doubled for the next level only.
    void SetupX2(bool isDouble, const std::string& timeLeft) const;
    bool IsX2Shown() const;
    /// Sets the number of moves that are added to the next level. An increase is animated.
    void EnableMoves(int moves);
    /// Shows one label: either doubled points, or the moves with an icon of where they come from.
    void SetupMatch3LevelLabels(Match3LevelLabelsType label) const;
    /// Uses the features' own templates for the icons of their labels.
    void AddLabels(const FeaturesManager& features) const;
    /// Shows the button for a video ad that brings a bonus for the next level.
    void SetAdsButton(bool enabled) const;

    Engine::Button& Button() const { return *button; }
    Engine::Button& AdsButton() const { return *adsButton; }

    void Describe(Base::Fields& f) override;

private:
    static constexpr int Unknown = -1;

    Engine::Ref<Engine::Text> levelName, x2TimerText, movesText;
    Engine::Ref<Engine::SceneObject> normalContent, tutorialContent, x2Label, movesLabel, labelIcons;
    Engine::Ref<Engine::Button> button, adsButton;
    Engine::Ref<MetaLockChainControl> lockChain;
    int shownMoves = Unknown;
};

/// Button that opens the TasksWindow with the quests of the room, and shows their progress.
class MetaScreenTasksButton final : public Engine::Component {
public:
    struct Tasks {
        std::string room; // such as "Room 3"
        int completed = 0, overall = 0;
        int buyCount = 0; // quests that the player can pay for, or has paid for already
    };
    /// Lets the bar reach the new progress within `duration` seconds. Then the numbers change, and `onFilled` is
    /// called. If the bar is already on its way to the same progress, that animation goes on, and `onFilled` is
    /// ignored.
    void SetData(const Tasks& tasks, float duration, std::function<void()> onFilled = {});
    bool IsFilling() const { return filling.IsPlaying(); }
    /// Plays the effect of stars that have landed on the button.
    void InEffect();

    Engine::Button& Button() const { return *button; }

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> zoneName, progressText, possibleBuyCountText;
    Engine::Ref<Engine::SceneObject> possibleBuyCountPanel;
    Engine::Ref<PaddingProgressBar> fillProgress;
    Engine::Ref<Engine::Button> button;
    Engine::Tween filling;
    std::pair<int, int> shown; // completed and overall
};

/// Button of the endless rounds, the contest that follows the last level. It has a rank and a timer, which the game
/// leaves hidden: the contest's button beside the room shows both.
class MetaScreenEndContentButton final : public Engine::Component {
public:
    void SetTitleText(const std::string& text) const;
    void SetTitleActive(bool state) const;
    void SetRankTextActive(bool state) const;
    /// Switches a glow that draws the player's attention.
    void GlowEffect(bool play) const;
    /// Sets the player's rank in the contest; 0 hides it.
    void SetRankText(int rank) const;
    /// `timeLeft` returns the remaining time of the contest. An empty function hides the timer.
    void SetTimer(std::function<std::string()> timeLeft) const;

    Engine::Button& Button() const { return *button; }

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> title, rankText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> glow;
    Engine::Ref<Engine::Button> button;
};

/// Button that leads to the next room. A shine runs over it repeatedly.
class MetaScreenNewButton final : public Engine::Component {
public:
    /// Shows an arrow that points at the button until it is pressed.
    void SetTutorial(bool isActive) const;

    Engine::Button& Button() const { return *button; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> tutorialArrow;
    Engine::Ref<Engine::RectTransform> shine;
    float shineTime = 2, shineTimeDelay = 1.5f; // seconds
    float time = 0;
};

} // namespace Dodi
