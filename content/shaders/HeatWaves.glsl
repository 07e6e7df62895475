// Distorts the picture like rising hot air. _Place has the centre and the radii of the hot area, in shares of the
// picture.
uniform float _Time; // 0
uniform vec4 _Place; // 0.5 0.5 0.3 0.2
uniform float _Strength; // 1
uniform float _Bend; // 0.0019
uniform float _Waves; // 95
uniform float _Speed; // 7
vec4 Shade() {
    vec2 away = (point - _Place.xy) / _Place.zw;
    float hot = _Strength * (1.0 - smoothstep(0.1, 1.0, length(away)));
    float up = point.y * _Waves - _Time * _Speed;
    float side = point.x * _Waves * 0.45;
    vec2 bend = vec2(sin(up + 1.3 * sin(side + _Time * 1.1)) + 0.6 * sin(up * 1.83 - side * 0.7),
                     0.35 * sin(up * 0.71 + side * 1.7));
    return texture(_MainTex, point + bend * _Bend * hot);
}
