// One triangle covers the target; its corners are places on the screen already.
VARYING vec2 uv;

#ifdef VERTEX

void main() {
    uv = inPosition.xy * 0.5 + 0.5;
    gl_Position = vec4(inPosition.xy, 0.0, 1.0);
}

#else

uniform sampler2D _MainTex;
#ifdef STRIPES
uniform sampler2D _DepthTex;

float Distance(float depth) {
    float z = depth * 2.0 - 1.0;
    bool flat_ = ProjectionMatrix[2][3] == 0.0;
    return flat_ ? (z - ProjectionMatrix[3][2]) / ProjectionMatrix[2][2]
                 : ProjectionMatrix[3][2] / (z - ProjectionMatrix[2][2]);
}
#endif
#ifdef TONES
uniform float _ReinhardModifier;
#endif

void main() {
#ifdef BLUR
    // Four looks between the pixels around, each of which mixes four.
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    fragColor = 0.25 * (texture(_MainTex, uv + pixel * vec2(-1.0, -0.5)) + texture(_MainTex, uv + pixel * vec2(0.5, -1.0)) +
                        texture(_MainTex, uv + pixel * vec2(1.0, 0.5)) + texture(_MainTex, uv + pixel * vec2(-0.5, 1.0)));
#else
    fragColor = texture(_MainTex, uv);
#endif
#ifdef STRIPES
    float depth = texture(_DepthTex, uv).r;
    // Ten bands a metre; what is infinitely far stays as it is.
    if (depth < 1.0) fragColor.rgb *= 0.6 + 0.4 * step(0.5, fract(Distance(depth) * 10.0));
#endif
#ifdef TONES
    // Bright places are bent down to white instead of being cut off.
    fragColor.rgb *= (1.0 + fragColor.rgb * _ReinhardModifier) / (1.0 + fragColor.rgb);
#endif
}

#endif
