/*
 * Builds the glowing outline of a wanted shape and animates its colour and height. Show() makes
 * the mesh and the material, then Update() runs once per frame in one of two phases, which the
 * sign of `closingTime` selects. Close() only switches the phase; Update() destroys the object
 * when the hiding curve has run out.
 */
#include "minigames/pottery/ContourTemplate.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/pottery/CylinderConstructorVariant.h"

namespace QuonMinigames::Potter {

namespace {

/// Number of outlines that were shown, to choose the next of `outlineMaterialSteps`.
struct OutlineCounter {
    std::size_t count = 0;
};

} // namespace

void ContourTemplate::Show(const Contour& contour, const ContourTemplateConfig& newConfig,
                           const MinigameGameplaySettings& settings, MeshType meshType) {
    config = &newConfig;
    TurningObjectParameters shape(settings, contour.height);
    shape.Reset(1, contour.Rows(shape.Rows()), contour.height, 0);
    MinigameGameplaySettings coarse = settings;
    // The constructor keeps a reference to these settings, so the copy has to live until
    // Generate() is done.
    coarse.potRadialPrecission = settings.potContourRadialPrecission;
    CylinderConstructorVariant constructor(coarse, meshType);
    constructor.shadowMesh = true;
    auto& body = *Object().Get<Engine::MeshRenderer>();
    body.mesh = std::make_shared<Engine::Mesh>();
    constructor.Generate(shape, *body.mesh);
    const auto& steps = config->outlineMaterialSteps;
    // Successive outlines take the materials in turn: with three, the counts 0, 1, 2, 3 choose 0,
    // 1, 2, 0. The counter stands still while the list is empty.
    body.SetMaterial(steps.empty() ? std::make_shared<Engine::Material>("Outline")
                                   : steps[Engine::App().The<OutlineCounter>().count++ % steps.size()]);
    body.SetOrder(5);
    body.castsShadows = Engine::ShadowCasting::Off;
    body.OwnMaterial().SetFloat("_Width", config->width);
    // Sets the starting colour and height now, so that the outline doesn't appear at full height
    // first.
    Update();
}

void ContourTemplate::Close() {
    // A second call must not restart the fading.
    if (closingTime < 0) closingTime = 0; // keeps `shownHeight`
}

void ContourTemplate::Update() {
    const float seconds = Engine::App().clock.Delta();
    lifetime += seconds;
    const auto progressOf = [](const Base::Curve& curve, float time) {
        return curve.At(Base::Clamp01(time / std::max(curve.Duration(), 0.001f)));
    };
    Base::Color color;
    float height = shownHeight;
    if (closingTime < 0) {
        constexpr float startHeight = 0.2f;
        const float progress = progressOf(config->showAnimationCurve, lifetime);
        color = Base::Mix(config->showingColor, config->workingColor, Base::Clamp01(progress));
        // Half of the progress gives a height of 0.6. The value is stored because the outline may
        // be closed before it is fully grown.
        shownHeight = height = Base::Mix(startHeight, 1.0f, progress);
    } else {
        constexpr float sinking = 0.05f; // fraction of the height
        closingTime += seconds;
        if (closingTime >= config->hideAnimationCurve.Duration()) return Object().Destroy();
        const float progress = progressOf(config->hideAnimationCurve, closingTime);
        color = Base::Mix(config->workingColor, config->hidingColor, Base::Clamp01(progress));
        // Scales the local copy only; shrinking `shownHeight` itself would add up from frame to
        // frame. An outline closed at 0.6 sinks to 0.57 at full progress.
        height *= 1 - sinking * progress;
    }
    Engine::Material& material = Object().Get<Engine::MeshRenderer>()->OwnMaterial();
    material.SetColor("_Color", color);
    material.SetFloat("_SpawnY", lifetime * config->spawnWaveSpeed);
    Object().SetLocalScale({1, height, 1});
}

} // namespace QuonMinigames::Potter
