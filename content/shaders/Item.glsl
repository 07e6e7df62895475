// The colour carries data: no red means tinted, blue is how much of the dial is left.
uniform vec4 _TintColor; // 0.45 0.45 0.6 1
vec4 Shade() {
    vec4 color = Picture() * tint.a * Multiplied(_Color);
    return vec4(color.rgb * mix(_TintColor.rgb, vec3(1), tint.r), color.a);
}
