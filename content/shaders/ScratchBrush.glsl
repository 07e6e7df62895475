uniform float _BlendSrc; // 0
uniform float _BlendDst; // 10
uniform vec4 _OffsetScale; // 0 0 1 1
vec4 Shade() { return Stamp((point - _OffsetScale.xy) * _OffsetScale.zw); }
