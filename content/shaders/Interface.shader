# Panels, pictures and letters of the user interface.
shader "UI/Default"
queue 3000
texture _MainTex white
color _Color 1 1 1 1
pass SRPDefaultUnlit
    warm
    warm EFFECTS
    cull off
    zwrite off
    ztest always
    blend One OneMinusSrcAlpha
    code
VARYING vec2 uv;
VARYING vec4 tint;
#ifdef EFFECTS
VARYING vec3 effect;  // grey, white, glow
#endif
#ifdef VERTEX
void main() {
    uv = inUv;
    tint = inColor * _Color;
#ifdef EFFECTS
    effect = inEffect.xyz;
#endif
    gl_Position = ClipPosition();
}
#else
void main() {
    vec4 c = texture(_MainTex, uv) * tint;
#ifdef EFFECTS
    c.rgb = mix(c.rgb, vec3(dot(c.rgb, vec3(0.3, 0.59, 0.11))), effect.x);
    c.rgb = mix(c.rgb, vec3(1.0), effect.y);
    fragColor = vec4(c.rgb * c.a, c.a * (1.0 - effect.z));
#else
    fragColor = vec4(c.rgb * c.a, c.a);
#endif
}
#endif
end
