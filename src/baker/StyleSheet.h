#pragma once

#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace baker {

// As much of CSS as the kit uses: a flat list of rules.
class StyleSheet {
public:
    void Add(std::string css);

    bool Knows(std::string_view className) const;

    // Those that may apply where these classes are used, in their order.
    std::string RulesFor(const std::set<std::string_view>& classes) const;

    // A colour is what `.c-NAME { color: #rrggbb }` says.
    std::vector<std::pair<std::string, std::string>> Palette() const;

private:
    struct Rule {
        std::string text;
        std::vector<std::string> classes;  // all that its selector names
    };
    std::vector<Rule> rules_;
};

}  // namespace baker
