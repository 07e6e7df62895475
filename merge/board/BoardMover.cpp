/*
 * Moves an object along a straight line, with a curve that turns elapsed time into the fraction of
 * the way.
 */
#include "merge/board/BoardMover.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace MergeGame {

void BoardMover::Rewind() {
    isMoving = false;
    progress = 0;
    GoTo(moveCurve.At(0));
}

void BoardMover::Move() {
    Rewind();
    isMoving = true;
}

void BoardMover::Update() {
    if (!isMoving) return;
    // The lower limit avoids a division by zero; with a duration of 0, a frame of 0.016 s adds 16
    // and ends the move at once.
    progress += Engine::App().clock.Delta() / std::max(duration, 0.001f);
    GoTo(moveCurve.At(progress));
    isMoving = progress < 1;
}

void BoardMover::Disabled() {
    if (std::exchange(isMoving, false)) GoTo(1);
}

void BoardMover::GoTo(float fraction) {
    const Base::Vector3 position = startPosition + (endPosition - startPosition) * fraction;
    if (useLocalSpace)
        Object().SetLocalPosition(position);
    else
        Object().SetPosition(position);
}

} // namespace MergeGame
