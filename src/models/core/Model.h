#pragma once

#include <vector>

#include "models/core/ClassInfo.h"
#include "models/core/Collections.h"
#include "models/core/Values.h"

namespace models {

// In every definition class, first thing: its own name and its base.
#define DEFINITION(Self, BaseClass)  \
    using Base = BaseClass;          \
    static ::models::ClassInfo info; \
    void Describe(::models::Fields& f);

class Model;

// A copy within a match shares with its source what its class says, mutators too. A copy for a new match shares nothing
// that a match could change, see MatchCopies.
enum class CopyFor : std::uint8_t { SameMatch, NewMatch };

// Goes through the definitions that a definition has registered as its children: first its own that are a T, then those
// below each of them. One that has two parents comes twice. If a list changes while it is being read, the walk ends
// with std::logic_error.
class WalkSteps {
public:
    WalkSteps(const Model& root, const ClassInfo& wanted, bool deep);
    Model* Next();

private:
    struct Frame {
        Ref<ObjectList> list;
        int next = 0;
        int version = 0;
        bool descending = false;
    };
    void Enter(const Model& model);
    Frame& Top() { return depth_ <= kInline ? inline_[depth_ - 1] : more_.back(); }

    static constexpr int kInline = 8;  // deep enough for nearly all, so that a walk allocates nothing
    const ClassInfo* wanted_;
    bool deep_;
    int depth_ = 0;
    Frame inline_[kInline];
    std::vector<Frame> more_;
};

template <class T>
class Walk {
public:
    Walk(const Model& root, bool deep) : steps_(root, T::info, deep) {}

    struct End {};
    class Iterator {
    public:
        explicit Iterator(WalkSteps& steps) : steps_(&steps), current_(steps.Next()) {}
        T& operator*() const { return *static_cast<T*>(current_); }
        Iterator& operator++() {
            current_ = steps_->Next();
            return *this;
        }
        bool operator==(End) const { return !current_; }

    private:
        WalkSteps* steps_;
        Model* current_;
    };
    Iterator begin() { return Iterator(steps_); }
    End end() const { return {}; }

private:
    WalkSteps steps_;
};

// Base of every definition: plain data that says what a tower, a shot or a round is. Definitions form a graph; one may
// hang under several parents.
class Model : public Object {
public:
    DEFINITION(Model, Object)
    ~Model() override;

    List<Model> childDependants_;  // what walks see, in the order of registration; absent until the first one
    Text name;                     // begins with the class's name and "_", except in classes that keep it as given

    void AddChildDependant(Model* child);
    void RemoveChildDependant(const Model* child);
    template <class T>
    void AddChild(const Array<T>& children) {
        for (T* child : children) AddChildDependant(child);
    }
    template <class T>
    void RemoveChild(const Array<T>& children) {
        for (T* child : children) RemoveChildDependant(child);
    }
    // Adds to an array of this definition and registers what is added. Whoever shares the old array keeps it as it was.
    template <class T, class Added>
    void Append(Array<T>& own, const Array<Added>& added) {
        if (added.Length() > 0) own = CombineArrays(own, added);
        AddChild(added);
    }
    template <class T>
    void Append(Array<T>& own, typename Array<T>::Element added) {
        own = AddElementToArray(own, added);
        AddChildDependant(added);
    }
    template <class T, class Added>
    void Append(Array<T>& own, const Ref<Added>& added) {
        Append(own, added.Get());
    }
    void StripChildDependants() { childDependants_ = nullptr; }

    template <class T>
    Walk<T> GetChildren() const {
        return Walk<T>(*this, false);
    }
    template <class T>
    Walk<T> GetDescendants() const {
        return Walk<T>(*this, true);
    }
    template <class T>
    T* GetChild() const {
        return static_cast<T*>(FirstChild(T::info));
    }
    template <class T>
    T* GetDescendant() const {
        return static_cast<T*>(FirstDescendant(T::info));
    }
    template <class T, class Callback>
    void ForEachInChildren(Callback&& callback) const {
        for (T& child : GetChildren<T>()) callback(child);
    }
    template <class T, class Callback>
    void ForEachInDescendants(Callback&& callback) const {
        for (T& found : GetDescendants<T>()) callback(found);
    }
    // Every T that has a Child below it, with the walk over those.
    template <class T, class Child, class Callback>
    void ForEachInDescendantsWith(Callback&& callback) const {
        for (T& found : GetDescendants<T>()) {
            if (found.template GetDescendant<Child>()) callback(found, found.template GetDescendants<Child>());
        }
    }

    // The first descendant of this class and name. A hit is remembered here for good, whatever changes below.
    template <class T>
    T* Find(Text search) const {
        return static_cast<T*>(Find(T::info, search));
    }

    // A new definition with the same content, built as if made anew: registry, caches and computed fields are its own.
    virtual Ref<Model> Clone(CopyFor copyFor = CopyFor::SameMatch) const;

    // Equal by the rules of the class, which leave out the name and more. A running behaviour takes a new definition
    // only when it is not equal to the one it has, so these rules are part of the game.
    bool IsEqual(const Model* to) const { return this == to || (to && IsEqualAfterReferenceCheck(*to)); }
    virtual bool IsEqualAfterReferenceCheck(const Model& to) const;

    // Walks report a tower made by another tower, but don't look into it.
    virtual bool HidesDescendants() const { return false; }

private:
    friend class Kernel;
    Model* FirstChild(const ClassInfo& wanted) const;
    Model* FirstDescendant(const ClassInfo& wanted) const;
    Model* Find(const ClassInfo& wanted, Text search) const;

    struct Hit {
        const ClassInfo* wanted;
        Text name;
        Ref<Model> found;
    };
    mutable std::vector<Hit>* searchCache_;
};

// Lives while the data of a match is put together. If several definitions share one object, their copies share one copy
// of it. Unlike other copies, that one forgets nothing.
class MatchCopies {
public:
    MatchCopies();
    ~MatchCopies();
    MatchCopies(const MatchCopies&) = delete;
    MatchCopies& operator=(const MatchCopies&) = delete;

    template <class T>
    Ref<T> Of(const T& shared) {
        return Ref<T>(OwnOf(Ref<Object>(const_cast<T*>(&shared))));
    }

private:
    friend class Kernel;
    Ref<Object> OwnOf(const Ref<Object>& shared);
    struct Known;
    Known* known_;
    int depth_ = 0;  // above 0 inside of a shared definition
    MatchCopies* outer_;
    static thread_local MatchCopies* current_;
};

// The steps that creating, loading and copying have in common.
class Kernel {
public:
    static Ref<Object> Begin(const ClassInfo& info);  // zeroed, then the start values of the class
    static void Finish(Object& object);  // fixed values, the name, then level by level children and computed fields
    static Ref<Object> Copy(const Object& source, CopyFor copyFor);
    static bool SameContent(const Object& a, const Object& b);
};

// Makes a definition or record: start values, then the caller's lines, then what the class fixes and works out.
template <class T, class Init>
Ref<T> Make(Text name, Init&& init) {
    Ref<T> made(Kernel::Begin(T::info));
    made->name = name;
    init(*made);
    Kernel::Finish(*made);
    return made;
}
template <class T>
Ref<T> Make(Text name) {
    return Make<T>(name, [](T&) {});
}
template <class T, class Init>
Ref<T> MakeRecord(Init&& init) {
    Ref<T> made(Kernel::Begin(T::info));
    init(*made);
    Kernel::Finish(*made);
    return made;
}

template <class T>
Ref<T> Clone(const T& model, CopyFor copyFor = CopyFor::SameMatch) {
    return Ref<T>(static_cast<T*>(model.Clone(copyFor).Get()));
}
// A new array of copies; absent stays absent.
template <class T>
Array<T> CloneModels(const Array<T>& models, CopyFor copyFor = CopyFor::SameMatch) {
    if (!models) return nullptr;
    Array<T> copies(models.Length());
    for (int i = 0; i < models.Length(); ++i) copies.Set(i, Clone(*models[i], copyFor).Get());
    return copies;
}

// Whether two definitions hold the same values all the way down, whatever the rules of their classes say about
// equality.
bool HaveSameValues(const Object* a, const Object* b);

// Both absent, or of one length with elements of one class that are equal, in order.
bool AreArraysEqual(const ObjectArray* a, const ObjectArray* b);
template <class T>
bool AreArraysEqual(const Array<T>& a, const Array<T>& b) {
    return AreArraysEqual(a.Get(), b.Get());
}

}  // namespace models
