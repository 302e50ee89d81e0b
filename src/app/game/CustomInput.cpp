/*
 * Lets the player answer a tower's priority or an ability with points or a tower on the map.
 * CustomInput::For picks the class by the name that the simulation gives and hands it the matching
 * data. The object then marks the map on EnterInputMode and takes the pointer's events. Once the
 * answer is complete, it goes to the bridge and the InputManager leaves the custom mode. Markers
 * are held weakly in the base class, which removes them together.
 */
#include "app/game/CustomInput.h"

#include <algorithm>

#include "app/boot/Game.h"
#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "bridge/VistaToSimulation.h"
#include "display/scene/Scene.h"
#include "display/scene/VistaDisplayNode.h"
#include "models/towers/TowerModel.h"

namespace app {
namespace {

using bridge::AbilityToSimulation;

InputManager& Manager() { return *InGame::instance->im; }

// A linear search, which also serves lists that are not sorted.
bool Lists(const std::vector<int>& ids, int id) { return std::ranges::find(ids, id) != ids.end(); }

class SelectPointInput : public CustomInput {
public:
    // The target type is noted now, so the answer goes to the priority that asked even if the
    // tower's own changes during the choice.
    SelectPointInput(const TowerHandle& tower, models::SelectTargetCIData data)
        : CustomInput(tower), cii(std::move(data)), type(tower->TargetType()) {}

    Text GetHelperMessage() const override { return cii.helperMessage; }
    void EnterInputMode() override { AddPointerMarker(); }
    void UpdateCursorPosition(Vector3 inDisplaySpace, bool isCursorActive) override {
        if (!targetImage) return;
        targetImage->SetPosition(inDisplaySpace);
        // Off the map the marker is scaled to nothing instead of being destroyed, so it can come
        // back with the pointer.
        targetImage->SetScale(isCursorActive ? cii.targetImageScale : Vector3{0, 0, 0});
    }
    void CursorUp(Vector2 cursorPosWorld) override { Answer(cursorPosWorld); }

protected:
    // The marker from before stays where it is.
    void AddPointerMarker() {
        // targetImage now means the newest marker, the one that follows the pointer. Earlier ones
        // remain in the base class's list until DestroyMarkers.
        targetImage = AddMarker(cii.targetImageId);
        // Hidden until the next pointer position arrives, or it would show at the origin.
        UpdateCursorPosition({0, 0, 0}, false);
    }
    // Leaving the mode comes last, and nothing of this object is used after it.
    void Answer(const models::CustomInputAnswer& answer) const {
        Bridge().ApplyTargetTypeData(tower->id(), type, answer);
        Manager().ExitCustomMode();
    }

    const models::SelectTargetCIData cii;

private:
    const models::TargetType type;
    Weak<display::VistaDisplayNode> targetImage;
};

class SelectMultiPointInput final : public SelectPointInput {
public:
    using SelectPointInput::SelectPointInput;

    void CursorUp(Vector2 cursorPosWorld) override {
        selectPoints.push_back(cursorPosWorld);
        // With numberOfPoints at 3, the first two clicks each add a marker for the next point and
        // the third sends the three points. At 1 or less, the first click answers.
        if (std::ssize(selectPoints) < cii.numberOfPoints) AddPointerMarker();
        else Answer(selectPoints);
    }

private:
    std::vector<Vector2> selectPoints;
};

// The towers that may be chosen wear a marker. A click on another one says why it may not.
template <class Data>
class SelectTowerInput : public CustomInput {
public:
    SelectTowerInput(const AbilityToSimulation& ability, Data data)
        : CustomInput(ability.Tower()), ability(ability), data(std::move(data)) {}

    void EnterInputMode() override { MarkTowers(data.validTowerIds, data.validTargetImgId); }
    void CursorUp(Vector2) override {
        if (const TowerHandle chosen = ValidTowerAtPointer()) Answer(chosen->id());
    }

protected:
    // Asked just for towers that are not in validTowerIds, so an implementation need not handle a
    // valid one.
    virtual Text WhyNot(int towerId) const = 0;

    void MarkTowers(const std::vector<int>& ids, Text image) {
        for (const int id : ids) {
            const TowerHandle candidate = Bridge().GetTower(id);
            // An id whose tower no longer exists is skipped, as is an image that yields no
            // display.
            display::VistaDisplayNode* marker = candidate ? AddMarker(image) : nullptr;
            if (marker) marker->SetPosition(candidate->position());
        }
    }
    // Null has two causes: there is no tower under the pointer, which stays silent, or the tower
    // is not valid, which puts the reason into the helper message.
    TowerHandle ValidTowerAtPointer() const {
        const auto under = std::dynamic_pointer_cast<bridge::TowerToSimulation>(Manager().GetSelectionAtPointer());
        if (!under || Lists(data.validTowerIds, under->id())) return under;
        Manager().SetHelperMessage(WhyNot(under->id()));
        return nullptr;
    }

    const AbilityToSimulation ability;
    const Data data;

private:
    void Answer(int towerId) const {
        ability.ApplyCustomInputData(towerId);
        Manager().ExitCustomMode();
    }
};

class OverclockInput final : public SelectTowerInput<models::OverclockCIData> {
public:
    using SelectTowerInput::SelectTowerInput;
    void EnterInputMode() override {
        SelectTowerInput::EnterInputMode();
        // Taken towers get their own image on top of the base class's marks, but a click on one is
        // still refused, because it is not in validTowerIds.
        MarkTowers(data.takenTowerIds, data.takenTargetImgId);
    }
    Text GetHelperMessage() const override { return data.helperMsg; }
    Text WhyNot(int towerId) const override {
        return Lists(data.takenTowerIds, towerId) ? data.helperMsgTaken : data.helperMsgBanned;
    }
};

class TechBotInput final : public SelectTowerInput<models::TechBotCIData> {
public:
    using SelectTowerInput::SelectTowerInput;
    Text GetHelperMessage() const override { return data.baseHelperMsg; }
    Text WhyNot(int towerId) const override {
        // The order decides which message wins: a tower in both lists is told that it has no
        // ability.
        if (Lists(data.noAbilityIds, towerId)) return data.noAbilityMsg;
        return Lists(data.alreadylinkedIds, towerId) ? data.alreadyLinkedMsg : data.cantLinkMsg;
    }
};

// The chosen tower is placed as one from the shop is.
class RedeployInput final : public SelectTowerInput<models::RedeployCIData> {
public:
    using SelectTowerInput::SelectTowerInput;
    Text GetHelperMessage() const override { return data.helperMsg; }
    Text WhyNot(int) const override { return data.helperMsgBanned; }

    // Press and release share the work by the setting: with click-and-drop the release chooses,
    // otherwise the press does. One click therefore does not choose twice.
    void CursorDown(bool isCursorInWorld) override {
        if (isCursorInWorld && !Game::ClickAndDrop()) ChooseTower();
    }
    void CursorUp(Vector2) override {
        if (Game::ClickAndDrop()) ChooseTower();
    }

private:
    void ChooseTower() {
        // During placement the clicks belong to the tower being placed and must not pick another
        // one.
        const TowerHandle chosen = Manager().IsInPlacementMode() ? nullptr : ValidTowerAtPointer();
        if (!chosen) return;
        DestroyMarkers();
        // The callback holds copies of the ability and the id rather than this object, so it does
        // not depend on the input's lifetime. The ability gets its answer when a position is
        // known, and the custom mode lasts until then.
        Manager().EnterPlacementMode(*chosen->Def(), [ability = ability, towerId = chosen->id()](Vector2 position) {
            ability.ApplyCustomInputData(models::RedeployCIResultData{towerId, position});
            Manager().ExitCustomMode();
        });
    }
};

// Null if the variant holds another type than the named class needs. Callers then see the same as
// for a choice that needs no input.
template <class Input, class Data>
std::shared_ptr<CustomInput> MakeInput(const auto& asker, const auto& anyData) {
    const Data* data = std::get_if<Data>(&anyData);
    return data ? std::make_shared<Input>(asker, *data) : nullptr;
}

}  // namespace

std::shared_ptr<CustomInput> CustomInput::For(const TowerHandle& tower) {
    using Data = models::SelectTargetCIData;
    const Text name = Bridge().GetTargetTypeCustomInputClass(tower->id(), tower->TargetType());
    const auto data = Bridge().GetTargetTypeCustomInputData(tower->id(), tower->TargetType());
    if (name == "SelectPointInput") return MakeInput<SelectPointInput, Data>(tower, data);
    if (name == "SelectMultiPointInput") return MakeInput<SelectMultiPointInput, Data>(tower, data);
    return nullptr;
}

std::shared_ptr<CustomInput> CustomInput::For(const AbilityToSimulation& ability) {
    const Text name = ability.GetCustomInputClass();
    const models::AbilityInputData data = ability.GetCustomInputData();
    if (name == "OverclockInput") return MakeInput<OverclockInput, models::OverclockCIData>(ability, data);
    if (name == "TechBotInput") return MakeInput<TechBotInput, models::TechBotCIData>(ability, data);
    if (name == "RedeployInput") return MakeInput<RedeployInput, models::RedeployCIData>(ability, data);
    return nullptr;
}

bool CustomInput::IsOrphaned() const { return !tower || tower->IsDestroyed(); }

display::VistaDisplayNode* CustomInput::AddMarker(Text displayId) {
    display::VistaDisplayNode* marker =
        displayId.IsNullOrEmpty() ? nullptr : Game::instance->scene->factory.Create(displayId);
    if (!marker) return nullptr;
    marker->SetIsSprite(true);
    marker->SetRotation(0);
    targetImages.push_back(marker);
    return marker;
}

void CustomInput::DestroyMarkers() {
    // The list is emptied before the first marker is destroyed, so a second call, as after
    // RedeployInput's choice, finds nothing to do. A marker may already be gone with the scene,
    // hence the test.
    for (const auto& marker : std::exchange(targetImages, {})) {
        if (marker) marker->Destroy();
    }
}

}  // namespace app
