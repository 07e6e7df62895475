#include "minigames/repair/PhysicalChain.h"

#include "base/Numbers.h"
#include "engine/drawing/MeshBuilder.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

// --- waves

void PhysicalChainWaves::Settings::Describe(Base::Fields& f) {
    FIELDS(f, speed, period, amplitude, amplitudeRaisingSpeed, amplitudeDowngradeSpeed, affectFirstNode,
           affectLastNode);
}

void PhysicalChainWaves::UpdateSelf(const Settings& settings, float deltaTime, std::vector<float>& thickness) {
    timer += settings.speed * deltaTime;
    const float change = TurnedOn ? settings.amplitudeRaisingSpeed : -settings.amplitudeDowngradeSpeed;
    amplitude = std::clamp(amplitude + change * deltaTime, 0.0f, settings.amplitude);
    const bool isOff = !TurnedOn && amplitude == 0;
    if (std::exchange(alreadyTurnedOff, isOff) && isOff) return;
    const std::size_t count = thickness.size();
    for (std::size_t i = 0; i < count; ++i) {
        const bool isStill = (i == 0 && !settings.affectFirstNode) || (i + 1 == count && !settings.affectLastNode);
        const float phase = settings.period * float(i) / float(count) + timer;
        thickness[i] = isStill ? 1 : 1 + amplitude * (std::sin(phase) + 1);
    }
}

// --- the chain

void PhysicalChain::Describe(Base::Fields& f) {
    FIELDS(f, from, to, plug, startFixedNodeOffset, endFixedNodeOffset, intermediateChainItemsCount, controllingNodes,
           physicalIterations, physicsUpdatePeriod, physicalSettings, wavesSettings, startingImpulse, stopingImpulse,
           impulsePropagation, impulsePropagationOffset, radius, color);
}

void PhysicalChain::Enabled() {
    Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    const int count = std::max(intermediateChainItemsCount, 2) + 2; // two at each end are held
    chain.assign(std::size_t(count), {});
    for (int i = 0; i < count; ++i)
        chain[std::size_t(i)].position = Base::Mix(from->Position(), End(), float(i) / float(count - 1));
    restLength = (from->Position() - End()).Length() / float(count - 1);
    chainPositions.resize(chain.size());
    thickness.assign(std::size_t(std::max(controllingNodes, 2)), 1);
    bezier.emplace(count, static_cast<int>(thickness.size()));
}

void PhysicalChain::SetWavesTurnedOn(bool value) {
    if (std::exchange(physicalChainWaves.TurnedOn, value) != value)
        MakeRunningImpule(value ? startingImpulse : stopingImpulse);
}

void PhysicalChain::MakeRunningImpule(Vector3 impulse) {
    const int count = static_cast<int>(chain.size());
    for (int i = 2; i < count - 2; ++i) {
        PhysicalChainItem& item = chain[std::size_t(i)];
        item.deferredImpulse = impulse;
        item.deferredPhysicTacts = std::max(impulsePropagation * (count - i) - impulsePropagationOffset, 1);
    }
}

/// Both ends are where the things are.
void PhysicalChain::Hold() {
    const std::size_t last = chain.size() - 1;
    chain[0].position = from->Position();
    chain[1].position = chain[0].position + startFixedNodeOffset;
    chain[last].position = End();
    chain[last - 1].position = chain[last].position + endFixedNodeOffset;
}

void PhysicalChain::Pass() {
    // Where a point would be at the right distance from its neighbour.
    const auto beside = [this](const PhysicalChainItem& item, const PhysicalChainItem& neighbour) {
        return neighbour.position + (item.position - neighbour.position).Normalized() * restLength;
    };
    for (std::size_t i = 2; i + 2 < chain.size(); ++i) {
        PhysicalChainItem& item = chain[i];
        const Vector3 target = (beside(item, chain[i - 1]) + beside(item, chain[i + 1])) / 2;
        item.precalculatedPosition = Base::Mix(item.position, target, Base::Clamp01(physicalSettings.drag));
        if (item.deferredPhysicTacts > 0 && --item.deferredPhysicTacts == 0) item.speed += item.deferredImpulse;
    }
    for (std::size_t i = 2; i + 2 < chain.size(); ++i) {
        PhysicalChainItem& item = chain[i];
        item.speed += item.precalculatedPosition - item.position + physicalSettings.gravity;
        item.position += item.speed;
        item.position.y = std::max(item.position.y, radius); // it lies on the bench
        item.speed *= physicalSettings.inertia;
    }
}

void PhysicalChain::Update() {
    const float seconds = Engine::App().clock.Delta();
    Hold();
    physicsTimer.UpdateSelf(seconds, physicsUpdatePeriod, [this](float, bool) {
        for (int i = 0; i < physicalIterations; ++i) Pass();
    });
    physicalChainWaves.UpdateSelf(wavesSettings, seconds, thickness);
}

void PhysicalChain::LateUpdate() {
    Hold();
    std::ranges::transform(chain, chainPositions.begin(), &PhysicalChainItem::position);
    const std::vector<Vector3> splinePositions = bezier->GetSplinePoints(chainPositions);
    std::vector<Engine::MeshBuilder::Joint> line;
    for (std::size_t i = 0; i < splinePositions.size(); ++i)
        line.push_back({Object().WorldToLocal(splinePositions[i]), radius * thickness[i], color});
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(line, 8);
}

} // namespace Minigames::Screws
