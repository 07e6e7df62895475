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

/// Lets objects of a room blink so that the player notices them. Turned off in this game.
class HighlightModule final : public RoomObjectModule {
public:
    static constexpr bool IsEnabled = false;
    static constexpr const char* HighlightMaterialPath = "HighlightMaterial";
    static constexpr float BlinkDuration = 2; // seconds from dark to dark
    static constexpr float MinPower = 0, MaxPower = 0.26f;

    void UpdateHighlight() {} // nothing to do while IsEnabled is false
    /// Returns a copy of the material that can blink.
    static std::shared_ptr<Engine::Material> CreateHighlightMaterial(const Engine::Material& source);
    /// Starts blinking. Does nothing if materials are blinking already.
    void CreateBlinkSequence(const std::vector<std::shared_ptr<Engine::Material>>& materials);
    // These two stop the blinking.
    void UpdateAsAnimated(AnimatedVisualComponent& visual);
    void UpdateAsComposite(const CompositeVisualComponent& visual);

private:
    /// Stops the blinking, and gives the renderers back the cached materials. If none are cached, they keep theirs.
    void RestoreMaterials(const std::vector<Engine::Renderer*>& renderers);

    Engine::Sequence blinkSequence;
    std::vector<std::shared_ptr<Engine::Material>> cachedMaterials;
};

} // namespace Dodi
