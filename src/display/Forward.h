#pragma once

#include "engine/objects/Component.h"
#include "util/Text.h"

namespace engine {
class Animator;
struct AnimationState;
struct AudioClip;
class Camera;
class Gait;
struct Material;
struct Mesh;
class MeshFilter;
class MeshRenderer;
class ParticleSystem;
class Renderer;
struct Sprite;
class SpriteRenderer;
}  // namespace engine

// The match on the screen, and the components that move things of the world.
namespace display {

using async::Routine;
using async::Task;
using async::Weak;
using engine::Animator;
using engine::Component;
using engine::Object;
using engine::Reach;
using engine::Vector2;
using engine::Vector3;
using util::Text;

class Factory;
class PlayableAnimator;
class VezadoAnimationController;
class VistaDisplayNode;

}  // namespace display
