// Ivy whose leaves get brighter where the wind passes. The alpha of _PipelineVectorFieldsTex is the wind on the screen;
// this texture is _FieldScale times smaller than the screen.
uniform sampler2D _PipelineVectorFieldsTex;
uniform float _FieldScale; // 4
vec4 Shade() {
    vec4 color = Picture() * Tint();
    vec2 texel = 1.0 / vec2(textureSize(_PipelineVectorFieldsTex, 0));
    vec2 at = gl_FragCoord.xy * texel / _FieldScale;
    float wind = texture(_PipelineVectorFieldsTex, at).a;
    float behind = texture(_PipelineVectorFieldsTex, at - 3.0 * texel * vec2(-0.6, 0.8)).a;
    float light = wind * 0.35 + (wind - behind) * 0.6;
    return vec4(color.rgb * (1.0 + 1.4 * light) + 0.12 * light * color.a, color.a);
}
