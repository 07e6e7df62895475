// The outline of a body that is not there: it glows where its surface turns away, in front of everything.
uniform float _Width; // 0.8
vec4 Shade() {
    float side = 1.0 - abs(dot(normalize(facing), normalize(eye - spot)));
    float glow = pow(smoothstep(1.0 - _Width, 1.0, side), 2.0) + 0.1;
    gl_FragDepth = 0.0;
    return Multiplied(_Color) * glow * (0.8 + 0.2 * sin(tint.b * 70.0));
}
