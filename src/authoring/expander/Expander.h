#pragma once

#include <string>

#include "authoring/components/Towers.h"
#include "authoring/expander/Reader.h"

// The cascade inherits values, never structure: every state of a tower is a whole tree. These write the trees.
namespace authoring {

// <Family>: a <Tower>, and its <Upgrade>s or, for a hero, its <Level>s.
void ExpandFamily(Reader& reader, const Node& node, SceneObject& parent);

// The children of an <Upgrade> or a <Level> (<Set>, <Add>, <Remove>), applied to the copy that becomes the next state.
void ApplyEdits(Reader& reader, const Node& edits, SceneObject& state, const Tiers& tiers, CascadingItem& upgrade);

// One thing that the selector of an edit finds: a component, an object, or an element, which is both.
struct Match {
    SceneObject* object;
    CascadingItem* item;

    bool IsWholeObject() const { return !item || item->isElement; }
};

//   Damage, Damage#id, #id   every such component of the tower
//   Quill/Damage             those on that object; if it has none, those below it
//   Quill//Damage            those on it and below it
//   Quill, Attack/Weapon/    that object; the last "/" is for one that is named like a class
std::vector<Match> Select(SceneObject& state, std::string_view selector);

// Puts the copies for `variants` behind each unit.
void ExpandVariants(const std::vector<Reader::UnitToVary>& units);

// What documents need not say. The first is for an element that has just been read, before it is copied; the second for
// every component, when all trees stand.
void Prepare(CascadingItem& item);
void GiveDefaults(CascadingItem& item);

int MainPathOf(const Tiers& tiers);  // from 0: the one with the highest tier, of equals the first
std::string LookOf(const Tiers& tiers, bool isHero);

}  // namespace authoring
