// Bloom: parts that are brighter than a threshold shine beyond their edges. _THRESHOLD takes them out of the picture,
// _BLUR_DOWN and _BLUR_UP blur them on the way to smaller textures and back, and the pass without a keyword adds them
// to the picture.
uniform float _Spread; // 1
uniform vec4 _ThresholdParams; // 1 -0.25 0 0
uniform float _BloomIntensity; // 1
uniform sampler2D _BloomTex;
vec4 Near(float x, float y) {
    return texture(_MainTex, point + vec2(x, y) * _Spread / vec2(textureSize(_MainTex, 0)));
}
vec4 Corners(float away) { return Near(-away, -away) + Near(away, -away) + Near(-away, away) + Near(away, away); }
vec4 Shade() {
#ifdef _THRESHOLD
    vec3 found = Corners(1.0).rgb / 4.0;
    float bright = max(found.r, max(found.g, found.b));
    return vec4(found * max(0.0, bright * _ThresholdParams.x + _ThresholdParams.y) / max(bright, 0.001), 1);
#endif
#ifdef _BLUR_DOWN
    return (Near(0.0, 0.0) * 4.0 + Corners(1.0)) / 8.0;
#endif
#ifdef _BLUR_UP
    vec4 cross = Near(-1.0, 0.0) + Near(1.0, 0.0) + Near(0.0, -1.0) + Near(0.0, 1.0);
    return (Corners(0.5) * 2.0 + cross) / 12.0;
#endif
    vec4 color = Picture();
    vec3 light = min(texture(_BloomTex, point).rgb * _Color.rgb * _BloomIntensity, 1.0);
    // Bright parts of the picture keep their colours.
    return vec4(color.rgb + light * (1.0 - max(color.r, max(color.g, color.b))), color.a);
}
