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
    std::deque<xml::Node> nodes;
    xml::Faults faults;  // of making this
};

Documents::Documents(std::string folder, const Assets* assets, bool skipsUnknownClasses)
    : library_(std::move(folder)),
      assets_(assets),
      skipsUnknownClasses_(skipsUnknownClasses),
      index_(std::make_unique<Index>()) {}

Documents::~Documents() = default;

Documents::Index& Documents::Scenes() {
    if (std::exchange(index_->hasScenes, true)) return *index_;
    std::vector<std::string> files = library_.List("scenes");
    for (const std::string& file : library_.List("maps")) {
        if (std::filesystem::path(file).parent_path() == "maps") files.push_back(file);
    }
    for (const std::string& file : files) {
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
    if (!faults.IsEmpty()) scene.Unload();
    faults.ThrowIfAny();
    return scene;
}

Scene& Documents::Build(std::string_view file, util::Text sceneName, xml::Faults& faults) {
    const xml::Node document = library_.Expand(file, faults);
    Scene& scene = Stage::Current().CreateScene(sceneName);
    Loader({assets_, document, faults}, scene, skipsUnknownClasses_).Build(document.children);
    return scene;
}

xml::Node Documents::ImpliedResource(std::string_view path) const {
    constexpr std::string_view kPrefix = "Generated/Assets/";
    if (!assets_ || !path.starts_with(kPrefix)) return {};
    const std::string name(path.substr(kPrefix.size()));
    if (assets_->FindSprite(name)) return {.name = "SpriteRenderer", .attributes = {{"sprite", name}}};
    if (assets_->FindClip(name)) return {.name = "AudioSource", .attributes = {{"clip", name}}};
    return {};
}

Object* Documents::FindResource(std::string_view path) {
    Index& index = Resources();
    auto found = index.resources.find(path);
    if (found == index.resources.end()) {
        xml::Node implied = ImpliedResource(path);
        if (!implied.IsElement()) return nullptr;
        const xml::Node& root = index.nodes.emplace_back(std::move(implied));
        found = index.resources.try_emplace(std::string(path), &root, &root).first;
    }
    Index::Resource& resource = found->second;
    if (resource.prototype) return resource.prototype.Get();

    if (!prototypes_) prototypes_ = Stage::Current().CreateScene("Prefab");
    xml::Faults faults;
    Object* root =
        Loader({assets_, *resource.document, faults}, *prototypes_, skipsUnknownClasses_).Build({resource.root, 1});
    if (root && !faults.IsEmpty()) root->DestroyNow();
    faults.ThrowIfAny();
    if (root && !resource.root->Find("name")) root->name = path.substr(path.rfind('/') + 1);
    resource.prototype = root;
    return root;
}

void Documents::DropCaches() {
    if (prototypes_) prototypes_->Unload();
    library_.ForgetFiles();
}

std::vector<std::string> Documents::ResourceNames() {
    std::vector<std::string> names;
    for (const auto& [name, resource] : Resources().resources) {
        if (resource.document != resource.root) names.push_back(name);
    }
    return names;
}

void Documents::CheckAll(xml::Faults& faults) {
    for (const auto& [name, file] : Scenes().scenes) Build(file, name, faults).Unload();
    for (const auto& [name, resource] : Resources().resources) {
        Scene& scene = Stage::Current().CreateScene(name);
        Loader({assets_, *resource.document, faults}, scene, skipsUnknownClasses_).Build({resource.root, 1});
        scene.Unload();
    }
    for (const std::string& line : index_->faults.Lines()) faults.Add(line);
}

}  // namespace engine
