// The outline of a body that is not there: it glows where its surface turns away, in front of everything. A wave of
// light runs up on it again and again.
uniform float _Width; // 0.8
uniform float _SpawnY; // 0
uniform vec4 _Tint; // 1 1 1 1
vec4 Shade() {
    float side = 1.0 - abs(dot(normalize(facing), normalize(eye - spot)));
    float glow = pow(smoothstep(1.0 - _Width, 1.0, side), 2.0) + 0.1;
    float away = (tint.b - fract(_SpawnY) * 1.5 + 0.2) * 7.0;
    float wave = exp(-away * away);
    glow *= smoothstep(0.0, 0.12, tint.b); // the foot of the clay is to be seen
    gl_FragDepth = 0.0;
    return Multiplied(_Color * _Tint) * min(glow * (0.8 + 0.2 * sin(tint.b * 70.0)) * (1.0 + 1.3 * wave) + 0.16 * wave, 1.0);
}
