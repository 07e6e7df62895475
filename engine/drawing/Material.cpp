#include "engine/drawing/Material.h"

#include "engine/app/Log.h"
#include "engine/drawing/Shader.h"

namespace Engine {

Material::Material(std::string_view name) { SetShader(name); }

void Material::SetShader(std::string_view name) {
    shader = Shader::Named(name);
    if (shader) return;
    Log::Error("There is no shader '" + std::string(name) + "'");
    shader = Shader::Named("Sprite");
}

bool Material::Has(ShaderName name) const { return shader->Find(name) != nullptr; }

Base::Vector4 Material::Vector(ShaderName name) const {
    if (const Value* value = Find(name)) return value->number;
    const Shader::Property* property = shader->Find(name);
    return property ? property->standard : Base::Vector4();
}

Base::Color Material::Color(ShaderName name) const {
    const Base::Vector4 v = Vector(name);
    return {v.x, v.y, v.z, v.w};
}

std::shared_ptr<Texture> Material::GetTexture(ShaderName name) const {
    const Value* value = Find(name);
    return value ? value->texture : nullptr;
}

} // namespace Engine
