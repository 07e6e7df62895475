// One step of colour that soaks into a canvas. It spreads from wherever there is some, gets thinner with the distance,
// whatever the number of steps is, and so comes to rest. _NeedBlot adds a stain: _BlotTexture, in the rectangle
// _BlotParams (x, y, width and height).
uniform float _BlendSrc; // 1
uniform float _BlendDst; // 0
uniform float _BlotSpeed; // 0
uniform float _StepTime; // 0
uniform sampler2D _BlotTexture;
uniform vec4 _BlotParams; // 0 0 1 1
uniform float _NeedBlot; // 0
vec4 Shade() {
    vec4 here = Picture(), most = here;
    float share = 0.35; // part of the colour per step; it comes from farther away in return, which avoids jagged edges
    vec2 size = vec2(textureSize(_MainTex, 0)), reach = 0.01 * _BlotSpeed * _StepTime / share * vec2(1, size.x / size.y);
    float left = exp2(-80.0 * reach.x);
    for (int i = 0; i < 8; ++i) {
        float angle = float(i) * 0.78539816;
        vec4 near = texture(_MainTex, point - reach * vec2(cos(angle), sin(angle))) * left;
        if (near.a > most.a) most = near;
    }
    vec2 spot = (point - _BlotParams.xy) / _BlotParams.zw;
    bool isBelow = _NeedBlot > 0.5 && all(greaterThanEqual(spot, vec2(0))) && all(lessThanEqual(spot, vec2(1)));
    vec4 stain = isBelow ? texture(_BlotTexture, spot) : vec4(0);
    return stain + mix(here, most, share) * (1.0 - stain.a);
}
