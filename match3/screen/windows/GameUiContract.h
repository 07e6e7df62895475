#pragma once

#include "base/Signal.h"
#include "match3/rules/objectives/LevelObjectives.h"

#include <memory>
#include <string>

namespace Engine {
class SceneObject;
}
namespace Puzzle {
class ILock;
}

namespace Puzzle::Match3 {

class IBoostersPanelControl;
class IGoalsPanel;
class IInGameBoosterItemView;
class ViewContext;
enum class InGameBoosterType : std::int32_t;

/// Windows and panels around the board, for the views and sessions of a level. Callbacks may be null.
class IMatch3GameUI {
public:
    using Callback = std::function<void()>;
    using Objectives = ILevelObjectivesBoardComponent::ObjectiveObservers;

    virtual ~IMatch3GameUI() = default;

    /// The player has changed a switch in the settings. True: on.
    Base::Signal<bool> MusicToggled, SFXToggled, HapticToggled;
    Base::Signal<> OutOfMoveShowed;

    /// Shows the goals for a moment, and then starts play.
    virtual void ShowGoalsPreview(ViewContext& context, const ILevelObjectivesBoardComponent& objectives) = 0;
    virtual void CreateSettingsPanel(Callback onQuit) = 0;
    virtual void ToggleSettingsPanel() = 0;

    /// Shows the reward of a won level, after the celebration on the board.
    virtual void ShowVictory(int rewardMoney, int rewardEnergy, Callback complete, Callback playNext) = 0;
    /// Announces the victory, before the celebration on the board.
    virtual void ShowComplete(Callback complete, Callback startReward,
                              std::function<void(int count, int total)> rewardProgressChanged) = 0;
    virtual void ShowQuitWindow(Objectives objectives, Callback quit, Callback play) = 0;
    virtual void ShowRestartPanel(Callback restart, Callback quit) = 0;
    virtual void ShowBuyInGameBooster(InGameBoosterType type, std::function<void(InGameBoosterType)> purchased) = 0;
    /// Explains the booster that the player has selected. If `onAnswer` is set, the player is also asked whether to
    /// use it: for boosters that need no cell.
    virtual void ShowBoosterCaption(InGameBoosterType type, std::function<void(bool)> onAnswer) = 0;
    virtual void HideBoosterCaption() = 0;
    /// Button with which the player agrees to use the booster; null while they are not asked.
    virtual Engine::SceneObject* UseBoosterButton() const = 0;
    virtual void ShowBoosterHint(IInGameBoosterItemView& booster, const std::string& text) = 0;
    virtual void ShowOutOfMovesWindow(Objectives objectives, Callback close, Callback purchase) = 0;
    virtual void ShowPvpEventWindow(Callback complete) = 0;

    /// True while the settings are open, or a window that hides tutorials.
    virtual bool IsWindowOpen() const = 0;

    /// Created by the first call; the same for the whole level.
    virtual IGoalsPanel* GetGoalsPanel() = 0;
    virtual IBoostersPanelControl* GetBoostersPanel() = 0;

    /// Delays the windows of ShowComplete(), ShowVictory() and ShowOutOfMovesWindow() while `queueLock` holds.
    virtual void AddWindowLock(std::shared_ptr<const ILock> queueLock) = 0;
    virtual bool IsLocked() const = 0;
};

/// Panel that can leave the screen to make room for a large window.
class IUIElementHideable {
public:
    virtual void MoveOffScreen() = 0;
    virtual void ReturnToScreen() = 0;
    /// Puts the panel back without an animation.
    virtual void ResetPosition() = 0;

protected:
    ~IUIElementHideable() = default;
};

class IUIElementTransparent {
public:
    /// 0 = invisible, 1 = opaque
    virtual void SetAlpha(float alpha) = 0;

protected:
    ~IUIElementTransparent() = default;
};

} // namespace Puzzle::Match3
