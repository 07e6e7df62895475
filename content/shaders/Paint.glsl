// Draws paint onto a canvas. The channels of the texture are the shares of three colours; wet paint below mixes with
// them in streaks. For a stroke, _TailMask shapes the ends, and the red of a vertex is the x coordinate in it. Without
// this mask, the green of a vertex is the width of the stroke, which gets thinner at both ends.
uniform sampler2D _Below;
uniform sampler2D _Mask;
uniform float _InvertMask; // 0
uniform float _AlphaFunction; // 1
uniform float _Mixing; // 0
uniform float _IsStroke; // 0
uniform sampler2D _TailMask;
uniform float _HasTailMask; // 0
uniform vec4 _ChannelColorR; // 1 1 1 1
uniform vec4 _ChannelColorG; // 1 1 1 1
uniform vec4 _ChannelColorB; // 1 1 1 1
vec4 Shade() {
    vec3 shares = Picture().rgb;
    float sum = shares.r + shares.g + shares.b, cover = clamp(sum, 0.0, 1.0);
    if (_IsStroke > 0.5) {
        float width = sqrt(tint.g * (2.0 - tint.g));
        float isRound = smoothstep(1.0, 0.8, abs(point.y * 2.0 - 1.0) / max(width, 0.001));
        cover *= _HasTailMask > 0.5 ? texture(_TailMask, vec2(tint.r, point.y)).a : isRound;
    }
    cover = pow(cover, _AlphaFunction);
    vec3 color = (shares.r * _ChannelColorR.rgb + shares.g * _ChannelColorG.rgb + shares.b * _ChannelColorB.rgb);
    vec2 spot = gl_FragCoord.xy / vec2(textureSize(_Below, 0));
    vec4 below = texture(_Below, spot);
    float isWet = _Mixing * below.a * (0.35 + 0.65 * shares.b / max(sum, 0.001));
    color = mix(color / max(sum, 0.001), below.rgb / max(below.a, 0.01), isWet);
    float mask = texture(_Mask, spot).a;
    return vec4(color, 1) * cover * mix(mask, 1.0 - mask, _InvertMask);
}
