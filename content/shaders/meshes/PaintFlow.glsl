// Paint that falls out of a bucket. The texture runs along the flow; its channels are the shares of three colours. The
// red of a vertex is its place along the flow.
uniform vec4 _ChannelColorR; // 1 1 1 1
uniform vec4 _ChannelColorG; // 1 1 1 1
uniform vec4 _ChannelColorB; // 1 1 1 1
vec4 Shade() {
    vec3 shares = texture(_MainTex, vec2(tint.r, abs(point.x * 2.0 - 1.0))).rgb;
    vec3 color = shares.r * _ChannelColorR.rgb + shares.g * _ChannelColorG.rgb + shares.b * _ChannelColorB.rgb;
    float sum = shares.r + shares.g + shares.b;
    color = sum > 0.01 ? color / sum : _ChannelColorR.rgb;
    return Lit(vec4(color, 1), normalize(facing), _Glossiness);
}
