#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>

#include "util/Vectors.h"

namespace app {

class BadOptions : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// The command line of `vezado`.
struct Options {
    static Options Read(int count, char** arguments);  // throws BadOptions
    static const char* Usage();

    bool IsScripted() const { return !script.empty(); }
    bool HasWindow() const { return !IsScripted() || show; }

    std::string home;      // empty: the user's own folders
    util::Vector2 size{};  // none: what suits the desktop
    std::string services;  // a URL or "none"; empty: a private host
    bool dev = false;

    std::string script;
    bool virtualClock = false;
    std::optional<std::int64_t> date;  // milliseconds since 1970
    std::optional<std::int64_t> seed;
    bool show = false;
    std::string record;  // a WAV file

    std::string preview;
};

}  // namespace app
