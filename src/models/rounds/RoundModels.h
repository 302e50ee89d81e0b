#pragma once

#include <vector>

#include "models/core/BehaviorMutator.h"

// All times are in ticks from the start of the round.
namespace models {

class GameModel;
class QuorbEmissionModel;
class QuorbGroupModel;
class RoundModel;

class RoundSetModel final : public Model {
public:
    DEFINITION(RoundSetModel, Model)
    Array<RoundModel> rounds;
    Text sceneName;  // what the game finds the set by
};

class RoundModel final : public Model {
public:
    DEFINITION(RoundModel, Model)
    Array<QuorbGroupModel> groups;
    Array<QuorbEmissionModel> emissions_;

    // Every unit of the round, group by group: not sorted by time. All readers share them, with the mutators added.
    const Array<QuorbEmissionModel>& Emissions();
    void UpdateTimes();  // after a change of when groups come
};

// Units of one type, evenly spread over a time. A single one comes in the middle of it.
class QuorbGroupModel final : public Model {
public:
    DEFINITION(QuorbGroupModel, Model)
    Text quorb;
    float start;
    float end;
    int count;

    Array<QuorbEmissionModel> GetEmissions() const;  // new ones with every call
};

// One unit that is to come.
class QuorbEmissionModel final : public Model {
public:
    DEFINITION(QuorbEmissionModel, Model)

    class QuorbEmissionHealthMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbEmissionHealthMutator, BehaviorMutator)
        float multiplier;
        float additive;
        Array<Text> tags;  // acts on types that have all of them
        bool Mutate(const Model& baseModel, Model& model) override;
    };
    class QuorbEmissionSpeedMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbEmissionSpeedMutator, BehaviorMutator)
        float multiplier;
        float additive;
        Array<Text> tags;
        bool Mutate(const Model& baseModel, Model& model) override;
    };
    class QuorbEmissionCashMutator final : public BehaviorMutator {
    public:
        DEFINITION(QuorbEmissionCashMutator, BehaviorMutator)
        float multiplier;
        float additive;
        bool Mutate(const Model& baseModel, Model& model) override;
    };

    Text quorb;
    float time;
    int emissionIndex;  // of the spawner's copy: its place in the round
    std::vector<ChargedMutator> chargedMutators;
    std::vector<Ref<BehaviorMutator>> nonChargedMutators;  // for this unit alone, not for its children

    void AddMutator(Ref<BehaviorMutator> mutator, int layerCount);  // below 1: without charges
    void AddHealthMutator(float multiplier, float additive, int layers, Array<Text> tags = nullptr);
    void AddSpeedMutator(float multiplier, float additive, int layers, Array<Text> tags = nullptr);
    void AddCashMutator(float multiplier, float additive, int layers);
    const std::vector<ChargedMutator>& GetChargedMutators() const { return chargedMutators; }
    const std::vector<Ref<BehaviorMutator>>& GetNonChargedMutators() const { return nonChargedMutators; }

    Ref<Model> Clone(CopyFor copyFor) const override;
    bool IsEqualAfterReferenceCheck(const Model& to) const override;
};

// Units for the rounds after the last defined one.
class FreeplayQuorbGroupModel final : public Model {
public:
    DEFINITION(FreeplayQuorbGroupModel, Model)
    using Bounds = RoundBounds;

    Array<QuorbEmissionModel> quorbEmissions_;
    float score;  // what it takes of a round's budget; above 0 it is as written, else CalculateScore works it out
    Array<Bounds> bounds;  // rounds in which the group may come, counted from 1
    Ref<QuorbGroupModel> group;

    const Array<QuorbEmissionModel>& QuorbEmissions();
    float CalculateScore(const GameModel& model);
};

// Without effect.
class HintMessageModel final : public Model {
public:
    DEFINITION(HintMessageModel, Model)
    Text hint;
};

}  // namespace models
