/*
 * Builds, walks, copies and compares definition objects, driven by per-class tables in ClassInfo
 * rather than by code in the classes. A new object gets its start values in Begin, then its
 * fields, and Finish registers its children and runs the hooks. Kernel::Copy follows this path,
 * with a list of copy steps between the two calls. When a copy is for a new match, the thread's
 * current MatchCopies sees to it that data shared by several definitions is copied once and stays
 * shared among the copies. Walks and searches follow the child lists that Finish filled, and
 * SameContent works through a list of compare steps.
 */
#include "models/core/Model.h"

#include <cstring>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "models/core/BehaviorMutator.h"
#include "models/core/Describe.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(Model, "Assets.Scripts.Models") {
    f.Abstract();
    FIELDS(childDependants_, name, searchCache_);
    // The destructor deletes this raw pointer, so a copy must not take it over: both objects would
    // delete the same cache.
    f.RunTimeOnly({searchCache_});
    f.Forgets({childDependants_});  // the copy registers its own
    f.ComparesNot({childDependants_, name});
}

Model::~Model() { delete searchCache_; }

// ---- the child registry ---------------------------------------------------------------------------------------------

void Model::AddChildDependant(Model* child) {
    // A null child still creates the list, empty and without capacity.
    if (!childDependants_) childDependants_ = List<Model>::WithCapacity(child ? 4 : 0);
    ObjectList& children = *childDependants_.Get();
    // A child already in the list is not added again, so a definition that two fields refer to is
    // walked once, at its first place.
    if (child && children.IndexOf(child) < 0) children.Add(child);
}

void Model::RemoveChildDependant(const Model* child) {
    if (!child || !childDependants_) return;
    const int place = childDependants_.Get()->IndexOf(child);
    if (place >= 0) childDependants_.Get()->RemoveAt(place);
}

// The root's child list is entered but the root itself is never returned, even if it is of the
// wanted class.
WalkSteps::WalkSteps(const Model& root, const ClassInfo& wanted, bool deep) : wanted_(&wanted), deep_(deep) {
    Enter(root);
}

// A model without a child list adds no frame. The frame holds a reference to the list, which keeps
// it alive during the walk, and its version, by which Next notices changes. Frames 1 to kInline
// lie in inline_, deeper ones in more_, and depth_ counts both.
void WalkSteps::Enter(const Model& model) {
    if (!model.childDependants_) return;
    Frame frame;
    frame.list = Ref<ObjectList>(model.childDependants_.Get());
    frame.version = frame.list->Version();
    if (++depth_ <= kInline) inline_[depth_ - 1] = std::move(frame);
    else more_.push_back(std::move(frame));
}

// A deep walk reads each list twice: first to return the matching children, then to enter them. If
// the root has A and B, A has A1 and B has B1, the order is A, B, A1, B1. Anything below A1 comes
// before B1. A child of another class is still entered, unless it hides its descendants.
Model* WalkSteps::Next() {
    while (depth_ > 0) {
        Frame& frame = Top();
        if (frame.version != frame.list->Version())
            throw std::logic_error("a list of child definitions was changed while a walk read it");
        if (frame.next < frame.list->Count()) {
            // The position moves on before the child is entered, so the walk goes on with the next
            // sibling when it comes back to this frame.
            Model* child = static_cast<Model*>(frame.list->Get(frame.next++));
            if (!frame.descending) {
                if (wanted_->Covers(child->ClassNumber())) return child;
            } else if (!child->HidesDescendants()) {
                Enter(*child);
            }
        } else if (deep_ && !frame.descending) {
            frame.descending = true;
            frame.next = 0;
            frame.version = frame.list->Version();
        } else if (depth_-- <= kInline) {
            inline_[depth_].list = nullptr;
        } else {
            more_.pop_back();
        }
    }
    return nullptr;
}

Model* Model::FirstChild(const ClassInfo& wanted) const {
    for (int i = 0; i < childDependants_.Count(); ++i) {
        if (wanted.Covers(childDependants_[i]->ClassNumber())) return childDependants_[i];
    }
    return nullptr;
}

// Finds in the same order as a deep WalkSteps: all direct children first, then the whole tree
// below one child before the next.
Model* Model::FirstDescendant(const ClassInfo& wanted) const {
    if (Model* child = FirstChild(wanted)) return child;
    for (int i = 0; i < childDependants_.Count(); ++i) {
        const Model& child = *childDependants_[i];
        if (child.HidesDescendants()) continue;
        if (Model* found = child.FirstDescendant(wanted)) return found;
    }
    return nullptr;
}

// Only hits are cached, under class and name together. A miss is searched again on the next call,
// so a child registered in the meantime can be found.
Model* Model::Find(const ClassInfo& wanted, Text search) const {
    if (!search) return nullptr;
    if (searchCache_) {
        for (const Hit& hit : *searchCache_)
            if (hit.name == search && hit.wanted == &wanted) return hit.found.Get();
    }
    WalkSteps steps(*this, wanted, true);
    while (Model* model = steps.Next()) {
        if (model->name != search) continue;
        if (!searchCache_) searchCache_ = new std::vector<Hit>();
        searchCache_->push_back({&wanted, search, Ref<Model>(model)});
        return model;
    }
    return nullptr;
}

// ---- creating -------------------------------------------------------------------------------------------------------

Ref<Object> Kernel::Begin(const ClassInfo& info) {
    Ref<Object> object = info.CreateRaw();
    // Start values must be in before any field is filled: a copy step overwrites them, and a field
    // that no step touches keeps them.
    for (auto startValues : info.startValues_) startValues(*object);
    return object;
}

// Expects all fields to be filled. The order matters: fixed values first, then the name, then
// level by level the children, the ticks and the built hook. A hook can therefore rely on the
// children and ticks of its own level and of the levels before it in levels_.
void Kernel::Finish(Object& object) {
    const ClassInfo& info = object.Class();
    for (auto fixedValues : info.fixedValues_) fixedValues(object);

    Model* model = As<Model>(&object);
    // The prefix test makes this repeatable: with the prefix "Ab_", "Dart" becomes "Ab_Dart", and
    // a copy that starts out with "Ab_Dart" keeps it. A null name stays null.
    if (model && model->name && !info.keepsName_ && !model->name.StartsWith(info.prefix_)) {
        model->name = Text(info.prefix_) + model->name.View();
    }

    for (const ClassInfo* level : info.levels_) {
        if (!level->children_.empty()) {
            const auto at = [&](std::uint32_t offset) {
                // Reads a reference member as a bare pointer. This holds only while a Ref is a
                // single pointer and the Object part lies at the start of what it refers to.
                return *reinterpret_cast<Object* const*>(reinterpret_cast<char*>(&object) + offset);
            };
            // Sizes the list in advance. An absent single child counts as 1 too, so one present
            // child, one absent child and an array of three give a capacity of 5. If all these
            // members are null, no list is made.
            if (!model->childDependants_) {
                int count = 0;
                bool any = false;
                for (std::uint32_t offset : level->children_) {
                    Object* child = at(offset);
                    const auto* array = As<ObjectArray>(child);
                    const auto* dictionary = As<ObjectDictionary>(child);
                    count += array ? array->Length() : dictionary ? dictionary->Count() : 1;
                    any = any || child;
                }
                if (any) model->childDependants_ = List<Model>::WithCapacity(count);
            }
            for (std::uint32_t offset : level->children_) {
                Object* child = at(offset);
                if (const auto* array = As<ObjectArray>(child)) {
                    // Null elements need no test here, as AddChildDependant passes over them.
                    for (int i = 0; i < array->Length(); ++i)
                        model->AddChildDependant(static_cast<Model*>(array->Get(i)));
                } else if (const auto* dictionary = As<ObjectDictionary>(child)) {
                    for (int i = 0; i < dictionary->Count(); ++i)
                        model->AddChildDependant(static_cast<Model*>(dictionary->Value(i)));
                } else if (child) {
                    model->AddChildDependant(static_cast<Model*>(child));
                }
            }
        }
        // A tick count already in the object, such as one from a copy, is replaced by what its
        // seconds give.
        for (const ClassInfo::TicksOf& field : level->ticks_) {
            char* const at = reinterpret_cast<char*>(&object);
            *reinterpret_cast<int*>(at + field.ticks) =
                SecondsToTicks(*reinterpret_cast<const float*>(at + field.seconds));
        }
        if (level->hooks_.built) level->hooks_.built(object);
    }
}

// ---- copying --------------------------------------------------------------------------------------------------------

Ref<Model> Model::Clone(CopyFor copyFor) const { return Ref<Model>(Kernel::Copy(*this, copyFor)); }

// Can return the source itself or null, depending on the class, so callers must not count on a new
// object.
Ref<Object> Kernel::Copy(const Object& source, CopyFor copyFor) {
    const ClassInfo& info = source.Class();
    if (info.copies_ == ClassInfo::Copies::Itself) return const_cast<Object*>(&source);
    if (info.copies_ == ClassInfo::Copies::Never) return nullptr;
    if (copyFor == CopyFor::SameMatch) {
        // Mutators are built in the source before the steps run, so that the copy can share them.
        // This changes the source, although it is passed as const.
        for (auto buildMutator : info.sharedMutators_) buildMutator(const_cast<Object&>(source));
    } else if (!MatchCopies::current_) {
        // The outermost copy for a new match opens the table of copies and starts again with it in
        // place. Nested copies find it through current_ and use the same one.
        const MatchCopies copies;
        return Copy(source, copyFor);
    }

    Ref<Object> copy = Begin(info);
    const char* from = reinterpret_cast<const char*>(&source);
    char* to = reinterpret_cast<char*>(copy.Get());
    for (const ClassInfo::Step& step : info.copySteps_) {
        if (step.action == ClassInfo::Action::Bytes) {
            std::memcpy(to + step.offset, from + step.offset, step.size);
            continue;
        }
        const auto& original = *reinterpret_cast<const Ref<Object>*>(from + step.offset);
        auto& place = *reinterpret_cast<Ref<Object>*>(to + step.offset);
        switch (step.action) {
            case ClassInfo::Action::Definition:
                // With a null original the place keeps what Begin put there. The same goes for the
                // two kinds of arrays below.
                if (original) place = static_cast<const Model*>(original.Get())->Clone(copyFor);
                break;
            case ClassInfo::Action::Definitions:
                if (original) {
                    const auto& models = *static_cast<const ObjectArray*>(original.Get());
                    Ref<ObjectArray> copies = ObjectArray::Make(models.ElementClass(), models.Length());
                    for (int i = 0; i < models.Length(); ++i) {
                        copies->Elements()[i] = static_cast<const Model*>(models.Get(i))->Clone(copyFor);
                    }
                    place = copies;
                }
                break;
            case ClassInfo::Action::Values:
                if (original) place = static_cast<const AnyValueArray*>(original.Get())->Duplicate();
                break;
            case ClassInfo::Action::Mutator:
                // In a copy for a new match the slot stays as Begin left it, so no mutator is
                // shared between matches.
                if (copyFor == CopyFor::SameMatch) {
                    reinterpret_cast<MutatorSlotBase*>(to + step.offset)
                        ->ShareWith(*reinterpret_cast<const MutatorSlotBase*>(from + step.offset));
                }
                break;
            case ClassInfo::Action::MatchReference:
                // A new match must not refer to objects of the old one, so there the reference is
                // left out.
                if (copyFor == CopyFor::SameMatch) place = original;
                break;
            case ClassInfo::Action::Shape: place = original; break;
            // Shared data stays the same object within a match. For another match OwnOf supplies
            // that match's own copy, and current_ is set by then because of the check at the top.
            default: place = copyFor == CopyFor::SameMatch ? original : MatchCopies::current_->OwnOf(original);
        }
    }
    // A depth above 0 means that OwnOf asked for this copy, which then stands in for a shared
    // object. Within one match that object would have been kept with all its values, so the stored
    // plain ones that a copy normally forgets are carried over. The kind test relies on the order
    // of FieldKind.
    if (copyFor == CopyFor::NewMatch && MatchCopies::current_->depth_ > 0) {
        for (const FieldInfo& field : info.allFields_) {
            const bool isForgotten = field.copying == Copying::Forgotten && field.storing == Storing::Stored;
            if (isForgotten && field.kind <= FieldKind::Date)
                std::memcpy(to + field.offset, from + field.offset, field.size);
        }
    }
    // Must come last: the child list was not copied, and it has to be filled with the children of
    // the copy, not those of the source.
    Finish(*copy);
    return copy;
}

thread_local MatchCopies* MatchCopies::current_ = nullptr;

struct MatchCopies::Known {
    // Maps a shared object to its copy. The keys are bare addresses, so the shared objects must
    // outlive the table.
    std::unordered_map<const Object*, Ref<Object>> copies;
};

// Becomes the thread's current table until it is destroyed. Tables may nest, but must go in
// reverse order, since each puts back the one before it. Clones made while one table is alive get
// the same copies of shared data.
MatchCopies::MatchCopies() : known_(new Known()), outer_(std::exchange(current_, this)) {}

MatchCopies::~MatchCopies() {
    current_ = outer_;
    delete known_;
}

// Gives the match's copy of a shared definition, or of an array or dictionary of definitions, and
// makes it on the first request. Anything else is returned as it is, and null stays null.
Ref<Object> MatchCopies::OwnOf(const Ref<Object>& shared) {
    if (!shared) return nullptr;
    const auto* array = As<ObjectArray>(shared);
    const auto* dictionary = As<ObjectDictionary>(shared);
    const ClassInfo& held = array ? array->ElementClass() : dictionary ? dictionary->ValueClass() : shared->Class();
    if (!held.IsA(Model::info)) return shared;
    // The entry is made before the copying starts, still without a copy, so that a definition met
    // again inside itself is noticed.
    const auto [place, isNew] = known_->copies.try_emplace(shared.Get());
    // An entry without a copy is just being made: the definition contains itself. In there it refers to the shared
    // data. A reference to its own copy would be a circle, and the match could never be freed.
    if (!isNew) return place->second ? place->second : shared;

    ++depth_;
    Ref<Object> copy;
    if (array) {
        Ref<ObjectArray> copies = ObjectArray::Make(array->ElementClass(), array->Length());
        // Elements go through the table as well, so a definition that stands in two shared arrays
        // becomes one copy in both.
        for (int i = 0; i < array->Length(); ++i) copies->Elements()[i] = OwnOf(array->Elements()[i]);
        copy = copies;
    } else if (dictionary) {
        Ref<ObjectDictionary> copies = ObjectDictionary::Make(held);
        for (int i = 0; i < dictionary->Count(); ++i)
            copies->Set(dictionary->Key(i), OwnOf(Ref<Object>(dictionary->Value(i))).Get());
        copy = copies;
    } else {
        copy = static_cast<const Model&>(*shared).Clone(CopyFor::NewMatch);
    }
    --depth_;
    // Looks the entry up again, because copies made in between may have added entries and a rehash
    // invalidates the iterator. A class that has no copy gives null, and then the shared object
    // itself is recorded and used.
    return known_->copies[shared.Get()] = copy ? copy : shared;
}

// ---- comparing ------------------------------------------------------------------------------------------------------

namespace {

// Pairs whose comparison is under way, for the few classes that can contain themselves.
struct PairInComparison {
    const Object* a;
    const Object* b;
    const PairInComparison* outer;
};
// Head of a linked list whose entries lie in the stack frames of the running SameContent calls.
thread_local const PairInComparison* innermostPair = nullptr;

}  // namespace

bool Model::IsEqualAfterReferenceCheck(const Model& to) const { return Kernel::SameContent(*this, to); }

bool Kernel::SameContent(const Object& a, const Object& b) {
    const ClassInfo& info = a.Class();
    // The classes must match exactly, a derived one does not do. This also lets the steps of one
    // class be applied to both objects.
    if (a.ClassNumber() != b.ClassNumber() || info.neverEqual_) return false;
    if (info.alwaysEqual_) return true;

    if (info.guardsComparison_) {
        // If a contains a, and b contains b, comparing them leads back to the same pair. Counting
        // it as equal ends the recursion and leaves the result to the other fields. The order
        // counts: b with a is another pair.
        for (const PairInComparison* pair = innermostPair; pair; pair = pair->outer) {
            if (pair->a == &a && pair->b == &b) return true;
        }
    }
    // A destructor takes the pair off the list, because the comparison below returns from many
    // places.
    struct Guard {
        PairInComparison pair;
        bool active;
        Guard(const Object& a, const Object& b, bool active) : pair{&a, &b, innermostPair}, active(active) {
            if (active) innermostPair = &pair;
        }
        ~Guard() {
            if (active) innermostPair = pair.outer;
        }
    } guard(a, b, info.guardsComparison_);

    const char* one = reinterpret_cast<const char*>(&a);
    const char* other = reinterpret_cast<const char*>(&b);
    for (const ClassInfo::Step& step : info.compareSteps_) {
        const char* x = one + step.offset;
        const char* y = other + step.offset;
        switch (step.action) {
            case ClassInfo::Action::Bytes:
                if (std::memcmp(x, y, step.size) != 0) return false;
                continue;
            case ClassInfo::Action::Float:
                // Compared as numbers, not as bytes: 0.0 equals -0.0, and a NaN differs even from
                // itself.
                if (*reinterpret_cast<const float*>(x) != *reinterpret_cast<const float*>(y)) return false;
                continue;
            case ClassInfo::Action::Vector3:
                if (!(*reinterpret_cast<const Vector3*>(x) == *reinterpret_cast<const Vector3*>(y))) return false;
                continue;
            case ClassInfo::Action::TargetType:
                if (!(*reinterpret_cast<const TargetType*>(x) == *reinterpret_cast<const TargetType*>(y))) return false;
                continue;
            case ClassInfo::Action::Mutator:
                if (!reinterpret_cast<const MutatorSlotBase*>(x)->IsSameAs(
                        *reinterpret_cast<const MutatorSlotBase*>(y)))
                    return false;
                continue;
            default: break;
        }

        const Object* objectX = *reinterpret_cast<const Object* const*>(x);
        const Object* objectY = *reinterpret_cast<const Object* const*>(y);
        // The same object on both sides counts as equal without a look at its class, even one that
        // is marked as never equal.
        if (objectX == objectY) continue;
        // These two rules are one-sided. With IfPresentHere, a null in a matches anything in b,
        // but a value in a against a null in b is a difference.
        if (!objectX && step.comparing == Comparing::IfPresentHere) continue;
        if (!objectY && step.comparing == Comparing::IfPresentThere) continue;
        if (!objectX || !objectY) return false;
        if (step.action == ClassInfo::Action::Definition) {
            if (!static_cast<const Model*>(objectX)->IsEqualAfterReferenceCheck(*static_cast<const Model*>(objectY)))
                return false;
        } else if (step.action == ClassInfo::Action::Definitions) {
            if (!AreArraysEqual(static_cast<const ObjectArray*>(objectX), static_cast<const ObjectArray*>(objectY)))
                return false;
        } else if (step.action == ClassInfo::Action::Values) {
            if (!static_cast<const AnyValueArray*>(objectX)->SameValues(*static_cast<const AnyValueArray*>(objectY)))
                return false;
        } else {
            // What is compared by identity ends here: the addresses are already known to differ.
            return false;
        }
    }
    return true;
}

// Compares in order, place by place. Two null arrays are equal, but a null one and an empty one
// are not.
bool AreArraysEqual(const ObjectArray* a, const ObjectArray* b) {
    if (a == b) return true;
    if (!a || !b || a->Length() != b->Length()) return false;
    for (int i = 0; i < a->Length(); ++i) {
        const auto* x = static_cast<const Model*>(a->Get(i));
        const auto* y = static_cast<const Model*>(b->Get(i));
        if (x == y) continue;
        if (!x || !y || x->ClassNumber() != y->ClassNumber() || !x->IsEqual(y)) return false;
    }
    return true;
}

// Kinds after Date that are not references count as the same without being looked at. References
// are followed into their contents, and what remains is compared byte by byte.
static bool HaveSameValue(const FieldInfo& field, const Object& a, const Object& b) {
    if (field.kind == FieldKind::TargetType) return field.In<TargetType>(a) == field.In<TargetType>(b);
    if (field.IsReference()) return HaveSameValues(field.Reference(a).Get(), field.Reference(b).Get());
    return field.kind > FieldKind::Date || std::memcmp(&field.In<char>(a), &field.In<char>(b), field.size) == 0;
}

// What copies share is the same by its address, so this never goes round a circle of a definition and its copy.
bool HaveSameValues(const Object* a, const Object* b) {
    if (a == b) return true;
    if (!a || !b || a->ClassNumber() != b->ClassNumber()) return false;
    if (const auto* array = As<ObjectArray>(a)) {
        const auto& other = *static_cast<const ObjectArray*>(b);
        bool isSame = array->Length() == other.Length();
        for (int i = 0; isSame && i < array->Length(); ++i) isSame = HaveSameValues(array->Get(i), other.Get(i));
        return isSame;
    }
    if (const auto* values = dynamic_cast<const AnyValueArray*>(a))
        return values->SameValues(*static_cast<const AnyValueArray*>(b));
    // Anything that is neither an array nor a definition is the same only by its address.
    if (!a->Is<Model>()) return false;
    for (const FieldInfo& field : a->Class().AllFields()) {
        // Looks at stored fields that a copy takes over. Computed ones follow from others and
        // forgotten ones are not expected to match. The marks for comparing play no part here,
        // unlike in SameContent.
        const bool isOwn = field.storing == Storing::Stored && field.copying != Copying::Computed &&
                           field.copying != Copying::Forgotten;
        if (isOwn && !HaveSameValue(field, *a, *b)) return false;
    }
    return true;
}

}  // namespace models
