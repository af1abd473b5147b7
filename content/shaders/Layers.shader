# Puts one layer over a picture: make-up and tattoos over the skin. The first one is for layers whose picture holds its own
# opacity, the second for those that come with a picture of it; both understand either.
shader "Avatar/Layer"
texture _MainTex white
texture _Layer_1 black
texture _Layer_1A white
color _Color 1 1 1 1
color _Color_1 1 1 1 1
float _Rotation 0
color _Steps 31 63 31 1
pass Always
    warm
    cull off
    zwrite off
    ztest always
    code Layers.glsl

shader "Avatar/Layer ETC1"
texture _MainTex white
texture _Layer_1 black
texture _Layer_1A white
color _Color 1 1 1 1
color _Color_1 1 1 1 1
float _Rotation 0
color _Steps 31 63 31 1
pass Always
    warm
    cull off
    zwrite off
    ztest always
    code Layers.glsl
