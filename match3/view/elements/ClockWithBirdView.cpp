/*
 * Turns the rising grade of the clock into a falling health, which the shared hit display can work
 * with. A grade change stores the health before it, which selects the damage clip. Damage then
 * shows the hit and, below health 1, ends the view.
 */
#include "match3/view/elements/ClockWithBirdView.h"

#include "match3/rules/mechanisms/ClockWithBird.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

void ClockWithBirdView::OnInit() {
    StateBasedCellObjectView::OnInit();
    healthBefore = Health();
    events += static_cast<const IClockWithBirdCellObject&>(Observer())
                  .OnGradeChanged.Subscribe([this](int newGrade, int oldGrade) {
                      healthBefore = HealthAt(oldGrade);
                      if (newGrade < oldGrade) ShowHit(Damage(0, DamageType::Custom, 1)); // the bird goes in again
                  });
}

void ClockWithBirdView::OnDamaged(const Damage& damage) {
    if (Health() == ShownHealth()) return; // the view ends already
    ShowHit(damage);
    if (Health() >= 1) return;
    PlayEndSound();
    if (ToGoal().IsWanted()) Leave();
}

void ClockWithBirdView::Tap() {
    if (!IsShowingHit()) StateBasedCellObjectView::Tap();
}

// Grade 0 gives MaxGrade + 1 and MaxGrade gives 1, so the end needs a grade above MaxGrade.
int ClockWithBirdView::HealthAt(int grade) { return IClockWithBirdCellObject::MaxGrade + 1 - grade; }

int ClockWithBirdView::Health() const {
    return HealthAt(static_cast<const IClockWithBirdCellObject&>(Observer()).Grade());
}

} // namespace Puzzle::Match3
