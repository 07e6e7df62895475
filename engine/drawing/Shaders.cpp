// The engine's shaders. Each one is a function that answers the colour of a pixel, multiplied by alpha; around it
// stands the frame below, with what all of them know.

#include "engine/drawing/Shader.h"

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

// The blend and stencil values, and whether a mesh hides what is drawn behind it later, are read by the device, not by
// the program.
constexpr const char* FragmentHead = R"(#version 300 es
precision highp float;
in vec2 point;
in vec4 tint;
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

constexpr const char* OverEachOther = "uniform float _BlendSrc; // 1\nuniform float _BlendDst; // 10\n";
constexpr const char* Erasing = "uniform float _BlendSrc; // 0\nuniform float _BlendDst; // 10\n";

// How a body looks in the light of a room: one lamp, the sky above and the ground below, and what shines of both.
// `color` is not multiplied by its alpha. The alpha of the emission is how much of the body's own colour it outshines.
constexpr const char* Light = R"(
in vec3 spot, facing;
uniform vec3 eye;
uniform vec4 _LightDirection; // -0.55 0.75 -0.7 0
uniform vec4 _LightColor; // 1 0.95 0.86 1
uniform vec4 _SkyColor; // 0.62 0.62 0.68 1
uniform vec4 _GroundColor; // 0.5 0.4 0.36 1
uniform vec4 _EmissionColor; // 0 0 0 0
uniform float _Glossiness; // 0.2

vec4 Lit(vec4 color, vec3 normal, float gloss) {
    vec3 toEye = normalize(eye - spot), toLight = normalize(_LightDirection.xyz), even = normalize(facing);
    float lamp = max(0.0, (dot(normal, toLight) + 0.25) / 1.25);
    vec3 light = mix(_GroundColor.rgb, _SkyColor.rgb, 0.5 + 0.5 * normal.y) + _LightColor.rgb * lamp * lamp;
    float shine = pow(max(0.0, dot(normal, normalize(toEye + toLight))), mix(8.0, 260.0, gloss * gloss));
    float rim = pow(1.0 - max(0.0, dot(even, toEye)), 4.0);
    // A window with a cross bar, as it shows on everything that is glazed.
    vec3 mirrored = reflect(-toEye, even);
    vec2 pane = vec2(dot(mirrored, normalize(vec3(0.8, 0, 0.6))), mirrored.y) - vec2(0.42, 0.34);
    vec2 frame = smoothstep(0.0, 0.03, vec2(0.17, 0.24) - abs(pane)) * smoothstep(0.008, 0.024, abs(pane));
    float window = mirrored.z < 0.35 ? frame.x * frame.y * smoothstep(0.4, 0.6, gloss) : 0.0;
    vec3 gleam = _LightColor.rgb * shine * mix(0.06, 1.0, gloss) + (_SkyColor.rgb * rim * 0.6 + 0.3 * window) * gloss;
    vec3 seen = color.rgb * light + gleam;
    // What is bright keeps its drawing.
    seen = mix(seen, 0.7 + 0.3 * (1.0 - exp((0.7 - seen) / 0.3)), step(0.7, seen));
    // Soft where the body turns away.
    float side = abs(dot(even, toEye));
    float alpha = color.a * clamp(side / max(fwidth(side), 0.0001) + 0.25, 0.0, 1.0);
    return vec4((seen * (1.0 - _EmissionColor.a) + _EmissionColor.rgb) * alpha, alpha);
}
// Where a body has parts in front of each other, nothing may be seen between them.
vec4 Solid(vec4 color) { return vec4(color.rgb / max(color.a, 0.01), 1); }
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
    const char* blending = OverEachOther;
    bool isForMeshes = false;
};

constexpr Row Rows[] = {
    {"Sprite", "vec4 Shade() { return Picture() * Tint(); }"},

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

    {"Skeleton", R"(
uniform float _Cutoff; // 0
uniform float _StraightAlphaInput; // 0
vec4 Shade() {
    vec4 color = Picture();
    if (_StraightAlphaInput > 0.5) color = Multiplied(color);
    if (color.a < _Cutoff) discard;
    return color * Tint();
})"},

    // Things in a room that blink when they can be chosen.
    {"Highlight", R"(
uniform float _Cutoff; // 0
uniform float _StraightAlphaInput; // 0
uniform float _InteriorHighlightPower; // 0
vec4 Shade() {
    vec4 color = Picture();
    if (_StraightAlphaInput > 0.5) color = Multiplied(color);
    if (color.a < _Cutoff) discard;
    color *= Tint();
    return vec4(color.rgb + _InteriorHighlightPower * color.a, color.a);
})"},

    // A streak of light that runs over a button from 0 to 1.
    {"Shine", R"(
uniform float _ShineLocation; // 0
vec4 Shade() {
    vec4 color = Picture() * Tint();
    float way = (point.x + point.y * 0.3) / 1.3;
    float light = smoothstep(0.12, 0.0, abs(way - mix(-0.15, 1.15, _ShineLocation)));
    return vec4(color.rgb + light * 0.6 * color.a, color.a);
})"},

    // Art that shows only inside the masks of its room, when there are any.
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
vec4 Shade() { return Picture() * texture(_MatCap, point) * Tint(); })"},

    // A piece of a jigsaw: a window of the picture in the shape of a cell of the second texture.
    {"Piece", R"(
uniform sampler2D _PuzzleTex;
uniform vec4 _MainTiling; // 1 1 0 0
uniform vec4 _PuzzleTiling; // 1 1 0 0
vec4 Shade() {
    float shape = texture(_PuzzleTex, point * _PuzzleTiling.xy + _PuzzleTiling.zw).a;
    return texture(_MainTex, point * _MainTiling.xy + _MainTiling.zw) * Tint() * shape;
})"},

    // The colour carries data: no red means tinted, blue is how much of the dial is left.
    {"Item", R"(
uniform vec4 _TintColor; // 0.45 0.45 0.6 1
vec4 Shade() {
    vec4 color = Picture() * tint.a * Multiplied(_Color);
    return vec4(color.rgb * mix(_TintColor.rgb, vec3(1), tint.r), color.a);
})"},
    {"Dial", R"(
uniform vec4 _FillColor; // 0.35 0.8 0.3 1
vec4 Shade() {
    vec2 way = point - 0.5;
    float turn = fract(atan(way.x, way.y) / 6.2831853 + 1.0);
    vec4 color = Picture() * tint.a * Multiplied(_Color);
    return turn < 1.0 - tint.b ? vec4(color.rgb * _FillColor.rgb, color.a) : color;
})"},

    {"Dirt", R"(
uniform float _Alpha; // 1
uniform float _CleanMode; // 0
uniform sampler2D _ClearTex;
vec4 Shade() {
    float clean = _CleanMode > 0.5 ? texture(_ClearTex, point).a : 0.0;
    return Picture() * Tint() * _Alpha * (1.0 - clean);
})"},
    {"DirtBrush", R"(
uniform vec4 _NeedUV; // 0 0 0 0
uniform vec4 _Scale; // 1 1 0 0
vec4 Shade() { return Stamp((point - 0.5 - _NeedUV.xy) * _Scale.xy + 0.5); })"},
    {"ScratchBrush", R"(
uniform vec4 _OffsetScale; // 0 0 1 1
vec4 Shade() { return Stamp((point - _OffsetScale.xy) * _OffsetScale.zw); })",
     Erasing},

    {"Lit", "vec4 Shade() { return Lit(texture(_MainTex, point) * tint * _Color, normalize(facing), _Glossiness); }",
     OverEachOther, true},

    {"Solid", "vec4 Shade() { return Solid(Lit(vec4(tint.rgb * _Color.rgb, 1), normalize(facing), _Glossiness)); }",
     OverEachOther, true},

    // A picture that stands in space, without what can be seen through.
    {"Picture", R"(
vec4 Shade() {
    vec4 color = Picture() * Tint();
    if (color.a < 0.3) discard;
    return color;
})",
     OverEachOther, true},

    // What lies on a surface, such as a hole or a shadow. It opens from its middle as the amount grows.
    {"Decal", R"(
uniform float _Amount; // 1
uniform float _HidesNothing; // 1
vec4 Shade() {
    float away = 2.0 * length(point - 0.5);
    return Picture() * Tint() * (1.0 - smoothstep(_Amount * 1.5 - 0.25, _Amount * 1.5, away));
})",
     OverEachOther, true},

    // Clay and glazes. The colour of a corner tells how rough the surface is there, how much light gets there and how
    // far up it lies. Above the gate there is already the next surface; what is painted lies over both.
    {"Pottery", R"(
uniform vec4 _MainTexTiling; // 1 1 0 0
uniform vec4 _Surface; // 0.1 0.5 0 0
uniform sampler2D _NextTex;
uniform vec4 _NextTexTiling; // 1 1 0 0
uniform vec4 _NextColor; // 1 1 1 1
uniform vec4 _NextSurface; // 0.1 0.5 0 0
uniform float _PortalGate; // 2
uniform sampler2D _PaintTex;
vec4 Shade() {
    vec4 present = texture(_MainTex, point * _MainTexTiling.xy) * _Color;
    vec4 next = texture(_NextTex, point * _NextTexTiling.xy) * _NextColor;
    float edge = tint.b + 0.02 * sin(point.x * 44.0) + 0.012 * sin(point.x * 107.0);
    float isNext = smoothstep(_PortalGate - 0.01, _PortalGate + 0.01, edge);
    vec3 surface = mix(_Surface.xyz, _NextSurface.xyz, isNext);
    vec4 paint = texture(_PaintTex, point);
    vec3 color = mix(present.rgb, next.rgb, isNext) * (1.0 - paint.a) + paint.rgb;
    float way = tint.b * 34.0 + point.x;
    vec3 normal = normalize(facing);
    normal.y += surface.y * (0.16 * sin(way * 6.2831853) + 0.1 * sin(way * 17.3) * (0.4 + tint.r));
    color *= 1.0 - surface.y * 0.07 * sin(way * 6.2831853 + 1.2);
    float wetEdge = smoothstep(0.05, 0.0, abs(edge - _PortalGate)) * 0.35;
    vec4 seen = Lit(vec4((color + wetEdge) * tint.g, 1), normalize(normal), surface.x * tint.g);
    // Glass: what is behind it shows where it is looked at straight, but not through what shines.
    float side = abs(dot(normalize(facing), normalize(eye - spot)));
    float solid = 1.0 - surface.z * pow(side, 0.7) * (1.0 - paint.a);
    return seen * max(solid, smoothstep(0.8, 1.0, min(seen.r, min(seen.g, seen.b))));
})",
     OverEachOther, true},
    // Stone, from the boulder to the polished figure. The colour of a corner tells how polished it is there, how much
    // light gets there, how far up it lies and whether it is the stone itself; u is the way to the next edge, v how
    // grainy it is. Above the gate there is already the next stone.
    {"Stone", R"(
uniform mat4 place;
uniform sampler2D _NoiseTex;
uniform vec4 _VeinColor; // 0.6 0.6 0.65 0.8
uniform vec4 _Look; // 2.2 0.85 0 0
uniform vec4 _NextColor; // 1 1 1 1
uniform vec4 _NextVeinColor; // 0.6 0.6 0.65 0.8
uniform vec4 _NextLook; // 2.2 0.85 0 0
uniform float _PortalGate; // 2
float Cloud(vec3 at) {
    vec3 cell = floor(at), inside = fract(at);
    inside *= inside * (3.0 - 2.0 * inside);
    ivec2 corner = ivec2(cell.xy + vec2(37, 17) * cell.z);
    vec2 layers = mix(mix(texelFetch(_NoiseTex, corner & 255, 0).rg,
                          texelFetch(_NoiseTex, (corner + ivec2(1, 0)) & 255, 0).rg, inside.x),
                      mix(texelFetch(_NoiseTex, (corner + ivec2(0, 1)) & 255, 0).rg,
                          texelFetch(_NoiseTex, (corner + ivec2(1, 1)) & 255, 0).rg, inside.x), inside.y);
    return mix(layers.r, layers.g, inside.z);
}
vec3 Bumped(vec3 normal, float height) {
    vec3 x = dFdx(spot), y = dFdy(spot), a = cross(y, normal), b = cross(normal, x);
    float size = dot(x, a);
    return normalize(abs(size) * normal - sign(size) * (dFdx(height) * a + dFdy(height) * b));
}
vec4 Shade() {
    vec3 at = (spot - place[3].xyz) * mat3(place) / dot(place[0].xyz, place[0].xyz) + 20.0;
    float grain = Cloud(at * 38.0), rough = 1.0 - tint.r;
    float isNext = smoothstep(_PortalGate - 0.01, _PortalGate + 0.01, tint.b + 0.04 * (Cloud(at * 9.0) - 0.5));
    vec4 vein = mix(_VeinColor, _NextVeinColor, isNext);
    vec2 look = mix(_Look.xy, _NextLook.xy, isNext);
    float bend = Cloud(at * look.x), line = Cloud(at * look.x * 2.1 + 2.6 * bend);
    float veins = smoothstep(0.09, 0.0, abs(line - 0.5)) * smoothstep(0.3, 0.65, bend) + 0.3 * smoothstep(0.5, 0.8, bend);
    vec3 color = mix(mix(_Color.rgb, _NextColor.rgb, isNext), vein.rgb, veins * vein.a);
    vec3 dusty = mix(color, vec3(dot(color, vec3(0.3, 0.55, 0.15))), 0.3) * (0.7 + 0.34 * grain) + 0.06;
    // Eyes and the like are of another stone, which the dust hides.
    float inlaid = smoothstep(0.6, 0.4, tint.a) * tint.r;
    vec3 inlay = dot(color, vec3(0.3, 0.55, 0.15)) > 0.3 ? vec3(0.07, 0.06, 0.09) : vec3(0.95, 0.72, 0.3);
    color = mix(mix(color, dusty, rough), inlay, inlaid) * mix(0.4, 1.0, smoothstep(0.0, 0.011, point.x));
    float edge = 1.0 - clamp(point.x / 0.032, 0.0, 1.0);
    vec3 normal = Bumped(normalize(facing), point.y * rough * grain * 0.005 - 0.014 * edge * edge);
    return Solid(Lit(vec4(color * tint.g, 1), normal, max((1.0 - rough) * look.y, inlaid) * tint.g));
})",
     OverEachOther, true},
    // Petals and leaves: thin, seen from both sides, and light comes through.
    {"Petal", R"(
uniform float _DiscardingHeight; // -1000
vec4 Shade() {
    if (spot.y < _DiscardingHeight) discard;
    vec3 toEye = normalize(eye - spot), toLight = normalize(_LightDirection.xyz), normal = normalize(facing);
    normal *= dot(normal, toEye) < 0.0 ? -1.0 : 1.0;
    float lamp = max(0.0, (dot(normal, toLight) + 0.35) / 1.35), through = max(0.0, -dot(normal, toLight));
    vec3 light = mix(_GroundColor.rgb, _SkyColor.rgb, 0.5 + 0.5 * normal.y) + _LightColor.rgb * (lamp * lamp + 0.45 * through) + 0.2;
    float shine = pow(max(0.0, dot(normal, normalize(toEye + toLight))), 24.0);
    vec3 seen = tint.rgb * _Color.rgb * light + _LightColor.rgb * shine * _Glossiness;
    return vec4(mix(seen, 0.7 + 0.3 * (1.0 - exp((0.7 - seen) / 0.3)), step(0.7, seen)), 1);
})",
     OverEachOther, true},

    // Paint that falls onto a canvas. The picture says where each of its three colours lies; what is wet below mixes
    // with it in streaks. Of a stroke, the red of a corner tells how far it has come: it is thin at both ends.
    {"Paint", R"(
uniform sampler2D _Below;
uniform sampler2D _Mask;
uniform float _InvertMask; // 0
uniform float _AlphaFunction; // 1
uniform float _Mixing; // 0
uniform float _IsStroke; // 0
uniform vec4 _ChannelColorR; // 1 1 1 1
uniform vec4 _ChannelColorG; // 1 1 1 1
uniform vec4 _ChannelColorB; // 1 1 1 1
vec4 Shade() {
    vec3 shares = Picture().rgb;
    float sum = shares.r + shares.g + shares.b, cover = clamp(sum, 0.0, 1.0);
    if (_IsStroke > 0.5) {
        float way = clamp(1.0 - abs(tint.r * 2.0 - 1.0), 0.0, 1.0);
        float width = tint.r < 0.5 ? sqrt(way * (2.0 - way)) : pow(way, 0.6);
        cover *= smoothstep(1.0, 0.8, abs(point.y * 2.0 - 1.0) / max(width, 0.001));
    }
    cover = pow(cover, _AlphaFunction);
    vec3 color = (shares.r * _ChannelColorR.rgb + shares.g * _ChannelColorG.rgb + shares.b * _ChannelColorB.rgb);
    vec2 spot = gl_FragCoord.xy / vec2(textureSize(_Below, 0));
    vec4 below = texture(_Below, spot);
    float isWet = _Mixing * below.a * (0.35 + 0.65 * shares.b / max(sum, 0.001));
    color = mix(color / max(sum, 0.001), below.rgb / max(below.a, 0.01), isWet);
    float mask = texture(_Mask, spot).a;
    return vec4(color, 1) * cover * mix(mask, 1.0 - mask, _InvertMask);
})"},

    // Colour that soaks into a canvas: a little more of it around wherever there is some, until it is too thin.
    {"Spread", R"(
uniform vec4 _Spreading; // 0 0 0 0
vec4 Shade() {
    vec4 here = Picture();
    vec4 most = here;
    for (int i = 0; i < 8; ++i) {
        float angle = float(i) * 0.78539816;
        vec4 near = texture(_MainTex, point - _Spreading.xy * vec2(cos(angle), sin(angle))) * 0.9;
        if (near.a > most.a) most = near;
    }
    return mix(here, most, 0.35);
})",
     "uniform float _BlendSrc; // 1\nuniform float _BlendDst; // 0\n"},

    // A canvas with what is painted on it: threads show where it is bare, and thick paint shines. A stencil has holes.
    {"Canvas", R"(
uniform sampler2D _ColorSource;
uniform sampler2D _Holes;
uniform float _Threads; // 150
uniform float _ThreadHeight; // 0.0002
uniform float _Relief; // 0.004
uniform float _PaintGloss; // 0.5
uniform float _HasHoles; // 0
// In widths of the canvas, however large that is.
float Height(vec2 at) {
    vec4 paint = texture(_ColorSource, at);
    vec2 size = vec2(textureSize(_ColorSource, 0));
    vec2 threads = sin(at * size / size.x * _Threads * 6.2831853);
    float body = paint.a * (0.75 + 0.25 * dot(paint.rgb, vec3(0.333)));
    return _ThreadHeight * threads.x * threads.y * (1.0 - 0.8 * paint.a) + _Relief * body;
}
vec4 Shade() {
    vec2 right = dFdx(point), up = dFdy(point);
    float height = Height(point);
    vec3 acrossX = dFdx(spot), acrossY = dFdy(spot), even = normalize(facing);
    vec3 sideX = cross(acrossY, even), sideY = cross(even, acrossX);
    float turn = dot(acrossX, sideX);
    float width = length(acrossX) / max(length(right), 0.000001);
    vec3 slope = ((Height(point + right) - height) * sideX + (Height(point + up) - height) * sideY) * width;
    vec3 normal = normalize(abs(turn) * even - sign(turn) * slope);
    vec4 paint = texture(_ColorSource, point);
    vec3 color = _Color.rgb * tint.rgb * (1.0 - paint.a) + 0.87 * paint.rgb; // wet, it is deeper
    vec4 seen = Lit(vec4(color, _Color.a), normal, mix(_Glossiness, _PaintGloss, paint.a) * 0.8);
    return seen * (1.0 - _HasHoles * texture(_Holes, point).a);
})",
     OverEachOther, true},

    // The outline of a body that is not there: it glows where its surface turns away, in front of everything.
    {"Outline", R"(
uniform float _Width; // 0.8
vec4 Shade() {
    float side = 1.0 - abs(dot(normalize(facing), normalize(eye - spot)));
    float glow = pow(smoothstep(1.0 - _Width, 1.0, side), 2.0) + 0.1;
    gl_FragDepth = 0.0;
    return Multiplied(_Color) * glow * (0.8 + 0.2 * sin(tint.b * 70.0));
})",
     OverEachOther, true},
};

} // namespace

const std::vector<Shader>& Shader::All() {
    static const auto shaders = [] {
        std::vector<Shader> all;
        for (auto& row : Rows)
            all.emplace_back(row.name, row.isForMeshes ? MeshVertex : Vertex,
                             std::string(FragmentHead) + (row.isForMeshes ? Light : "") + row.blending + row.shade +
                                 FragmentEnd);
        return all;
    }();
    return shaders;
}

const Shader* Shader::Named(std::string_view name) {
    for (auto& shader : All())
        if (shader.name == name) return &shader;
    return nullptr;
}

} // namespace Engine
