#pragma once

#include "base/Random.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

class TileBuilder;

/// Shows a possible move when the board has lain still for a while: its pieces nudge each other, and around larger
/// matches runs a frame. A tutorial chooses the move itself.
class MoveHintBoardComponentView final : public BoardComponentView<IMoveHintBoardComponent> {
public:
    /// Which moves may be shown by themselves: those that make no special piece, and of the others all but these, or
    /// only these.
    void SetFilter(bool newAllowEmpty, bool newAllowBonuses, std::vector<EntityTypeId> newExcept);

    /// Shows this move now, and if there are several matches in it, the one with the most of these cells. It lasts
    /// until something moves or `StopChosenHint`, whether or not hints are blocked.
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
    int countHint = 3;              // how often it nudges
    Engine::Ref<TileBuilder> frame; // the glares of its pieces shine one after the other

    bool allowEmpty = true, allowBonuses = true;
    bool isChosen = false; // the hint that is shown
    std::vector<EntityTypeId> except;

    State state = State::WaitForStability;
    Time waitsSince, endOfHint;
    std::vector<Engine::Ref<CellObjectViewBinding>> shown;
    Base::Random random{static_cast<std::uint64_t>(Id())};
};

} // namespace Puzzle::Match3
