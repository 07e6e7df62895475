// Shows another texture, _Behind, where the sprite is. _Part of that texture fills _Area, which is in the world if
// _InWorld is set, and else in the texture coordinates of the sprite.
uniform sampler2D _Behind;
uniform float _InWorld; // 0
uniform vec4 _Area; // 0 0 1 1
uniform vec4 _Part; // 0 0 1 1
vec4 Shade() {
    vec2 way = ((_InWorld > 0.5 ? spot.xy : point) - _Area.xy) / (_Area.zw - _Area.xy);
    return texture(_Behind, mix(_Part.xy, _Part.zw, clamp(way, 0.0, 1.0))) * Picture() * Tint();
}
