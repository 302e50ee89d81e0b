/*
 * Keeps the scenes and carries each frame from input through the components' steps to destruction
 * and layout. Components, painters and doomed things are listed by weak handles, so an entry whose
 * target has died is skipped or dropped. These lists may grow while they are walked, which is why
 * the loops go by index. Dead things keep their memory until FreeDead(). There is one stage at a
 * time, reached through Current().
 */
#include "engine/objects/Stage.h"

#include <algorithm>

#include "async/Loop.h"
#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/documents/Documents.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/GatheredAtlas.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Pointer.h"
#include "util/Prefetch.h"

namespace engine {
namespace {

Stage* current = nullptr;

}  // namespace

Scene::~Scene() = default;

Object* Scene::FindObject(std::string_view path) const {
    const std::size_t slash = path.find('/');
    for (Object* root : roots_) {
        if (root->name == path.substr(0, slash))
            return slash == path.npos ? root : root->FindChild(path.substr(slash + 1));
    }
    return nullptr;
}

Object* Scene::Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const {
    for (const Object* root : roots_) {
        // Object::Search() does not test the object where it begins, so inactive roots are left
        // out here.
        if (reach == Reach::active && !root->IsActiveSelf()) continue;
        if (Object* found = root->Search(reach, isIt)) return found;
    }
    return nullptr;
}

void Scene::Activate() {
    // Set before RefreshAll(), which asks the scene whether it is active. A second call does
    // nothing.
    if (std::exchange(isActive_, true)) return;
    Object::RefreshAll(roots_);
}

// Leaves out the roots that are being destroyed already, further up in the call stack.
void Scene::DestroyObjects() {
    const auto isLeft = [](const Object* root) { return !root->isDying_; };
    // Looks from the start each time, because DestroyNow() removes the root, and its components
    // may add or destroy others.
    for (auto root = std::ranges::find_if(roots_, isLeft); root != roots_.end();
         root = std::ranges::find_if(roots_, isLeft)) {
        (*root)->DestroyNow();
    }
}

void Scene::Unload() {
    DestroyObjects();
    // A component that took its leave may have unloaded this same scene already.
    if (!IsAlive()) return;
    Die();
    Stage::Current().Forget(*this);
}

DEFINE_COMPONENT(Painter) {}

// Nothing takes a painter out when it is disabled: Draw() passes over it, and SortPainters() drops
// it once it is dead.
void Painter::OnWake() { Stage::Current().painters_.push_back(this); }

Stage::Stage(Setup setup) : setup_(std::move(setup)) {
    assert(!current);
    current = this;
    if (!setup_.device) setup_.device = (nullDevice_ = std::make_unique<NullDevice>()).get();
    // This must stay the first scene, as DestroyEverything() skips the first when it unloads the
    // others.
    CreateScene("Loose").Activate();
    gathered_ = std::make_unique<GatheredAtlas>();
    documents_ = std::make_unique<Documents>(setup_.documents, setup_.assets, setup_.skipsUnknownClasses);
    input_ = std::make_unique<Input>(*setup_.device);
    pointer_ = std::make_unique<Pointer>(*input_);
}

Stage::~Stage() {
    Die();
    while (!scenes_.empty()) scenes_.back()->Unload();
    // Comes before `current` is cleared, so that destructors can still reach the stage.
    FreeDead();
    current = nullptr;
}

Stage& Stage::Current() {
    assert(current);
    return *current;
}

void Stage::RunFrame() {
    async::Loop& loop = async::Loop::Current();
    loop.BeginFrame();
    input_->Read();
    loop.Poll();
    StartComponents();
    RunStep(Component::kUpdate, &Component::Update);
    loop.ResumeWaiting();
    // Updates and resumed coroutines may have enabled more components; these start now, in time
    // for the late update of this frame.
    StartComponents();
    RunStep(Component::kAnimate, &Component::Animate);
    RunStep(Component::kLateUpdate, &Component::LateUpdate);
    DestroyDoomed();
    // What a listener destroys at once is still freed in this frame, but what it dooms waits for
    // the next DestroyDoomed().
    async::Guarded("the end of the frame", [this] { onFrameEnd.Raise(); });
    FreeDead();
    Transform::UpdateLayout();
    SortPainters();
}

void Stage::Join(Component& component) {
    // Each component enters every step; RunStep() later drops it from those that it has left.
    for (std::vector<Weak<Component>>& step : steps_) step.push_back(component);
}

void Stage::StartComponents() {
    for (std::size_t i = 0; i < starting_.size(); ++i) {
        Component* component = starting_[i].Get();
        // Marked as started before the call, so a component listed twice starts once. One that is
        // not running leaves the list without starting.
        if (component && component->isRunning_ && !std::exchange(component->hasStarted_, true)) {
            component->Call(&Component::OnStart);
        }
    }
    starting_.clear();
}

// Animators run in the frame in which they are enabled, or it would show their objects without a pose.
void Stage::RunStep(Component::Step step, void (Component::*callback)()) {
    std::vector<Weak<Component>>& list = steps_[step];
    std::size_t kept = 0;
    for (std::size_t i = 0; i < list.size(); ++i) {
        constexpr std::size_t kAhead = 12;
        if (i + kAhead < list.size()) util::Prefetch(list[i + kAhead].Get());
        Component* component = list[i].Get();
        if (!component) continue;
        // One that is disabled or has yet to start is passed over but keeps its place.
        if (component->isRunning_ && (component->hasStarted_ || step == Component::kAnimate)) component->Call(callback);
        // Each step has a bit in stepsLeft_, and a set bit drops the component from this list. The
        // rest move up into the gaps, in order. Reading the component is valid even if its
        // callback destroyed it, as its memory lasts until FreeDead().
        if (!(component->stepsLeft_ & (1 << step))) list[kept++] = list[i];
    }
    list.resize(kept);
}

void Stage::DestroyDoomed() {
    const auto destroyAll = [](auto& doomed) {
        for (std::size_t i = 0; i < doomed.size(); ++i) {
            if (auto* part = doomed[i].Get()) part->DestroyNow();
        }
        doomed.clear();
    };
    // Destroying objects can doom components and the other way round, so both lists are gone
    // through until neither has anything left.
    while (!doomedObjects_.empty() || !doomedComponents_.empty()) {
        destroyAll(doomedObjects_);
        destroyAll(doomedComponents_);
    }
}

// In the order of their deaths, so components before their object. A destructor may add to them.
void Stage::FreeDead() {
    // Released before the delete, so the entry is already empty if the destructor adds to the list
    // and moves it.
    for (std::size_t i = 0; i < dead_.size(); ++i) delete dead_[i].release();
    dead_.clear();
}

void Stage::Draw(DrawList& list) {
    SortPainters();
    list.Begin(GetDevice().ScreenSize(), Color::black, gathered_.get());
    for (std::size_t i = 0; i < painters_.size(); ++i) {
        Painter* painter = painters_[i].Get();
        if (painter && painter->IsRunning()) async::Guarded("drawing", [&] { painter->Paint(list); });
    }
}

void Stage::Present() {
    if (!GetDevice().IsVisible()) return;
    if (!drawList_) drawList_ = std::make_unique<DrawList>();
    Draw(*drawList_);
    GetDevice().Present(*drawList_);
}

// Stable, and without the buffer of std::stable_sort: they are few, and nearly always in order.
void Stage::SortPainters() {
    // The dead must go first, because `order` calls the painter through its handle.
    std::erase(painters_, nullptr);
    const auto order = [](const Weak<Painter>& painter) { return painter->PaintOrder(); };
    for (auto next = painters_.begin(); next != painters_.end(); ++next) {
        // All before `next` is sorted. With the orders 1, 3, 3, 2 the last goes to index 1, giving
        // 1, 2, 3, 3. One already in place comes after its equals, and the rotation moves nothing.
        std::rotate(std::ranges::upper_bound(painters_.begin(), next, order(*next), {}, order), next, next + 1);
    }
}

Scene& Stage::CreateScene(util::Text name) { return *scenes_.emplace_back(new Scene(name)); }

void Stage::Forget(Scene& scene) {
    // Only the pointer goes here; the scene itself is freed with the dead, after its objects.
    std::erase(scenes_, &scene);
    FreeLater(&scene);
}

Scene& Stage::PrepareScene(util::Text name) { return documents_->BuildScene(name); }

Task<Weak<Scene>> Stage::LoadScene(util::Text name) {
    const Weak<Scene> scene = PrepareScene(name);
    co_await async::NextFrame();
    // The scene may have been unloaded during the wait.
    if (!scene) throw async::Cancelled();
    scene->Activate();
    co_return scene;
}

Task<> Stage::UnloadScene(util::Text name) {
    // Chosen before the wait, so a scene of the same name created meanwhile is left alone. An
    // unknown name does nothing.
    const Weak<Scene> scene = FindScene(name);
    co_await async::NextFrame();
    if (scene) scene->Unload();
}

void Stage::DestroyEverything() {
    // Weak copies, because Unload() erases from scenes_, and one scene's components may unload
    // another.
    const std::vector<Weak<Scene>> scenes(scenes_.begin() + 1, scenes_.end());
    for (const Weak<Scene>& scene : scenes) {
        if (scene) scene->Unload();
    }
    LooseObjects().DestroyObjects();
    async::Loop::SweepCoroutines();
}

Scene* Stage::FindScene(std::string_view name) const {
    const auto found =
        std::find_if(scenes_.rbegin(), scenes_.rend(), [&](Scene* scene) { return scene->Name() == name; });
    return found == scenes_.rend() ? nullptr : *found;
}

std::vector<Scene*> Stage::Scenes() const {
    std::vector<Scene*> active = scenes_;
    std::erase_if(active, [](const Scene* scene) { return !scene->IsActive(); });
    return active;
}

Object* Stage::Search(Reach reach, util::FunctionRef<bool(Object&)> isIt) const {
    for (const Scene* scene : scenes_) {
        // Scenes that are not active are skipped even with Reach::all, which concerns objects
        // only.
        if (Object* found = scene->IsActive() ? scene->Search(reach, isIt) : nullptr) return found;
    }
    return nullptr;
}

void Stage::NoteDefect(std::string_view what) {
    constexpr std::size_t kMost = 100;  // without a script nobody takes them
    // Each text is kept once, and those beyond the limit are dropped.
    if (defects_.size() < kMost && !std::ranges::count(defects_, what)) defects_.emplace_back(what);
}

void Stage::Quit(int exitStatus) {
    // The first call decides: Quit(1) followed by Quit(0) leaves 1.
    if (!std::exchange(isQuitting_, true)) exitStatus_ = exitStatus;
}

}  // namespace engine
