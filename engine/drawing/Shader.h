#pragma once

#include "engine/drawing/ShaderValues.h"

#include <string>
#include <vector>

namespace Engine {

/// A program for the graphics chip, in text. What it can be told is read from its own declarations:
///
///     uniform float _Cutoff; // 0.5          a value and its default
///     uniform sampler2D _Mask;
///     #ifdef _GRAY                           a keyword
class Shader {
public:
    Shader(std::string name, std::string vertex, std::string fragment);

    const std::string name, vertex, fragment;

    struct Property {
        std::string name;
        ShaderName id;
        Base::Vector4 standard;
        bool isTexture, isKeyword;
    };
    const std::vector<Property>& Properties() const { return properties; }
    const Property* Find(ShaderName property) const;

    /// None when there is no shader of this name.
    static const Shader* Named(std::string_view name);
    static const std::vector<Shader>& All();

private:
    void ReadProperties(const std::string& text);

    std::vector<Property> properties;
};

} // namespace Engine
