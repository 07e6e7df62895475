/*
 * Adds up an angle from drags and from its own turning. While a drag controls the table,
 * UpdateSelf() stands still unless polishing is finished; after OnTouchUp() the last step eases
 * into the default speed.
 */
#include "minigames/sculpting/CustomRotor.h"

#include <algorithm>
#include <cmath>

namespace QuonMinigames::DigIt {

void CustomRotor::SetEnterRotation(Base::Quaternion rotation) { currentAngle = rotation.ToEuler().y; }

void CustomRotor::Turn(float step) {
    lastRotationAngle = step;
    currentAngle += step;
}

void CustomRotor::UpdateSelf(float seconds) {
    if (userControling && !isPolishingFinished) return;
    switchingTime += seconds;
    const float targetSpeed = isLastRotationPositive ? defaultSpeed : -defaultSpeed;
    const float progress = config.timeToReachDefaultSpeed > 0 ? switchingTime / config.timeToReachDefaultSpeed : 1;
    Turn(std::lerp(lastRotationAngle, targetSpeed, std::clamp(progress, 0.0f, 1.0f)));
}

void CustomRotor::OnTouchDown(float tapPointX, bool isOverSculpture) {
    lastTapPointX = tapPointX;
    touchedOverSculpture = isOverSculpture;
}

void CustomRotor::OnMousePositionUpdate(float tapPointX) {
    const float delta = lastTapPointX - tapPointX;
    // The last position is kept here, so small movements add up until they pass the threshold.
    if (std::abs(delta) < config.offsetToRotate || touchedOverSculpture) return;
    userControling = true;
    isLastRotationPositive = delta > 0;
    // Only the part beyond the threshold counts: a delta of 0.07 with an offset of 0.05 leaves
    // 0.02.
    const float movement = delta - std::copysign(config.offsetToRotate, delta);
    Turn(std::clamp(movement * config.sencevity, -config.xMaxDelta, config.xMaxDelta));
    lastTapPointX = tapPointX;
}

void CustomRotor::OnTouchUp() {
    userControling = touchedOverSculpture = false;
    switchingTime = 0;
}

} // namespace QuonMinigames::DigIt
