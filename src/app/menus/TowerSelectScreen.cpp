// The towers, set by set, with the experience that each has to spend.
#include "app/menus/TowerSelectScreen.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/menus/UiScreen.h"
#include "app/progression/UpgradePaths.h"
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
#include "util/Constants.h"
#include "util/TextFormat.h"
#include "widgets/Gestures.h"
#include "widgets/TowerImages.h"

namespace app {
namespace {

using models::TowerModel;
using models::TowerSets;
using models::UpgradeModel;

// The towers come in the order of the game data, which is also the order of the buttons. The last
// test drops entries whose tower goes by another base id, so that a button stands for a base
// tower.
std::vector<const TowerModel*> TowersOfSet(Text towerSet) {
    std::vector<const TowerModel*> towers;
    for (const auto& entry : GameData().towerSet) {
        const TowerModel* tower = GameData().GetTowerFromId(entry->towerId);
        if (tower && entry->IsAvailable() && tower->towerSet == towerSet && tower->baseId == entry->towerId)
            towers.push_back(tower);
    }
    return towers;
}

bool IsUnlocked(const TowerModel* tower) { return CurrentPlayer().HasUnlockedTower(tower->baseId); }

// The first on that path that the player has not unlocked; null when he has them all.
const UpgradeModel* NextUpgrade(Text towerId, int path) {
    for (const UpgradeStep& step : StepsOfPath(GameData(), towerId, path)) {
        if (!CurrentPlayer().HasUpgrade(step.upgrade.name)) return &step.upgrade;
    }
    return nullptr;
}

bool CanAcquireUpgrade(Text towerId, const UpgradeModel* upgrade) {
    // Null means that the path is complete, so there is nothing left to acquire on it.
    return upgrade && CurrentPlayer().CanAcquireUpgrade(towerId, upgrade->xpCost);
}
// One tower in the rows. It is made from a template and shows nothing of its own until Init gives
// it an id.
class VezadoButton final : public Component {
public:
    COMPONENT(VezadoButton, Component)

    void Init(Text id) {
        towerId = id;
        packet->Load(id);
        lockedImage->SetActive(!CurrentPlayer().HasUnlockedTower(id));
        towerName->SetKey(id);
        xpAmount->SetText(fmt::format("{}: {}", GetText("XP"), util::ToGrouped(CurrentPlayer().GetTowerXp(id))));
        ShowWhatCanBeUnlocked();
    }

private:
    // The first tiers of all paths count as one piece of news.
    void ShowWhatCanBeUnlocked() {
        bool canAcquire = false, hasNewFirstTier = false;
        int newLaterTiers = 0;
        for (int path = 0; path < util::Constants::pathCount; ++path) {
            const UpgradeModel* next = NextUpgrade(towerId, path);
            // Asks whether the player can acquire it now, whether or not he has seen it; the count
            // below is about news alone. A tower can thus have the one look without the other.
            canAcquire |= CanAcquireUpgrade(towerId, next);
            if (!IsNewToUnlock(towerId, next)) continue;
            if (next->tier == 0) hasNewFirstTier = true;
            else ++newLaterTiers;
        }
        // Two paths with a new tier 0 and a third with a new tier 2 give 1 + 1 = 2.
        const int newCount = hasNewFirstTier + newLaterTiers;
        looks->SetBool("CanAcquire", canAcquire);
        seenImage->SetActive(newCount > 0);
        seenCountText->SetText(newCount);
    }

    Text towerId;
    Weak<TowerImageLoader> packet;
    Weak<Label> towerName, xpAmount, seenCountText;
    Weak<Object> lockedImage, seenImage;
    Weak<Animator> looks;
};

// The tabs and the two rows of towers. Taps, swipes and the return from the upgrade screen all end
// in Refresh, which alone sets currentSet and so keeps tab and rows in step.
class VezadoSelectTransition final : public Component {
public:
    COMPONENT(VezadoSelectTransition, Component)

    void Refresh(int set) {
        currentSet = set;
        // Silent, because VezadoGroupButton answers a toggle's event with GotoTowerSet, which
        // would come back here and build the rows again. A set outside the list of toggles throws.
        towerSetToggles.at(set)->SetOnSilently(true);
        UpdateTowers();
    }

    void GotoTowerSet(Text towerSet) {
        // A name that is no set leaves the present tab and just builds it anew.
        const auto found = std::ranges::find(TowerSets, towerSet.View());
        Refresh(found == std::end(TowerSets) ? currentSet : static_cast<int>(found - TowerSets));
    }

private:
    static constexpr int kSets = std::size(TowerSets);
    static constexpr std::size_t kRowLength = 5;         // with packets of full size
    static constexpr std::size_t kLengthBesideHint = 3;  // of the lower row

    void OnWake() override { Refresh(0); }

    void OnEnable() override {
        StartRoutine(
            TouchGesture(gestureSetting).CheckHorizontalSwipes([this] { NextPage(); }, [this] { PrevPage(); }));
    }

    void NextPage() { Refresh((currentSet + 1) % kSets); }
    // Adding the number of sets first keeps the left side from going below zero: of four sets, 0
    // leads to (0 + 4 - 1) % 4 = 3.
    void PrevPage() { Refresh((currentSet + kSets - 1) % kSets); }

    void UpdateTowers() {
        // At once, so that the old buttons do not stand beside the new ones in the same row.
        for (const Weak<Object>& row : rows) row->DestroyChildrenNow();
        const std::vector<const TowerModel*> selectedTowers = TowersOfSet(TowerSets[currentSet]);
        const std::size_t count = selectedTowers.size();
        // The upper row takes one more than half, but at most five, unless half of them needs more
        // room. 6 towers make 4 and 2, 9 make 5 and 4, and 12 make 6 and 6.
        const std::size_t topRow = std::max(std::min(count / 2 + 1, kRowLength), (count + 1) / 2);
        // The comparison serves as the index: 0 is the upper row and 1 the lower. The growing
        // delay lets the buttons appear one after another.
        for (std::size_t i = 0; i < count; ++i)
            AddButton(selectedTowers[i]->baseId, *rows.at(i >= topRow), static_cast<float>(i) * secondsBetweenButtons);
        // Stays 1 up to five in the upper row; six shrink both rows to 5/6, so that they keep the
        // width of five.
        const float size = static_cast<float>(kRowLength) / static_cast<float>(std::max(topRow, kRowLength));
        for (const Weak<Object>& row : rows) row->SetLocalScale({size, size, 1});
        // With 8 towers the lower row holds 3 and this is shown; with 9 it holds 4 and there is no
        // room.
        besideShortRow->SetActive(count <= topRow + kLengthBesideHint);
        hint->SetKey(std::ranges::all_of(selectedTowers, IsUnlocked) ? "Towers Hint" : "Towers Locked Hint");
    }

    void AddButton(Text towerId, Object& row, float delay) {
        Object& button = towerButton->Instantiate(towerId, row);
        // Set before the restart, so that the animation begins anew with the delay of this button.
        button.Require<Animator>().delay = delay;
        button.Require<Animator>().Restart();
        button.Require<VezadoButton>().Init(towerId);
        Listen(button.Require<Button>().onClick, [this, towerId] { ShowUpgrades(towerId); });
    }

    // The upgrade screen comes back to this tab.
    void ShowUpgrades(Text towerId) {
        // The order matters: while a screen change is under way the upgrade screen is not even
        // asked, and if it refuses, this screen stays open.
        if (UiScreen::IsBusy() || !UpgradeScreen::instance->Show(towerId)) return;
        UpgradeScreen::instance->vezadoSet = currentSet;
        ScreenTransition& screen = GetObject().Require<ScreenTransition>();
        screen.destroysOnClose = true;
        screen.Close();
    }

    std::vector<Weak<Toggle>> towerSetToggles;
    std::vector<Weak<Object>> rows;
    Weak<Object> towerButton, besideShortRow;
    Weak<Label> hint;
    TouchGesture::GestureSettings gestureSetting;
    float secondsBetweenButtons = 0;
    // Index into TowerSets and into towerSetToggles, which must therefore have the same order.
    int currentSet = 0;
};

// A tab. Its picture is grey until the player has a tower of its set.
class VezadoGroupButton final : public Component {
public:
    COMPONENT(VezadoGroupButton, Component)

private:
    void OnWake() override {
        // Looked up once, on waking. A set without towers counts as locked too.
        SetLocked(std::ranges::none_of(TowersOfSet(groupName), IsUnlocked));
        Listen(GetObject().Require<Toggle>().onValueChanged, [this](bool isOn) {
            // Changing tabs also switches a toggle off, and that event must not bring its set
            // back.
            if (isOn) GetObject().FindAbove<VezadoSelectTransition>()->GotoTowerSet(groupName);
        });
    }
    void SetLocked(bool locked) { icon->grey = locked; }

    Text groupName;
    Weak<Image> icon;
};

// Beside the way to this screen: it says when a tower can learn something that the player has not seen yet.
class TowersButtonChecker final : public Component {
public:
    COMPONENT(TowersButtonChecker, Component)

private:
    // Looked up whenever the object is enabled, and the search ends at the first news. It uses the
    // same two tests as the count on the tower buttons, so the mark and those counts agree.
    void OnEnable() override { newUpgrades->SetActive(std::ranges::any_of(TowerSets, &HasNews)); }

    static bool HasNews(Text towerSet) {
        return std::ranges::any_of(TowersOfSet(towerSet), [](const TowerModel* tower) {
            for (int path = 0; path < util::Constants::pathCount; ++path) {
                if (IsNewToUnlock(tower->baseId, NextUpgrade(tower->baseId, path))) return true;
            }
            return false;
        });
    }

    Weak<Object> newUpgrades;
};

}  // namespace

DEFINE_COMPONENT(VezadoButton) { FIELDS(packet, towerName, xpAmount, seenCountText, lockedImage, seenImage, looks); }
DEFINE_COMPONENT(VezadoGroupButton) { FIELDS(groupName, icon); }
DEFINE_COMPONENT(TowersButtonChecker) { FIELDS(newUpgrades); }
DEFINE_COMPONENT(VezadoSelectTransition) {
    FIELDS(towerSetToggles, rows, towerButton, besideShortRow, hint, gestureSetting, secondsBetweenButtons);
}

// Waking shows the first set; the Refresh given here then moves on to the one asked for, which
// must be a valid index.
void ReturnToTowerSelect(int towerSet) {
    UiScreen::TransitionTo("VezadoSelectUI", WhenOpen(&VezadoSelectTransition::Refresh, towerSet));
}

}  // namespace app
