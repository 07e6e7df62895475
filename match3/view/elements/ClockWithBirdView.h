#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// View of a clock with a bird, which looks out after the first hit and flies away after the second.
class ClockWithBirdView final : public StateBasedCellObjectView {
public:
    /// Ignored while the bird comes out or goes in.
    void Tap() override;

protected:
    void OnInit() override;
    int Health() const override;
    void OnDamaged(const Damage& damage) override;
    MeshAnimation DamageAnimation() const override { return GradeOf(healthBefore).damage; }
    bool CanHideView() const override { return true; }

private:
    static int HealthAt(int grade);

    int healthBefore = 0; // before the last change; its look has the clip that leads to the next one
};

} // namespace Puzzle::Match3
