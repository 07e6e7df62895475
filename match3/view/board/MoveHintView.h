#pragma once

#include "base/Random.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class TileBuilder;

/// Shows a possible move when the board has been still for a while: the pieces of the move nudge each other. All moves
/// but plain matches of three get a frame, too, except during tutorials, which choose the move with TryPlayHint().
class MoveHintBoardComponentView final : public BoardComponentView<IMoveHintBoardComponent> {
public:
    /// Restricts the moves that are shown automatically. `newAllowEmpty`: shows matches that make no special piece.
    /// `newAllowBonuses`: shows matches that make a special piece, except for the types in `newExcept`; if it is false,
    /// the other way round. Fusions of two pieces are always shown.
    void SetFilter(bool newAllowEmpty, bool newAllowBonuses, std::vector<EntityTypeId> newExcept);

    /// Shows a move at once, even if hints are blocked. If the move makes several matches, shows the one with the most
    /// preferred cells. Ends like any other hint, or with StopChosenHint().
    void TryPlayHint(CellPosition from, CellPosition to, const std::vector<CellPosition>& preferredPatternCells);
    void StopChosenHint() {
        if (isChosen) StopHint(State::WaitForStability);
    }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    enum class State { WaitForStability, WaitForTimeout, Active };

    Time Now() const;
    void PlayRandomHint();
    bool MayShow(const MatchHint& hint) const;
    void Play(const MatchHint& hint);
    void PlayAt(CellPosition cell, const MatchHint& hint);
    void ShowFrame(const MatchHint& hint);
    void StopHint(State next);

    float hintTimeout = 3;          // seconds
    int countHint = 3;              // repetitions of the animation
    Engine::Ref<TileBuilder> frame; // may be empty

    bool allowEmpty = true, allowBonuses = true;
    bool isChosen = false; // the current hint comes from TryPlayHint()
    std::vector<EntityTypeId> except;

    State state = State::WaitForStability;
    Time waitStart, hintEnd;
    std::vector<Engine::Ref<CellObjectViewBinding>> hintedViews;
    Base::Random random{static_cast<std::uint64_t>(Id())};
};

} // namespace Puzzle::Match3
