# Effects over a whole picture, by their numbers: copy, blur, stripes of depth, softer lights, soft edges. They read
# their pictures as the pipeline sets them, so none is a property here.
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
# Where there are edges it leaves a mark in the depth, and the next pass draws only there: it is much dearer.
pass EdgeMarks
    warm
    cull off
    ztest always
    colormask off
    define MARKS
    code Effects.glsl
pass Edges
    warm
    cull off
    zwrite off
    ztest equal
    define EDGES
    code Effects.glsl
