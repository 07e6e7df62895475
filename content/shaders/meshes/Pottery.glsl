// Clay and glazes. The colour of a corner tells how rough the surface is there, how much light gets there and how
// far up it lies. Above the gate there is already the next surface; what is painted lies over both.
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
}
