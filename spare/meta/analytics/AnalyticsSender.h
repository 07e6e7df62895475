#pragma once

#include "base/DateTime.h"
#include "engine/content/Json.h"

#include <string>

namespace Dodi {

class MainManager;
enum class QuonEnumGames : std::int32_t;
enum class RoomType : std::int32_t;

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
    AnalyticsSender& AddSeasonId(const std::string& id) { return AddKeyValue("season_id", id); }
    AnalyticsSender& AddRoomStage(int stage) { return AddKeyValue("room_stage", stage); }
    AnalyticsSender& AddRoomRewards(const std::string& rewards) { return AddKeyValue("gift_values", rewards); }
    AnalyticsSender& AddRoomIndex(int index) { return AddKeyValue("location_index", index); }
    AnalyticsSender& AddFreeValuesReceive(const std::string& v) { return AddKeyValue("free_values_receive", v); }
    AnalyticsSender& AddFreeValuesSpend(const std::string& v) { return AddKeyValue("free_values_spend", v); }
    AnalyticsSender& AddPaidValuesReceive(const std::string& v) { return AddKeyValue("paid_values_receive", v); }
    AnalyticsSender& AddPaidValuesSpend(const std::string& v) { return AddKeyValue("paid_values_spend", v); }
    AnalyticsSender& AddGameValuesEvent(const std::string& v) { return AddKeyValue("game_values_event", v); }
    AnalyticsSender& AddHardBalance(int value) { return AddKeyValue("hard_balance", std::to_string(value)); }
    AnalyticsSender& AddNotificationPopupStatus(int status) { return AddKeyValue("status", status); }
    AnalyticsSender& AddNotificationName(const std::string& name) { return AddKeyValue("name", name); }
    /// Under the same name as the popup's status: an event has one of them.
    AnalyticsSender& AddNotificationFireDate(Base::DateTime date) { return AddKeyValue("status", date.ToText()); }
    AnalyticsSender& AddQuonID(QuonEnumGames quonGameType);
    AnalyticsSender& AddQuonShowCount(int showCount) { return AddKeyValue("show_count", showCount); }

    // these say nothing yet, and only make sure that nobody else has said it
    AnalyticsSender& AddHardBalance() { return Check("hard_balance"); }
    AnalyticsSender& AddSoftBalance() { return Check("soft_balance"); }
    AnalyticsSender& AddTicketBalance() { return Check("ticket_balance"); }

    /// It is empty then, and can be filled again.
    void Send();

private:
    AnalyticsSender& Check(const std::string& key);

    const MainManager& game;
    const std::string eventName;
    Engine::Json eventData = Engine::Json::Object();
};

} // namespace Dodi
