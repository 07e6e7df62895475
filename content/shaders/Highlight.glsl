// Draws a sprite brighter, by _InteriorHighlightPower.
uniform float _InteriorHighlightPower; // 0
vec4 Shade() {
    vec4 color = Picture() * Tint();
    return vec4(color.rgb + _InteriorHighlightPower * color.a, color.a);
}
