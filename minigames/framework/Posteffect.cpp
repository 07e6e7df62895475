/*
 * Puts copies of template effects on cameras and draws them. Create() adds a component of the
 * template's class, lets the virtual CloneData() copy the settings, and then chooses the material
 * that MakePosteffect() draws with. A clone with a guard measures the frame rate in Update() and
 * turns itself off when it is too low. PosteffectConfig finds the template by its reference, and
 * PosteffectStarter does the same for the camera beside it.
 */
#include "minigames/framework/Posteffect.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

using Engine::Texture;

void Posteffect::Describe(Base::Fields& f) { FIELDS(f, materialOriginal, instantiateMaterial); }

Posteffect& Posteffect::Create(Engine::Camera& camera, const Guard& qualityFPSHelperSettings) const {
    auto& clone = static_cast<Posteffect&>(camera.Object().Add(Class()));
    clone.OwnCamera = &camera;
    // Must come before the material is chosen, because it copies `materialOriginal` and
    // `instantiateMaterial`. Without a material, the clone exists but IsNeeded() returns false.
    clone.CloneData(*this);
    clone.MaterialInstance = clone.materialOriginal;
    // A copy lets this clone set shader values without changing those of other cameras.
    if (clone.materialOriginal && clone.instantiateMaterial)
        clone.MaterialInstance = std::make_shared<Engine::Material>(*clone.materialOriginal);
    if (qualityFPSHelperSettings) clone.qualityFPSHelper.emplace(*qualityFPSHelperSettings);
    ++ACTIVE_POSTEFFECTS_COUNT;
    return clone;
}

void Posteffect::CloneData(const Posteffect& posteffectOriginal) {
    materialOriginal = posteffectOriginal.materialOriginal;
    instantiateMaterial = posteffectOriginal.instantiateMaterial;
}

void Posteffect::Update() {
    if (!qualityFPSHelper) return;
    // Unscaled time, because a slowed or paused game would otherwise distort the measured frame
    // rate.
    qualityFPSHelper->UpdateSelf(Engine::App().clock.UnscaledDelta());
    if (qualityFPSHelper->QualityLevelPassed) return;
    SetEnabled(false);
    --ACTIVE_POSTEFFECTS_COUNT;
}

// --- bloom

void PosteffectFastMobileBloom::Describe(Base::Fields& f) {
    Posteffect::Describe(f);
    FIELDS(f, threshold, intensity, blurSize, blurIterations);
}

void PosteffectFastMobileBloom::CloneData(const Posteffect& posteffectOriginal) {
    // The cast holds because Create() gives the clone the same class as its original.
    const auto& original = static_cast<const PosteffectFastMobileBloom&>(posteffectOriginal);
    threshold = original.threshold;
    intensity = original.intensity;
    blurSize = original.blurSize;
    blurIterations = original.blurIterations;
    Posteffect::CloneData(posteffectOriginal);
}

void PosteffectFastMobileBloom::MakePosteffect(const std::shared_ptr<Texture>& source, const Surface& destination) {
    Engine::Material& material = *MaterialInstance;
    material.SetFloat("_Spread", blurSize);
    material.SetVector("_ThresholdParams", {1, -threshold, 0, 0});
    // A quarter of each side, so 1280 x 720 becomes 320 x 180: the blur has to handle a sixteenth
    // of the pixels.
    const auto light = Engine::App().drawing.Device()->Borrow(source->width / 4, source->height / 4);
    material.SetKeyword("_THRESHOLD", true);
    Blit(*source, *light, material);
    // The same material also blurs and combines the pictures, so the threshold must be off again
    // after the first pass.
    material.SetKeyword("_THRESHOLD", false);
    material.SetFloat("_BloomIntensity", intensity);
    material.SetTexture("_BloomTex", Blurred(light, blurIterations - 1, material));
    Blit(*source, destination, material);
    // Otherwise the material would still refer to the borrowed surface after this pass.
    material.SetTexture("_BloomTex", nullptr);
}

// --- heat waves

void PosteffectHeatWavesDistortion::Describe(Base::Fields& f) {
    Posteffect::Describe(f);
    FIELDS(f, intensity);
}

void PosteffectHeatWavesDistortion::CloneData(const Posteffect& posteffectOriginal) {
    intensity = static_cast<const PosteffectHeatWavesDistortion&>(posteffectOriginal).intensity;
    Posteffect::CloneData(posteffectOriginal);
}

// --- creation

Posteffect* PosteffectConfig::Create(Engine::Camera& camera, bool isGuarded) const {
    const auto original = posteffectRef.empty() ? nullptr : Engine::App().content.Load<Posteffect>(posteffectRef);
    if (!original) return nullptr;
    return &original->Create(camera, isGuarded ? Posteffect::Guard(qualityFPSHelperSettings) : std::nullopt);
}

void PosteffectStarter::Started() {
    if (auto* camera = Object().Get<Engine::Camera>()) posteffect.Create(*camera, useQualityFPSHelperSettings);
    // One call is enough, whether or not there was a camera.
    Destroy();
}

} // namespace QuonMinigames
