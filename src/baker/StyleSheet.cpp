/*
 * Cuts style text at its closing braces into a flat list of rules, each with the class names of
 * its selector, and answers questions from that list. Further calls of Add append to it, and the
 * queries keep its order.
 */
#include "baker/StyleSheet.h"

#include <algorithm>

namespace baker {

void StyleSheet::Add(std::string css) {
    for (std::size_t open; (open = css.find("/*")) != css.npos;) {
        const std::size_t close = css.find("*/", open);
        // A comment without an end takes the rest of the text with it; otherwise the + 2 covers
        // its closing pair.
        css.erase(open, close == css.npos ? close : close + 2 - open);
    }
    for (std::size_t begin = 0, end; (end = css.find('}', begin)) != css.npos; begin = end + 1) {
        // The brace at `end` stops this search at the latest, so `begin` stays valid. What follows
        // the last brace is dropped.
        begin = css.find_first_not_of(" \t\r\n", begin);
        Rule rule{css.substr(begin, end + 1 - begin)};
        const std::string selector = rule.text.substr(0, rule.text.find('{'));
        for (std::size_t dot = 0; (dot = selector.find('.', dot)) != selector.npos;) {
            ++dot;
            rule.classes.push_back(selector.substr(dot, selector.find_first_of(" \t\r\n.,:>[", dot) - dot));
        }
        rules_.push_back(std::move(rule));
    }
}

bool StyleSheet::Knows(std::string_view className) const {
    return std::ranges::any_of(rules_,
                               [&](const Rule& rule) { return std::ranges::count(rule.classes, className) > 0; });
}

std::string StyleSheet::RulesFor(const std::set<std::string_view>& classes) const {
    std::string css;
    for (const Rule& rule : rules_) {
        const auto isUsed = [&](const std::string& name) { return classes.contains(name); };
        // One used class is enough: ".a .b" stays when only "a" is used. A rule without classes,
        // such as one for "body", stays in any case.
        if (rule.classes.empty() || std::ranges::any_of(rule.classes, isUsed)) css += rule.text;
    }
    return css;
}

std::vector<std::pair<std::string, std::string>> StyleSheet::Palette() const {
    std::vector<std::pair<std::string, std::string>> colors;
    for (const Rule& rule : rules_) {
        const std::size_t hash = rule.text.find('#');
        // ".c-red { color: #ff0000 }" gives "red" and "#ff0000"; a second class in the selector
        // rules it out.
        if (rule.classes.size() != 1 || !rule.classes[0].starts_with("c-") || hash == rule.text.npos) continue;
        colors.emplace_back(rule.classes[0].substr(2),
                            rule.text.substr(hash, rule.text.find_first_of(" ;}", hash) - hash));
    }
    return colors;
}

}  // namespace baker
