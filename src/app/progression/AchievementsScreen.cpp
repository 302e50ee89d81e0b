/*
 * Shows the player's achievements as a list of panels and lets rewards be claimed singly or
 * together. On waking, the screen updates the manager, writes the tally and sorts pointers to the
 * manager's achievements; on starting, a routine turns those pointers into panels one at a time. A
 * panel keeps the id of its achievement and reads it afresh from the manager after a claim, then
 * raises onClaimed so that the screen can decide again whether to offer the button for claiming
 * together. The pointers stay valid as long as the manager's list is not rebuilt while the screen
 * is up.
 */
#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "app/progression/AchievementManager.h"
#include "app/progression/RewardsScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "services/accounts/PlatformLogins.h"
#include "widgets/popups/PopupScreen.h"

namespace app {
namespace {

// In the order of the list. The panel's animator has a look for each.
enum class Standing { Achieved, InProgress, Claimed };

Standing StandingOf(const ActiveAchievement& achievement) {
    // Claimed is tested first, so it wins whatever WasAchieved answers.
    if (achievement.Claimed()) return Standing::Claimed;
    return achievement.WasAchieved() ? Standing::Achieved : Standing::InProgress;
}

class AchievementPanel final : public Component {
public:
    COMPONENT(AchievementPanel, Component)

    void Bind(const ActiveAchievement& achievement) {
        id = achievement.Id();
        // Progress can pass its goal: 1.3 is clamped to 1.0, so the bar is just full and the text
        // reads 100%, not 130%.
        UpdateProgress(std::clamp(achievement.CurrentProgressPercent(), 0.0f, 1.0f));
        titleText->SetText(achievement.GetName());
        descriptionText->SetText(achievement.GetDescription());
        icon->SetSprite(GetSprite(fmt::format("{}{}", iconPrefix.View(), id)));
        lootPanel->Bind(achievement.GetLootSet());
        theme->SetInteger("Standing", static_cast<int>(StandingOf(achievement)));
    }

    void Refresh() { Bind(AchievementManager::instance->GetAchievement(id)); }

    util::Event<> onClaimed;

private:
    void UpdateProgress(float fraction) {
        // Rounds down, so 0.999 reads 99% and an unfinished achievement does not show 100%.
        progressText->SetText(fmt::format("{}%", std::floor(fraction * 100)));
        progressImage->fill = fraction;
    }

    void Claim() {
        const auto loot = AchievementManager::instance->ClaimAchievementReward(id);
        // Without loot the panel stays as it is, and neither the event nor the rewards screen
        // follows.
        if (!loot) return;
        Refresh();
        onClaimed.Raise();
        RewardsScreen::Show(*loot);
    }

    Weak<Label> titleText, descriptionText, progressText;
    Weak<Image> progressImage, icon;
    Weak<LootPanel> lootPanel;
    Weak<Animator> theme;
    Text iconPrefix;
    int id = 0;
};

class AchievementsScreen final : public Component {
public:
    COMPONENT(AchievementsScreen, Component)

private:
    static constexpr float kSecondsBetweenPanels = 0.1f;

    void OnWake() override {
        const services::GooglePlayLogin login(Context().online);
        btnGooglePlay->GetObject().SetActive(login.Available());
        // Waits on a login that is already under way, with the button disabled meanwhile; false
        // keeps the achievements page from opening unasked.
        if (login.IsAuthenticating()) SignIn(false);

        // Comes before the tally and the sort, since both read what it brings up to date.
        AchievementManager::instance->UpdateWithPlayerData(true);
        const std::vector<ActiveAchievement>& all = AchievementManager::instance->GetAchievements();
        tally->SetText(fmt::format("{} / {}", std::ranges::count(all, 1.0f, &ActiveAchievement::CurrentProgressPercent),
                                   all.size()));
        SortAchievements(all);
        OfferAll();
    }

    void OnStart() override { StartRoutine(CreatePanels()); }

    void SortAchievements(const std::vector<ActiveAchievement>& all) {
        for (const ActiveAchievement& achievement : all) {
            if (achievement.WasAchieved()) CurrentPlayer().SeenAchievement(achievement.Id());
            // A hidden achievement stays off the list while in progress, though the total in the
            // tally includes it.
            if (!achievement.Hidden() || StandingOf(achievement) != Standing::InProgress)
                achievements.push_back(&achievement);
        }
        CurrentPlayer().Save();
        std::ranges::sort(achievements, {}, [](const ActiveAchievement* achievement) {
            // Tuples compare from left to right. Progress is negated to put the nearest to done
            // first: -0.8 sorts before -0.3. The cap at 1.0 makes overshooting ones tie, and the
            // id then settles the order.
            return std::tuple(StandingOf(*achievement), -std::min(achievement->CurrentProgressPercent(), 1.0f),
                              achievement->Id());
        });
    }

    Routine CreatePanels() {
        // The loop is suspended between panels, so achievements must not grow or shrink until it
        // has ended.
        for (const ActiveAchievement* achievement : achievements) {
            auto& made = panel->Instantiate(std::to_string(achievement->Id()), *container).Require<AchievementPanel>();
            made.Bind(*achievement);
            Listen(made.onClaimed, &AchievementsScreen::OfferAll);
            achievementPanels.emplace_back(&made);
            co_await async::RealSeconds(kSecondsBetweenPanels);
        }
    }

    // Needs at least two to claim; for a single one the panel's own claim will do.
    void OfferAll() { claimAll->SetActive(std::ranges::count_if(achievements, &ActiveAchievement::WasAchieved) > 1); }

    void ClaimAll() {
        const player::LootSet loot = AchievementManager::instance->ClaimAchievementRewards();
        // Panels that CreatePanels has yet to make are not in this list; they get the new standing
        // when they are bound. The order on screen stays as it was sorted on waking.
        for (const Weak<AchievementPanel>& shown : achievementPanels) shown->Refresh();
        OfferAll();
        RewardsScreen::Show(loot);
    }

    void GooglePlayClicked() { SignIn(true); }

    Task<> SignIn(bool opensAchievements) {
        // Disabled before the wait so that a second click cannot start another login, and enabled
        // again after success or a reported failure.
        btnGooglePlay->SetInteractable(false);
        try {
            co_await services::GooglePlayLogin(Context().online).Authenticate();
            if (opensAchievements) services::GooglePlayAchievements(Context().online).ShowAchievementsUI();
        } catch (const std::runtime_error&) {
            PopupScreen::instance->ShowPopup({.body = GetText("GooglePlay login failed"), .okString = GetText("OK")});
        }
        btnGooglePlay->SetInteractable(true);
    }

    Weak<Object> panel, container, claimAll;
    Weak<Label> tally;
    Weak<Button> btnGooglePlay;
    std::vector<const ActiveAchievement*> achievements;  // the manager's, which outlasts every screen
    std::vector<Weak<AchievementPanel>> achievementPanels;
};

}  // namespace

DEFINE_COMPONENT(AchievementPanel) {
    FIELDS(titleText, descriptionText, progressText, progressImage, icon, lootPanel, theme, iconPrefix);
    ACTION(Claim);
}

DEFINE_COMPONENT(AchievementsScreen) {
    FIELDS(panel, container, claimAll, tally, btnGooglePlay);
    ACTION(ClaimAll);
    ACTION(GooglePlayClicked);
}

}  // namespace app
