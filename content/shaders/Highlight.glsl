// A thing that shines up.
uniform float _InteriorHighlightPower; // 0
vec4 Shade() {
    vec4 color = Picture() * Tint();
    return vec4(color.rgb + _InteriorHighlightPower * color.a, color.a);
}
