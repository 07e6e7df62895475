#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Gradient.h"
#include "base/Random.h"
#include "base/Signal.h"
#include "engine/drawing/Renderer.h"

#include <memory>
#include <vector>

namespace Engine {

class Sprite;
struct Shape;

/// Range from which each particle gets a random value.
struct Range {
    float from = 0, to = 0;
    Range() = default;
    Range(float both) : from(both), to(both) {}
    Range(float from, float to) : from(from), to(to) {}
    void Describe(Base::Fields& f) { FIELDS(f, from, to); }
};

struct Particle {
    Base::Vector3 position, velocity;
    float size = 1, rotation = 0, turning = 0; // rotation in degrees, turning in degrees per second
    float age = 0, life = 1;
    Base::Color color;
};

/// Emits many small pictures, which fly for a short time and disappear.
class ParticleEffect : public Renderer {
public:
    enum class Form : std::uint8_t { Point, Circle, Box, Cone };
    friend ENUM_NAMES(Form, Point, Circle, Box, Cone);

    struct Burst {
        float time = 0;
        int count = 10;
        void Describe(Base::Fields& f) { FIELDS(f, time, count); }
    };

    std::shared_ptr<Sprite> sprite;
    float duration = 1, delay = 0; // seconds
    /// playWhenLive: starts by itself whenever the object becomes active. unscaled: goes on while the game is frozen.
    bool loop = false, playWhenLive = true, unscaled = false;
    /// Lets a looping effect begin as if it had run for `duration` already.
    bool warmedUp = false;
    float rate = 10; // particles per second
    std::vector<Burst> bursts;
    int most = 1000; // particles at a time

    Range life = 1, speed = 1, size = 1, rotation, turning;
    Base::Vector3 gravity;
    Form form = Form::Circle;
    Base::Vector2 extent{0.5f, 0.5f}; // Circle: radius; Box: half sides; Cone: half width, and angle in degrees
    /// Each particle gets a random colour between these two.
    Base::Color colorFrom, colorTo;
    Base::Gradient colorOverLife;
    Base::Curve sizeOverLife;
    /// If true, particles do not follow when the object moves.
    bool inWorld = true;
    float playSpeed = 1;
    /// 0 = a different course each time.
    std::uint32_t seed = 0;

    void Play(bool withChildren = true);
    /// Emits no more particles. The present ones live on.
    void Stop(bool withChildren = true);
    void StopAndClear(bool withChildren = true);
    /// Emits some particles at once, also while the effect is stopped.
    void Emit(int count);
    /// Runs the effect ahead to a time since its start.
    void RunTo(float seconds);

    bool IsPlaying() const { return isPlaying; }
    bool IsEmitting() const { return mayEmit && (loop || time < duration); }
    bool IsAlive(bool withChildren = true) const;
    std::size_t Count() const { return particles.size(); }
    std::vector<Particle>& Particles() { return particles; }
    /// Returns a shape of all particles: in the world if `inWorld` is set, otherwise in the object's own space.
    Shape MakeShape() const;
    /// Leaves the drawing to a ParticleImage, which is a part of a canvas. Cameras do not draw the particles any more.
    void LeaveToCanvas() { isOnCanvas = true; }

    /// Raised when the last particle has died, and by StopAndClear(). Not raised when the object is disabled.
    Base::Signal<> Stopped;

    void Describe(Base::Fields& f) override;
    void Draw(Painter& painter) override;
    bool IsSeenBy(const Camera* camera) const override { return !isOnCanvas && Renderer::IsSeenBy(camera); }

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    template <class Act>
    void ForEachBelow(bool withChildren, Act&& act) const;
    void Begin();
    void End();
    void Advance(float seconds);
    void EmitDue(float from, float to);
    void Move(float seconds);
    float RandomIn(Range range) { return random.Float(range.from, range.to); }

    std::vector<Particle> particles;
    Base::Random random{1};
    bool isPlaying = false, isOnCanvas = false;
    bool mayEmit = false; // from the start until Stop() or End(), also after `duration`
    int timesPlayed = 0;
    float time = 0;             // since the start, without the delay; below 0 during the delay
    float pendingParticles = 0; // part of a particle that is still to be emitted
};

} // namespace Engine
