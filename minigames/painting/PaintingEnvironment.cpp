#include "minigames/painting/PaintingEnvironment.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "minigames/painting/FinalState.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::PaintingMinigames {

using Base::Vector3;

void ControllingSettings::Describe(Base::Fields& f) {
    FIELDS(f, ControlType, CaptureBucketByTouch, BucketGravity, BucketInertia, SpeedLimiter, ParticlesGravity);
}

ControllingSettings MinigameGameplaySettings::GetControllingSettings() const {
    const auto found = std::ranges::find(controllingVariants, controllingVariant, &ControllingSettings::ControlType);
    return found == controllingVariants.end() ? ControllingSettings() : *found;
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    FIELDS(f, sencitivity, sensByBucketSpeed, paintingTailTexture, controllingVariant, controllingVariants,
           UseCustomCamSettings, CamDistance, CamOffset, autoCompleteTime, finalAnimationClip, MaskShader);
}

CanvasAsset& PaintingEnvironment::MakeCanvasAsset(Engine::SceneObject* parent) const {
    const auto original = Engine::App().content.Load<CanvasAsset>(canvasAsset);
    if (!original) throw std::invalid_argument("There is no canvas " + canvasAsset);
    return Engine::Copy(*original, parent);
}

Base::Result<> PaintingEnvironment::Check() const {
    for (std::size_t i = 0; i < states.size(); ++i) {
        if (!states[i]) return Base::Error{"one of the states is none", ""};
        if (auto checked = states[i]->CheckAfter(std::span(states).first(i)); !checked) return checked;
    }
    if (states.empty() || !dynamic_cast<const FinalStateConfig*>(states.back().get()))
        return Base::Error{"the last state has to be the final one", ""};
    return {};
}

void PaintingEnvironment::Describe(Base::Fields& f) {
    MinigameEnvironment::Describe(f);
    FIELDS(f, states, canvasAsset, levelAsset, canvasMaterialAsset, canvasFrames, paintFlowAmount,
           customGameplaySettings);
}

const MinigameGameplaySettings& PaintingConfig::SettingsFor(const PaintingEnvironment& environment) const {
    return environment.customGameplaySettings ? *environment.customGameplaySettings : defaultMinigameGameplaySettings;
}

std::string PaintingConfig::MaskShaderFor(const QuonMinigames::MinigameEnvironment& environment) const {
    const auto* painting = dynamic_cast<const PaintingEnvironment*>(&environment);
    return painting ? SettingsFor(*painting).MaskShader : "";
}

Engine::SceneObject* PaintingConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* painting = dynamic_cast<const PaintingEnvironment*>(&environment);
    const auto* images = dynamic_cast<const MinigameRestorableData*>(&data);
    if (!painting || !images) return nullptr;
    Engine::SceneObject& result = Engine::App().scenes.Add("Result");
    CanvasAsset& asset = painting->MakeCanvasAsset(&result);
    if (asset.Canvases().size() != images->DrawedImages.size()) {
        result.DestroyNow();
        return nullptr;
    }
    if (asset.shadow) asset.shadow->SetActive(false);
    for (std::size_t i = 0; i < images->DrawedImages.size(); ++i) asset.Canvases()[i]->Init(images->DrawedImages[i]);
    asset.ApplyCanvasBaseMaterial(painting->canvasMaterialAsset.finalRenderingCanvasMaterial);
    asset.SetCanvasFrame(painting->canvasFrames);
    const auto& finalStep = static_cast<const FinalStateConfig&>(*painting->states.back());
    // Upright, on its lower edge, and about one unit high.
    asset.Object().SetLocalEuler({-90, 0, 0});
    const float height = Engine::BoundsOfTree(result).max.y * 2;
    asset.Object().SetLocalPosition({0, 0.5f, 0});
    asset.Object().SetLocalScale(Vector3::One / height);
    asset.ApplyWidthScale(canvasWidthScaler);
    for (auto& canvas : asset.Canvases()) canvas->SetNormalsOffset(finalStep.finalRenderingNormalsOffset);
    asset.SetAutographColor(finalStep.autographTextFinalColor, finalStep.autographBackFinalColor);
    asset.PlayAutographAnimationInstantly();
    return &result;
}

void PaintingConfig::Describe(Base::Fields& f) {
    MinigameConfig::Describe(f);
    FIELDS(f, defaultMinigameGameplaySettings, tutorial, music, ambient, canvasWidthScaler);
}

} // namespace QuonMinigames::PaintingMinigames
