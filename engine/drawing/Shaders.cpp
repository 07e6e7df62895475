// The engine's shaders. Others are in the content, in shaders/ and, for meshes, in shaders/meshes/. Each has a function
// Shade(), which returns the colour of a pixel, multiplied by alpha. The code around it, which all of them share, is
// below.

#include "engine/app/Application.h"
#include "engine/drawing/Shader.h"
#include "engine/files/Files.h"

#include <map>

namespace Engine {

namespace {

// Vertex shader for vertices that are already in world space: "clip" takes them straight to the
// screen, and "spot" passes them on unchanged. The locations 0 to 2 are a contract with the code
// that sets up the vertex arrays. The names of the outputs must match the inputs in FragmentHead,
// or the program doesn't link. "#version" has to be the very start of the text, so no line break
// may come before it.
constexpr const char* VertexSource = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 clip;
out vec2 point;
out vec4 tint;
out vec3 spot;
void main() {
    gl_Position = clip * vec4(position, 1);
    spot = position;
    point = uv;
    tint = color;
}
)";

// Vertex shader for vertices in a mesh's own space. "place" takes them to the world first, so that
// "spot" can be compared with "eye" and the shadow map, and "clip" then takes them to the screen.
// mat3(place) turns the normal without shifting it. Scaling and interpolation change its length,
// which is why the light code normalizes "facing" again.
constexpr const char* MeshVertex = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec3 normal;
uniform mat4 clip, place;
out vec2 point;
out vec4 tint;
out vec3 spot, facing;
void main() {
    vec4 world = place * vec4(position, 1);
    gl_Position = clip * world;
    spot = world.xyz;
    facing = mat3(place) * normal;
    point = uv;
    tint = color;
}
)";

// Blend and stencil values, "_HidesNothing" and "_HasHoles" are read by the graphics device, not by the shader.
constexpr const char* FragmentHead = R"(#version 300 es
precision highp float;
in vec2 point;
in vec4 tint;
in vec3 spot; // in the world
out vec4 pixel;
uniform sampler2D _MainTex;
uniform vec4 _Color; // 1 1 1 1
uniform float _BlendOp; // 0
uniform float _Stencil; // 0
uniform float _StencilComp; // 3
uniform float alphaCutoff;

vec4 Multiplied(vec4 color) { return vec4(color.rgb * color.a, color.a); }
vec4 Tint() { return Multiplied(tint) * Multiplied(_Color); }
vec4 Picture() { return texture(_MainTex, point); }
// A stamp that covers a part of the target: nothing beyond its edges.
vec4 Stamp(vec2 at) {
    bool isInside = all(greaterThanEqual(at, vec2(0))) && all(lessThanEqual(at, vec2(1)));
    return isInside ? texture(_MainTex, at) : vec4(0);
}
)";

// The comments in these texts are data: the Shader constructor reads the defaults from them, here
// 1 and 10. Editing such a comment changes how things are drawn. These two lines stand apart
// because a shader may bring its own, and GLSL doesn't allow a uniform to be declared twice.
constexpr const char* DefaultBlending = "uniform float _BlendSrc; // 1\nuniform float _BlendDst; // 10\n";

// Light on meshes, as in a room: one lamp, the sky above, the ground below, and their reflections. `color` is not
// multiplied by alpha. The alpha of "_EmissionColor" says how much of the mesh's own colour it replaces.
constexpr const char* Light = R"(
in vec3 facing;
uniform vec3 eye;
uniform vec4 _LightDirection; // -0.55 0.75 -0.7 0
uniform vec4 _LightColor; // 1 0.95 0.86 1
uniform vec4 _SkyColor; // 0.62 0.62 0.68 1
uniform vec4 _GroundColor; // 0.5 0.4 0.36 1
uniform vec4 _EmissionColor; // 0 0 0 0
uniform float _Glossiness; // 0.2
uniform float _Reflections; // 1
// What is far away gets its colour, from the first to the second of these distances.
uniform vec4 _FogColor; // 0 0 0 0
uniform vec4 _FogRange; // 0 300 0 0

// How much of the lamp's light gets here, past the other bodies.
#ifdef SHADED
precision highp sampler2DShadow;
uniform sampler2DShadow shadows;
uniform mat4 shadowPlace;
// x: strength of the shadows, from 0 to 1. y: blur radius, as a fraction of the map; 0 = sharp.
// z: size of a pixel of the map, in units of the world. w: distance from the camera at which shadows end.
uniform vec4 shadowLook;
float Lamplight() {
    vec3 outwards = normalize(facing);
    float side = dot(outwards, normalize(_LightDirection.xyz));
    float above = 1.5 * shadowLook.z * sqrt(1.0 - min(side * side, 1.0)) * (side < 0.0 ? -1.0 : 1.0);
    vec3 mapPoint = (shadowPlace * vec4(spot + outwards * above, 1)).xyz;
    if (any(lessThan(mapPoint.xy, vec2(0))) || any(greaterThan(mapPoint.xy, vec2(1)))) return 1.0;
    float blurRadius = shadowLook.y, light;
    if (blurRadius > 0.0)
        light = 0.25 * (texture(shadows, mapPoint + vec3(-blurRadius, -blurRadius, 0)) +
                        texture(shadows, mapPoint + vec3(blurRadius, -blurRadius, 0)) +
                        texture(shadows, mapPoint + vec3(-blurRadius, blurRadius, 0)) +
                        texture(shadows, mapPoint + vec3(blurRadius, blurRadius, 0)));
    else
        light = texture(shadows, mapPoint);
    float far = smoothstep(0.9, 1.0, length(eye - spot) / shadowLook.w);
    return 1.0 - shadowLook.x * (1.0 - light) * (1.0 - far);
}
#else
float Lamplight() { return 1.0; }
#endif

#ifdef SHAPE
vec4 Lit(vec4 color, vec3 normal, float gloss) { return color; }
#else
vec4 Lit(vec4 color, vec3 normal, float gloss) {
    vec3 toEye = normalize(eye - spot), toLight = normalize(_LightDirection.xyz), surfaceNormal = normalize(facing);
    float lamp = max(0.0, (dot(normal, toLight) + 0.25) / 1.25), lampVisibility = Lamplight();
    vec3 light = mix(_GroundColor.rgb, _SkyColor.rgb, 0.5 + 0.5 * normal.y) +
                 _LightColor.rgb * lamp * lamp * lampVisibility;
    float shine = pow(max(0.0, dot(normal, normalize(toEye + toLight))), mix(8.0, 260.0, gloss * gloss));
    float rim = pow(1.0 - max(0.0, dot(surfaceNormal, toEye)), 4.0);
    // A bright window, as it shows on everything that is glazed; soft, so that it is shine on grooves and rims, too.
    vec3 mirrored = reflect(-toEye, surfaceNormal);
    vec2 pane = (vec2(dot(mirrored, normalize(vec3(0.8, 0, 0.6))), mirrored.y) - vec2(0.42, 0.34)) / vec2(0.2, 0.34);
    float window = mirrored.z < 0.35 ? smoothstep(0.0, 1.0, 1.0 - dot(pane, pane)) * smoothstep(0.4, 0.6, gloss) : 0.0;
    vec3 gleam = _LightColor.rgb * shine * lampVisibility * mix(0.06, 1.0, gloss) +
                 (_SkyColor.rgb * rim * 0.6 + 0.3 * _Reflections * window) * gloss;
    vec3 result = color.rgb * light + gleam;
    // Compresses bright colours, so that their texture stays visible.
    result = mix(result, 0.7 + 0.3 * (1.0 - exp((0.7 - result) / 0.3)), step(0.7, result));
    float fog = clamp((length(eye - spot) - _FogRange.x) / max(_FogRange.y - _FogRange.x, 0.001), 0.0, 1.0);
    result = mix(result, _FogColor.rgb, _FogColor.a * fog);
    // Soft where the body turns away.
    float side = abs(dot(surfaceNormal, toEye));
    float alpha = color.a * clamp(side / max(fwidth(side), 0.0001) + 0.25, 0.0, 1.0);
    return vec4((result * (1.0 - _EmissionColor.a) + _EmissionColor.rgb) * alpha, alpha);
}
#endif
// Where a body has parts in front of each other, nothing may be seen between them.
vec4 Solid(vec4 color) { return vec4(color.rgb / max(color.a, 0.01), 1); }
)";

// Calls the Shade() of whichever shader stands before it. A shape marks pixels without regard to
// colour, so faint ones must be discarded: with a cutoff of 0.5, alpha 0.2 leaves no mark. With
// SHAPE, Lit() returns its colour unchanged, so the alpha compared here is that of the picture and
// tints, without the softened edges.
constexpr const char* FragmentEnd = R"(
void main() {
    pixel = Shade();
#ifdef SHAPE
    if (pixel.a < alphaCutoff) discard;
#endif
}
)";

// One built-in shader: the name to ask for and the text that defines Shade() with its own
// uniforms. Those that call Lit() or Solid() or read "facing" or "eye" need isForMeshes, as these
// are declared just in Light.
struct Row {
    const char *name, *shade;
    bool isForMeshes = false;
};

// Some numbers, traced. Text: with _OutlineWidth 0.1, the outline starts at distance 0.4 and the
// face at 0.5; the face is divided by tint.a because the last line multiplies letter, outline and
// underlay by it together. Masked: a pixel of the target reads the same pixel of the mask, so both
// must have the same size. Picture: below 0.4, the line of sight is within about 24 degrees of the
// surface. Decal: with _Amount 0.5, it is full up to half way to the edge and gone at three
// quarters; with 0, nothing shows.
constexpr Row Rows[] = {
    {"Sprite", "vec4 Shade() { return Picture() * Tint(); }"},

    // Letters from the distances in a font's picture; the outline is at 0.5.
    {"Text", R"(
uniform vec4 _OutlineColor; // 0 0 0 1
uniform float _OutlineWidth; // 0
uniform vec4 _UnderlayColor; // 0 0 0 0
uniform vec4 _UnderlayOffset; // 0 -0.003 0 0
uniform float _UnderlaySoftness; // 0.1
uniform float _UnderlayDilate; // 0
uniform vec4 _SpecularColor; // 1 1 1 1

vec4 Shade() {
    float distance = texture(_MainTex, point).a;
    float blur = 0.7 * fwidth(distance);
    float face = smoothstep(0.5 - blur, 0.5 + blur, distance);
    float edge = 0.5 - _OutlineWidth;
    float outlined = smoothstep(edge - blur, edge + blur, distance);
    vec4 light = vec4(_SpecularColor.rgb, 1);
    vec4 glyph = mix(Multiplied(_OutlineColor) * outlined, Multiplied(tint * _Color * light) / max(tint.a, 0.001),
                     face);
    float below = texture(_MainTex, point - _UnderlayOffset.xy).a;
    float wide = edge - 0.5 * _UnderlayDilate; // 1 is as far as the picture tells
    vec4 shadow = Multiplied(_UnderlayColor) * smoothstep(wide - _UnderlaySoftness, wide + _UnderlaySoftness, below);
    return (glyph + shadow * (1.0 - glyph.a)) * tint.a;
}
)"},

    {"Skeleton", R"(
uniform float _Cutoff; // 0
uniform float _StraightAlphaInput; // 0
vec4 Shade() {
    vec4 color = Picture();
    if (_StraightAlphaInput > 0.5) color = Multiplied(color);
    if (color.a < _Cutoff) discard;
    return color * Tint();
})"},

    // Art that is visible only inside the masks of its room, if there are any.
    {"Masked", R"(
uniform sampler2D _MaskMap;
uniform float _MaskMapFlag; // 0
vec4 Shade() {
    float inside = texture(_MaskMap, gl_FragCoord.xy / vec2(textureSize(_MaskMap, 0))).a;
    return Picture() * Tint() * (_MaskMapFlag > 0.5 ? inside : 1.0);
})"},
    {"Custom/Mask", "vec4 Shade() { return Picture() * Tint(); }"},

    {"Matcap", R"(
uniform sampler2D _MatCap;
uniform vec4 _MatCapPart; // 0 0 1 1
vec4 Shade() { return Picture() * texture(_MatCap, _MatCapPart.xy + point * _MatCapPart.zw) * Tint(); })"},

    {"Lit", "vec4 Shade() { return Lit(texture(_MainTex, point) * tint * _Color, normalize(facing), _Glossiness); }",
     true},

    {"Solid", "vec4 Shade() { return Solid(Lit(vec4(tint.rgb * _Color.rgb, 1), normalize(facing), _Glossiness)); }",
     true},

    // Flat picture that stands in space. Transparent pixels are left out, and so is all of it when it is seen almost
    // from its edge.
    {"Picture", R"(
uniform float _HasHoles; // 1
vec4 Shade() {
    vec4 color = Picture() * Tint();
    vec3 across = normalize(cross(dFdx(spot), dFdy(spot)));
    if (color.a < 0.3 || abs(dot(across, normalize(eye - spot))) < 0.4) discard;
    return color;
})",
     true},

    // Something on a surface, such as a hole or a shadow. It opens from its middle as "_Amount" grows.
    {"Decal", R"(
uniform float _Amount; // 1
uniform float _HidesNothing; // 1
vec4 Shade() {
    float away = 2.0 * length(point - 0.5);
    return Picture() * Tint() * (1.0 - smoothstep(_Amount * 1.5 - 0.25, _Amount * 1.5, away));
})",
     true},
};

} // namespace

// Puts a whole shader together around the text of Shade(). For meshes, that includes Light. There,
// Lamplight() looks up a point moved off the surface by up to 1.5 map pixels, so that a body
// doesn't shade itself; strength 0.6 with a quarter of the light gives 1 - 0.6 * 0.75 = 0.55.
// Lit() lets the lamp reach a little past the side that faces it, and compresses what is above
// 0.7: 1 becomes about 0.89.
static Shader Make(std::string name, const std::string& shade, bool isForMeshes) {
    // Searches the plain text, so a mention in a comment counts too. A shader that names
    // "_BlendSrc" must also declare "_BlendDst" if it needs one.
    const bool blendsItself = shade.find("_BlendSrc") != shade.npos;
    // The order matters: FragmentHead begins with "#version", GLSL wants functions declared before
    // they are called, so Light precedes the shade text, and main() in FragmentEnd calls Shade().
    return {std::move(name), isForMeshes ? MeshVertex : VertexSource,
            std::string(FragmentHead) + (isForMeshes ? Light : "") + (blendsItself ? "" : DefaultBlending) + shade +
                FragmentEnd};
}

// Made on the first call and not changed afterwards, so pointers into the list stay valid.
// Programs uses such pointers as part of its keys.
const std::vector<Shader>& Shader::All() {
    static const auto shaders = [] {
        std::vector<Shader> all;
        for (auto& row : Rows) all.push_back(Make(row.name, row.shade, row.isForMeshes));
        return all;
    }();
    return shaders;
}

// The engine's own shaders come first: a file in the content with the name "Sprite" is not looked
// at.
const Shader* Shader::Named(std::string_view name) {
    for (auto& shader : All())
        if (shader.name == name) return &shader;

    using ContentShaders = std::map<std::string, Shader, std::less<>>;
    // Files are read once and then kept here. Adding to a std::map doesn't move its other entries,
    // so pointers returned earlier stay valid.
    auto& loaded = App().The<ContentShaders>();
    if (const auto found = loaded.find(name); found != loaded.end()) return &found->second;
    // The folder decides the kind: a file in the second one is built with MeshVertex and Light. If
    // both have the name, the first wins.
    for (const char* folder : {"/shaders/", "/shaders/meshes/"}) {
        const auto text = Files::Read(App().settings.contentFolder + folder + std::string(name) + ".glsl");
        if (text)
            return &loaded.emplace(name, Make(std::string(name), *text, folder != std::string("/shaders/")))
                        .first->second;
    }
    // A failure is not remembered, so the next call for this name tries both files again.
    return nullptr;
}

} // namespace Engine
