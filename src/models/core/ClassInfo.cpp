/*
 * Builds the run-time description of the model classes and plans how their objects are copied and
 * compared. Every ClassInfo registers itself when it is constructed; the first call of All sorts
 * and numbers what is registered by then, and has each class described after its base. Describe
 * runs the class's own description on a sample object, where the methods of Fields record members
 * and marks. PlanSteps then turns the finished marks into steps over byte ranges. Find and
 * UniqueName work on the names of the same list.
 */
#include "models/core/ClassInfo.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>

#include "models/core/BehaviorMutator.h"
#include "models/core/Describe.h"
#include "models/core/Model.h"

namespace models {
namespace {

// "towers::CreateEffectOnExpireModel" is CreateEffectOnExpireModel, "SyphonModel::QuorbWorthMutator" keeps its outer
// class.
std::string NameOf(std::string_view cppName) {
    std::string name;
    while (!cppName.empty()) {
        const std::size_t end = std::min(cppName.find("::"), cppName.size());
        // Parts that begin with a small letter are namespaces and are left out:
        // "models::SyphonModel::QuorbWorthMutator" gives "SyphonModel.QuorbWorthMutator".
        if (cppName[0] >= 'A' && cppName[0] <= 'Z') {
            if (!name.empty()) name += '.';
            name += cppName.substr(0, end);
        }
        // The last part has no "::" behind it, and remove_prefix must not go past the end.
        cppName.remove_prefix(std::min(end + 2, cppName.size()));
    }
    return name;
}

std::vector<ClassInfo*>& Registered() {
    // Local to the function, so that it exists as soon as the first ClassInfo in any source file
    // is constructed, whatever the order of static initialisation.
    static std::vector<ClassInfo*> classes;
    return classes;
}

}  // namespace

ClassInfo::ClassInfo(const char* cppName, const char* nameSpace, const ClassInfo* base, const Hooks& hooks)
    : name_(NameOf(cppName)), nameSpace_(nameSpace), base_(base), hooks_(hooks) {
    // Only the address of the base is kept here, because the base may not be constructed yet. For
    // a nested class the prefix has the inner name only: "QuorbWorthMutator_".
    prefix_ = std::string(SimpleName()) + "_";
    Registered().push_back(this);
}

std::string_view ClassInfo::SimpleName() const {
    const std::size_t dot = name_.rfind('.');
    return dot == std::string::npos ? std::string_view(name_) : std::string_view(name_).substr(dot + 1);
}

std::string ClassInfo::FullName() const { return nameSpace_.empty() ? name_ : nameSpace_ + "." + name_; }

// Gives the shortest ending of the full name that Find resolves. It begins with the name itself
// and adds one part of the namespace at a time, since Find gives null for an ending that several
// classes share. The full name is always indexed, so the loop ends there at the latest.
std::string ClassInfo::UniqueName() const {
    const std::string full = FullName();
    std::size_t start = full.size() - name_.size();
    while (start > 0 && !Find(std::string_view(full).substr(start))) {
        // start - 1 is the dot before the current ending, so the search for the one before that
        // begins at start - 2. In "A.B.C" start goes from 4 to 2 and then to 0.
        start = full.rfind('.', start - 2);
        start = start == std::string::npos ? 0 : start + 1;
    }
    return full.substr(start);
}

const ClassInfo* ClassInfo::Find(std::string_view name) {
    // Every class under its full name and under each end of it, down to Name(): a nested class answers to its outer
    // name only, so "Mutator" alone names nothing. Null where several classes share an end.
    static const auto index = [] {
        std::unordered_map<std::string, const ClassInfo*> index;
        for (const ClassInfo* info : All()) {
            const std::string full = info->FullName();
            for (std::size_t start = full.size() - info->name_.size(); start > 0;) {
                const auto [place, isNew] = index.try_emplace(full.substr(start), info);
                if (!isNew) place->second = nullptr;
                // If there is no further dot, npos + 1 wraps to 0, which ends the loop. The full
                // name itself is left to the next loop.
                start = start < 2 ? 0 : full.rfind('.', start - 2) + 1;
            }
        }
        // Done last, so that a full name wins over an equal ending of another class, and over a
        // null left by a shared one.
        for (const ClassInfo* info : All()) index[info->FullName()] = info;
        return index;
    }();
    const auto found = index.find(std::string(name));
    return found == index.end() ? nullptr : found->second;
}

// Prepare runs once, on the first call. Nothing that it calls may ask for All, as entering a
// static again during its own initialisation is undefined. Classes registered later are not in the
// list.
const std::vector<const ClassInfo*>& ClassInfo::All() {
    static const std::vector<const ClassInfo*> classes = Prepare();
    return classes;
}

std::vector<const ClassInfo*> ClassInfo::Prepare() {
    std::vector<ClassInfo*> classes = Registered();
    // By name, so that numbers don't depend on the order of linking.
    std::sort(classes.begin(), classes.end(), [](ClassInfo* a, ClassInfo* b) { return a->FullName() < b->FullName(); });

    std::vector<const ClassInfo*> numbered;
    // Numbers a class and then everything below it, so that a class and its descendants fill the
    // range from number_ to number_ + count_ - 1. If A has the children B and D, and B has the
    // child C, then A gets 0 with count 4, B 1 with 2, C 2 with 1 and D 3 with 1.
    auto number = [&](auto& self, ClassInfo& info) -> void {
        info.number_ = static_cast<std::uint32_t>(numbered.size());
        numbered.push_back(&info);
        for (ClassInfo* other : classes)
            if (other->base_ == &info) self(self, *other);
        info.count_ = static_cast<std::uint32_t>(numbered.size()) - info.number_;
    };
    for (ClassInfo* info : classes)
        if (!info->base_) number(number, *info);
    // In this order a base comes before its descendants, so Describe finds the base complete.
    for (const ClassInfo* info : numbered) const_cast<ClassInfo*>(info)->Describe();
    return numbered;
}

void ClassInfo::Describe() {
    if (base_) {
        // Taken as copies, so that a class can change the marks of inherited fields without
        // touching its base or its siblings.
        allFields_ = base_->allFields_;
        keepsName_ = base_->keepsName_;
        implementation_ = base_->implementation_;
        copies_ = base_->copies_;
        neverEqual_ = base_->neverEqual_;
        guardsComparison_ = base_->guardsComparison_;
        levels_ = base_->levels_;
        startValues_ = base_->startValues_;
        fixedValues_ = base_->fixedValues_;
        sharedMutators_ = base_->sharedMutators_;
    }
    // A class that cannot be created only passes on what it inherited, and gets no steps.
    if (!hooks_.create) return;
    const std::size_t inherited = allFields_.size();
    // Comes straight from the hook, because CreateRaw would ask for All, which is still being
    // built. The sample only serves to turn member addresses into offsets, and the last Release
    // ends it.
    Object* sample = hooks_.create();
    sample->AddRef();
    Fields fields(*this, *sample);
    hooks_.describe(*sample, fields);
    sample->Release();
    ownFields_.assign(allFields_.begin() + static_cast<std::ptrdiff_t>(inherited), allFields_.end());

    // children_ and ticks_ are not inherited, so a class that has them joins the list after its
    // bases. The list thus runs from the base to the derived class.
    if (hooks_.built || !children_.empty() || !ticks_.empty()) levels_.push_back(this);
    if (hooks_.startValues) startValues_.push_back(hooks_.startValues);
    if (hooks_.fixedValues) fixedValues_.push_back(hooks_.fixedValues);
    if (hooks_.buildMutator) sharedMutators_.push_back(hooks_.buildMutator);
    // Comes last, because the marks that describe sets decide on the steps.
    PlanSteps();
}

void ClassInfo::PlanSteps() {
    // Neighbours go in one piece. A copy may take the padding between them along; a comparison may not, for nobody sets
    // it.
    const FieldInfo* last = nullptr;
    auto addBytes = [&](std::vector<Step>& steps, const FieldInfo& field, bool withPadding) {
        // Neighbours in the list only: a field that was skipped in between breaks the run, so its
        // bytes are not copied along. With a bool at 40 and an int at 44, copying gets one step of
        // 8 bytes, but comparing gets two, of 1 and 4. The size is right only if fields are listed
        // by rising offset.
        if (last && last + 1 == &field && (withPadding || last->offset + last->size == field.offset)) {
            steps.back().size = field.offset + field.size - steps.back().offset;
        } else {
            steps.push_back({field.offset, field.size, Action::Bytes, Comparing::Content});
        }
        last = &field;
    };

    for (const FieldInfo& field : allFields_) {
        // Computed fields are left out because they are worked out anew from others, and forgotten
        // ones because the copy begins without them.
        if (field.copying == Copying::Forgotten || field.copying == Copying::Computed) continue;
        Action action = Action::Reference;
        switch (field.kind) {
            case FieldKind::Opaque: continue;
            // Reached only if a mark changed the copying, for Fields::Add has slots forgotten by
            // default.
            case FieldKind::Mutator: action = Action::Mutator; break;
            case FieldKind::Object:
                if (field.copying == Copying::Deep) action = Action::Definition;
                // Tables of mutators have an action of their own, apart from that of ordinary
                // shared records.
                if (field.target == &MutatorTable::info) action = Action::MatchReference;
                break;
            case FieldKind::Array:
                if (field.copying == Copying::Deep) action = Action::Definitions;
                break;
            case FieldKind::ValueArray:
                if (field.copying == Copying::Deep) action = Action::Values;
                break;
            case FieldKind::List:
            case FieldKind::ValueList:
            case FieldKind::Dictionary: break;
            case FieldKind::Shape: action = Action::Shape; break;
            // Numbers, Text and plain structs are all copied as raw bytes, so a type that needs
            // more than that must have a kind and an action of its own.
            default: addBytes(copySteps_, field, true); continue;
        }
        copySteps_.push_back({field.offset, field.size, action, Comparing::Not});
    }

    // The last field joined belongs to a copy step. Starting afresh keeps the comparison from
    // extending a step that its own list does not have.
    last = nullptr;
    for (const FieldInfo& field : allFields_) {
        if (field.comparing == Comparing::Not) continue;
        Action action = Action::Reference;
        switch (field.kind) {
            case FieldKind::Opaque: continue;
            // Padding between fields is never set, so only bytes that are values themselves are compared.
            case FieldKind::Int:
            case FieldKind::Bool:
            case FieldKind::Text:
            case FieldKind::Date: addBytes(compareSteps_, field, false); continue;
            // Floats are not joined to the byte runs, as equal ones can differ in their bytes: 0
            // and -0 do.
            case FieldKind::Float: action = Action::Float; break;
            case FieldKind::Vector3: action = Action::Vector3; break;
            case FieldKind::TargetType: action = Action::TargetType; break;
            case FieldKind::Live:  // object and id, without the padding behind them
                compareSteps_.push_back(
                    {field.offset, offsetof(LiveRef, id) + sizeof(LiveRef::id), Action::Bytes, Comparing::Content});
                continue;
            case FieldKind::Mutator: action = Action::Mutator; break;
            default:
                // Compared by identity, or of a kind not named here, a field stays a Reference
                // step.
                if (field.comparing != Comparing::Identity) {
                    if (field.kind == FieldKind::Object) action = Action::Definition;
                    if (field.kind == FieldKind::Array) action = Action::Definitions;
                    if (field.kind == FieldKind::ValueArray) action = Action::Values;
                }
        }
        compareSteps_.push_back({field.offset, field.size, action, field.comparing});
    }
    // The cheap tests first: most comparisons that fail do so on a number.
    std::stable_partition(compareSteps_.begin(), compareSteps_.end(), [](const Step& s) {
        return s.action != Action::Definition && s.action != Action::Definitions;
    });
}

const FieldInfo* ClassInfo::Field(std::string_view name) const {
    // From the class itself upwards: if two levels have a field of this name, that of the derived one counts.
    for (std::size_t i = allFields_.size(); i-- > 0;) {
        if (allFields_[i].Name() == name) return &allFields_[i];
    }
    return nullptr;
}

// Sets the class of an object that was made elsewhere. All has to come first, as number_ is only
// assigned in Prepare.
void ClassInfo::Adopt(Object& object) const {
    All();
    object.classNumber_ = number_;
}

// Makes an object through the create hook alone, without the later hooks such as built or
// startValues. The class must have that hook.
Ref<Object> ClassInfo::CreateRaw() const {
    All();
    assert(hooks_.create);
    Object* object = hooks_.create();
    object->classNumber_ = number_;
    return object;
}

const ClassInfo& Object::Class() const { return ClassInfo::Numbered(classNumber_); }

// ---- what a class says of itself ------------------------------------------------------------------------------------

void Fields::Add(const char* names, std::initializer_list<Spec> members) {
    // Walks the text of the FIELDS list in step with the members, so both need the same order.
    // "tag, isSelectable" gives names of 3 and then 12 letters.
    for (const Spec& member : members) {
        while (*names == ' ' || *names == ',' || *names == '\n') ++names;
        const char* end = names;
        while (*end && *end != ',' && *end != ' ') ++end;

        FieldInfo field{};
        // Points into the list itself instead of copying the name, so that text has to live as
        // long as the class information.
        field.name = names;
        field.nameLength = static_cast<std::uint32_t>(end - names);
        field.offset = Offset(member.address);
        field.size = member.size;
        field.kind = member.kind;
        field.valueKind = member.value;
        field.target = member.target;
        field.storing = Storing::Stored;
        switch (member.kind) {
            case FieldKind::Object:
                // Definitions are copied deep, plain records shared.
                field.copying = member.target->IsA(Model::info) ? Copying::Deep : Copying::Same;
                field.comparing = member.target->IsA(Model::info) ? Comparing::Content : Comparing::Identity;
                // What a match built up in such a table says nothing about the definition, so two
                // that differ only there are equal.
                if (member.target == &MutatorTable::info) {
                    field.storing = Storing::NotStored;
                    field.comparing = Comparing::Not;
                }
                break;
            case FieldKind::Array:
                field.copying = member.target->IsA(Model::info) ? Copying::Deep : Copying::Same;
                field.comparing = member.target->IsA(Model::info) ? Comparing::Content : Comparing::Identity;
                break;
            case FieldKind::List:
            case FieldKind::ValueList:
            case FieldKind::Dictionary:
            case FieldKind::ValueArray:
                field.copying = Copying::Same;
                // Two lists with the same content are different here unless the class marks the
                // field otherwise.
                field.comparing = Comparing::Identity;
                break;
            case FieldKind::Mutator:
            case FieldKind::Opaque:
                field.storing = Storing::NotStored;
                // A copy does not take the slot along by default, since the mutator in it belongs
                // to the definition that built it.
                field.copying = Copying::Forgotten;
                field.comparing = Comparing::Not;
                break;
            case FieldKind::Plain:
            case FieldKind::Shape:
                field.storing = Storing::NotStored;
                field.copying = Copying::Same;
                field.comparing = member.kind == FieldKind::Plain ? Comparing::Not : Comparing::Identity;
                break;
            default: field.copying = Copying::Same; field.comparing = Comparing::Content;
        }
        info_.allFields_.push_back(field);
        names = end;
    }
}

// Members are recognised by their offset, so a mark has to come after the FIELDS that lists the
// member. Inherited fields are found too, which lets a derived class mark them anew for itself.
FieldInfo& Fields::Find(const Member& member) {
    const std::uint32_t offset = Offset(member.address);
    for (FieldInfo& field : info_.allFields_)
        if (field.offset == offset) return field;
    assert(!"a mark names a member that FIELDS does not list");
    // Still stops the program where asserts are compiled out.
    std::abort();
}

void Fields::Runs() {
    std::string_view name = info_.name_;
    if (name.ends_with("Model")) name.remove_suffix(5);
    // Replaces the whole record, including a boxInEntity that came from the base. RunsOnOwnEntity
    // therefore sets that flag after calling Runs.
    info_.implementation_ = {std::string(name)};
}

void Fields::RunsAs(const char* simulationClass) { info_.implementation_ = {simulationClass}; }

void Fields::RunsOnOwnEntity() {
    Runs();
    info_.implementation_.boxInEntity = true;
}

void Fields::Children(Members members) {
    Each(members, [this](FieldInfo& field) {
        field.isChild = true;
        info_.children_.push_back(field.offset);
    });
}

// Of the fields that the base has, copies take along only the listed ones and the name. Computed
// ones keep their mark, so that they are still worked out anew. Fields that this class adds are
// not affected.
void Fields::CopiesOfBase(Members members) {
    if (!info_.base_) return;
    for (const FieldInfo& inherited : info_.base_->allFields_) {
        if (inherited.Name() == "name") continue;
        const bool listed = std::any_of(members.begin(), members.end(),
                                        [&](const Member& m) { return Offset(m.address) == inherited.offset; });
        if (listed) continue;
        for (FieldInfo& field : info_.allFields_) {
            if (field.offset == inherited.offset && field.copying != Copying::Computed)
                field.copying = Copying::Forgotten;
        }
    }
}

// The value follows from other fields, so comparing those is enough.
void Fields::Computes(Members members) {
    Each(members, [](FieldInfo& f) {
        f.copying = Copying::Computed;
        f.comparing = Comparing::Not;
    });
}

void Fields::Ticks(const int& ticks, const float& seconds) {
    // Ticks are derived from seconds, so only the seconds are copied and compared. Both members
    // must be in FIELDS.
    Computes({ticks});
    info_.ticks_.push_back({Find(ticks).offset, Find(seconds).offset});
}

void Fields::RunTimeOnly(Members members) {
    Each(members, [](FieldInfo& f) {
        f.storing = Storing::NotStored;
        f.copying = Copying::Forgotten;
        f.comparing = Comparing::Not;
    });
}

// Turns the choice around: every field that is not listed is ignored, inherited ones included. A
// listed field that is compared by identity stays so; only one that was ignored changes to
// content.
void Fields::Compares(Members members) {
    for (FieldInfo& field : info_.allFields_) {
        const bool listed = std::any_of(members.begin(), members.end(),
                                        [&](const Member& m) { return Offset(m.address) == field.offset; });
        if (!listed) field.comparing = Comparing::Not;
        else if (field.comparing == Comparing::Not) field.comparing = Comparing::Content;
    }
}

void Fields::ComparesLikeBase() {
    // Fields of the base come first in allFields_, so everything from this index on was added by
    // this class. Two objects that differ only there count as equal.
    const std::size_t inherited = info_.base_ ? info_.base_->allFields_.size() : 0;
    for (std::size_t i = inherited; i < info_.allFields_.size(); ++i) info_.allFields_[i].comparing = Comparing::Not;
}

}  // namespace models
