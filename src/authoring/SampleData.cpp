/*
 * Builds one game definition that holds records of the concrete classes derived from Model, filled
 * from one running counter so that a lost or swapped value shows. BuildSample asks Rounds how many
 * records a class needs, has Full make each, and hangs them under a single tower. Full takes the
 * plain values from Plain, then adds bools and references; Referred calls back into Full for parts
 * and stops at Plain for models. One Sampler must serve the whole build, as its counter keeps the
 * numbers apart.
 */
#include "authoring/SampleData.h"

#include <fmt/format.h>

#include <bit>

#include "models/core/Describe.h"
#include "models/core/Model.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"

namespace authoring {
namespace {

class Sampler {
public:
    // A record whose stored fields are all filled. Bools have two values only, so their number in the class is spread
    // over several records: this one gets its bit `round`.
    Ref<Object> Full(const ClassInfo& info, int round) {
        const Ref<Object> record = Plain(info);
        int bools = 0;
        for (const FieldInfo& field : info.AllFields()) {
            if (field.storing != Storing::Stored) continue;
            // Bools are numbered from 1 and show bit `round` of their number. With three of them,
            // round 0 gives 1, 0, 1 and round 1 gives 0, 1, 1, so each has its own pattern and
            // none stays false throughout.
            if (field.kind == FieldKind::Bool) field.In<bool>(*record) = ++bools >> round & 1;
            else if (field.IsReference()) field.Reference(*record) = Referred(field, round);
        }
        return record;
    }

    static int Rounds(const ClassInfo& info) {
        unsigned bools = 0;
        int rounds = 1;
        for (const FieldInfo& field : info.AllFields()) {
            if (field.storing != Storing::Stored) continue;
            bools += field.kind == FieldKind::Bool;
            // A part is filled with the same round number as its owner, so the owner must go
            // through as many rounds as its neediest part.
            if (IsPart(field)) rounds = std::max(rounds, Rounds(*Concrete(*field.target)));
        }
        // Three bools need bit_width(3) = 2 rounds, four need 3; a class without bools still gets
        // one.
        return std::max(rounds, static_cast<int>(std::bit_width(bools)));
    }

    // The class itself, or the first that can stand for it.
    static const ClassInfo* Concrete(const ClassInfo& info) {
        for (const ClassInfo* candidate : ClassInfo::All()) {
            if (candidate->IsA(info) && !candidate->IsAbstract()) return candidate;
        }
        return nullptr;
    }

private:
    // Mutators and the like stand only where a definition refers to them.
    static bool IsPart(const FieldInfo& field) {
        // Models are kept out because filling their references in turn could run in circles. A
        // target of size 0 or without a concrete class leaves nothing to make.
        return field.IsReference() && field.target->Size() > 0 && !field.target->IsA(Model::info) &&
               Concrete(*field.target);
    }

    // Without references and with all bools false.
    Ref<Object> Plain(const ClassInfo& info) {
        const Ref<Object> record = info.CreateRaw();
        for (const FieldInfo& field : info.AllFields()) {
            if (field.storing != Storing::Stored) continue;
            switch (field.kind) {
                case FieldKind::Int: field.In<int>(*record) = ++last_; break;
                case FieldKind::Float: field.In<float>(*record) = NextFloat(); break;
                case FieldKind::Text:
                    field.In<Text>(*record) = NextText(field.Name() == "name" ? info.Name() : field.Name());
                    break;
                case FieldKind::Vector3: field.In<Vector3>(*record) = NextVector(); break;
                case FieldKind::TargetType: field.In<TargetType>(*record) = TargetType(NextText("id")); break;
                case FieldKind::Date: field.In<std::int64_t>(*record) = ++last_; break;
                // Bools and references stay as CreateRaw left them; Full sets them where they are
                // wanted.
                default: break;
            }
        }
        return record;
    }

    // The half shows up a float that was cut to an integer on the way, and it is exact in binary.
    float NextFloat() { return static_cast<float>(++last_) + 0.5f; }
    Text NextText(std::string_view of) { return Text(fmt::format("{} {}", of, ++last_)); }
    Vector3 NextVector() {
        // Drawn in separate steps, since the order in which arguments are evaluated is not fixed
        // and x, y and z should get rising numbers.
        const float x = NextFloat(), y = NextFloat();
        return Vector3(x, y, NextFloat());
    }

    Ref<Object> Referred(const FieldInfo& field, int round) {
        if (field.target == &ValueArray<int>::info) return Array<int>{++last_, ++last_}.Get();
        if (field.target == &ValueArray<float>::info) return Array<float>{NextFloat()}.Get();
        // An ordinary text, an absent one and an empty one must stay three different things.
        if (field.target == &ValueArray<Text>::info) return Array<Text>{NextText("text"), nullptr, ""}.Get();
        if (field.target == &ValueArray<Vector3>::info) return Array<Vector3>{NextVector()}.Get();
        if (field.target == &ValueArray<TargetType>::info)
            return Array<TargetType>{TargetType(NextText("id"), true)}.Get();
        if (field.target == &ValueArray<RoundBounds>::info)
            return Array<RoundBounds>{RoundBounds{++last_, ++last_}}.Get();
        if (field.target == &ValueList<Text>::info) {
            List<Text> list = List<Text>::Make();
            list.Add(NextText("text"));
            return list.Get();
        }
        if (field.target == &ValueList<StoreFilter>::info) {
            List<StoreFilter> list = List<StoreFilter>::Make();
            list.Add(static_cast<StoreFilter>(++last_));
            return list.Get();
        }
        const ClassInfo* info = field.target->Size() > 0 ? Concrete(*field.target) : nullptr;
        if (!info) return nullptr;  // nothing that a file could hold
        // The round is handed on, so that bools inside a part get their patterns too. Plain
        // follows no references, which ends the recursion at a model.
        const Ref<Object> record = IsPart(field) ? Full(*info, round) : Plain(*info);
        switch (field.kind) {
            case FieldKind::Array: {
                const Ref<ObjectArray> array = ObjectArray::Make(*field.target, 2);
                // Place 0 is left unfilled, so the array also shows whether a record keeps its
                // position.
                array->Set(1, record.Get());
                return array;
            }
            case FieldKind::List: {
                const Ref<ObjectList> list = ObjectList::Make(*field.target, 1);
                list->Add(record.Get());
                return list;
            }
            case FieldKind::Dictionary: {
                const Ref<ObjectDictionary> dictionary = ObjectDictionary::Make(*field.target);
                const Model* model = As<Model>(record);
                dictionary->Set(model ? model->name : NextText("key"), record.Get());
                return dictionary;
            }
            default: return record;
        }
    }

    int last_ = 0;  // every value is made from a new number
};

}  // namespace

Ref<GameModel> BuildSample() {
    Sampler sampler;
    std::vector<Ref<Object>> samples;
    for (const ClassInfo* info : ClassInfo::All()) {
        if (!info->IsA(Model::info) || info->IsAbstract()) continue;
        for (int round = 0; round < Sampler::Rounds(*info); ++round) samples.push_back(sampler.Full(*info, round));
    }
    // They hang under one tower, whose behaviours may be of any class.
    const Ref<GameModel> root(sampler.Full(GameModel::info, 0));
    const Ref<TowerModel> tower(sampler.Full(TowerModel::info, 0));
    tower->name = "samples";
    tower->behaviors = Array<Model>(static_cast<int>(samples.size()));
    // The cast holds because the loop above took in classes derived from Model alone.
    for (int i = 0; i < tower->behaviors.Length(); ++i) tower->behaviors.Set(i, static_cast<Model*>(samples[i].Get()));
    root->towers = {tower};
    return root;
}

}  // namespace authoring
