#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// Opens when play begins, lets the pieces of its goal out, and closes when they are enough.
class BirdHouseView final : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 GoalPlace() const override { return {place.x, place.y, 0}; }
    void Tap() override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// 2 for an open one and 1 for a closed one.
    int Health() const override;
    const std::vector<GradeData>& Grades() const override;
    bool CanHideView() const override { return true; }

    // Only what comes out of it is seen and heard, and its end.
    void OnDamaged(const Damage&) override {}
    void PlayHitSound(int) const override {}
    void FatalDamageReceived() override;

private:
    void Open(bool isOpen);

    std::vector<GradeData> ofBirds;         // in place of its grades where the rules have birds in it, not letters
    Base::Vector2 place;                    // where the pieces come out, in cells
    std::shared_ptr<Engine::Sprite> broken; // what stays of it below the pieces; none: it goes
    MeshAnimation openAnimation{"open", 0, true}, closedAnimation{"close", 0, true}; // as it opens, and as it closes

    bool isOpened = false;
};

} // namespace Puzzle::Match3
