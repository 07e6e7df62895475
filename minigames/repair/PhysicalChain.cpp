/*
 * Simulates a rope that hangs between two objects, and draws it as a tube with waves of thickness
 * running along it. Update() pins the ends, advances the swinging points and scales the nodes;
 * LateUpdate() pins the ends again and smooths the same points with two splines, one to place the
 * controlling nodes and one for the mesh. Created() fixes the number of points and nodes, so
 * neither list may change its size afterwards.
 */
#include "minigames/repair/PhysicalChain.h"

#include "base/Numbers.h"
#include "engine/drawing/MeshBuilder.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

// --- PhysicalChainWaves

void PhysicalChainWaves::Settings::Describe(Base::Fields& f) {
    FIELDS(f, speed, period, amplitude, amplitudeRaisingSpeed, amplitudeDowngradeSpeed, affectFirstNode,
           affectLastNode);
}

// Returns false only from the second call in a row with the waves fully faded. The first such call
// still returns true, so that the caller can set the nodes back to their normal thickness.
bool PhysicalChainWaves::UpdateSelf(const Settings& settings, float deltaTime) {
    timer += settings.speed * deltaTime;
    const float change = TurnedOn ? settings.amplitudeRaisingSpeed : -settings.amplitudeDowngradeSpeed;
    amplitude = std::clamp(amplitude + change * deltaTime, 0.0f, settings.amplitude);
    const bool isOff = !TurnedOn && amplitude == 0;
    const bool wasOff = std::exchange(alreadyTurnedOff, isOff);
    return !(wasOff && isOff);
}

float PhysicalChainWaves::ThicknessAt(const Settings& settings, std::size_t index, std::size_t count) const {
    if ((index == 0 && !settings.affectFirstNode) || (index + 1 == count && !settings.affectLastNode)) return 1;
    // The sine plus 1 lies between 0 and 2, so the rope never gets thinner than normal: an
    // amplitude of 0.1 gives 1 to 1.2.
    return 1 + amplitude * (std::sin(settings.period * float(index) / float(count) + timer) + 1);
}

// --- PhysicalChain

void PhysicalChain::Describe(Base::Fields& f) {
    FIELDS(f, from, to, plug, controllingNodes, startFixedNodeOffset, endFixedNodeOffset, intermediateChainItemsCount,
           pieceCount, physicalIterations, physicsUpdatePeriod, physicalSettings, wavesSettings, startingImpulse,
           stopingImpulse, impulsePropagation, impulsePropagationOffset, wavesTurnedOn, floor, radius, color);
}

void PhysicalChain::Created() {
    if (!from && !controllingNodes.empty()) {
        from = controllingNodes.front();
        to = controllingNodes.back();
    }
    Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    const int count = std::max(intermediateChainItemsCount, 2) + 2; // two points at each end don't swing
    chain.assign(std::size_t(count), {});
    for (int i = 0; i < count; ++i)
        chain[std::size_t(i)].position = Base::Mix(from->Position(), End(), float(i) / float(count - 1));
    // The length is taken from the distance at creation: 8 points over a distance of 7 are 1
    // apart. Ends that move apart later stretch the rope.
    restLength = (from->Position() - End()).Length() / float(count - 1);
    chainPositions.resize(chain.size());
    bezier.emplace(count, std::max(pieceCount, 1) + 1);
    bezierOfNodes.emplace(count, static_cast<int>(controllingNodes.size()));
    FieldsChanged();
}

void PhysicalChain::SetWavesTurnedOn(bool value) {
    wavesTurnedOn = value;
    if (std::exchange(physicalChainWaves.TurnedOn, value) != value)
        MakeRunningImpule(value ? startingImpulse : stopingImpulse);
}

void PhysicalChain::MakeRunningImpule(Vector3 impulse) {
    const int count = static_cast<int>(chain.size());
    for (int i = 2; i < count - 2; ++i) {
        PhysicalChainItem& item = chain[std::size_t(i)];
        item.deferredImpulse = impulse;
        // The impulse starts near the last point and runs to the first. With 8 points, a
        // propagation of 2 and an offset of 3, point 5 gets it after 3 passes and point 2 after 9.
        // At least 1 is needed, since 0 means that nothing is waiting.
        item.deferredPhysicTacts = std::max(impulsePropagation * (count - i) - impulsePropagationOffset, 1);
    }
}

/// Moves both ends to the objects between which the rope hangs.
void PhysicalChain::AttachEnds() {
    const std::size_t last = chain.size() - 1;
    chain[0].position = from->Position();
    chain[1].position = chain[0].position + startFixedNodeOffset;
    chain[last].position = End();
    chain[last - 1].position = chain[last].position + endFixedNodeOffset;
}

// Targets for all swinging points are computed before any of them moves. In a single loop, a point
// would see one neighbour already moved and the other not.
void PhysicalChain::RunPass() {
    // Where a point would be at the right distance from its neighbour.
    const auto atRestLength = [this](const PhysicalChainItem& item, const PhysicalChainItem& neighbour) {
        return neighbour.position + (item.position - neighbour.position).Normalized() * restLength;
    };
    for (std::size_t i = 2; i + 2 < chain.size(); ++i) {
        PhysicalChainItem& item = chain[i];
        const Vector3 target = (atRestLength(item, chain[i - 1]) + atRestLength(item, chain[i + 1])) / 2;
        item.precalculatedPosition = Base::Mix(item.position, target, Base::Clamp01(physicalSettings.drag));
        if (item.deferredPhysicTacts > 0 && --item.deferredPhysicTacts == 0) item.speed += item.deferredImpulse;
    }
    for (std::size_t i = 2; i + 2 < chain.size(); ++i) {
        PhysicalChainItem& item = chain[i];
        // The pull goes into the speed, not straight into the position, which makes the rope
        // swing. Nothing here is scaled by time, so a different number of passes changes the
        // motion.
        item.speed += item.precalculatedPosition - item.position + physicalSettings.gravity;
        item.position += item.speed;
        if (floor) item.position.y = std::max(item.position.y, *floor + radius);
        item.speed *= physicalSettings.inertia;
    }
}

void PhysicalChain::Update() {
    const float seconds = Engine::App().clock.Delta();
    AttachEnds();
    physicsTimer.UpdateSelf(seconds, physicsUpdatePeriod, [this] {
        for (int i = 0; i < physicalIterations; ++i) RunPass();
    });
    if (!physicalChainWaves.UpdateSelf(wavesSettings, seconds)) return;
    const std::size_t count = controllingNodes.size();
    for (std::size_t i = 0; i < count; ++i)
        controllingNodes[i]->SetLocalScale(Vector3::One * physicalChainWaves.ThicknessAt(wavesSettings, i, count));
}

void PhysicalChain::PlaceNodes() {
    const std::vector<Vector3> positions = bezierOfNodes->GetSplinePoints(chainPositions);
    // Each node looks back along the rope, and stays upright.
    const auto rotationOf = [&positions](std::size_t segment) {
        const Vector3 direction = positions[segment] - positions[segment + 1];
        return Base::Quaternion::Euler(Vector3(std::atan2(-direction.y, std::hypot(direction.x, direction.z)),
                                               std::atan2(direction.x, direction.z), 0) *
                                       Base::RadiansToDegrees);
    };
    for (std::size_t i = 0; i < positions.size(); ++i) {
        controllingNodes[i]->SetPosition(positions[i]);
        // Inner nodes take the rotation halfway between their two segments. The first and the last
        // node keep the rotation they have.
        if (i > 0 && i + 1 < positions.size())
            controllingNodes[i]->SetRotation(Base::Slerp(rotationOf(i - 1), rotationOf(i), 0.5f));
    }
}

void PhysicalChain::LateUpdate() {
    // The objects at the ends may have moved since Update(), and the drawn rope must still meet
    // them.
    AttachEnds();
    std::ranges::transform(chain, chainPositions.begin(), &PhysicalChainItem::position);
    PlaceNodes();
    if (radius <= 0) return;
    const std::vector<Vector3> splinePositions = bezier->GetSplinePoints(chainPositions);
    std::vector<Engine::MeshBuilder::Joint> line;
    for (std::size_t i = 0; i < splinePositions.size(); ++i)
        line.push_back({Object().WorldToLocal(splinePositions[i]),
                        radius * physicalChainWaves.ThicknessAt(wavesSettings, i, splinePositions.size()), color});
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(line, 8);
}

} // namespace Minigames::Screws
