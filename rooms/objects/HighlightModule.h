#pragma once

#include "engine/motion/Tween.h"
#include "rooms/objects/AnimationModule.h"

#include <memory>
#include <utility>
#include <vector>

namespace Engine {
class Material;
class Renderer;
} // namespace Engine

namespace Dodi {

/// Lets a room object shine up again and again, so that it is noticed. Objects do so only where a designer wants it.
class HighlightModule final : public RoomObjectModule {
public:
    static constexpr float BlinkDuration = 2, MinPower = 0, MaxPower = 0.26f;

    /// Begins, or goes on.
    void UpdateHighlight();
    /// The object looks as before.
    void PutBack();
    /// The same material, with the light that shines up.
    static std::shared_ptr<Engine::Material> CreateHighlightMaterial(const Engine::Material& source);

    void Describe(Base::Fields& f) override { FIELDS(f, isHighlighted); }

protected:
    void Enabled() override { UpdateHighlight(); }
    void Disabled() override { PutBack(); }

private:
    void CreateBlinkSequence(const std::vector<std::shared_ptr<Engine::Material>>& materials);

    bool isHighlighted = false;
    Engine::Sequence blinkSequence;
    std::vector<std::pair<Engine::Ref<Engine::Renderer>, std::shared_ptr<Engine::Material>>> cachedMaterials;
};

} // namespace Dodi
