#include "minigames/painting/pendulum/PaintFlow.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector3;

namespace {

constexpr int LeastParticles = 6, BeforeEmissionPause = 3, TailLength = 12;

} // namespace

void PaintFlowEmitter::ResetEmitter() {
    particles.clear();
    isDrawing = false;
    particlesCounter = 0;
    emissionTime = 0;
}

void PaintFlowEmitter::UpdateSelf(bool isPainting, Vector3 outlet, float particlesGravity, float seconds) {
    const bool goesOn = isPainting || (isDrawing && lastFlowEmittedParticles < LeastParticles);
    if (!goesOn) emissionEnabled = -BeforeEmissionPause;
    if (!goesOn || !isDrawing) prevPosition = outlet;
    ++emissionEnabled;

    landedDrops.clear();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        PaintFlowParticle& particle = particles[i];
        if (particle.hasTouched) continue;
        particle.position += particle.speed * seconds;
        if (particle.position.y <= particle.landingPoint.y) Land(i);
    }
    // The last particle that has landed is kept: the line goes on from there.
    while (particles.size() > 1 && particles[0].hasTouched && particles[1].hasTouched) particles.pop_front();
    if (!goesOn && particles.size() == 1 && particles[0].hasTouched) particles.clear();

    if (emissionEnabled < 1) particlesCounter = 0;
    if (emissionEnabled == 1) lastFlowEmittedParticles = 0; // now the flow really begins
    if (emissionEnabled >= 1) {
        emissionTime += seconds;
        const Vector3 way = (outlet - prevPosition) / seconds;
        Emit(outlet, {way.x, -particlesGravity, way.z});
    }
    if (!goesOn) MarkTail();
    isDrawing = goesOn;
    prevPosition = outlet;
}

void PaintFlowEmitter::Emit(Vector3 outlet, Vector3 speed) {
    const Brush& settings = brush.Settings();
    auto& random = Engine::App().random;
    const bool isBlot = settings.brushType == Brush::TypeOfBrush::Blots;
    if (isBlot && random.Share() >= settings.blotsFrequency) return;

    PaintFlowParticle particle{.position = outlet, .speed = speed, .movingRay = {outlet, speed.Normalized()}};
    particle.emissionTime = emissionTime;
    particle.index = particlesCounter++;
    particle.startFlowIndex = lastFlowEmittedParticles++;
    if (isBlot) particle.blotIndex = random.Whole(0, static_cast<int>(settings.blotBorders.size()) + 1);
    for (Canvas* canvas : canvases) {
        if (canvas->isFloor)
            particle.floorPoint = canvas->RaycastWorldRay(particle.movingRay, false).value_or(Vector3::Zero);
        const auto hit = particle.canvas ? std::nullopt : canvas->RaycastWorldRay(particle.movingRay, true);
        if (!hit) continue;
        particle.canvas = canvas;
        particle.landingPoint = *hit;
    }
    if (particle.index > 0 && !particles.empty()) {
        const PaintFlowParticle& before = particles.back();
        particle.u = before.u + brush.DeltaUVx(before.landingPoint, particle.landingPoint);
    }
    particles.push_back(particle);
    if (particle.index > 0 && particles.size() > 1) CalculateCrossingBinormal(particles.size() - 2);
    if (outlet.y <= particle.landingPoint.y) Land(particles.size() - 1);
}

void PaintFlowEmitter::CalculateCrossingBinormal(std::size_t index) {
    PaintFlowParticle& particle = particles[index];
    Vector3 way = particle.speed;
    if (particle.index > 0 && index > 0) {
        const PaintFlowParticle& before = particles[index - 1];
        way = particle.floorPoint - (before.hasTouched ? before.landingPoint : before.floorPoint);
    }
    const bool isLast = index + 1 == particles.size();
    const Vector3 both = way + (isLast ? way : particles[index + 1].floorPoint - particle.floorPoint);
    particle.binormal = Vector3(-both.z, 0, both.x).Normalized();
}

void PaintFlowEmitter::MarkTail() {
    if (particles.empty() || particles.back().tailIndex > 0) return;
    CalculateCrossingBinormal(particles.size() - 1);
    int fromEnd = 0;
    for (auto particle = particles.rbegin(); particle != particles.rend() && fromEnd < TailLength; ++particle) {
        if (particle->hasTouched && fromEnd > 0) break;
        particle->tailIndex = ++fromEnd;
        if (particle->index == 0) break;
    }
}

void PaintFlowEmitter::Land(std::size_t index) {
    PaintFlowParticle& particle = particles[index];
    particle.hasTouched = true;
    if (particle.blotIndex >= 0) {
        if (!particle.canvas) return;
        landedDrops.push_back(particle);
        return brush.DrawBlot(*particle.canvas, particle.landingPoint, particle.speed, particle.emissionTime,
                              particle.blotIndex);
    }
    if (particle.index == 0 || index == 0) return;
    const PaintFlowParticle& before = particles[index - 1];
    const DrawingBrush::End from{before.landingPoint, before.binormal}, to{particle.landingPoint, particle.binormal};
    if (before.canvas == particle.canvas) {
        if (before.hasTouched && particle.canvas) PaintLine(index, *particle.canvas, from, to);
        return;
    }
    // From one canvas to another: each gets a piece of the line that goes on beyond its edge.
    if (before.hasTouched && before.canvas)
        if (const auto there = before.canvas->RaycastWorldRay(particle.movingRay, false))
            PaintLine(index, *before.canvas, from, {*there, particle.binormal}, Beyond::End);
    if (particle.canvas)
        if (const auto here = particle.canvas->RaycastWorldRay(before.movingRay, false))
            PaintLine(index, *particle.canvas, {*here, before.binormal}, to, Beyond::Start);
}

void PaintFlowEmitter::PaintLine(std::size_t index, Canvas& canvas, DrawingBrush::End from, DrawingBrush::End to,
                                 Beyond beyond) {
    const PaintFlowParticle& particle = particles[index];
    from.u = particle.u - brush.DeltaUVx(from.point, to.point);
    to.u = particle.u;
    const auto mask = [&particle](DrawingBrush::End& end, int back) {
        const float begun = std::clamp(float(particle.startFlowIndex - back) / TailLength, 0.0f, 0.5f);
        const float left = particle.tailIndex > 0 ? float(particle.tailIndex - 1 + back) / TailLength : 1;
        end.mask = particle.tailIndex > 0 ? 1 - left : begun;
        end.width = std::min(2 * begun, left);
    };
    mask(from, 1);
    mask(to, 0);
    constexpr float further = 3; // times the length of the piece
    const Vector3 more = (to.point - from.point) * further;
    if (beyond == Beyond::Start) from.point -= more;
    if (beyond == Beyond::End) to.point += more;
    brush.DrawSolid(canvas, from, to, particles[index - 1].emissionTime);
}

} // namespace QuonMinigames::Pendulum
