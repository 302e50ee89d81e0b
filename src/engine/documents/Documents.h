#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/objects/Object.h"
#include "engine/xml/Library.h"

namespace engine {

class Assets;

// Makes objects of documents. A scene is the file of its name anywhere below `scenes/`, or directly in `maps/`. A
// resource is a root with resource="Generated/…" in a file below `display/`.
class Documents {
public:
    Documents(std::string folder, const Assets* assets, bool skipsUnknownClasses);
    ~Documents();

    xml::Library& Library() { return library_; }

    bool HasScene(std::string_view name);
    // The scene is held back until it is activated. Throws an xml::DocumentError with all its faults.
    Scene& BuildScene(util::Text name);
    // The same for any document.
    Scene& Build(std::string_view file, util::Text sceneName);

    // What to clone; it never wakes. One called "Generated/Assets/FOLDER/*" is for every sprite of that folder that has
    // none of its own, and each * in it stands for the sprite's name. "Generated/Assets/NAME" is also the sprite or the
    // sound NAME on an object of its own. Null if there is none; throws for a faulty one.
    Object* FindResource(std::string_view path);
    std::vector<std::string> ResourceNames();  // of those that documents describe

    // Lets go of the resources and the parsed files. Scenes and clones stay.
    void DropCaches();

    // Builds every scene and every resource, and lets go of them again.
    void CheckAll(xml::Faults& faults);

private:
    struct Index;
    Index& Scenes();
    Index& Resources();
    xml::Node ImpliedResource(std::string_view path, const xml::Node*& document) const;
    Scene& Build(std::string_view file, util::Text sceneName, xml::Faults& faults);

    xml::Library library_;
    const Assets* assets_;
    bool skipsUnknownClasses_;
    std::unique_ptr<Index> index_;
    Weak<Scene> prototypes_;
};

}  // namespace engine
