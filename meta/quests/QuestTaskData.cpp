#include "meta/quests/QuestTaskData.h"

namespace Dodi {

void QuestActionData::Describe(Base::Fields& f) {
    f("ActionType", ActionType)("MinigameType", MinigameType)("TextureName", TextureName);
    f("DataResultKey", DataResultKey)("EnvironmentId", EnvironmentId)("TutorialEnabled", TutorialEnabled);
    f("BoxSettings", BoxSettings);
}

void QuestTaskData::Describe(Base::Fields& f) {
    f("TaskId", ID)("TextId", TextId)("AnnouncementLocalizationKey", AnnouncementLocalizationKey)("Price", Price)(
        "IconRef", IconRef)("QuestActionData", Action);
    f("QuestCompleteResults", QuestCompleteResults)("SoftCurrencyReward", SoftCurrencyReward);
}

} // namespace Dodi
