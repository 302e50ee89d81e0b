/*
 * Answers questions over all documents at once, by object name, component class or asset name. The
 * name index, the lists by class and the upgrade paths are each built on the first request and
 * then kept, while Everything searches anew.
 */
#include "authoring/cascade/Project.h"

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/UpgradePaths.h"

namespace authoring {

Project::Project() = default;
Project::~Project() = default;

// The documents' own names are not entered, only those below them. The keys are views of the
// objects' names, so the index relies on those names staying as they are.
void Project::Index(SceneObject& object) {
    for (const auto& child : object.children) {
        byName_[child->name.View()].push_back(child.get());
        if (!child->isState) Index(*child);
    }
}

const std::vector<SceneObject*>& Project::Named(std::string_view name) {
    static const std::vector<SceneObject*> none;
    if (byName_.empty()) {
        for (const auto& document : documents) Index(*document);
    }
    const auto found = byName_.find(name);
    return found == byName_.end() ? none : found->second;
}

static Items InAll(const Project& project, std::string_view className, Scope scope) {
    Items all;
    for (const auto& document : project.documents) {
        const Items found = document->Find(className, scope);
        all.insert(all.end(), found.begin(), found.end());
    }
    return all;
}

const Items& Project::All(std::string_view className) {
    const auto [entry, isNew] = byClass_.try_emplace(&ItemClass::Named(className));
    // A class without components keeps its empty list, and is not searched again.
    if (isNew) entry->second = InAll(*this, className, Scope::Below);
    return entry->second;
}

Items Project::Everything() const { return InAll(*this, "Component", Scope::BelowWithInactive); }

UpgradePaths& Project::Paths() {
    if (!paths_) paths_ = std::make_unique<UpgradePaths>(*this);
    return *paths_;
}

AssetMeasure Project::Measure(std::string_view assetName) const {
    const auto found = measures.find(assetName);
    return found == measures.end() ? AssetMeasure() : found->second;
}

}  // namespace authoring
