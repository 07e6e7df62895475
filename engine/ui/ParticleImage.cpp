/*
 * Turns the particles of an effect into a part of a canvas. The effect is left to the canvas once
 * on attaching; after that, each Build() makes a fresh shape from it.
 */
#include "engine/ui/ParticleImage.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

void ParticleImage::Attached() {
    Graphic::Attached();
    takesTouches = false;
    Object().Get<ParticleEffect>()->LeaveToCanvas();
}

void ParticleImage::Build(std::vector<Part>& parts) const {
    const auto* effect = Object().Get<ParticleEffect>();
    if (!effect) return; // the object was destroyed in this frame
    Shape shape = effect->MakeShape();
    if (shape.vertices.empty()) return;
    for (Vertex& vertex : shape.vertices) {
        // Particles kept in world space must follow the object's inverse transform to match local
        // ones.
        if (effect->inWorld) vertex.position = Object().WorldToLocal(vertex.position);
        vertex.color = vertex.color * color;
    }
    parts.push_back({std::move(shape), effect->sprite->texture});
}

} // namespace Engine
