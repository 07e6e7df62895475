#pragma once

#include "engine/drawing/Camera.h"
#include "minigames/framework/Rotor.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// Movement of a finger over or beside the piece, in the world.
struct HandMovement {
    Base::Vector3 from, to;
};

/// Shapes the clay with the player's finger. The wall follows a finger that presses it in or pulls it out, also above
/// and below the finger as far as a hand reaches. A finger that begins on the clay also changes its height.
class PotModificator {
public:
    PotModificator(Pot& pot, const Engine::Camera& camera, const MinigameGameplaySettings& settings,
                   const SculptingGameplaySettings& sculpting)
        : pot(pot), camera(camera), settings(settings), sculpting(sculpting) {}

    /// Shape that attracts the wall; null = none.
    const Contour* contour = nullptr;
    /// Shape into which the wall can't be pressed far, if `forceTargetRadius` is set; null = none.
    const Contour* minContour = nullptr;
    /// Records how far the wall moves; may be null.
    IngameStatistics* statistics = nullptr;

    void OnUserTouchDown(Base::Vector2 point);
    void OnUserTouchMove(Base::Vector2 point) { touch = point; }
    void OnUserTouchUp() { side = 0; }
    bool IsValidTouch() const { return side != 0; }

    /// Must be called once per frame.
    void UpdateSelf(float seconds);

    /// Returns the movement that brings the piece nearer to a shape, for the hand of the tutorial: first to the right
    /// height, then at the row whose radius is farthest off.
    HandMovement MovementTo(const Contour& wanted) const;

    /// Height of the finger on the piece, and radius of the piece there.
    float TouchHeight() const { return spot.y; }
    float TouchRadius() const { return radius; }

private:
    /// Updates `finger` and `spot` from the point on the screen. Returns false if the finger doesn't point at the plane
    /// of the piece.
    bool Project();
    void Step();
    void MorphContour(float fromY, float toY, float wantedRadius);

    Pot& pot;
    const Engine::Camera& camera;
    const MinigameGameplaySettings& settings;
    const SculptingGameplaySettings& sculpting;

    Base::Vector2 touch;
    float side = 0;               // -1 = left, 1 = right, 0 = no finger
    Base::Vector2 finger;         // x from the axis, y above the foot
    Base::Vector2 spot, lastSpot; // point of the wall at the finger's height
    float radius = 0;
    float startHeight = 0, startFinger = 0, startOffset = 0;
    bool touchedIn = false; // the finger came down on the clay, not beside it
    /// Where the finger pulls the wall, and height of the finger. Both follow the finger without jumps.
    PhysicalValue smoothWallX{0, 0, 1.5f, 0.05f}, smoothFingerY{0, 0, 1.5f, 0.05f};
    float accumulatedTime = 0; // seconds that are left for the next fixed step
};

} // namespace QuonMinigames::Potter
