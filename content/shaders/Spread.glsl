// Colour that soaks into a canvas: a little more of it around wherever there is some, until it is too thin.
uniform float _BlendSrc; // 1
uniform float _BlendDst; // 0
uniform vec4 _Spreading; // 0 0 0 0
vec4 Shade() {
    vec4 here = Picture();
    vec4 most = here;
    for (int i = 0; i < 8; ++i) {
        float angle = float(i) * 0.78539816;
        vec4 near = texture(_MainTex, point - _Spreading.xy * vec2(cos(angle), sin(angle))) * 0.9;
        if (near.a > most.a) most = near;
    }
    return mix(here, most, 0.35);
}
