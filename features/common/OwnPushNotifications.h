#pragma once

#include "app/notifications/PushNotifications.h"

namespace Dodi {

/// The notifications that a feature has in its own config.
struct OwnPushNotifications {
    std::vector<FeaturePushNotificationsConfig::PushNotificationData> PushNotifications;
    void Describe(Base::Fields& f) { f("PushNotifications", PushNotifications); }
};

} // namespace Dodi
