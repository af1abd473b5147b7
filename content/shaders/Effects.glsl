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

#if defined(MARKS) || defined(EDGES)
float Light(vec4 color) { return dot(color.rgb, vec3(0.3, 0.59, 0.11)); }
float Light(int x, int y) { return Light(texelFetch(_MainTex, ivec2(gl_FragCoord.xy) + ivec2(x, y), 0)); }
#endif
#ifdef MARKS
void main() {
    float here = Light(0, 0), up = Light(0, 1), down = Light(0, -1), right = Light(1, 0), left = Light(-1, 0);
    float lightest = max(here, max(max(up, down), max(left, right)));
    float range = lightest - min(here, min(min(up, down), min(left, right)));
    if (range < max(0.04, 0.1 * lightest)) discard;
    fragColor = vec4(1.0);
}
#elif defined(EDGES)
// How far an edge goes on from here before its brightness leaves its own mean, and by how much it does so there.
vec2 Follow(vec2 at, vec2 step_, float mean, float most) {
    const float steps[8] = float[](1.0, 1.5, 2.0, 2.0, 2.0, 3.0, 4.0, 8.0);
    float far = 0.0, off = 0.0;
    for (int i = 0; i < 8 && abs(off) < most; ++i) {
        far += steps[i];
        off = Light(textureLod(_MainTex, at + step_ * far, 0.0)) - mean;
    }
    return vec2(far, off);
}

// A slanting outline drawn with one sample for each pixel is a row of steps. Each pixel beside such a step takes as much
// from across the edge as the outline would cover of it.
void main() {
    float here = Light(0, 0), up = Light(0, 1), down = Light(0, -1), right = Light(1, 0), left = Light(-1, 0);
    float range = max(here, max(max(up, down), max(left, right))) - min(here, min(min(up, down), min(left, right)));
    float upLeft = Light(-1, 1), upRight = Light(1, 1), downLeft = Light(-1, -1), downRight = Light(1, -1);
    float upright = abs(upLeft + downLeft - 2.0 * left) + 2.0 * abs(up + down - 2.0 * here) +
                    abs(upRight + downRight - 2.0 * right);
    float across_ = abs(upLeft + upRight - 2.0 * up) + 2.0 * abs(left + right - 2.0 * here) +
                    abs(downLeft + downRight - 2.0 * down);
    bool lies = upright >= across_;  // or it stands
    float before = (lies ? down : left) - here, after = (lies ? up : right) - here;
    float side = abs(after) >= abs(before) ? 1.0 : -1.0, step_ = side > 0.0 ? after : before;
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    vec2 along = lies ? vec2(pixel.x, 0.0) : vec2(0.0, pixel.y), across = lies ? vec2(0.0, pixel.y) : vec2(pixel.x, 0.0);
    vec2 at = gl_FragCoord.xy * pixel;

    float mean = here + 0.5 * step_, most = 0.25 * abs(step_);
    vec2 border = at + 0.5 * side * across;
    vec2 one = Follow(border, -along, mean, most), other = Follow(border, along, mean, most);
    vec2 near = one.x < other.x ? one : other;
    // Only on that side of the edge's middle on which the outline cuts this pixel.
    float shift = (near.y < 0.0) != (here < mean) ? 0.5 - near.x / (one.x + other.x) : 0.0;
    // Single dots and hairs have no edge that could be followed: they melt into what is around them.
    float around = (here + up + down + left + right + upLeft + upRight + downLeft + downRight) / 9.0;
    float dot_ = smoothstep(0.0, 1.0, abs(around - here) / range);
    shift = max(shift, 0.6 * dot_ * dot_);
    fragColor = vec4(textureLod(_MainTex, at + shift * side * across, 0.0).rgb, 1.0);
}
#else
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

#endif
