// Even light on whatever Figure.glsl describes: for props, small figures and pictures that must keep their colours.
#ifdef FRAGMENT

// Light creeps a little around the edge, as it does on skin.
vec3 LightFrom(int light, vec3 n, float shadow) {
    vec3 way, color = Arriving(light, way);
    return color * (clamp((dot(n, way) + 0.2) / 1.2, 0.0, 1.0) * shadow);
}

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
    vec3 n = Normal(), light = AmbientLight.rgb;
#ifdef MAIN_LIGHT
    light += LightFrom(0, n, MainShadow());
#endif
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
    vec3 view = ToViewer();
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
