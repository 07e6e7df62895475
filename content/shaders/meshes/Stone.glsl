// Stone, from the boulder to the polished figure. Vertex colour: red = how polished it is, green = light that gets
// there, blue = share of the height, alpha = 0 for inlays such as eyes, else 1. Texture coordinates: u = distance from
// the next edge, v = grain: below 0.5 for the figure, 1 for the outside of the boulder, 2 where that is broken. Until
// it is polished, the figure looks like broken stone. Paint is visible between _PortalGate and _PortalUpperGate.
uniform mat4 place;
uniform sampler2D _NoiseTex;
uniform vec4 _VeinColor; // 0.6 0.6 0.65 0.8
uniform vec4 _Look; // 2.2 0.85 0 0
uniform vec4 _BrokenColor; // 1 1 1 1
uniform vec4 _BrokenVeinColor; // 0.6 0.6 0.65 0.8
uniform vec4 _BrokenLook; // 2.2 0.85 0 0
uniform float _PortalGate; // -1
uniform float _PortalUpperGate; // 2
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
    float height = tint.b + 0.04 * (Cloud(at * 9.0) - 0.5);
    if (height < _PortalGate || height >= _PortalUpperGate) discard;
    float grain = Cloud(at * 38.0), rough = 1.0 - tint.r, broken = point.y < 0.5 ? rough : step(1.5, point.y);
    vec4 vein = mix(_VeinColor, _BrokenVeinColor, broken);
    vec2 look = mix(_Look.xy, _BrokenLook.xy, broken);
    float bend = Cloud(at * look.x), line = Cloud(at * look.x * 2.1 + 2.6 * bend);
    float veins = smoothstep(0.09, 0.0, abs(line - 0.5)) * smoothstep(0.3, 0.65, bend) + 0.3 * smoothstep(0.5, 0.8, bend);
    vec3 color = mix(mix(_Color.rgb, _BrokenColor.rgb, broken), vein.rgb, veins * vein.a);
    vec3 dusty = mix(color, vec3(dot(color, vec3(0.3, 0.55, 0.15))), 0.3) * (0.7 + 0.34 * grain) + 0.06;
    // Inlays are of another stone, which dust hides until the figure is polished.
    float inlaid = smoothstep(0.6, 0.4, tint.a) * tint.r;
    vec3 inlay = dot(color, vec3(0.3, 0.55, 0.15)) > 0.3 ? vec3(0.07, 0.06, 0.09) : vec3(0.95, 0.72, 0.3);
    color = mix(mix(color, dusty, rough), inlay, inlaid) * mix(0.4, 1.0, smoothstep(0.0, 0.011, point.x));
    float edge = 1.0 - clamp(point.x / 0.032, 0.0, 1.0);
    vec3 normal = Bumped(normalize(facing), min(point.y, 1.0) * rough * grain * 0.005 - 0.014 * edge * edge);
    return Solid(Lit(vec4(color * tint.g, 1), normal, max((1.0 - rough) * look.y, inlaid) * tint.g));
}
