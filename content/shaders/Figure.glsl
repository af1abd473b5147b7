// Skin, cloth, hair and lashes. A pass chooses with its defines: CASTER for shadows, DEPTH for distance alone, CUTOUT for
// edges that the picture cuts, BLENDED for soft ones.
VARYING vec2 uv;
VARYING vec3 position;
VARYING vec3 normal;
#ifdef _NORMALMAP
VARYING vec4 tangent;
#endif

#ifdef VERTEX

void main() {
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

void main() {
    vec4 surface = texture(_MainTex, uv) * _Color;
#ifdef MASKED
    // The second picture of an archive holds the opacity as grey or as alpha.
    vec4 mask = texture(_Alpha, uv);
    surface.a *= mask.r * mask.a;
#endif
#ifdef CUTOUT
    if (surface.a < _Cutoff) discard;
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
    fragColor = vec4(surface.rgb * light, surface.a);
#endif
}

#endif
