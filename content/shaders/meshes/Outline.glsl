// Outline of a body, in front of everything: the surface glows where it turns away from the camera, and is hardly
// visible elsewhere. Waves of light run up on it. The dark edge is visible on a light wall, and the glow on dark clay.
uniform float _Width; // 0.8
uniform float _SpawnY; // 0
uniform vec4 _Tint; // 1 1 1 1
uniform vec4 _EdgeColor; // 0.07 0.2 0.72 1
vec4 Shade() {
    float side = 1.0 - abs(dot(normalize(facing), normalize(eye - spot)));
    float glow = pow(smoothstep(1.0 - _Width, 1.0, side), 2.0) + 0.1;
    float away = (tint.b - fract(_SpawnY) * 1.5 + 0.2) * 7.0;
    float wave = exp(-away * away);
    glow *= smoothstep(0.0, 0.12, tint.b); // keeps the foot of the clay visible
    gl_FragDepth = 0.0;
    vec4 color = mix(_Color * _Tint, vec4(_EdgeColor.rgb, _Color.a), smoothstep(0.62, 0.78, side));
    return Multiplied(color) * min(glow * (0.8 + 0.2 * sin(tint.b * 70.0)) * (1.0 + 1.3 * wave) + 0.16 * wave, 1.0);
}
