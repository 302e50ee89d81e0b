/*
 * Translates between keys and their names. The table grows from the same list as the enum, so a
 * key's number is its index in the table.
 */
#include "engine/Keys.h"

#include "util/TextFormat.h"

namespace engine {
namespace {

constexpr std::string_view kNames[] = {
#define ENGINE_KEY(name) #name,
    ENGINE_KEYS(ENGINE_KEY)
#undef ENGINE_KEY
};

constexpr std::pair<std::string_view, Key> kEverydayNames[] = {
    {"Enter", Key::Return}, {"Shift", Key::LeftShift}, {"Ctrl", Key::LeftControl},
    {"Alt", Key::LeftAlt},  {"Left", Key::LeftArrow},  {"Right", Key::RightArrow},
    {"Up", Key::UpArrow},   {"Down", Key::DownArrow},  {"Esc", Key::Escape},
};

}  // namespace

std::string_view KeyName(Key key) { return kNames[static_cast<int>(key)]; }

std::optional<Key> FindKey(std::string_view name) {
    // A digit's own name is `Alpha7`, so `7` is worked out as Alpha0 + 7.
    if (name.size() == 1 && name[0] >= '0' && name[0] <= '9') {
        return static_cast<Key>(static_cast<int>(Key::Alpha0) + name[0] - '0');
    }
    for (int key = 0; key < kKeyCount; ++key) {
        if (util::IsSameIgnoringCase(name, kNames[key])) return static_cast<Key>(key);
    }
    // Tried last, so a key's own name wins over an everyday one.
    for (const auto& [everyday, key] : kEverydayNames) {
        if (util::IsSameIgnoringCase(name, everyday)) return key;
    }
    return {};
}

}  // namespace engine
