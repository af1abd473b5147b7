# The avatar on her stage. The names are those that the files of her wardrobe ask for; each surface takes the light in its
# own way, and none needs more than the stage's three lamps.
shader "Trovale/Surface/Skin"
queue 2000
texture _MainTex white
texture _BumpMap flat
color _Color 1 1 1 1
float _Clipping 0
float _Glossiness 0.35
keywords _NORMALMAP _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED _NORMALMAP
    define SKIN
    code Figure.glsl Stage.glsl
pass DepthOnly
    colormask off
    define DEPTH
    code Figure.glsl Stage.glsl
pass Caster
    colormask off
    define CASTER
    code Figure.glsl Stage.glsl

# The masks say where a face has its lips and brows; their colours show as far as they are opaque.
shader "Trovale/Surface/Face"
queue 2000
texture _MainTex white
texture _BumpMap flat
texture _LipsMask black
texture _Eyebrow black
color _Color 1 1 1 1
color _LipsColor 1 1 1 0
color _EyebrowColor 1 1 1 0
float _Clipping 0
float _Glossiness 0.35
keywords _NORMALMAP _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED _NORMALMAP
    define SKIN
    define PAINTED
    code Figure.glsl Stage.glsl
pass DepthOnly
    colormask off
    define DEPTH
    code Figure.glsl Stage.glsl
pass Caster
    colormask off
    define CASTER
    code Figure.glsl Stage.glsl

shader "Trovale/Surface/Transparent/Cutout/Diffuse ThreePass"
queue 2450
texture _MainTex white
texture _Alpha white
texture _BumpMap flat
color _Color 1 1 1 1
float _Layer 3
float _Clipping 1
float _Glossiness 0
float _Mode 1
float _SrcBlend 1
float _DstBlend 0
float _ZWrite 1
keywords _ALPHABLEND_ON _ALPHAPREMULTIPLY_ON _NORMALMAP _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED _NORMALMAP
    cull off
    zwrite _ZWrite
    blend _SrcBlend _DstBlend
    define CLOTH
    define MASKED
    define CUTOUT
    define LAYERED
    code Figure.glsl Stage.glsl
pass DepthOnly
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define LAYERED
    define DEPTH
    code Figure.glsl Stage.glsl
pass Caster
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define CASTER
    code Figure.glsl Stage.glsl

# Hair: first all that hides what is behind it, then the soft ends of the strands.
shader "Zedizor/Hair Shader"
queue 2450
texture _MainTex white
texture _Alpha white
color _Color 1 1 1 1
float _Clipping 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED
    cull off
    define HAIR
    define MASKED
    define CUTOUT
    code Figure.glsl Stage.glsl
pass SRPDefaultUnlit
    warm SKINNED
    cull off
    zwrite off
    blend SrcAlpha OneMinusSrcAlpha
    define HAIR
    define MASKED
    define SOFT
    code Figure.glsl Stage.glsl
# For pipelines that give hair steps of its own: its depth, its body, then the soft ends of the far and the near side.
pass FashionDepthPrime
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define DEPTH
    code Figure.glsl Stage.glsl
pass FashionOpaque
    cull off
    define HAIR
    define MASKED
    define CUTOUT
    code Figure.glsl Stage.glsl
pass FashionTransparentBack
    cull front
    zwrite off
    blend SrcAlpha OneMinusSrcAlpha
    define HAIR
    define MASKED
    define SOFT
    code Figure.glsl Stage.glsl
pass FashionTransparentFront
    cull back
    zwrite off
    blend SrcAlpha OneMinusSrcAlpha
    define HAIR
    define MASKED
    define SOFT
    code Figure.glsl Stage.glsl
pass DepthOnly
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define DEPTH
    code Figure.glsl Stage.glsl
pass Caster
    cull off
    colormask off
    define MASKED
    define CUTOUT
    define CASTER
    code Figure.glsl Stage.glsl

shader "Trovale/Surface/EyeLash"
queue 3000
texture _MainTex white
texture _Alpha white
color _Color 1 1 1 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED
    cull off
    zwrite off
    blend SrcAlpha OneMinusSrcAlpha
    define MASKED
    define LASHES
    code Figure.glsl Stage.glsl

# Eyes. The first one also reads the opacity of iris and lens from pictures of their own.
shader "Trovale/Surface/Eye Masked"
queue 2000
texture _MainTex white
texture _EyeTex white
texture _PupilTex black
texture _PupilAlpha white
texture _ContactLensTex black
texture _ContactLensAlpha white
color _Color 1 1 1 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED
    define EYE
    code Figure.glsl Stage.glsl
pass DepthOnly
    colormask off
    define EYE
    define DEPTH
    code Figure.glsl Stage.glsl

shader "Trovale/Surface/Eye"
queue 2000
texture _MainTex white
texture _EyeTex white
texture _PupilTex black
texture _ContactLensTex black
color _Color 1 1 1 1
keywords _CASCADED_SHADOWS_HARD _CASCADED_SHADOWS_SOFT _SHADOWS_HARD _SHADOWS_SOFT
pass SRPDefaultUnlit
    warm SKINNED
    define EYE
    define UNMASKED
    code Figure.glsl Stage.glsl
pass DepthOnly
    colormask off
    define EYE
    define UNMASKED
    define DEPTH
    code Figure.glsl Stage.glsl
