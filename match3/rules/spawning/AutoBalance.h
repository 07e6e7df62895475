#pragma once

#include "match3/rules/objectives/Objective.h"
#include "puzzle/game/Features.h"
#include "puzzle/game/StateDigest.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class AutoBalanceBoardComponentData : public BoardComponentData<AutoBalanceBoardComponentData> {
public:
    static constexpr std::string_view Name = "AutoBalance", Guid = "3279bb03-b00e-48a4-8e9f-8e4aee03c265";
    std::shared_ptr<ICellObjectData> BalanceElement;
    Fixed PositiveBalanceStep;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(BalanceElement, PositiveBalanceStep); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Compares the share of the moves that is left with the share of the goals that is left, so that spawners can help the
/// player. CurrentBalance() is 1 if the player needs help, -1 if the level is too easy or won, and 0 in between.
class IAutoBalanceBoardComponent : public BoardComponent<AutoBalanceBoardComponentData> {
public:
    mutable Base::Signal<> BalanceChanged;

    /// While this is false, moves and goals do not change the balance. No rules set it to true yet.
    bool IsEnabled = false;

    using BoardComponent::BoardComponent;

    int CurrentBalance() const { return currentBalance; }

    /// Sets how often the player has tried the level, and updates the balance.
    void SetLevelAttempts(int value);
    int LevelAttempts() const { return levelAttempts; }

    /// Piece that spawners make more often while the player needs help, and the share of its normal chance that is
    /// added then.
    const std::shared_ptr<ICellObjectData>& BalanceElement() const { return Data().BalanceElement; }
    Fixed PositiveBalanceStep() const { return Data().PositiveBalanceStep; }

    void AddState(StateDigest& digest) const override { digest.Add(currentBalance); }

protected:
    void OnInit() override;

private:
    void OnMovesChanged();
    void UpdateBalance();
    int Compare() const;

    const ILevelObjective* moves = nullptr;
    std::vector<ObjectiveCounter> goals;
    int currentBalance = 0, levelAttempts = 0;
    int totalMoves = 0, remainingMoves = 0;
    int movesSinceUpdate = 0;
    bool needsUpdate = false, isWon = false;
};

class AutoBalanceBoardComponentFeature
    : public BoardComponentFeature<AutoBalanceBoardComponentFeature, IAutoBalanceBoardComponent> {
public:
    static constexpr std::string_view Guid = "0f651acd-2bdd-4ca8-9073-df2a241804e6";

    /// Defaults for levels without a record of this component.
    std::shared_ptr<ICellObjectData> DefaultBalanceElement;
    Fixed DefaultPositiveBalanceStep;

    bool WorkInEditor() const override { return true; }
    std::shared_ptr<IBoardComponentData> DefaultData() const override;
};

} // namespace Puzzle::Match3
