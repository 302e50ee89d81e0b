/*
 * Sells powers and shows the insta towers that the player holds, in three views of one screen:
 * powers, tower types, and the collection of one type. Show builds the power buttons and then
 * calls ShowView, which activates the view that two flags select. Switching on a power's toggle
 * raises an event that sets selectedPowerModel, and a purchase acts on that. Counts are refreshed
 * when the types view appears, and stepping between collections uses them to skip types without
 * towers. The collection is filled over several frames by a routine kept in `loading`, which is
 * stopped when the view or the type changes.
 */
#include "app/menus/PowersSelectScreen.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "app/game/InGame.h"
#include "app/menus/AcornButton.h"
#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "app/progression/AchievementManager.h"
#include "app/progression/AnalyticsManager.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/game/GameModel.h"
#include "models/game/ShopModels.h"
#include "models/powers/PowerModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "util/TextFormat.h"
#include "widgets/screens/WallAndHeader.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using models::PowerModel;

using HeldTower = player::InstaTowerGroup::value_type;

// The highest tier first, then the earlier path, then the most upgrades in all.
bool SortByTier(const HeldTower& a, const HeldTower& b) {
    // Tuples compare from left to right in ascending order, so tier and total are negated to put
    // larger values first. A highest tier of 4 ranks as -4, before -3. With tier and path equal, 6
    // upgrades in all come before 5.
    const auto rank = [](const player::InstaTowerModel& tower) {
        return std::tuple(-tower.GetHighestTier().tier, tower.GetHighestTier().path, -tower.GetTotalUpgrades());
    };
    return rank(*a) < rank(*b);
}

// Sorts a copy of the group, so the order in which the player holds the towers is untouched. The
// sort is stable: towers of equal rank keep that order.
player::InstaTowerGroup SortedInstaTowers(Text baseTowerId) {
    player::InstaTowerGroup held = CurrentPlayer().HeldInstaTowers(baseTowerId);
    std::ranges::stable_sort(held, SortByTier);
    return held;
}

struct TypeCount {
    int count = 0;
    bool isNew = false;  // any of them
};

// Adds up quantities, not forms: two forms held 2 and 3 times give 5. It only reads isNew, so
// counting does not use up the badge.
TypeCount GetTypeCount(Text vezadoType) {
    TypeCount total;
    for (const HeldTower& tower : SortedInstaTowers(vezadoType)) {
        total.count += tower->Quantity();
        total.isNew |= tower->isNew;
    }
    return total;
}

class InstaTowerDisplay final : public Component {
public:
    COMPONENT(InstaTowerDisplay, Component)

    void Init(Text towerBaseId, player::InstaTowerModel& held) {
        // The three tiers select the exact form, whose own tower set and icon are shown.
        const models::TowerModel* form = GameData().GetTower(towerBaseId, held.tiers[0], held.tiers[1], held.tiers[2]);
        bg->SetSprite(TowerContainerSpritesAsset::instance->standard.GetSprite(form->towerSet));
        icon->SetSprite(GetSprite(form->instaIcon));
        pathsTxt->SetText(fmt::format("{}", fmt::join(held.tiers, "-")));
        countCont->SetActive(held.Quantity() > 1);
        countTxt->SetText(held.Quantity());
        // Clears the flag while showing it, so the badge appears once. The type's badge goes too,
        // once no other form of it is new.
        newNotify->SetActive(std::exchange(held.isNew, false));
    }

private:
    Weak<Image> bg, icon;
    Weak<Label> pathsTxt, countTxt;
    Weak<Object> countCont, newNotify;
};

}  // namespace

// One tower type in the list. Its `count` is kept as well as shown, because StepCollection reads
// it to find the next type that has towers.
class InstaTowerTypeDisplay final : public Component {
public:
    COMPONENT(InstaTowerTypeDisplay, Component)

    void Init(Text baseId) {
        baseTowerID = baseId;
        packet->Load(baseId, false, true);
        nameTxt->SetKey(baseId);
    }

    void UpdateCount(int num) {
        count = num;
        countCont->SetActive(count > 0);
        countTxt->SetText(count);
        // A type without towers cannot be opened, so a collection opened from here has something
        // to show.
        GetObject().Require<Button>().SetInteractable(count > 0);
    }

    void ShowNotify(bool isNew) { newNotify->SetActive(isNew); }

    Text baseTowerID;
    int count = 0;

private:
    Weak<TowerImageLoader> packet;
    Weak<Label> nameTxt, countTxt;
    Weak<Object> countCont, newNotify;
};

// One power in the list. It holds a plain pointer to its model, so the screen's `powers` must keep
// that model alive as long as the button is used.
class PowerSelectButton final : public Component {
public:
    COMPONENT(PowerSelectButton, Component)

    void SetPower(const PowerModel& power) {
        powerModel = &power;
        icon->SetSprite(GetSprite(power.icon));
        powerNameText->SetText(power.GetTitle(Context().texts));
        UpdatePowerDisplay(false);
    }

    void UpdatePowerDisplay(bool afterPurchase) {
        player::PowerData* held = CurrentPlayer().GetPowerData(powerModel->name);
        // The order matters: `held` is null if the player has no record of the power, and the flag
        // is cleared before `afterPurchase` is looked at. A purchase therefore shows no badge and
        // leaves none for later.
        newNotify->SetActive(held && std::exchange(held->isNew, false) && !afterPurchase);
        powerCountIcon->SetActive(held && held->Quantity() > 0);
        powerCountText->SetText(util::ToGrouped(held ? held->Quantity() : 0));
    }

    const PowerModel* powerModel = nullptr;
    util::Event<PowerSelectButton&> OnSelect;

private:
    void ToggleChanged(bool isOn) {
        // Toggles also report being switched off; only switching on selects a power.
        if (isOn) OnSelect.Raise(*this);
    }

    Weak<Image> icon;
    Weak<Label> powerNameText, powerCountText;
    Weak<Object> powerCountIcon, newNotify;
};

DEFINE_COMPONENT(InstaTowerDisplay) { FIELDS(bg, icon, pathsTxt, countTxt, countCont, newNotify); }
DEFINE_COMPONENT(InstaTowerTypeDisplay) { FIELDS(packet, nameTxt, countTxt, countCont, newNotify); }
DEFINE_COMPONENT(PowerSelectButton) {
    FIELDS(icon, powerNameText, powerCountText, powerCountIcon, newNotify);
    ACTION(ToggleChanged);
}

DEFINE_COMPONENT(PowersSelectScreen) {
    FIELDS(powersObject, powerButtonsContainer, powerButton, selectedPowerIcon, selectedPowerTitleText,
           selectedPowerDescriptionText, selectedPowerQuantityText, purchaseButton, switchViewObject,
           switchViewBtnNotify, switchViewBtnTxt);
    FIELDS(instaTypeObject, instaTypeContainer, typeDisplay, noInstas, instaCollectionObject, instaContainer,
           instaDisplay, subTitleTxt, collector, gestureSetting);
    ACTION(BackClicked);
    ACTION(SwitchView);
    ACTION(PurchaseSelectedPower);
    ACTION(LeftClicked);
    ACTION(RightClicked);
}

// Defaulted here, where PowerSelectButton and InstaTowerTypeDisplay are complete types.
PowersSelectScreen::PowersSelectScreen() = default;

PowersSelectScreen::~PowersSelectScreen() = default;

void PowersSelectScreen::OnEnable() {
    // Swipes call the same handlers as the left and right actions.
    StartRoutine(
        TouchGesture(gestureSetting).CheckHorizontalSwipes([this] { LeftClicked(); }, [this] { RightClicked(); }));
}

void PowersSelectScreen::Show(Text selectedPower, bool mainMenu) {
    fromMainMenu = mainMenu;
    EnableAccessToInstaTowers(mainMenu);
    ShowScreen(selectedPower, !mainMenu);
    ShowView();
}

// Buttons and their listeners must exist first, since switching a toggle on is what selects the
// power and fills in its details. Without a wanted power the first is taken; a name that is not
// found selects nothing.
void PowersSelectScreen::ShowScreen(Text selectedPower, bool inGame) {
    SetupPowerButtons(inGame);
    const PowerSelectButton* wanted = selectedPower ? FindPowerButton(selectedPower) : powerButtons.at(0).Get();
    if (wanted) wanted->GetObject().Require<Toggle>().SetOn(true);
}

void PowersSelectScreen::SetupPowerButtons(bool inGame) {
    // During a match the powers come from the match's own model, otherwise from the player's
    // profile and knowledge. Either way the references stay in `powers`, which the buttons' plain
    // pointers rely on.
    if (inGame) powers.assign(Bridge().Model().powers.begin(), Bridge().Model().powers.end());
    else powers = PowersForSale();
    for (const util::Ref<PowerModel>& power : powers) {
        auto& button = powerButton->Instantiate(power->name, *powerButtonsContainer).Require<PowerSelectButton>();
        button.SetPower(*power);
        Listen(button.OnSelect, &PowersSelectScreen::PowerButton_OnSelect);
        powerButtons.emplace_back(&button);
    }
}

void PowersSelectScreen::SwitchView() {
    showingPowers = !showingPowers;
    // Leaving for the powers also leaves the collection, so switching back arrives at the types.
    showingInstaCollection = false;
    ShowView();
}

// Toggles, so it serves both for opening a collection and for going back. Moving from one
// collection to another must not go through it.
void PowersSelectScreen::SwitchFromTypeToCollectionView() {
    showingInstaCollection = !showingInstaCollection;
    ShowView();
}

void PowersSelectScreen::ShowView() {
    // The types view has no flag of its own: it is what remains when both others are off.
    const bool showingTypes = !showingPowers && !showingInstaCollection;
    powersObject->SetActive(showingPowers);
    instaTypeObject->SetActive(showingTypes);
    instaCollectionObject->SetActive(showingInstaCollection);
    switchViewBtnTxt->SetKey(showingPowers ? "Insta Vezados UI Visibility" : "HS Powers");
    // The button leads to the insta towers only while powers are shown, so only then does it
    // announce new ones.
    switchViewBtnNotify->SetActive(showingPowers && CurrentPlayer().AnyNewInstaTowers());
    // Ends a collection that is still being filled, so no more towers are created once it is
    // hidden.
    if (!showingInstaCollection) loading.Stop();
    // Counts again at each return, because opening a collection has cleared isNew on the towers it
    // showed.
    if (showingTypes) UpdateTypesCounts();

    CommonPanel& header = GetObject().Require<CommonPanel>();
    header.locHeading = showingPowers ? "HS Powers" : "Insta Vezados UI Visibility";
    header.showVezadoMoney = showingPowers;
    header.Show();
}

void PowersSelectScreen::BackClicked() {
    if (UiScreen::IsBusy()) return;
    // From a collection, back leads only to the types; the screen stays open.
    if (showingInstaCollection) return SwitchFromTypeToCollectionView();
    // Showing powers and towers has cleared their isNew flags, so there is something to save even
    // without a purchase.
    CurrentPlayer().Save();
    UiScreen& navigator = GetObject().Require<UiScreen>();
    if (fromMainMenu) navigator.CloseAndTransitionTo("HomeScreen");
    else navigator.ReturnToMatch();
}

PowerSelectButton* PowersSelectScreen::FindPowerButton(Text power) const {
    const auto found = std::ranges::find(powerButtons, power, [](const auto& one) { return one->powerModel->name; });
    return found == powerButtons.end() ? nullptr : found->Get();
}

// Finds the button by the power's name; null while nothing is selected.
PowerSelectButton* PowersSelectScreen::GetSelectedPowerButton() const {
    return selectedPowerModel ? FindPowerButton(selectedPowerModel->name) : nullptr;
}

void PowersSelectScreen::PowerButton_OnSelect(PowerSelectButton& button) {
    selectedPowerModel = button.powerModel;
    DisplayPower(*selectedPowerModel);
}

void PowersSelectScreen::DisplayPower(const PowerModel& power) {
    selectedPowerIcon->SetSprite(GetSprite(power.icon));
    selectedPowerTitleText->SetText(power.GetTitle(Context().texts));
    selectedPowerDescriptionText->SetText(power.GetDescription(Context().texts));
    purchaseButton->SetPrice(power.cost);
    selectedPowerQuantityText->SetText(Context().texts.Format("Powers Buy", power.quantity));
}

void PowersSelectScreen::PurchaseSelectedPower() {
    if (!selectedPowerModel || UiScreen::IsBusy()) return;
    const PowerModel& power = *selectedPowerModel;
    // CanPay shows its own popup on failure, so nothing more is needed here.
    if (!CanPay(power.cost)) return;
    CurrentPlayer().SpendVezadoMoney(power.cost, "Power:" + power.name);
    CurrentPlayer().AddPower(power.name, power.quantity);
    AnalyticsManager::instance->GetPower(power.name, 1, power.cost, player::LootFrom::powerSelect);
    // Comes after AddPower, to show the new quantity, and before Save, because it also clears
    // isNew. The button is there because the selected model came from one.
    GetSelectedPowerButton()->UpdatePowerDisplay(true);
    CurrentPlayer().Save();
    AchievementManager::instance->UpdateWithPlayerData(true);
    EventSounds::instance->PlayCollectLootSound();
}

void PowersSelectScreen::LoadTypes() {
    for (const auto& entry : GameData().towerSet) {
        // Entries without a tower model get no display.
        if (!GameData().GetTowerFromId(entry->towerId)) continue;
        Object& type = typeDisplay->Instantiate(entry->towerId, *instaTypeContainer);
        Listen(type.Require<Button>().onClick,
               [this, index = static_cast<int>(typeDisplayList.size())] { ShowCollectionFromType(index); });
        typeDisplayList.emplace_back(&type.Require<InstaTowerTypeDisplay>())->Init(entry->towerId);
    }
}

void PowersSelectScreen::UpdateTypesCounts() {
    // The displays are created when the types are first shown and reused after that.
    if (typeDisplayList.empty()) LoadTypes();
    for (const Weak<InstaTowerTypeDisplay>& type : typeDisplayList) {
        const TypeCount held = GetTypeCount(type->baseTowerID);
        type->UpdateCount(held.count);
        type->ShowNotify(held.isNew);
    }
    noInstas->SetActive(!CurrentPlayer().HasInstaTower());
}

void PowersSelectScreen::ShowCollectionFromType(int index) {
    // Switches the view first, which sets the flag that StepCollection checks.
    SwitchFromTypeToCollectionView();
    ShowCollection(index);
}

void PowersSelectScreen::ShowCollection(int index) {
    pageIndex = index;
    const Text type = typeDisplayList[index]->baseTowerID;
    subTitleTxt->SetKey(type);
    collector->Load(type, false, true);
    // Two routines must not fill the same container, so the one for the previous type is stopped
    // before the next starts.
    loading.Stop();
    loading = StartRoutine(LoadInstaTowers(type));
}

// Up to three are shown larger, in one row beside the packet of their tower.
void PowersSelectScreen::FitInstaTowers(int count) {
    constexpr float kLarger = 1.4f, kTop = 100;
    constexpr int kColumns = 4;
    using enum engine::LayoutGroup::Justify;
    auto& grid = instaContainer->Require<engine::Grid>();
    // Remembers the normal cell size before it is first changed; a width of 0 means not yet
    // stored. Scaling grid.cell itself would enlarge it again with each small collection.
    if (cellOfMany.x == 0) cellOfMany = grid.cell;
    const bool isFew = count < kColumns;
    grid.cell = isFew ? cellOfMany * kLarger : cellOfMany;
    // Three towers get three columns and cells 1.4 times as large; four or more get four columns
    // at normal size. The minimum of 1 keeps an empty collection from asking for zero columns.
    grid.columns = isFew ? std::max(count, 1) : kColumns;
    grid.justify = isFew ? center : start;
    grid.padding.top = isFew ? kTop : grid.padding.bottom;
}

// A few in each frame: there are dozens of forms.
Routine PowersSelectScreen::LoadInstaTowers(Text type) {
    constexpr std::size_t kPerFrame = 7;
    // Removes the previous type's towers at once, before the first wait, so that old and new never
    // stand side by side.
    instaContainer->DestroyChildrenNow();
    const player::InstaTowerGroup held = SortedInstaTowers(type);
    FitInstaTowers(static_cast<int>(held.size()));
    for (std::size_t i = 0; i < held.size(); ++i) {
        // Waits before items 7, 14 and so on: 16 forms appear as 7, 7 and 2 over three frames.
        if (i > 0 && i % kPerFrame == 0) co_await async::NextFrame();
        instaDisplay->Instantiate(player::DigitsOf(held[i]->tiers), *instaContainer)
            .Require<InstaTowerDisplay>()
            .Init(type, *held[i]);
    }
}

// The type on show holds some, so this ends.
void PowersSelectScreen::StepCollection(int direction) {
    if (!showingInstaCollection) return;
    const int types = static_cast<int>(typeDisplayList.size());
    int index = pageIndex;
    // Adding `types` keeps the index from going negative: with 5 types, a step of -1 from 0 gives
    // (0 - 1 + 5) % 5 = 4. Types whose last count was 0 are passed over, and if no other type has
    // towers the search comes back to the current one.
    do { index = (index + direction + types) % types; } while (typeDisplayList[index]->count == 0);
    ShowCollection(index);
}

}  // namespace app
