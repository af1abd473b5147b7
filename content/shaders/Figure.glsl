// Skin, cloth, hair and lashes. A pass chooses with its defines: CASTER for shadows, DEPTH for distance alone, CUTOUT for
// edges that the picture cuts, EYE for what looks at the player, PAINTED for faces, GLOWING for parts that give light of
// their own.
VARYING vec2 uv;
VARYING vec2 ownUv;  // before any picture is moved or scaled
VARYING vec3 position;
VARYING vec3 normal;
#ifdef _NORMALMAP
VARYING vec4 tangent;
#endif

#ifdef VERTEX

void main() {
    ownUv = inUv;
    uv = inUv * _MainTex_ST.xy + _MainTex_ST.zw;
    position = WorldPosition();
    normal = WorldDirection(inNormal);
#ifdef _NORMALMAP
    tangent = vec4(WorldDirection(inTangent.xyz), inTangent.w);
#endif
    gl_Position = ClipPosition();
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
    if (data.x <= 0.0) return 1.0;
    vec4 at = _WorldToShadowMatrices[light] * vec4(position, 1.0);
    at.xyz /= at.w;
    at.xy = clamp(at.xy, 0.0, 1.0) * _GlobalShadowData.x + data.zw;
    float lit = data.y > 0.0 ? SoftShadow(_ShadowMap, at.xyz, _ShadowMapSize.xy) : texture(_ShadowMap, at.xyz);
    return mix(1.0, lit, data.x * (1.0 - ShadowFade()));
#else
    return 1.0;
#endif
}

vec3 LightFrom(int light, vec3 n, float shadow) {
    vec4 place = _VisibleLightDirectionsOrPositions[light];
    vec4 reach = _VisibleLightAttenuations[light];
    vec3 way = place.xyz - position * place.w;
    float far = dot(way, way);
    way = normalize(way);
    float range = clamp(1.0 - far * far * reach.x * reach.x, 0.0, 1.0);
    float cone = clamp(dot(_VisibleLightSpotDirections[light].xyz, way) * reach.z + reach.w, 0.0, 1.0);
    if (place.w == 0.0) range = cone = 1.0;
    // Light creeps a little around the edge, as it does on skin.
    float facing = clamp((dot(n, way) + 0.2) / 1.2, 0.0, 1.0);
    return _VisibleLightColors[light].rgb * (facing * range * range * cone * cone * shadow / max(far * place.w, 1.0));
}

vec3 MainLight(vec3 n) {
#if defined(_CASCADED_SHADOWS_HARD) || defined(_CASCADED_SHADOWS_SOFT)
    int cascade = 4;
    for (int i = 3; i >= 0; --i) {
        vec3 away = position - _CascadeCullingSpheres[i].xyz;
        if (dot(away, away) < _CascadeCullingSpheres[i].w) cascade = i;
    }
    float lit = 1.0;
    if (cascade < 4) {
        vec4 at = _WorldToShadowCascadeMatrices[cascade] * vec4(position, 1.0);
#ifdef _CASCADED_SHADOWS_SOFT
        lit = SoftShadow(_CascadedShadowMap, at.xyz, _CascadedShadowMapSize.xy);
#else
        lit = texture(_CascadedShadowMap, at.xyz);
#endif
    }
    return LightFrom(0, n, mix(1.0, lit, _CascadedShadowStrength * (1.0 - ShadowFade())));
#else
    return vec3(0.0);
#endif
}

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

void main() {
    vec4 surface = Surface();
#ifdef CUTOUT
#if defined(_ALPHABLEND_ON) || defined(_ALPHAPREMULTIPLY_ON)
    if (surface.a < 0.004) discard;
#else
    if (surface.a < _Cutoff) discard;
#endif
#endif
#if defined(CASTER) || defined(DEPTH)
    fragColor = vec4(1.0);
#else
    vec3 n = normalize(normal);
    if (!gl_FrontFacing) n = -n;
#ifdef _NORMALMAP
    vec4 relief = texture(_BumpMap, uv);
    vec3 bump = vec3(relief.a * 2.0 - 1.0, relief.g * 2.0 - 1.0, 0.0);
    bump.z = sqrt(max(0.0, 1.0 - dot(bump.xy, bump.xy)));
    vec3 side = normalize(tangent.xyz + vec3(1e-5, 0.0, 0.0));
    n = normalize(side * bump.x + cross(n, side) * tangent.w * bump.y + n * bump.z);
#endif
    vec3 light = AmbientLight.rgb + MainLight(n);
    int count = int(ObjectLightData.y);
    for (int i = 0; i < count; ++i) {
        int index = int(ObjectLightList[i >> 2][i & 3]);
        light += LightFrom(index, n, LightShadow(index));
    }
    surface.rgb *= light;
#ifdef GLOWING
    surface.rgb += texture(_EmissionMap, ownUv * _EmissionMap_ST.xy + _EmissionMap_ST.zw).rgb;
#endif
#ifdef EYE
    // The small bright spot that makes an eye look alive: a window above the viewer.
    vec3 view = normalize(CameraPosition.xyz - position);
    vec3 half_ = normalize(view + normalize(view + vec3(-0.5, 0.8, 0.0)));
    surface.rgb += vec3(0.7 * pow(max(dot(n, half_), 0.0), 180.0));
#endif
#ifdef _ALPHAPREMULTIPLY_ON
    surface.rgb *= surface.a;
#endif
    fragColor = surface;
#endif
}

#endif
