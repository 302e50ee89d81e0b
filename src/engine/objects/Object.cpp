/*
 * Builds, moves, wakes and destroys the tree of objects. A change first sets links and flags, then
 * Refresh() spreads activity down the tree and tells the components, which wait on the shared
 * stack `unaware`. Destruction runs in a fixed order: mark as dying, refresh, let the components
 * take their leave, detach, bury. The memory stays until the stage frees it, so a pointer to a
 * buried object can still be read in the same frame.
 */
#include "engine/objects/Object.h"

#include <cxxabi.h>

#include <algorithm>

#include <fmt/format.h>

#include "engine/objects/Component.h"
#include "engine/objects/Stage.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/objects/Whereabouts.h"

namespace engine {
namespace {

// The components that have yet to hear that their object became active or inactive. A stack: hearing of it, they
// activate others.
std::vector<Weak<Component>> unaware;

}  // namespace

Object::~Object() = default;

util::Text Object::DefaultLayer() {
    static const util::Text layer = "Default";
    return layer;
}

Object& Object::MakeAsleep(Object* parent, Scene& scene) {
    Object& object = *new Object;
    object.Attach(parent, scene);
    return object;
}

Object& Object::Create(util::Text name, Object* parent) {
    // The scene counts only without a parent, as Attach() stores it for roots alone.
    Object& object = MakeAsleep(parent, Stage::Current().LooseObjects());
    object.name = name;
    object.Refresh();
    return object;
}

Object& Object::Instantiate(util::Text name, Object& parent) const {
    if (!parent.IsAlive()) throw async::Gone();
    return CloneNamed(name, &parent, true);
}

Object& Object::Clone(Object* parent) const { return CloneNamed(name, parent, isActiveSelf_); }

std::string Object::Path() const {
    if (parent_) return fmt::format("{}/{}", parent_->Path(), name.View());
    return fmt::format("{}:{}", scene_ ? scene_->Name().View() : "", name.View());
}

Scene& Object::GetScene() const {
    // Only a root knows its scene, so moving a tree never has to update the objects below. Once
    // detached, an object has neither parent nor scene, and this throws.
    if (parent_) return parent_->GetScene();
    if (!scene_) throw async::Gone();
    return *scene_;
}

void Object::ThrowMissing(const char* type) const {
    // The demangled name is allocated with malloc, hence std::free; it is null if demangling
    // fails, and then the raw name serves.
    const std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(type, nullptr, nullptr, nullptr),
                                                          std::free);
    const std::string_view name = readable ? readable.get() : type;
    // "engine::Label" becomes "Label". Without a colon, rfind gives npos, and npos + 1 is 0, which
    // keeps the whole name.
    const std::string_view shortName = name.substr(name.rfind(':') + 1);
    const auto hasIt = [type](const Object& object) {
        return std::ranges::any_of(object.components_, [type](const Component* component) {
            // Compares exact classes, so a subclass or the implementer of an interface yields no
            // hint.
            return std::string_view(typeid(*component).name()) == type;
        });
    };
    const Object* above = parent_;
    while (above && !hasIt(*above)) above = above->parent_;
    const char* search = above ? "FindAbove" : Search(Reach::all, hasIt) ? "FindBelow" : nullptr;
    throw std::logic_error(fmt::format("{} has no {}{}", Whereabouts(*this), shortName,
                                       search ? fmt::format(" itself: write {}<{}>()", search, shortName) : ""));
}

// Reads parent_ and scene_, so Attach() must set them before calling this, and Detach() may clear
// them only afterwards.
Objects& Object::Siblings() const { return parent_ ? parent_->children_ : GetScene().roots_; }

void Object::Attach(Object* parent, Scene& scene) {
    if (parent && !parent->IsAlive()) throw async::Gone();
    parent_ = parent;
    scene_ = parent ? nullptr : &scene;
    Siblings().push_back(this);
    isMoved_ = false;
    Reshaped();
    if (parent_) parent_->RequestLayout();
}

void Object::Detach() {
    Objects& siblings = Siblings();
    // The object must be in the list. base() points one past the match: for B in A, B, C it points
    // at C, hence the -1.
    siblings.erase(std::find(siblings.rbegin(), siblings.rend(), this).base() - 1);
    if (parent_) parent_->RequestLayout();
    parent_ = nullptr;
    scene_ = nullptr;
}

void Object::SetParent(Object* parent, Keep keep) {
    if (parent == parent_ || isDying_) return;
    if (parent && !parent->IsAlive()) throw async::Gone();
    if (parent && parent->IsWithin(*this)) throw std::logic_error(Path() + " cannot go below itself");
    // The world values depend on the old ancestors, and GetScene() throws once the object is
    // detached, so all are read before Detach().
    const Vector3 position = WorldPosition(), scale = WorldScale();
    const Rotation rotation = WorldRotation();
    Scene& scene = GetScene();
    Detach();
    Attach(parent, scene);
    if (keep == Keep::world) {
        SetWorldPosition(position);
        SetWorldRotation(rotation);
        // With a local scale of one, WorldScale() shows what the new ancestors contribute. If the
        // object was 6 wide in the world and they give 2, its local scale becomes 3. If they are
        // flat along an axis there is nothing to divide by, and it stays at one.
        SetLocalScale(Vector3::one);
        const Vector3 above = WorldScale();
        if (above.x * above.y * above.z != 0) SetLocalScale({scale.x / above.x, scale.y / above.y, scale.z / above.z});
    }
    Refresh();
}

int Object::SiblingIndex() const { return static_cast<int>(std::ranges::find(Siblings(), this) - Siblings().begin()); }

void Object::SetSiblingIndex(int index) {
    Objects& siblings = Siblings();
    siblings.erase(siblings.begin() + SiblingIndex());
    // The clamp uses the size after the removal: moving A in A, B, C to index 5 leaves B, C,
    // clamps to 2 and puts A last.
    siblings.insert(siblings.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ssize(siblings)), this);
    if (parent_) parent_->RequestLayout();
}

bool Object::IsWithin(const Object& ancestor) const {
    return this == &ancestor || (parent_ && parent_->IsWithin(ancestor));
}

Object* Object::FindChild(std::string_view path) const {
    const std::size_t slash = path.find('/');
    for (Object* child : children_) {
        // The first child with the name decides: if the rest of the path is missing below it, a
        // later sibling of the same name is not tried.
        if (child->name == path.substr(0, slash))
            return slash == path.npos ? child : child->FindChild(path.substr(slash + 1));
    }
    return nullptr;
}

// Looks further down too: a button's template puts what it is given onto its face.
Object& Object::RequireChild(std::string_view path) const {
    if (Object* child = VistaHelpers::FindDeepChild(*this, path)) return *child;
    std::string others;
    for (const Object* child : children_) fmt::format_to(std::back_inserter(others), " '{}'", child->name.View());
    throw std::logic_error(
        fmt::format("{} has no child '{}'{}{}", Whereabouts(*this), path, others.empty() ? "" : ": there are", others));
}

Object* Object::Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const {
    if (Object& self = const_cast<Object&>(*this); isIt(self)) return &self;
    for (const Object* child : children_) {
        // Tests only the child's own flag, so a search that begins inside an inactive tree still
        // goes down.
        if (reach == Reach::active && !child->isActiveSelf_) continue;
        if (Object* found = child->Search(reach, isIt)) return found;
    }
    return nullptr;
}

Component& Object::Adopt(std::unique_ptr<Component> component) {
    if (!IsAlive()) throw async::Gone();
    component->object_ = this;
    components_.push_back(component.get());
    hearsOfLayout_ |= component->hearsOfLayout_;
    RequestLayout();
    return *component.release();
}

Component& Object::Add(std::unique_ptr<Component> component) {
    Component& added = Adopt(std::move(component));
    added.Refresh();
    return added;
}

void Object::SetActive(bool active) {
    // A dying object keeps its flag, so nothing can wake it again.
    if (isActiveSelf_ == active || isDying_) return;
    isActiveSelf_ = active;
    if (parent_) parent_->RequestLayout();
    Refresh();
}

void Object::Refresh() {
    Object* const self = this;
    RefreshAll({&self, 1});
}

// All objects know before the first component hears of it.
void Object::RefreshAll(std::span<Object* const> objects) {
    // Components may cause further calls of this while they are told. Each call uses the part of
    // the stack above its own `begin` and cuts it back at the end.
    const std::size_t begin = unaware.size();
    for (Object* object : objects) {
        object->SpreadActivity(object->parent_ ? object->parent_->isActive_ : object->scene_->IsActive());
    }
    // By index, since nested calls may reallocate the stack. Get() gives null for a component that
    // died while it waited.
    for (std::size_t i = begin, end = unaware.size(); i < end; ++i) {
        if (Component* component = unaware[i].Get()) component->Refresh();
    }
    unaware.resize(begin);
}

void Object::SpreadActivity(bool parentIsActive) {
    const bool active = parentIsActive && isActiveSelf_ && !isDying_;
    // If nothing changes here, nothing changes below, as the children derive their state from this
    // one. A child that is itself switched off therefore stops the spread.
    if (std::exchange(isActive_, active) == active) return;
    unaware.insert(unaware.end(), components_.begin(), components_.end());
    for (Object* child : children_) child->SpreadActivity(active);
}

void Object::LayOut() {
    // The size is read anew each time, so a component added meanwhile is laid out too.
    for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->LayOut();
}

void Object::Destroy() { Stage::Current().DestroyLater(this); }

void Object::DestroyChildrenNow() {
    // Works on a copy, because each DestroyNow() takes a child out of the list. A child destroyed
    // on the way is marked as dying and returns at once.
    for (Object* child : std::vector(Children())) child->DestroyNow();
}

void Object::DestroyChildren() {
    for (Object* child : children_) child->Destroy();
}

// All components are disabled, then all destroyed, and only then do the handles go: so they can still reach each other.
void Object::DestroyNow() {
    // The mark stops a second entry, and makes SpreadActivity() count the object as inactive, so
    // that the Refresh() below disables the whole tree.
    if (std::exchange(isDying_, true)) return;
    Refresh();
    DestroyComponents();
    if (!IsAlive()) return;  // an ancestor was destroyed on the way
    Detach();
    Bury();
}

void Object::DestroyComponents() {
    const std::size_t begin = unaware.size();
    // Never says yes, so the search visits the whole tree, inactive objects included.
    Search(Reach::all, [](Object& object) {
        unaware.insert(unaware.end(), object.components_.begin(), object.components_.end());
        return false;
    });
    for (std::size_t i = begin, end = unaware.size(); i < end; ++i) {
        if (Component* component = unaware[i].Get()) component->TakeLeave();
    }
    unaware.resize(begin);
}

void Object::Bury() {
    // Children come here without passing through DestroyNow(), so they get their mark now.
    isDying_ = true;
    // The lists are emptied before they are walked, so nothing called from here can change them
    // underfoot.
    for (Component* component : std::exchange(components_, {})) component->Bury();
    for (Object* child : std::exchange(children_, {})) {
        child->parent_ = nullptr;
        child->Bury();
    }
    Die();
    Stage::Current().FreeLater(this);
}

}  // namespace engine
