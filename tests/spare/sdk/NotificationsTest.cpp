#include "engine/app/Device.h"
#include "engine/time/Clock.h"
#include "sdk/notifications/NotificationManager.h"
#include "spare/sdk/notifications/FeskNotificationManager.h"
#include "tests/sdk/NotificationsFixture.h"
#include "tests/sdk/TestApplication.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;

namespace {

TEST_F(NotificationsTest, OfOldGamesComeInGroups) {
    using namespace Modules::Notification::Obsolete;
    NotificationDataBuilder builder;
    EXPECT_THROW(builder.SetId("a").Build(), std::invalid_argument);
    auto& old = FeskNotificationManager::Instance();
    old.ScheduleLocalNotification(builder.SetKey("garden").SetTitle("Water!").Build());
    old.Init();
    old.ScheduleLocalNotification(builder.SetKey("kitchen").Build());
    EXPECT_EQ(old.All.front().titleColor, 0);
    EXPECT_EQ(old.All.back().titleColor, -16777216);
    EXPECT_EQ(old.All.back().data.DaysRepeat, 1);
    old.CancelAllLocalNotification("garden");
    EXPECT_EQ(old.All.size(), 1u);
}

} // namespace
