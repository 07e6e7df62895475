// Canvas with its painting: threads are visible where it is bare, and thick paint shines. A stencil has _Holes. If
// _Color is transparent, only the paint is visible.
uniform sampler2D _ColorSource;
uniform sampler2D _Holes;
uniform float _Threads; // 150
uniform float _ThreadHeight; // 0.0002
uniform float _Relief; // 0.004
uniform float _PaintGloss; // 0.5
uniform float _HasHoles; // 0
uniform float _Opacity; // 1
uniform sampler2D _Ground; // below the paint
uniform float _HasGround; // 0
uniform vec4 _NormalsOffset; // 0 0 0 0
uniform sampler2D _BumpMap;
uniform float _BumpScale; // 0
// Returns the height of threads and paint, in widths of the canvas.
float Height(vec2 at) {
    vec4 paint = texture(_ColorSource, at);
    vec2 size = vec2(textureSize(_ColorSource, 0));
    vec2 threads = sin(at * size / size.x * _Threads * 6.2831853);
    float body = paint.a * (0.75 + 0.25 * dot(paint.rgb, vec3(0.333)));
    return _ThreadHeight * threads.x * threads.y * (1.0 - 0.8 * paint.a) + _Relief * body;
}
vec4 Shade() {
    vec2 right = dFdx(point), up = dFdy(point);
    float height = Height(point);
    vec3 acrossX = dFdx(spot), acrossY = dFdy(spot), even = normalize(facing);
    vec3 sideX = cross(acrossY, even), sideY = cross(even, acrossX);
    float turn = dot(acrossX, sideX);
    float width = length(acrossX) / max(length(right), 0.000001);
    vec3 slope = ((Height(point + right) - height) * sideX + (Height(point + up) - height) * sideY) * width;
    vec3 normal = normalize(abs(turn) * even - sign(turn) * slope);
    if (_BumpScale > 0.0) {
        vec2 bump = (texture(_BumpMap, point).rg * 2.0 - 1.0) * _BumpScale * sign(right.x * up.y - right.y * up.x);
        normal += normalize(acrossX * up.y - acrossY * right.y) * bump.x + normalize(acrossY * right.x - acrossX * up.x) * bump.y;
    }
    normal = normalize(normal + _NormalsOffset.xyz);
    vec4 paint = texture(_ColorSource, point);
    vec4 ground = texture(_Ground, point) * _HasGround;
    vec3 bare = (_Color.rgb * (1.0 - ground.a) + ground.rgb * _Color.a) * tint.rgb;
    vec3 color = bare * (1.0 - paint.a) + 0.87 * paint.rgb; // wet paint is darker
    vec4 seen = Lit(vec4(color, mix(_Color.a, 1.0, paint.a)), normal, mix(_Glossiness, _PaintGloss, paint.a) * 0.8);
    return seen * (_Opacity * (1.0 - _HasHoles * texture(_Holes, point).a));
}
