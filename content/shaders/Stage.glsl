// Her look on the stage: SKIN, CLOTH, HAIR, EYE and LASHES, each with its own way to take light. Colours are squared on
// the way in and the root is taken at the end, so light adds up as it does in the world.
#ifdef FRAGMENT

// Edges are cut here whatever cut-off a pipeline sets; the soft rest of a hair's edge is a pass of its own.
void Cut(float alpha) {
#if defined(SOFT)
    if (alpha < 0.04 || alpha >= 0.5) discard;
#elif defined(CUTOUT)
#if defined(_ALPHABLEND_ON) || defined(_ALPHAPREMULTIPLY_ON)
    if (alpha < 0.004) discard;
#else
    if (_Clipping > 0.0 && alpha < 0.5) discard;
#endif
#endif
}

#if defined(CASTER) || defined(DEPTH)

void main() {
    Cut(Surface().a);
    fragColor = vec4(1.0);
}

#else

// How much of the light that falls on it each kind gives back.
#if defined(HAIR)
#define GIVEN_BACK 0.55
#elif defined(CLOTH)
#define GIVEN_BACK 0.82
#else
#define GIVEN_BACK 1.0
#endif

struct Part {
    vec3 albedo, n, view, strand;
    float edge;   // 0 towards the player, 1 at the outline
    float gloss;  // of hair: how much of its shine is seen
};

// A narrow band of light across the strands.
float Band(vec3 strand, vec3 half_, float power) {
    float along = dot(strand, half_);
    return pow(max(1.0 - along * along, 0.0), power * 0.5);
}

vec3 Lit(Part part, vec3 way, vec3 color, float shadow) {
    float facing = dot(part.n, way);
    // A lamp behind her draws her outline and nothing else.
    float behind = smoothstep(0.0, 0.3, -dot(way, part.view));
    vec3 half_ = normalize(way + part.view);
    float shine = max(dot(part.n, half_), 0.0);
    color *= shadow;
#if defined(SKIN)
    // Light goes under the skin and comes back red where it ends.
    const vec3 creep = vec3(0.40, 0.27, 0.22);
    vec3 k = clamp((facing + creep) / (1.0 + creep), 0.0, 1.0);
    vec3 lit = part.albedo * k * (0.55 + 0.45 * k);
    lit += 0.10 * pow(shine, 14.0) * (0.4 + 1.4 * part.gloss) + 0.22 * part.gloss * pow(shine, 60.0);
    float rim = part.edge * part.edge * part.edge * clamp(facing + 0.3, 0.0, 1.0);
    return color * mix(lit, (part.albedo + 0.1) * rim, behind);
#elif defined(HAIR)
    float k = clamp((facing + 0.45) / 1.45, 0.0, 1.0);
    vec3 c = part.albedo;
    float bright = dot(c, vec3(0.3, 0.59, 0.11)), shift = 0.34 * (sqrt(bright) - 0.5);
    vec3 white = vec3(0.75 * (0.06 + 1.7 * bright / (1.0 + 3.0 * bright)));
    vec3 tinted = 1.7 * c / (1.0 + 2.5 * c);
    vec3 bands = white * Band(normalize(part.strand + part.n * (shift + 0.16)), half_, 90.0) +
                 tinted * Band(normalize(part.strand + part.n * (1.2 * shift - 0.10)), half_, 22.0);
    vec3 lit = c * k + part.gloss * bands * clamp(facing * 2.0 + 0.3, 0.0, 1.0);
    float rim = gl_FrontFacing ? part.edge * part.edge * clamp(facing, 0.0, 1.0) : 0.0;
    return color * mix(lit, (c + 0.02) * rim, behind);
#elif defined(CLOTH)
    float k = clamp((facing + 0.12) / 1.12, 0.0, 1.0);
    float power = mix(12.0, 32.0, part.gloss), strength = mix(0.02, 0.36, part.gloss);
    vec3 sheen = mix(vec3(1.0), part.albedo, 0.55) * (pow(shine, power) + 0.25 * pow(shine, power * 0.25)) * strength;
    float fuzz = mix(0.4, 0.15, part.gloss) * part.edge * part.edge;
    vec3 lit = part.albedo * (k + fuzz * k) + sheen * smoothstep(0.0, 0.2, facing);
    return color * mix(lit, (part.albedo + 0.03) * fuzz * clamp(facing + 0.3, 0.0, 1.0), behind);
#else
    float k = clamp((facing + 0.5) / 1.5, 0.0, 1.0);
    return color * part.albedo * k * (1.0 - behind);
#endif
}

#ifdef EYE
// Two lamps that everybody's eyes show: a window above the player, and its faint answer.
vec3 Spark(vec3 n) {
    vec2 at = (mat3(ViewMatrix) * n).xy;
    vec2 away = max(abs(at - vec2(-0.15, 0.13)) - 0.035, 0.0);
    float window = smoothstep(0.042, 0.012, length(away));
    return vec3(0.9 * window + 0.12 * smoothstep(0.14, 0.04, distance(at, vec2(0.22, -0.24))));
}
// The upper lid and its lashes keep the light off the eyeball, and its corners lie deeper.
float LidShadow(vec3 n) {
    vec2 at = (mat3(ViewMatrix) * n).xy;
    return mix(0.30, 1.0, smoothstep(0.28, -0.10, at.y)) / (1.0 + 2.5 * at.x * at.x);
}
#endif

// Bright places are bent down softly instead of being cut off, and mostly keep their hue: skin would turn yellow.
vec3 Softened(vec3 light) {
    vec4 all = vec4(light, max(light.r, max(light.g, light.b)));
    vec4 over = max(all - 0.45, 0.0);
    vec4 soft = min(all, 0.45) + over / (1.0 + 1.35 * over);
    return mix(soft.rgb, light * (soft.a / max(all.a, 1e-4)), 0.5);
}

void main() {
    vec4 surface = Surface();
#ifdef LASHES
    surface.a = min(1.8 * surface.a, 1.0);  // the smaller copies of their picture thin them out
#endif
    Cut(surface.a);
    Part part;
    part.albedo = surface.rgb * surface.rgb * GIVEN_BACK;
    part.n = Normal();
    part.view = ToViewer();
    part.edge = 1.0 - clamp(dot(part.n, part.view), 0.0, 1.0);
#if defined(SKIN) || defined(CLOTH)
    part.gloss = _Glossiness;
#endif
#if defined(CUTOUT) && !defined(_ALPHABLEND_ON) && !defined(_ALPHAPREMULTIPLY_ON)
#ifdef CLOTH
    // Cloth that hides what is below says with the rest of its opacity how much it shines: matt at 1, like silk at 0.75.
    part.gloss = max(part.gloss, 4.0 * min(1.0 - surface.a, surface.a - 0.5));
#endif
    surface.a = 1.0;
#endif
#ifdef HAIR
    part.albedo *= tone.rgb;
    part.gloss = tone.a;
    part.strand = normalize(cross(normalize(normal), tangent.xyz) * tangent.w + vec3(0.0, 1e-4, 0.0));
#endif
    // The sky is cooler than what the floor gives back.
    vec3 around = AmbientLight.rgb * mix(vec3(0.82, 0.70, 0.60), vec3(1.18, 1.30, 1.40), part.n.y * 0.5 + 0.5);
    vec3 light = part.albedo * around;
    vec3 way, color;
#ifdef MAIN_LIGHT
    color = Arriving(0, way);
    light += Lit(part, way, color, MainShadow());
#endif
    int count = int(ObjectLightData.y);
    for (int i = 0; i < count; ++i) {
        int index = int(ObjectLightList[i >> 2][i & 3]);
        color = Arriving(index, way);
        light += Lit(part, way, color, LightShadow(index));
    }
#ifdef CLOTH
    if (!gl_FrontFacing) light *= 0.55;
#endif
#ifdef EYE
    light = light * LidShadow(part.n) + Spark(part.n);
#endif
    surface.rgb = sqrt(Softened(light));
#ifdef _ALPHAPREMULTIPLY_ON
    surface.rgb *= surface.a;
#endif
    fragColor = surface;
}

#endif
#endif
