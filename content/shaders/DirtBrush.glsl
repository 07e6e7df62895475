uniform vec4 _NeedUV; // 0 0 0 0
uniform vec4 _Scale; // 1 1 0 0
vec4 Shade() { return Stamp((point - 0.5 - _NeedUV.xy) * _Scale.xy + 0.5); }
