#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/xml/Xml.h"

namespace engine::xml {

// The documents below one folder, each parsed once. It writes out what they only say in short:
//
//     <include file="ui/common.xml"/>     what stands in that file's root; sought from the folder, then beside this one
//     <style name="Body" size="48"/>      attributes for whoever says style="Body"; his own win
//     <template name="Card" w="300" icon="?" click="">…$(w)…<slot/>…</template>
//                                         used as <Card icon="x">: "?" must be given. An attribute that is nothing but
//                                         an empty parameter is left out. Other attributes and <with.…> go to the first
//                                         root, children to the <slot/> (slot="n" to <slot name="n"/>), without one to
//                                         that root. Within itself a template's name means the plain element.
//     <repeat i="1..3" x="a b c">…</repeat>  once for each word, lists side by side; not at all for an empty list
//
// Styles and templates count from where they stand to the end of the document.
class Library {
public:
    explicit Library(std::string folder);
    ~Library();

    // `file` is relative to the folder. `filesRead` receives all that went into the result.
    Node Expand(std::string_view file, Faults& faults, std::vector<std::string>* filesRead = nullptr);

    // Stands in for a file, or for one that is not there.
    void Add(std::string_view file, std::string_view text);
    void ForgetFiles();  // but those that were added; they are read anew when they are wanted

    // The files below a subfolder ("" for all) with that ending, sorted.
    std::vector<std::string> List(std::string_view subfolder, std::string_view ending = ".xml") const;
    const std::string& Folder() const { return folder_; }

private:
    struct Files;
    struct File;
    class Expansion;
    const File* Open(const std::string& name);

    std::string folder_;
    std::unique_ptr<Files> files_;
};

}  // namespace engine::xml
