#pragma once

#include "app/notifications/PushNotifications.h"
#include "base/Find.h"

namespace Dodi {

/// The notifications that a feature has in its own config.
struct OwnPushNotifications {
    using Texts = FeaturePushNotificationsConfig::PushNotificationData;
    std::vector<Texts> PushNotifications;

    /// Null when there is none.
    const Texts* Find(std::string_view key) const {
        return Base::FindBy(PushNotifications, key, &Texts::NotificationKey);
    }
    void Describe(Base::Fields& f) { FIELDS(f, PushNotifications); }
};

} // namespace Dodi
