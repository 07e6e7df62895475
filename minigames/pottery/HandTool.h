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

/// A brush, a chisel, a torch: it lies ready beside the wheel, glides to where the player works, and back. Its object's
/// origin is its tip, from where the handle goes up to the right. It has weight: it needs a moment to get going, and
/// when it meets the piece it is slow and trembles.
class HandTool final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SpriteRenderer>;

    /// At its place, or on its way there from somewhere else.
    void LayReady(std::optional<Base::Vector3> from = {});
    void PutAway();

    /// A finger comes down there. Who takes hold of the tool itself keeps his grip; otherwise the tip comes under his
    /// finger.
    void Take(const Engine::Ray& finger);
    /// Where he who holds it so wants its tip, when it is turned like that.
    Base::Vector3 TipFor(Base::Vector3 finger, float newAngle) const { return finger - HandleAt(newAngle) * grip; }
    /// Its tip shall go there. It is turned by so many degrees. Once it is at the piece, it does not get below this
    /// height on its way.
    void Use(Base::Vector3 place, float angle = 0, float lowest = std::numeric_limits<float>::lowest());
    void Release();
    /// So many degrees towards the player, instead of straight to the side.
    void TurnToPlayer(float degrees) { turned = degrees; }
    /// Where its tip has got to.
    Base::Vector3 Tip() const { return tip; }

    /// It works on the piece.
    void SetUnderPressure(bool value);
    bool IsUnderPressure() const { return isUnderPressure; }
    /// What is heard meanwhile; empty: nothing.
    const std::string& SoundKey() const { return soundKey; }
    /// How far its edge stands back there, so far beside the tip along the piece; none: it does not reach so far.
    std::optional<float> EdgeAt(float beside) const;

    void SetColor(Base::Color color) {
        (bristles ? bristles.Get() : Object().Get<Engine::SpriteRenderer>())->color = color;
    }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    /// The share of the way that is done in a second, and units a second that it never exceeds.
    struct Pace {
        float speed, limit;
        void Describe(Base::Fields& f) { FIELDS(f, speed, limit); }
    };

    Base::Vector3 restPlace;
    float restAngle = 0;
    Pace free{26, 100}, loaded{26, 100}, returning{7, 100};
    float VibrationStrength = 0;
    std::string soundKey;
    /// How far its edge stands back, by the place beside its tip: below 0 towards the foot of the piece. A curve that
    /// begins at 0 holds for both sides.
    Base::Curve edge;
    /// The hair of a brush: so many times as wide and as long while it is pressed on, and that many seconds later.
    Engine::Ref<Engine::SpriteRenderer> bristles;
    Base::Vector2 spread{1.3f, 0.84f};
    float transitionTime = 0.5f;
    /// Come from its tip while it works, and while it does not; there may be none.
    Engine::Ref<Engine::ParticleEffect> workEffect, inactiveParticles;

    /// Where its handle goes from the tip, seen from the front.
    static Base::Vector3 HandleAt(float angle) {
        return Base::Quaternion::Euler({0, 0, angle}) * Base::Vector3(1, 1, 0).Normalized();
    }

    Base::Vector3 tip, wantedPlace;
    float grip = 0; // so far from the tip is the finger on the handle
    float turned = 0, angle = 0, wantedAngle = 0, lowest = 0, speed = 0, pressed = 0;
    /// Shakes for it.
    Engine::Ref<Engine::SceneObject> trembling;
    Engine::Tween tremble;
    bool isHeld = false, isUnderPressure = false;
};

} // namespace QuonMinigames::Potter
