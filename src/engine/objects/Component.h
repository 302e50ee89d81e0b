#pragma once

#include <memory>

#include "async/Task.h"
#include "engine/objects/Object.h"

namespace engine {

using async::Routine;
using async::RoutineHandle;
using async::Task;

class Fields;
class Reading;
namespace xml {
struct Node;
}

// What documents know of a class of components. It registers itself under its name, which no other class may have.
class ComponentClass {
public:
    using Factory = util::Delegate<std::unique_ptr<Component>()>;

    // An abstract class has no factory.
    ComponentClass(util::Text name, const ComponentClass* base, Factory make, std::string_view sourceFile = {});
    ~ComponentClass();
    static const ComponentClass* Find(std::string_view name);

    bool IsA(const ComponentClass& other) const { return this == &other || (base && base->IsA(other)); }
    const ComponentClass* ConcreteKind() const;  // itself, or a subclass if it is abstract

    const util::Text name;
    const ComponentClass* const base;
    const Factory make;
    const bool isOfEngine;
};

// Stands first in every class of components, among its public members, with the class and its base. DEFINE_COMPONENT
// (Describe.h) lists the fields.
#define COMPONENT(SelfClass, BaseClass)                                            \
    using Self = SelfClass;                                                        \
    using Base = BaseClass;                                                        \
    static const ::engine::ComponentClass componentClass;                          \
    const ::engine::ComponentClass& Class() const override {                       \
        static_assert(std::is_same_v<decltype(this), const Self*>,                 \
                      #SelfClass " is another class: write the name of this one"); \
        return componentClass;                                                     \
    }                                                                              \
    void Describe(::engine::Fields& f) override {                                  \
        Base::Describe(f);                                                         \
        DescribeOwn(f);                                                            \
    }                                                                              \
    void DescribeOwn(::engine::Fields& f);

// What an object does. A constructor may only set start values, because the fields are filled in after it.
class Component : public Part {
public:
    class Self;  // every class of components begins with COMPONENT(ITS_NAME, ITS_BASE), and so has one of its own
    static const ComponentClass componentClass;
    virtual const ComponentClass& Class() const { return componentClass; }
    virtual void Describe(Fields& f);
    // Reads an element in lower case below its own, such as an animator's <state>. False if it does not know the name.
    virtual bool ReadElement(const xml::Node&, Reading&) { return false; }
    // Called when the whole document is read. Throw a std::runtime_error here that says what does not fit together.
    // A reference that had a fault is empty by now, and was already reported.
    virtual void CheckDocument() const {}

    Object& GetObject() const { return *object_; }
    template <class T>
    T* Get() const {
        return object_->Get<T>();
    }
    void SetActive(bool active) { object_->SetActive(active); }  // the whole object, not just the component

    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsRunning() const { return isRunning_; }  // enabled on an active object: between OnEnable and OnDisable

    // The component, not its object.
    void Destroy();
    void DestroyNow();

protected:
    // Call it in the constructor of a class that has an OnLayout.
    void HearOfLayout() { hearsOfLayout_ = true; }

    virtual void OnWake() {}  // when its object is first active, enabled or not; all references are bound
    virtual void OnEnable() {}
    virtual void OnStart() {}  // before its first Update
    virtual void OnDisable() {}
    virtual void OnDestroy() {}  // not called if it never woke
    // Its object has another size, or its children have changed: their number, sizes, order, or which are active.
    virtual void OnLayout() {}

    bool CanHostRoutines() const override { return object_ && object_->IsActive(); }

private:
    friend class Object;
    friend class Stage;

    enum Step : std::uint8_t { kUpdate, kAnimate, kLateUpdate, kSteps };

    // Override these, but do not call them: the base versions take the component off the list for each frame.
    virtual void Update() { Leave(kUpdate); }
    virtual void Animate() { Leave(kAnimate); }  // after the coroutines
    virtual void LateUpdate() { Leave(kLateUpdate); }
    void Leave(Step step) { stepsLeft_ |= 1 << step; }

    void Call(void (Component::*callback)());
    void Refresh();
    void LayOut();
    void TakeLeave();
    void Bury();

    Object* object_ = nullptr;
    bool enabled_ = true;
    bool isAwake_ = false, isRunning_ = false, hasStarted_ = false, isLeaving_ = false, hearsOfLayout_ = false;
    std::uint8_t stepsLeft_ = 0;
};

}  // namespace engine
