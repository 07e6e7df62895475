/*
 * Lays a bead of glue along a seam, draws the thread between bead and tool, and brings the tool to
 * its place. GlueCream computes fixed cross-sections once in Created(); ChangeFilled() then moves
 * the front, FixedUpdate() lets the glue sag until it settles, and Update() rebuilds the mesh
 * after such steps. GlueTail and GluePlacement read the seam or form from a GlueCream. The
 * TakeInstrument() methods prepare the instrument and return its flight.
 */
#include "minigames/repair/GlueCream.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "minigames/repair/Along.h"
#include "minigames/repair/MinigameGameplay.h"
#include "online/network/Randomizer.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace Minigames::Screws {

using Base::Vector3;

namespace {

constexpr int RingCount = 220, CornersPerRing = 12;

/// Returns how thick a ring is, from 0 to 1, when the bead is laid up to the ring `front`. The bead is closed at both
/// ends.
float FullnessAt(int ring, int front) {
    // Counts rings to the nearer end: 0 gives a fullness of 0, 1 gives 1 - 0.8^4 = 0.59, and from
    // 5 on it is 1.
    const float taper = 1 - Base::Clamp01(0.2f * float(std::min(ring, front - ring)));
    return ring > front ? 0 : 1 - taper * taper * taper * taper;
}

} // namespace

// --- GlueCream

void GlueCream::Describe(Base::Fields& f) {
    f("trajectoryBezier", trajectoryBezier, {.child = "."});
    FIELDS(f, thickness, surfaceNormal, glueDownSpeed, wavesAmplitude, randomSeed, color, glueMovementCurve, width,
           depth, gravityAmplitude, wavesLength);
    f("gravity", Gravity);
}

void GlueCream::Created() {
    struct Wave {
        float frequency, amplitude, phase;
    };
    trajectoryBezier->ValidatePoints();              // the trajectory may not have been created yet
    ZephOnline::Randomizer random(randomSeed, true); // the bead looks the same on every device
    std::array<Wave, 20> waves;
    for (Wave& wave : waves) {
        // The order and number of these draws decide the look for a given seed, so changing either
        // changes existing beads.
        wave.frequency = random.GetFloat(15, 100) * wavesLength;
        wave.amplitude = random.GetFloat(0.1f, 1) * wavesAmplitude;
        wave.phase = random.GetFloat(0, 6.282f);
    }
    rings.assign(RingCount, {});
    for (int i = 0; i < RingCount; ++i) {
        Ring& ring = rings[std::size_t(i)];
        const float fraction = float(i) / (RingCount - 1), halfStep = 0.5f / RingCount;
        ring.middle = GetInterpolated(fraction);
        // Direction of the seam, from two points around this one. At the first and last ring these
        // lie slightly outside of 0 to 1.
        const Vector3 along = GetInterpolated(fraction + halfStep) - GetInterpolated(fraction - halfStep);
        ring.side = Base::Cross(surfaceNormal, along).Normalized();
        // Perpendicular to the seam even where `surfaceNormal` is not.
        ring.up = Base::Cross(along, ring.side).Normalized();
        ring.wave = 0.9f;
        for (const Wave& wave : waves)
            ring.wave += 0.1f * wave.amplitude * std::sin(wave.frequency * fraction + wave.phase);
    }
    Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    Rebuild();
}

void GlueCream::FieldsChanged() {
    if (rings.empty()) return; // not created yet
    // Makes new rings, so the glue starts to sag again from 0, while `filled` stays.
    Created();
    isSettled = false;
}

void GlueCream::ChangeFilled(float value) {
    filled = Base::Clamp01(value);
    isSettled = false;
}

// One ring is about 0.0046 of the seam, so smaller changes may not move the front. A fraction of
// 0.35 gives 76.65, so ring 77.
int GlueCream::FrontRing() const { return Base::Round(filled * (RingCount - 1)); }

void GlueCream::FixedUpdate() {
    if (isSettled) return;
    constexpr float settledChange = 0.0005f; // fraction per step; slower changes are not visible
    const int front = FrontRing();
    // Stays true only if no ring changes noticeably in this step; later steps then return at once
    // until ChangeFilled() or FieldsChanged() wakes them.
    isSettled = true;
    for (int i = 0; i < RingCount; ++i) {
        const float target = FullnessAt(i, front);
        // Only limits the sag; the drawn thickness comes from FullnessAt() and follows the front
        // without delay.
        float& swell = rings[std::size_t(i)].swell;
        const float next = std::min(target, swell + (target - swell) * glueDownSpeed); // shrinks at once
        isSettled = isSettled && std::abs(next - swell) < settledChange;
        swell = next;
        // Thick places run down, each in its own time.
        float& sag = rings[std::size_t(i)].sag;
        // Places with a wave up to 0.85 don't run. A wave of 0.95 gives 0.6 of the amplitude, and
        // from about 1.02 on it is the whole.
        const float maxSag = gravityAmplitude * Base::Clamp01((rings[std::size_t(i)].wave - 0.85f) * 6) * swell;
        const float sagChange = (maxSag - sag) * 0.02f;
        sag += sagChange;
        // With `<`, an amplitude of 0 would never settle, as both sides are 0.
        isSettled = isSettled && std::abs(sagChange) <= std::abs(gravityAmplitude) * settledChange;
    }
    hasChanged = true;
}

void GlueCream::Update() {
    // Several fixed steps can fall into one frame, but the mesh is built only once for them.
    if (std::exchange(hasChanged, false)) Rebuild();
}

void GlueCream::Rebuild() {
    tube.clear();
    Vector3 down = Gravity.value_or(Object().WorldToLocalDirection(-Vector3::Up));
    const Vector3 up = surfaceNormal.Normalized();
    // On a level surface nothing remains of the direction, so the glue doesn't run; the steeper
    // the surface, the further it does.
    if (!Gravity) down -= up * Base::Dot(down, up); // stays on the surface
    for (int i = 0; i < RingCount; ++i) {
        const Ring& ring = rings[std::size_t(i)];
        tube.push_back(ShapeOf(i, FrontRing()));
        tube.back().middle += down * ring.sag;
        // Running glue also spreads, by half of its sag to each side.
        tube.back().side += ring.side * (ring.sag / 2);
    }
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(tube, CornersPerRing);
}

Engine::MeshBuilder::Ring GlueCream::ShapeOf(int index, int front) const {
    const Ring& ring = rings[std::size_t(index)];
    // Leaves out the sag, which Rebuild() adds, so BuildFinished() gives the bead as it is before
    // it runs.
    const float radius = 0.75f * thickness * ring.wave * FullnessAt(index, front);
    return {ring.middle, ring.side * (radius * width), ring.up * (radius * depth), color};
}

void GlueCream::BuildFinished(Engine::Mesh& mesh) const {
    std::vector<Engine::MeshBuilder::Ring> shape;
    // Takes the last ring as the front, whatever `filled` is. The rings exist only after
    // Created(); before that the shape is empty.
    for (int i = 0; i < static_cast<int>(rings.size()); ++i) shape.push_back(ShapeOf(i, RingCount - 1));
    Engine::MeshBuilder(mesh).AddTube(shape, CornersPerRing);
}

// --- GlueTail

void GlueTail::Describe(Base::Fields& f) {
    FIELDS(f, seconds, thickness, widthMin, widthMax, widthCurve, fallCurve, fallingSpeed, fallingAcceleration, color,
           spawnPointOffset);
}

GlueTail* GlueTail::Start(const std::string& original, const GlueCream& cream, const Engine::SceneObject& tool) {
    auto* tail = CopyOfTemplate<GlueTail>(original, cream.Object());
    if (!tail) return nullptr;
    // The copy is a child of the bead, so a point of the seam is its local position. The sum stops
    // at the end of the seam: 0.98 + 0.05 gives 1.
    tail->Object().SetLocalPosition(cream.GetInterpolated(std::min(cream.Filled() + tail->spawnPointOffset, 1.0f)));
    tail->tool = &tool;
    return tail;
}

void GlueTail::Created() { Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>(); }

void GlueTail::Update() {
    constexpr int pieces = 14;
    // Returns before the age grows, so a frozen thread keeps its last mesh and never reaches its
    // end.
    if (!isFollowing) return;
    age += Engine::App().clock.Delta();
    // Also keeps a life of 0 seconds from reaching the division below.
    if (age >= seconds) return Object().Destroy();
    // Kept in a field, so that the end has a place after Drop().
    if (tool) toolPosition = Object().WorldToLocal(tool->Position());
    const Vector3 down = Object().WorldToLocalDirection(-Vector3::Up);
    const float progress = age / seconds, minThickness = thickness * widthMin.At(progress),
                maxThickness = thickness * widthMax.At(progress);
    // `fallingSpeed` acts as an acceleration here: with 1.25 and no `fallingAcceleration`, the
    // thread has fallen 0.625 * 0.16 = 0.1 after 0.4 seconds.
    const float fall = (fallingSpeed / 2 + fallingAcceleration * age / 6) * age * age;
    std::vector<Engine::MeshBuilder::Joint> line;
    for (int i = 0; i <= pieces; ++i) {
        const float fraction = float(i) / pieces;
        // Fraction 0 is the seam and 1 the tool. The fall curve must be 0 at both, as by default,
        // or the ends come off.
        line.push_back({toolPosition * fraction + down * (fall * fallCurve.At(fraction)),
                        Base::Mix(minThickness, maxThickness, widthCurve.At(fraction)), color});
    }
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(line, 6);
}

void GluePlacement::Started() {
    auto& mesh = Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    // Without a bead the mesh stays empty.
    if (glueCream) glueCream->BuildFinished(*mesh);
}

// --- AdditionalObject

Engine::Routine AdditionalObject::Fly(const Engine::SceneObject& target, float seconds, Base::Curve curve) {
    const Vector3 start = Object().Euler();
    Vector3 angles = start;
    // `angles` can be captured by reference because this routine waits for the animation and so
    // outlives it. If the target disappears, the turning stops but the time still runs out.
    co_await AnimateAlong(seconds, curve, [this, start, &angles, goal = Engine::Ref(&target)](float progress) {
        if (!goal) return;
        // Computed anew in each call, so a turning target is followed. From 350 to 10 degrees the
        // difference of -340 becomes 20, and the goal 370.
        const Vector3 wanted = start + ShortestRotation(goal->Euler() - start);
        // The progress sets how strongly the angles are pulled, not how far they are, so the end
        // of the time doesn't force the exact goal.
        angles += (wanted - angles) * Base::SmoothingFactor(Base::Clamp01(progress), Engine::App().clock.Delta());
        Object().SetEuler(angles);
    });
}

Engine::Routine AdditionalObject::TakeInstrument(MinigameGameplay& game) {
    // The glue variant sets a lift on the instrument, which would otherwise remain for this
    // flight.
    game.CurrentInstrument->SetLift({}, {});
    return game.CurrentInstrument->Fly(Object(), {}, {}, game.GetTask().flyTime, game.GetTask().flyCurve);
}

GlueCream& GlueAdditionalObject::MakeCream(int index) {
    const auto& names = glueCreamsTemplates;
    GlueCream* cream =
        names.empty() ? nullptr : CopyOfTemplate<GlueCream>(names[std::size_t(index) % names.size()], Object());
    if (!cream) throw std::invalid_argument("There is no glue in " + Object().Name());
    return *cream;
}

Engine::Routine GlueAdditionalObject::TakeInstrument(MinigameGameplay& game) {
    const GlueSettings& glue = game.GetTask().glueSettings;
    // This part runs at the call, not when the routine is awaited. The counter belongs to the
    // game, so the next glue object goes on with the next template.
    const GlueCream& cream = MakeCream(game.glueCreamIndex++);
    game.CurrentInstrument->SetLift(glue.glueInstrumentMovementShift, glue.glueInstrumentOutRotationShift,
                                    glue.glueInstrumentInRotationShift);
    return game.CurrentInstrument->Fly(cream.Object(), cream.GetInterpolated(cream.Filled()), {},
                                       game.GetTask().flyTime, game.GetTask().flyCurve);
}

} // namespace Minigames::Screws
