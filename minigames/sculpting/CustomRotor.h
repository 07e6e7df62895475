#pragma once

#include "base/Fields.h"
#include "base/Math.h"

namespace QuonMinigames::DigIt {

/// Turntable that turns by itself, in the direction in which the player has last turned it by a drag beside the
/// sculpture.
class CustomRotor {
public:
    struct Config {
        /// `offsetToRotate`: part of a drag that is ignored, as a fraction of the screen's width. `sencevity`: degrees
        /// for a drag over the whole width.
        float offsetToRotate = 0.05f, sencevity = 0.5f;
        float defaultSpeed = 0.3f;            // degrees per update
        float timeToReachDefaultSpeed = 0.5f; // seconds since the finger was lifted
        float xMaxDelta = 0.05f;              // maximum for one event of a drag, in degrees
        void Describe(Base::Fields& f) {
            FIELDS(f, offsetToRotate, sencevity, defaultSpeed, timeToReachDefaultSpeed, xMaxDelta);
        }
    };
    explicit CustomRotor(const Config& config) : config(config), defaultSpeed(config.defaultSpeed) {}

    void SetEnterRotation(Base::Quaternion rotation);
    /// Must be called once per fixed step.
    void UpdateSelf(float seconds);

    void OnTouchDown(float tapPointX, bool touchedOverSculpture);
    void OnMousePositionUpdate(float tapPointX);
    void OnTouchUp();

    /// From now on, the table also turns by itself while a finger holds it.
    void SetPolishingCompleted() { isPolishingFinished = true; }
    void TurnDefaultRotation(bool isEnabled) { defaultSpeed = isEnabled ? config.defaultSpeed : 0; }

    Base::Quaternion CurrentRotation() const { return Base::Quaternion::Euler({0, currentAngle, 0}); }

private:
    void Turn(float step);

    Config config;
    float defaultSpeed;
    float currentAngle = 0, lastRotationAngle = 0; // degrees
    float lastTapPointX = 0, switchingTime = 0;
    bool touchedOverSculpture = false, userControling = false;
    bool isLastRotationPositive = false, isPolishingFinished = false;
};

} // namespace QuonMinigames::DigIt
