#pragma once

#include "app/notifications/PushNotifications.h"

#include <algorithm>

namespace Dodi {

/// The notifications that a feature has in its own config.
struct OwnPushNotifications {
    using Texts = FeaturePushNotificationsConfig::PushNotificationData;
    std::vector<Texts> PushNotifications;

    /// Null when there is none.
    const Texts* Find(std::string_view key) const {
        const auto own = std::ranges::find(PushNotifications, key, &Texts::NotificationKey);
        return own == PushNotifications.end() ? nullptr : &*own;
    }
    void Describe(Base::Fields& f) { f("PushNotifications", PushNotifications); }
};

} // namespace Dodi
