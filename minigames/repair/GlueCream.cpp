#include "minigames/repair/GlueCream.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <array>

namespace Minigames::Screws {

using Base::Vector3;

namespace {

constexpr int RingCount = 220, Around = 12;

} // namespace

// --- the bead

void GlueCream::Describe(Base::Fields& f) {
    FIELDS(f, points, thickness, glueDownSpeed, wavesAmplitude, randomSeed, color, glueMovementCurve, pathType, width,
           depth, gravity, gravityAmplitude, wavesLength);
}

Vector3 GlueCream::GetInterpolated(float share) const {
    if (pathType == PathType::Uniform && lengths.size() > 1) {
        const auto next = std::ranges::upper_bound(lengths, Base::Clamp01(share));
        const auto after = std::clamp<std::ptrdiff_t>(next - lengths.begin(), 1, std::ssize(lengths) - 1);
        const float from = lengths[std::size_t(after - 1)], to = lengths[std::size_t(after)];
        const float within = to > from ? Base::Clamp01((share - from) / (to - from)) : 0;
        share = (float(after - 1) + within) / float(lengths.size() - 1);
    }
    return Base::PointOnLine(points, share * float(points.size() - 1));
}

void GlueCream::Measure() {
    constexpr int parts = 60;
    std::vector<float> measured{0};
    Vector3 last = Base::PointOnLine(points, 0);
    for (int i = 1; i <= parts; ++i) {
        const Vector3 next = Base::PointOnLine(points, float(i) / parts * float(points.size() - 1));
        measured.push_back(measured.back() + (next - last).Length());
        last = next;
    }
    const float whole = measured.back();
    if (whole <= 0) return;
    for (float& length : measured) length /= whole;
    lengths = std::move(measured);
}

void GlueCream::Created() {
    if (points.size() < 2) points = {Vector3::Zero, Vector3::Right * 0.1f};
    Measure();
    struct Wave {
        float frequency, amplitude, phase;
    };
    Base::Random random(static_cast<std::uint64_t>(randomSeed));
    std::array<Wave, 20> waves;
    for (Wave& wave : waves)
        wave = {random.Real(15, 100) / std::max(wavesLength, 0.01f), random.Real(0.1f, 1) * wavesAmplitude,
                random.Real(0, 2 * Base::Pi)};
    rings.resize(RingCount);
    for (int i = 0; i < RingCount; ++i) {
        Ring& ring = rings[std::size_t(i)];
        const float share = float(i) / (RingCount - 1), little = 0.5f / RingCount;
        ring.middle = GetInterpolated(share);
        ring.up = Vector3::Up;
        ring.side =
            Base::Cross(ring.up, GetInterpolated(share + little) - GetInterpolated(share - little)).Normalized();
        ring.wave = 0.9f;
        for (const Wave& wave : waves)
            ring.wave += 0.05f * wave.amplitude * std::sin(wave.frequency * share + wave.phase);
    }
    Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>();
    Rebuild();
}

void GlueCream::ChangeFilled(float value) {
    filled = Base::Clamp01(value);
    isSettled = false;
}

void GlueCream::FixedUpdate() {
    if (isSettled) return;
    // Closed at both ends, and full a little way in.
    const int front = Base::Round(filled * (RingCount - 1));
    isSettled = true;
    for (int i = 0; i < RingCount; ++i) {
        const float away = 1 - Base::Clamp01(0.2f * float(std::min(i, front - i)));
        const float target = i > front ? 0 : 1 - away * away * away * away;
        float& swell = rings[std::size_t(i)].swell;
        const float next = swell + (target - swell) * glueDownSpeed;
        isSettled = isSettled && std::abs(next - swell) < 0.0005f;
        swell = next;
        // Thick places run down, each in its own time.
        float& sag = rings[std::size_t(i)].sag;
        const float most = gravityAmplitude * Base::Clamp01((rings[std::size_t(i)].wave - 0.85f) * 6) * swell;
        sag += (most - sag) * gravity;
    }
    Rebuild();
}

void GlueCream::Rebuild() {
    tube.clear();
    Vector3 down = Object().WorldToLocalDirection(-Vector3::Up);
    down.y = 0; // it stays on the surface
    for (const Ring& ring : rings) {
        const float radius = thickness * ring.wave * ring.swell;
        tube.push_back({ring.middle + down * ring.sag, ring.side * (radius * width + ring.sag / 2),
                        ring.up * (radius * depth), color});
    }
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(tube, Around);
}

// --- the thread

void GlueTail::Describe(Base::Fields& f) {
    FIELDS(f, seconds, thickness, widthOverLife, widthCurve, fallCurve, fallingSpeed, color);
}

GlueTail* GlueTail::Start(const std::string& original, const GlueCream& cream, const Engine::SceneObject& tool) {
    const auto look = Engine::App().content.Load<GlueTail>(original);
    if (!look) return nullptr;
    GlueTail& tail = Engine::Copy(*look, &cream.Object());
    tail.Object().SetLocalPosition(cream.GetInterpolated(cream.Filled()));
    tail.followed = &tool;
    return &tail;
}

void GlueTail::Created() { Object().Get<Engine::MeshRenderer>()->mesh = std::make_shared<Engine::Mesh>(); }

void GlueTail::Update() {
    constexpr int pieces = 14;
    age += Engine::App().clock.Delta();
    if (age >= seconds) return Object().Destroy();
    if (followed) end = Object().WorldToLocal(followed->Position());
    const Vector3 down = Object().WorldToLocalDirection(-Vector3::Up);
    const float width = thickness * widthOverLife.At(age / seconds), fall = fallingSpeed * age * age / 2;
    std::vector<Engine::MeshBuilder::Joint> line;
    for (int i = 0; i <= pieces; ++i) {
        const float share = float(i) / pieces;
        line.push_back({end * share + down * (fall * fallCurve.At(share)), width * widthCurve.At(share), color});
    }
    Engine::MeshBuilder(*Object().Get<Engine::MeshRenderer>()->mesh).AddTube(line, 6);
}

} // namespace Minigames::Screws
