#include "minigames/painting/pendulum/PaintFlow.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector3;

namespace {

constexpr int LeastParticles = 6, BeforeEmissionPause = 3, TailLength = 12;

Vector3 Sideways(Vector3 way) { return Vector3(-way.z, 0, way.x).Normalized(); }

} // namespace

void PaintFlowEmitter::ResetEmitter() {
    particles.clear();
    isDrawing = false;
    emissionTime = 0;
}

void PaintFlowEmitter::UpdateSelf(bool isPainting, Vector3 outlet, float particlesGravity, float seconds) {
    const bool goesOn = isPainting || (isDrawing && emittedParticles < LeastParticles);
    if (!isDrawing) prevPosition = outlet;
    if (goesOn && !isDrawing) emissionPause = BeforeEmissionPause;
    if (!goesOn && isDrawing) MarkTail();
    isDrawing = goesOn;
    landedDrops.clear();

    for (std::size_t i = 0; i < particles.size(); ++i) {
        PaintFlowParticle& particle = particles[i];
        if (particle.hasTouched) continue;
        particle.position += particle.speed * seconds;
        if (particle.position.y <= particle.landingPoint.y) Land(particle, i);
    }
    // The last one that has landed waits for the next.
    while (particles.size() > 1 && particles[0].hasTouched && particles[1].hasTouched) particles.pop_front();
    if (!goesOn && particles.size() == 1 && particles[0].hasTouched) particles.clear();

    if (goesOn && --emissionPause <= 0) {
        if (emissionPause == 0) emittedParticles = 0; // until then it may be called off
        emissionTime += seconds;
        const Vector3 way = (outlet - prevPosition) / seconds;
        Emit(outlet, {way.x, -particlesGravity, way.z});
    }
    prevPosition = outlet;
}

void PaintFlowEmitter::Emit(Vector3 outlet, Vector3 speed) {
    const Brush& settings = brush.Settings();
    auto& random = Engine::App().random;
    const bool isBlot = settings.brushType == Brush::TypeOfBrush::Blots;
    if (isBlot && random.Share() >= settings.blotsFrequency) return;

    PaintFlowParticle particle{.position = outlet, .speed = speed, .movingRay = {outlet, speed.Normalized()}};
    particle.emissionTime = emissionTime;
    particle.index = emittedParticles;
    particle.isFirst = emittedParticles == 0;
    if (isBlot) particle.blotIndex = random.Whole(0, static_cast<int>(settings.blotBorders.size()) + 1);
    for (Canvas* canvas : canvases) {
        const auto hit = canvas->RaycastWorldRay(particle.movingRay, true);
        if (!hit) continue;
        particle.canvas = canvas;
        particle.landingPoint = *hit;
        break;
    }
    ++emittedParticles;

    particle.binormal = Sideways(speed);
    if (!particle.isFirst && !particles.empty()) {
        PaintFlowParticle& before = particles.back();
        const Vector3 way = particle.landingPoint - before.landingPoint;
        particle.u = before.u + brush.DeltaUVx(before.landingPoint, particle.landingPoint);
        particle.binormal = Sideways(way);
        // Where the line turns, its ends meet in the middle.
        before.binormal = before.isFirst ? particle.binormal : (before.binormal + particle.binormal).Normalized();
    }
    particles.push_back(particle);
}

void PaintFlowEmitter::MarkTail() {
    int fromEnd = 0;
    for (auto particle = particles.rbegin(); particle != particles.rend() && fromEnd < TailLength; ++particle) {
        if (particle->hasTouched) break;
        particle->tailIndex = ++fromEnd;
    }
}

void PaintFlowEmitter::Land(PaintFlowParticle& particle, std::size_t index) {
    particle.hasTouched = true;
    if (!particle.canvas) return;
    if (particle.blotIndex >= 0) {
        landedDrops.push_back(particle.landingPoint);
        return brush.DrawBlot(*particle.canvas, particle.landingPoint, particle.speed, particle.emissionTime,
                              particle.blotIndex);
    }
    // A piece of the line is painted when both its ends are there.
    if (!particle.isFirst && index > 0 && particles[index - 1].hasTouched) PaintLine(particles[index - 1], particle);
    if (index + 1 < particles.size() && !particles[index + 1].isFirst && particles[index + 1].hasTouched)
        PaintLine(particle, particles[index + 1]);
}

void PaintFlowEmitter::PaintLine(const PaintFlowParticle& from, const PaintFlowParticle& to) {
    const auto end = [&to](const PaintFlowParticle& particle, Vector3 point) {
        const int back = &particle == &to ? 0 : 1; // from the second end of the piece
        const float begun = std::clamp(float(to.index - back) / TailLength, 0.0f, 0.5f);
        if (to.tailIndex == 0) return DrawingBrush::End{point, particle.binormal, particle.u, begun, 2 * begun};
        const float left = float(to.tailIndex - 1 + back) / TailLength;
        return DrawingBrush::End{point, particle.binormal, particle.u, 1 - left, std::min(2 * begun, left)};
    };
    if (from.canvas == to.canvas)
        return brush.DrawSolid(*to.canvas, end(from, from.landingPoint), end(to, to.landingPoint), from.emissionTime);
    // From one canvas to another: the line goes on beyond the edge of both.
    constexpr float beyond = 3;
    if (from.canvas)
        if (const auto there = from.canvas->RaycastWorldRay(to.movingRay, false))
            brush.DrawSolid(*from.canvas, end(from, from.landingPoint),
                            end(to, Base::Mix(from.landingPoint, *there, 1 + beyond)), from.emissionTime);
    if (to.canvas)
        if (const auto here = to.canvas->RaycastWorldRay(from.movingRay, false))
            brush.DrawSolid(*to.canvas, end(from, Base::Mix(to.landingPoint, *here, 1 + beyond)),
                            end(to, to.landingPoint), from.emissionTime);
}

} // namespace QuonMinigames::Pendulum
