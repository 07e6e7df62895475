#pragma once

#include "engine/motion/Tween.h"
#include "rooms/objects/AnimationModule.h"

#include <memory>
#include <vector>

namespace Engine {
class Material;
class Renderer;
} // namespace Engine

namespace Dodi {

class AnimatedVisualComponent;
class CompositeVisualComponent;

/// For houses whose objects shine up again and again, so that they are noticed. This game's never do.
class HighlightModule final : public RoomObjectModule {
public:
    static constexpr bool IsEnabled = false;
    static constexpr const char* HighlightMaterialPath = "HighlightMaterial";
    static constexpr float BlinkDuration = 2, MinPower = 0, MaxPower = 0.26f;

    void UpdateHighlight() {}
    /// The same material, with the light that shines up.
    static std::shared_ptr<Engine::Material> CreateHighlightMaterial(const Engine::Material& source);
    /// While others shine already, nothing happens.
    void CreateBlinkSequence(const std::vector<std::shared_ptr<Engine::Material>>& materials);
    // The object rests. It looks as when one of these was first asked.
    void UpdateAsAnimated(AnimatedVisualComponent& visual);
    void UpdateAsComposite(const CompositeVisualComponent& visual);

private:
    void PutBack(const std::vector<Engine::Renderer*>& pictures);

    Engine::Sequence blinkSequence;
    std::vector<std::shared_ptr<Engine::Material>> cachedMaterials;
};

} // namespace Dodi
