// Surface on which only the shadows are visible. They fade with the distance from _shadowSourcePosition, between
// _shadowOutFrom and _shadowOutTo.
uniform float _HidesNothing; // 1
uniform vec4 _shadowSourcePosition; // 0 0 0 0
uniform float _shadowOutFrom; // 10000
uniform float _shadowOutTo; // 20000
vec4 Shade() {
    float away = length(spot - _shadowSourcePosition.xyz) - _shadowOutFrom;
    float left = 1.0 - clamp(away / max(_shadowOutTo - _shadowOutFrom, 0.01), 0.0, 1.0);
    return vec4(0, 0, 0, (1.0 - Lamplight()) * left * _Color.a);
}
