// Streak of light that runs over a button while _ShineLocation goes from 0 to 1.
uniform float _ShineLocation; // 0
vec4 Shade() {
    vec4 color = Picture() * Tint();
    float way = (point.x + point.y * 0.3) / 1.3;
    float light = smoothstep(0.12, 0.0, abs(way - mix(-0.15, 1.15, _ShineLocation)));
    return vec4(color.rgb + light * 0.6 * color.a, color.a);
}
