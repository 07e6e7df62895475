// Draws a sprite in shades of grey.
vec4 Shade() {
    vec4 color = Picture() * Tint();
    return vec4(vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), color.a);
}
