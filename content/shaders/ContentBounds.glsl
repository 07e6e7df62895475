// Writes one pixel for each row of a texture, or for each column: 1 if anything in it is visible, else 0.
uniform float _IsColumn; // 0
vec4 Shade() {
    ivec2 size = textureSize(_MainTex, 0), here = ivec2(gl_FragCoord.xy);
    float most = 0.0;
    for (int i = 0; i < (_IsColumn > 0.5 ? size.y : size.x); ++i)
        most = max(most, texelFetch(_MainTex, _IsColumn > 0.5 ? ivec2(here.x, i) : ivec2(i, here.y), 0).a);
    return vec4(step(0.001, most));
}
