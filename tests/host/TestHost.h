#pragma once

#include <memory>
#include <string>

#include "async/Loop.h"
#include "host/Host.h"
#include "services/Api.h"
#include "services/SignedDocuments.h"
#include "services/accounts/Tokens.h"
#include "util/TemporaryFolder.h"

// The real host inside a test, on a free port of the loopback. For the tests of any layer that link `host`:
//
//     async::Loop loop({.virtualClock = true});
//     host::TestHost host;
//     services::Context device(host.Settings());
//     services::Api api(device);
//     const auto account = host::LogIn(api, "ann@example.org");
namespace host {

class TestHost {
public:
    static constexpr char kPassword[] = "melon seeds";

    explicit TestHost(HostOptions options = {}) : options_(std::move(options)) {
        options_.settings = services::ServicesSettings::Load("content/services.json");
        options_.dataFolder = folder_.Path();
        options_.passwordMemory = 64;  // quick
        Start();
    }

    // With every address pointing here.
    services::ServicesSettings Settings() const {
        services::ServicesSettings settings = options_.settings;
        settings.UseHost(url_);
        return settings;
    }
    const std::string& Url() const { return url_; }
    const std::string& DataFolder() const { return folder_.Path(); }
    // Its clock (`host->clock.Skip`), its database (see host/Stores.h for gifts), its seats.
    Host* operator->() { return host_.get(); }

    // Requests then fail as they do without a network. It comes back on the same port, with its data.
    void Stop() { host_.reset(); }
    void Start() {
        host_ = std::make_unique<Host>(options_);
        url_ = host_->Url();
        options_.http.port = std::stoi(url_.substr(url_.rfind(':') + 1));
    }

    void PublishSettings(std::string_view json, std::string_view branch = "live") {
        services::PublishSettings(options_.settings, folder_.PathOf("www"), json, branch);
        host_->files.Rescan();
    }
    void PublishFile(const std::string& urlPath, std::string_view content) {
        folder_.Write("www" + urlPath, content);
        host_->files.Rescan();
    }

private:
    util::TemporaryFolder folder_;
    HostOptions options_;
    std::string url_;
    std::unique_ptr<Host> host_;
};

// A new session of that account, which is created if need be and named after the first part of its address.
inline services::LoginResponseModel NewSession(services::Api& api, const std::string& email) {
    async::Loop& loop = async::Loop::Current();
    try {
        loop.Await(api.User_CreateZelk.Call(email, TestHost::kPassword, email.substr(0, email.find('@'))));
    } catch (const services::InvalidRequestError& error) {
        if (!services::Api::AccountAlreadyExists(&error)) throw;
    }
    return loop.Await(api.User_LoginZelk.Call(email, TestHost::kPassword));
}

inline std::shared_ptr<const services::AuthenticationProviderToken> Token(const std::string& email) {
    const auto token = std::make_shared<services::EmailToken>();
    token->DisplayName = email.substr(0, email.find('@'));
    token->Email = email;
    token->Password = TestHost::kPassword;
    return token;
}

inline std::shared_ptr<services::ZelkAccount> LogIn(services::Api& api, const std::string& email) {
    const services::LoginResponseModel login = NewSession(api, email);
    return api.CreateZelkAccount(services::Identity::CreateNew(login.user, login.session));
}

}  // namespace host
