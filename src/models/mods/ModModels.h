#pragma once

#include <vector>

#include "models/core/Model.h"
#include "util/TextFormat.h"

namespace models {

class GameModel;
class PowerModel;
class QuorbModel;
class TowerDetailsModel;
class TowerModel;

// Lets a bundle of modifiers change the definition that holds this.
class ApplyModModel final : public Model {
public:
    DEFINITION(ApplyModModel, Model)
    Text mod;     // name of the bundle
    Text target;  // what it may change in there: ends of names, separated by commas; empty: everything
};

// Changes the data of one match before it begins. GetDescendants() does not notice what such a change adds or takes
// away before a buff copies the definition, unless the class says so.
class MutatorModModel : public Model {
public:
    DEFINITION(MutatorModModel, Model)

    // One for each kind of definition that can hold an ApplyModModel, whose target this is. Most classes read it by
    // ForEachTarget.
    virtual void MutateTower(TowerModel& tower, Text target);
    virtual void MutateQuorb(QuorbModel& quorb, Text target);
    virtual void MutatePower(PowerModel& power, Text target);
    virtual void MutateTowerDetails(TowerDetailsModel& details, Text target);
    virtual void MutateGame(GameModel& game, const GameModel& unmodded);
    virtual bool IsGameModeMod() const { return false; }  // changes the game after all others

    // Modifiers are told apart by their class alone.
    bool IsEqualAfterReferenceCheck(const Model&) const override { return true; }

    // Whether the name ends with one of these. They may leave out an underscore at its end. Without any names every one
    // will do.
    static bool HasTargetName(Text behaviorName, const std::vector<Text>& targetNames);

protected:
    template <class T, class Change>
    static void ForEachTarget(const Model& root, Text target, Change&& change) {
        const std::vector<Text> names = CommaSeperatedListToStringArray(target);
        for (T& found : root.GetDescendants<T>())
            if (HasTargetName(found.name, names)) change(found);
    }
};

// A bundle of modifiers that a mode, an event, a difficulty or a knowledge item switches on.
class ModModel final : public Model {
public:
    DEFINITION(ModModel, Model)
    Array<Text> toggles;  // it is on when one of these is, besides its own name
    Array<MutatorModModel> mutatorMods;
    bool preApplies;  // without effect
};

}  // namespace models
