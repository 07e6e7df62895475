#pragma once

#include "app/notifications/PushNotifications.h"
#include "features/common/EventButton.h"

namespace Dodi {

/// What the configs of most events say alike.
class EventControllerConfig : public ControllerConfig {
public:
    /// Whose turn is first: with a reward, with anything else when the player comes home, and at the end of a level.
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    EventButtonConfig Button;
    TriggerData UnlockTriggerData; // from here on the player sees that there will be one
    FeaturePushNotificationsConfig PushNotificationsConfig;

    void Describe(Base::Fields& f) override;
};

template <class Self>
using EventControllerConfigWithInstance = ZephOnline::RemoteConfigWithInstance<Self, EventControllerConfig>;

} // namespace Dodi
