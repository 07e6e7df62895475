#pragma once

#include "engine/drawing/Camera.h"
#include "minigames/framework/Rotor.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// How a finger moves over or beside the piece.
struct HandWay {
    Base::Vector3 from, to;
};

/// The potter's hands: where the finger presses or pulls beside the spinning clay, the wall follows it, and above and
/// below as far as a hand reaches. A finger that begins on the clay also draws it up, or presses it down.
class PotModificator {
public:
    PotModificator(Pot& pot, const Engine::Camera& camera, const MinigameGameplaySettings& settings,
                   const SculptingGameplaySettings& sculpting)
        : pot(pot), camera(camera), settings(settings), sculpting(sculpting) {}

    /// Draws the wall to itself; none: free work.
    const Contour* contour = nullptr;
    /// The wall can't be pressed far into this one, where that is wanted, whether it is shown or not.
    const Contour* least = nullptr;
    /// Are told how far the wall moves.
    IngameStatistics* statistics = nullptr;

    void OnUserTouchDown(Base::Vector2 point);
    void OnUserTouchMove(Base::Vector2 point) { touch = point; }
    void OnUserTouchUp() { side = 0; }
    bool IsValidTouch() const { return side != 0; }

    /// Once a frame.
    void UpdateSelf(float seconds);

    /// What to do next to come nearer to a shape: from one place to another in the plane that faces the player. Up to
    /// the height first, then where the wall is farthest from it.
    HandWay WayTo(const Contour& wanted) const;

    /// Where the hands are: the height on the pot, and the radius there.
    float TouchHeight() const { return spot.y; }
    float TouchRadius() const { return radius; }

private:
    /// Looks where the finger points to: to which side of the axis, and how high.
    bool Project();
    void Step();
    void MorphContour(float fromY, float toY, float wantedRadius);

    Pot& pot;
    const Engine::Camera& camera;
    const MinigameGameplaySettings& settings;
    const SculptingGameplaySettings& sculpting;

    Base::Vector2 touch;
    float side = 0;               // -1 left, 1 right, 0: no finger
    Base::Vector2 finger;         // beside the axis and above the foot
    Base::Vector2 spot, lastSpot; // the same for the surface at this height
    float radius = 0;
    float startHeight = 0, startFinger = 0, startOffset = 0;
    bool touchedIn = false;
    PhysicalValue across{0, 0, 1.5f, 0.05f}, upwards{0, 0, 1.5f, 0.05f};
    float owed = 0; // seconds that are shorter than a step
};

} // namespace QuonMinigames::Potter
