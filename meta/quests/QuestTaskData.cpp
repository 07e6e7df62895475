#include "meta/quests/QuestTaskData.h"

#include "engine/app/Application.h"
#include "ui/widgets/Season.h"

namespace Dodi {

void QuestActionData::Describe(Base::Fields& f) {
    FIELDS(f, ActionType, MinigameType, TextureName, DataResultKey, EnvironmentId, TutorialEnabled, BoxSettings);
}

void QuestTaskData::Describe(Base::Fields& f) {
    f("TaskId", ID)("TextId", TextId)("AnnouncementLocalizationKey", AnnouncementLocalizationKey)("Price", Price)(
        "IconRef", IconRef)("QuestActionData", Action);
    FIELDS(f, IconRefInWinter, QuestCompleteResults, SoftCurrencyReward);
}

const Engine::AssetLink<Engine::Sprite>& QuestTaskData::Icon() const {
    return IconRefInWinter && Engine::App().The<Season>().IsWinter() ? IconRefInWinter : IconRef;
}

} // namespace Dodi
