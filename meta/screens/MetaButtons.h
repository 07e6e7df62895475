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

enum class Match3LevelLabelsType : std::int32_t;
class LiveText;
class PaddingProgressBar;

/// Keeps the next level closed. It stirs now and then, and breaks when that is over.
class MetaLockChainControl final : public Engine::Component {
public:
    /// The player has tried it.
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

/// Leads to the next level, and says what is special about it.
class MetaScreenLevelButton final : public Engine::Component {
public:
    struct Level {
        int number = 0;
        Puzzle::Match3::DifficultyType difficulty{}; // hard ones look different
        bool isBank = false;                         // and those in which one can be robbed
        bool isRound = false;                        // after the last level
        bool isTutorial = false;                     // who has only made things until now sees no number
    };
    void SetData(const Level& level);
    void SetLocker(bool isLocked) const;
    MetaLockChainControl& Chain() const { return *lockChain; }
    /// Whether events count double, and for how long; without a time it is for the next level.
    void SetupX2(bool isDouble, const std::string& timeLeft) const;
    bool IsX2Shown() const;
    /// That the next level begins with. More of them arrive visibly.
    void EnableMoves(int moves);
    /// There is room for one of both, and for a picture of where the moves come from.
    void SetupMatch3LevelLabels(Match3LevelLabelsType label) const;
    /// A template that a feature has for that. Without one the usual picture stays.
    void AddLabel(Match3LevelLabelsType label, const std::string& view);
    /// A film makes the next level better.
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

/// Opens the tasks of the room, and says how far the player is with them.
class MetaScreenTasksButton final : public Engine::Component {
public:
    struct Tasks {
        std::string room; // its name
        int completed = 0, overall = 0;
        int buyCount = 0; // that can be done now
    };
    /// The bar takes so many seconds to get there; the numbers are right when it has. If it is on its way there
    /// already, it goes on.
    void SetData(const Tasks& tasks, float duration, std::function<void()> onFilled = {});
    bool IsFilling() const { return filling.IsPlaying(); }
    /// Stars of a new thing have landed on it.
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

/// Leads to the rounds that come after the last level, or tells how they have ended.
class MetaScreenEndContentButton final : public Engine::Component {
public:
    void SetTitleText(const std::string& text) const;
    void SetTitleActive(bool state) const;
    void SetRankTextActive(bool state) const;
    /// Calls for the player.
    void GlowEffect(bool play) const;
    /// The player's place among all who play them; 0 before he has one.
    void SetRankText(int rank) const;
    /// How long they last; not while none are on.
    void SetTimer(std::function<std::string()> timeLeft) const;

    Engine::Button& Button() const { return *button; }

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> title, rankText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> glow;
    Engine::Ref<Engine::Button> button;
};

/// Leads to the next room. Light runs over it again and again.
class MetaScreenNewButton final : public Engine::Component {
public:
    /// A hand points at it, until it is pressed.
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
