// One layer over what is there. The layer turns about its own middle and is seen once, where its picture lies.
VARYING vec2 uv;

#ifdef VERTEX

void main() {
    uv = inUv;
    gl_Position = ClipPosition();
}

#else

void main() {
    vec4 below = texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw) * _Color;
    vec2 at = uv * _Layer_1_ST.xy + _Layer_1_ST.zw - 0.5;
    float s = sin(_Rotation), c = cos(_Rotation);
    at = vec2(c * at.x + s * at.y, c * at.y - s * at.x) + 0.5;
    vec4 layer = texture(_Layer_1, at) * _Color_1, mask = texture(_Layer_1A, at);
    float cover = at == clamp(at, 0.0, 1.0) ? layer.a * mask.r * mask.a : 0.0;
    // A thin layer shows the depth of the skin below: blush would lie on a dark face like chalk.
    float depth = min(0.3 + 1.2 * dot(below.rgb, vec3(0.3, 0.59, 0.11)), 1.0);
    vec3 color = layer.rgb * mix(depth, 1.0, cover * cover);
    // The picture may be kept in 16 bits. Grain of one step hides their borders, which would show as blotches on her
    // cheeks. What is written is a whole step: a later layer that covers nothing here leaves it as it is, whether the
    // device rounds or cuts.
    float grain = 0.98 * fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) + 0.01;
    fragColor = vec4(floor(mix(below.rgb, color, cover) * _Steps.rgb + grain) / _Steps.rgb, max(below.a, cover));
}

#endif
