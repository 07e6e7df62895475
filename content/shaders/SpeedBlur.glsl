// Motion blur for a sprite that moves sideways. The distance is in pixels, because the sprite may have neighbours in
// its texture.
uniform float _Intensity; // 0
uniform float _Multiplier; // 0
vec4 Shade() {
    float step = 10.0 * _Multiplier / float(textureSize(_MainTex, 0).x);
    vec4 smeared = vec4(0.0);
    for (int i = -4; i <= 4; ++i) smeared += texture(_MainTex, point + vec2(float(i) * step, 0.0));
    return mix(Picture(), smeared / 9.0, _Intensity) * Tint();
}
