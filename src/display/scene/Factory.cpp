/*
 * Keeps one Kind per display id, with a prototype to clone and a pool of spare nodes. Create takes
 * a spare or clones the prototype, which it first makes from a registered object, a resource or a
 * placeholder. The node stays in active_ until its user destroys it; the next Update parks it in
 * the pool and lowers the count of its limit. So a released node counts against the limit until
 * Update runs.
 */
#include "display/scene/Factory.h"

#include <algorithm>
#include <limits>

#include "display/scene/VistaDisplayNode.h"
#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/draw/GatheredAtlas.h"
#include "engine/objects/Stage.h"
#include "engine/world/AudioSource.h"
#include "engine/world/SpriteRenderer.h"
#include "engine/world/WorldText.h"
#include "util/Log.h"
#include "widgets/Context.h"

namespace display {
namespace {

constexpr Vector3 kParked{-3000, 0, 0};
constexpr int kMostPops = 50;
constexpr float kPlaceholderSize = 8;

// A resource that is missing or faulty is looked for only once, so this is said once.
const Object* FindResource(Text id) {
    engine::Stage& stage = engine::Stage::Current();
    try {
        if (const Object* found = stage.GetDocuments().FindResource(widgets::ResourcePathOf(id))) return found;
    } catch (const engine::xml::DocumentError& error) { util::LogError(error.what()); }
    stage.NoteDefect("there is no display asset '" + std::string(id.View()) + "'");
    return nullptr;
}

template <class T>
void DestroyObjectOf(const Weak<T>& component) {
    if (component) component->GetObject().DestroyNow();
}

}  // namespace

// Shared by every kind whose id LimitedAs maps to the same one, so the count is that of all of
// them together.
struct Factory::Limit {
    int most = std::numeric_limits<int>::max();
    int count = 0;  // in use
};

// The map holds kinds by pointer, since active_ keeps their addresses while the map may grow.
struct Factory::Kind {
    Text id;
    Limit& limit;
    Weak<Object> registered;
    Weak<VistaDisplayNode> prototype;
    std::vector<Weak<VistaDisplayNode>> pool;
    // Set by a failed resource search and cleared only by a flush, so each Create in between fails
    // without searching.
    bool isMissing = false;
};

Factory::Factory(Object& displayObjects, Object& prototypeObjects)
    : displayObjects_(displayObjects), prototypeObjects_(prototypeObjects) {
    prototypeObjects.SetActive(false);  // so no prototype ever wakes
    RegisterLimit(PopId(), kMostPops);
}

Factory::~Factory() { Die(); }

Text Factory::PopId() {
    static const Text id = "Prefab:Assets/Quorbs/Graphics/Effects/Pop.prefab";
    return id;
}

Text Factory::SparkHitId() {
    static const Text id = "Prefab:Assets/Quorbs/Graphics/Effects/SparkHit.prefab";
    return id;
}

Text Factory::LimitedAs(Text id) {
    static const Text clank = "Prefab:Assets/Effects/Clank.prefab";
    if (id == clank) return SparkHitId();
    return id.StartsWith("Prefab:Assets/Effects/Burst/") ? PopId() : id;
}

Factory::Limit& Factory::LimitOf(Text id) {
    std::unique_ptr<Limit>& limit = limits_[LimitedAs(id)];
    if (!limit) limit = std::make_unique<Limit>();
    return *limit;
}

Factory::Kind& Factory::KindOf(Text id) {
    std::unique_ptr<Kind>& kind = kinds_[id];
    if (!kind) kind.reset(new Kind{id, LimitOf(id)});
    return *kind;
}

void Factory::RegisterLimit(Text id, int limit) {
    Limit& known = LimitOf(id);
    known.most = std::min(known.most, limit);
}

VistaDisplayNode* Factory::Create(Text id, bool cache) {
    Kind& kind = KindOf(id);
    if (kind.limit.count >= kind.limit.most) return nullptr;

    VistaDisplayNode* node = nullptr;
    // The step pops the entry just read, both the one that is taken and those whose object is
    // gone.
    for (; !node && !kind.pool.empty(); kind.pool.pop_back()) node = kind.pool.back().Get();
    if (!node) node = MakeNode(kind, cache);
    if (!node) return nullptr;

    // Counted only once there is a node, so a failed Create uses up nothing of the limit.
    ++kind.limit.count;
    active_.push_back({node, &kind});
    node->SetActive(true);
    node->Create();
    return node;
}

VistaDisplayNode* Factory::MakeNode(Kind& kind, bool cache) {
    const bool isNew = !kind.prototype;
    if (isNew) {
        const Object* asset = FindAsset(kind);
        if (!asset) return nullptr;
        kind.prototype = MakePrototype(*asset).Get<VistaDisplayNode>();
    }
    auto& node = kind.prototype->GetObject().Clone(&*displayObjects_).Require<VistaDisplayNode>();
    node.cloneOf = kind.id;
    // Only a prototype made in this very call goes; one that was kept earlier stays, whatever
    // cache says.
    if (isNew && !cache) DestroyObjectOf(kind.prototype);
    return &node;
}

// Tried in order: the registered object while it lives, a placeholder for a prefix other than
// Prefab, then the resource. An id without a colon has only the first. "Menu:TowerIcon" gets the
// square, "Menu:Tower" the cube.
const Object* Factory::FindAsset(Kind& kind) {
    if (kind.registered) return kind.registered.Get();
    const std::string_view id = kind.id;
    const std::size_t colon = id.find(':');
    if (kind.isMissing || colon == id.npos) return nullptr;
    if (id.substr(0, colon) != "Prefab") {
        return &Placeholder(id.find("Icon", colon) != id.npos ? "Pink-Square" : "Pink-Cube");
    }
    const Object* resource = FindResource(kind.id);
    kind.isMissing = !resource;
    return resource;
}

Object& Factory::Placeholder(Text name) {
    const Text holderName = "Placeholders";
    Object* holder = prototypeObjects_->FindChild(holderName);
    if (!holder) holder = &Object::Create(holderName, &*prototypeObjects_);
    if (Object* known = holder->FindChild(name)) return *known;

    Object& made = Object::Create(name, holder);
    auto& picture = made.Add<engine::SpriteRenderer>();
    if (const engine::Assets* assets = engine::Stage::Current().GetAssets()) picture.sprite = &assets->Placeholder();
    picture.size = Vector2{kPlaceholderSize, kPlaceholderSize};
    return made;
}

Object& Factory::MakePrototype(const Object& asset) {
    Object& prototype = asset.Clone(&*prototypeObjects_);
    prototype.SetLocalPosition(kParked);
    prototype.SetLocalRotation({});
    // One made after SetPrototypesInactive is switched off like those before it. Create itself
    // activates the nodes it hands out.
    if (alreadySetInactive_) prototype.SetActive(false);
    if (auto* group = prototype.Get<LodGroup>()) group->Setup();
    // MakeNode requires this component on the clone, and an asset need not bring it.
    if (!prototype.Get<VistaDisplayNode>()) prototype.Add<VistaDisplayNode>();
    return prototype;
}

void Factory::Update() {
    for (std::size_t i = 0; i < active_.size();) {
        VistaDisplayNode* node = active_[i].node.Get();
        if (node && !node->IsDestroyed()) {
            ++i;
            continue;
        }
        // Read first, as the last entry now overwrites this slot. The index stays, so that the
        // moved entry is looked at too.
        Kind& kind = *active_[i].kind;
        active_[i] = active_.back();
        active_.pop_back();
        --kind.limit.count;
        // Its object was destroyed from elsewhere: the limit gets its place back, but nothing goes
        // to the pool.
        if (!node) continue;
        node->SetActive(false);
        node->SetPosition(kParked);
        kind.pool.push_back(node);
    }
}

// A map registers its objects once, and a restart flushes the factory: so the object itself is remembered too.
void Factory::RegisterPrototype(Text id, Object& object) {
    Kind& kind = KindOf(id);
    if (kind.prototype || kind.registered) return;
    kind.registered = object;
    // A clone, so it outlives the object it was registered from, for instance when LoadAndSet
    // unloads the scene.
    kind.prototype = MakePrototype(object).Get<VistaDisplayNode>();
}

Routine Factory::LoadAndSet(Text id) {
    const Text name = id.View().substr(0, id.View().find(':'));
    // The name is noted before the wait, so a second call for the same scene ends at once, even
    // while the first still loads.
    if (std::ranges::count(loadingScenes_, name)) co_return;
    loadingScenes_.push_back(name);

    engine::Stage& stage = engine::Stage::Current();
    const Weak<engine::Scene> scene = co_await stage.LoadScene(name);
    scene->Search(Reach::active, [this](Object& object) {
        if (object.Get<engine::SpriteRenderer>() || object.Get<engine::WorldText>() ||
            object.Get<engine::AudioSource>()) {
            RegisterPrototype(object.Path(), object);
        }
        return false;
    });
    co_await stage.UnloadScene(name);
    onSceneLoaded.Raise();
}

const engine::Sprite* Factory::GetSprite(Text id) {
    Kind& kind = KindOf(id);
    // A prototype is used if there is one, but none is made for this, and no limit is touched.
    const Object* asset = kind.prototype ? &kind.prototype->GetObject() : FindAsset(kind);
    const auto* renderer = asset ? asset->Get<engine::SpriteRenderer>() : nullptr;
    return renderer ? renderer->sprite : nullptr;
}

const engine::AudioClip* Factory::GetAudioClip(Text id) {
    Kind& kind = KindOf(id);
    const Object* asset = kind.prototype ? &kind.prototype->GetObject() : FindAsset(kind);
    const auto* source = asset ? asset->Get<engine::AudioSource>() : nullptr;
    return source ? source->clip : nullptr;
}

void Factory::SetPrototypesInactive() {
    alreadySetInactive_ = true;
    for (auto& [id, kind] : kinds_) {
        if (kind->prototype) kind->prototype->SetActive(false);
    }
}

// Nodes in use stay, and go to the emptied pool on their release. The next Create makes a new
// prototype, and a missing resource is searched for again.
void Factory::PartialFlush() {
    for (auto& [id, kind] : kinds_) {
        for (const Weak<VistaDisplayNode>& spare : std::exchange(kind->pool, {})) DestroyObjectOf(spare);
        DestroyObjectOf(kind->prototype);
        kind->isMissing = false;
    }
}

void Factory::Flush() {
    // The list is emptied and each count goes down here, because Update will no longer see these
    // nodes.
    for (const InUse& inUse : std::exchange(active_, {})) {
        --inUse.kind->limit.count;
        DestroyObjectOf(inUse.node);
    }
    PartialFlush();

    // The next match has other towers, and needs other pictures and documents.
    engine::Stage& stage = engine::Stage::Current();
    stage.GetGatheredAtlas().Clear();
    stage.GetDocuments().DropCaches();
}

}  // namespace display
