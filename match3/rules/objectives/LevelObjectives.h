#pragma once

#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/game/Features.h"

#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

namespace Puzzle::Match3 {

class ILevelObjective;
class ILevelObjectiveData;
class GoalGroupFeatureParameter;

class LevelObjectivesBoardComponentData : public BoardComponentData<LevelObjectivesBoardComponentData> {
public:
    static constexpr std::string_view Name = "LevelObjectives", Guid = "59F16208-0F86-4323-9300-9556F2CB48BD";
    using Objectives = std::vector<std::shared_ptr<ILevelObjectiveData>>;
    Objectives ObjectivesToWin, ObjectivesToLose;

    LevelObjectivesBoardComponentData() = default;
    LevelObjectivesBoardComponentData(Objectives toWin, Objectives toLose);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// The goals of the level, and what it is lost by: in practice its moves. The state of the game follows from them.
class ILevelObjectivesBoardComponent : public BoardComponent<LevelObjectivesBoardComponentData> {
public:
    /// Once at the end of each tick in which an objective has changed.
    mutable Base::Signal<> Updated;
    mutable Base::Signal<> Changed; // there are other objectives now
    mutable Base::Signal<int /*left*/, bool /*isPlayed, not given or taken from outside*/> MoveSpend;

    explicit ILevelObjectivesBoardComponent(const Origin& origin);

    using Objectives = std::span<ILevelObjective* const>;
    using ObjectiveObservers = std::span<const ILevelObjective* const>;
    Objectives ObjectivesToWin() { return toWin; }
    Objectives ObjectivesToLose() { return toLose; }
    ObjectiveObservers ObjectivesToWin() const { return {toWin.data(), toWin.size()}; }
    ObjectiveObservers ObjectivesToLose() const { return {toLose.data(), toLose.size()}; }

    /// The one that counts the moves, or null. It is known once the game runs.
    ILevelObjective* UserActionObjective() { return userActionObjective; }
    const ILevelObjective* UserActionObjective() const { return userActionObjective; }
    const ILevelObjective* BonusLevelObjective() const { return bonusLevelObjective; }

    /// For the editor.
    void ChangeObjectives(std::shared_ptr<LevelObjectivesBoardComponentData> data);

    /// Lets the level ask for so many of the group, in place of what it asks for of that kind. 0 takes the goal away.
    void ChangeGoal(const std::shared_ptr<CellObjectGroupData>& group, int count);

    /// Whether a goal asks for the object, or for what it releases. Without `includingCompleted` only goals of which
    /// something is left count.
    bool IsObjective(const ICellObject& cellObject, bool includingCompleted) const;

    /// The record of the first goal for objects of this type that is a T, or null.
    template <class T = ILevelObjectiveData>
    std::shared_ptr<T> GetLevelWinObjectiveByTypeId(std::string_view typeId) const {
        for (auto& objective : Data().ObjectivesToWin)
            if (auto found = std::dynamic_pointer_cast<T>(objective); found && IsFor(*found, typeId)) return found;
        return nullptr;
    }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    static bool IsFor(const ILevelObjectiveData& objective, std::string_view typeId);
    void Build();

    std::vector<ILevelObjective*> toWin, toLose;
    ILevelObjective *userActionObjective = nullptr, *bonusLevelObjective = nullptr;
    bool isUpdated = false;
    mutable std::unordered_map<const Feature*, std::vector<const GoalGroupFeatureParameter*>>
        goalGroups; // once asked for
};

class LevelObjectivesBoardComponentFeature
    : public BoardComponentFeature<LevelObjectivesBoardComponentFeature, ILevelObjectivesBoardComponent> {
public:
    static constexpr std::string_view Guid = "945CD8F0-B957-41F0-8978-08D0CF9426A8";
    std::int32_t MaxWinObjectives = 2; // in the editor

    bool WorkInEditor() const override { return true; }
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    void CheckComponentState(const ILevelObjectivesBoardComponent& component, ProblemList& reporter) const override;
};

/// Which kinds of elements the rules of a game allow as goals.
namespace LevelObjectivesRules {

using Groups = std::vector<std::shared_ptr<CellObjectGroupData>>;

Groups GetObjectiveGroups(const Game& game);
Groups GetBonusObjectiveGroups(const Game& game);

/// The first group with such an object, or null. The token of the moves has a group of its own.
std::shared_ptr<CellObjectGroupData> FindGroup(const Game& game, std::shared_ptr<ICellObjectData> data);

} // namespace LevelObjectivesRules

} // namespace Puzzle::Match3
