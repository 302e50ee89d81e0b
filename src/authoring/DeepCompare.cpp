/*
 * Walks two object graphs in step from their roots and hands each difference to a visitor, which
 * ends the walk by returning false. Walk keeps the pairs it has opened in a list, with a stack of
 * indices into it for those still to be compared. A path is put together only when a difference is
 * found, by following the pairs back to the root. Compare logs the first difference and stops
 * there, while DifferInPlay passes over those that are only seen.
 */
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

// NaN never equals itself, so without the second part a graph that holds one would differ from its
// own copy.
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
std::string ReasonFor(const Object& a, const Object& b) {
    const auto length = [](const Object& collection) { return ElementCount(collection) + PlainCount(collection); };
    if (a.ClassNumber() != b.ClassNumber() || length(a) == length(b)) return "types don't match";
    if (a.Is<ObjectDictionary>()) return "IDictionary lengths don't match";
    return a.Class().Name().ends_with("List") ? "list lengths don't match" : "array lengths don't match";
}

// An index follows without a dot: "towers" and "[3]" give "towers[3]", while "towers[3]" and
// "range" give "towers[3].range".
std::string Joined(const std::string& front, const std::string& back) {
    return front.empty() || back.empty() || back[0] == '[' ? front + back : front + "." + back;
}

// Through two graphs in step, depth first.
class Walk {
public:
    explicit Walk(DeepCompare::Visitor visit) : visit_(visit) {}

    // Returns how many pairs of objects it has compared.
    int Run(const Object* a, const Object* b) {
        Open({a, b});
        while (!open_.empty() && !isStopped_) {
            here_ = open_.back();
            open_.pop_back();
            // A copy, because comparing appends to pairs_ and may move its elements.
            const Pair pair = pairs_[here_];
            // A pair met before is skipped, which also ends the walk in graphs with cycles. The
            // pair is entered before the null check, so an object beside null counts as compared
            // too.
            if (!processedObjects_.emplace(pair.a, pair.b).second || NullCheck(pair.a, pair.b)) continue;
            const std::ptrdiff_t others = std::ssize(open_);
            CompareObjects(*pair.a, *pair.b);
            // The stack gives back the last one first. Reversing what this object has just opened
            // makes x, y, z come out as x, y, z, each with everything below it before the next.
            std::reverse(open_.begin() + others, open_.end());
        }
        return static_cast<int>(processedObjects_.size());
    }

private:
    // Two objects that stand at the same place of their graphs, and how the walk came to them.
    struct Pair {
        const Object* a;
        const Object* b;
        int from = -1;  // the pair that holds this one, in a field or else as an element
        const FieldInfo* field = nullptr;
        int index = -1;
    };

    void Open(const Pair& pair) {
        // One object on both sides, or null on both, cannot differ, so parts that the graphs share
        // are not walked or counted. NullCheck therefore never meets two nulls.
        if (pair.a == pair.b) return;
        open_.push_back(static_cast<int>(pairs_.size()));
        pairs_.push_back(pair);
    }

    // Of the pair at hand, or of a place in it.
    void Differ(std::string place, std::string a, std::string b, std::string reason = {}) {
        // CompareObjects goes on to the end of its object after the visitor has declined, so what
        // it still finds is dropped here.
        if (isStopped_) return;
        // Each step puts the holder's field or element label in front: "range" becomes
        // "[DartVezado].range", then "towers[DartVezado].range". The root has no holder and adds
        // nothing. Labels come from the first graph.
        for (const Pair* step = &pairs_[here_]; step->from >= 0; step = &pairs_[step->from]) {
            const Object& holder = *pairs_[step->from].a;
            place = Joined(
                step->field ? std::string(step->field->Name()) : "[" + ElementLabel(holder, step->index) + "]", place);
        }
        isStopped_ = !visit_({std::move(place), std::move(a), std::move(b), std::move(reason)});
    }

    // True, and a difference, when just one of them is absent.
    bool NullCheck(const Object* a, const Object* b) {
        if (bool(a) == bool(b)) return false;
        Differ("", Summary(a), Summary(b), fmt::format("null / not null: {}", (a ? a : b)->Class().Name()));
        return true;
    }

    void CompareObjects(const Object& a, const Object& b) {
        const bool isSameClass = a.ClassNumber() == b.ClassNumber();
        if (!isSameClass || a.Class().Size() == 0) {  // the summary of a collection has its length
            const std::string first = Summary(&a), second = Summary(&b);
            if (first != second) Differ("", first, second, ReasonFor(a, b));
        }
        // Members of different classes have no counterparts. Collections of one class are entered
        // even when their lengths differ.
        if (!isSameClass) return;
        CompareElements(a, b);
        CompareFields(a, b);
    }

    // As many as both have.
    void CompareElements(const Object& a, const Object& b) {
        const auto compareTexts = [&](int i, std::string_view first, std::string_view second) {
            if (first != second) Differ(fmt::format("[{}]", i), std::string(first), std::string(second));
        };
        const int values = std::min(PlainCount(a), PlainCount(b));
        for (int i = 0; i < values; ++i) compareTexts(i, PlainText(a, i), PlainText(b, i));

        const auto* dictionary = As<ObjectDictionary>(&a);
        const int elements = std::min(ElementCount(a), ElementCount(b));
        for (int i = 0; i < elements; ++i) {
            // Entries are paired by position and not looked up by key, so the same entries in
            // another order count as differences.
            if (dictionary) compareTexts(i, dictionary->Key(i), As<ObjectDictionary>(&b)->Key(i));
            Open({ElementAt(a, i), ElementAt(b, i), here_, nullptr, i});
        }
    }

    void CompareFields(const Object& a, const Object& b) {
        for (const FieldInfo* field : fields_.Of(a.Class())) {
            if (field->storing == Storing::AsStartValue) continue;
            // References are only put on the stack, so an object's own values are reported before
            // anything below it.
            if (field->IsReference()) Open({field->Reference(a).Get(), field->Reference(b).Get(), here_, field});
            else if (!SameValue(*field, a, b))
                Differ(std::string(field->Name()), ValueText(*field, a), ValueText(*field, b));
        }
    }

    DeepCompare::Visitor visit_;
    StoredFields fields_;
    std::vector<Pair> pairs_;
    // Indices into pairs_, which stay valid when it grows.
    std::vector<int> open_;
    // The pair being compared: the holder of all that is opened meanwhile, and where Differ starts
    // its path.
    int here_ = 0;
    // As pairs: each object may come again beside another one.
    std::set<std::pair<const Object*, const Object*>> processedObjects_;
    bool isStopped_ = false;
};

// The lists count with everything below them, but only at the root: "upgrades[0].cost" is only
// seen. The other names count at any depth, but only as the last step: "behaviors[0].icon" is only
// seen, "icon.scale" is not. An empty path, the root itself, matters in play.
bool IsOnlySeen(std::string_view path) {
    for (const char* list : {"tiers", "upgrades", "appliedUpgrades"})
        if (path.starts_with(list)) return true;
    const std::string_view field = path.substr(path.rfind('.') + 1);
    for (const char* seen : {"name", "tier", "display", "icon", "portrait", "instaIcon", "assetId"})
        if (field == seen) return true;
    return false;
}

}  // namespace

bool DeepCompare::Compare(const Object* a, const Object* b) {
    bool isSame = true;
    VisitDifferences(a, b, [&](const Difference& difference) {
        const std::string values = fmt::format("{} != {}", difference.a, difference.b);
        LogError((difference.path.empty() ? "" : difference.path + ": ") +
                 (difference.reason.empty() ? values : difference.reason));
        isSame = false;
        return false;
    });
    return isSame;
}

void DeepCompare::VisitDifferences(const Object* a, const Object* b, Visitor visit) {
    // The walk is new for each call, but the count adds up over all calls on this object.
    checkCount_ += Walk(visit).Run(a, b);
}

bool DifferInPlay(const Object& a, const Object& b) {
    bool differ = false;
    DeepCompare().VisitDifferences(&a, &b, [&](const auto& difference) {
        // Each difference overwrites the last one's answer. The first that matters ends the walk,
        // so its true is final.
        differ = !IsOnlySeen(difference.path);
        return !differ;
    });
    return differ;
}

}  // namespace authoring
