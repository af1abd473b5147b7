# Skin, face, limbs and teeth. The masks say where a face has its lips and brows; their colours show as far as they are
# opaque.
shader "Diffuse"
queue 2000
texture _MainTex white
texture _BumpMap flat
texture _LipsMask black
texture _Eyebrow black
color _Color 1 1 1 1
color _LipsColor 1 1 1 0
color _EyebrowColor 1 1 1 0
float _Clipping 0
keywords _NORMALMAP _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED _NORMALMAP
    define PAINTED
    code Figure.glsl Plain.glsl
pass DepthOnly
    colormask off
    define DEPTH
    code Figure.glsl Plain.glsl
pass Caster
    colormask off
    define CASTER
    code Figure.glsl Plain.glsl

# Clothes and hair: seen from both sides, cut out where the picture is transparent.
shader "Transparent/Cutout/Diffuse TwoSided"
queue 2450
texture _MainTex white
texture _Alpha white
texture _BumpMap flat
color _Color 1 1 1 1
float _Cutoff 0.5
float _Clipping 0
float _Mode 1
float _SrcBlend 1
float _DstBlend 0
float _ZWrite 1
keywords _ALPHABLEND_ON _ALPHAPREMULTIPLY_ON _NORMALMAP _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    cull off
    zwrite _ZWrite
    blend _SrcBlend _DstBlend
    define MASKED
    define CUTOUT
    code Figure.glsl Plain.glsl
pass DepthOnly
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define DEPTH
    code Figure.glsl Plain.glsl
pass Caster
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define CASTER
    code Figure.glsl Plain.glsl

# Lashes, veils and whatever fades softly.
shader "Transparent/Diffuse TwoSided"
queue 3000
texture _MainTex white
texture _Alpha white
color _Color 1 1 1 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    cull off
    zwrite off
    blend SrcAlpha OneMinusSrcAlpha
    define MASKED
    code Figure.glsl Plain.glsl

# Jewels and screens that shine by themselves.
shader "Legacy Shaders/Lightmapped/Diffuse"
queue 2000
texture _MainTex white
texture _EmissionMap black
color _Color 1 1 1 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    define GLOWING
    code Figure.glsl Plain.glsl
pass DepthOnly
    colormask off
    define DEPTH
    code Figure.glsl Plain.glsl
pass Caster
    colormask off
    define CASTER
    code Figure.glsl Plain.glsl
