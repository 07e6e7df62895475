/*
 * Turns the path of an outlet into falling particles and paints them where they land. Each
 * particle gets its landing point from a ray when it leaves, then falls in a straight line at
 * constant speed. UpdateSelf first moves and lands the older particles, then emits a new one, and
 * marks the tail once pouring has ended. Neighbours in the queue form a line, drawn piece by piece
 * from the previous particle to the one that lands, while blots are drawn singly.
 */
#include "minigames/painting/pendulum/PaintFlow.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace QuonMinigames::Pendulum {

using Base::Vector3;

namespace {

constexpr int MinParticles = 6;        // of each flow, even if the bucket stops pouring earlier
constexpr int BeforeEmissionPause = 3; // steps
constexpr int TailLength = 12;         // particles at the end of a flow, over which its line gets thinner

} // namespace

void PaintFlowEmitter::ResetEmitter() {
    particles.clear();
    // With this cleared, the next step takes the outlet itself as the previous position, so a
    // bucket that was moved meanwhile gives the paint no sudden speed.
    isDrawing = false;
    particlesCounter = 0;
    emissionTime = 0;
}

void PaintFlowEmitter::UpdateSelf(bool isPainting, Vector3 outlet, float particlesGravity, float seconds) {
    // A solid flow that is cut off after 2 particles still gets 4 more.
    const bool isPouring = isPainting || (isDrawing && lastFlowEmittedParticles < MinParticles);
    // After the increment below this is -2, so the third pouring step in a row reaches 1 and emits
    // the first particle.
    if (!isPouring) emissionEnabled = -BeforeEmissionPause;
    if (!isPouring || !isDrawing) prevPosition = outlet;
    ++emissionEnabled;

    landedDrops.clear();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        PaintFlowParticle& particle = particles[i];
        if (particle.hasLanded) continue;
        particle.position += particle.speed * seconds;
        if (particle.position.y <= particle.landingPoint.y) Land(i);
    }
    // The last particle that has landed is kept: the line goes on from there.
    while (particles.size() > 1 && particles[0].hasLanded && particles[1].hasLanded) particles.pop_front();
    if (!isPouring && particles.size() == 1 && particles[0].hasLanded) particles.clear();

    // The next particle then has index 0 and begins a new line, instead of being joined to the old
    // one.
    if (emissionEnabled < 1) particlesCounter = 0;
    if (emissionEnabled == 1) lastFlowEmittedParticles = 0; // now the flow really begins
    if (emissionEnabled >= 1) {
        emissionTime += seconds;
        // Paint keeps the sideways speed of the outlet: 0.1 in a step of 0.02 seconds gives 5 per
        // second. The step must therefore be longer than zero.
        const Vector3 velocity = (outlet - prevPosition) / seconds;
        Emit(outlet, {velocity.x, -particlesGravity, velocity.z});
    }
    if (!isPouring) MarkTail();
    isDrawing = isPouring;
    prevPosition = outlet;
}

void PaintFlowEmitter::Emit(Vector3 outlet, Vector3 speed) {
    const Brush& settings = brush.Settings();
    auto& random = Engine::App().random;
    const bool isBlot = settings.brushType == Brush::TypeOfBrush::Blots;
    if (isBlot && random.Fraction() >= settings.blotsFrequency) return;

    PaintFlowParticle particle{.position = outlet, .speed = speed, .movingRay = {outlet, speed.Normalized()}};
    particle.emissionTime = emissionTime;
    particle.index = particlesCounter++;
    particle.startFlowIndex = lastFlowEmittedParticles++;
    if (isBlot) particle.blotIndex = random.Integer(0, static_cast<int>(settings.blotBorders.size()) + 1);
    // The first canvas in the list that is hit gets the particle. The loop still goes on, as the
    // floor may come later and its point is needed as well.
    for (Canvas* canvas : canvases) {
        if (canvas->isFloor)
            particle.floorPoint = canvas->RaycastWorldRay(particle.movingRay, false).value_or(Vector3::Zero);
        const auto hit = particle.canvas ? std::nullopt : canvas->RaycastWorldRay(particle.movingRay, true);
        if (!hit) continue;
        particle.canvas = canvas;
        particle.landingPoint = *hit;
    }
    if (particle.index > 0 && !particles.empty()) {
        const PaintFlowParticle& previous = particles.back();
        particle.u = previous.u + brush.DeltaUVx(previous.landingPoint, particle.landingPoint);
    }
    particles.push_back(particle);
    // The direction across the line at the previous particle depends on the one after it, so it
    // can't be found before now.
    if (particle.index > 0 && particles.size() > 1) CalculateCrossingBinormal(particles.size() - 2);
    if (outlet.y <= particle.landingPoint.y) Land(particles.size() - 1);
}

void PaintFlowEmitter::CalculateCrossingBinormal(std::size_t index) {
    PaintFlowParticle& particle = particles[index];
    Vector3 direction = particle.speed;
    if (particle.index > 0 && index > 0) {
        const PaintFlowParticle& previous = particles[index - 1];
        direction = particle.floorPoint - (previous.hasLanded ? previous.landingPoint : previous.floorPoint);
    }
    const bool isLast = index + 1 == particles.size();
    // The directions before and after the particle are added and turned by a right angle: (1, 0,
    // 0) and (0, 0, 1) give (-1, 0, 1), normalized. At the end of a line the direction before it
    // counts twice.
    const Vector3 sum = direction + (isLast ? direction : particles[index + 1].floorPoint - particle.floorPoint);
    particle.binormal = Vector3(-sum.z, 0, sum.x).Normalized();
}

void PaintFlowEmitter::MarkTail() {
    // This is called in every step without pouring; a marked last particle shows that the work is
    // done.
    if (particles.empty() || particles.back().tailIndex > 0) return;
    CalculateCrossingBinormal(particles.size() - 1);
    int fromEnd = 0;
    for (auto particle = particles.rbegin(); particle != particles.rend() && fromEnd < TailLength; ++particle) {
        // Pieces up to a landed particle are already painted, so a mark there would come too late.
        // The last particle is marked even so, for the check above.
        if (particle->hasLanded && fromEnd > 0) break;
        particle->tailIndex = ++fromEnd;
        if (particle->index == 0) break;
    }
}

void PaintFlowEmitter::Land(std::size_t index) {
    PaintFlowParticle& particle = particles[index];
    particle.hasLanded = true;
    if (particle.blotIndex >= 0) {
        if (!particle.canvas) return;
        landedDrops.push_back(particle);
        return brush.DrawBlot(*particle.canvas, particle.landingPoint, particle.speed, particle.emissionTime,
                              particle.blotIndex);
    }
    // A line needs two points, so its first particle draws nothing; the second one draws back to
    // it. This also guarantees PaintLine a predecessor in the queue.
    if (particle.index == 0 || index == 0) return;
    const PaintFlowParticle& previous = particles[index - 1];
    const DrawingBrush::End from{previous.landingPoint, previous.binormal},
        to{particle.landingPoint, particle.binormal};
    if (previous.canvas == particle.canvas) {
        if (previous.hasLanded && particle.canvas) PaintLine(index, *particle.canvas, from, to);
        return;
    }
    // From one canvas to another: each gets a piece of the line that goes on beyond its edge.
    if (previous.hasLanded && previous.canvas)
        if (const auto hit = previous.canvas->RaycastWorldRay(particle.movingRay, false))
            PaintLine(index, *previous.canvas, from, {*hit, particle.binormal}, Beyond::End);
    // Here the previous particle needn't have landed, since its ray alone gives the point on this
    // canvas.
    if (particle.canvas)
        if (const auto hit = particle.canvas->RaycastWorldRay(previous.movingRay, false))
            PaintLine(index, *particle.canvas, {*hit, previous.binormal}, to, Beyond::Start);
}

void PaintFlowEmitter::PaintLine(std::size_t index, Canvas& canvas, DrawingBrush::End from, DrawingBrush::End to,
                                 Beyond beyond) {
    const PaintFlowParticle& particle = particles[index];
    // Counted back from the end, because at a change of canvas the start isn't the landing point
    // of the previous particle.
    from.u = particle.u - brush.DeltaUVx(from.point, to.point);
    to.u = particle.u;
    const auto mask = [&particle](DrawingBrush::End& end, int particlesBack) {
        // The fourth particle of a flow has 3 / 12 = 0.25, which gives mask 0.25 and width 0.5;
        // from the seventh on they are 0.5 and 1. In a long flow, tailIndex 4 gives mask 0.75 and
        // width 0.25, and the last particle has width 0. Going one particle back for the start
        // makes neighbouring pieces meet with equal values.
        const float startFraction = std::clamp(float(particle.startFlowIndex - particlesBack) / TailLength, 0.0f, 0.5f);
        const float endFraction =
            particle.tailIndex > 0 ? float(particle.tailIndex - 1 + particlesBack) / TailLength : 1;
        end.mask = particle.tailIndex > 0 ? 1 - endFraction : startFraction;
        end.width = std::min(2 * startFraction, endFraction);
    };
    mask(from, 1);
    mask(to, 0);
    constexpr float extension = 3; // times the length of the piece
    // A piece from x = 2 to x = 3 that leaves at its end is drawn to x = 6.
    const Vector3 extra = (to.point - from.point) * extension;
    if (beyond == Beyond::Start) from.point -= extra;
    if (beyond == Beyond::End) to.point += extra;
    brush.DrawSolid(canvas, from, to, particles[index - 1].emissionTime);
}

} // namespace QuonMinigames::Pendulum
