#pragma once

#include <map>
#include <string>
#include <string_view>

namespace balancing {

// Where the documents below a folder name their towers, upgrades, levels ("Ferrin Level 7") and abilities: what to open
// after a fault. Empty without documents.
class Origins {
public:
    static constexpr const char* kLastTowerOfTheRanks = "Tower:";  // a name for PlaceOf
    using Places = std::map<std::string, std::string, std::less<>>;

    Origins() = default;
    explicit Origins(const std::string& folder);
    std::string PlaceOf(std::string_view name) const;  // "content/game/towers/DartVezado.xml:23: "
    // Whether the one tower's document was written after the other's.
    bool IsNewer(std::string_view tower, std::string_view than) const;

private:
    Places places_;
};

}  // namespace balancing
