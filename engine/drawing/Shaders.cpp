// The engine's shaders. Each one is a function that answers the colour of a pixel, multiplied by alpha; around it
// stands the frame below, with what all of them know.

#include "engine/drawing/Shader.h"

#include <array>

namespace Engine {

namespace {

constexpr const char* Vertex = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 clip;
out vec2 point;
out vec4 tint;
void main() {
    gl_Position = clip * vec4(position, 1);
    point = uv;
    tint = color;
}
)";

// The blend values are read by the device, not by the program.
constexpr const char* FragmentHead = R"(#version 300 es
precision highp float;
in vec2 point;
in vec4 tint;
out vec4 pixel;
uniform sampler2D _MainTex;
uniform vec4 _Color; // 1 1 1 1
uniform float _BlendSrc; // 1
uniform float _BlendDst; // 10
uniform float _BlendOp; // 0
uniform float _Stencil; // 0
uniform float _StencilComp; // 3
uniform float alphaCutoff;

vec4 Multiplied(vec4 color) { return vec4(color.rgb * color.a, color.a); }
)";

constexpr const char* FragmentEnd = R"(
void main() {
    pixel = Shade();
#ifdef SHAPE
    if (pixel.a < alphaCutoff) discard;
#endif
}
)";

struct Row {
    const char *name, *shade;
};

constexpr Row Rows[] = {
    // Letters from a font's picture of distances: the outline lies at a half.
    {"Text", R"(
uniform vec4 _OutlineColor; // 0 0 0 1
uniform float _OutlineWidth; // 0
uniform vec4 _UnderlayColor; // 0 0 0 0
uniform vec4 _UnderlayOffset; // 0 -0.003 0 0
uniform float _UnderlaySoftness; // 0.1
uniform vec4 _SpecularColor; // 1 1 1 1

vec4 Shade() {
    float distance = texture(_MainTex, point).a;
    float blur = 0.7 * fwidth(distance);
    float face = smoothstep(0.5 - blur, 0.5 + blur, distance);
    float edge = 0.5 - _OutlineWidth;
    float whole = smoothstep(edge - blur, edge + blur, distance);
    vec4 light = vec4(_SpecularColor.rgb, 1);
    vec4 letter = mix(Multiplied(_OutlineColor) * whole, Multiplied(tint * _Color * light) / max(tint.a, 0.001), face);
    float below = texture(_MainTex, point - _UnderlayOffset.xy).a;
    vec4 shadow = Multiplied(_UnderlayColor) * smoothstep(edge - _UnderlaySoftness, edge + _UnderlaySoftness, below);
    return (letter + shadow * (1.0 - letter.a)) * tint.a;
}
)"},
    {"Sprite", R"(
vec4 Shade() { return texture(_MainTex, point) * Multiplied(tint) * Multiplied(_Color); }
)"},
};

} // namespace

const Shader* Shader::Named(std::string_view name) {
    static const auto shaders = [] {
        std::vector<Shader> all;
        for (auto& row : Rows) all.emplace_back(row.name, Vertex, std::string(FragmentHead) + row.shade + FragmentEnd);
        return all;
    }();
    for (auto& shader : shaders)
        if (shader.name == name) return &shader;
    return nullptr;
}

} // namespace Engine
