#pragma once

#include <string>

#include "engine/xml/Library.h"

namespace designer {

inline constexpr const char* kSettingsFile = "settings/settings.xml";

// The remote settings as designers write them, see docs/content.md: an element is a record, its attributes and children
// are the members, and `<calendar>` stands for the list of events that its rules give.
class SettingsSource {
public:
    SettingsSource(engine::xml::Library& content, engine::xml::Faults& faults);

    const engine::xml::Node& Root() const { return root_; }  // with the events written out
    const std::string& Json() const { return json_; }        // empty after a fault

private:
    engine::xml::Node root_;
    std::string json_;
};

}  // namespace designer
