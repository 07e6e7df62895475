// A piece of a jigsaw: a window of the picture in the shape of a cell of the second texture.
uniform sampler2D _PuzzleTex;
uniform vec4 _MainTiling; // 1 1 0 0
uniform vec4 _PuzzleTiling; // 1 1 0 0
vec4 Shade() {
    float shape = texture(_PuzzleTex, point * _PuzzleTiling.xy + _PuzzleTiling.zw).a;
    return texture(_MainTex, point * _MainTiling.xy + _MainTiling.zw) * Tint() * shape;
}
