/*
 * Builds OpenGL programs on demand and keeps one for each variant, meaning a shader together with
 * its defines. Use() derives the variant from material and purpose, and Link() compiles a missing
 * one and records where its uniforms are. All of this, the destructor included, needs the current
 * OpenGL context.
 */
#include "engine/drawing/Programs.h"

#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/ShadowMap.h"

#include <algorithm>
#include <string_view>

namespace Engine {

namespace {

GLuint Compile(GLenum kind, const std::string& defines, const std::string& text, const std::string& name) {
    // GLSL wants #version before everything else, so the defines go after the first line. Without
    // a line break, npos + 1 is 0 and they go to the front.
    const auto version = text.find('\n') + 1;
    const std::string source = text.substr(0, version) + defines + text.substr(version);
    const GLuint id = glCreateShader(kind);
    const char* start = source.c_str();
    glShaderSource(id, 1, &start, nullptr);
    glCompileShader(id);
    GLint isCompiled = 0;
    glGetShaderiv(id, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char reason[1024] = "";
        glGetShaderInfoLog(id, sizeof reason, nullptr, reason);
        // The faulty shader is still returned and its program stored, so the error is logged once
        // per variant, not at each use.
        Log::Error("The shader '" + name + "' is faulty: " + reason);
    }
    return id;
}

} // namespace

Program Programs::Link(const Variant& variant) {
    const Shader& shader = *variant.shader;
    Program program;
    program.id = glCreateProgram();
    for (const GLuint part : {Compile(GL_VERTEX_SHADER, variant.defines, shader.vertex, shader.name),
                              Compile(GL_FRAGMENT_SHADER, variant.defines, shader.fragment, shader.name)}) {
        glAttachShader(program.id, part);
        // Only marks the shader: it lives on while it is attached to the program.
        glDeleteShader(part);
    }
    glLinkProgram(program.id);
    // glUniform1i() below acts on the program in use.
    glUseProgram(program.id);
    const std::pair<const char*, GLint&> engineUniforms[] = {
        {"clip", program.clip}, {"alphaCutoff", program.alphaCutoff}, {"place", program.place},
        {"eye", program.eye},   {"shadowPlace", program.shadowPlace}, {"shadowLook", program.shadowLook}};
    for (auto& [name, location] : engineUniforms) location = glGetUniformLocation(program.id, name);

    GLint count = 0, units = 0;
    glGetProgramiv(program.id, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char text[128] = "";
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(program.id, GLuint(i), sizeof text, nullptr, &size, &type, text);
        std::string name = text;
        // Arrays are reported as "name[0]"; without a bracket, min() keeps the whole name.
        name.resize(std::min(name.size(), name.find('[')));
        const GLint location = glGetUniformLocation(program.id, text);
        // The engine's own uniforms already have fields in `program`, so they are left out of the
        // list.
        if (std::ranges::any_of(engineUniforms, [&](auto& known) { return known.second == location; })) continue;
        if (type == GL_SAMPLER_2D_SHADOW) {
            glUniform1i(location, ShadowMap::Unit);
            continue;
        }
        constexpr std::string_view tiling = "Tiling";
        // "_MainTexTiling" belongs to the texture "_MainTex".
        const ShaderName textureOfTiling = name.ends_with(tiling) ? name.substr(0, name.size() - tiling.size()) : "";
        const Shader::Property* property = shader.Find(name);
        const bool isTexture = type == GL_SAMPLER_2D;
        program.uniforms.push_back({location, type, name, textureOfTiling, isTexture ? units : 0,
                                    property ? property->standard : Base::Vector4()});
        // Textures get units 0, 1, 2 in the order found, and the list above records the same
        // number.
        if (isTexture) glUniform1i(location, units++);
    }
    return program;
}

Programs::~Programs() {
    for (auto& [variant, program] : programs) glDeleteProgram(program.id);
}

const Program& Programs::Use(const Material& material, Purpose purpose) {
    // The order must match the values of `Purpose`.
    constexpr const char* defines[] = {"", "#define SHAPE\n", "#define SHADED\n"};
    Variant variant{&material.GetShader(), defines[static_cast<int>(purpose)]};
    // Keywords are added in the shader's order, so equal sets give equal text and find the same
    // program.
    for (auto& property : variant.shader->Properties())
        if (property.isKeyword && material.HasKeyword(property.id))
            variant.defines += "#define " + property.name + "\n";
    const auto found = programs.find(variant);
    const Program& program =
        found != programs.end() ? found->second : programs.emplace(variant, Link(variant)).first->second;
    glUseProgram(program.id);
    return program;
}

} // namespace Engine
