#pragma once

#include "app/notifications/PushNotifications.h"
#include "features/common/EventButton.h"

namespace Dodi {

/// Fields that the configs of most events have in common.
class EventControllerConfig : public ControllerConfig {
public:
    /// Priorities among all features, highest first: paying rewards, showing windows when the player comes home,
    /// playing animations after a level.
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0;
    EventButtonConfig Button;
    TriggerData UnlockTriggerData; // when the event is announced to the player
    FeaturePushNotificationsConfig PushNotificationsConfig;

    void Describe(Base::Fields& f) override;
};

template <class Self>
using EventControllerConfigWithInstance = ZephOnline::RemoteConfigWithInstance<Self, EventControllerConfig>;

} // namespace Dodi
