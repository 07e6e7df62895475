#pragma once

#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// View of a bird house. Opens when the game begins, lets pieces of its goal out, and closes when the goal has enough.
class BirdHouseView final : public StateBasedCellObjectView, public IGoalSourceView {
public:
    Base::Vector3 NextPieceOffset() const override { return {place.x, place.y, 0}; }
    void Tap() override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    /// Returns 2 for an open house, 1 for a closed one, and 0 for a dead one.
    int Health() const override;
    const std::vector<GradeData>& Grades() const override;
    bool CanHideView() const override { return true; }

    // Hits are not shown: only the pieces that come out, and the end.
    void OnDamaged(const Damage&) override {}
    void PlayHitSound(int) const override {}
    void FatalDamageReceived() override;

private:
    void SetOpen(bool isOpen);

    std::vector<GradeData> ofBirds;         // replace the grades for houses with birds instead of letters
    Base::Vector2 place;                    // position of the opening, in cells
    std::shared_ptr<Engine::Sprite> broken; // remains on the board below the pieces; may be empty
    MeshAnimation openAnimation{"open", 0, true}, closedAnimation{"close", 0, true}; // while it opens, while it closes

    bool isOpened = false;
};

} // namespace Puzzle::Match3
