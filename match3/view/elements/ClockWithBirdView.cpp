#include "match3/view/elements/ClockWithBirdView.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/ClockWithBird.h"

namespace Puzzle::Match3 {

void ClockWithBirdView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, dozingFx);
}

void ClockWithBirdView::OnInit() {
    StateBasedCellObjectView::OnInit();
    events += static_cast<const IClockWithBirdCellObject&>(Observer()).OnGradeChanged.Subscribe([this](int now, int) {
        if (now > 0) return;
        CatchUp();
        Play({"land"});
        PlayVFX(dozingFx);
        PlayOwn("Sleep");
    });
}

int ClockWithBirdView::Health() const {
    return IClockWithBirdCellObject::MaxGrade + 1 - static_cast<const IClockWithBirdCellObject&>(Observer()).Grade();
}

} // namespace Puzzle::Match3
