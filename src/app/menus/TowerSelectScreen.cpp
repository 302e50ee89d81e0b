// The towers, set by set, with the experience that each has to spend.
#include "app/menus/TowerSelectScreen.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/menus/UiScreen.h"
#include "app/progression/UpgradeScreen.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/Gestures.h"
#include "widgets/TowerImages.h"

namespace app {
namespace {

using models::TowerModel;
using models::UpgradeModel;

constexpr const char* TowerSets[] = {"Primary", "Military", "Magic", "Support"};

std::vector<const TowerModel*> TowersOfSet(Text towerSet) {
    std::vector<const TowerModel*> towers;
    for (const auto& entry : GameData().towerSet) {
        const TowerModel* tower = GameData().GetTowerFromId(entry->towerId);
        if (tower && entry->IsAvailable() && tower->towerSet == towerSet && tower->baseId == entry->towerId)
            towers.push_back(tower);
    }
    return towers;
}

// The first on that path that the player has not unlocked; null when he has them all.
const UpgradeModel* NextUpgrade(Text towerId, int path) {
    for (const UpgradeStep& step : StepsOfPath(towerId, path)) {
        if (!CurrentPlayer().HasUpgrade(step.upgrade.name)) return &step.upgrade;
    }
    return nullptr;
}

class VezadoButton final : public Component {
public:
    COMPONENT(VezadoButton, Component)

    void Init(const TowerModel& tower) {
        const Text id = tower.baseId;
        const bool locked = !CurrentPlayer().HasUnlockedTower(id);
        packet->Load(id);
        lockedImage->SetActive(locked);
        towerName->SetKey(id);
        xpAmount->SetText(fmt::format("{}: {}", GetText("XP"), util::ToGrouped(CurrentPlayer().GetTowerXp(id))));

        // The first tiers of all paths count as one piece of news.
        bool canAcquire = false, hasNewFirstTier = false;
        int newCount = 0;
        for (int path = 0; path < 3; ++path) {
            const UpgradeModel* next = NextUpgrade(id, path);
            if (!next || !CurrentPlayer().CanAcquireUpgrade(id, next->xpCost)) continue;
            canAcquire = true;
            if (!CurrentPlayer().HasSeenUpgrade(next->name))
                newCount += next->tier > 0 || !std::exchange(hasNewFirstTier, true);
        }
        looks->SetBool("CanAcquire", canAcquire);
        seenImage->SetActive(newCount > 0);
        seenCountText->SetText(std::to_string(newCount));
    }

private:
    Weak<TowerImageLoader> packet;
    Weak<Label> towerName, xpAmount, seenCountText;
    Weak<Object> lockedImage, seenImage;
    Weak<Animator> looks;
};

// A tab's picture is grey until the player has a tower of its set.
class VezadoGroupButton final : public Component {
public:
    COMPONENT(VezadoGroupButton, Component)

private:
    void OnWake() override {
        icon->grey = std::ranges::none_of(TowersOfSet(groupName), [](const TowerModel* tower) {
            return CurrentPlayer().HasUnlockedTower(tower->baseId);
        });
    }

    Text groupName;
    Weak<Image> icon;
};

class VezadoSelectTransition final : public Component {
public:
    COMPONENT(VezadoSelectTransition, Component)

    void Refresh(int set) {
        currentSet = set;
        towerSetToggles.at(set)->SetOnSilently(true);
        UpdateTowers();
    }

private:
    static constexpr int kSets = std::size(TowerSets);

    void OnWake() override {
        for (int set = 0; set < kSets; ++set) {
            Listen(towerSetToggles.at(set)->onValueChanged, [this, set](bool isOn) {
                if (isOn) Refresh(set);
            });
        }
        Refresh(0);
    }

    void OnEnable() override {
        StartRoutine(TouchGesture().CheckHorizontalSwipes([this] { NextPage(); }, [this] { PrevPage(); }));
    }

    void NextPage() { Refresh((currentSet + 1) % kSets); }
    void PrevPage() { Refresh((currentSet + kSets - 1) % kSets); }

    void UpdateTowers() {
        for (const Weak<Object>& row : rows) { row->DestroyChildrenNow(); }
        const std::vector<const TowerModel*> towers = TowersOfSet(TowerSets[currentSet]);
        const std::size_t topRow = std::min<std::size_t>(towers.size() / 2 + 1, 5);
        for (std::size_t i = 0; i < towers.size() && i < topRow + 5; ++i) {
            Object& button = towerButton->Instantiate(towers[i]->baseId, *rows.at(i >= topRow));
            button.Require<Animator>().delay = static_cast<float>(i) * secondsBetweenButtons;
            button.Require<Animator>().Restart();
            button.Require<VezadoButton>().Init(*towers[i]);
            Listen(button.Require<Button>().onClick, [this, id = towers[i]->baseId] { ShowUpgrades(id); });
        }
        const bool hasAll = std::ranges::all_of(
            towers, [](const TowerModel* tower) { return CurrentPlayer().HasUnlockedTower(tower->baseId); });
        hint->SetKey(hasAll ? "Towers Hint" : "Towers Locked Hint");
    }

    // The upgrade screen comes back to this tab.
    void ShowUpgrades(Text towerId) {
        if (UiScreen::IsBusy() || !UpgradeScreen::instance->Show(towerId)) return;
        UpgradeScreen::instance->vezadoSet = currentSet;
        ScreenTransition& screen = GetObject().Require<ScreenTransition>();
        screen.destroysOnClose = true;
        screen.Close();
    }

    std::vector<Weak<Toggle>> towerSetToggles;
    std::vector<Weak<Object>> rows;
    Weak<Object> towerButton;
    Weak<Label> hint;
    float secondsBetweenButtons = 0;
    int currentSet = 0;
};

}  // namespace

DEFINE_COMPONENT(VezadoButton) { FIELDS(packet, towerName, xpAmount, seenCountText, lockedImage, seenImage, looks); }
DEFINE_COMPONENT(VezadoGroupButton) { FIELDS(groupName, icon); }
DEFINE_COMPONENT(VezadoSelectTransition) { FIELDS(towerSetToggles, rows, towerButton, hint, secondsBetweenButtons); }

void ReturnToTowerSelect(int towerSet) {
    UiScreen::TransitionTo("VezadoSelectUI", [towerSet](ScreenTransition& screen) {
        screen.GetObject().Require<VezadoSelectTransition>().Refresh(towerSet);
    });
}

}  // namespace app
