#include "spare/rooms/objects/HighlightModule.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "rooms/objects/VisualComponent.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

static constexpr const char* Power = "_InteriorHighlightPower";

std::shared_ptr<Engine::Material> HighlightModule::CreateHighlightMaterial(const Engine::Material& source) {
    auto material = std::make_shared<Engine::Material>(source);
    const auto highlight = App().content.Load<Engine::Material>(HighlightMaterialPath);
    material->SetShader("Highlight");
    if (!highlight) return material;
    material->SetColor("_Color", highlight->Color("_Color"));
    for (const char* number : {Power, "_Cutoff"}) material->SetFloat(number, highlight->Float(number));
    material->SetInt("_StraightAlphaInput", highlight->Int("_StraightAlphaInput"));
    return material;
}

void HighlightModule::CreateBlinkSequence(const std::vector<std::shared_ptr<Engine::Material>>& materials) {
    if (blinkSequence.Exists()) return;
    App().drawing.forAllShaders.SetFloat(Power, MinPower);
    const auto animatePower = [materials](float from, float to, Engine::Ease ease) {
        const auto write = [materials](float power) {
            for (auto& material : materials) material->SetFloat(Power, power);
        };
        return Engine::Animate([from] { return from; }, write, to, BlinkDuration / 2).SetEase(ease);
    };
    blinkSequence = Engine::NewSequence();
    blinkSequence.Append(animatePower(MinPower, MaxPower, Engine::Ease::InSine))
        .Append(animatePower(MaxPower, MinPower, Engine::Ease::OutSine))
        .SetLoops(Engine::Tween::Endless)
        .TieTo(Object());
}

void HighlightModule::UpdateAsAnimated(AnimatedVisualComponent& visual) {
    visual.SetVisible(true);
    RestoreMaterials(visual.Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too));
}

void HighlightModule::UpdateAsComposite(const CompositeVisualComponent& visual) {
    if (visual.primary) RestoreMaterials({visual.primary.Get()});
}

void HighlightModule::RestoreMaterials(const std::vector<Engine::Renderer*>& renderers) {
    if (cachedMaterials.empty())
        for (const auto* renderer : renderers) cachedMaterials.push_back(renderer->SharedMaterial());
    blinkSequence.Kill();
    for (std::size_t i = 0; i < std::min(renderers.size(), cachedMaterials.size()); ++i)
        renderers[i]->SetMaterial(cachedMaterials[i]);
    cachedMaterials.clear();
}

} // namespace Dodi
