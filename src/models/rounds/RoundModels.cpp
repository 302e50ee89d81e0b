/*
 * Turns the groups of a round into single emissions, one for each unit to come, and works out what
 * free-play groups cost. A round builds its emissions once and keeps them, so that mutators added
 * to them for health, speed or cash stay in place. Changed group times are therefore copied into
 * the existing emissions. Free-play groups keep their emissions in the same way and derive a score
 * from the units' total leak damage and how densely they come.
 */
#include "models/rounds/RoundModels.h"

#include <algorithm>

#include "models/core/Describe.h"
#include "models/game/GameModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(RoundSetModel, "Assets.Scripts.Models.Rounds") {
    f.KeepsName();
    FIELDS(rounds, sceneName);
}

DEFINE_MODEL(RoundModel, "Assets.Scripts.Models.Rounds") {
    FIELDS(groups, emissions_);
    f.StoredAsStartValue({emissions_});
    f.ComparesNot({emissions_});
}

// Built at the first call and kept from then on. Groups make new emissions each time they are
// asked, so building again would lose the mutators that readers have added.
const Array<QuorbEmissionModel>& RoundModel::Emissions() {
    if (emissions_) return emissions_;
    int count = 0;
    // Negative counts are taken as 0, just as GetEmissions does; the two must agree for the
    // emissions to fill the array exactly.
    for (const QuorbGroupModel* group : groups) count += Max(group->count, 0);
    emissions_ = Array<QuorbEmissionModel>(count);
    int next = 0;
    for (const QuorbGroupModel* group : groups) {
        for (QuorbEmissionModel* emission : group->GetEmissions()) emissions_.Set(next++, emission);
    }
    return emissions_;
}

// Copies only the times, so the shared emissions keep their identity and their mutators. Nothing
// is needed before the list exists, as Emissions() will then read the current times.
void RoundModel::UpdateTimes() {
    if (!emissions_) return;
    int next = 0;
    for (const QuorbGroupModel* group : groups) {
        // Old and new emissions are matched by position alone. The order of the groups and their
        // counts must be the same as when the list was built.
        for (const QuorbEmissionModel* emission : group->GetEmissions()) emissions_[next++]->time = emission->time;
    }
}

DEFINE_MODEL(QuorbGroupModel, "Assets.Scripts.Models.Rounds") {
    FIELDS(quorb, start, end, count);
    f.NamesUnits({quorb});
    f.Counts({count}, 100000);
}

// The first unit comes at start and the last at end: from 100 to 200, five units come at 100, 125,
// 150, 175 and 200. A count of 0 or less gives an empty array.
Array<QuorbEmissionModel> QuorbGroupModel::GetEmissions() const {
    Array<QuorbEmissionModel> emissions(Max(count, 0));
    const float span = end - start;
    // A single unit is moved by half the span, to 150 for 100 to 200. It also needs its own step
    // below, since count - 1 would be a division by zero.
    const float half = count == 1 ? span * 0.5f : 0;
    const float step = count == 1 ? span : span / static_cast<float>(count - 1);
    for (int i = 0; i < count; ++i) {
        emissions.Set(i, Make<QuorbEmissionModel>(name, [&](QuorbEmissionModel& m) {
                             m.time = half + (step * static_cast<float>(i) + start);
                             m.quorb = quorb;
                         }).Get());
    }
    return emissions;
}

// ---- single units ---------------------------------------------------------------------------------------------------

DEFINE_MODEL(QuorbEmissionModel, "Assets.Scripts.Models.Rounds") {
    FIELDS(quorb, time, emissionIndex, chargedMutators, nonChargedMutators);
    f.Forgets({emissionIndex});
    f.ComparesNot({emissionIndex});
    f.NamesUnits({quorb});
}

DEFINE_MODEL(QuorbEmissionModel::QuorbEmissionHealthMutator, "Assets.Scripts.Models.Rounds") {
    FIELDS(multiplier, additive, tags);
}
DEFINE_MODEL(QuorbEmissionModel::QuorbEmissionSpeedMutator, "Assets.Scripts.Models.Rounds") {
    FIELDS(multiplier, additive, tags);
}
DEFINE_MODEL(QuorbEmissionModel::QuorbEmissionCashMutator, "Assets.Scripts.Models.Rounds") {
    FIELDS(multiplier, additive);
}

// Multiplies first, then adds: health 10 with multiplier 1.5 and additive 5 becomes 20. A type
// that lacks one of the tags stays as it is, and false reports that. The model passed in must be a
// QuorbModel, as the cast does not check it.
bool QuorbEmissionModel::QuorbEmissionHealthMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    if (!quorb.HasTags(tags)) return false;
    quorb.maxHealth = quorb.maxHealth * multiplier + additive;
    return true;
}

bool QuorbEmissionModel::QuorbEmissionSpeedMutator::Mutate(const Model&, Model& model) {
    auto& quorb = static_cast<QuorbModel&>(model);
    if (!quorb.HasTags(tags)) return false;
    // Goes through SetSpeed so that the distance per tick follows.
    quorb.SetSpeed(quorb.speed * multiplier + additive);
    return true;
}

// Has no tags to check and reports a change whatever RaiseCash finds to raise.
bool QuorbEmissionModel::QuorbEmissionCashMutator::Mutate(const Model&, Model& model) {
    RaiseCash(model, multiplier, additive);
    return true;
}

// With 3 layers the mutator is entered with 3 for both of its counts; with 0 or less it goes to
// the list without charges.
void QuorbEmissionModel::AddMutator(Ref<BehaviorMutator> mutator, int layerCount) {
    if (layerCount < 1) nonChargedMutators.push_back(std::move(mutator));
    else chargedMutators.push_back({layerCount, layerCount, std::move(mutator)});
}

namespace {

// Sets up what the three kinds have in common. Tags are left to the callers, because the cash
// mutator has none.
template <class Mutator>
Ref<Mutator> EmissionMutator(float multiplier, float additive) {
    return MakeMutator<Mutator>([&](Mutator& m) {
        m.Initialise(Mutator::info.SimpleName(), false, 1, false, nullptr, 0);
        m.multiplier = multiplier;
        m.additive = additive;
    });
}

}  // namespace

void QuorbEmissionModel::AddHealthMutator(float multiplier, float additive, int layers, Array<Text> tags) {
    const auto mutator = EmissionMutator<QuorbEmissionHealthMutator>(multiplier, additive);
    mutator->tags = std::move(tags);
    AddMutator(mutator, layers);
}

void QuorbEmissionModel::AddSpeedMutator(float multiplier, float additive, int layers, Array<Text> tags) {
    const auto mutator = EmissionMutator<QuorbEmissionSpeedMutator>(multiplier, additive);
    mutator->tags = std::move(tags);
    AddMutator(mutator, layers);
}

void QuorbEmissionModel::AddCashMutator(float multiplier, float additive, int layers) {
    AddMutator(EmissionMutator<QuorbEmissionCashMutator>(multiplier, additive), layers);
}

// The copy gets its own lists, with separate charge counts, but their entries refer to the same
// mutators as the original's. Changing a mutator itself would thus show in both.
Ref<Model> QuorbEmissionModel::Clone(CopyFor copyFor) const {
    const Ref<Model> copy = Model::Clone(copyFor);
    auto& emission = static_cast<QuorbEmissionModel&>(*copy);
    emission.chargedMutators = chargedMutators;
    emission.nonChargedMutators = nonChargedMutators;
    return copy;
}

// Lists of mutators are equal to themselves only.
bool QuorbEmissionModel::IsEqualAfterReferenceCheck(const Model& to) const {
    const auto& other = static_cast<const QuorbEmissionModel&>(to);
    // A single mutator on either side is enough to make two emissions differ, even if the same one
    // was added to both.
    return Model::IsEqualAfterReferenceCheck(to) && chargedMutators.empty() && other.chargedMutators.empty() &&
           nonChargedMutators.empty() && other.nonChargedMutators.empty();
}

// ---- free play ------------------------------------------------------------------------------------------------------

DEFINE_MODEL(FreeplayQuorbGroupModel, "Assets.Scripts.Models.Rounds") {
    FIELDS(quorbEmissions_, score, bounds, group);
    f.StoredAsStartValue({quorbEmissions_});
    f.Forgets({quorbEmissions_});
    f.CopiesDeep({bounds});
    f.ComparesNot({quorbEmissions_});  // follow from the group
    f.ComparesByIdentity({group});
    f.Requires({group});
}

// Kept after the first call, so later changes to the group do not reach these emissions.
const Array<QuorbEmissionModel>& FreeplayQuorbGroupModel::QuorbEmissions() {
    if (!quorbEmissions_) quorbEmissions_ = group->GetEmissions();
    return quorbEmissions_;
}

// Adds up the total leak damage of the units, then weighs the sum by how densely they come. The
// result is kept in score, so a positive one is worked out just once, and later changes to the
// units do not alter it.
float FreeplayQuorbGroupModel::CalculateScore(const GameModel& model) {
    if (score > 0) return score;
    score = 0;
    float maxTime = 0;
    for (const QuorbEmissionModel* emission : QuorbEmissions()) {
        QuorbModel& quorb = model.GetQuorb(emission->quorb);
        float factor = 1;
        // Each of the two tags adds a tenth: a unit with both and a total leak damage of 10 counts
        // as 12.
        for (Text tag : quorb.tags)
            if (tag == "Grow" || tag == "Camo") factor += 0.1f;
        score += factor * quorb.GetTotalLeakDamage(model);
        maxTime = Max(maxTime, emission->time);
    }
    const int count = QuorbEmissions().Length();
    // One unit has no density to speak of, and none at all would mean dividing by zero below.
    if (count < 2) return score;

    // Measured from the start of the round to the last unit, so a late start of the group counts
    // as well. Ten units with the last at 8 seconds give 0.8 and keep their score; twenty with the
    // last at 4 seconds give 0.2 and cost 1.1 times as much. Below 0.08 the factor reaches 1.8.
    const float density = maxTime * kFixedUpdateTime / static_cast<float>(count);  // seconds for each unit
    if (density >= 1) score *= 0.8f;
    else if (density >= 0.5f) return score;
    else if (static_cast<double>(density) >= 0.1) score *= 1.1f;  // 0.1f and 0.08f lie on either side of their doubles
    else if (static_cast<double>(density) >= 0.08) score *= 1.4f;
    else score *= 1.8f;
    return score;
}

DEFINE_MODEL(HintMessageModel, "Assets.Scripts.Models.Rounds") { FIELDS(hint); }

}  // namespace models
