#pragma once

#include "base/DateTime.h"
#include "engine/content/Json.h"
#include "spare/meta/analytics/AnalyticsKeys.h"

#include <string>

namespace Dodi {

class MainManager;
enum class QuonEnumGames : std::int32_t;
enum class RoomType : std::int32_t;

namespace Keys = AnalyticsKeys::Parameters;

/// Builds an analytics event value by value. It is sent to Firebase only, whatever the configs say. Adding a value
/// twice throws.
class AnalyticsSender final {
public:
    AnalyticsSender(const MainManager& game, std::string eventName);

    AnalyticsSender& AddKeyValue(const std::string& key, Engine::Json value);

    // values that are read from the game
    AnalyticsSender& AddLevelNumber();
    AnalyticsSender& AddLevelAttemptId();
    AnalyticsSender& AddLevelUid();
    AnalyticsSender& AddQuestId();
    AnalyticsSender& AddWinStreakStep();

    // values that the caller passes
    AnalyticsSender& AddTimeMilliseconds(double milliseconds);
    AnalyticsSender& AddRoomId(RoomType type);
    AnalyticsSender& AddSeasonId(const std::string& id) { return AddKeyValue(Keys::SeasonId, id); }
    AnalyticsSender& AddRoomStage(int stage) { return AddKeyValue(Keys::RoomStage, stage); }
    AnalyticsSender& AddRoomRewards(const std::string& rewards) { return AddKeyValue(Keys::GiftValues, rewards); }
    AnalyticsSender& AddRoomIndex(int index) { return AddKeyValue(Keys::LocationIndex, index); }
    AnalyticsSender& AddFreeValuesReceive(const std::string& v) { return AddKeyValue(Keys::FreeValuesReceive, v); }
    AnalyticsSender& AddFreeValuesSpend(const std::string& v) { return AddKeyValue(Keys::FreeValuesSpend, v); }
    AnalyticsSender& AddPaidValuesReceive(const std::string& v) { return AddKeyValue(Keys::PaidValuesReceive, v); }
    AnalyticsSender& AddPaidValuesSpend(const std::string& v) { return AddKeyValue(Keys::PaidValuesSpend, v); }
    AnalyticsSender& AddGameValuesEvent(const std::string& v) { return AddKeyValue(Keys::GameValuesEvent, v); }
    AnalyticsSender& AddHardBalance(int value) { return AddKeyValue(Keys::HardBalance, std::to_string(value)); }
    AnalyticsSender& AddNotificationPopupStatus(int status) { return AddKeyValue(Keys::Status, status); }
    AnalyticsSender& AddNotificationName(const std::string& name) { return AddKeyValue(Keys::Name, name); }
    /// Uses the same key as AddNotificationPopupStatus(): an event can have only one of them.
    AnalyticsSender& AddNotificationFireDate(Base::DateTime date) { return AddKeyValue(Keys::Status, date.ToText()); }
    AnalyticsSender& AddQuonID(QuonEnumGames quonGameType);
    AnalyticsSender& AddQuonShowCount(int showCount) { return AddKeyValue(Keys::ShowCount, showCount); }

    // these add nothing, but throw if the event has the value already
    AnalyticsSender& AddHardBalance() { return ThrowIfAdded(Keys::HardBalance); }
    AnalyticsSender& AddSoftBalance() { return ThrowIfAdded(Keys::SoftBalance); }
    AnalyticsSender& AddTicketBalance() { return ThrowIfAdded(Keys::TicketBalance); }

    /// Sends the event. Afterwards this object is empty, and can be used again.
    void Send();

private:
    AnalyticsSender& ThrowIfAdded(const std::string& key);

    const MainManager& game;
    const std::string eventName;
    Engine::Json eventData = Engine::Json::Object();
};

} // namespace Dodi
