#pragma once

#include "engine/drawing/Camera.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"
#include "minigames/framework/QualityFPSHelper.h"

#include <optional>

namespace QuonMinigames {

/// An effect on all that a camera shows. Designers make templates, cameras get clones of them. On a device that does
/// not keep up a clone switches itself off for good.
class Posteffect : public Engine::ImageEffect {
public:
    std::shared_ptr<Engine::Material> materialOriginal;
    /// Each clone draws with a material of its own, in place of one for all.
    bool instantiateMaterial = true;

    Engine::Ref<Engine::Camera> OwnCamera;
    std::shared_ptr<Engine::Material> MaterialInstance;

    /// How many clones have been made, without those that were too much for the device.
    static inline int ACTIVE_POSTEFFECTS_COUNT = 0;

    using Guard = std::optional<QualityFPSHelper::Settings>;
    /// Puts a clone of this one onto the camera.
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

/// What is brighter than the threshold shines beyond its edges.
class PosteffectFastMobileBloom final : public Posteffect {
public:
    float threshold = 0.25f, intensity = 1;
    /// The light spreads the further, the more often it is blurred.
    float blurSize = 1;
    int blurIterations = 2;

    bool IsNeeded() const override { return intensity > 0 && Posteffect::IsNeeded(); }
    void Describe(Base::Fields& f) override;

protected:
    void MakePosteffect(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) override;
    void CloneData(const Posteffect& posteffectOriginal) override;
};

/// Hot air. How it trembles, and where, is a matter of the material.
class PosteffectHeatWavesDistortion final : public Posteffect {
public:
    /// 0: none. There is no more or less.
    float intensity = 1;

    bool IsNeeded() const override { return intensity > 0 && Posteffect::IsNeeded(); }
    void Describe(Base::Fields& f) override;

protected:
    void MakePosteffect(const std::shared_ptr<Engine::Texture>& source, const Surface& destination) override {
        Blit(*source, destination, *MaterialInstance);
    }
    void CloneData(const Posteffect& posteffectOriginal) override;
};

/// An effect with its guard, as a config names it.
struct PosteffectConfig {
    std::string posteffectRef; // a template
    QualityFPSHelper::Settings qualityFPSHelperSettings;

    /// None where there is no such template.
    Posteffect* Create(Engine::Camera& camera, bool isGuarded = true) const;
    void Describe(Base::Fields& f) { FIELDS(f, posteffectRef, qualityFPSHelperSettings); }
};

/// Gives the camera on its object an effect from the start.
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
