#include "match3/rules/events/EventClasses.h"

#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/rules/events/LevelInfo.h"
#include "match3/rules/events/SpecialObjectCounter.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/events/WinStreak.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddEventClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<WinStreakBoardComponentData, WinStreakBoardComponentFeature, WinStreakCommand,
                PersonalRewardBoardComponentData, PersonalRewardComponentFeature, PersonalRewardInitCommand,
                PersonalRewardConsumeCommand, PvpEventBoardComponentData, PvpEventBoardComponentFeature,
                PvpEventInitCommand, PvpEventCompleteCommand>();
    classes.Add<EventNotificationBoardComponentData, EventNotificationBoardComponentFeature,
                EventNotificationCommandFeature, RegisterEventNotificationObjectCommand,
                EventNotificationCellObjectData, EventNotificationCellObjectFeature, PvpEventNotificationCellObjectData,
                PvpEventNotificationCellObjectFeature>();
    classes.Add<VantorreBoardComponentData, VantorreBoardComponentFeature, VantorreInitCommand,
                VantorreTicketCellObjectComponentData, VantorreTicketCellObjectComponentFeature,
                VantorreNotificationCellObjectData, VantorreNotificationCellObjectFeature>();
    classes.Add<MaskBoardComponentData, MaskBoardComponentFeature, MaskBoardRepositionCommand, BoardShadeComponentData,
                BoardShadeComponentFeature, LevelInfoCheatBoardComponentData, LevelInfoCheatBoardComponentFeature,
                StartLevelInfoCommand, StartLevelInfoCommandFeature, EditorSpecialObjectCounterBoardComponentData,
                EditorSpecialObjectCounterBoardComponentFeature>();
}

} // namespace Puzzle::Match3
