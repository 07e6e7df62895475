// Measures how much of a picture is painted. The target is much smaller: red is the share of the area around a pixel
// that is painted, green the share that _Mask lets count.
uniform float _BlendSrc; // 1
uniform float _BlendDst; // 0
uniform sampler2D _Mask;
uniform vec4 _MaskChannel; // 1 1 1 1
uniform float _Threshold; // 0.5
vec4 Shade() {
    vec2 pixel = vec2(dFdx(point.x), dFdy(point.y));
    float filled = 0.0, all = 0.0;
    for (int i = 0; i < 64; ++i) {
        vec2 spot = point + ((vec2(float(i % 8), float(i / 8)) + 0.5) / 8.0 - 0.5) * pixel;
        vec3 mask = texture(_Mask, spot).rgb * _MaskChannel.rgb;
        float counts = max(mask.r, max(mask.g, mask.b));
        all += counts;
        filled += texture(_MainTex, spot).a < _Threshold ? 0.0 : counts;
    }
    return vec4(filled / 64.0, all / 64.0, 0, 1);
}
