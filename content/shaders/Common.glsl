// In front of every shader: what the engine knows about the object, the camera and the lights.
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;

// The same for everything in a picture. The order here is the engine's to learn: add what a pipeline needs.
layout(std140) uniform Globals {
    mat4 ViewMatrix;
    mat4 ProjectionMatrix;
    mat4 ViewProjection;
    vec4 CameraPosition;
    vec4 GameTime;      // seconds: a twentieth, one, two and three times
    vec4 TargetSize;    // width, height, 1 / width, 1 / height
    vec4 AmbientLight;
    vec4 _VisibleLightColors[16];
    vec4 _VisibleLightDirectionsOrPositions[16];
    vec4 _VisibleLightAttenuations[16];
    vec4 _VisibleLightSpotDirections[16];
    vec4 _VisibleLightOcclusionMasks[16];
    mat4 _WorldToShadowMatrices[16];
    vec4 _ShadowData[16];
    vec4 _ShadowMapSize;
    mat4 _WorldToShadowCascadeMatrices[5];
    vec4 _CascadeCullingSpheres[4];
    vec4 _CascadedShadowMapSize;
    vec4 _GlobalShadowData;
    vec4 _SubtractiveShadowColor;
    vec4 _DitherTexture_ST;
    float _CascadedShadowStrength;
    float _ShadowBias;
};

uniform mat4 ObjectToWorld;
uniform mat4 ObjectToClip;
uniform vec4 ObjectLightData;     // y: how many lights reach the object, w: 1 when shadows fall on it
uniform vec4 ObjectLightList[2];  // their places in the arrays above

#ifdef VERTEX

#define VARYING out
layout(location = 0) in vec3 inPosition;
layout(location = 1) in vec3 inNormal;
layout(location = 2) in vec4 inTangent;
layout(location = 3) in vec4 inColor;
layout(location = 4) in vec2 inUv;
layout(location = 5) in vec2 inUv2;
layout(location = 6) in vec2 inUv3;
layout(location = 9) in vec4 inEffect;

#ifdef SKINNED
layout(location = 7) in uvec4 inBones;
layout(location = 8) in vec4 inWeights;
layout(std140) uniform Bones { vec4 boneRows[768]; };

vec4 BoneRow(int row) {
    return boneRows[int(inBones.x) * 3 + row] * inWeights.x + boneRows[int(inBones.y) * 3 + row] * inWeights.y +
           boneRows[int(inBones.z) * 3 + row] * inWeights.z + boneRows[int(inBones.w) * 3 + row] * inWeights.w;
}
vec3 WorldPosition() {
    vec4 p = vec4(inPosition, 1.0);
    return vec3(dot(BoneRow(0), p), dot(BoneRow(1), p), dot(BoneRow(2), p));
}
vec3 WorldDirection(vec3 d) {
    return normalize(vec3(dot(BoneRow(0).xyz, d), dot(BoneRow(1).xyz, d), dot(BoneRow(2).xyz, d)));
}
vec4 ClipPosition() { return ObjectToClip * vec4(WorldPosition(), 1.0); }
float WorldScale() { return length(BoneRow(0).xyz); }
#else
vec3 WorldPosition() { return (ObjectToWorld * vec4(inPosition, 1.0)).xyz; }
vec3 WorldDirection(vec3 d) { return normalize(mat3(ObjectToWorld) * d); }
vec4 ClipPosition() { return ObjectToClip * vec4(inPosition, 1.0); }
float WorldScale() { return length(ObjectToWorld[0].xyz); }
#endif

#else

#define VARYING in
out vec4 fragColor;

#endif
