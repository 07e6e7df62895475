#include "match3/rules/composition/Registration.h"

#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/rules/events/EditorMarkers.h"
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
    AddCommands<RegisterEventNotificationObjectCommand>(classes);
    classes.Add<EventNotificationBoardComponentData, EventNotificationBoardComponentFeature,
                EventNotificationCellObjectData, EventNotificationCellObjectFeature, PvpEventNotificationCellObjectData,
                PvpEventNotificationCellObjectFeature>();
    classes.Add<VantorreBoardComponentData, VantorreBoardComponentFeature, VantorreInitCommand,
                VantorreTicketCellObjectComponentData, VantorreTicketCellObjectComponentFeature,
                VantorreNotificationCellObjectData, VantorreNotificationCellObjectFeature>();
    AddCommands<StartLevelInfoCommand>(classes);
    classes.Add<MaskBoardComponentData, MaskBoardComponentFeature, MaskBoardRepositionCommand, BoardShadeComponentData,
                BoardShadeComponentFeature, LevelInfoCheatBoardComponentData, LevelInfoCheatBoardComponentFeature,
                EditorSpecialObjectCounterBoardComponentData, EditorSpecialObjectCounterBoardComponentFeature,
                EditorBorderPreviewBoardComponentData, EditorBorderPreviewBoardComponentFeature,
                EditorCellsBoardComponentData, EditorCellsBoardComponentFeature, LevelEditorExtBoardComponentData,
                LevelEditorExtBoardComponentFeature>();
}

} // namespace Puzzle::Match3
