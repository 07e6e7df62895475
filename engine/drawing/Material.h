#pragma once

#include "engine/content/AssetField.h"
#include "engine/drawing/ShaderValues.h"

#include <string>

namespace Engine {

class Shader;

/// How a surface is drawn: a shader and the values it is given. A copy is a material of its own.
class Material : public ShaderValues {
public:
    /// One of the engine's shaders by name; an unknown name is logged and draws as "Sprite".
    explicit Material(std::string_view shader = "Sprite");

    const Shader& GetShader() const { return *shader; }
    void SetShader(std::string_view name);
    /// Whether the shader reads a value of this name.
    bool Has(ShaderName name) const;

    /// What is set, else the shader's default, else 0.
    int Int(ShaderName name) const { return static_cast<int>(Float(name)); }
    float Float(ShaderName name) const { return Vector(name).x; }
    Base::Vector4 Vector(ShaderName name) const;
    Base::Color Color(ShaderName name) const;
    std::shared_ptr<Texture> GetTexture(ShaderName name) const;

    /// Switches variants of the shader on and off.
    void SetKeyword(ShaderName keyword, bool on) { SetInt(keyword, on); }
    bool HasKeyword(ShaderName keyword) const { return Int(keyword) != 0; }

    /// Things of one order are drawn by ascending queue.
    int queue = StandardQueue;
    static constexpr int StandardQueue = 3000;

    /// As designers write it, for instance {"shader": "Text", "colors": {"_OutlineColor": "#402000"}, "numbers":
    /// {"_OutlineWidth": 0.2}}.
    void Describe(Base::Fields& f);
    void Loaded();

private:
    struct Written;

    const Shader* shader;
    std::shared_ptr<Written> written; // while it is being read
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Material>> : Engine::AssetField<Engine::Material> {};
