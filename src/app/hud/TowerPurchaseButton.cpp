/*
 * Presents one tower in the shop, with its price, count, lock state and a hint at upgrades.
 * SetTower binds the button to a tower and Clear lets go of it, so that pooled objects can change
 * towers. Events raise flags, and Update recomputes what they stand for, works out the lock state
 * and leaves the drawing to virtual methods. The class at the end draws the button as a seed
 * packet. A press primes the tower if it is available, and the two dragging methods mark it as
 * taken meanwhile.
 */
#include "app/hud/TowerPurchaseButton.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/Hud.h"
#include "app/hud/ShopMenu.h"
#include "app/progression/UpgradePaths.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/CashText.h"
#include "widgets/TowerImages.h"

namespace app {

using models::TowerModel;
using models::UpgradeModel;
using util::Ref;
using enum TowerPurchaseLockState;

DEFINE_COMPONENT(TowerPurchaseButton) {}

TowerPurchaseButton::TowerPurchaseButton() = default;
TowerPurchaseButton::~TowerPurchaseButton() = default;

void TowerPurchaseButton::SetTower(ShopMenu& shop, Ref<TowerModel> towerModel, bool showsCount, bool isHero,
                                   int index) {
    shopMenu = shop;
    baseTowerModel = std::move(towerModel);
    showTowerCount = showsCount;
    hero = isHero;
    buttonIndex = index;
    // Reads the base model and the hero flag, as FindUpgrades does, so both have to be set by now.
    // UpdateIcon in turn needs the result.
    skinnedTowerModel = FindSkinnedModel();
    FindUpgrades();
    // A pooled button still holds the cost and looks of its last tower, so the next Update has to
    // work out everything.
    cashChanged = costChanged = xpChanged = upgradesChanged = unlocksChanged = towerCountsChanged = true;
    UpdateTowerDisplay();
    StopHighlight();
    UpdateIcon();
}

// A null base model marks the button as empty: Update and ButtonActivated then do nothing.
void TowerPurchaseButton::Clear() {
    baseTowerModel = skinnedTowerModel = nullptr;
    pathUpgrades = {};
    towerBeingDragged = false;
}

TowerModel* TowerPurchaseButton::GetBaseTowerModel() const { return baseTowerModel.Get(); }

// Null means that the base model's icon will do. An override from the bridge comes first, even for
// a tower that is no hero. After that only a hero can have a skinned model, and one equal to the
// base model counts as none.
Ref<TowerModel> TowerPurchaseButton::FindSkinnedModel() const {
    const Text baseId = baseTowerModel->baseId;
    if (TowerModel* headStart = Bridge().GetHeroOverride(baseId)) return Bridge().CheckForSkinData(*headStart);
    if (!hero) return nullptr;
    Ref<TowerModel> skinned = Bridge().CheckForSkinData(*Bridge().Model().GetTowerWithName(baseId));
    return skinned->IsEqual(baseTowerModel.Get()) ? nullptr : skinned;
}

void TowerPurchaseButton::FindUpgrades() {
    pathUpgrades = {};
    // Without paths HasUpgradeToBuy is false for a hero.
    if (hero) return;
    for (int path = 0; path < std::ssize(pathUpgrades); ++path) {
        for (const UpgradeStep& step : StepsOfPath(Bridge().Model(), baseTowerModel->baseId, path))
            pathUpgrades[path].emplace_back(&step.upgrade);
    }
}

bool TowerPurchaseButton::HasUpgradeToBuy() const {
    const player::KavuPlayer& player = CurrentPlayer();
    // Looks only at the first upgrade on each path that the player does not have. With the first
    // two owned that is the third, and a finished path is passed over. One path with something new
    // is enough.
    return std::ranges::any_of(pathUpgrades, [&](const auto& path) {
        const auto next = std::ranges::find_if(path, [&](auto& upgrade) { return !player.HasUpgrade(upgrade->name); });
        return next != path.end() && IsNewToUnlock(baseTowerModel->baseId, next->Get());
    });
}

// The first reason that applies wins, so the order matters. Cash comes last: NotEnoughCash says
// that nothing but the price is in the way.
TowerPurchaseLockState TowerPurchaseButton::GetLockedState() const {
    if (towerBeingDragged) return TowerBeingDraggedAlready;
    const player::KavuPlayer& player = CurrentPlayer();
    if (hero ? !player.HasUnlockedHero(baseTowerModel->baseId) : !player.HasUnlockedTower(baseTowerModel->name))
        return HasntBeenAquired;
    if (hero ? InGame::instance->lockHeroPurchases : InGame::instance->lockTowerPurchases) return PurchasesLocked;
    if (!Bridge().HasTowerInventory(*baseTowerModel)) return TowerInventoryLocked;
    // Uses the cost that Update last fetched. Cash equal to the cost is enough: 200 buys a tower
    // for 200.
    return Bridge().GetCash() < cost ? NotEnoughCash : Available;
}

bool TowerPurchaseButton::ButtonActivated() {
    if (!baseTowerModel || GetLockedState() != Available) return false;
    InGame::instance->im->PrimeTower(*this, *baseTowerModel);
    return true;
}

void TowerPurchaseButton::StartDragging() {
    // From here on GetLockedState reports the drag before anything else, so another press cannot
    // prime the tower again.
    towerBeingDragged = true;
    shopMenu->Select(this);
}

// If something changed during the drag, the button has shown the tower as taken. If the placement is cancelled nothing
// else changes, so the button has to look again.
void TowerPurchaseButton::StopDragging() {
    towerBeingDragged = false;
    // This flag leads to ShowLockState without fetching the price or the count again.
    unlocksChanged = true;
}

void TowerPurchaseButton::Select() { shopMenu->Select(this); }

void TowerPurchaseButton::ShowDetails(bool byDoubleClick) {
    InGame::instance->ShowUpgradeTree(*baseTowerModel, byDoubleClick);
}

void TowerPurchaseButton::Update() {
    if (!baseTowerModel) return;
    if (towerCountsChanged) UpdateTowerCounts();
    if (costChanged) {
        // Has to be fetched before ShowLockState, which compares it with the cash. The other way
        // round, a new price would be shown with the verdict on the old one.
        cost = Bridge().GetTowerCost(*baseTowerModel);
        UpdateTowerCost();
    }
    // Needs no flag, because it measures time and must run in each frame.
    AdvanceTimers();
    if (xpChanged || upgradesChanged) CheckUpgrades();
    if (unlocksChanged || cashChanged || towerCountsChanged || costChanged) ShowLockState();
    // Lowered together at the end, since the flags for cost and count are each read twice above.
    cashChanged = costChanged = xpChanged = upgradesChanged = unlocksChanged = towerCountsChanged = false;
}

void TowerPurchaseButton::ShowLockState() {
    switch (GetLockedState()) {
        // Returns before CheckUnlockAnimation, which would take the flag that SetLocked has just
        // raised for a fresh unlock.
        case HasntBeenAquired: return SetLocked();
        case Available: SetAvailable(); break;
        case NotEnoughCash: SetNotEnoughCash(); break;
        default: SetUnavailable(); break;
    }
    CheckUnlockAnimation();
}

namespace {

// The defaults are a grey packet with nothing on it, so each state names only what differs.
// NotEnoughCash, for one, adds the price and stays grey.
struct PacketLook {
    bool isGrey = true, hasPrice = false, hasPadlock = false, isPlaced = false;
};

// A seed packet.
class StandardTowerPurchaseButton final : public TowerPurchaseButton {
public:
    COMPONENT(StandardTowerPurchaseButton, TowerPurchaseButton)

    void StartDragging() override {
        Base::StartDragging();
        icon->SetActive(false);
    }
    void StopDragging() override {
        Base::StopDragging();
        icon->SetActive(true);
    }
    void Highlight() override { ShowSelected(true); }
    void StopHighlight() override { ShowSelected(false); }

private:
    void OnWake() override {
        // ShowLook and UpdateTowerCounts overwrite these colours, so the ones set at the start are
        // kept to go back to.
        costColor_ = towerCostText->GetColor();
        countColor_ = towerCountText->GetColor();
    }

    void ShowSelected(bool isSelected) {
        highlight->SetActive(isSelected);
        if (unlockAnimator) unlockAnimator->SetBool("Selected", isSelected);
    }

    // Only chooses the background; ShowLook puts it on the packet with the next lock state.
    void UpdateTowerDisplay() override {
        locked = false;  // that was about the tower which this button showed before
        if (const Sprite* packet = TowerContainerSpritesAsset::instance->standard.GetSprite(baseTowerModel->towerSet))
            backgroundSprite = packet;
    }

    void UpdateIcon() override {
        icon->SetSprite(GetSprite((skinnedTowerModel ? skinnedTowerModel : baseTowerModel)->icon));
        // Clear ends a drag without calling StopDragging, so a reused button may still have its
        // icon hidden.
        icon->SetActive(true);
    }

    void UpdateTowerCounts() override {
        const int remaining = Bridge().GetTowerInventoryRemaining(*baseTowerModel);
        // Even when the shop shows counts, a tower with 1000 or more remaining goes without one.
        // At 0 the badge stays, in grey.
        towerCountIcon->SetActive(showTowerCount && remaining < ShopMenu::ConsiderInfinite);
        towerCountIcon->grey = remaining <= 0;
        towerCountText->SetText(util::ToGrouped(remaining));
        towerCountText->SetColor(remaining > 0 ? countColor_ : notEnoughCashTextColor);
    }

    void UpdateTowerCost() override {
        if (cost > 0) return towerCostText->SetText(CashText(cost));
        const int free = Bridge().GetFreeTowerCount(*baseTowerModel);
        // Reached when the cost is 0 or less. Three free towers read as "Free x3", a single one
        // just as "Free".
        towerCostText->SetText(GetText("Free") + (free > 1 ? " x" + std::to_string(free) : ""));
    }

    void CheckUpgrades() override { upgradeAailableIcon->SetActive(HasUpgradeToBuy()); }

    void SetAvailable() override { ShowLook({.isGrey = false, .hasPrice = true}); }
    void SetNotEnoughCash() override { ShowLook({.hasPrice = true}); }
    // Asks for the state again, because several states end up here. Only a hero with no inventory
    // left looks placed, not one that is being dragged or whose purchase is locked.
    void SetUnavailable() override { ShowLook({.isPlaced = hero && GetLockedState() == TowerInventoryLocked}); }
    void SetLocked() override {
        ShowLook({.hasPadlock = true});
        locked = true;
    }

    void CheckUnlockAnimation() override {
        // The exchange lowers the flag even without an animator, so one unlock is presented at
        // most once. A tower that was not shown as locked before gets no animation.
        if (!std::exchange(locked, false) || !unlockAnimator) return;
        unlockAnimator->SetTrigger("Unlock");
        shopMenu->PresentTower(buttonIndex);
    }

    void ShowLook(PacketLook look) {
        icon->grey = look.isGrey;
        // The icon is greyed by a flag, but the background by a sprite of its own.
        bg->SetSprite(look.isGrey ? greySprite : backgroundSprite);
        towerCostText->SetActive(look.hasPrice);
        towerCostText->SetColor(look.isGrey ? notEnoughCashTextColor : costColor_);
        lockedIcon->SetActive(look.hasPadlock);
        placedIcon->SetActive(look.isPlaced);
    }

    Weak<Image> bg, icon, towerCountIcon;
    Weak<Label> towerCostText, towerCountText;
    Weak<Object> upgradeAailableIcon, lockedIcon, placedIcon, highlight;
    Weak<Animator> unlockAnimator;
    const Sprite *backgroundSprite = nullptr, *greySprite = nullptr;
    engine::Color notEnoughCashTextColor = engine::Color::black, costColor_, countColor_;
    bool locked = false;  // it was last shown as not acquired
};

DEFINE_COMPONENT(StandardTowerPurchaseButton) {
    FIELDS(bg, icon, towerCountIcon, towerCostText, towerCountText, upgradeAailableIcon, lockedIcon, placedIcon,
           highlight, notEnoughCashTextColor, backgroundSprite, greySprite);
    OPTIONAL_FIELDS(unlockAnimator);
}

}  // namespace
}  // namespace app
