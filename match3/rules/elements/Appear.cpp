/*
 * Holds a signal back until the game clock has passed the start time, raises it once, then rests.
 */
#include "match3/rules/elements/Appear.h"

namespace Puzzle::Match3 {

void IAppearCellObjectComponent::SetAppear(DeltaTime delay) {
    startTime = game.CurrentTime() + delay;
    isNeedAppear = true;
    Wake();
}

void IAppearCellObjectComponent::Tick(DeltaTime) {
    if (isNeedAppear && !isAppeared) {
        // Returning before Rest() keeps the component ticking while it waits.
        if (game.CurrentTime() <= startTime) return;
        isAppeared = true;
        StartAppear.Raise(*this);
    }
    Rest();
}

} // namespace Puzzle::Match3
