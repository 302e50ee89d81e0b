#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/game/Forward.h"
#include "display/scene/MeshList.h"
#include "util/Ref.h"

namespace app {

class PlacementButton;
class PowerButton;
class TowerPurchaseButton;

// Turns the pointer into what the player does on the map. A menu primes a thing; when the pointer reaches the map that
// enters its mode, most with a preview that a release puts down. With nothing primed a click selects.
//
// Positions are in the match's units unless they are called pixels.
class InputManager final : public async::Living {
public:
    using PositionDelegate = util::Delegate<void(Vector2)>;
    static constexpr float selectionRange = 20;

    explicit InputManager(InGame& ig);
    ~InputManager() override;
    void Init();  // when the buttons below InGame are there
    void Update();
    void LetGo();  // of what is primed, selected or pressed
    void Quit();

    void PrimeTower(TowerPurchaseButton& button, models::TowerModel& tower);
    void PrimePower(PowerButton& button, models::PowerModel& power);
    void PrimeInsta(PowerButton& button, models::TowerModel& tower);
    void PrimeCustomInput(std::shared_ptr<CustomInput> input);  // it is entered in the next frame
    bool IsTowerPrimed() const { return bool(towerModel); }
    bool IsInPlacementMode() const { return inPlacementMode; }
    bool NotInAnyMode() const;

    void EnterPlacementMode(models::TowerModel& forTowerModel, PositionDelegate customCallback);
    void TryPlace();
    void ExitCustomMode(bool reselectTower = true);
    void CancelAllPlacementActions();
    void CancelClicked() { CancelAllPlacementActions(); }
    void ConfirmPlacementClicked() { TryPlace(); }

    void SetSelected(SelectableHandle value);  // what is selected already is let go
    void CancelSelection() { SetSelected(nullptr); }
    void SetHovered(SelectableHandle value);
    const SelectableHandle& Selected() const { return selected; }
    TowerHandle SelectedTower() const;
    TowerHandle HoveredTower() const;
    SelectableHandle GetSelectionAtPointer() const;  // a tower also by its face
    void UpdateRangeMeshOfSelectedTower();

    static Vector2 GetCursorPosition();  // in pixels
    static Vector2 ConstrainToWorld(Vector2 point);
    void SetHelperMessage(Text key) const { OnHelperMessageChanged.Raise(key); }

    void ShowCoopPlacementArea(const simulation::Mesh& mesh);
    void ShowCoopPlacementAreaYours(const simulation::Mesh& mesh);
    void HideCoopPlacementArea() { coopMeshes.reset(); }
    void HideYourCoopPlacementArea() { coopMeshesYours.reset(); }

    util::Event<> OnSceneHit;  // a click on the map, with nothing primed
    util::Event<> OnEnterTowerPlacementMode;
    util::Event<> OnTriedTwoClicks;  // on a tower of the shop, then on free ground, though towers are to be dragged
    util::Event<bool> OnHideShowPlacementBlockingUI;  // true: what covers the map is to get out of the way
    util::Event<Text> OnHelperMessageChanged;         // a key, or empty
    util::Event<const SelectableHandle&> OnSelectionChanged;

    bool ignoreFirstUp = false;  // the next release belongs to the press that primed something

private:
    enum class CursorMode { Follow, Nudge, Disengaged };
    using Graphics = std::vector<Weak<display::VistaDisplayNode>>;

    bool IsCursorInWorld(bool checkBlocker) const;
    bool IsCursorFreeForPower() const;
    bool IsCursorFreeForInsta() const;
    bool IsCursorFreeForChoice() const;
    bool CanUsePowerAtCursor() const;
    void CursorDown();
    void CursorUp();
    void SelectOnCursorUp();
    void ActOnCursorUp();
    void CheckPrimes();
    void CheckPrimesOnCursorUp();
    void UpdatePlacement();
    void UpdateHold(bool isPressingMap);

    void EnterTowerMode();
    void EnterPowerMode();
    void EnterInstaMode();
    void EnterCustomMode();
    void ExitTowerMode();
    void ExitPowerMode();
    void ExitInstaMode();
    void ExitPlacementMode();
    void CreateTowerGraphics(const models::TowerModel& tower);
    void CreatePlacementTower(Vector2 position);
    void Refuse(Text what, Vector2 place);
    std::string AdviseOnPlace(Vector2 taken) const;  // ", but at map:12,30", which is the nearest
    float Shake() const;
    void UsePower(Vector2 position);
    void HidePlacementBlockingUI();
    void ShowPlacementBlockingUI();

    InGame& ig;
    Weak<PlacementButton> confirmPlacementBtn, cancelPlacementBtn;

    Weak<TowerPurchaseButton> towerButton;
    Weak<PowerButton> powerButton, instaButton;
    util::Ref<models::TowerModel> towerModel, instaModel;
    util::Ref<models::PowerModel> powerModel;
    std::shared_ptr<CustomInput> customInput;
    bool inTowerMode = false, inPowerMode = false, inInstaMode = false, inCustomMode = false;
    TowerHandle customInputSelectedTower;
    bool hidPowers = false, hidInstas = false;
    std::optional<double> clickedInShopAt_;  // real time

    bool inPlacementMode = false;
    bool isPlacing_ = false;           // inside the callback
    std::optional<double> refusedAt_;  // unscaled time
    util::Ref<models::TowerModel> placementModel;
    Graphics placementGraphics;
    PositionDelegate PlacementModeSuccessCallback;
    Vector2 towerPositionWorld{0, 0};
    CursorMode cursorMode = CursorMode::Disengaged;

    Vector2 cursorPositionWorld{0, 0}, cursorPositionWorldLast{0, 0};
    bool cursorInWorld = true, wasCursorInWorld = false, cursorDown = false;

    SelectableHandle selected, hovered, downSelection;
    std::vector<util::Connection> selectionConnections_;
    bool wasDownOnScene = false, downOnSelectionTriggered = false;
    float downOnSelectionTimer = 0;
    float selectionGrace = 0;  // while above 0, towers do not follow the cursor

    display::MeshList::Shown placementMeshes, selectedMeshes, hoveredMeshes, coopMeshes, coopMeshesYours;
};

}  // namespace app
