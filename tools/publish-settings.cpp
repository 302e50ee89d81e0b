/*
 * Reads a settings file, checks that it parses and publishes it to a folder.
 */
#include <cstdio>

#include "player/settings/SkuSettings.h"
#include "services/Settings.h"
#include "services/SignedDocuments.h"
#include "util/Files.h"

int main(int count, char** arguments) try {
    if (count != 4) return std::fputs("usage: publish-settings SERVICES.json SETTINGS.json FOLDER\n", stderr), 2;
    const std::string json = util::ReadText(arguments[2]);
    // The result is dropped: the call is there to throw on a bad document before anything is
    // published.
    player::SkuSettings::Parse(json);
    services::PublishSettings(services::ServicesSettings::Load(arguments[1]), arguments[3], json);
} catch (const std::exception& error) {
    std::fprintf(stderr, "publish-settings: %s\n", error.what());
    return 1;
}
