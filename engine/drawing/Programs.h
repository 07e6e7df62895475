#pragma once

#include "engine/drawing/ShaderValues.h"

#include <GLES3/gl3.h>

#include <map>
#include <string>
#include <vector>

namespace Engine {

class Material;
class Shader;

/// A value that a program reads.
struct Uniform {
    GLint location;
    GLenum type;
    ShaderName name;
    ShaderName textureOfTiling; // "_MainTexTiling" tells how "_MainTex" is laid
    GLint unit;                 // of textures
    Base::Vector4 standard;
};

/// A shader on the chip, and where it reads what it is told.
struct Program {
    GLuint id = 0;
    GLint clip = -1, alphaCutoff = -1, place = -1, eye = -1, shadowPlace = -1, shadowLook = -1;
    std::vector<Uniform> uniforms;
};

/// The shaders as the chip runs them, each in the variants that materials have asked for.
class Programs {
public:
    Programs() = default;
    Programs(const Programs&) = delete;
    Programs& operator=(const Programs&) = delete;
    ~Programs();

    /// A shape only tells where something is, as masks do. What is shaded gets the shadows of other bodies.
    enum class Purpose : std::uint8_t { Picture, Shape, Shaded };
    /// What is drawn next is drawn with this one.
    const Program& Use(const Material& material, Purpose purpose);

private:
    struct Variant {
        const Shader* shader;
        std::string defines;
        friend auto operator<=>(const Variant&, const Variant&) = default;
    };
    static Program Link(const Variant& variant);

    std::map<Variant, Program> all;
};

} // namespace Engine
