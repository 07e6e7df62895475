/*
 * Sends stars from an object in the room to the tasks button and reports when they arrive and when
 * they are hidden. PlayEffect converts the points from world space to the effects layer, opens the
 * frame there and hands it the points and callbacks. Play then runs all stars in one sequence:
 * flight, first callback, pause, hiding, second callback. CoordinateOnPath gives x and y
 * separately, so each axis can have its own easing.
 */
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"

#include "app/configs/Shipped.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "rooms/room/RoomObjectSlot.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Base::Vector2;

namespace {

const RoomObjectsFinalEffectConfig& Config() {
    // Static because a reference to it is returned. It gives a flight of 1 second and a pause of
    // 0.3 when the config is missing.
    static const RoomObjectsFinalEffectConfig defaults;
    const auto config = LoadRecord<RoomObjectsFinalEffectConfig>("rooms/RoomObjectsFinalEffectConfig");
    return config ? *config : defaults; // configs are never unloaded
}

/// Returns one coordinate of a star; `progress` (0 to 1) says how much of its path it has flown. Each segment between
/// two points takes the same time, and has its part of the curve for easing.
float CoordinateOnPath(const std::vector<Vector2>& points, float Vector2::*axis, const Base::Curve& curve,
                       float progress) {
    // Needs at least two points: with one, `count` would be 0 and size() - 2 below would wrap
    // around. Play skips such paths.
    const auto count = static_cast<float>(points.size() - 1);
    // With three points, progress 0.75 gives 1.5 and so segment 1. Progress 1 gives 2, which is
    // capped to 1 so that the last point still has a segment.
    const auto segment = std::min(static_cast<std::size_t>(progress * count), points.size() - 2);
    const float begin = float(segment) / count, end = float(segment + 1) / count;
    const float from = curve.At(begin), to = curve.At(end);
    // Rescales the curve so that a segment begins and ends exactly at its points. For a curve that
    // squares its input, progress 0.75 in the segment from 0.5 to 1 gives (0.5625 - 0.25) / (1 -
    // 0.25), about 0.42. Where the curve has the same value at both ends, time alone decides,
    // which avoids a division by zero.
    const float segmentProgress =
        to == from ? (progress - begin) / (end - begin) : (curve.At(progress) - from) / (to - from);
    return Base::Mix(points[segment].*axis, points[segment + 1].*axis, segmentProgress);
}

} // namespace

void RoomObjectsFinalEffectConfig::Describe(Base::Fields& f) {
    FIELDS(f, duration, effectScreenHideDelay, xParticleFlyEase, yParticleFlyEase);
}

void RoomObjectsFinalScreenEffect::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, particles);
}

void RoomObjectsFinalScreenEffect::Play(const std::vector<Vector2>& startPositions,
                                        const std::vector<Vector2>& pathPositions, std::function<void()> onComplete,
                                        std::function<void()> onEffectHided) {
    const RoomObjectsFinalEffectConfig& config = Config();
    // Otherwise an earlier flight would go on moving the same particles.
    flight.Kill();
    flight = Engine::NewSequence();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        // Particles without a start position are hidden, and start positions beyond the number of
        // particles get no star.
        particles[i]->Object().SetActive(i < startPositions.size());
        if (i >= startPositions.size()) continue;
        std::vector<Vector2> points{startPositions[i]};
        points.insert(points.end(), pathPositions.begin(), pathPositions.end());
        particles[i]->SetAnchoredPosition(points[0]);
        // Without a path the star just stays at its start.
        if (points.size() < 2) continue;
        // `points` is copied because the vector ends with this pass of the loop. `config` can be a
        // reference because configs stay loaded and the defaults are static.
        const auto fly = [particle = particles[i], points, &config](float progress) {
            particle->SetAnchoredPosition({CoordinateOnPath(points, &Vector2::x, config.xParticleFlyEase, progress),
                                           CoordinateOnPath(points, &Vector2::y, config.yParticleFlyEase, progress)});
        };
        // All flights start at time 0 and so run side by side. The ease is linear because
        // CoordinateOnPath already applies the curves, and another ease would distort them.
        flight.Insert(0, Engine::Over(config.duration, fly).SetEase(Engine::Ease::Linear));
    }
    flight.Append(std::move(onComplete)).AppendPause(config.effectScreenHideDelay);
    flight.Append([this, onEffectHided = std::move(onEffectHided)] {
        for (auto& particle : particles) particle->Object().SetActive(false);
        onEffectHided();
    });
    // The last step uses `this`, so the sequence must not outlast the frame.
    flight.TieTo(Object());
    Ui().SoundManager().Play("TrailIntoProjectButton");
}

float RoomObjectsFinalEffectManager::PlayEffect(const RoomObjectSlot& slot, const Engine::SceneObject* tasksButton) {
    const RoomObject* object = slot.GetActiveObject();
    UiManager* ui = UiManager::Instance();
    if (!ui || !ui->GameplayCamera || !tasksButton || !object || object->FinalParticlesPathPoints.empty()) {
        // Raised even without stars, so that whoever waits for the end can go on.
        OnEffectComplete.Raise();
        OnEffectHided.Raise();
        return 0;
    }
    const auto* layer = ui->ScreenEffects->Root().Rectangle();
    const Engine::Camera* uiCamera = ui->Object().Get<Engine::Canvas>()->GetCamera();
    const auto addPoint = [&](std::vector<Vector2>& localPoints, const Engine::View& view, Base::Vector3 point) {
        // A point that can't be mapped to the layer is dropped, so the result may be shorter than
        // the input.
        if (const auto localPoint = layer->ScreenToLocal(view.WorldToScreen(point).XY(), uiCamera))
            localPoints.push_back(*localPoint);
    };
    const auto toLocalPoints = [&](const auto& points, const char* name) {
        std::vector<Vector2> localPoints;
        for (const auto& point : points)
            if (point)
                addPoint(localPoints, ui->GameplayCamera->GetView(), point->Position());
            else
                Engine::Log::Warning(std::string(name) + " is null");
        return localPoints;
    };
    const auto starts = toLocalPoints(object->FinalParticlesSpawnPoints, "FinalParticlesSpawnPoint");
    auto path = toLocalPoints(object->FinalParticlesPathPoints, "FinalParticlesPathPoint");
    // The button belongs to the interface and is seen by its camera, not by the gameplay camera.
    // It is added last because the path ends there.
    addPoint(path, Engine::ViewOf(uiCamera), tasksButton->Position());

    auto arrived = lifetime.Guard([this] { OnEffectComplete.Raise(); });
    auto hidden = lifetime.Guard([this] {
        OnEffectHided.Raise();
        OnEffectPlayed.Raise();
    });
    ui->ScreenEffects->Show<RoomObjectsFinalScreenEffect>(
        "RoomObjectsFinalEffect", [ui, starts, path, arrived = std::move(arrived),
                                   hidden = std::move(hidden)](RoomObjectsFinalScreenEffect* effect) {
            if (!effect) return;
            effect->Play(starts, path, arrived, [ui, hidden] {
                // The layer is hidden first, so listeners can show something else on it.
                ui->ScreenEffects->Hide();
                hidden();
            });
        });
    // 1.3 seconds with the defaults. Any time that the frame takes to open is not included.
    return Config().duration + Config().effectScreenHideDelay;
}

} // namespace Dodi
