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
    static const RoomObjectsFinalEffectConfig plain;
    const auto config = LoadRecord<RoomObjectsFinalEffectConfig>("rooms/RoomObjectsFinalEffectConfig");
    return config ? *config : plain; // configs are never unloaded
}

/// Returns one coordinate of a star after a share (0 to 1) of its way. Each part between two points takes the same
/// time, and has its part of the curve for easing.
float Along(const std::vector<Vector2>& points, float Vector2::*axis, const Base::Curve& curve, float share) {
    const auto count = static_cast<float>(points.size() - 1);
    const auto part = std::min(static_cast<std::size_t>(share * count), points.size() - 2);
    const float begin = float(part) / count, end = float(part + 1) / count;
    const float from = curve.At(begin), to = curve.At(end);
    const float done = to == from ? (share - begin) / (end - begin) : (curve.At(share) - from) / (to - from);
    return Base::Mix(points[part].*axis, points[part + 1].*axis, done);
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
    flight.Kill();
    flight = Engine::NewSequence();
    for (std::size_t i = 0; i < particles.size(); ++i) {
        particles[i]->Object().SetActive(i < startPositions.size());
        if (i >= startPositions.size()) continue;
        std::vector<Vector2> points{startPositions[i]};
        points.insert(points.end(), pathPositions.begin(), pathPositions.end());
        particles[i]->SetAnchoredPosition(points[0]);
        if (points.size() < 2) continue;
        const auto fly = [particle = particles[i], points, &config](float share) {
            particle->SetAnchoredPosition({Along(points, &Vector2::x, config.xParticleFlyEase, share),
                                           Along(points, &Vector2::y, config.yParticleFlyEase, share)});
        };
        flight.Insert(0, Engine::Over(config.duration, fly).SetEase(Engine::Ease::Linear));
    }
    flight.Append(std::move(onComplete)).AppendPause(config.effectScreenHideDelay);
    flight.Append([this, onEffectHided = std::move(onEffectHided)] {
        for (auto& particle : particles) particle->Object().SetActive(false);
        onEffectHided();
    });
    flight.TieTo(Object());
    Ui().SoundManager().Play("TrailIntoProjectButton");
}

float RoomObjectsFinalEffectManager::PlayEffect(const RoomObjectSlot& slot, const Engine::SceneObject* tasksButton) {
    const RoomObject* object = slot.GetActiveObject();
    UiManager* ui = UiManager::Instance();
    if (!ui || !ui->GameplayCamera || !tasksButton || !object || object->FinalParticlesPathPoints.empty()) {
        OnEffectComplete.Raise();
        OnEffectHided.Raise();
        return 0;
    }
    const auto* layer = ui->ScreenEffects->Root().Rectangle();
    const Engine::Camera* uiCamera = ui->Object().Get<Engine::Canvas>()->GetCamera();
    const auto find = [&](std::vector<Vector2>& places, const Engine::View& view, Base::Vector3 point) {
        if (const auto place = layer->ScreenToLocal(view.WorldToScreen(point).XY(), uiCamera)) places.push_back(*place);
    };
    const auto findAll = [&](const auto& points, const char* name) {
        std::vector<Vector2> places;
        for (const auto& point : points)
            if (point)
                find(places, ui->GameplayCamera->GetView(), point->Position());
            else
                Engine::Log::Warning(std::string(name) + " is null");
        return places;
    };
    const auto starts = findAll(object->FinalParticlesSpawnPoints, "FinalParticlesSpawnPoint");
    auto path = findAll(object->FinalParticlesPathPoints, "FinalParticlesPathPoint");
    find(path, Engine::ViewOf(uiCamera), tasksButton->Position());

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
                ui->ScreenEffects->Hide();
                hidden();
            });
        });
    return Config().duration + Config().effectScreenHideDelay;
}

} // namespace Dodi
