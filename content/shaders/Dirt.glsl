uniform float _Alpha; // 1
uniform float _CleanMode; // 0
uniform sampler2D _ClearTex;
vec4 Shade() {
    float clean = _CleanMode > 0.5 ? texture(_ClearTex, point).a : 0.0;
    return Picture() * Tint() * _Alpha * (1.0 - clean);
}
