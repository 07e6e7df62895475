/*
 * Registers the features, records and commands of the event components with the serializer's class
 * list, one group of related classes after the other.
 */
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
    AddFeatures<WinStreakBoardComponentFeature, PvpEventBoardComponentFeature>(classes);
    // The personal reward names its record and its feature one by one. The feature of the duel has
    // gone through AddFeatures above, so only its two commands are listed here.
    classes
        .Add<WinStreakCommand, PersonalRewardBoardComponentData, PersonalRewardComponentFeature,
             PersonalRewardInitCommand, PersonalRewardConsumeCommand, PvpEventInitCommand, PvpEventCompleteCommand>();
    // This command and StartLevelInfoCommand declare a FeatureGuid and an Execute() of their own.
    // MaskBoardRepositionCommand, which is added plainly below, declares neither and is handled by
    // Process() of its component.
    AddCommands<RegisterEventNotificationObjectCommand>(classes);
    AddFeatures<EventNotificationBoardComponentFeature, EventNotificationCellObjectFeature,
                PvpEventNotificationCellObjectFeature>(classes);
    AddFeatures<VantorreBoardComponentFeature, VantorreTicketCellObjectComponentFeature,
                VantorreNotificationCellObjectFeature>(classes);
    classes.Add<VantorreInitCommand>();
    AddCommands<StartLevelInfoCommand>(classes);
    AddFeatures<MaskBoardComponentFeature, BoardShadeComponentFeature, LevelInfoCheatBoardComponentFeature,
                EditorSpecialObjectCounterBoardComponentFeature, EditorBorderPreviewBoardComponentFeature,
                EditorCellsBoardComponentFeature, LevelEditorExtBoardComponentFeature>(classes);
    classes.Add<MaskBoardRepositionCommand>();
}

} // namespace Puzzle::Match3
