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
    /// Says it with its own texts, or with those that all features share.
    void Register(PushNotificationsManager& notifications, const std::string& key, Base::DateTime fire) const {
        if (const auto* own = Find(key))
            notifications.RegisterTerms(key, own->TitleKey, own->TextKey, fire);
        else
            notifications.RegisterKey(key, fire);
    }
    void Describe(Base::Fields& f) { FIELDS(f, PushNotifications); }
};

} // namespace Dodi
