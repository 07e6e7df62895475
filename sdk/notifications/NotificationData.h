#pragma once

#include "base/DateTime.h"

#include <string>

namespace Modules::General {

/// A notification that the device shows at a later time.
struct NotificationData {
    std::string notificationId, notificationTitle, notificationText;
    Base::DateTime fireDate; // local time
    int notificationShowCount = 0;
    std::string intentData;
};

} // namespace Modules::General
