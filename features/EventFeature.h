#pragma once

#include "app/notifications/PushNotifications.h"
#include "features/GameFeature.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// Base class of events: a feature with a button at home, which is announced, unlocked in its turn, and shows what the
/// player has won for the event in a level.
template <class Config, class Save = void>
class EventFeature : public GameFeature<Config, Save>,
                     public IEndLevelAnimationPlayer,
                     public IUnlockableHandler,
                     public IPushNotificationRegister,
                     public IDeveloperEvent {
public:
    using GameFeature<Config, Save>::GameFeature;

    EventButton& Unlockable() final { return button; }
    int EndLevelAnimationOrder() const final { return this->config.EndLevelAnimationOrder; }
    bool HasEndLevelAnimation() const override { return false; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override { done(); }
    void RegisterPushNotifications() override {}

protected:
    /// Events are also active while they are announced, so they must ask MayRun() before they begin.
    bool IsNeedToBeActive() const override {
        return GameFeature<Config, Save>::IsNeedToBeActive() || (this->IsEnabled() && IsAnnounced());
    }
    /// Called when the player presses the event's button. The button exists only after the feature has called
    /// `button.Show()`.
    virtual void ButtonPressed() = 0;
    void End() override { button.Close(); }
    /// Returns true if the player has reached the level from which the button announces the event with a lock, but not
    /// the one from which the event runs. Events add conditions of their own.
    virtual bool IsAnnounced() const { return this->HasReached(this->config.UnlockTriggerData) && !this->MayRun(); }

    virtual const FeaturePushNotificationsConfig& Reminders() const { return this->config.PushNotificationsConfig; }
    /// Schedules a push notification for `fireTime`, unless that is in the past. The notification is dropped if it
    /// would come after `deadline`. `key` selects its texts in the event's config.
    void Remind(const std::string& key, Base::DateTime fireTime,
                Base::DateTime deadline = Base::DateTime::Latest) const {
        if (fireTime >= this->game.now() && fireTime != Base::DateTime::Latest)
            Reminders().Register(this->game.notifications, key, fireTime, deadline);
    }

    EventButton button{this->game, this->config, this->config.Button, [this] { ButtonPressed(); }};
};

} // namespace Dodi
