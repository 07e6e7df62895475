#include "match3/rules/composition/Registration.h"

#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/playing/BoardStatus.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameStartManager.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/playing/Selection.h"
#include "match3/rules/playing/TimeFlow.h"
#include "match3/rules/playing/UserInputLock.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddPlayingClasses(OrderedSerializer::DataClasses& classes) {
    AddCommands<TapCommand, DragCommand, StabilityInfoCommand>(classes);
    classes.Add<SwipeCommand, SwipeCommandFeature, SwipeEvent, SwipeForTutTempEvent, TapEvent, DragEvent>();
    classes
        .Add<SelectionTypeABoardComponentData, SelectionTypeABoardComponentFeature, SelectionTypeBBoardComponentFeature,
             UserInputLockBoardComponentData, UserInputLockBoardComponentFeature, TimeFlowBoardComponentData,
             TimeFlowBoardComponentFeature, GameStateBoardComponentData, GameStateBoardComponentFeature,
             BoardStatusBoardComponentData, BoardStatusBoardComponentFeature, GameStartManagerBoardComponentData,
             GameStartManagerBoardComponentFeature>();
    classes.Add<PreBoostersBoardComponentData, PreBoostersBoardComponentFeature, PreBoosterCommand, InGameBonusCommand,
                PreGameAnimationBoardComponentData, PreGameAnimationBoardComponentFeature,
                PregameInitializeBoardComponentData, PregameInitializeFeature, PregameInitializeScheduleCommand>();
    AddCommands<ChangeColorCommand, StartGameplayCommand, ChangeGameStateCommand, ReshuffleCommand, HitCellCommand,
                UpdateLoseObjectiveCommand>(classes);
    classes.Add<ColorCounterBoardComponentData, ColorCounterBoardComponentFeature, LevelObjectivesBoardComponentData,
                LevelObjectivesBoardComponentFeature, LevelSettingsBoardComponentData,
                LevelSettingsBoardComponentFeature, CollectNCellObjectsObjectiveData,
                CollectAllCellObjectsObjectiveData, BonusLevelObjectiveData, CollectComponentData,
                CollectBoardComponentFeature, TargetsManagerBoardComponentData, TargetsManagerBoardComponentFeature>();
    classes.Add<UserActionTokenCellObjectData, UserActionTokenCellObjectFeature, BonusLevelCoinCellObjectData,
                BonusLevelCoinCellObjectFeature, GoalFeatureParameter, GoalGroupFeatureParameter,
                BonusGoalFeatureParameter, ForceGoalTypeParameter>();
}

} // namespace Puzzle::Match3
