/*
 * Lets designers edit a level's goals in a form, adds goals for elements that they place, and
 * checks the goals against the board and the spawners. GetConfiguration() fills the form that
 * Form() describes, and SetConfiguration() turns it back into goals. All changes replace the whole
 * data of the level's objectives component, so the goals that aren't edited have to be carried
 * over. CheckObjectives() changes nothing and only reports problems, first for the list as a whole
 * and then goal by goal.
 */
#include "match3/rules/objectives/GoalsControl.h"

#include "base/Text.h"
#include "match3/rules/events/SpecialObjectCounter.h"
#include "match3/rules/generators/CannonChips.h"
#include "match3/rules/generators/ChineseShop.h"
#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/SpawnAfterDie.h"
#include "match3/rules/spawning/Spawner.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/tools/EntityEnums.h"

#include <algorithm>
#include <optional>

namespace Puzzle::Match3 {

namespace {

using namespace AbstractData;
using Group = CellObjectGroupData;
using Objectives = LevelObjectivesBoardComponentData::Objectives;

// Compared with the result of GetBoardObjectSpawnLimit() to recognise a missing limit. It must be
// ruled out before any addition, because adding 1 to it already overflows an int.
constexpr int Unlimited = std::numeric_limits<int>::max();
// Form() gives this name to the type and IsForm() recognises the form by it.
constexpr const char* FormName = "LevelObjectives";

// Makes the part that both kinds of goal records share. GetConfiguration() and ReadGoal() look up
// "ObjectType" by name in either kind, so the field must be called the same in both.
std::shared_ptr<StructType> GoalForm(const char* name, const char* humanName, LevelObjectivesRules::Groups groups) {
    auto form = std::make_shared<StructType>(name, humanName);
    form->AddField("ObjectType", "Объект", std::make_shared<CellObjectGroupEnumValueType>(false, std::move(groups)));
    return form;
}

// Groups are compared with Equals() and not by address, since a group from the form may be another
// instance than the one in the level. Null entries are skipped.
bool Has(const LevelObjectivesRules::Groups& groups, const Group& wanted) {
    return std::ranges::any_of(groups, [&](auto& group) { return group && group->Equals(&wanted); });
}

// Describes the form for the level as it is now, so it has to be built anew for each opening. The
// board must have the objectives component.
std::shared_ptr<StructType> Form(const Game& game, int maxWinObjectives) {
    // Elements may have added more goals than designers can, and others than those that designers can choose.
    LevelObjectivesRules::Groups presentGoals, choices = LevelObjectivesRules::GetObjectiveGroups(game);
    for (auto& goal : game.Board().GetComponent<ILevelObjectivesBoardComponent>()->Data().ObjectivesToWin) {
        presentGoals.push_back(goal->CellObjectGroup);
        if (!Has(choices, *goal->CellObjectGroup)) choices.push_back(goal->CellObjectGroup);
    }
    // The list must have room for the goals that the level already has. With a maximum of 3 and 4
    // goals in the level the capacity is 4; with 2 goals it stays 3.
    const int capacity = std::max(maxWinObjectives, static_cast<int>(presentGoals.size()));

    const auto goal = GoalForm("LevelObjective", "Цель", std::move(choices));
    goal->AddField("Count", "Количество", std::make_shared<IntType>(0, 999, 0));
    goal->AddField("CollectAll", "Собрать все", BoolType::Instance());
    const auto bonus =
        GoalForm("BonusLevelObjective", "Бонусная цель", LevelObjectivesRules::GetBonusObjectiveGroups(game));
    bonus->AddField("CompleteIfCollectedAll", "Автозавершение после сбора всех", BoolType::Instance());

    // The order of the element types matters: the plain goal is type 0 and the bonus goal is type
    // 1, and GetConfiguration() passes these indices to AddNew().
    auto goals = std::make_shared<ListType>(goal, "Цель для победы", capacity);
    goals->AddElementType(bonus, "Бонустный уровень");
    auto form = std::make_shared<StructType>(FormName, ObjectivesControl::UserHint);
    form->AddField("ObjectivesToWin", "Критерии победы", std::move(goals));
    form->AddField("MovesToLose", "Ходов до поражения", std::make_shared<IntType>(0, 999, 0));
    // A hidden snapshot of the goals at the time when the form was built. SetConfiguration() reads
    // its variants to tell a goal that the designer removed from one that was added later.
    form->AddField("PresentGoals", "", std::make_shared<CellObjectGroupEnumValueType>(false, std::move(presentGoals)),
                   /*isFieldVisible*/ false);
    return form;
}

// Accepts a value by the name of its type and the presence of the three top-level fields. The
// records inside the goal list are not examined here.
bool IsForm(const StructValue& value) {
    const auto has = [fields = value.Fields()](std::string_view name) {
        return std::ranges::any_of(fields, [name](auto& field) { return field.first == name; });
    };
    const auto type = std::static_pointer_cast<StructType>(value.Type());
    return type && type->TypeName() == FormName && has("ObjectivesToWin") && has("MovesToLose") && has("PresentGoals");
}

// Does the reverse of what GetConfiguration() does for one goal. The name of the record's type
// tells a bonus goal from a plain one, and must match the name given in Form().
std::shared_ptr<ILevelObjectiveData> ReadGoal(const StructValue& record) {
    const auto& group = Field<CellObjectGroupEnumValue>(record, "ObjectType").Data();
    if (std::static_pointer_cast<StructType>(record.Type())->TypeName() == "BonusLevelObjective")
        return std::make_shared<BonusLevelObjectiveData>(group,
                                                         Field<BoolValue>(record, "CompleteIfCollectedAll").Data);
    // "Collect all" wins over the number, so whatever stands in "Count" is ignored when it is set.
    if (Field<BoolValue>(record, "CollectAll").Data) return std::make_shared<CollectAllCellObjectsObjectiveData>(group);
    return std::make_shared<CollectNCellObjectsObjectiveData>(Field<IntValue>(record, "Count").Data(), group);
}

// An object counts if the group contains its data, so a group with several kinds of objects gets
// their sum.
int CountOnBoard(const Board& board, const Group& group) {
    int count = 0;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) count += group.Contains(object->GetData());
    return count;
}

/// Returns the number of objects on the board, plus the limit for those that spawners can make, if there is one.
int CountInLevel(const Board& board, const Group& group) {
    const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    const int limit = emission ? emission->GetBoardObjectSpawnLimit(group) : 0;
    // With 7 objects on the board and a limit of 20 the result is 27. Without a limit it is 7, as
    // only the objects on the board have a known number.
    return CountOnBoard(board, group) + (limit == Unlimited ? 0 : limit);
}

} // namespace

// --- the form

ObjectivesControl::ObjectivesControl(Game& game, int maxWinObjectives) : maxWinObjectives(maxWinObjectives) {
    // Without this counter no goals are added on placing, but the form still works.
    const auto* counter = game.Board().GetComponent<IEditorSpecialObjectCounterBoardComponent>();
    if (!counter) return;
    // The handler keeps `this` and a reference to the game, so both must exist as long as the
    // subscription in `placing` can call it. The feature of a placed element must be in the rules,
    // as it is used without a check.
    placing = counter->GoalsEntityAdded.Subscribe([this, &game](const IEntityData& data) {
        const auto* feature = game.Rules().CellObjectFeatures.Find(data.TypeId());
        for (const auto* goal : feature->GetAllParameters<GoalGroupFeatureParameter>())
            AddNewObjective(game, data, *goal);
    });
}

// Adds at most one goal per call. It leaves the level unchanged if the list is full, if the
// parameter names no pieces, if a goal already covers one of them, or if no group is found for the
// first of them.
void ObjectivesControl::AddNewObjective(Game& game, const IEntityData& placed,
                                        const GoalGroupFeatureParameter& goal) const {
    auto& component = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    const Objectives& currentGoals = component.Data().ObjectivesToWin;
    if (static_cast<int>(currentGoals.size()) >= maxWinObjectives || !goal.GoalEntities) return;
    if (goal.SpawnerEntities && goal.SpawnerEntities->Contains(placed)) Debug::Log("change data for spawner");
    const auto& members = goal.GoalEntities->CellObjectDatas();
    // One shared member is enough: if the element counts for pieces A and B and a goal already
    // contains B, no second goal is added.
    const bool hasGoal = std::ranges::any_of(currentGoals, [&](auto& objective) {
        return std::ranges::any_of(members,
                                   [&](auto& member) { return objective->CellObjectGroup->Contains(*member); });
    });
    const auto group = members.empty() || hasGoal ? nullptr : LevelObjectivesRules::FindGroup(game, members.front());
    if (!group) return;
    // `currentGoals` refers to the component's own data, so the new goal goes into a copy, which
    // then replaces that data.
    Objectives goals = currentGoals;
    if (goal.DefaultType == GoalType::NObjects)
        goals.push_back(std::make_shared<CollectNCellObjectsObjectiveData>(goal.MinGoalCount, group));
    else
        goals.push_back(std::make_shared<CollectAllCellObjectsObjectiveData>(group));
    component.ChangeObjectives(
        std::make_shared<LevelObjectivesBoardComponentData>(std::move(goals), component.Data().ObjectivesToLose));
}

// Fills the form from the level without changing the level. Goals are written in their present
// order, and each becomes one record.
std::shared_ptr<StructValue> ObjectivesControl::GetConfiguration(Game& game) {
    const auto& component = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    auto form = Form(game, maxWinObjectives)->New();
    auto& goals = Field<ListValue>(*form, "ObjectivesToWin");
    for (auto& data : component.Data().ObjectivesToWin) {
        const auto* bonus = dynamic_cast<const BonusLevelObjectiveData*>(data.get());
        const auto record = goals.AddNew<StructValue>(bonus ? 1 : 0);
        Field<CellObjectGroupEnumValue>(*record, "ObjectType").SetData(*data->CellObjectGroup);
        if (bonus) {
            Field<BoolValue>(*record, "CompleteIfCollectedAll").Data = bonus->CompleteAfterCollectedAll;
            continue;
        }
        // A goal that is neither a bonus goal nor a counted one is shown as "collect all". Its
        // "Count" then shows how many objects the level has, though ReadGoal() doesn't use that
        // number while "CollectAll" is set.
        const auto* countedGoal = dynamic_cast<const CollectNCellObjectsObjectiveData*>(data.get());
        Field<IntValue>(*record, "Count")
            .SetData(countedGoal ? countedGoal->NumberToCollect : CountInLevel(game.Board(), *data->CellObjectGroup));
        Field<BoolValue>(*record, "CollectAll").Data = !countedGoal;
    }
    const auto toLose = component.ObjectivesToLose();
    // The form has room for one number of moves, so only the first lose objective is shown, and 0
    // stands for none.
    Field<IntValue>(*form, "MovesToLose").SetData(toLose.empty() ? 0 : toLose.front()->InitialValue());
    return form;
}

// Returns false and leaves the level as it is if the value is missing or isn't this form.
// Otherwise the goals of the form replace those of the level, except for goals that the form
// couldn't know about.
bool ObjectivesControl::SetConfiguration(Game& game, const std::shared_ptr<StructValue>& value) {
    if (!value || !IsForm(*value)) return false;
    auto& component = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    Objectives goals;
    // Known are the goals from the opening of the form and those that it contains now. Say it was
    // opened with A and B, the designer removed B, and an element added C meanwhile: B is known
    // and stays removed, C is unknown and is kept, so the level gets A and C.
    LevelObjectivesRules::Groups knownGoals = Field<CellObjectGroupEnumValue>(*value, "PresentGoals").Variants();
    for (auto& record : Field<ListValue>(*value, "ObjectivesToWin").Elements()) {
        goals.push_back(ReadGoal(*As<StructValue>(record)));
        knownGoals.push_back(goals.back()->CellObjectGroup);
    }
    for (auto& goal : component.Data().ObjectivesToWin) // elements may have added some while the form was open
        if (!Has(knownGoals, *goal->CellObjectGroup)) goals.push_back(goal);
    // The limit of moves is stored as an objective to collect that many user action tokens. It
    // replaces the whole lose list, which therefore has exactly one entry afterwards.
    const auto token = std::make_shared<Group>(
        std::vector<std::shared_ptr<ICellObjectData>>{UserActionTokenCellObjectData::Instance()});
    const int moves = Field<IntValue>(*value, "MovesToLose").Data();
    component.ChangeObjectives(std::make_shared<LevelObjectivesBoardComponentData>(
        std::move(goals), Objectives{std::make_shared<CollectNCellObjectsObjectiveData>(moves, token)}));
    return true;
}

// --- the check

namespace {

// Stops at the first object for which `predicate` returns true.
template <class Predicate>
bool IsOnBoard(const Board& board, Predicate&& predicate) {
    return std::ranges::any_of(board.AllCells(), [&](const Cell& cell) {
        for (const ICellObject* object : cell.Objects())
            if (predicate(*object)) return true;
        return false;
    });
}

/// Whether a cannon on the board shoots objects of the group. Their number is unlimited.
bool IsShotByCannon(const Board& board, const Group& group) {
    return IsOnBoard(board, [&](const ICellObject& object) {
        // The target belongs to the feature, not to the single object, and a cannon without a
        // target doesn't count.
        const auto* cannon = dynamic_cast<const CannonChipsCellObjectFeature*>(&object.GetFeature());
        return cannon && cannon->TargetObjectData && group.Contains(*cannon->TargetObjectData);
    });
}

/// Whether an element on the board leaves objects of the group behind when it is destroyed.
bool IsLeftBehind(const Board& board, const Group& group) {
    // Compares type ids only, while IsShotByCannon() asks whether the group contains the exact
    // data.
    const auto isOfGroup = [&](const std::shared_ptr<ICellObjectData>& data) {
        return data && data->TypeId() == TypeIdOf(group);
    };
    return IsOnBoard(board, [&](const ICellObject& object) {
        const auto* spawn = object.GetComponent<ISpawnAfterDieCellObjectComponent>();
        const auto* shop = dynamic_cast<const IChineseShopCellObject*>(&object);
        return (spawn && isOfGroup(spawn->Data().CellObjectPattern)) ||
               (shop && isOfGroup(shop->SpawnCellObjectData()));
    });
}

/// Whether the preset has objects of the type `kind`, or elements that leave them behind.
bool CanProduce(const IEmitPreset& preset, std::string_view kind) {
    // Looks one step ahead: an object that leaves behind another object, which in turn leaves
    // behind `kind`, doesn't count.
    return std::ranges::any_of(preset.AllObjects(), [&](const std::shared_ptr<ICellObjectData>& object) {
        const auto spawn = object->TryGetComponent<SpawnAfterDieCellObjectComponentData>();
        return object->TypeId() == kind ||
               (spawn && spawn->CellObjectPattern && spawn->CellObjectPattern->TypeId() == kind);
    });
}

/// Whether `predicate` returns true for the preset of at least one spawner on the board.
template <class Predicate>
bool IsSpawned(const Board& board, const IGlobalEmitConfigureBoardComponent& emission, Predicate&& predicate) {
    return std::ranges::any_of(board.AllCells(), [&](const Cell& cell) {
        // Only the first spawner of a cell is examined. It uses the default preset unless its mode
        // is Preset and its preset id is found.
        const auto* spawner = cell.GetFirstObject<SpawnerCellObject>();
        if (!spawner) return false;
        const IEmitPreset* preset = emission.GetEmitPreset(spawner->Data().PresetId);
        return predicate(spawner->Data().Mode == SpawnerMode::Preset && preset ? *preset : emission.DefaultPreset());
    });
}

// Checks whether one goal can be reached with what the board holds and what spawners, cannons and
// destroyed elements supply. The check of the forced goal type comes first because it applies even
// to elements whose numbers can't be judged here.
void CheckObjective(const Board& board, const ILevelObjective& objective, ProblemList& reporter) {
    const Group& group = objective.EntityData();
    const LevelObjectiveType type = objective.ObjectiveType();
    const int onBoard = CountOnBoard(board, group), needed = objective.InitialValue();
    const auto* feature = board.Game().Rules().CellObjectFeatures.Find(TypeIdOf(group));
    if (feature) {
        const auto* forced = feature->TryGetParameter<ForceGoalTypeParameter>();
        if (forced && forced->ObjectiveType != type)
            reporter.Error(Base::Format("objective type for {0} must be {1}", feature->EntityType().ToString(),
                                        Base::NameOf(forced->ObjectiveType)));
        // Elements with special spawn rules skip all checks of numbers and sources below.
        if (feature->TryGetParameter<HasSpecialSpawnRulesParameter>()) return;
    }
    const auto* emission = board.GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!emission) return;
    const int limit = emission->GetBoardObjectSpawnLimit(group);
    const bool isShotByCannon = IsShotByCannon(board, group);
    const auto canProduce = [&](const IEmitPreset& preset) { return CanProduce(preset, TypeIdOf(group)); };
    // With a limit of at least 1 the limit is compared, otherwise the number on the board. A limit
    // of 20 fails for a goal of 25, and so do 8 objects on the board for a goal of 10 if nothing
    // may spawn. Unlimited passes, as it is the largest int.
    if (type == LevelObjectiveType::CollectNObjects && !isShotByCannon) {
        if (limit > 0 && limit < needed) reporter.Error("object emit limit less than needed to complete objective");
        if (limit < 1 && onBoard < needed) reporter.Error("not enough objects to complete objective");
    }
    if (type == LevelObjectiveType::CollectAllObjects) {
        if (limit == Unlimited) reporter.Error("objective collect all must be used with limited or not spawned object");
        // The goal needs at least one source: the board, the default preset, the preset of a
        // spawner, or an element that leaves such objects behind. The searches over the board run
        // only if the cheaper tests found nothing.
        if (onBoard == 0 && !canProduce(emission->DefaultPreset()) && !IsSpawned(board, *emission, canProduce) &&
            !IsLeftBehind(board, group))
            reporter.Error("There is no objects on board and not presets in spawner and has no presets for objectives "
                           "with id " +
                           std::string(TypeIdOf(group)));
    }
    // Stricter than `canProduce`: the preset itself must be able to spawn the group, so objects
    // left behind by others aren't looked at here.
    const auto canSpawn = [&](const IEmitPreset& preset) { return preset.CanSpawnObjectType(group); };
    // Spawners matter only if spawning is allowed and the board alone doesn't hold enough.
    if (limit >= 1 && onBoard < needed && !isShotByCannon && !IsSpawned(board, *emission, canSpawn))
        reporter.Error("do not have spawners with object to complete objectives");
}

/// Goal that the rules require for an element in the level, but that the level doesn't have.
struct MissingGoal {
    // Type id that the goal should have: that of the released pieces if `IsOfGroup`, otherwise
    // that of the element itself.
    std::string Element;
    bool IsOfGroup = false; // the goal is for pieces that the element releases
};
// Returns nothing if the goal exists or isn't required. Only GoalStatus::Always requires one;
// Maybe and Never are treated alike here.
std::optional<MissingGoal> FindMissingGoal(const IEntityData& data, const ILevelObjectivesBoardComponent& objectives) {
    const auto* feature = objectives.Owner()->Game().Rules().CellObjectFeatures.Find(data.TypeId());
    const auto* goal = feature ? feature->TryGetParameter<GoalFeatureParameter>() : nullptr;
    if (!goal || goal->Value != GoalStatus::Always) return {};
    const auto* group = feature->TryGetParameter<GoalGroupFeatureParameter>();
    const bool isOfGroup = group && group->GoalEntities;
    const std::string element(isOfGroup ? TypeIdOf(*group->GoalEntities) : data.TypeId());
    // A goal of any kind satisfies the rule, as only the type id is compared and not the number.
    const bool hasGoal = std::ranges::any_of(
        objectives.ObjectivesToWin(), [&](auto* objective) { return TypeIdOf(objective->EntityData()) == element; });
    return hasGoal ? std::nullopt : std::optional(MissingGoal{element, isOfGroup});
}

// Reports per object, so three objects without their goal cause three calls. The message names the
// object on the board, even if the missing goal is for pieces that it releases.
void CheckGoalsOfBoard(const ILevelObjectivesBoardComponent& objectives, ProblemList& reporter) {
    for (const Cell& cell : objectives.Owner()->AllCells())
        for (const ICellObject* object : cell.Objects())
            if (FindMissingGoal(object->GetData(), objectives))
                reporter.Error(std::string(object->GetData().TypeId()) + " not found in win objectives");
}

// Covers elements that may appear only during play. Just the chances of the default preset are
// examined, not the presets of single spawners.
void CheckGoalsOfSpawners(const ILevelObjectivesBoardComponent& objectives, ProblemList& reporter) {
    const auto* emission = objectives.Owner()->GetComponent<IGlobalEmitConfigureBoardComponent>();
    if (!emission) return;
    for (auto& chance : emission->DefaultPreset().Chances) {
        if (!chance->ObjectPattern) continue;
        if (const auto goal = FindMissingGoal(*chance->ObjectPattern, objectives))
            reporter.Error(Base::Format("Chance preset with id {0} with {1} feature parameter has no goal set up",
                                        goal->Element, goal->IsOfGroup ? "goal group" : "goal"));
    }
}

} // namespace

// Expects the complete level, since the goals are compared with the board and the emission
// settings.
void CheckObjectives(const ILevelObjectivesBoardComponent& objectives, ProblemList& reporter) {
    const auto toWin = objectives.ObjectivesToWin(), toLose = objectives.ObjectivesToLose();
    // An empty win list gets a single error, instead of one more for each object that requires a
    // goal.
    if (toWin.empty())
        reporter.Error("no win objectives set");
    else
        CheckGoalsOfBoard(objectives, reporter);
    for (std::size_t i = 0; i < toWin.size(); ++i) {
        // Each goal is compared only with those before it, so a pair of equal goals is reported
        // once, at the second one. Three equal goals give two errors.
        if (std::ranges::any_of(toWin.first(i),
                                [&](auto* goal) { return goal->EntityData().Equals(&toWin[i]->EntityData()); }))
            reporter.Error("used same entity type in different objectives");
        if (toWin[i]->ObjectiveType() == LevelObjectiveType::CollectNObjects && toWin[i]->InitialValue() < 1)
            reporter.Error("collect N objects count must be greater than 0");
        CheckObjective(*objectives.Owner(), *toWin[i], reporter);
    }
    if (!toWin.empty()) CheckGoalsOfSpawners(objectives, reporter);
    // Exactly one lose objective is expected, which is also what SetConfiguration() writes. This
    // test must come first, because front() needs a list that isn't empty.
    if (toLose.size() != 1)
        reporter.Error("no lose objectives set");
    else if (toLose.front()->InitialValue() < 1)
        reporter.Error("moves to lose must be greater than 0");
}

} // namespace Puzzle::Match3
