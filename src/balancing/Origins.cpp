/*
 * Walks the XML documents once, on construction, and fills a map from names to "file:line: "
 * prefixes; later lookups only read that map. A fresh Reader takes each tower or hero document,
 * and all of them write into the same map, so the order of reading decides which place a repeated
 * name keeps. The ranks come last and add a single entry of their own.
 */
#include "balancing/Origins.h"

#include <fmt/core.h>

#include <filesystem>

#include "engine/xml/Xml.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

namespace fs = std::filesystem;
using engine::xml::Node;

class Reader {
public:
    Reader(const fs::path& file, Origins::Places& places)
        : file_(file.string()), tower_(file.stem().string()), places_(places) {}

    void Read(const Node& parent) {
        for (const Node& node : parent.children) {
            const std::string place = fmt::format("{}:{}: ", file_, node.place.line);
            const std::string name(node.Get("name"));
            // The tower comes first, and what has the name of an upgrade lies within that, or in another tower.
            if (node.name == "Upgrade") places_[name] = place;
            else if (!name.empty()) places_.try_emplace(name, place);
            // Lets a tower be found by its id too, if that matches the file's name.
            if (node.Get("id") == tower_) places_.try_emplace(tower_, place);
            if (node.name == "Level") AddLevels(node.Get("n"), place);
            Read(node);
        }
    }

private:
    // "2-20" or "5 8 11". Of the lines of a level, the one that is for the fewest tells most about it.
    void AddLevels(std::string_view text, const std::string& place) {
        std::vector<int> levels;
        for (const std::string_view range : engine::xml::Words(text)) {
            const int first = util::ParseNumber<int>(range.substr(0, range.find('-'))).value_or(0);
            // Without a dash, find gives npos, and npos + 1 wraps to 0, so "5" is read whole both
            // times and makes the range 5 to 5.
            const int last = util::ParseNumber<int>(range.substr(range.find('-') + 1)).value_or(first);
            for (int level = first; level <= last; ++level) levels.push_back(level);
        }
        for (const int level : levels) {
            // A level seen for the first time enters with this line's own count and so passes the
            // test below. After "2-20" with 19 levels, "5 8 11" with 3 takes over level 5; on a
            // tie the later line wins.
            std::size_t& fewest = levelsBeside_.try_emplace(level, levels.size()).first->second;
            if (levels.size() > fewest) continue;
            fewest = levels.size();
            places_[fmt::format("{} Level {}", tower_, level)] = place;
        }
    }

    const std::string file_, tower_;
    Origins::Places& places_;
    std::map<int, std::size_t> levelsBeside_;
};

// Each find overwrites the one before, so the last in document order stays.
void FindLastTower(const Node& node, Origins::Places& places) {
    for (const engine::xml::Attribute& attribute : node.attributes)
        if (attribute.value.find("Tower:") != std::string::npos)
            places[Origins::kLastTowerOfTheRanks] = fmt::format("{}: ", node.place.ToString());
    for (const Node& child : node.children) FindLastTower(child, places);
}

}  // namespace

Origins::Origins(const std::string& folder) {
    const fs::path game = fs::path(folder) / "game";
    const auto parse = [](const fs::path& file) {
        engine::xml::Faults toldByCheck;
        return engine::xml::Parse(util::ReadText(file), file.string(), toldByCheck);
    };
    // With an error code, a folder that cannot be opened yields an empty loop instead of an
    // exception.
    std::error_code none;
    for (const char* kind : {"towers", "heroes"})
        for (const fs::directory_entry& file : fs::directory_iterator(game / kind, none))
            Reader(file.path(), places_).Read(parse(file.path()));
    const fs::path ranks = game / "ranks.xml";
    if (fs::exists(ranks)) FindLastTower(parse(ranks), places_);
}

std::string Origins::PlaceOf(std::string_view name) const {
    const auto place = places_.find(name);
    return place == places_.end() ? "" : place->second;
}

bool Origins::IsNewer(std::string_view tower, std::string_view than) const {
    const auto written = [&](std::string_view name) {
        const std::string place = PlaceOf(name);
        std::error_code none;
        // Cuts the place back to its path. An unknown name gives an empty path, whose failed
        // lookup returns the earliest time there is, so it is never newer.
        return fs::last_write_time(place.substr(0, place.find(':')), none);
    };
    return written(tower) > written(than);
}

}  // namespace balancing
