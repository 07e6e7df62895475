/*
 * Lists the fields of a quest and its action under the names used in their data.
 */
#include "meta/quests/QuestTaskData.h"

namespace Dodi {

void QuestActionData::Describe(Base::Fields& f) {
    FIELDS(f, ActionType, MinigameType, TextureName, DataResultKey, EnvironmentId, TutorialEnabled, BoxSettings);
}

void QuestTaskData::Describe(Base::Fields& f) {
    // Some names differ from the members: ID is read as TaskId, Action as QuestActionData.
    f("TaskId", ID)("TextId", TextId)("AnnouncementLocalizationKey", AnnouncementLocalizationKey)("Price", Price)(
        "IconRef", IconRef)("QuestActionData", Action);
    FIELDS(f, QuestCompleteResults, SoftCurrencyReward);
}

} // namespace Dodi
