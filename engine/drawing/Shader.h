#pragma once

#include "engine/drawing/ShaderValues.h"

#include <string>
#include <vector>

namespace Engine {

/// Program for the graphics chip, as text. Its values are found by their declarations:
///
///     uniform float _Cutoff; // 0.5     a value and its default
///     uniform sampler2D _Mask;
///     #ifdef _GRAY                      a keyword
class Shader {
public:
    Shader(std::string name, std::string vertex, std::string fragment);

    const std::string name, vertex, fragment;

    struct Property {
        std::string name;
        ShaderName id;
        Base::Vector4 standard; // default value
        bool isTexture, isKeyword;
    };
    const std::vector<Property>& Properties() const { return properties; }
    const Property* Find(ShaderName property) const;

    /// Returns null if there is no shader of this name.
    static const Shader* Named(std::string_view name);
    static const std::vector<Shader>& All();

private:
    void ReadProperties(const std::string& text);

    std::vector<Property> properties;
};

} // namespace Engine
