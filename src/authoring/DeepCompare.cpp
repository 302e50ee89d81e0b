#include "authoring/DeepCompare.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "authoring/GraphText.h"
#include "models/core/Values.h"
#include "util/Log.h"
#include "util/Vectors.h"

namespace authoring {
namespace {

bool SameFloat(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

bool SameValue(const FieldInfo& field, const Object& a, const Object& b) {
    switch (field.kind) {
        case FieldKind::Int: return field.In<int>(a) == field.In<int>(b);
        case FieldKind::Float: return SameFloat(field.In<float>(a), field.In<float>(b));
        case FieldKind::Bool: return field.In<bool>(a) == field.In<bool>(b);
        case FieldKind::Text: return field.In<Text>(a) == field.In<Text>(b);
        case FieldKind::TargetType: return field.In<TargetType>(a) == field.In<TargetType>(b);
        case FieldKind::Date: return field.In<std::int64_t>(a) == field.In<std::int64_t>(b);
        case FieldKind::Vector3: {
            const Vector3 &v = field.In<Vector3>(a), &w = field.In<Vector3>(b);
            return SameFloat(v.x, w.x) && SameFloat(v.y, w.y) && SameFloat(v.z, w.z);
        }
        default: return true;
    }
}

// Why two objects cannot be compared member by member.
std::string ReasonFor(const Object* a, const Object* b) {
    if (!a || !b) return fmt::format("null / not null: {}", (a ? a : b)->Class().Name());
    const auto length = [](const Object* collection) { return ElementCount(*collection) + PlainCount(*collection); };
    if (a->ClassNumber() != b->ClassNumber() || length(a) == length(b)) return "types don't match";
    if (a->Is<ObjectDictionary>()) return "IDictionary lengths don't match";
    return a->Class().Name().ends_with("List") ? "list lengths don't match" : "array lengths don't match";
}

// Two objects that stand at the same place of their graphs, and how the walk came to them.
struct Pair {
    const Object* a;
    const Object* b;
    int from;  // the pair that holds this one
    const FieldInfo* field;
    int index;
};

}  // namespace

bool DeepCompare::Compare(const Object* a, const Object* b) {
    bool isSame = true;
    VisitDifferences(a, b, [&](const Difference& difference) {
        const std::string values = fmt::format("{} != {}", difference.a, difference.b);
        LogError(fmt::format("{}: {}", difference.path, difference.reason.empty() ? values : difference.reason));
        return isSame = false;
    });
    return isSame;
}

void DeepCompare::VisitDifferences(const Object* a, const Object* b,
                                   const std::function<bool(const Difference&)>& visit) {
    StoredFields fields;
    std::vector<Pair> pairs{{a, b, -1, nullptr, -1}};
    std::vector<int> open{0};
    std::set<std::pair<const Object*, const Object*>> visited;  // as pairs: each may come again beside another one

    const auto pathOf = [&](int pair) {
        std::string path;
        for (; pairs[pair].from >= 0; pair = pairs[pair].from) {
            const Pair& step = pairs[pair];
            const std::string part = step.field ? std::string(step.field->Name())
                                                : "[" + ElementLabel(*pairs[step.from].a, step.index) + "]";
            path = path.empty() || path[0] == '[' ? part + path : part + "." + path;
        }
        return path;
    };
    while (!open.empty()) {
        const int here = open.back();
        open.pop_back();
        const Object* const x = pairs[here].a;
        const Object* const y = pairs[here].b;
        if (x == y || !visited.insert({x, y}).second) continue;
        ++checkCount_;
        const auto differ = [&](const std::string& place, std::string first, std::string second) {
            std::string path = pathOf(here);
            path += path.empty() || place[0] == '[' ? place : "." + place;
            return visit({std::move(path), std::move(first), std::move(second)});
        };

        const bool sameClass = x && y && x->ClassNumber() == y->ClassNumber();
        if (!sameClass || x->Class().Size() == 0) {  // for collections the length is part of it
            const std::string first = Summary(x), second = Summary(y);
            if (first != second && !visit({pathOf(here), first, second, ReasonFor(x, y)})) return;
        }
        if (!sameClass) continue;

        const std::size_t below = open.size();
        const auto compare = [&](const Object* first, const Object* second, const FieldInfo* field, int index) {
            if (first == second) return;
            open.push_back(static_cast<int>(pairs.size()));
            pairs.push_back({first, second, here, field, index});
        };
        const int plain = std::min(PlainCount(*x), PlainCount(*y));
        for (int i = 0; i < plain; ++i) {
            const std::string first = PlainText(*x, i), second = PlainText(*y, i);
            if (first != second && !differ(fmt::format("[{}]", i), first, second)) return;
        }
        const int elements = std::min(ElementCount(*x), ElementCount(*y));
        for (int i = 0; i < elements; ++i) {
            if (const auto* dictionary = As<ObjectDictionary>(x)) {
                const Text first = dictionary->Key(i), second = static_cast<const ObjectDictionary*>(y)->Key(i);
                if (first != second &&
                    !differ(fmt::format("[{}]", i), std::string(first.View()), std::string(second.View())))
                    return;
            }
            compare(ElementAt(*x, i), ElementAt(*y, i), nullptr, i);
        }
        for (const FieldInfo* field : fields.Of(x->Class())) {
            if (field->storing == Storing::AsStartValue) continue;
            if (field->IsReference()) compare(field->Reference(*x).Get(), field->Reference(*y).Get(), field, -1);
            else if (!SameValue(*field, *x, *y) &&
                     !differ(std::string(field->Name()), ValueText(*field, *x), ValueText(*field, *y)))
                return;
        }
        std::reverse(open.begin() + static_cast<std::ptrdiff_t>(below), open.end());
    }
}

}  // namespace authoring
