#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/xml/Xml.h"

namespace engine::xml {

// The documents below one folder, each parsed once. It writes out these short forms:
//
//     <include file="ui/common.xml"/>     the content of that file, which is below the folder or beside this one
//     <style name="Body" size="48"/>      attributes for each element with style="Body"; its own count more
//     <template name="Card" w="300" icon="?" click="">…$(w)…<slot/>…</template>
//                                         write <Card icon="x">. "?" must be given. An attribute that is only an empty
//                                         parameter is left out. The first root gets other attributes and <with.…>, and
//                                         the children too if there is no <slot/>; slot="n" goes to <slot name="n"/>.
//                                         In the template itself <Card> is the component of that name.
//     <repeat i="1..3" x="a b c">…</repeat>  once for each word of each list, side by side; an empty list gives nothing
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
