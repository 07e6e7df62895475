#pragma once

#include "base/Fields.h"
#include "base/Math.h"

namespace QuonMinigames::DigIt {

/// A turntable on its own: it follows a finger beside the sculpture, and goes on by itself in that direction.
class CustomRotor {
public:
    struct Config {
        /// Of a drag, as a share of the screen: what is let go by, and what the rest turns, in degrees.
        float offsetToRotate = 0.05f, sencevity = 0.5f;
        float defaultSpeed = 0.3f;            // degrees an update
        float timeToReachDefaultSpeed = 0.5f; // seconds after the finger has left
        float xMaxDelta = 0.05f;              // degrees that an update of a drag turns at most
        void Describe(Base::Fields& f) {
            FIELDS(f, offsetToRotate, sencevity, defaultSpeed, timeToReachDefaultSpeed, xMaxDelta);
        }
    };
    explicit CustomRotor(const Config& config) : config(config), defaultSpeed(config.defaultSpeed) {}

    void SetEnterRotation(Base::Quaternion rotation);
    /// Once a step.
    void UpdateSelf(float seconds);

    void OnTouchDown(float tapPointX, bool touchedOverSculpture);
    void OnMousePositionUpdate(float tapPointX);
    void OnTouchUp();

    /// From now on it also turns while a finger holds it.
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
