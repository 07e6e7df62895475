#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

/// The bird looks out after the first hit, and flies off with the second.
class ClockWithBirdView final : public StateBasedCellObjectView {
public:
    /// The bird does not let itself be disturbed as it comes out and goes in.
    void Tap() override;

protected:
    void OnInit() override;
    int Health() const override;
    void OnDamaged(const Damage& damage) override;
    MeshAnimation DamageAnimation() const override { return GradeOf(healthBefore).damage; }
    bool CanHideView() const override { return true; }

private:
    static int HealthAt(int grade);

    int healthBefore = 0; // that of the look that ends, whose movement leads to the next one
};

} // namespace Puzzle::Match3
