/*
 * Connects the player's account and profile to the friends network and shows what friends have
 * scored. SocialNetwork hands out one FacebookUtil, kept on the game's root object by a component
 * that also answers its questions about the player. The login button starts a login there and
 * hears the result through OnLoggedIn. The panels ask it for the top scores of a map, wait for the
 * answer as coroutines and pass what they get to SetScore. That shows round and difficulty at
 * once, and Update then polls until name and picture have come.
 */
#include "app/menus/Friends.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/UI.h"
#include "engine/assets/Texture.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/accounts/AccountController.h"
#include "widgets/TowerImages.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Frame.h"

namespace app {
namespace {

// On the game's root, and so gone with its player.
class SocialProfile final : public Component, public services::SocialPlayer {
public:
    COMPONENT(SocialProfile, Component)

    std::shared_ptr<services::ZelkAccount> Account() const override { return CurrentPlayer().ZelkAccount; }
    std::string FriendsAccessToken() const override { return Profile().facebookFriendsAccessToken; }
    bool CancelledFriendsPopup() const override { return Profile().cancelledFacebookFriendsPopup; }
    void SetFriendsAccessToken(const std::string& token) override {
        Profile().facebookFriendsAccessToken = token;
        CurrentPlayer().Save();
    }
    void SetCancelledFriendsPopup(bool cancelled) override {
        Profile().cancelledFacebookFriendsPopup = cancelled;
        CurrentPlayer().Save();
    }
    // Goes through the maps of the game, not through the player's records. A map without a social
    // round adds no entry, so the result can be shorter than the list of maps, or empty.
    std::vector<BestRound> BestSocialRounds() const override {
        std::vector<BestRound> rounds;
        for (const player::MapListing& map : Context().maps) {
            if (const auto best = Profile().mapInfo.GetBestSocialRound(map.id, false)) {
                rounds.push_back(
                    {std::string(map.id.View()), std::string(best->bestDifficulty.View()), best->bestRound});
            }
        }
        return rounds;
    }

    std::unique_ptr<services::FacebookUtil> network;

private:
    // FacebookUtil gets *this as its SocialPlayer, so this object must outlive it, which owning it
    // here ensures. SocialNetwork dereferences the pointer as soon as the component is added, so
    // it has to be set here and not later.
    void OnWake() override { network = std::make_unique<services::FacebookUtil>(*CurrentPlayer().Zelk, *this); }
};
DEFINE_COMPONENT(SocialProfile) {}

bool HasPersonalAccount() { return CurrentPlayer().ZelkAccount && CurrentPlayer().ZelkAccount->IsPersonalAccount(); }

// False without an account, and also when the account carries no list of providers. Otherwise the
// number of "fb" entries decides, and 0 means false.
bool AccountKnowsFriends() {
    if (!CurrentPlayer().ZelkAccount) return false;
    const auto& providers = CurrentPlayer().ZelkAccount->Info.ProvidersAvailable;
    return providers && std::ranges::count(*providers, "fb");
}

class FacebookLoginButton final : public Component {
public:
    COMPONENT(FacebookLoginButton, Component)

    void Clicked() {
        Profile().cancelledFacebookFriendsPopup = false;
        if (AccountKnowsFriends()) {
            // Stays off until Instance_OnLoggedIn reports a failure, so a second click cannot
            // start another login meanwhile.
            btnLogin->SetInteractable(false);
            SocialNetwork().Login();
            return;
        }
        PopupScreen::instance->ShowPopup(Question("FriendZelkLoginRequiredTitle", "FriendZelkLoginRequiredBody", "OK",
                                                  WhileAlive(this, &Self::FriendZelkLoginRequiredOk)));
    }

private:
    void OnWake() override {
        services::FacebookUtil& network = SocialNetwork();
        // Leaves before btnLogin is set and before any listener is added, so a button hidden here
        // does not come back by itself.
        if (!network.Available() || HasPersonalAccount()) return SetActive(false);
        btnLogin = GetObject().Require<Button>();
        // The network lives on the root and outlasts this button, so a login begun earlier may
        // still be running when a new button wakes.
        btnLogin->SetInteractable(!network.loggingIn);
        Listen(network.OnLoggedIn, &FacebookLoginButton::Instance_OnLoggedIn);
        services::ZelkAccountController& controller = *CurrentPlayer().ZelkAccountController;
        Listen(controller.NewZelkAccountEvent, [](const auto&) { SocialNetwork().CheckFacebookLogin(); });
        Listen(controller.IdentityUpdatedEvent, [](const auto&) { SocialNetwork().CheckFacebookLogin(); });
        SetActive(!network.LoggedIn());
    }
    void Update() override {
        if (HasPersonalAccount()) SetActive(false);
    }
    void FriendZelkLoginRequiredOk() { UI::instance->ShowLogin(); }
    void Instance_OnLoggedIn(bool loggedIn) {
        // A failure during a match is silent: the button goes and no popup covers the game.
        // Outside a match the button becomes usable again.
        if (loggedIn || Frame::instance->isMatchRunning) return SetActive(false);
        btnLogin->SetInteractable(true);
        PopupScreen::instance->ShowPopup({.body = GetText("FriendZelkLoginFailed")});
    }

    Weak<Button> btnLogin;
};
DEFINE_COMPONENT(FacebookLoginButton) { ACTION(Clicked); }

// The best friends on the map that is chosen.
class FacebookFriendsPanel final : public Component {
public:
    COMPONENT(FacebookFriendsPanel, Component)

private:
    void OnWake() override {
        // Serves a player who is already logged in. The listener below serves one who logs in
        // while the panel is there.
        Refresh();
        Listen(SocialNetwork().OnLoggedIn, [this](bool loggedIn) {
            if (loggedIn) Refresh();
        });
    }
    // Hides the panels before the wait, and SetScore shows each one that gets a score. With 5
    // scores and 3 panels the first 3 scores are shown; with 2 scores the third panel stays
    // hidden.
    Task<> Refresh() {
        for (const auto& panel : friendPanels) panel->SetActive(false);
        if (!SocialNetwork().LoggedIn()) co_return;
        const auto scores = co_await SocialNetwork().GetTopScores(std::string(Context().choice.selectedMap.View()));
        if (!scores) co_return;
        for (std::size_t i = 0; i < std::min(scores->size(), friendPanels.size()); ++i)
            friendPanels[i]->SetScore((*scores)[i]);
    }

    std::vector<Weak<FacebookFriendPanel>> friendPanels;
};
DEFINE_COMPONENT(FacebookFriendsPanel) { FIELDS(friendPanels); }

}  // namespace

// Creates the component on first use and finds the same one afterwards. Needs Game::instance, and
// relies on Add having run OnWake by the time it returns.
services::FacebookUtil& SocialNetwork() {
    Object& root = Game::instance->GetObject();
    SocialProfile* profile = root.Get<SocialProfile>();
    return *(profile ? *profile : root.Add<SocialProfile>()).network;
}

DEFINE_COMPONENT(FacebookFriendPanel) {
    FIELDS(difficulty, icon, loadingSprite);
    OPTIONAL_FIELDS(bestRound, username);
}

// Can be called again for another map. Clearing score keeps Update from writing the former
// friend's name, and thisMapName tells ShowBest which answer still counts: after map A and then
// map B, a late answer for A is dropped.
void FacebookFriendPanel::Init(Text mapName) {
    thisMapName = mapName;
    score = nullptr;
    SetActive(false);
    if (SocialNetwork().LoggedIn()) ShowBest(mapName);
}

// Its button may show another map by the time the answer comes.
Task<> FacebookFriendPanel::ShowBest(Text mapName) {
    const auto scores = co_await SocialNetwork().GetTopScores(std::string(mapName.View()));
    if (scores && !scores->empty() && thisMapName == mapName) SetScore(scores->front());
}

// The score must not be null, since it is read at once. Its round and difficulty are taken as
// known here, while name and picture may still be on their way.
void FacebookFriendPanel::SetScore(std::shared_ptr<const services::TopScore> newScore) {
    score = std::move(newScore);
    // Both are reset together, or Update would take the new friend's name or picture as already
    // shown.
    dataBound = showsPicture = false;
    icon->SetSprite(loadingSprite);
    if (username) username->SetText(GetText("Loading"));
    if (bestRound) bestRound->SetText(score->score);
    const auto& badges = DifficultySpritesAsset::instance->difficultyBadgeSprites;
    difficulty->SetSprite(badges.at(static_cast<std::size_t>(score->difficulty)));
    SetActive(true);
}

// Name and picture arrive when they will.
void FacebookFriendPanel::Update() {
    if (!score || dataBound) return;
    if (username && !score->userName.empty()) username->SetLiteral(score->userName);
    // The exchange lets the picture be decoded once per score, though Update comes here again
    // until the score is ready.
    if (score->icon && !std::exchange(showsPicture, true)) ShowPicture();
    // Asked last, after name and picture were taken over, because once this is true Update returns
    // at its first line.
    dataBound = score->IsReady();
}

void FacebookFriendPanel::ShowPicture() {
    const std::vector<std::uint8_t> file(score->icon->begin(), score->icon->end());
    auto picture = engine::Texture::Decode(engine::Stage::Current().GetDevice(), score->iconUrl, file);
    // A picture that cannot be decoded leaves the loading sprite in place. It is not tried again
    // for this score, as showsPicture is already set.
    if (picture) icon->SetTexture(std::move(picture));
}

}  // namespace app
