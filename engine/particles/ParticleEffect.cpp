/*
 * Simulates particles and draws them as one shape made of sprites. LateUpdate() divides the
 * frame's time into short steps; in each, Advance() moves the living particles, then EmitDue()
 * works out which new ones are due and lets Emit() make them. Stop() only clears `mayEmit`:
 * `isPlaying` stays set while the remaining particles move, and LateUpdate() calls End() after the
 * last. `time` starts at minus `delay`, and emission begins above 0.
 */
#include "engine/particles/ParticleEffect.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Shape.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <cmath>

namespace Engine {

using Base::Vector2;
using Base::Vector3;

// The lower bound keeps the loops in RunTo() and LateUpdate() going forward even if the setting is
// 0.
static float MaxStep() { return std::max(App().drawing.particleStep, 0.001f); }

void ParticleEffect::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, sprite, duration, delay, loop, playWhenLive, unscaled, warmedUp, rate, bursts, most, life, speed, size,
           rotation, turning, gravity, form, extent, colorFrom, colorTo, colorOverLife, sizeOverLife, inWorld,
           playSpeed, seed);
}

template <class Act>
void ParticleEffect::ForEachBelow(bool withChildren, Act&& act) const {
    if (!withChildren) return act(const_cast<ParticleEffect&>(*this));
    for (ParticleEffect* effect : Object().GetAllBelow<ParticleEffect>()) act(*effect);
}

void ParticleEffect::Enabled() {
    if (playWhenLive) Begin();
}

// Ends the effect without raising Stopped, unlike End().
void ParticleEffect::Disabled() {
    particles.clear();
    isPlaying = mayEmit = false;
}

// Does nothing while the effect still emits, but starts anew if it is only waiting for its last
// particles. Those stay.
void ParticleEffect::Begin() {
    if (isPlaying && IsEmitting()) return;
    isPlaying = mayEmit = true;
    time = -delay;
    pendingParticles = 0;
    // A seed other than 0 repeats the same effect each time. Otherwise the id and the count of
    // plays make one: id 5 and count 1 give 5 * 65536 + 1 = 327681.
    random =
        Base::Random(seed ? seed : static_cast<std::uint64_t>(Id()) << 16 | static_cast<std::uint16_t>(++timesPlayed));
    // Runs through the delay and one whole loop at once, so that the effect appears as if it had
    // been going on before.
    if (warmedUp && loop) RunTo(duration);
}

void ParticleEffect::End() {
    // Cleared before the signal, so that a handler may start the effect again.
    isPlaying = mayEmit = false;
    Stopped.RaiseGuarded([] { Log::Exception("a handler of the end of an effect"); });
}

void ParticleEffect::Play(bool withChildren) {
    ForEachBelow(withChildren, [](ParticleEffect& effect) { effect.Begin(); });
}

void ParticleEffect::Stop(bool withChildren) {
    ForEachBelow(withChildren, [](ParticleEffect& effect) { effect.mayEmit = false; });
}

void ParticleEffect::StopAndClear(bool withChildren) {
    ForEachBelow(withChildren, [](ParticleEffect& effect) {
        effect.particles.clear();
        // Tested so that Stopped is not raised for an effect that was not playing.
        if (effect.isPlaying) effect.End();
    });
}

bool ParticleEffect::IsAlive(bool withChildren) const {
    bool alive = false;
    ForEachBelow(withChildren, [&](ParticleEffect& effect) { alive |= effect.isPlaying; });
    return alive;
}

void ParticleEffect::RunTo(float seconds) {
    while (time < seconds) Advance(std::min(MaxStep(), seconds - time));
}

void ParticleEffect::LateUpdate() {
    if (!isPlaying) return;
    float remaining = (unscaled ? App().clock.UnscaledDelta() : App().clock.Delta()) * playSpeed;
    // With a step of 0.02, a frame of 0.05 seconds runs as 0.02, 0.02 and 0.01.
    for (const float step = MaxStep(); remaining > step; remaining -= step) Advance(step);
    Advance(remaining);
    if (particles.empty() && !IsEmitting()) End();
}

void ParticleEffect::Advance(float seconds) {
    // Moves before emitting, so that new particles are first drawn where they were made.
    Move(seconds);
    const float from = time;
    time += seconds;
    if (!mayEmit || time <= 0) return;
    // Without a loop, emission is cut off at `duration`: a step from 0.99 to 1.01 counts only up
    // to 1, and later steps end at once in EmitDue().
    EmitDue(from, loop ? time : std::min(time, duration));
}

void ParticleEffect::EmitDue(float from, float to) {
    if (to <= from) return;
    // Carries the fraction over to the next step. At a rate of 30 and steps of 0.02, 0.6 emits
    // nothing, then 1.2 emits one and leaves 0.2. Time before 0 is not counted.
    pendingParticles += rate * (to - std::max(from, 0.0f));
    const float due = std::floor(pendingParticles);
    pendingParticles -= due;
    Emit(static_cast<int>(due));
    // A burst at time 0 belongs to the first step.
    const float burstsAfter = from <= 0 ? -1 : from;
    for (const Burst& burst : bursts) {
        // Finds the start of the loop with the burst's latest repeat up to `to`. With a duration
        // of 2, a burst at 0.5 and `to` at 4.51, that is 4, so the burst is due at 4.5. The lower
        // bound of 0 covers the time before the first burst.
        const float loopStart =
            loop && duration > 0 ? std::max(0.0f, std::floor((to - burst.time) / duration)) * duration : 0;
        const float emitTime = burst.time + loopStart;
        // Excludes the step's start but includes its end, so a burst on the border of two steps
        // comes once.
        if (emitTime > burstsAfter && emitTime <= to) Emit(burst.count);
    }
}

void ParticleEffect::Emit(int count) {
    // Lets LateUpdate() move these particles, and later end the effect, even if it was not
    // playing.
    isPlaying = true;
    // Particles beyond `most` are dropped, not made later. With a fixed seed, the order of the
    // random draws below decides how the effect looks.
    for (; count > 0 && static_cast<int>(particles.size()) < most; --count) {
        Particle particle;
        Vector3 direction = random.PointInCircle().Normalized();
        switch (form) {
        case Form::Point: break;
        case Form::Circle: particle.position = random.PointInCircle() * extent.x; break;
        case Form::Box:
            particle.position = {random.Float(-extent.x, extent.x), random.Float(-extent.y, extent.y)};
            direction = Vector3::Up;
            break;
        case Form::Cone: {
            // Here `extent.y` is an angle in degrees to either side of straight up, and `extent.x`
            // half the width of the base. An angle of 30 gives the direction (0.5, 0.87).
            const float angle = random.Float(-extent.y, extent.y) * Base::DegreesToRadians;
            direction = {std::sin(angle), std::cos(angle)};
            particle.position = Vector3{random.Float(-extent.x, extent.x), 0};
            break;
        }
        }
        particle.velocity = direction * RandomIn(speed);
        particle.size = RandomIn(size);
        particle.rotation = RandomIn(rotation);
        particle.turning = RandomIn(turning);
        // MakeShape() divides by the life, so it must not be 0.
        particle.life = std::max(RandomIn(life), 1e-3f);
        particle.color = Base::Mix(colorFrom, colorTo, random.Fraction());
        // Placed in the world once, so these particles do not follow the object afterwards. The
        // others stay local until Draw().
        if (inWorld) {
            particle.position = Object().LocalToWorld(particle.position);
            particle.velocity = Object().WorldMatrix().Direction(particle.velocity);
        }
        particles.push_back(particle);
    }
}

void ParticleEffect::Move(float seconds) {
    for (Particle& particle : particles) {
        particle.age += seconds;
        // Velocity changes before position, so the path depends slightly on the length of the
        // step.
        particle.velocity += gravity * seconds;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.turning * seconds;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.life; });
}

Shape ParticleEffect::MakeShape() const {
    Shape shape;
    if (particles.empty() || !sprite || !sprite->texture) return shape;
    // With four vertices each, these make 40000, below the 65536 that 16 bits can address. Beyond
    // that, the newest particles are left out, as they are at the end.
    constexpr std::size_t MaxParticles = 10000; // a shape has 16-bit indices
    const Vector2 spriteSize = sprite->Size();
    const float longerSide = std::max(spriteSize.x, spriteSize.y);
    // Particles in the world do not pass through the object's matrix in Draw(), so its scale is
    // applied here.
    const float scale = inWorld ? Object().Scale().x : 1;
    for (std::size_t i = 0; i < std::min(particles.size(), MaxParticles); ++i) {
        const Particle& particle = particles[i];
        const float lifeProgress = particle.age / particle.life;
        // The size is that of the sprite's longer side: at size 50, a sprite of 200 by 100 gets
        // the factor 0.25 and is drawn as 50 by 25.
        const float factor = particle.size * scale * (sizeOverLife ? sizeOverLife.At(lifeProgress) : 1) / longerSide;
        const Vector2 drawnSize = spriteSize * factor;
        const std::size_t first = shape.vertices.size();
        shape.AddSprite(*sprite, {-drawnSize.x / 2, -drawnSize.y / 2, drawnSize.x, drawnSize.y},
                        particle.color * colorOverLife.At(lifeProgress));
        const float angle = particle.rotation * Base::DegreesToRadians, sine = std::sin(angle),
                    cosine = std::cos(angle);
        for (std::size_t corner = first; corner < shape.vertices.size(); ++corner) {
            Vector3& point = shape.vertices[corner].position;
            // Turns the corner around the particle's centre, then moves it into place. At 90
            // degrees, (1, 0) becomes (0, 1).
            point = particle.position + Vector3{point.x * cosine - point.y * sine, point.x * sine + point.y * cosine};
        }
    }
    return shape;
}

void ParticleEffect::Draw(Painter& painter) {
    Shape shape = MakeShape();
    // A shape with vertices also proves that the sprite and its texture exist, which the call
    // below relies on.
    if (shape.vertices.empty()) return;
    if (!inWorld) shape.Place(Object().WorldMatrix());
    painter.Draw(shape.vertices, shape.triangles, sprite->texture.get(), *SharedMaterial(), OwnValuesOrNone());
}

} // namespace Engine
