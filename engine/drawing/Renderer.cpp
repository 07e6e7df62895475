/*
 * Keeps what decides the drawing order of a component, and the material and shader values with
 * which a renderer is drawn.
 */
#include "engine/drawing/Renderer.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

SortingLayer SortingLayerOf(std::string_view name) {
    return Base::ValueOf<SortingLayer>(name).value_or(SortingLayer::Default);
}

// Clamps before the cast, which would wrap: 40000 becomes 32767, not -25536.
void Sorted::SetOrder(int value) { order = static_cast<std::int16_t>(std::clamp(value, INT16_MIN, INT16_MAX)); }

void Sorted::Describe(Base::Fields& f) {
    f("sortingLayer", layer);
    FIELDS(f, order);
}

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

bool Renderer::IsSeenBy(const Camera* camera) const { return camera && camera->Sees(Object().Layer()); }

Base::Vector3 Renderer::SortingPoint() const { return Object().Position(); }

// Makes the values on the first call, so that renderers without any carry just a null pointer.
ShaderValues& Renderer::OwnValues() {
    if (!ownValues) ownValues = std::make_unique<ShaderValues>();
    return *ownValues;
}

void Renderer::Describe(Base::Fields& f) {
    Sorted::Describe(f);
    FIELDS(f, material);
}

// The copy gets its own set of values, so later changes to one renderer don't show on the other.
// The textures in them stay shared.
void Renderer::CopiedFrom(const Component& original) {
    auto& other = static_cast<const Renderer&>(original);
    CopyMaterialOf(other);
    if (other.ownValues) ownValues = std::make_unique<ShaderValues>(*other.ownValues);
}

} // namespace Engine
