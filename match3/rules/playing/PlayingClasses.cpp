/*
 * Registers the commands, events, features, records and parameters for gestures, the start of a
 * level, game state and goals with the serializer's class list. AddCommands and AddFeatures take
 * groups of one kind, while classes.Add takes a plain list in which kinds may be mixed. Nothing is
 * kept here: the effect is what `classes` holds after the call.
 */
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
    // A swipe needs its command, its feature and the events named one by one here, unlike the tap
    // and drag commands above, which go through AddCommands.
    classes.Add<SwipeCommand, SwipeCommandFeature, SwipeEvent, SwipeForTutTempEvent, TapEvent, DragEvent>();
    AddFeatures<SelectionTypeABoardComponentFeature, UserInputLockBoardComponentFeature, TimeFlowBoardComponentFeature,
                GameStateBoardComponentFeature, BoardStatusBoardComponentFeature,
                GameStartManagerBoardComponentFeature>(classes);
    classes.Add<SelectionTypeBBoardComponentFeature>();
    AddFeatures<PreBoostersBoardComponentFeature, PreGameAnimationBoardComponentFeature>(classes);
    // PreBoosterCommand and InGameBonusCommand both carry the feature name "PreBoosters", so they
    // belong to the feature registered just above. The three PregameInitialize classes form a set
    // of their own: record, feature and command.
    classes.Add<PreBoosterCommand, InGameBonusCommand, PregameInitializeBoardComponentData, PregameInitializeFeature,
                PregameInitializeScheduleCommand>();
    AddCommands<ChangeColorCommand, StartGameplayCommand, ChangeGameStateCommand, ReshuffleCommand, HitCellCommand,
                UpdateLoseObjectiveCommand>(classes);
    AddFeatures<ColorCounterBoardComponentFeature, LevelObjectivesBoardComponentFeature,
                LevelSettingsBoardComponentFeature, TargetsManagerBoardComponentFeature>(classes);
    classes.Add<CollectNCellObjectsObjectiveData, CollectAllCellObjectsObjectiveData, BonusLevelObjectiveData,
                CollectComponentData, CollectBoardComponentFeature>();
    AddFeatures<UserActionTokenCellObjectFeature, BonusLevelCoinCellObjectFeature>(classes);
    classes.Add<GoalFeatureParameter, GoalGroupFeatureParameter, BonusGoalFeatureParameter, ForceGoalTypeParameter>();
}

} // namespace Puzzle::Match3
