#include "minigames/repair/GlueCream.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <array>

namespace Minigames::Screws {

using Base::Vector3;

namespace {

constexpr int RingCount = 220, Around = 12;

/// A smooth line through all points, at a share of the way from the first to the last.
Vector3 PointOnLine(const std::vector<Vector3>& points, float share) {
    const float way = Base::Clamp01(share) * float(points.size() - 1);
    const auto i = std::min(static_cast<std::size_t>(way), points.size() - 2);
    const float t = way - float(i);
    const Vector3 b = points[i], c = points[i + 1];
    const Vector3 a = i > 0 ? points[i - 1] : b * 2 - c, d = i + 2 < points.size() ? points[i + 2] : c * 2 - b;
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) / 2;
}

/// A hose of rings, each with its middle, two directions across it and its radius.
void FillHose(Engine::Mesh& mesh, int rings, int around, const Base::Color& color,
              const std::function<std::array<Vector3, 3>(int)>& ring) {
    auto& corners = mesh.ChangeCorners();
    corners.resize(std::size_t(rings * (around + 1)));
    for (int i = 0; i < rings; ++i) {
        const auto [middle, side, up] = ring(i);
        for (int k = 0; k <= around; ++k) {
            const float angle = 2 * Base::Pi * float(k) / float(around);
            const Vector3 way = side * std::cos(angle) + up * std::sin(angle);
            corners[std::size_t(i * (around + 1) + k)] = {middle + way, way.Normalized(), {}, color};
        }
    }
    if (!mesh.Triangles().empty()) return;
    auto& triangles = mesh.ChangeTriangles();
    for (int i = 0; i + 1 < rings; ++i)
        for (int k = 0; k < around; ++k) {
            const auto a = static_cast<std::uint32_t>(i * (around + 1) + k), b = a + std::uint32_t(around) + 1;
            for (const std::uint32_t knot : {a, b, a + 1, a + 1, b, b + 1}) triangles.push_back(knot);
        }
}

} // namespace

// --- the bead

void GlueCream::Describe(Base::Fields& f) {
    f("points", points)("surfaceNormal", surfaceNormal)("thickness", thickness)("glueDownSpeed", glueDownSpeed);
    f("wavesAmplitude", wavesAmplitude)("randomSeed", randomSeed)("color", color);
    f("glueMovementCurve", glueMovementCurve);
}

Vector3 GlueCream::GetInterpolated(float share) const { return PointOnLine(points, share); }

Vector3 GlueCream::NormalAt(Vector3 point) const {
    return surfaceNormal == Vector3::Zero ? Vector3(point.x, 0, point.z).Normalized() : surfaceNormal;
}

void GlueCream::Created() {
    if (points.size() < 2) points = {Vector3::Zero, Vector3::Right * 0.1f};
    struct Wave {
        float frequency, amplitude, phase;
    };
    Base::Random random(static_cast<std::uint64_t>(randomSeed));
    std::array<Wave, 20> waves;
    for (Wave& wave : waves)
        wave = {random.Real(15, 100), random.Real(0.1f, 1) * wavesAmplitude, random.Real(0, 2 * Base::Pi)};
    rings.resize(RingCount);
    for (int i = 0; i < RingCount; ++i) {
        Ring& ring = rings[std::size_t(i)];
        const float share = float(i) / (RingCount - 1), little = 0.5f / RingCount;
        ring.middle = GetInterpolated(share);
        ring.up = NormalAt(ring.middle);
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
        // The first half comes out at once.
        const float next = std::min(target, std::max(swell + (target - swell) * glueDownSpeed, target * 0.6f));
        isSettled = isSettled && std::abs(next - swell) < 0.001f;
        swell = next;
    }
    Rebuild();
}

void GlueCream::Rebuild() {
    FillHose(*Object().Get<Engine::MeshRenderer>()->mesh, RingCount, Around, color, [this](int i) {
        const Ring& ring = rings[std::size_t(i)];
        const float radius = thickness * ring.wave * ring.swell;
        return std::array<Vector3, 3>{ring.middle, ring.side * radius, ring.up * (radius * 0.7f)};
    });
}

// --- the thread

GlueTail& GlueTail::Start(const GlueCream& cream, const Engine::SceneObject& tool) {
    Engine::SceneObject& object = cream.Object().AddChild("Tail");
    object.SetLocalPosition(cream.GetInterpolated(cream.Filled()));
    GlueTail& tail = object.Add<GlueTail>();
    auto& look = *object.Get<Engine::MeshRenderer>();
    look.SetMaterial(cream.Object().Get<Engine::MeshRenderer>()->SharedMaterial());
    look.mesh = std::make_shared<Engine::Mesh>();
    tail.followed = &tool;
    return tail;
}

void GlueTail::Update() {
    constexpr float life = 0.9f;
    constexpr int rings = 14;
    age += Engine::App().clock.Delta();
    if (age >= life) return Object().Destroy();
    if (followed) end = Object().WorldToLocal(followed->Position());
    const Vector3 down = Object().WorldToLocalDirection(-Vector3::Up);
    const float sag = 0.25f * age * age;
    FillHose(*Object().Get<Engine::MeshRenderer>()->mesh, rings, 6, {0.99f, 0.95f, 0.85f, 1}, [&](int i) {
        const float share = float(i) / (rings - 1), middle = 4 * share * (1 - share);
        const float radius = 0.008f * (1 - age / life) * (1 - 0.7f * middle);
        const Vector3 side = Base::Cross(end, down + Vector3(0.01f, 0, 0.02f)).Normalized();
        return std::array<Vector3, 3>{end * share + down * (sag * middle), side * radius,
                                      Base::Cross(side, end).Normalized() * radius};
    });
}

} // namespace Minigames::Screws
