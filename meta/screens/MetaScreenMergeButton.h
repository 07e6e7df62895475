#pragma once

#include "app/time/CheckedTime.h"
#include "engine/motion/Tween.h"
#include "meta/screens/EventWidgets.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace Engine {
class RectTransform;
class RowLayout;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class Tips;
class UnlockIcon;

// The home screen doesn't use this button. There, events of the merge board have a small one beside the room.

/// Large button that leads to the merge board. Shows how long the event lasts or which level unlocks it, and how many
/// rewards can be collected.
class MetaScreenMergeButton final : public EventWidgetController {
public:
    void Initialize(CheckedTime newNow) { now = std::move(newNow); }

    /// On the last day of the event the button counts down to its end.
    void SetState(bool eventIsActive, std::optional<Base::TimeSpan> leftTime, std::optional<Base::DateTime> endTime);
    void SetCompletedState();
    void DoAutoTimerCount(Base::DateTime endTime);
    /// Locks the button until the player reaches `level`, or breaks its lock.
    void LockWidget(bool isLocked, int level);
    void UpdateVisibleState(bool isVisible, bool isLockedState) override;
    /// Sets the number of rewards that can be collected; 0 hides it.
    void SetRewardsNotify(int amount) const;
    void SetGreenBackActive(bool isActive) const;

    /// Animates the button when a level has brought something to the event.
    Engine::Sequence PlayScoreChanges(std::function<void()> onCompleted, int availableUnclaimedRewardAmount);
    void PlayEnergyChanges();
    void ShowEnergyFullTooltip();

    /// Points at the button until the next touch, and calls `onHide` then.
    void ShowTutorial(Tips& tips, std::function<void()> onHide);
    /// Shows an arrow, a text or both, until the button is pressed or both are switched off.
    void SetTutorial(Tips& tips, bool isNeedTutorialArrow, bool isNeedTutorialTip);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void OnWidgetClick() override;
    void Disabled() override {
        EventWidgetController::Disabled();
        EndTutorial();
    }

private:
    void ShowLock(bool isLocked);
    Engine::Tween PunchScore();
    void EndTutorial();

    Engine::Ref<LiveText> stateLabel;
    Engine::Ref<UnlockIcon> lockIcon;
    Engine::Ref<Engine::Text> notifyAmount;
    Engine::Ref<Engine::SceneObject> notifyIcon, defaultBack, greenBack;
    float bouncePower = 0.2f, bounceDuration = 0.2f, tooltipDelay = 2; // bounceDuration and tooltipDelay in seconds
    int bounceVibro = 2;
    float bounceElastic = 1;
    std::string bounceEase = "Linear", scoreHitVfx = "ui/Sparks", energyRestoredParticles = "ui/Sparks";

    CheckedTime now;
    bool isWidgetLocked = true;
    Engine::Tween energyPunch, tooltipWait;
    Engine::Ref<Tips> tutorial; // set while it points at this button
    std::optional<InputLock> swipeLock;
    Base::Connection touch;
    std::function<void()> onTutorialHidden;
};

/// Resizes the neighbours of the merge button, so that there is space for it.
class MetaScreenMergeSkinComponent final : public Engine::Component {
public:
    void RefreshState(bool isMergeActive) const;
    void Describe(Base::Fields& f) override;

private:
    struct Neighbour {
        Engine::Ref<Engine::RectTransform> button;
        float commonRectSizeDeltaX = 0, mergeActiveRectSizeDeltaX = 0;
        std::vector<Engine::Ref<Engine::SceneObject>> objectsToDisableOnMerge, objectsToEnableOnMerge;
        void Describe(Base::Fields& f);
    };
    Engine::Ref<Engine::SceneObject> mergeButton;
    std::vector<Neighbour> neighbours;
    Engine::Ref<Engine::RowLayout> buttonsLayout;
    float commonButtonsLayoutSpace = 0, mergeActiveButtonsLayoutSpace = 0;
};

} // namespace Dodi
