/*
 * Collects the values of one event in a JSON object and hands it to SendEvent() under a fixed
 * name. The adders here store through AddKeyValue(), which rejects a key that is present already.
 * Game values are read when they are added, not when the event is sent, and the game object must
 * outlive the sender. Send() empties the collection but keeps the name.
 */
#include "spare/meta/analytics/AnalyticsSender.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "meta/MainManager.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/QuestTaskData.h"
#include "rooms/config/RoomType.h"
#include "sdk/analytics/AnalyticsManager.h"

#include <cmath>
#include <stdexcept>

namespace Dodi {

AnalyticsSender::AnalyticsSender(const MainManager& game, std::string newEventName)
    : game(game), eventName(std::move(newEventName)) {
    if (Base::Trim(eventName).empty()) throw std::invalid_argument("eventName");
}

// Runs before Append(), so a rejected value leaves the event as it was. It returns the sender so
// that a bare check can stand in a chain, too.
AnalyticsSender& AnalyticsSender::ThrowIfAdded(const std::string& key) {
    if (eventData.Has(key))
        throw std::invalid_argument("Paramter with name \"" + key + "\" already contains in event data!");
    return *this;
}

AnalyticsSender& AnalyticsSender::AddKeyValue(const std::string& key, Engine::Json value) {
    ThrowIfAdded(key);
    eventData.Append(key, std::move(value));
    return *this;
}

AnalyticsSender& AnalyticsSender::AddLevelNumber() {
    return AddKeyValue(Keys::LevelNumber, game.progress.GetActiveBranchLevelNumber());
}
AnalyticsSender& AnalyticsSender::AddLevelAttemptId() {
    return AddKeyValue(Keys::AttemptID, game.progress.GetCurrentLevelAttempt());
}
AnalyticsSender& AnalyticsSender::AddLevelUid() {
    return AddKeyValue(Keys::LevelUid, game.campaign.CurrentLevelUid());
}
AnalyticsSender& AnalyticsSender::AddQuestId() {
    // The storage may be missing; the key is added in either case.
    const auto* common = Storage::Get<CommonStorage>();
    return AddKeyValue(Keys::QuestID, common ? common->AnalyticsQuestId : "");
}
AnalyticsSender& AnalyticsSender::AddWinStreakStep() {
    return AddKeyValue(Keys::WinStreakStep, game.winStreak.GetStepIndex());
}
AnalyticsSender& AnalyticsSender::AddTimeMilliseconds(double milliseconds) {
    return AddKeyValue(Keys::TimeMilliseconds, std::nearbyint(milliseconds));
}
AnalyticsSender& AnalyticsSender::AddRoomId(RoomType type) { return AddKeyValue(Keys::RoomId, Base::NameOf(type)); }
AnalyticsSender& AnalyticsSender::AddQuonID(QuonEnumGames quonGameType) {
    return AddKeyValue(Keys::QuonId, Base::Lower(Base::NameOf(quonGameType)));
}

void AnalyticsSender::Send() {
    SendEvent(eventName, std::exchange(eventData, Engine::Json::Object()),
              {Modules::General::AnalyticsServices::Firebase});
}

} // namespace Dodi
