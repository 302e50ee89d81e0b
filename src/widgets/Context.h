#pragma once

#include <string>
#include <string_view>

#include "engine/objects/Component.h"
#include "player/Forward.h"
#include "util/Text.h"

namespace engine {
class Animator;
struct AudioClip;
class Button;
class Image;
class Label;
struct Sprite;
class Toggle;
namespace VistaHelpers {}
}  // namespace engine

// What all screens are made of, and the way from any of them to the game's records.
namespace widgets {

using async::Routine;
using async::RoutineHandle;
using async::Task;
using async::Weak;
using engine::Animator;
using engine::Button;
using engine::Component;
using engine::Image;
using engine::Label;
using engine::Object;
using engine::Sprite;
using engine::Toggle;
using engine::Vector2;
using engine::Vector3;
using util::Text;
namespace VistaHelpers = engine::VistaHelpers;

using Callback = util::Delegate<void()>;

// The program calls this before the first scene, and with null at its end.
void SetContext(player::GameContext* context);
player::GameContext& Context();

player::KavuPlayer& CurrentPlayer();  // throws async::Gone before one is loaded
player::ProfileModel& Profile();      // the cloud may replace it between two frames, so keep no reference
const models::GameModel& GameData();

// If there is no such text, it returns the key, and a script's `check` fails. Context().texts.Format fills in {0}.
std::string GetText(std::string_view key);
void ShowLanguage();  // call it after loading a language: all labels with a key then change their texts

// "Prefab:Assets/Shots/Quill.prefab" is the resource "Generated/Assets/Shots/Quill". Empty for any other kind of id.
std::string ResourcePathOf(std::string_view assetId);
// Take an asset id or a plain name, and give null for an empty one. A missing sprite is shown as a placeholder.
const Sprite* GetSprite(std::string_view id);
const engine::AudioClip* GetAudioClip(std::string_view id);

}  // namespace widgets
