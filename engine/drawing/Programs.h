#pragma once

#include "engine/drawing/ShaderValues.h"

#include <GLES3/gl3.h>

#include <map>
#include <string>
#include <vector>

namespace Engine {

class Material;
class Shader;

/// Value that a shader program reads.
struct Uniform {
    GLint location;
    GLenum type;
    ShaderName name;
    ShaderName textureOfTiling; // "_MainTexTiling" belongs to the texture "_MainTex"
    GLint unit;                 // of textures: the unit that they are bound to
    Base::Vector4 standard;     // default value
};

/// Compiled shader, with the locations of its values.
struct Program {
    GLuint id = 0;
    GLint clip = -1, alphaCutoff = -1, place = -1, eye = -1, shadowPlace = -1, shadowLook = -1;
    std::vector<Uniform> uniforms;
};

/// All compiled shaders, in the variants that materials have used.
class Programs {
public:
    Programs() = default;
    Programs(const Programs&) = delete;
    Programs& operator=(const Programs&) = delete;
    ~Programs();

    /// What a program draws. Picture: the usual colours. Shape: no colours; only marks pixels, for masks and shadows.
    /// Shaded: colours of a mesh on which other meshes throw shadows.
    enum class Purpose : std::uint8_t { Picture, Shape, Shaded };
    /// Selects the program for what is drawn next. Compiles it if necessary.
    const Program& Use(const Material& material, Purpose purpose);

private:
    struct Variant {
        const Shader* shader;
        std::string defines;
        friend auto operator<=>(const Variant&, const Variant&) = default;
    };
    static Program Link(const Variant& variant);

    std::map<Variant, Program> programs;
};

} // namespace Engine
