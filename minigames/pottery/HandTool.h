#pragma once

#include "base/Curve.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/View.h"
#include "engine/motion/Tween.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"

#include <limits>
#include <optional>

namespace QuonMinigames::Potter {

/// Tool of the player, such as a brush, a chisel or a torch. Rests beside the wheel, glides to where the player works,
/// and back. The origin of its object is the tip; the handle goes up to the right from there. The tool accelerates
/// slowly, and can slow down and tremble while it works on the piece.
class HandTool final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    /// Shows the tool at its rest place, or lets it glide there from `from`.
    void ShowAtRest(std::optional<Base::Vector3> from = {});
    /// Hides the tool.
    void Hide();

    /// Called when a finger touches the screen. A finger on the handle holds the tool there; otherwise the tip comes to
    /// the finger.
    void Grab(const Engine::Ray& finger);
    /// Returns where the tip belongs if the finger of Grab() is at this place and the tool has this angle.
    Base::Vector3 TipFor(Base::Vector3 finger, float newAngle) const {
        return finger - HandleDirection(newAngle) * grip;
    }
    /// Moves the tip towards `position` and turns the tool to `angle`, in degrees. As soon as the tip has about the
    /// same z as `position`, it doesn't sink below `minHeight`.
    void MoveTo(Base::Vector3 position, float angle = 0, float minHeight = std::numeric_limits<float>::lowest());
    /// Lets the tool glide back to its rest place.
    void Release();
    /// Turns the tool about the upright axis, by this angle towards the player.
    void TurnToPlayer(float degrees) { yaw = degrees; }
    /// Current position of the tip, which may still be on its way.
    Base::Vector3 Tip() const { return tip; }

    /// Called when the tool begins or ends to work on the piece. Starts or stops its trembling and its effects.
    void SetUnderPressure(bool value);
    bool IsUnderPressure() const { return isUnderPressure; }
    /// Sound to loop while the tool works; empty = none.
    const std::string& SoundKey() const { return soundKey; }
    /// Returns how far the cutting edge is set back from the tip, at this distance from the tip along the axis of the
    /// piece (below 0 towards its foot). None where the tool has no edge.
    std::optional<float> EdgeAt(float distance) const;

    void SetColor(Base::Color color) {
        (bristles ? bristles.Get() : Object().Get<Engine::SpriteRenderer>())->color = color;
    }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// `speed`: part of the remaining distance per second, as a rate (may exceed 1). `limit`: units per second at most.
    struct Pace {
        float speed, limit;
        void Describe(Base::Fields& f) { FIELDS(f, speed, limit); }
    };

    Base::Vector3 restPlace;
    float restAngle = 0;
    /// Pace while the player moves the tool, while it works on the piece, and on the way back to its rest place.
    Pace free{26, 100}, loaded{26, 100}, returning{7, 100};
    float VibrationStrength = 0;
    std::string soundKey;
    /// How far the cutting edge stands back from the tip, over the distance beside the tip: below 0 towards the foot of
    /// the piece. A curve that begins at 0 applies to both sides.
    Base::Curve edge;
    /// Hair of a brush. While the brush is pressed on, the hair is scaled by `spread`, after a transition of
    /// `transitionTime` seconds.
    Engine::Ref<Engine::SpriteRenderer> bristles;
    Base::Vector2 spread{1.3f, 0.84f};
    float transitionTime = 0.5f;
    /// Effects while the tool works, and while it doesn't; may be null.
    Engine::Ref<Engine::ParticleEffect> workEffect, inactiveParticles;

    /// Returns the direction from the tip along the handle, seen from the front.
    static Base::Vector3 HandleDirection(float angle) {
        return Base::Quaternion::Euler({0, 0, angle}) * Base::Vector3(1, 1, 0).Normalized();
    }

    Base::Vector3 tip, wantedPosition;
    float grip = 0; // distance of the finger from the tip, along the handle
    float yaw = 0, angle = 0, wantedAngle = 0, minHeight = 0, speed = 0, pressure = 0;
    /// Child object that is shaken; its position is added to that of the tool.
    Engine::Ref<Engine::SceneObject> shakenPart;
    Engine::Tween shaking;
    bool isHeld = false, isUnderPressure = false;
};

} // namespace QuonMinigames::Potter
