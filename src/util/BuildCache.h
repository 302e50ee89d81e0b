#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "util/FunctionRef.h"

namespace util {

using Bytes = std::vector<std::uint8_t>;

// 32 hexadecimal digits that stand for a text.
std::string Fingerprint(std::string_view text);

// What was once made is kept under the fingerprint of all that went into it. Build folders share one cache, and several
// programs may use it at a time: each thing is made by one of them while the others wait.
class BuildCache {
public:
    static std::string DefaultFolder();  // below $XDG_CACHE_HOME

    explicit BuildCache(std::string folder);

    // The path of the file that `make` filled, now or earlier. For any thread.
    std::string Get(std::string_view recipe, FunctionRef<Bytes()> make) const;

    [[noreturn]] static void Refuse(const std::string& entry);  // for whoever finds one damaged

    void ForgetUnused() const;  // what nobody has asked for in a month

private:
    std::string folder_;
};

}  // namespace util
