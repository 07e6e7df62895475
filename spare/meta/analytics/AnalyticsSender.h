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

/// One event, put together value by value. Only the service that knows how people play gets it, whatever the configs
/// say. A value that is there already is an error.
class AnalyticsSender final {
public:
    AnalyticsSender(const MainManager& game, std::string eventName);

    AnalyticsSender& AddKeyValue(const std::string& key, Engine::Json value);

    // what the game knows of the player
    AnalyticsSender& AddLevelNumber();
    AnalyticsSender& AddLevelAttemptId();
    AnalyticsSender& AddLevelUid();
    AnalyticsSender& AddQuestId();
    AnalyticsSender& AddWinStreakStep();

    // what whoever sends it knows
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
    /// Under the same name as the popup's status: an event has one of them.
    AnalyticsSender& AddNotificationFireDate(Base::DateTime date) { return AddKeyValue(Keys::Status, date.ToText()); }
    AnalyticsSender& AddQuonID(QuonEnumGames quonGameType);
    AnalyticsSender& AddQuonShowCount(int showCount) { return AddKeyValue(Keys::ShowCount, showCount); }

    // these say nothing yet, and only make sure that nobody else has said it
    AnalyticsSender& AddHardBalance() { return Check(Keys::HardBalance); }
    AnalyticsSender& AddSoftBalance() { return Check(Keys::SoftBalance); }
    AnalyticsSender& AddTicketBalance() { return Check(Keys::TicketBalance); }

    /// It is empty then, and can be filled again.
    void Send();

private:
    AnalyticsSender& Check(const std::string& key);

    const MainManager& game;
    const std::string eventName;
    Engine::Json eventData = Engine::Json::Object();
};

} // namespace Dodi
