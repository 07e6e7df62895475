// One pass of a blur that softens the edge of a shadow.
uniform float _BlurFactor; // 0
vec4 Near(float x, float y) {
    return texture(_MainTex, point + vec2(x, y) * (1.0 + _BlurFactor) / vec2(textureSize(_MainTex, 0)));
}
vec4 Shade() {
    vec4 cross = Near(-1.0, 0.0) + Near(1.0, 0.0) + Near(0.0, -1.0) + Near(0.0, 1.0);
    vec4 corners = Near(-1.0, -1.0) + Near(1.0, -1.0) + Near(-1.0, 1.0) + Near(1.0, 1.0);
    return (Near(0.0, 0.0) * 4.0 + cross * 2.0 + corners) / 16.0;
}
