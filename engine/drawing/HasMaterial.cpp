/*
 * Keeps a material shared until an object asks for its own; `hasOwnMaterial` remembers that, and
 * decides whether a copied object duplicates the material.
 */
#include "engine/drawing/HasMaterial.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"

namespace Engine {

const std::shared_ptr<Material>& HasMaterial::StandardMaterial() const { return App().drawing.StandardMaterial(); }

void HasMaterial::SetMaterial(std::shared_ptr<Material> value) {
    material = std::move(value);
    hasOwnMaterial = false;
}

Material& HasMaterial::OwnMaterial() {
    // If none was set, this copies the standard material, so that changes do not reach the other
    // objects that use it.
    if (!hasOwnMaterial) material = std::make_shared<Material>(*SharedMaterial());
    hasOwnMaterial = true;
    return *material;
}

void HasMaterial::CopyMaterialOf(const HasMaterial& original) {
    if (!original.hasOwnMaterial) return;
    material = std::make_shared<Material>(*original.material);
    hasOwnMaterial = true;
}

} // namespace Engine
