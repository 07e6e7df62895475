#pragma once

#include "base/Math.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/session/Windows.h"

#include <string>

namespace Engine {
class RectTransform;
}

// Interfaces of the windows of a level. A host can replace any window with its own. Callbacks may be null.
namespace Puzzle::Match3 {

struct PiggyBankFill;

class IObjectIconFactory;
class ViewContext;
enum class CharacterSkin : std::uint8_t;
enum class InGameBoosterType : std::int32_t;
enum class LevelType : std::int32_t;
enum class StartBoosterType : std::int32_t;

using WindowCallback = std::function<void()>;
using ObjectiveObservers = ILevelObjectivesBoardComponent::ObjectiveObservers;

// --- around a level

class IStartLevelWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "StartLevelWindow";
    virtual void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
                       WindowCallback onPlay, WindowCallback onQuit,
                       std::function<void(StartBoosterType)> onTryBuy) = 0;
};

/// Shows the goals before play starts. Destroys itself after a moment.
class IGoalsPreviewWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "PreviewWindow";
    virtual void Setup(ViewContext& context, IObjectIconFactory& iconFactory,
                       const ILevelObjectivesBoardComponent& objectives) = 0;
};

class IQuitWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "QuitLevelWindow";
    virtual void Setup(ObjectiveObservers objectives, IObjectIconFactory& iconFactory, WindowCallback quitAction,
                       WindowCallback playAction) = 0;
};

/// Offers another try after a lost level.
class IRestartLevelWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "RestartLevelWindow";
    virtual void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
                       WindowCallback restartAction, WindowCallback quitAction,
                       std::function<void(StartBoosterType)> buyBoosterAction) = 0;
};

/// Explains a booster. If `onAnswer` is set, also asks whether to use it.
class IBoosterCaptionControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BoosterCaption";
    virtual void Setup(InGameBoosterType type, std::function<void(bool)> onAnswer) = 0;
    /// Null while the player is not asked.
    virtual Engine::SceneObject* UseButton() const = 0;
};

class IPvpEventControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "PvpEventPanel";
    virtual void Setup(WindowCallback complete) = 0;
};

// --- end of a level

class IOutOfMovesWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "OutOfMovesPanel";
    /// `notEnoughMoneyAction` gets the missing coins, or 0 if the player only wants to see the bank. `isKnown`: the
    /// player has seen this offer before.
    virtual void Setup(ObjectiveObservers objectives, IObjectIconFactory& iconFactory, WindowCallback closeAction,
                       WindowCallback purchaseAction, std::function<void(int)> notEnoughMoneyAction,
                       bool isKnown = false) = 0;
};

/// Announces that there are no moves left, before the offer opens.
class IOutOfMovesBannerControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "OutOfMovesBanner";
    virtual void Setup(WindowCallback complete) = 0;
};

/// Explains that the level is lost because no possible move is left on the board.
class ILoseReshuffleWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "LoseReshufflePanel";
    virtual void Setup(WindowCallback onClose) = 0;
};

/// Shows the reward of a won level, after the celebration on the board.
class IVictoryWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "VictoryPanel";
    virtual void Setup(int rewardMoney, int rewardEnergy, WindowCallback completeAction,
                       WindowCallback playNextAction) = 0;
};

/// Announces the victory, before the celebration on the board. `startRewardAnimation` is called when the coins of the
/// reward should appear, `rewardProgressChanged` while they are counted.
class ICompleteWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "CompleteLevelWindow";
    virtual void Setup(WindowCallback closeAction, WindowCallback startRewardAnimation,
                       std::function<void(int count, int total)> rewardProgressChanged) = 0;
    virtual void SetLevelType(LevelType levelType) = 0;
};

/// Invisible button over the whole screen, with which the player skips what is shown.
class IScreenWideButtonWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "ScreenWideButton";
    virtual void Setup(WindowCallback onClick) = 0;
};

class IPiggyBankWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "PiggyBankWindow";
    virtual void Setup(const PiggyBankFill& fill, WindowCallback completeAction) = 0;
};

// --- boosters, settings, hints

class IBuyInGameBoosterWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BuyInGameBoostersWindow";
    virtual void Setup(InGameBoosterType boosterType, std::function<void(InGameBoosterType)> purchaseAction,
                       WindowCallback closeAction, std::function<void(int)> notEnoughMoneyAction) = 0;
};

class IBuyStartBoosterWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BuyStartBoostersWindow";
    virtual void Setup(StartBoosterType boosterType, WindowCallback closeAction,
                       std::function<void(int)> notEnoughMoneyAction) = 0;
};

class IStartBoosterPresentWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "startboosterpresent";
    virtual void Setup(StartBoosterType boosterType, WindowCallback closeAction) = 0;
};

class IInGameBoosterPresentWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "ingameboosterpresent";
    virtual void Setup(InGameBoosterType boosterType, WindowCallback closeAction) = 0;
};

class IBankWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BankWindow";
    /// `missing`: the bank closes as soon as the player has so many more coins; 0 = it stays open; below 0 = the same,
    /// and the player has opened it on their own.
    virtual void Setup(WindowCallback onSuccessfulPayAction, WindowCallback onCloseAction, int missing = 0) = 0;
};

// --- tutorials

/// Character that says a sentence in a bubble.
class ITutorialNarratorPresenter : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "NarratorPresenter";
    /// `position`: middle of the bubble, in the world. Near the edges of the screen, the bubble moves inwards.
    virtual void Setup(Base::Vector2 position, const std::string& textId, CharacterSkin skin) = 0;
    virtual void MoveTo(Base::Vector2 position) = 0;
    virtual void Hide() = 0;
};

/// Hand that repeats a tap or a swipe until Hide() is called. Positions are in the world.
class ITutorialFingerPresenter : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "TutorialFingerPresenter";
    virtual void StartTap(Base::Vector2 at) = 0;
    virtual void StartSwipe(Base::Vector2 from, Base::Vector2 to) = 0;
    virtual void Hide() = 0;
};

/// Covers the board with the background of the level.
class IBoardHideWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BoardHide";
};

class IVerticalSettingsWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "SettingsPanel";
    using Toggled = std::function<void(bool isOn)>;

    virtual void Setup(bool soundEnabled, bool musicEnabled, bool isVibrationAvailable, bool vibrationEnabled,
                       WindowCallback onQuit, Toggled onMusicToggled, Toggled onSoundToggled,
                       Toggled onVibrationToggled) = 0;
    virtual void Hide() = 0;
    virtual bool IsOpened() const = 0;
};

/// Settings that bring their own button, for screens without one.
class ISettingsWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "SettingsWithButton";
    using Toggled = IVerticalSettingsWindowControl::Toggled;

    virtual void Setup(bool soundEnabled, bool musicEnabled, WindowCallback onQuit, Toggled onMusicToggled,
                       Toggled onSoundToggled, WindowCallback onOpenClicked) = 0;
    virtual bool IsOpened() const = 0;
};

class ITooltipWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "CommonTooltip";
    /// Parent rectangle, in which the tooltip is placed.
    virtual Engine::RectTransform* GetContainer() const = 0;
    virtual void Setup(Base::Vector2 screenPosition, const std::string& text) = 0;
};

} // namespace Puzzle::Match3
