/*
 * Keeps the register of component classes and leads each component through its life. SetEnabled
 * and TakeLeave change a flag and then call Refresh, which compares the flags with the state of
 * the object and makes the callbacks that are due. Callbacks run through Call, which reports what
 * they throw, so that one failure does not stop the caller. A destroyed component first takes its
 * leave, then dies, and is handed to the stage to be freed later.
 */
#include "engine/objects/Component.h"

#include <cstdlib>
#include <map>

#include <fmt/format.h>

#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Making.h"
#include "engine/objects/Running.h"
#include "engine/objects/Stage.h"
#include "util/Log.h"

namespace engine {
namespace {

// A static within a function, because classes register from constructors of static objects in many
// .cpp files, whose order is not fixed. The first to register creates the map.
std::map<std::string_view, const ComponentClass*>& Classes() {
    static std::map<std::string_view, const ComponentClass*> classes;
    return classes;
}

std::map<std::string_view, std::string_view>& SourceFiles() {
    static std::map<std::string_view, std::string_view> files;
    return files;
}

}  // namespace

ComponentClass::ComponentClass(util::Text name, const ComponentClass* base, Factory make, std::string_view sourceFile)
    : name(name), base(base), make(std::move(make)), isOfEngine(sourceFile.find("src/engine/") != sourceFile.npos) {
    // The file that had the name first: this one, or the earlier one that the message below has to
    // name.
    const std::string_view first = SourceFiles().try_emplace(name, sourceFile).first->second;
    if (Classes().try_emplace(name, this).second) return;
    util::LogError(fmt::format("{} and {} both have a class {}: rename the newer one, or see DEFINE_COMPONENT_AS",
                               first, sourceFile, name.View()));
    std::_Exit(1);
}

ComponentClass::~ComponentClass() {
    Classes().erase(name);
    SourceFiles().erase(name);
}

const ComponentClass* ComponentClass::Find(std::string_view name) {
    const auto found = Classes().find(name);
    return found == Classes().end() ? nullptr : found->second;
}

// The map is sorted by name, so an abstract class with the concrete subclasses Zoom and Fade gives
// Fade. Null if no subclass can be made.
const ComponentClass* ComponentClass::ConcreteKind() const {
    if (make) return this;
    for (const auto& [name, candidate] : Classes()) {
        if (candidate->make && candidate->IsA(*this)) return candidate;
    }
    return nullptr;
}

std::vector<std::string_view> ComponentNames() {
    std::vector<std::string_view> names;
    for (const auto& [name, type] : Classes()) names.push_back(name);
    return names;
}

// The class must have a factory; for one that may be abstract, ask ConcreteKind first. In a
// constructor object_ is still null, which is why the error points to OnWake.
std::unique_ptr<Component> MakeComponent(const ComponentClass& type) {
    try {
        return type.make();
    } catch (const std::exception& error) {
        throw std::runtime_error(
            fmt::format("the constructor of {} uses the game or its own fields, which are not there "
                        "yet: do that in OnWake ({})",
                        type.name.View(), error.what()));
    }
}

const ComponentClass Component::componentClass("Component", nullptr, nullptr);

void Component::Describe(Fields& f) { FIELDS(enabled_); }

void Component::Call(void (Component::*callback)()) {
    // Declared outside the try, so that it still exists when the catch asks Running for the name.
    const Running running(*this);
    try {
        (this->*callback)();
    } catch (...) { async::ReportException(std::current_exception(), Running::Name()); }
}

void Component::SetEnabled(bool enabled) {
    // Without an object only the flag is kept; a later Refresh takes it into account.
    if (std::exchange(enabled_, enabled) == enabled || !object_) return;
    Refresh();
    if (hearsOfLayout_) object_->RequestLayout();
}

// Brings it in line with its object. Any callback may change that again, and then comes back here first.
void Component::Refresh() {
    if (!isAwake_) {
        Stage& stage = Stage::Current();
        if (!object_->IsActive() || isLeaving_ || !stage.MayWake(*this)) return;
        // Set before OnWake, so that a Refresh from within it does not wake the component twice.
        isAwake_ = true;
        stage.Join(*this);
        Call(&Component::OnWake);
    }
    // Routines end with the activity of the object; a component that is merely disabled keeps its
    // own.
    if (!object_->IsActive()) StopAllRoutines();
    // Worked out after OnWake, which may have changed it. If OnWake calls SetEnabled(false), the
    // inner Refresh finds nothing to do, and here shouldRun is false, so OnEnable is not called.
    const bool shouldRun = enabled_ && object_->IsActive() && !isLeaving_;
    // The new state is stored before the callback, so a nested Refresh compares with it and no
    // callback comes twice for one change.
    if (std::exchange(isRunning_, shouldRun) == shouldRun) return;
    if (shouldRun && !hasStarted_) Stage::Current().StartSoon(*this);
    Call(shouldRun ? &Component::OnEnable : &Component::OnDisable);
}

// Also while its object is inactive: code may measure what it has not shown yet.
void Component::LayOut() {
    if (hearsOfLayout_ && enabled_ && Stage::Current().MayWake(*this)) Call(&Component::OnLayout);
}

void Component::Destroy() { Stage::Current().DestroyLater(this); }

void Component::DestroyNow() {
    if (isLeaving_) return;
    TakeLeave();
    if (!IsAlive()) return;  // its object was destroyed on the way
    std::erase(object_->components_, this);
    Bury();
}

// With isLeaving_ set, Refresh finds that it should not run, so OnDisable comes before OnDestroy
// if it was running. One that never woke gets neither.
void Component::TakeLeave() {
    if (std::exchange(isLeaving_, true) || !isAwake_) return;
    Refresh();
    Call(&Component::OnDestroy);
}

// After DestroyNow the leave is already taken and the first call does nothing. The memory is not
// freed here, because a callback of this very component may still be on the stack.
void Component::Bury() {
    TakeLeave();
    Die();
    Stage::Current().FreeLater(this);
}

}  // namespace engine
