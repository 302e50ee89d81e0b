#include "player/settings/SkuSettings.h"

#include "json/Json.h"

namespace player {

std::shared_ptr<SkuSettings> SkuSettings::Parse(std::string_view json) {
    auto document = std::make_shared<SkuSettings>();
    try {
        json::Populate(json, *document);
    } catch (const json::Error& error) { throw SettingsError(error.what()); }
    document->Validate();
    return document;
}

void SkuSettings::Describe(json::Fields& f) { FIELDS(events, settings, gameEvents, versions, compatibleSave); }

}  // namespace player
