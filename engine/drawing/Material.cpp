/*
 * Answers what value a shader gets under a name: the one set here, or else the shader's default,
 * or else 0. When a material is read, Describe() collects the values by name in a temporary
 * `Written`, and Loaded() passes them to the setters and drops it. An unknown shader name is
 * logged and replaced.
 */
#include "engine/drawing/Material.h"

#include "engine/app/Log.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Texture.h"

#include <map>

namespace Engine {

struct Material::Written {
    std::string shader;
    std::map<std::string, Base::Color> colors;
    std::map<std::string, float> numbers;
    std::map<std::string, std::shared_ptr<Texture>> textures;
};

Material::Material(std::string_view name) { SetShader(name); }

void Material::SetShader(std::string_view name) {
    shader = Shader::Named(name);
    if (shader) return;
    Log::Error("There is no shader '" + std::string(name) + "'");
    // The other methods use `shader` without a test for null.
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
    // Unlike numbers, textures have no default from the shader: the result is null if none was
    // set.
    const Value* value = Find(name);
    return value ? value->texture : nullptr;
}

void Material::Describe(Base::Fields& f) {
    // Starts with the present shader, so that a text without one keeps it.
    if (!written) written = std::make_shared<Written>(Written{.shader = shader->name});
    f("shader", written->shader)("queue", queue);
    f("colors", written->colors)("numbers", written->numbers)("textures", written->textures);
}

void Material::Loaded() {
    if (!written) return;
    SetShader(written->shader);
    for (auto& [name, color] : written->colors) SetColor(name, color);
    for (auto& [name, number] : written->numbers) SetFloat(name, number);
    for (auto& [name, texture] : written->textures) SetTexture(name, texture);
    written.reset();
}

} // namespace Engine
