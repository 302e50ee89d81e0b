#pragma once

#include <string>

#include "services/Analytics.h"
#include "services/Http.h"
#include "services/Outside.h"
#include "services/Settings.h"
#include "services/web/WebViews.h"

namespace services {

struct Application {
    std::string productName = "Vezado Defence";
    std::string version = "1.0.0";
    std::string platform = "linux";
};

// What one machine has once, and keeps over a restart of the game. The program owns it and hands it down; a test has
// one for each device. It outlives all that it was handed to.
class Context {
public:
    explicit Context(ServicesSettings settings, Application application = {})
        : settings(std::move(settings)), application(std::move(application)) {}

    ServicesSettings settings;
    Application application;
    std::string identityFileName = IdentityFileName();
    Network network;
    Analytics analytics{*this};
    WebViews webViews;
    OutsideServices outside;

    bool HasSharedHost() const { return identityFileName != IdentityFileName(); }
    // Call it before any Api is made: an Api keeps the host that it was made with.
    void UseSharedHost(const std::string& url) {
        settings.UseHost(url);
        identityFileName = IdentityFileName(url);
    }
};

}  // namespace services
