#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "minigames/framework/QualityFPSHelper.h"

#include <optional>

namespace QuonMinigames {

/// Base of effects on everything that a camera shows. Templates hold the originals, cameras get clones. On a device
/// that is too slow, a clone disables itself for good.
class Posteffect : public Engine::ImageEffect {
public:
    std::shared_ptr<Engine::Material> materialOriginal;
    /// Whether each clone has a material of its own, or all share the original.
    bool instantiateMaterial = true;

    Engine::Ref<Engine::Camera> OwnCamera;
    std::shared_ptr<Engine::Material> MaterialInstance;

    /// Number of clones that have been made, without those that were disabled on a slow device.
    static inline int ACTIVE_POSTEFFECTS_COUNT = 0;

    /// When a device is too slow for a clone; empty = the clone is never disabled.
    using Guard = std::optional<QualityFPSHelper::Settings>;
    /// Adds a clone of this effect to the camera.
    Posteffect& Create(Engine::Camera& camera, const Guard& qualityFPSHelperSettings) const;
    void DestroySelf() { Destroy(); }

    bool IsNeeded() const override { return MaterialInstance != nullptr; }
    void Process(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) final {
        MakePosteffect(source, destination);
    }
    void Describe(Base::Fields& f) override;

protected:
    virtual void MakePosteffect(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) = 0;
    virtual void CloneData(const Posteffect& posteffectOriginal);
    void Update() override;

private:
    std::optional<QualityFPSHelper> qualityFPSHelper;
};

/// Bloom: what is brighter than `threshold` shines beyond its edges.
class PosteffectFastMobileBloom final : public Posteffect {
public:
    float threshold = 0.25f, intensity = 1;
    /// Both make the light spread further: the size of a blur, and how often it is applied.
    float blurSize = 1;
    int blurIterations = 2;

    bool IsNeeded() const override { return intensity > 0 && Posteffect::IsNeeded(); }
    void Describe(Base::Fields& f) override;

protected:
    void MakePosteffect(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) override;
    void CloneData(const Posteffect& posteffectOriginal) override;
};

/// Makes the air tremble with heat. The material says how much, and where.
class PosteffectHeatWavesDistortion final : public Posteffect {
public:
    /// 0 = off, above 0 = on.
    float intensity = 1;

    bool IsNeeded() const override { return intensity > 0 && Posteffect::IsNeeded(); }
    void Describe(Base::Fields& f) override;

protected:
    void MakePosteffect(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) override {
        Blit(*source, destination, *MaterialInstance);
    }
    void CloneData(const Posteffect& posteffectOriginal) override;
};

/// Effect on a camera in a config, with the frame rate that it needs.
struct PosteffectConfig {
    std::string posteffectRef; // a template
    QualityFPSHelper::Settings qualityFPSHelperSettings;

    /// Returns null if there is no such template. Without `isGuarded` the effect is not disabled on slow devices.
    Posteffect* Create(Engine::Camera& camera, bool isGuarded = true) const;
    void Describe(Base::Fields& f) { FIELDS(f, posteffectRef, qualityFPSHelperSettings); }
};

/// Adds an effect to the camera of its own object at the start.
class PosteffectStarter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override {
        posteffect.Describe(f);
        FIELDS(f, useQualityFPSHelperSettings);
    }

protected:
    void Started() override;

private:
    PosteffectConfig posteffect;
    bool useQualityFPSHelperSettings = true;
};

} // namespace QuonMinigames
