#pragma once

#include "app/time/CheckedTime.h"
#include "engine/motion/Tween.h"
#include "meta/screens/EventWidgets.h"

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

// For screens that have the way to the merge board among their large buttons. At home its events have a button beside
// the room instead.

/// Says how long the event lasts, or with which level it begins, and how much waits there for the player.
class MetaScreenMergeButton final : public EventWidgetController {
public:
    void Initialize(CheckedTime newNow) { now = std::move(newNow); }

    /// In its last day it counts down to the end.
    void SetState(bool eventIsActive, std::optional<Base::TimeSpan> leftTime, std::optional<Base::DateTime> endTime);
    void SetCompletedState();
    void DoAutoTimerCount(Base::DateTime endTime);
    /// The lock breaks when it is opened.
    void LockWidget(bool isLocked, int level);
    void UpdateVisibleState(bool isVisible, bool isLockedState) override;
    /// So many rewards wait to be taken.
    void SetRewardsNotify(int amount) const;
    void SetGreenBackActive(bool isActive) const;

    /// A level has brought something.
    Engine::Sequence PlayScoreChanges(std::function<void()> onCompleted, int availableUnclaimedRewardAmount);
    void PlayEnergyChanges();
    void ShowEnergyFullTooltip();

    /// Until the next touch.
    void ShowTutorial(Tips& tips, std::function<void()> onHide);
    /// Until both are no longer wanted, or it is pressed.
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
    float bouncePower = 0.2f, bounceDuration = 0.2f, tooltipDelay = 2; // the last two in seconds
    int bounceVibro = 2;
    float bounceElastic = 1;
    std::string bounceEase = "Linear", scoreHitVfx = "ui/Sparks", energyRestoredParticles = "ui/Sparks";

    CheckedTime now;
    bool isWidgetLocked = true;
    Engine::Tween energyPunch, tooltipWait;
    Engine::Ref<Tips> tutorial; // as long as it speaks of this button
    Base::Connection touch;
    std::function<void()> onTutorialHidden;
};

/// The buttons beside it make room for it.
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
