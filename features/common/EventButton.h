#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/Unlockable.h"
#include "base/Lifetime.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "features/common/EventWidget.h"
#include "meta/screens/EventWidgets.h"

#include <optional>

namespace Dodi {

class MainManager;

/// What the designer says of the button of a feature, among all that the config of the feature says.
struct EventButtonConfig {
    FeatureMetaWidgetConfig MetaWidgetConfig;
    bool IsInUnlockableSequence = false; // it introduces itself when those before it are open

    void Describe(Base::Fields& f) { REMOTE_FIELDS(f, MetaWidgetConfig, IsInUnlockableSequence); }
};

/// The button of a feature beside the room. The feature says how things stand whenever that changes; the button comes
/// when there is something to show, waits for its turn to be announced and to open, and says the rest itself.
class EventButton final : public IUnlockable {
public:
    enum class Look : std::uint8_t {
        Hidden,
        Locked,    // it says with which level it opens
        Counting,  // it says how much time is left, or how far the player is
        Completed, // there is nothing to do any more
        Claim,     // something waits to be taken, and it calls for the player
    };

    EventButton(MainManager& game, const ControllerConfig& feature, const EventButtonConfig& config,
                std::function<void()> pressed);
    EventButton(const EventButton&) = delete;

    std::string lockedTerm = "eventsannouncer.level"; // "{0}" is the level that opens it
    const TriggerData* Turn;                          // lower levels are announced, and open, before it
    const FeatureMetaWidgetConfig* Place;             // some configs say it elsewhere
    bool IsLockSeen = false;                          // also before it is announced
    bool IsRecentlyUnlocked = false;                  // it keeps the place that it had with its lock
    Base::Signal<UnlockState> OnUnlockStateChanged;
    /// Until then the lock holds.
    std::function<bool()> MayOpen = [this] { return IsLevelReached(); };
    /// It was announced before the game was closed.
    void StayLocked() { unlocking = UnlockState::Locked; }

    /// The text is asked for once a second, and that many things wait for the player; below 0 something does that has
    /// no number, and without any it is one when he can take it. Answers whether there is a widget, which may have more
    /// to fill in.
    bool Show(Look newLook, std::function<std::string()> newText = {}, std::optional<int> newBadge = {});
    /// Shows there what a level has brought.
    void Play(std::function<Engine::Routine()> show, Engine::Completion<> done);
    /// The last level has opened it: the player sees the lock for a second before it breaks.
    bool IsAboutToUnlock() const;
    void WaitLocked(Engine::Completion<> done) const;
    /// The feature is gone.
    void Close();

    /// The player can see it.
    explicit operator bool() const;
    EventWidget* operator->() const { return widget.Get(); }
    EventWidget* Get() const { return widget.Get(); }

    // --- asked at home
    int GetPriority() const override { return Turn->Match3LevelIndex; }
    bool IsCanBeLocked() const override { return look == Look::Locked && !MayOpen(); }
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
    void Make();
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
    Engine::OwnRoutine playing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
