/*
 * Turns two lists of shader names into materials and has the graphics device compile them, one per
 * frame, in a routine that begins when the component starts. The shaders that receive shadows come
 * first.
 */
#include "minigames/framework/rendering/ShadersAhead.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shader.h"
#include "engine/time/Routine.h"

namespace QuonMinigames {

/// Returns a material for each variant of the shaders.
static std::vector<Engine::Material> VariantsOf(const std::vector<std::string>& shaders) {
    std::vector<Engine::Material> variants;
    for (const std::string& name : shaders) {
        const Engine::Material plain(name);
        variants.push_back(plain);
        // Each keyword is switched on alone: a shader with keywords A and B gives three materials,
        // plain, A and B, but none with both.
        for (const auto& property : plain.GetShader().Properties())
            if (property.isKeyword) variants.emplace_back(plain).SetKeyword(property.id, true);
    }
    return variants;
}

void ShadersAhead::Started() {
    StartRoutine([this] { return Compile(); });
}

/// Compiles one shader per frame, so that the cover goes on moving.
Engine::Routine ShadersAhead::Compile() const {
    const auto& drawing = Engine::App().drawing;
    const auto compile = [&drawing](const Engine::Material& material, bool isShaded) {
        if (auto* device = drawing.Device()) device->Compile(material, isShaded);
    };
    // Read once, so a change of the shadow quality during the routine has no effect on it. Without
    // shadows, these shaders are compiled like the others.
    const bool hasShadows = drawing.shadows.ShadowQuality != Engine::ShadowSettings::Quality::None;
    for (const Engine::Material& material : VariantsOf(shadowed)) {
        compile(material, hasShadows);
        co_await Engine::NextFrame();
    }
    for (const Engine::Material& material : VariantsOf(shaders)) {
        compile(material, false);
        co_await Engine::NextFrame();
    }
}

} // namespace QuonMinigames
