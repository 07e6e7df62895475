/*
 * Builds live objectives from the goal records of a level and passes their changes on to
 * listeners. Build() makes the objects in the constructor and again whenever the records are
 * replaced; OnInit() connects and starts them, and Tick() drives them. Their signals just set
 * isUpdated, apart from spent moves, which are passed on at once; Tick() turns the flag into a
 * single Updated. In the editor the objects exist but are neither started nor ticked. The
 * functions at the end gather the element groups that the rules of the game allow as goals.
 */
#include "match3/rules/objectives/LevelObjectives.h"

#include "match3/rules/objectives/GoalParameters.h"
#include "match3/rules/objectives/GoalsControl.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/objectives/Tokens.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

LevelObjectivesBoardComponentData::LevelObjectivesBoardComponentData(Objectives toWin, Objectives toLose)
    : ObjectivesToWin(std::move(toWin)), ObjectivesToLose(std::move(toLose)) {}

void LevelObjectivesBoardComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(ObjectivesToWin, ObjectivesToLose);
    if (s.IsWriter()) return;
    for (auto* objectives : {&ObjectivesToWin, &ObjectivesToLose})
        std::erase(*objectives, nullptr); // types of other versions
}

void LevelObjectivesBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    // Data of version 0 holds no limit and gets 2.
    if (s.Version() >= 1)
        s.AddAny(MaxWinObjectives);
    else
        MaxWinObjectives = 2;
}

std::vector<FeatureControl> LevelObjectivesBoardComponentFeature::GetEditorControls(Game& game) const {
    FeatureControl goals{FeatureControlId{Id(), 0}, ObjectivesControl::UserHint, nullptr,
                         std::make_shared<ObjectivesControl>(game, MaxWinObjectives)};
    goals.RequiresEditorToolButton = false; // the goals of the level are its buttons
    return {std::move(goals)};
}

void LevelObjectivesBoardComponentFeature::CheckComponentState(const ILevelObjectivesBoardComponent& component,
                                                               ProblemList& reporter) const {
    CheckObjectives(component, reporter);
}

ILevelObjectivesBoardComponent::ILevelObjectivesBoardComponent(const Origin& origin) : BoardComponent(origin) {
    Build();
}

// Builds before raising Changed, so that listeners find the new objectives. These don't get Init()
// here; the editor can do without it because Tick() rests there.
void ILevelObjectivesBoardComponent::ChangeObjectives(std::shared_ptr<LevelObjectivesBoardComponentData> data) {
    UpdateData(std::move(data));
    Build();
    Changed.Raise();
}

// Edits a copy of the list and stores it through ChangeObjectives(). Only goals for a number of
// pieces whose group starts with the same type are matched; a goal of another kind for that type
// stays. With goals A:10 and B:5, count 3 for A gives A:3 and B:5, and count 0 leaves B:5.
void ILevelObjectivesBoardComponent::ChangeGoal(const std::shared_ptr<CellObjectGroupData>& group, int count) {
    using Goal = CollectNCellObjectsObjectiveData;
    auto goals = Data().ObjectivesToWin;
    const auto isSameGoal = [type = TypeIdOf(*group)](const std::shared_ptr<ILevelObjectiveData>& goal) {
        return dynamic_cast<const Goal*>(goal.get()) && IsFor(*goal, type);
    };
    const std::shared_ptr<ILevelObjectiveData> newGoal = count > 0 ? std::make_shared<Goal>(count, group) : nullptr;
    if (std::ranges::none_of(goals, isSameGoal)) {
        if (!newGoal) return;
        goals.push_back(newGoal);
    }
    std::ranges::replace_if(goals, isSameGoal, newGoal);
    std::erase(goals, nullptr);
    ChangeObjectives(std::make_shared<LevelObjectivesBoardComponentData>(std::move(goals), Data().ObjectivesToLose));
}

void ILevelObjectivesBoardComponent::Build() {
    const auto build = [this](auto& objectives, auto& records) {
        objectives.clear();
        for (auto& record : records)
            if (record) objectives.push_back(record->BuildObjective(game));
    };
    build(toWin, Data().ObjectivesToWin);
    build(toLose, Data().ObjectivesToLose);
    // Makes the first tick outside the editor raise Updated.
    isUpdated = true;
}

void ILevelObjectivesBoardComponent::OnInit() {
    BoardComponent::OnInit();
    if (game.IsEditorMode()) return;
    // Losing objectives come first: the Init() of a bonus goal asks for userActionObjective, which
    // this loop finds.
    for (ILevelObjective* objective : toLose) {
        if (!userActionObjective && objective->EntityData().Contains(*UserActionTokenCellObjectData::Instance()))
            userActionObjective = objective;
        connections += objective->Updated.Subscribe([this](const ILevelObjective& updated, const auto* data) {
            // Without data only the state has changed, as when the first tick takes the counter
            // out of Initialized; no move was spent then.
            if (data && TypeIdOf(updated.EntityData()) == UserActionTokenCellObjectData::Name)
                MoveSpend.Raise(updated.Progress(), !data->ReasonToIncrement.empty());
            isUpdated = true;
        });
        objective->Init();
    }
    for (ILevelObjective* objective : toWin) {
        if (!bonusLevelObjective && objective->ObjectiveType() == LevelObjectiveType::BonusObjective)
            bonusLevelObjective = objective;
        connections += objective->Updated.Subscribe([this](auto&, auto*) { isUpdated = true; });
        objective->Init();
    }
}

void ILevelObjectivesBoardComponent::Tick(DeltaTime) {
    if (game.IsEditorMode()) return Rest();
    // Winning goals tick first, so a bonus goal notices that the moves are used up one tick after
    // their counter has reported it.
    for (ILevelObjective* objective : toWin) objective->Tick();
    for (ILevelObjective* objective : toLose) objective->Tick();
    // Clears the flag before raising, so that a change made by a listener is reported in the next
    // tick.
    if (std::exchange(isUpdated, false)) Updated.Raise();
}

// A group is represented by its first member; the types of the others are not compared.
bool ILevelObjectivesBoardComponent::IsFor(const ILevelObjectiveData& objective, std::string_view typeId) {
    return TypeIdOf(*objective.CellObjectGroup) == typeId;
}

bool ILevelObjectivesBoardComponent::IsObjective(const ICellObject& cellObject, bool includingCompleted) const {
    const auto isWanted = [&](const IEntityData& data) {
        return std::ranges::any_of(toWin, [&](const ILevelObjective* objective) {
            return (includingCompleted || objective->Progress() >= 1) && objective->EntityData().Contains(data);
        });
    };
    // An element with this parameter is judged by the goal entities of its feature, not by its own
    // data.
    if (!cellObject.TryGetOwnParameter<GoalGroupFeatureParameter>()) return isWanted(cellObject.GetData());
    auto [groups, isNew] = goalGroups.try_emplace(&cellObject.GetFeature());
    // Gathered once per feature; later calls find the list in the cache, even if it is empty.
    if (isNew) groups->second = cellObject.GetFeature().GetAllParameters<GoalGroupFeatureParameter>();
    for (const auto* parameter : groups->second)
        if (parameter->GoalEntities)
            for (auto& goal : parameter->GoalEntities->CellObjectDatas())
                if (goal && isWanted(*goal)) return true;
    return false;
}

void ILevelObjectivesBoardComponent::AddState(StateDigest& digest) const {
    for (auto* objectives : {&toWin, &toLose})
        for (const ILevelObjective* objective : *objectives) objective->AddState(digest);
}

namespace LevelObjectivesRules {

namespace {

// Joins the groups of the accepted features in the order of the rules and keeps duplicates.
template <class Parameter>
Groups GroupsOf(const Game& game, auto&& isAllowed) {
    Groups groups;
    for (const auto* feature : game.Rules().CellObjectFeatures)
        if (const auto* parameter = feature->template TryGetParameter<Parameter>(); parameter && isAllowed(*parameter))
            groups.insert(groups.end(), parameter->GoalsGroups.begin(), parameter->GoalsGroups.end());
    return groups;
}

} // namespace

Groups GetObjectiveGroups(const Game& game) {
    return GroupsOf<GoalFeatureParameter>(game, [](auto& goal) { return goal.Value != GoalStatus::Never; });
}

Groups GetBonusObjectiveGroups(const Game& game) {
    return GroupsOf<BonusGoalFeatureParameter>(game, [](auto&) { return true; });
}

std::shared_ptr<CellObjectGroupData> FindGroup(const Game& game, std::shared_ptr<ICellObjectData> data) {
    // If several groups contain the object, the order of the features in the rules decides. `data`
    // must not be null, as it is dereferenced here.
    for (auto& group : GetObjectiveGroups(game))
        if (group && group->Contains(*data)) return group;
    if (!dynamic_cast<const UserActionTokenCellObjectData*>(data.get())) return nullptr;
    return std::make_shared<CellObjectGroupData>(std::vector{std::move(data)});
}

} // namespace LevelObjectivesRules

} // namespace Puzzle::Match3
