// Clay, wood, glass and glazes. Vertex colour: red = roughness, green = light that gets there, blue = share of the
// height. The surface is visible between _PortalGate and _PortalUpperGate, in shares of the height. The layers of paint
// lie over it: burnt marks are cut in and dull, brush strokes are thick and wet, prints are flat.
uniform vec4 _MainTexTiling; // 1 1 0 0
uniform vec4 _Surface; // 0.1 0.5 0 0
uniform vec4 _RoughColor; // 1 1 1 1
uniform float _PortalGate; // -2
uniform float _PortalUpperGate; // 2
uniform sampler2D _BurntTex;
uniform sampler2D _BandsTex;
uniform sampler2D _StrokesTex;
uniform sampler2D _PrintsTex;
// Shine of each layer: red = glossiness, green = metal, blue = relief, which stands out above a half.
uniform sampler2D _BandsShine;
uniform sampler2D _StrokesShine;
uniform sampler2D _PrintsShine;
// Shape of the edge of a surface that runs down: light parts are ahead.
uniform sampler2D _PortalTexture;
uniform float _BurningProgress; // 1
uniform float _BandsOnTop; // 0
vec4 Over(vec4 above, vec4 below) { return above + below * (1.0 - above.a); }
// Returns the slope at the edges of a layer: x around the piece, y up.
vec2 Slope(sampler2D layer) {
    const float step = 0.0035;
    float here = texture(layer, point).a;
    return vec2(here - texture(layer, point + vec2(step, 0)).a, here - texture(layer, point + vec2(0, step)).a);
}
vec2 Relief(sampler2D layer) {
    const float step = 0.002;
    vec4 here = texture(layer, point), beside = texture(layer, point + vec2(step, 0)),
         above = texture(layer, point + vec2(0, step));
    return here.b - 0.5 * here.a - vec2(beside.b - 0.5 * beside.a, above.b - 0.5 * above.a);
}
vec4 Shade() {
    vec3 color = texture(_MainTex, point * _MainTexTiling.xy).rgb * _Color.rgb;
    float edge = tint.b + 0.02 * sin(point.x * 44.0) + 0.012 * sin(point.x * 107.0);
    if (edge > _PortalUpperGate) discard;
    vec4 ahead = texture(_PortalTexture, vec2(point.x * 3.0, 0.5));
    edge += 0.16 * (ahead.r - 0.5) * ahead.a;
    float there = smoothstep(_PortalGate - 0.01, _PortalGate + 0.01, edge);
    if (there == 0.0) discard;
    // Light gets in where the upper part of a surface has gone: the inside of old glass is visible through new glass.
    float light = max(tint.g, smoothstep(0.4, 0.1, _PortalUpperGate - edge));
    vec3 surface = _Surface.xyz;
    vec4 burnt = texture(_BurntTex, point) * mix(0.62, 1.0, _BurningProgress);
    vec4 bands = texture(_BandsTex, point);
    float open = 1.0 - _BandsOnTop * bands.a; // visible part of the strokes
    vec4 strokes = texture(_StrokesTex, point) * open;
    vec4 prints = texture(_PrintsTex, point);
    vec4 paint = Over(prints, Over(strokes + bands * (1.0 - (1.0 - _BandsOnTop) * strokes.a), burnt));
    vec4 shine = texture(_PrintsShine, point) +
                 (1.0 - prints.a) * (texture(_StrokesShine, point) * open + (1.0 - strokes.a) * texture(_BandsShine, point));
    color *= mix(vec3(1), _RoughColor.rgb, tint.r);
    color = color * (1.0 - paint.a) + paint.rgb;
    float way = tint.b * 34.0 + point.x;
    vec3 normal = normalize(facing);
    normal.y += surface.y * (0.16 * sin(way * 6.2831853) + 0.1 * sin(way * 17.3) * (0.4 + tint.r));
    vec2 slope = Slope(_StrokesTex) * 0.45 * open - Slope(_BurntTex) * 0.55;
    slope += (Relief(_PrintsShine) + (1.0 - prints.a) * (Relief(_StrokesShine) * open + Relief(_BandsShine))) * 1.1;
    normal += normalize(cross(vec3(0, 1, 0), facing) + vec3(0.0001)) * slope.x + vec3(0, slope.y, 0);
    color *= 1.0 - surface.y * 0.07 * sin(way * 6.2831853 + 1.2);
    float wetEdge = smoothstep(0.05, 0.0, abs(edge - _PortalGate)) * 0.35;
    float gloss = mix(surface.x * (1.0 - 0.8 * burnt.a), max(surface.x, 0.62), strokes.a * (1.0 - prints.a));
    gloss = max(gloss, shine.r);
    // Fresh burnt marks still glow.
    vec3 embers = vec3(0.95, 0.36, 0.06) * burnt.a * 0.75 * (1.0 - _BurningProgress);
    vec4 seen = Lit(vec4((color + wetEdge) * light + embers, 1), normalize(normal), gloss * light);
    // Metal mirrors light in its own colour.
    vec3 between = normalize(normalize(eye - spot) + normalize(_LightDirection.xyz));
    float mirrored = pow(max(0.0, dot(normalize(normal), between)), 14.0);
    seen.rgb += paint.rgb * _LightColor.rgb * shine.g * (0.95 * mirrored - 0.12) * light;
    // Glass is most transparent where it faces the camera, but opaque where it is very bright.
    float side = abs(dot(normalize(facing), normalize(eye - spot)));
    // Hot glass is brightest at its sides, where the eye looks through most of it, and redder at the top, which cools
    // first.
    seen.rgb += surface.z * _EmissionColor.rgb * (1.3 * pow(1.0 - side, 1.5) - 0.12);
    vec3 heat = mix(vec3(1.06, 1.12, 0.9), vec3(1, 0.7, 0.5), smoothstep(0.0, 0.9, tint.b));
    seen.rgb *= mix(vec3(1), heat, surface.z * _EmissionColor.a);
    float solid = 1.0 - surface.z * pow(side, 0.7) * (1.0 - paint.a);
    return seen * (there * max(solid, smoothstep(0.8, 1.0, min(seen.r, min(seen.g, seen.b)))));
}
