#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/Unlockable.h"
#include "base/Lifetime.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "features/common/EventWidget.h"
#include "meta/screens/EventWidgets.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace Dodi {

class MainManager;

/// Fields about the button, within the config of a feature.
struct EventButtonConfig {
    FeatureMetaWidgetConfig MetaWidgetConfig;
    bool IsInUnlockableSequence = false; // announced only when the features before it are unlocked

    void Describe(Base::Fields& f) { REMOTE_FIELDS(f, MetaWidgetConfig, IsInUnlockableSequence); }
};

/// Button of a feature on the home screen. The feature calls Show() whenever its state changes. The button then creates
/// its widget if necessary, waits for its turn to be announced and unlocked, and keeps its texts up to date.
class EventButton final : public IUnlockable {
public:
    enum class Look : std::uint8_t {
        Hidden,
        Locked,    // shows the level that unlocks the feature
        Counting,  // shows the time left, or the player's progress
        Completed, // nothing is left to do
        Claim,     // a reward can be claimed; the button glows
    };

    EventButton(MainManager& game, const ControllerConfig& feature, const EventButtonConfig& config,
                std::function<void()> pressed);
    EventButton(const EventButton&) = delete;

    std::string lockedTerm = "eventsannouncer.level"; // "{0}" is the level that unlocks the feature
    const TriggerData* UnlockTrigger;                 // level by which buttons are sorted when they are announced
    const FeatureMetaWidgetConfig* WidgetConfig; // template and position of the button; by default those of its config
    bool ShowsLockEarly = false;                 // the lock is visible even before it is announced
    bool IsRecentlyUnlocked = false;             // the button keeps the place that it had while locked
    Base::Signal<UnlockState> OnUnlockStateChanged;
    /// Whether the feature can be unlocked. By default: the player has reached its first level.
    std::function<bool()> CanUnlock = [this] { return IsLevelReached(); };
    /// Restores the locked state of a button that was announced in an earlier session.
    void StayLocked() { unlocking = UnlockState::Locked; }

    /// Updates the button. `newText` is called once a second. `newBadge` is the number of things that wait for the
    /// player: 0 = no badge, below 0 = "!"; by default 1 if the look is Claim. Returns true if there is a widget that
    /// the caller may fill; always false for Hidden.
    bool Show(Look newLook, std::function<std::string()> newText = {}, std::optional<int> newBadge = {});
    /// Runs `show`, which animates the button, such as the arrival of points from a level. Calls `done` when that has
    /// ended and the button's tooltip has disappeared.
    void Play(std::function<Engine::Routine()> show, Engine::Completion<> done);
    /// True if the last level has unlocked the feature, but the button still shows the lock. WaitLocked() lets the
    /// player see it for a second.
    bool IsAboutToUnlock() const;
    void WaitLocked(Engine::Completion<> done) const;
    /// Removes the button, when the feature ends.
    void Close();

    /// Points a hand at the button, with the text of `tip`. Until the player presses the button, it is hidden, or
    /// StopPointing() is called, nothing else can be touched.
    void Point(Tip tip);
    void StopPointing();
    bool IsPointing() const { return bool(pointing); }

    /// True if the button is visible.
    explicit operator bool() const;
    EventWidget* operator->() const { return widget.Get(); }
    EventWidget* Get() const { return widget.Get(); }

    // --- IUnlockable: called by the home screen
    int GetPriority() const override { return UnlockTrigger->Match3LevelIndex; }
    bool IsCanBeLocked() const override { return look == Look::Locked && !CanUnlock(); }
    bool IsCanBeLockedOutOfSequence() const override { return !config.IsInUnlockableSequence; }
    bool IsUnlocking() const override { return unlocking != UnlockState::None; }
    void Refresh() override;
    void Announce() override;
    void PlayUnlockAnimation(Engine::Completion<> done) override;

private:
    bool Redraw();
    bool IsLevelReached() const;
    bool IsShownLocked() const;
    void SetUnlockState(UnlockState state);
    void CreateWidget();
    std::string LockText() const;
    std::string Text() const;

    MainManager& game;
    const ControllerConfig& feature;
    const EventButtonConfig& config;
    const std::function<void()> pressed;
    Engine::Ref<EventWidget> widget;
    Look look = Look::Hidden;
    std::function<std::string()> text;
    std::optional<int> badge;
    UnlockState unlocking = UnlockState::None;
    Base::Connection click;
    Engine::Ref<Tips> pointing; // null unless the hand is shown
    std::optional<InputLock> swipeLock;
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
