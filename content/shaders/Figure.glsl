// Skin, cloth, hair and lashes. A pass chooses with its defines: CASTER for shadows, DEPTH for distance alone, CUTOUT for
// edges that the picture cuts, EYE for what looks at the player, PAINTED for faces, GLOWING for parts that give light of
// their own. The file that follows says how light falls: Plain.glsl, or Stage.glsl for her own lamps.
VARYING vec2 uv;
VARYING vec2 ownUv;  // before any picture is moved or scaled
VARYING vec3 position;
VARYING vec3 normal;
#if defined(_NORMALMAP) || defined(HAIR) || defined(CLOTH)
#define TANGENT
VARYING vec4 tangent;
#endif
#ifdef HAIR
VARYING vec4 tone;  // of this strand, and how much of its shine the others leave it
#endif

#ifdef VERTEX

void main() {
    ownUv = inUv;
    uv = inUv * _MainTex_ST.xy + _MainTex_ST.zw;
    position = WorldPosition();
    normal = WorldDirection(inNormal);
#ifdef TANGENT
    tangent = vec4(WorldDirection(inTangent.xyz), inTangent.w);
#endif
#ifdef HAIR
    // The second coordinates say how much light reaches the strand, from 0 to 1, and whether it is darker or lighter than
    // the others, around a half; at 0 it is so curly that no band of light runs across. What lies deep is warmer, too. Hair
    // without them is even.
    float reached = inUv2.x;
    vec3 deep = mix(vec3(1.3, 1.04, 0.72), vec3(1.0), reached);
    float shines = inUv2.y > 0.0 ? min(1.15 * reached, 1.0) : 0.0;
    tone = reached > 0.0 ? vec4(reached * reached * exp2(1.1 * (inUv2.y - 0.5)) * deep, shines) : vec4(1.0);
#endif
    gl_Position = ClipPosition();
#if (defined(CUTOUT) || defined(HAIR)) && !defined(CASTER)
    // What lies on the skin wins over it by a little, and a coat over a dress: a pose doesn't press one through the other.
#ifdef LAYERED
    float layer = _Layer;
#else
    const float layer = 5.0;
#endif
    vec4 nearer = ViewMatrix * vec4(WorldPosition(), 1.0);
    nearer.z -= 0.002 * layer * WorldScale();
    nearer = ProjectionMatrix * nearer;
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
#endif
#ifdef CASTER
    gl_Position.z = max(gl_Position.z + _ShadowBias * gl_Position.w * 0.1, -gl_Position.w);
#endif
}

#else

#if defined(_SHADOWS_HARD) || defined(_SHADOWS_SOFT)
uniform sampler2DShadow _ShadowMap;
#endif
#if defined(_CASCADED_SHADOWS_HARD) || defined(_CASCADED_SHADOWS_SOFT)
uniform sampler2DShadow _CascadedShadowMap;
#endif

// Nine looks around the place smooth the edge.
float SoftShadow(sampler2DShadow map, vec3 at, vec2 texel) {
    float light = 0.0;
    for (int y = -1; y <= 1; ++y) {
        for (int x = -1; x <= 1; ++x) light += texture(map, vec3(at.xy + vec2(x, y) * texel, at.z));
    }
    return light / 9.0;
}

float ShadowFade() {
    float depth = dot(vec4(ViewMatrix[0].z, ViewMatrix[1].z, ViewMatrix[2].z, ViewMatrix[3].z), vec4(position, 1.0));
    return clamp(depth * _GlobalShadowData.y + _GlobalShadowData.z, 0.0, 1.0);
}

float LightShadow(int light) {
#if defined(_SHADOWS_HARD) || defined(_SHADOWS_SOFT)
    vec4 data = _ShadowData[light];
    if (data.x * ObjectLightData.w <= 0.0) return 1.0;
    vec4 at = _WorldToShadowMatrices[light] * vec4(position, 1.0);
    at.xyz /= at.w;
    at.xy = clamp(at.xy, 0.0, 1.0) * _GlobalShadowData.x + data.zw;
    float lit = data.y > 0.0 ? SoftShadow(_ShadowMap, at.xyz, _ShadowMapSize.xy) : texture(_ShadowMap, at.xyz);
    return mix(1.0, lit, data.x * (1.0 - ShadowFade()));
#else
    return 1.0;
#endif
}

// The colour that arrives here from a light, and the way to it.
vec3 Arriving(int light, out vec3 way) {
    vec4 place = _VisibleLightDirectionsOrPositions[light];
    vec4 reach = _VisibleLightAttenuations[light];
    way = place.xyz - position * place.w;
    float far = dot(way, way);
    way = normalize(way);
    float range = clamp(1.0 - far * far * reach.x * reach.x, 0.0, 1.0);
    float cone = clamp(dot(_VisibleLightSpotDirections[light].xyz, way) * reach.z + reach.w, 0.0, 1.0);
    if (place.w == 0.0) range = cone = 1.0;
    return _VisibleLightColors[light].rgb * (range * range * cone * cone / max(far * place.w, 1.0));
}

#if defined(_CASCADED_SHADOWS_HARD) || defined(_CASCADED_SHADOWS_SOFT)
#define MAIN_LIGHT
float MainShadow() {
    int cascade = 4;
    for (int i = 3; i >= 0; --i) {
        vec3 away = position - _CascadeCullingSpheres[i].xyz;
        if (dot(away, away) < _CascadeCullingSpheres[i].w) cascade = i;
    }
    if (cascade == 4 || ObjectLightData.w == 0.0) return 1.0;
    vec4 at = _WorldToShadowCascadeMatrices[cascade] * vec4(position, 1.0);
#ifdef _CASCADED_SHADOWS_SOFT
    float lit = SoftShadow(_CascadedShadowMap, at.xyz, _CascadedShadowMapSize.xy);
#else
    float lit = texture(_CascadedShadowMap, at.xyz);
#endif
    return mix(1.0, lit, _CascadedShadowStrength * (1.0 - ShadowFade()));
}
#endif

// The second picture of an archive holds the opacity as grey or as alpha.
float Opacity(vec4 mask) { return mask.r * mask.a; }

#ifdef EYE
vec4 Surface() {
    vec4 white = texture(_MainTex, uv) * texture(_EyeTex, ownUv * _EyeTex_ST.xy + _EyeTex_ST.zw);
    vec2 at = ownUv * _PupilTex_ST.xy + _PupilTex_ST.zw;
    vec4 iris = texture(_PupilTex, at);
    float ring = iris.a;
#ifndef UNMASKED
    ring *= Opacity(texture(_PupilAlpha, at));
#endif
    vec3 color = mix(white.rgb, iris.rgb * _Color.rgb, ring);
    // A lens is seen where its picture reaches, and not again beside it.
    at = ownUv * _ContactLensTex_ST.xy + _ContactLensTex_ST.zw;
    vec4 lens = texture(_ContactLensTex, at);
    float seen = lens.a;
#ifndef UNMASKED
    seen *= Opacity(texture(_ContactLensAlpha, at));
#endif
    if (at != clamp(at, 0.0, 1.0)) seen = 0.0;
    return vec4(mix(color, lens.rgb, seen), 1.0);
}
#else
#ifdef PAINTED
// Lipstick takes the place of the skin's colour and keeps its folds.
vec3 Painted(vec3 skin, vec4 color, sampler2D where) {
    float light = dot(skin, vec3(0.3, 0.59, 0.11));
    return mix(skin, color.rgb * (0.5 + light), color.a * texture(where, ownUv).r);
}
#endif
vec4 Surface() {
    vec4 surface = texture(_MainTex, uv) * _Color;
#ifdef PAINTED
    surface.rgb = Painted(Painted(surface.rgb, _LipsColor, _LipsMask), _EyebrowColor, _Eyebrow);
#endif
#ifdef MASKED
    surface.a *= Opacity(texture(_Alpha, uv));
#endif
    return surface;
}
#endif

vec3 ToViewer() {
    bool flat_ = ProjectionMatrix[2][3] == 0.0;
    return flat_ ? -vec3(ViewMatrix[0].z, ViewMatrix[1].z, ViewMatrix[2].z) : normalize(CameraPosition.xyz - position);
}

// With its fine relief; faces seen from behind look at the player too.
vec3 Normal() {
    vec3 n = normalize(normal);
#ifdef HAIR
    // Thin sheets of hair that only just turn away keep their light: they would draw dark dots along her outline.
    if (!gl_FrontFacing) n *= 1.0 - 2.0 * smoothstep(0.25, 0.6, -dot(n, ToViewer()));
#else
    if (!gl_FrontFacing) n = -n;
#endif
#if defined(_NORMALMAP) || defined(CLOTH)
    vec2 bump = vec2(0.0);
#ifdef _NORMALMAP
    bump = texture(_BumpMap, uv).ag * 2.0 - 1.0;
#endif
#ifdef CLOTH
    // The picture of a garment is as wide as high, or it holds half as much again on top: there, half as large and on the
    // left, lies the relief of its folds and threads.
    ivec2 size = textureSize(_MainTex, 0);
    if (float(size.y) > 1.4 * float(size.x)) {
        vec4 relief = texture(_MainTex, vec2(uv.x, uv.y + 4.0 / 3.0) * 0.5);
        // Pieces that a phone has kept since before they were packed are opaque here, and lean aside in the red.
        bump = vec2(relief.a > 0.95 ? relief.r : relief.a, relief.g) * 2.0 - 1.0;
    }
#endif
    vec3 side = normalize(tangent.xyz + vec3(1e-5, 0.0, 0.0));
    float up = sqrt(max(0.0, 1.0 - dot(bump, bump)));
    n = normalize(side * bump.x + cross(n, side) * tangent.w * bump.y + n * up);
#endif
    return n;
}

#endif
