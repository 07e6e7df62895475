/*
 * Builds the values shared by many events: the level's number comes from the caller or the
 * ActiveLevel callback, and the quest from the save, or as empty text without one.
 */
#include "app/analytics/Analytics.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"

namespace Dodi {

Engine::Json Analytics::CommonValues(const EventHead& head) const {
    // ActiveLevel() is called even if `head` has a level.
    const int level = head.level.value_or(ActiveLevel());
    const auto* common = Storage::Get<CommonStorage>();
    Engine::Json json = Engine::Json::Object({{"lvl_nm", level}});
    if (head.uid) json.Append("lvl_uid", LevelUid(level));
    if (head.quest) json.Append("quest_id", common ? common->AnalyticsQuestId : "");
    return json;
}

Engine::Json Analytics::WithCommonValues(const std::vector<std::pair<const char*, Engine::Json>>& values,
                                         const EventHead& head) const {
    Engine::Json json = CommonValues(head);
    for (auto& [name, value] : values) json.Set(name, value);
    return json;
}

} // namespace Dodi
