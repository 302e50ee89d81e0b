#include "player/settings/SkuSettings.h"

#include <algorithm>

#include "json/Json.h"

namespace player {
namespace {

constexpr std::size_t kMostFaults = 50;

// A copy of the document with null at this path, which reads as if nothing had been said there. A key may have dots in
// it, so the path is compared and not cut up.
json::Value Without(const json::Value& document, std::string_view path) {
    const auto below = [path](const std::string& step, const json::Value& value) {
        if (path == step) return json::Value();
        const std::string_view rest = path.substr(std::min(step.size(), path.size()));
        if (!path.starts_with(step) || (rest[0] != '.' && rest[0] != '[')) return value;
        return Without(value, rest.substr(rest[0] == '.'));
    };
    json::Value copy;
    for (const auto& [key, value] : document.IsObject() ? document.Members() : std::span<const json::Member>())
        copy.Append(key, below(key, value));
    for (const json::Value& item : document.IsArray() ? document.Items() : std::span<const json::Value>())
        copy.Add(below("[" + std::to_string(&item - document.Items().data()) + "]", item));
    return copy.IsNull() ? document : copy;
}

}  // namespace

// Reading ends at a fault. Whoever writes the document wants to hear of all, so it goes on without what was wrong.
std::shared_ptr<SkuSettings> SkuSettings::Parse(std::string_view json) {
    std::vector<std::string> faults;
    for (json::Value remaining;;) {
        auto document = std::make_shared<SkuSettings>();
        try {
            if (remaining.IsNull()) remaining = json::Parse(json);
            json::PopulateFrom(remaining, *document);
            if (!faults.empty()) throw SettingsError(std::move(faults));
            document->Validate();
            return document;
        } catch (const json::Error& error) {
            if (faults.size() == kMostFaults || std::ranges::count(faults, error.what()) > 0)
                throw SettingsError(std::move(faults));
            faults.emplace_back(error.what());
            remaining = Without(remaining, error.Path());
        }
    }
}

void SkuSettings::Describe(json::Fields& f) { FIELDS(events, settings, gameEvents, versions, compatibleSave); }

}  // namespace player
