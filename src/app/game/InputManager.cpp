/*
 * Turns a single pointer into selecting, hovering, placing towers, using powers and aiming custom
 * inputs. A menu first primes a model; once the pointer is over free map, CheckPrimes turns the
 * prime into a mode, and a release then acts on it. Towers, instas and powers that bring a tower
 * share placement mode, whose callback asks the simulation for the tower. Update drives this each
 * frame, and its order matters: press or release, cancelling, primes, placement, then the hold.
 * Leaving a mode also clears its prime, and while something is primed the map cannot be selected.
 */
#include "app/game/InputManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <fmt/format.h>

#include "app/boot/Game.h"
#include "app/game/CustomInput.h"
#include "app/game/InGame.h"
#include "app/hud/BuffIndicatorUi.h"
#include "app/hud/InstaTowers.h"
#include "app/hud/MatchButtons.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "app/hud/TowerSelectionMenu.h"
#include "app/lobby/UiCoopManager.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "display/scene/Scene.h"
#include "display/scene/VistaDisplayNode.h"
#include "engine/Input.h"
#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/powers/PowerModels.h"
#include "simulation/match/InputManager.h"
#include "util/Constants.h"
#include "widgets/popups/PopupScreen.h"
#include "widgets/screens/Ratio.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

// While nudging, the tower moves a third as far as the pointer, for fine placement.
constexpr float nudgeCursorMovementScale = 0.33f;
// Ten map units, squared so that distances can be compared without a root.
constexpr float nudgeCancelRadiusSquared = 100;
constexpr float kHoldSeconds = 0.4f;  // on the selected tower, until the menus over the map step aside
constexpr double kTwoClickSeconds = 3;
constexpr double kRefusalSeconds = 0.2;
constexpr float kRefusalWidth = 1.1f;                                // six pixels
constexpr engine::Color kRefusedOutline{0.969f, 0.337f, 0.416f, 1};  // melon

display::Scene& Display() { return *Game::instance->scene; }

// Gives null both for no thing and for a thing that is not a tower, so callers use it as a test
// too.
TowerHandle AsTower(const SelectableHandle& thing) {
    return std::dynamic_pointer_cast<bridge::TowerToSimulation>(thing);
}

// The caller keeps the result in a member; assigning another, or the null for no tower, lets go of
// the range shown before.
display::MeshList::Shown ShowRange(const TowerHandle& tower) {
    return tower ? Display().uiMeshes.Add(Bridge().GetRangeMeshes(*tower)) : nullptr;
}

display::MeshList::Shown ShowAlone(display::MeshList& list, const simulation::Mesh& mesh) {
    // The former area would otherwise stay beside the new one.
    list.Clear();
    return list.Add({mesh});
}

void DestroyGraphics(const std::vector<Weak<display::VistaDisplayNode>>& graphics) {
    for (const auto& node : graphics) {
        if (node) node->Destroy();
    }
}

}  // namespace

InputManager::InputManager(InGame& ig) : ig(ig) {}

InputManager::~InputManager() = default;

void InputManager::Init() {
    // The search reaches inactive objects too, for these buttons are hidden while nothing is being
    // placed.
    confirmPlacementBtn = ig.GetObject().FindBelow<ConfirmPurchaseButton>(engine::Reach::all);
    cancelPlacementBtn = ig.GetObject().FindBelow<CancelPurchaseButton>(engine::Reach::all);
}

Vector2 InputManager::GetCursorPosition() { return engine::Input::Current().PointerPosition(); }

Vector2 InputManager::ConstrainToWorld(Vector2 point) {
    using util::Constants;
    return {std::clamp(point.x, Constants::worldXMin, Constants::worldXMax),
            std::clamp(point.y, Constants::worldZMin, Constants::worldZMax)};
}

// Entering a mode asks with checkBlocker, but Update's test for leaving the map asks without it. A
// tower already in hand can thus pass over the blocker without being cancelled.
bool InputManager::IsCursorInWorld(bool checkBlocker) const {
    const Vector2 pixel = GetCursorPosition();
    return ig.scene->ContainsPoint(pixel) && !(checkBlocker && ig.blocker && ig.blocker->ContainsPoint(pixel));
}

bool InputManager::IsCursorFreeForPower() const {
    if (PowersMenu::instance->InsideMenuRect(GetCursorPosition())) return false;
    return IsCursorInWorld(true);
}

bool InputManager::IsCursorFreeForInsta() const {
    if (InstaTowersMenu::instaTowersInstance->InsideMenuRect(GetCursorPosition())) return false;
    return IsCursorInWorld(true);
}

bool InputManager::NotInAnyMode() const {
    // The primed models count as well as the modes, so a press that takes something from a menu
    // cannot also select on the map.
    return !towerModel && !powerModel && !instaModel && !customInput && !inPlacementMode;
}

// ---- the frame ------------------------------------------------------------------------------------------------------

void InputManager::Update() {
    if (!Bridge().HasInput()) return;
    // The last position is kept for nudging, which needs the distance moved since the frame
    // before.
    cursorPositionWorldLast = std::exchange(cursorPositionWorld, ig.GetWorldFromPointer(GetCursorPosition()));
    wasCursorInWorld = std::exchange(cursorInWorld, IsCursorInWorld(false));

    const engine::Input& input = engine::Input::Current();
    // WasPressed catches a click that begins and ends within one frame: it counts as down now and
    // as up in the next frame, so neither half is lost.
    const bool down = input.WasPressed(engine::PointerButton::left) || input.IsHeld(engine::PointerButton::left);
    if (down != cursorDown) down ? CursorDown() : CursorUp();
    cursorDown = down;
    // Must follow CursorDown, which may clear wasCursorInWorld to spare what this very press has
    // taken up.
    if (wasCursorInWorld && !cursorInWorld) CancelAllPlacementActions();
    CheckPrimes();

    // A power that brings a tower is in both modes, and placement then takes precedence.
    if (inPlacementMode) UpdatePlacement();
    else if (inPowerMode) PowersMenu::instance->UpdatePowerPlacer(GetCursorPosition(), CanUsePowerAtCursor());
    if (inCustomMode) customInput->UpdateCursorPosition(ig.GetVistaWorldFromCursor(), cursorInWorld);

    const bool hit = ig.HitScene(true);
    UpdateHold(hit && down && NotInAnyMode());
    Bridge().SetCursor(cursorPositionWorld.x, cursorPositionWorld.y, hit, selectionGrace > 0 || !NotInAnyMode());
}

void InputManager::UpdatePlacement() {
    if (cursorMode == CursorMode::Follow) towerPositionWorld = cursorPositionWorld;
    if (cursorMode == CursorMode::Nudge) {
        // When Nudge, a pointer move of 9 shifts the tower by about 3. Disengaged matches neither
        // case and leaves it where it is.
        const Vector2 moved = cursorPositionWorld - cursorPositionWorldLast;
        towerPositionWorld = ConstrainToWorld(towerPositionWorld + moved * nudgeCursorMovementScale);
    }
    simulation::PlacementQuery query =
        Bridge().QueryPlacementPosition(towerPositionWorld.x, towerPositionWorld.y, *placementModel);
    // Only the drawing shakes. towerPositionWorld stays put, so a click during the shake is tested
    // at the true place.
    const util::Vector3 shaken = query.position + util::Vector3(Shake(), 0, 0);
    for (const auto& node : placementGraphics) {
        if (node) node->SetPosition(shaken.ToDisplaySpace(true));
    }
    display::Scene::SetShaderColor(query.positionValid ? engine::Color::white : kRefusedOutline);
    UiCoopManager::instance->HidePlaceTowersHereContiner();
    // A place refused for another reason does not bring the co-op areas up.
    UiCoopManager::instance->ShowAreasWhilePlacing(!query.positionValid && !query.coopZonePlaceValid);

    BuffIndicatorUi::instance->Show(query, *placementModel);
    // Comes last because it moves the meshes out of the query that the lines above still read.
    placementMeshes = Display().uiMeshes.Add(std::move(query.meshes));
}

void InputManager::UpdateHold(bool isPressingMap) {
    if (isPressingMap) SetHovered(GetSelectionAtPointer());
    // Counts only while the pressed thing is the selected tower; sliding off it ends the hold just
    // as a release does.
    if (isPressingMap && hovered == selected && SelectedTower()) {
        downOnSelectionTimer += async::UnscaledDeltaTime();
        selectionGrace += async::UnscaledDeltaTime();
        // Up to 0.4 seconds the first test returns and the flag is untouched. The first frame
        // beyond that sets the flag and closes the menus; later frames find it set and return.
        if (downOnSelectionTimer <= kHoldSeconds || std::exchange(downOnSelectionTriggered, true)) return;
        HidePlacementBlockingUI();
        TowerSelectionMenu::instance->Close();
        return;
    }
    downOnSelectionTimer = 0;
    // Menus are brought back only if a hold had put them aside.
    if (!std::exchange(downOnSelectionTriggered, false)) return;
    ShowPlacementBlockingUI();
    TowerSelectionMenu::instance->Show();
}

void InputManager::CursorDown() {
    // A finger, a pen or a slow frame leaves the map and presses at once: that must not drop what the press takes up.
    if (!cursorInWorld && ignoreFirstUp) wasCursorInWorld = false;
    // Remembers where the press began, for SelectOnCursorUp compares it with the place of the
    // release.
    wasDownOnScene = NotInAnyMode() && ig.HitScene();
    downSelection = wasDownOnScene ? GetSelectionAtPointer() : nullptr;
    if (inPlacementMode && !Game::ClickAndDrop() && cursorMode == CursorMode::Disengaged) {
        // A new press near the waiting tower picks it up, and one farther off nudges it: 6 and 7
        // units away give 85, below 100, so Follow; 8 and 7 give 113, so Nudge.
        const Vector2 away = cursorPositionWorld - towerPositionWorld;
        cursorMode =
            away.x * away.x + away.y * away.y < nudgeCancelRadiusSquared ? CursorMode::Follow : CursorMode::Nudge;
    }
    // The local copy keeps the input alive if the call makes it leave custom mode, which empties
    // the member.
    if (const auto input = inCustomMode ? customInput : nullptr) input->CursorDown(IsCursorFreeForChoice());
}

void InputManager::CursorUp() {
    if (!cursorInWorld && !ignoreFirstUp) CancelAllPlacementActions();
    // Needs ignoreFirstUp as the press left it, so it runs before the flag is cleared.
    CheckPrimesOnCursorUp();
    ignoreFirstUp = false;
    selectionGrace = 0;

    if (NotInAnyMode() && ig.HitScene() && wasDownOnScene) SelectOnCursorUp();
    if (IsCursorFreeForChoice()) ActOnCursorUp();
    // Comes after the selecting, so that SetHovered recognises a tower just selected and leaves
    // its highlight on.
    SetHovered(nullptr);
}

// The click that answers a popup or a screen is not meant for the map below it.
bool InputManager::IsCursorFreeForChoice() const {
    return cursorInWorld && !PopupScreen::instance->WasPopupActiveLately() && !ig.IsCovered();
}

void InputManager::SelectOnCursorUp() {
    // Update runs UpdateHold after CursorUp, so the flag of a long hold still stands here. Without
    // this test its release would select the same tower again, which deselects it.
    if (!downOnSelectionTriggered) {
        const SelectableHandle under = GetSelectionAtPointer();
        // A tower counts wherever the press began. Any other thing counts only if press and
        // release met the same id, and empty ground clears the selection.
        const bool counts = AsTower(under) || (under && downSelection && downSelection->id() == under->id());
        SetSelected(counts ? under : nullptr);
        const std::optional<double> clickedInShopAt = std::exchange(clickedInShopAt_, std::nullopt);
        // A purchase let go off the map, followed within three seconds by a click on empty ground,
        // suggests a player who clicks twice instead of dragging. The time was cleared above, so
        // it is used once at most.
        if (!under && clickedInShopAt && async::RealTime() - *clickedInShopAt < kTwoClickSeconds)
            OnTriedTwoClicks.Raise();
    }
    OnSceneHit.Raise();
}

void InputManager::ActOnCursorUp() {
    const engine::Object* under = engine::Pointer::Current().Under();
    if (under && (under->FindAbove<CancelPurchaseButton>() || under->FindAbove<CancelActionButton>()))
        return CancelAllPlacementActions();
    if (inPlacementMode) {
        // With DropAndLock a release only sets the tower down, and placing is left to another call
        // of TryPlace. Disengaged then lets the next press pick it up or nudge it; with
        // ClickAndDrop it goes on following.
        if (!Game::DropAndLock()) TryPlace();
        if (!Game::ClickAndDrop()) cursorMode = CursorMode::Disengaged;
    } else if (inPowerMode) {
        if (!CanUsePowerAtCursor()) return Refuse(powerModel->name, cursorPositionWorld);
        UsePower(cursorPositionWorld);
        ExitPowerMode();
    } else if (const auto input = inCustomMode ? customInput : nullptr) {
        input->CursorUp(cursorPositionWorld);
    }
}

// ---- priming --------------------------------------------------------------------------------------------------------

void InputManager::PrimeTower(TowerPurchaseButton& button, models::TowerModel& tower) {
    // Must come before the assignments, for it clears the same members.
    CancelAllPlacementActions();
    clickedInShopAt_.reset();
    towerButton = button;
    towerModel = &tower;
    // The button is still down from the press on the shop, and that first release must not count
    // as letting go off the map.
    ignoreFirstUp = true;
}

void InputManager::PrimePower(PowerButton& button, models::PowerModel& power) {
    CancelAllPlacementActions();
    powerButton = button;
    powerModel = &power;
    ignoreFirstUp = true;
}

void InputManager::PrimeInsta(PowerButton& button, models::TowerModel& tower) {
    CancelAllPlacementActions();
    instaButton = button;
    instaModel = &tower;
    ignoreFirstUp = true;
}

void InputManager::PrimeCustomInput(std::shared_ptr<CustomInput> input) {
    // A tower may ask for a target as soon as it stands. Its placement is not over then, and must not be cancelled.
    if (!isPlacing_) CancelAllPlacementActions();
    // Needs no pointer over the map: the next CheckPrimes enters the mode.
    customInput = std::move(input);
}

void InputManager::CheckPrimes() {
    if (towerModel && !inTowerMode && IsCursorInWorld(true)) EnterTowerMode();
    if (powerModel && !inPowerMode && IsCursorFreeForPower()) EnterPowerMode();
    if (instaModel && !inInstaMode && IsCursorFreeForInsta()) EnterInstaMode();
    // Tested before entering, so that an orphaned input is dropped without its mode ever
    // beginning.
    if (customInput && customInput->IsOrphaned()) ExitCustomMode(false);
    if (customInput && !inCustomMode) EnterCustomMode();
}

void InputManager::CheckPrimesOnCursorUp() {
    // With ClickAndDrop the release of the buying click keeps the prime, and only a later release
    // off the map drops it. In the other schemes the first release already does.
    if (Game::ClickAndDrop() && ignoreFirstUp) return;
    if (towerModel && !inTowerMode && !IsCursorInWorld(true)) {
        if (Game::DragAndDrop()) clickedInShopAt_ = async::RealTime();
        ExitTowerMode();
    }
    if (powerModel && !inPowerMode && !IsCursorFreeForPower()) ExitPowerMode();
    if (instaModel && !inInstaMode && !IsCursorFreeForInsta()) ExitInstaMode();
}

void InputManager::CancelAllPlacementActions() {
    // Each exit copes with a mode that is not on, so callers need not know which one is.
    ExitTowerMode();
    ExitPowerMode();
    ExitInstaMode();
    ExitPlacementMode();
    ExitCustomMode(false);
}

void InputManager::LetGo() {
    CancelAllPlacementActions();
    // Without the test, listeners would be told of a change although nothing was selected.
    if (selected) SetSelected(nullptr);
    SetHovered(nullptr);
    // Ends a hold in progress and brings back the interface it had put aside.
    UpdateHold(false);
    downSelection = nullptr;
    wasDownOnScene = false;
}

void InputManager::Quit() {
    LetGo();
    HideCoopPlacementArea();
    HideYourCoopPlacementArea();
    cursorInWorld = true;
    cursorDown = ignoreFirstUp = wasCursorInWorld = false;
    cursorMode = CursorMode::Disengaged;
    selectionGrace = 0;
}

// ---- modes; leaving one also drops what is only primed --------------------------------------------------------------

void InputManager::EnterTowerMode() {
    if (towerButton) towerButton->StartDragging();
    inTowerMode = true;
    EnterPlacementMode(*towerModel, [this](Vector2 position) { CreatePlacementTower(position); });
}

void InputManager::ExitTowerMode() {
    // The button is told only if the drag had begun; a mere prime is dropped silently.
    if (inTowerMode && towerButton) towerButton->StopDragging();
    inTowerMode = false;
    towerButton = nullptr;
    towerModel = nullptr;
}

void InputManager::EnterPowerMode() {
    if (powerButton) powerButton->StartDragging();
    if (powerButton) PowersMenu::instance->StartPowerPlacement(*powerButton);
    inPowerMode = true;
    HidePlacementBlockingUI();
    SetSelected(nullptr);
    // Such a power is in power mode and placement mode at once, and TryPlace leaves both after a
    // success.
    if (powerModel->tower) {
        EnterPlacementMode(*powerModel->tower, [this](Vector2 position) { CreatePlacementTower(position); });
    }
}

void InputManager::ExitPowerMode() {
    // The interface was hidden on entering, so it is shown again only if the mode had been
    // entered.
    if (std::exchange(inPowerMode, false)) {
        PowersMenu::instance->EndPowerPlacement();
        if (powerButton) powerButton->StopDragging();
        ShowPlacementBlockingUI();
    }
    powerButton = nullptr;
    powerModel = nullptr;
}

void InputManager::EnterInstaMode() {
    if (instaButton) instaButton->StartDragging();
    inInstaMode = true;
    EnterPlacementMode(*instaModel, [this](Vector2 position) { CreatePlacementTower(position); });
}

void InputManager::ExitInstaMode() {
    if (inInstaMode && instaButton) instaButton->StopDragging();
    inInstaMode = false;
    instaButton = nullptr;
    instaModel = nullptr;
}

void InputManager::EnterCustomMode() {
    inCustomMode = true;
    customInput->EnterInputMode();
    // Noted before the selection is cleared, so that ExitCustomMode can give it back.
    customInputSelectedTower = SelectedTower();
    SetSelected(nullptr);
    HidePlacementBlockingUI();
    cancelPlacementBtn->Show();
    SetHelperMessage(customInput->GetHelperMessage());
}

// The selection comes last, for its panel may prime the next input.
void InputManager::ExitCustomMode(bool reselectTower) {
    // The member is emptied first and the input kept alive here. A call back into this method then
    // finds nothing to leave, and an input primed meanwhile is not wiped.
    const std::shared_ptr<CustomInput> input = std::exchange(customInput, nullptr);
    if (!std::exchange(inCustomMode, false)) return;
    SetHelperMessage("");
    if (!isPlacing_) ExitPlacementMode();  // of a tower that the input was moving
    ShowPlacementBlockingUI();
    cancelPlacementBtn->Hide();
    input->ExitInputMode();
    const TowerHandle tower = std::exchange(customInputSelectedTower, nullptr);
    if (reselectTower) SetSelected(tower);
}

// ---- placing --------------------------------------------------------------------------------------------------------

void InputManager::EnterPlacementMode(models::TowerModel& forTowerModel, PositionDelegate customCallback) {
    // May be another model than the one primed; the queries, the preview and the final creation
    // all go by this one.
    placementModel = Bridge().CheckForSkinData(forTowerModel);
    PlacementModeSuccessCallback = std::move(customCallback);
    inPlacementMode = true;
    CreateTowerGraphics(*placementModel);
    OnEnterTowerPlacementMode.Raise();
    HidePlacementBlockingUI();
    cancelPlacementBtn->Show();
    if (Game::DropAndLock()) confirmPlacementBtn->Show();
    SetSelected(nullptr);
    cursorMode = CursorMode::Follow;
}

void InputManager::ExitPlacementMode() {
    // Makes a second call harmless, which happens often, as several exits and cancels lead here.
    if (!std::exchange(inPlacementMode, false)) return;
    placementMeshes.reset();
    PlacementModeSuccessCallback = nullptr;
    if (BuffIndicatorUi::instance) {
        BuffIndicatorUi::instance->Hide();
        BuffIndicatorUi::instance->ClearBuffHighlightUI();
    }
    ShowPlacementBlockingUI();
    cancelPlacementBtn->Hide();
    confirmPlacementBtn->Hide();
    display::Scene::SetShaderColor(engine::Color::white);
    // Empty after a successful placement, because CreatePlacementTower has taken the nodes over.
    DestroyGraphics(std::exchange(placementGraphics, {}));
    if (UiCoopManager::instance) UiCoopManager::instance->ShowAreasWhilePlacing(false);
    placementModel = nullptr;
}

void InputManager::CreateTowerGraphics(const models::TowerModel& tower) {
    // A tower's pictures hang not only on its own model but also on its attacks and abilities, so
    // the preview gathers from all three. Parts without a display, or for which no node is made,
    // are left out.
    const auto showDisplaysOf = [this](const models::Model& owner) {
        for (const models::DisplayModel& part : owner.GetChildren<models::DisplayModel>()) {
            display::VistaDisplayNode* node =
                part.display.IsNullOrEmpty() ? nullptr : Display().factory.Create(part.display);
            if (!node) continue;
            node->SetHilight(true);
            placementGraphics.push_back(node);
        }
    };
    showDisplaysOf(tower);
    for (const models::AttackModel& attack : tower.GetChildren<models::AttackModel>()) showDisplaysOf(attack);
    for (const models::AbilityModel& ability : tower.GetChildren<models::AbilityModel>()) showDisplaysOf(ability);
}

void InputManager::TryPlace() {
    if (!inPlacementMode) return;
    if (!Bridge().CanPlaceTowerAt(towerPositionWorld.x, towerPositionWorld.y, *placementModel))
        return Refuse(placementModel->name, towerPositionWorld);
    // Copied, for the call may lead to ExitPlacementMode, which would empty the member while it
    // runs.
    const PositionDelegate place = PlacementModeSuccessCallback;
    // While this is set, PrimeCustomInput and ExitCustomMode leave the placement alone; the exits
    // below finish it.
    isPlacing_ = true;
    place(towerPositionWorld);
    isPlacing_ = false;
    ExitPlacementMode();
    // Any of the three may have begun this placement, so all are left.
    ExitTowerMode();
    ExitPowerMode();
    ExitInstaMode();
}

std::string InputManager::AdviseOnPlace(Vector2 taken) const {
    constexpr int kDirections = 16;
    constexpr float kFarthest = 50;
    // Searches in rings from the refused place outwards, so the first hit lies on the nearest ring
    // that has one. It tests at most 49 rings of 16 points, or 784 places.
    for (float away = 1; away < kFarthest; ++away)
        for (int i = 0; i < kDirections; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * i / kDirections;
            // Rounded before the test, so that the place named in the message is the very one that
            // was tested. From 10,20 at distance 3, the fifth direction gives 10,23.
            const float x = std::round(taken.x + away * std::cos(angle)),
                        y = std::round(taken.y + away * std::sin(angle));
            if (Bridge().CanPlaceTowerAt(x, y, *placementModel)) return fmt::format(", but at map:{:.0f},{:.0f}", x, y);
        }
    return "";
}

void InputManager::Refuse(Text what, Vector2 place) {
    // Advice needs placementModel, which a power without a tower does not set.
    engine::Input::Current().onRefused.Raise(fmt::format("{} cannot stand at map:{:.0f},{:.0f}{}", what.View(), place.x,
                                                         place.y, inPlacementMode ? AdviseOnPlace(place) : ""));
    refusedAt_ = async::UnscaledTime();
    GenericUIButtonClickSounds::instance->PlayRefusedSound();
}

// How far the preview is off its place: after a refusal it goes to and fro twice, as a button does.
float InputManager::Shake() const {
    // With no refusal yet, the whole time counts as over and the result is 0.
    const double since = refusedAt_ ? async::UnscaledTime() - *refusedAt_ : kRefusalSeconds;
    if (since >= kRefusalSeconds) return 0;
    // The 0.2 seconds fall into four quarters that alternate left and right: 0.12 seconds gives
    // 2.4, cut to 2, which is even, so -1.1.
    return util::TruncToInt(since / kRefusalSeconds * 4) % 2 == 0 ? -kRefusalWidth : kRefusalWidth;
}

// The preview stays until the match has answered, which in co-op takes a moment.
void InputManager::CreatePlacementTower(Vector2 position) {
    // Takes the nodes out of the member, so that ExitPlacementMode, which TryPlace calls next,
    // does not destroy them before the answer.
    const Graphics kept = std::exchange(placementGraphics, {});
    for (const auto& node : kept) {
        if (node) node->SetHilight(false);
    }
    // The members are cleared before the answer comes, so the callback works on these references.
    // It does not capture this object either.
    const util::Ref<models::TowerModel> tower = placementModel, insta = instaModel;
    const util::Ref<models::PowerModel> power = powerModel;
    // Power and insta are reported as used at once; the answer then confirms that or reports the
    // failure.
    if (power) UsePower(position);
    if (insta) InstaTowersMenu::InstaUseSuccess(*insta);
    Bridge().CreateTowerAt(position.x, position.y, *tower, bool(insta), [kept, power, insta](bool success) {
        DestroyGraphics(kept);
        if (power) success ? PowersMenu::PowerUseDone(*power) : PowersMenu::PowerUseFailed(*power);
        if (insta) success ? InstaTowersMenu::InstaUseDone(*insta) : InstaTowersMenu::InstaUseFailed(*insta);
    });
}

bool InputManager::CanUsePowerAtCursor() const {
    // The round may have ended while he held it.
    if (!powerModel->canBeActivatedBetweenRounds && !Bridge().AreRoundsActive()) return false;
    return Bridge().CheckPowerLocation(cursorPositionWorld.x, cursorPositionWorld.y, *powerModel);
}

void InputManager::UsePower(Vector2 position) {
    // Held here because activating may lead to ExitPowerMode, which clears the member.
    const util::Ref<models::PowerModel> power = powerModel;
    Bridge().ActivatePower(position.x, position.y, *power);
    PowersMenu::PowerUseSuccess(*power);
}

void InputManager::HidePlacementBlockingUI() {
    if (const auto instas = InstaTowersMenu::instaTowersInstance; instas && instas->showing) {
        instas->Hide();
        // Set only if this call hid the menu, so that ShowPlacementBlockingUI does not open one
        // the player had closed himself. Hiding twice keeps the mark.
        hidInstas = true;
    }
    if (GetRatio() == ScreenRatio::Ratio4_3 && PowersMenu::instance->open) {
        RightMenu::instance->HidePowersMenu();
        hidPowers = true;
    }
    OnHideShowPlacementBlockingUI.Raise(true);
}

void InputManager::ShowPlacementBlockingUI() {
    if (std::exchange(hidPowers, false)) RightMenu::instance->ShowPowersMenu();
    if (std::exchange(hidInstas, false)) InstaTowersMenu::instaTowersInstance->Show();
    OnHideShowPlacementBlockingUI.Raise(false);
}

void InputManager::ShowCoopPlacementArea(const simulation::Mesh& mesh) {
    // An empty mesh leaves the area already on show as it is.
    if (!mesh.triangles.empty()) coopMeshes = ShowAlone(Display().coopUiMeshes, mesh);
}

void InputManager::ShowCoopPlacementAreaYours(const simulation::Mesh& mesh) {
    if (!mesh.triangles.empty()) coopMeshesYours = ShowAlone(Display().coopUiMeshesYours, mesh);
}

// ---- selecting ------------------------------------------------------------------------------------------------------

TowerHandle InputManager::SelectedTower() const { return AsTower(selected); }

TowerHandle InputManager::HoveredTower() const { return AsTower(hovered); }

SelectableHandle InputManager::GetSelectionAtPointer() const {
    // A pointer on a tower's picture counts as being at its foot, so pressing the top of a tall
    // tower finds that tower and not the ground behind it.
    const Vector2 point = Display().TowerFootAt(GetCursorPosition()).value_or(cursorPositionWorld);
    return Bridge().GetSelection(point.x, point.y, selectionRange);
}

void InputManager::SetSelected(SelectableHandle value) {
    if (const TowerHandle former = SelectedTower()) former->SetHilight(false);
    // Drops the listeners of the former selection before new ones are added.
    selectionConnections_.clear();
    // Selecting what is already selected clears the selection. The tower is taken from value here,
    // before the next line moves it away.
    const TowerHandle tower = value == selected ? nullptr : AsTower(value);
    selected = value == selected || (tower && tower->IsDestroyed()) ? nullptr : std::move(value);
    UpdateRangeMeshOfSelectedTower();

    if (selected && tower) {
        tower->SetHilight(true);
        for (util::Event<>* event : {&tower->OnDestroyed, &tower->OnSelectionDisabled}) {
            selectionConnections_.push_back(event->Connect<&InputManager::CancelSelection>(this));
        }
        // Any tower may change this one's range.
        bridge::VistaToSimulation& match = Bridge();
        for (auto* event :
             {&match.OnTowerCreated, &match.OnTowerSold, &match.OnTowerDestroyed, &match.OnTowerUpgraded}) {
            selectionConnections_.push_back(
                event->Connect([this](const TowerHandle&) { UpdateRangeMeshOfSelectedTower(); }));
        }
    }
    // Listeners get a handle of their own, which stays valid if one of them changes the selection.
    OnSelectionChanged.Raise(SelectableHandle(selected));
    Bridge().SelectionChanged(selected.get());
}

void InputManager::UpdateRangeMeshOfSelectedTower() { selectedMeshes = ShowRange(SelectedTower()); }

void InputManager::SetHovered(SelectableHandle value) {
    if (value == hovered) return;
    // The highlight of a selected tower belongs to the selection and outlasts the hover.
    if (const TowerHandle former = HoveredTower(); former && former != selected) former->SetHilight(false);
    hovered = std::move(value);
    // A selected tower already shows its range and highlight, so hovering adds neither.
    const TowerHandle tower = hovered == selected ? nullptr : HoveredTower();
    hoveredMeshes = ShowRange(tower);
    if (tower) tower->SetHilight(true);
}

}  // namespace app
