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

/// The windows and panels around the board, as views and sessions reach them. Those of a level's end wait until no
/// window lock holds and the player has answered what he is asked. Callbacks may be missing.
class IMatch3GameUI {
public:
    using Callback = std::function<void()>;
    using Objectives = ILevelObjectivesBoardComponent::ObjectiveObservers;

    virtual ~IMatch3GameUI() = default;

    /// The player has switched it on or off in the settings.
    Base::Signal<bool> MusicToggled, SFXToggled, HapticToggled;
    Base::Signal<> OutOfMoveShowed;

    /// Play starts when the preview has gone.
    virtual void ShowGoalsPreview(ViewContext& context, const ILevelObjectivesBoardComponent& objectives) = 0;
    virtual void CreateSettingsPanel(Callback onQuit) = 0;
    virtual void ToggleSettingsPanel() = 0;

    virtual void ShowVictory(int rewardMoney, int rewardEnergy, Callback complete, Callback playNext) = 0;
    virtual void ShowComplete(Callback complete, Callback startReward,
                              std::function<void(int count, int total)> rewardProgressChanged) = 0;
    virtual void ShowQuitWindow(Objectives objectives, Callback quit, Callback play) = 0;
    virtual void ShowRestartPanel(Callback restart, Callback quit) = 0;
    virtual void ShowBuyInGameBooster(InGameBoosterType type, std::function<void(InGameBoosterType)> purchased) = 0;
    /// Says what the booster in the player's hand does, and asks whether to use one that needs no cell.
    virtual void ShowBoosterCaption(InGameBoosterType type, std::function<void(bool)> answer) = 0;
    virtual void HideBoosterCaption() = 0;
    /// What the player presses to say yes to that; null while he isn't asked.
    virtual Engine::SceneObject* UseBoosterButton() const = 0;
    virtual void ShowBoosterHint(IInGameBoosterItemView& booster, const std::string& text) = 0;
    virtual void ShowOutOfMovesWindow(Objectives objectives, Callback close, Callback purchase) = 0;
    virtual void ShowPvpEventWindow(Callback complete) = 0;

    /// Or the settings are: the guide hides meanwhile.
    virtual bool IsWindowOpen() const = 0;

    /// Built when first asked for, and then the same for the whole level.
    virtual IGoalsPanel* GetGoalsPanel() = 0;
    virtual IBoostersPanelControl* GetBoostersPanel() = 0;

    /// Holds back the windows that wait for their turn.
    virtual void AddWindowLock(std::shared_ptr<const ILock> queueLock) = 0;
    virtual bool IsLocked() const = 0;
};

/// A panel that makes room while something large is open.
class IUIElementHideable {
public:
    virtual void MoveOffScreen() = 0;
    virtual void ReturnToScreen() = 0;
    /// At once.
    virtual void ResetPosition() = 0;

protected:
    ~IUIElementHideable() = default;
};

class IUIElementTransparent {
public:
    /// From 0 to 1.
    virtual void SetAlpha(float alpha) = 0;

protected:
    ~IUIElementTransparent() = default;
};

} // namespace Puzzle::Match3
