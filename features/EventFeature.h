#pragma once

#include "app/notifications/PushNotifications.h"
#include "features/GameFeature.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// A feature with a button at home, which waits for its turn to be unlocked, and shows there what levels have brought.
template <class Config, class Save = void>
class EventFeature : public GameFeature<Config, Save>,
                     public IEndLevelAnimationPlayer,
                     public IUnlockableHandler,
                     public IPushNotificationRegister,
                     public IDeveloperEvent {
public:
    using GameFeature<Config, Save>::GameFeature;

    IUnlockable& Unlockable() final { return button; }
    int EndLevelAnimationOrder() const final { return this->config.EndLevelAnimationOrder; }
    bool HasEndLevelAnimation() const override { return false; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override { done(); }
    void RegisterPushNotifications() override {}

protected:
    /// The button is there when the feature has said how things stand.
    virtual void ButtonPressed() = 0;
    void End() override { button.Close(); }

    virtual const FeaturePushNotificationsConfig& Reminders() const { return this->config.PushNotificationsConfig; }
    /// Reminds the player who is away, unless it is too late for that. The event's own config has the texts.
    void Remind(const std::string& key, Base::DateTime fire, Base::DateTime tooLate = Base::DateTime::Latest) const {
        if (fire >= this->game.now() && fire != Base::DateTime::Latest)
            Reminders().Register(this->game.notifications, key, fire, tooLate);
    }

    EventButton button{this->game, this->config, this->config.Button, [this] { ButtonPressed(); }};
};

} // namespace Dodi
