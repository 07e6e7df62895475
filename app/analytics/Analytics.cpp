#include "app/analytics/Analytics.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"

namespace Dodi {

Engine::Json Analytics::Begin(const EventHead& head) const {
    const int level = head.level.value_or(ActiveLevel());
    const auto* common = Storage::Get<CommonStorage>();
    Engine::Json json = Engine::Json::Object({{"lvl_nm", level}});
    if (head.uid) json.Append("lvl_uid", LevelUid(level));
    if (head.quest) json.Append("quest_id", common ? common->AnalyticsQuestId : "");
    return json;
}

} // namespace Dodi
