/*
 * Schedules notifications on the device and keeps a saved list of them, so that those with one key
 * can be cancelled together. The list is read from the preferences on construction and written
 * back after each change. Init() builds the style that later entries copy, so it must run before
 * scheduling. The device gets only date, title and description.
 */
#include "spare/sdk/notifications/FeskNotificationManager.h"

#include "engine/app/Device.h"
#include "sdk/storage/CustomPrefs.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

namespace Modules::Notification::Obsolete {

NotificationData NotificationDataBuilder::Build() const {
    // Throws at the first empty field, in this order; an empty description passes.
    for (const auto& [name, value] : {std::pair("Key", &data.Key), {"Id", &data.Id}, {"Title", &data.Title}})
        if (value->empty()) throw std::invalid_argument(std::string("A notification needs a ") + name);
    return data;
}

static std::int32_t ToNumber(Base::Color color) {
    std::uint32_t number = 0;
    // Alpha goes in first and ends in the top byte: opaque red becomes 0xFFFF0000, which is -65536
    // when signed. Parts outside 0 to 1 would spill into other bytes.
    for (const float part : {color.a, color.r, color.g, color.b})
        number = number << 8 | static_cast<std::uint32_t>(std::lround(part * 255));
    return std::bit_cast<std::int32_t>(number);
}

static constexpr const char* PreferenceKey = "obsolete_notifications";

FeskNotificationManager::FeskNotificationManager()
    : ScheduledNotifications(General::CustomPrefs::Get<std::vector<Scheduled>>(PreferenceKey)) {}

FeskNotificationManager& FeskNotificationManager::Instance() { return Engine::App().The<FeskNotificationManager>(); }

void FeskNotificationManager::Init() {
    const auto& settings = FeskNotificationSettings::Instance();
    defaultStyle = {{},
                    settings.notificationIconTexture,
                    settings.viewIconTexture,
                    settings.viewBackgroundTexture,
                    ToNumber(settings.titleColor),
                    ToNumber(settings.descriptionColor)};
}

/// Schedules a notification for one day, or for several days at the same time.
static void PassToDevice(const NotificationData& data) {
    const auto& scheduleNotification = Engine::App().device.scheduleNotification;
    // A DaysRepeat of 3 gives days 0, 1 and 2; zero or less still gives day 0. If the device has
    // no such function, nothing is scheduled.
    for (int day = 0; scheduleNotification && day < std::max(data.DaysRepeat, 1); ++day)
        scheduleNotification((data.FireDate + Base::TimeSpan::FromDays(day)).ToText("yyyy-MM-dd HH:mm:ss"), data.Title,
                             data.Description);
}

void FeskNotificationManager::ScheduleLocalNotification(NotificationData data) {
    // Must come before the move below, which empties the texts.
    PassToDevice(data);
    ScheduledNotifications.push_back(defaultStyle);
    ScheduledNotifications.back().data = std::move(data);
    General::CustomPrefs::Set(PreferenceKey, ScheduledNotifications, true);
}

void FeskNotificationManager::CancelAllLocalNotification(const std::string& key) {
    // An unknown key leaves the device and the saved list untouched.
    if (!std::erase_if(ScheduledNotifications,
                       [&key](const Scheduled& scheduled) { return scheduled.data.Key == key; }))
        return;
    // cancels all groups, so the others are scheduled again
    if (const auto& forget = Engine::App().device.cancelNotifications) forget();
    for (const Scheduled& remaining : ScheduledNotifications) PassToDevice(remaining.data);
    General::CustomPrefs::Set(PreferenceKey, ScheduledNotifications, true);
}

} // namespace Modules::Notification::Obsolete
