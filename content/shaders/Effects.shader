# Effects over a whole picture, by their numbers: copy, blur, stripes of depth, softer lights. They read their pictures as
# the pipeline sets them, so none is a property here.
shader "Hidden/CustomPipeline/PostEffectStack"
pass Copy
    cull off
    zwrite off
    ztest always
    code Effects.glsl
pass Blur
    cull off
    zwrite off
    ztest always
    define BLUR
    code Effects.glsl
pass DepthStripes
    cull off
    zwrite off
    ztest always
    define STRIPES
    code Effects.glsl
pass ToneMapping
    cull off
    zwrite off
    ztest always
    define TONES
    code Effects.glsl
