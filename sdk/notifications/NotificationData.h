#pragma once

#include "base/DateTime.h"

#include <string>

namespace Modules::General {

/// Notification that the device shows at a later time.
struct NotificationData {
    std::string notificationId, notificationTitle, notificationText;
    Base::DateTime fireDate;       // local time
    int notificationShowCount = 0; // number of consecutive days; 0 = never shown
    std::string intentData;
};

} // namespace Modules::General
