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

/// Goals of the level, and the limits by which it is lost: in practice, its number of moves. IGameStateBoardComponent
/// ends the level according to them.
class ILevelObjectivesBoardComponent : public BoardComponent<LevelObjectivesBoardComponentData> {
public:
    /// Raised once in each tick in which objectives have changed.
    mutable Base::Signal<> Updated;
    mutable Base::Signal<> Changed; // ChangeObjectives() has replaced the objectives
    /// Raised when the number of remaining moves has changed. The flag is false if SetProgressExternal() was the
    /// reason.
    mutable Base::Signal<int /*remainingMoves*/, bool /*isPlayed*/> MoveSpend;

    explicit ILevelObjectivesBoardComponent(const Origin& origin);

    using Objectives = std::span<ILevelObjective* const>;
    using ObjectiveObservers = std::span<const ILevelObjective* const>;
    Objectives ObjectivesToWin() { return toWin; }
    Objectives ObjectivesToLose() { return toLose; }
    ObjectiveObservers ObjectivesToWin() const { return {toWin.data(), toWin.size()}; }
    ObjectiveObservers ObjectivesToLose() const { return {toLose.data(), toLose.size()}; }

    /// Objective that counts the moves, or null. Always null in the editor.
    ILevelObjective* UserActionObjective() { return userActionObjective; }
    const ILevelObjective* UserActionObjective() const { return userActionObjective; }
    const ILevelObjective* BonusLevelObjective() const { return bonusLevelObjective; }

    /// For the editor.
    void ChangeObjectives(std::shared_ptr<LevelObjectivesBoardComponentData> data);

    /// Sets how many objects of a group the level asks for. Adds the goal if the level doesn't have it; 0 removes it.
    void ChangeGoal(const std::shared_ptr<CellObjectGroupData>& group, int count);

    /// Whether a goal asks for the object, or for pieces that it releases. Without `includingCompleted`, goals that
    /// have been reached are ignored.
    bool IsObjective(const ICellObject& cellObject, bool includingCompleted) const;

    /// Returns the record of the first goal for objects of this type that is a T, or null.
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
        goalGroups; // cache for IsObjective()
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

// Which kinds of elements the rules of a game allow as goals.
namespace LevelObjectivesRules {

using Groups = std::vector<std::shared_ptr<CellObjectGroupData>>;

Groups GetObjectiveGroups(const Game& game);
Groups GetBonusObjectiveGroups(const Game& game);

/// Returns the first group that contains such an object, or null. For the token of moves, returns a new group.
std::shared_ptr<CellObjectGroupData> FindGroup(const Game& game, std::shared_ptr<ICellObjectData> data);

} // namespace LevelObjectivesRules

} // namespace Puzzle::Match3
