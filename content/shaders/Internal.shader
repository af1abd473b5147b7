# What the engine itself draws with.
shader "Hidden/Copy"
texture _MainTex white
pass Always
    warm
    cull off
    zwrite off
    ztest always
    code
VARYING vec2 uv;
#ifdef VERTEX
void main() {
    uv = inUv;
    gl_Position = ClipPosition();
}
#else
void main() { fragColor = texture(_MainTex, uv); }
#endif
end

# Behind everything that was drawn before.
shader "Hidden/Background"
color _Color 0 0 0 1
pass Always
    warm
    cull off
    zwrite off
    code
#ifdef VERTEX
void main() { gl_Position = vec4(inPosition.xy, 1.0, 1.0); }
#else
void main() { fragColor = _Color; }
#endif
end

# Shown in place of a material that is missing or broken.
shader "Hidden/InternalErrorShader"
pass SRPDefaultUnlit
    cull off
    code
#ifdef VERTEX
void main() { gl_Position = ClipPosition(); }
#else
void main() { fragColor = vec4(1.0, 0.0, 0.86, 1.0); }
#endif
end
