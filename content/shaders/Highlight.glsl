// Things in a room that blink when they can be chosen.
uniform float _Cutoff; // 0
uniform float _StraightAlphaInput; // 0
uniform float _InteriorHighlightPower; // 0
vec4 Shade() {
    vec4 color = Picture();
    if (_StraightAlphaInput > 0.5) color = Multiplied(color);
    if (color.a < _Cutoff) discard;
    color *= Tint();
    return vec4(color.rgb + _InteriorHighlightPower * color.a, color.a);
}
