#pragma once

#include <string>
#include <vector>

#include "engine/objects/Object.h"
#include "engine/script/Command.h"

// What a player would see on the screen just now.
namespace engine::script {

// Active, and on a canvas neither faded out nor off the screen, unless it can be scrolled there.
std::vector<Object*> FindShown(const Target& target);
std::string WhyNotShown(const Target& target);
inline constexpr std::string_view kWriteAll = ": write the whole text";  // ends a reason if there is only a longer text
std::string OpenPopup();  // what a player has to answer first; empty if there is nothing
std::vector<std::string> TextsWithin(const Object& object);
std::optional<Vector2> PixelOf(Vector3 point);  // as the uppermost camera shows it
bool IsOnCanvas(const Object& object);

// What takes the pointer at that pixel and lies over the object, if anything.
Object* CoverOf(const Object& object, Vector2 pixel);
bool IsBehindBlocker(const Object& object);  // one that fills the screen
bool IsAnimated(const Object& object);       // it or an ancestor, apart from loops
bool IsAnythingAnimated();
Vector2 PlaceWithoutPoses(const Object& object);

// With those of its ancestors that were given a name.
std::string NameOf(const Object& object);
std::string NameAndPlaceOf(const Object& object);  // "Barn/ok (scenes/Barn.xml:4)"

std::vector<std::string> ListTexts();
std::vector<std::string> ListControls();

// What does not look or work as it should: a text that does not fit, a control that is covered.
struct Defect {
    const Object* object;
    std::string what;
    const Object* cover = nullptr;
};
std::vector<Defect> FindDefects(const Object* within = nullptr);
std::vector<std::string> ListDefects();  // with the place of each, and what was noted on the way

}  // namespace engine::script
