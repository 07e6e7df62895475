#pragma once

#include "base/Math.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/session/Windows.h"

#include <string>

namespace Engine {
class RectTransform;
}

/// What the windows of a level are told when they open. The host may bring its own instead of any of them. Callbacks
/// may be missing.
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

/// Destroys itself after a moment.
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

class IRestartLevelWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "RestartLevelWindow";
    virtual void Setup(const ILevelObjectivesBoardComponent& objectives, IObjectIconFactory& iconFactory,
                       WindowCallback restartAction, WindowCallback quitAction,
                       std::function<void(StartBoosterType)> buyBoosterAction) = 0;
};

/// Without an answer it asks nothing.
class IBoosterCaptionControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "BoosterCaption";
    virtual void Setup(InGameBoosterType type, std::function<void(bool)> answer) = 0;
    /// Null while it asks nothing.
    virtual Engine::SceneObject* UseButton() const = 0;
};

class IPvpEventControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "PvpEventPanel";
    virtual void Setup(WindowCallback complete) = 0;
};

// --- at its end

class IOutOfMovesWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "OutOfMovesPanel";
    /// The last one takes what is missing to the price; 0: the player only wants to see the bank. `isKnown`: he has
    /// seen this offer before.
    virtual void Setup(ObjectiveObservers objectives, IObjectIconFactory& iconFactory, WindowCallback closeAction,
                       WindowCallback purchaseAction, std::function<void(int)> notEnoughMoneyAction,
                       bool isKnown = false) = 0;
};

/// Tells it before.
class IOutOfMovesBannerControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "OutOfMovesBanner";
    virtual void Setup(WindowCallback complete) = 0;
};

class ILoseReshuffleWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "LoseReshufflePanel";
    virtual void Setup(WindowCallback onClose) = 0;
};

class IVictoryWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "VictoryPanel";
    virtual void Setup(int rewardMoney, int rewardEnergy, WindowCallback completeAction,
                       WindowCallback playNextAction) = 0;
};

class ICompleteWindowControl : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "CompleteLevelWindow";
    virtual void Setup(WindowCallback closeAction, WindowCallback startRewardAnimation,
                       std::function<void(int count, int total)> rewardProgressChanged) = 0;
    virtual void SetLevelType(LevelType levelType) = 0;
};

/// Lets the player skip what is shown, with a touch anywhere.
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
    /// Whoever misses coins is let back as soon as he has them.
    virtual void Setup(WindowCallback onSuccessfulPayAction, WindowCallback onCloseAction, int missing = 0) = 0;
};

// --- the guide

/// Somebody who says a sentence.
class ITutorialNarratorPresenter : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "NarratorPresenter";
    /// The position, in the world, is that of the middle; at the edges of the screen he moves aside.
    virtual void Setup(Base::Vector2 position, const std::string& textId, CharacterSkin skin) = 0;
    virtual void MoveTo(Base::Vector2 position) = 0;
    virtual void Hide() = 0;
};

/// Shows again and again what to do with a finger, at places in the world.
class ITutorialFingerPresenter : public virtual IUIWindowControl {
public:
    static constexpr std::string_view Name = "TutorialFingerPresenter";
    virtual void StartTap(Base::Vector2 at) = 0;
    virtual void StartSwipe(Base::Vector2 from, Base::Vector2 to) = 0;
    virtual void Hide() = 0;
};

/// Covers the board.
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

/// For screens that have no button for the settings.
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
    /// What the tooltip is placed on.
    virtual Engine::RectTransform* GetContainer() const = 0;
    virtual void Setup(Base::Vector2 screenPosition, const std::string& text) = 0;
};

} // namespace Puzzle::Match3
