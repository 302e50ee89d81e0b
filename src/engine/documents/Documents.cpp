/*
 * Finds scenes and resources by name in a library of documents and builds them on the current
 * stage. Scenes and Resources each fill their part of the index at the first call, and faults met
 * there wait in the index until CheckAll hands them out. A scene is built anew for each request. A
 * resource is built once as a prototype in a scene of its own, and FindResource returns that
 * object as long as it exists. Names without a document can still be implied by a sprite or a
 * clip.
 */
#include "engine/documents/Documents.h"

#include <deque>
#include <filesystem>
#include <map>

#include <fmt/format.h>

#include "engine/assets/Assets.h"
#include "engine/documents/Loader.h"
#include "engine/objects/Stage.h"

namespace engine {

struct Documents::Index {
    struct Resource {
        const xml::Node* document;
        const xml::Node* root;
        Weak<Object> prototype;
    };

    bool hasScenes = false, hasResources = false;
    std::map<std::string, std::string, std::less<>> scenes;
    std::map<std::string, Resource, std::less<>> resources;
    // Resources point into these nodes. A deque leaves its elements in place when it grows at the
    // end; a vector would move them.
    std::deque<xml::Node> nodes;
    xml::Faults faults;  // of making this
};

constexpr std::string_view kPrefix = "Generated/Assets/";

// "Generated/Assets/Shots/*" shows each sprite of that folder which has no resource of its own.
static bool IsForAny(std::string_view resource) { return resource.ends_with("/*"); }

// There each * stands for the sprite's name.
static void Fill(xml::Node& node, std::string_view name) {
    for (xml::Attribute& attribute : node.attributes)
        if (const std::size_t star = attribute.value.find('*'); star != std::string::npos)
            attribute.value.replace(star, 1, name);
    for (xml::Node& child : node.children) Fill(child, name);
}

Documents::Documents(std::string folder, const Assets* assets, bool skipsUnknownClasses)
    : library_(std::move(folder)),
      assets_(assets),
      skipsUnknownClasses_(skipsUnknownClasses),
      index_(std::make_unique<Index>()) {}

Documents::~Documents() = default;

Documents::Index& Documents::Scenes() {
    // The exchange sets the flag and returns its old value, so only the first call lists the
    // files.
    if (std::exchange(index_->hasScenes, true)) return *index_;
    std::vector<std::string> files = library_.List("scenes");
    for (const std::string& file : library_.List("maps")) {
        // Files in folders below maps are not scenes of their own.
        if (std::filesystem::path(file).parent_path() == "maps") files.push_back(file);
    }
    for (const std::string& file : files) {
        // The name is the file's without folder and extension, so files in different folders can
        // clash. The first keeps the name and the later one becomes a fault.
        const auto [entry, isNew] = index_->scenes.try_emplace(std::filesystem::path(file).stem(), file);
        if (!isNew)
            index_->faults.Add({file, 1}, fmt::format("there is a scene of this name already: {}", entry->second));
    }
    return *index_;
}

Documents::Index& Documents::Resources() {
    if (std::exchange(index_->hasResources, true)) return *index_;
    for (const std::string& file : library_.List("display")) {
        const xml::Node& document = index_->nodes.emplace_back(library_.Expand(file, index_->faults));
        for (const xml::Node& root : document.children) {
            const std::string* path = root.Find("resource");
            // The entry points to the node in the deque, not to a copy. As with scenes, the first
            // of a name stays.
            if (path && !index_->resources.try_emplace(*path, &document, &root).second) {
                index_->faults.Add(root.place, fmt::format("there is a resource '{}' already", *path));
            }
        }
    }
    return *index_;
}

bool Documents::HasScene(std::string_view name) { return Scenes().scenes.contains(name); }

Scene& Documents::BuildScene(util::Text name) {
    const auto found = Scenes().scenes.find(name.View());
    if (found == Scenes().scenes.end()) throw xml::DocumentError(fmt::format("there is no scene '{}'", name.View()));
    return Build(found->second, name);
}

Scene& Documents::Build(std::string_view file, util::Text sceneName) {
    xml::Faults faults;
    Scene& scene = Build(file, sceneName, faults);
    // The faults are gathered to the end so that the error can tell them all, but a scene built
    // with faults must not stay on the stage.
    if (!faults.IsEmpty()) scene.Unload();
    faults.ThrowIfAny();
    return scene;
}

// Throws nothing for the faults it gathers; the caller decides what becomes of the scene.
Scene& Documents::Build(std::string_view file, util::Text sceneName, xml::Faults& faults) {
    const xml::Node document = library_.Expand(file, faults);
    Scene& scene = Stage::Current().CreateScene(sceneName);
    Loader({assets_, document, faults}, scene, skipsUnknownClasses_).Build(document.children);
    return scene;
}

xml::Node Documents::ImpliedResource(std::string_view path, const xml::Node*& document) const {
    if (!assets_ || !path.starts_with(kPrefix)) return {};
    const std::string name(path.substr(kPrefix.size()));
    if (assets_->FindSprite(name)) {
        const std::size_t last = path.rfind('/') + 1;
        const auto forAny = index_->resources.find(fmt::format("{}*", path.substr(0, last)));
        if (forAny == index_->resources.end()) return {.name = "SpriteRenderer", .attributes = {{"sprite", name}}};
        document = forAny->second.document;
        // A copy, since the pattern must keep its stars for the other sprites.
        xml::Node filled = *forAny->second.root;
        Fill(filled, path.substr(last));
        return filled;
    }
    if (assets_->FindClip(name)) return {.name = "AudioSource", .attributes = {{"clip", name}}};
    return {};
}

Object* Documents::FindResource(std::string_view path) {
    Index& index = Resources();
    auto found = index.resources.find(path);
    if (found == index.resources.end()) {
        const xml::Node* document = nullptr;  // with the tables that it names
        xml::Node implied = ImpliedResource(path, document);
        if (!implied.IsElement()) return nullptr;
        const xml::Node& root = index.nodes.emplace_back(std::move(implied));
        // Remembered, so the next call finds it like a written one. Without a pattern the node is
        // its own document, by which ResourceNames tells it from a written one.
        found = index.resources.try_emplace(std::string(path), document ? document : &root, &root).first;
    }
    Index::Resource& resource = found->second;
    if (resource.prototype) return resource.prototype.Get();

    if (!prototypes_) prototypes_ = Stage::Current().CreateScene("Prefab");
    xml::Faults faults;
    Object* root =
        Loader({assets_, *resource.document, faults}, *prototypes_, skipsUnknownClasses_).Build({resource.root, 1});
    // The prototype is not set before the throw, so a later call tries to build it again.
    if (root && !faults.IsEmpty()) root->DestroyNow();
    faults.ThrowIfAny();
    if (root && !resource.root->Find("name")) root->name = path.substr(path.rfind('/') + 1);
    resource.prototype = root;
    return root;
}

// The index stays, with its names and the expanded documents of resources. FindResource checks the
// scene and each prototype before use, and makes them again when they are gone.
void Documents::DropCaches() {
    if (prototypes_) prototypes_->Unload();
    library_.ForgetFiles();
}

std::vector<std::string> Documents::ResourceNames() {
    std::vector<std::string> names;
    const auto& resources = Resources().resources;
    // Counts those filled from a pattern too, as their document is the pattern's.
    const auto isWritten = [&](const std::string& name) {
        const auto found = resources.find(name);
        return found != resources.end() && found->second.document != found->second.root;
    };
    for (const auto& [name, resource] : resources) {
        if (!IsForAny(name)) {
            if (isWritten(name)) names.push_back(name);
            continue;
        }
        const std::string_view folder = std::string_view(name).substr(0, name.size() - 1);
        for (const std::string_view sprite : assets_->SpriteNames(folder.substr(kPrefix.size()))) {
            std::string own = fmt::format("{}{}", kPrefix, sprite);
            // Takes only sprites directly in the folder: `Generated/Assets/Shots/` has 23
            // characters, and `Generated/Assets/Shots/Old/Arrow` has its last slash further on. A
            // sprite that has an entry already is listed by that, so no name comes twice.
            if (own.rfind('/') + 1 == folder.size() && !isWritten(own)) names.push_back(std::move(own));
        }
    }
    return names;
}

// Builds everything once and unloads it again, gathering the faults of all instead of stopping at
// the first. Resources get a scene each here, apart from the prototypes.
void Documents::CheckAll(xml::Faults& faults) {
    for (const auto& [name, file] : Scenes().scenes) Build(file, name, faults).Unload();
    for (const auto& [name, resource] : Resources().resources) {
        // A pattern's stars name no sprite until they are filled in.
        if (IsForAny(name)) continue;
        Scene& scene = Stage::Current().CreateScene(name);
        Loader({assets_, *resource.document, faults}, scene, skipsUnknownClasses_).Build({resource.root, 1});
        scene.Unload();
    }
    // Comes last because the calls of Scenes and Resources above may have just added these faults.
    faults.Add(index_->faults);
}

}  // namespace engine
