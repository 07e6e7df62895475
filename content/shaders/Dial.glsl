uniform vec4 _FillColor; // 0.35 0.8 0.3 1
vec4 Shade() {
    vec2 way = point - 0.5;
    float turn = fract(atan(way.x, way.y) / 6.2831853 + 1.0);
    vec4 color = Picture() * tint.a * Multiplied(_Color);
    return turn < 1.0 - tint.b ? vec4(color.rgb * _FillColor.rgb, color.a) : color;
}
