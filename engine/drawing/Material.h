#pragma once

#include "engine/content/AssetField.h"
#include "engine/drawing/ShaderValues.h"

#include <string>

namespace Engine {

class Shader;

/// Values of "_StencilComp": where a surface is seen, relative to the masks around it. All other values count as
/// Inside.
namespace StencilComp {
constexpr int Inside = 3, Outside = 6, Always = 8;
}

/// How a surface is drawn: a shader and its values. A copy is independent of the original.
class Material : public ShaderValues {
public:
    /// Takes the name of a shader. If it is unknown, logs an error and uses "Sprite".
    explicit Material(std::string_view shader = "Sprite");

    const Shader& GetShader() const { return *shader; }
    void SetShader(std::string_view name);
    /// True if the shader reads a value of this name.
    bool Has(ShaderName name) const;

    /// Return the value that was set, or the shader's default, or 0.
    int Int(ShaderName name) const { return static_cast<int>(Float(name)); }
    float Float(ShaderName name) const { return Vector(name).x; }
    Base::Vector4 Vector(ShaderName name) const;
    Base::Color Color(ShaderName name) const;
    std::shared_ptr<Texture> GetTexture(ShaderName name) const;

    /// Turns a variant of the shader on or off.
    void SetKeyword(ShaderName keyword, bool on) { SetInt(keyword, on); }
    bool HasKeyword(ShaderName keyword) const { return Int(keyword) != 0; }

    /// Renderers with the same sorting layer and order are drawn by ascending queue.
    int queue = StandardQueue;
    static constexpr int StandardQueue = 3000;

    /// Designers write a material like this: {"shader": "Text", "colors": {"_OutlineColor": "#402000"}, "numbers":
    /// {"_OutlineWidth": 0.2}}.
    void Describe(Base::Fields& f);
    void Loaded();

private:
    struct Written;

    const Shader* shader;
    std::shared_ptr<Written> written; // only while the material is being read
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Material>> : Engine::AssetField<Engine::Material> {};
