#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/xml/Xml.h"

namespace engine::xml {

// The documents below one folder, each parsed once. It writes out these short forms:
//
//     <include file="ui/common.xml"/>     the content of that file, which is below the folder or beside this one
//     <style name="Body" size="48"/>      gives size="48" to each element with style="Body" that has no size of its own
//     <template name="Card" w="300" icon="?" click="">…$(w)…<slot/>…</template>
//                                         <Card icon="x"> then stands for the template's content, see below
//     <repeat i="1..3" x="a b c">…</repeat>  writes its content three times: with 1 and a, 2 and b, 3 and c
//
// The attributes of a template are its parameters, with their defaults; whoever uses it must give those that are "?".
// click="$(click)" disappears when the parameter is empty. What else is written at a use goes to these places: children
// to <slot/>, those with slot="n" to <slot name="n"/>, and all other attributes, <with.…>, and children for which there
// is no <slot/>, to the first element of the content. Inside the template, <Card> is the component of that name.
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
