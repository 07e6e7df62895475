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

/// A figure drawn anew for each particle.
struct Range {
    float from = 0, to = 0;
    Range() = default;
    Range(float both) : from(both), to(both) {}
    Range(float from, float to) : from(from), to(to) {}
    void Describe(Base::Fields& f) { FIELDS(f, from, to); }
};

struct Particle {
    Base::Vector3 position, velocity;
    float size = 1, rotation = 0, turning = 0; // degrees, and degrees a second
    float age = 0, life = 1;
    Base::Color color;
};

/// Many small pictures that come, fly and fade.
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
    float duration = 1, delay = 0;
    bool loop = false, playWhenLive = true, unscaled = false;
    /// Begins a looping effect as if it had run for one duration already.
    bool warmedUp = false;
    float rate = 10; // particles a second
    std::vector<Burst> bursts;
    int most = 1000;

    Range life = 1, speed = 1, size = 1, rotation, turning;
    Base::Vector3 gravity;
    Form form = Form::Circle;
    Base::Vector2 extent{0.5f, 0.5f}; // the radius, the half sides, or the radius and the angle of a cone in degrees
    /// The start colour is anything between these two.
    Base::Color colorFrom, colorTo;
    Base::Gradient colorOverLife;
    Base::Curve sizeOverLife;
    /// Particles stay where they are in the world when the object moves.
    bool inWorld = true;
    float playSpeed = 1;
    /// 0: another course each time.
    std::uint32_t seed = 0;

    void Play(bool withChildren = true);
    /// Living particles go on.
    void Stop(bool withChildren = true);
    void StopAndClear(bool withChildren = true);
    void Emit(int count);
    /// Runs ahead to a time from the start.
    void RunTo(float seconds);

    bool IsPlaying() const { return isPlaying; }
    bool IsEmitting() const { return isEmitting && (loop || time < duration); }
    bool IsAlive(bool withChildren = true) const;
    std::size_t Count() const { return particles.size(); }
    std::vector<Particle>& Particles() { return particles; }
    /// How they look now, where they are: in the world or in the object's own space.
    Shape Picture() const;
    /// For a graphic that shows them among others on a canvas.
    void LeaveToCanvas() { isOnCanvas = true; }

    /// Once, when the last particle has died.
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
    float Any(Range range) { return random.Real(range.from, range.to); }

    std::vector<Particle> particles;
    Base::Random random{1};
    bool isPlaying = false, isEmitting = false, isOnCanvas = false;
    int timesPlayed = 0;
    float time = 0; // since the start, without the delay; below 0 while that lasts
    float owed = 0; // the share of a particle that is still to come
};

} // namespace Engine
