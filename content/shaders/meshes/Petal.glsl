// Petals and leaves: visible from both sides, and light shines through them.
uniform float _DiscardingHeight; // -1000
uniform float _McapTransition; // 0
vec4 Shade() {
    if (spot.y < _DiscardingHeight) discard;
    vec3 toEye = normalize(eye - spot), toLight = normalize(_LightDirection.xyz), normal = normalize(facing);
    normal *= dot(normal, toEye) < 0.0 ? -1.0 : 1.0;
    float lamp = max(0.0, (dot(normal, toLight) + 0.35) / 1.35), through = max(0.0, -dot(normal, toLight));
    vec3 light = mix(_GroundColor.rgb, _SkyColor.rgb, 0.5 + 0.5 * normal.y) + _LightColor.rgb * (lamp * lamp + 0.45 * through) * Lamplight() + 0.2;
    float shine = pow(max(0.0, dot(normal, normalize(toEye + toLight))), 24.0);
    vec3 seen = tint.rgb * _Color.rgb * light + _LightColor.rgb * shine * _Glossiness;
    // Finished flowers gleam like silk, most where they turn away from the camera.
    float away = 1.0 - abs(dot(normal, toEye)), silk = 0.5 * away * away * away + 0.2 * pow(max(0.0, dot(normal, normalize(toEye + toLight))), 6.0);
    seen += _McapTransition * silk * mix(tint.rgb * _Color.rgb, vec3(1), 0.4);
    return vec4(mix(seen, 0.7 + 0.3 * (1.0 - exp((0.7 - seen) / 0.3)), step(0.7, seen)), 1);
}
