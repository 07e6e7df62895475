/*
 * Makes the pictures of a room object pulse by giving them copies of their materials with another
 * shader. UpdateHighlight() swaps the materials and starts an endless sequence that drives one
 * shader value; PutBack() kills it and restores the originals. `cachedMaterials` holds these
 * originals and also tells that the highlight is running.
 */
#include "rooms/objects/HighlightModule.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObject.h"

namespace Dodi {

static constexpr const char* Power = "_InteriorHighlightPower";

std::shared_ptr<Engine::Material> HighlightModule::CreateHighlightMaterial(const Engine::Material& source) {
    auto material = std::make_shared<Engine::Material>(source);
    material->SetShader("Highlight");
    return material;
}

void HighlightModule::UpdateHighlight() {
    const VisualComponent* visual = Owner().Visual();
    // A second pass while the highlight runs would store the copies as originals, and PutBack()
    // could not bring back the true ones.
    if (!isHighlighted || !visual || !cachedMaterials.empty()) return;
    std::vector<std::shared_ptr<Engine::Material>> materials;
    for (auto* picture : visual->Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too)) {
        cachedMaterials.emplace_back(picture, picture->SharedMaterial());
        materials.push_back(CreateHighlightMaterial(*picture->SharedMaterial()));
        picture->SetMaterial(materials.back());
    }
    CreateBlinkSequence(materials);
}

void HighlightModule::CreateBlinkSequence(const std::vector<std::shared_ptr<Engine::Material>>& materials) {
    const auto shine = [materials](float from, float to, Engine::Ease ease) {
        const auto write = [materials](float power) {
            for (auto& material : materials) material->SetFloat(Power, power);
        };
        // Each half lasts 2 / 2 = 1 second, so the power goes from 0 to 0.26 and back in 2
        // seconds.
        return Engine::Animate([from] { return from; }, write, to, BlinkDuration / 2).SetEase(ease);
    };
    blinkSequence = Engine::NewSequence();
    blinkSequence.Append(shine(MinPower, MaxPower, Engine::Ease::InSine))
        .Append(shine(MaxPower, MinPower, Engine::Ease::OutSine))
        .SetLoops(Engine::Tween::Endless)
        .TieTo(Object());
}

void HighlightModule::PutBack() {
    blinkSequence.Kill();
    // Emptying the list lets UpdateHighlight() start anew. Pictures that no longer exist are
    // skipped.
    for (auto& [picture, material] : std::exchange(cachedMaterials, {}))
        if (picture) picture->SetMaterial(material);
}

} // namespace Dodi
