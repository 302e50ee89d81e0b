#pragma once

#include <map>
#include <string>
#include <string_view>

namespace balancing {

// Where the documents below a folder name their towers and upgrades: what to open after a fault. Empty without
// documents.
class Origins {
public:
    Origins() = default;
    explicit Origins(const std::string& folder);
    std::string PlaceOf(std::string_view name) const;  // "content/game/towers/DartVezado.xml:23: "

private:
    std::map<std::string, std::string, std::less<>> places_;
};

}  // namespace balancing
