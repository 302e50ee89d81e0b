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

// Subscribes the definition that holds it to a named modifier bundle.
class ApplyModModel final : public Model {
public:
    DEFINITION(ApplyModModel, Model)
    Text mod;
    Text target;
};

// Changes definitions of one match while its data is put together. Those that come and go this way are not
// (un)registered as children unless the class says so: walks go on as before, until a buff copies the definition.
class MutatorModModel : public Model {
public:
    DEFINITION(MutatorModModel, Model)

    // One for each kind of definition that can subscribe; the target is the subscription's. Most classes read it as a
    // list of how names end, see ForEachTarget.
    virtual void MutateTower(TowerModel& tower, Text target);
    virtual void MutateQuorb(QuorbModel& quorb, Text target);
    virtual void MutatePower(PowerModel& power, Text target);
    virtual void MutateTowerDetails(TowerDetailsModel& details, Text target);
    virtual void MutateGame(GameModel& game, const GameModel& unmodded);
    virtual bool IsGameModeMod() const { return false; }  // changes the game after all others

    // Modifiers are told apart by their class alone.
    bool IsEqualAfterReferenceCheck(const Model&) const override { return true; }

    // Whether the name ends with one of them. An underscore at its end may be left out, and no names at all mean every
    // name.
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
    Array<Text> toggles;  // any of these names does it
    Array<MutatorModModel> mutatorMods;
    bool preApplies;
};

}  // namespace models
