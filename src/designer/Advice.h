#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/xml/FaultKinds.h"
#include "util/Spelling.h"

namespace designer {

struct Session;

// Knows all names that there are, by what they are names of. Whoever writes another has mostly made a slip.
class Advice {
public:
    explicit Advice(Session& session);

    // ": did you mean 'rate'?", or ": there are Body, Lead" where nothing is near and the choice small.
    std::string For(const engine::xml::Fault& fault) const;

    // The document to include for a template or a style that there is elsewhere.
    std::string IncludeFor(const engine::xml::Fault& fault) const;

private:
    using NamesBy = std::map<std::string, util::Names, std::less<>>;

    void Learn(const engine::xml::Node& document);
    const util::Names& KnownFor(const engine::xml::Fault& fault) const;

    util::Names elements_, pictures_, sounds_, texts_, colours_, styles_, files_, others_;
    util::Names parameters_;                                          // of all templates
    NamesBy namesIn_;                                                 // by document: what it calls its parts
    NamesBy fieldsOf_;                                                // by element: what others write into it
    std::map<std::pair<bool, std::string>, std::string> documentOf_;  // by template or style, and whether it is of art
    std::map<std::string, std::vector<std::string>, std::less<>> includers_;
};

}  // namespace designer
