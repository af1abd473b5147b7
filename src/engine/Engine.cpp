/*
 * Names the component types for transforms, rendering, bodies, animation and media in one
 * function. Those of the user interface come from a function of their own, called last.
 */
#include "engine/Engine.h"

#include "engine/anim/ClipList.h"
#include "engine/anim/Player.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Renderer.h"
#include "engine/media/Audio.h"
#include "engine/media/VideoPlayer.h"
#include "engine/scene/Bodies.h"
#include "engine/ui/Ui.h"

namespace engine {

void RegisterEngineTypes() {
    RegisterTypes<Transform, Camera, Light, AmbientLight, MeshFilter, MeshRenderer, SkinnedMeshRenderer>();
    RegisterTypes<RigidBody, BoxCollider, CapsuleCollider, CharacterController>();
    RegisterTypes<AnimationPlayer, ClipList, AudioSource, VideoPlayer>();
    RegisterUiTypes();
}

}  // namespace engine
