#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "engine/xml/Xml.h"
#include "util/FunctionRef.h"

namespace designer {

// A line of the tables below texts/.
struct TextLine {
    engine::xml::Place place;
    std::string_view written;
    std::string key;
    std::optional<std::string> value;  // none where it is not key,value
};
void ForEachTextLine(const std::string& folder, util::Text language,
                     util::FunctionRef<void(const TextLine& line)> read);

// All of a language by their keys. Of two with the same key the first.
struct Entry {
    engine::xml::Place place;
    std::string value;
};
using TextTable = std::map<std::string, Entry, std::less<>>;

}  // namespace designer
