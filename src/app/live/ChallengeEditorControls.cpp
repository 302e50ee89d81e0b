/*
 * Works three controls: percent sliders for factors, a scrolling row of maps and two boxes of
 * towers. The pickers build their tiles anew whenever they are shown. A chosen map goes out
 * through onChosen, whereas the tower picker writes straight into the entries of the challenge it
 * was given. Its listeners hold those entries by address, so Show must run again once the list is
 * replaced.
 */
#include "app/live/ChallengeEditorControls.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "app/game/UI.h"
#include "async/Loop.h"
#include "engine/objects/Describe.h"
#include "engine/objects/VistaHelpers.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "maps/MapSet.h"
#include "player/KavuPlayer.h"
#include "player/events/ChallengeEditing.h"

namespace app {

// ---- a factor -------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(FactorSlider) {
    FIELDS(slider, percent, notch);
    ACTION(Step);
    ACTION(Reset);
    ACTION(ShowValue);
}

// Bounds of 0.5 and 2 give a slider from 50 to 200, with the notch a third of the way along: (100
// - 50) / (200 - 50). The lower end is at least 1, so the range never reaches zero.
void FactorSlider::SetBounds(const player::CEMod& bounds) {
    const float low = std::clamp(std::round(bounds.min * 100), 1.0f, 100.0f);
    const float high = std::max(std::round(bounds.max * 100), 100.0f);
    slider->SetRange(low, high);
    // When both ends are 100 there is no width to divide by, and the notch goes to the start.
    const Vector2 place{high > low ? (100 - low) / (high - low) : 0, notch->AnchorMin().y};
    notch->SetAnchors(place, place);
}

// Writes the label itself, so it is right even if the slider already held this value.
void FactorSlider::SetFactor(float factor) {
    slider->SetValue(factor * 100);
    ShowValue();
}

float FactorSlider::Factor() const { return slider->Value() / 100; }

// Rounds before stepping, so a dragged 87.4 goes to 92 on a step of 5, not to 92.4.
void FactorSlider::Step(int points) { slider->SetValue(std::round(slider->Value()) + static_cast<float>(points)); }

void FactorSlider::ShowValue() { percent->SetText(fmt::format("{:.0f}%", slider->Value())); }

// ---- the map --------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(ChallengeMapPicker) {
    FIELDS(view, mapTile, mapScrollSpeedAdjuster);
    ACTION(ScrollToGroup);
}

void ChallengeMapPicker::Show(Text chosenMap) {
    SetActive(true);
    view->Content().DestroyChildren();
    for (const maps::MapDetails* map : UI::instance->mapSet->Maps()) {
        if (map->isAvailable) AddTile(*map, map->id == chosenMap);
    }
}

void ChallengeMapPicker::AddTile(const maps::MapDetails& map, bool isChosen) {
    const bool isLocked = !CurrentPlayer().IsMapOpen(map.id);
    Object& tile = mapTile->Instantiate(map.id, view->Content());
    // ScrollToGroup finds the first tile of a group by this tag.
    tile.tag = map.difficulty;
    Image& picture = VistaHelpers::FindObject(tile, "MapImage")->Require<Image>();
    picture.SetSprite(map.mapSprite);
    picture.grey = isLocked;
    VistaHelpers::FindObject(tile, "title")->Require<Label>().SetKey(map.id.View());
    VistaHelpers::FindObject(tile, "group")->Require<Label>().SetKey(map.difficulty.View());
    VistaHelpers::FindObject(tile, "padlock")->SetActive(isLocked);
    VistaHelpers::FindObject(tile, "chosen")->SetActive(isChosen);

    Button& button = tile.Require<Button>();
    button.SetInteractable(!isLocked);
    Listen(button.onClick, [this, id = map.id] {
        SetActive(false);
        onChosen.Raise(id);
    });
}

void ChallengeMapPicker::ScrollToGroup(Text group) {
    const engine::Objects& tiles = view->Content().Children();
    const auto first = std::ranges::find(tiles, group, &Object::tag);
    // An earlier scroll is stopped first, so that two routines don't pull the offset in different
    // directions.
    scrolling.Stop();
    if (first != tiles.end()) scrolling = StartRoutine(ScrollTo(*first));
}

// Until it is in the middle, or the row has come to its end.
Routine ChallengeMapPicker::ScrollTo(Weak<Object> targetMap) {
    constexpr float kNearEnough = 20;
    const Object& window = view->GetObject();
    // World distance over scale gives the view's own units. With an offset of 300, a tile 200 to
    // the right and a range of 400, the goal is 400, not 500.
    const float away = (targetMap->WorldPosition().x - window.WorldPosition().x) / window.WorldScale().x;
    const float goal = std::clamp(view->Offset() + away, 0.0f, view->Range());
    view->StopMovement();
    for (float offset = view->Offset(); std::abs(goal - offset) > kNearEnough; co_await async::NextFrame()) {
        // Each frame covers a share of what is left; the cap of 1 keeps a long frame from
        // overshooting.
        offset += (goal - offset) * std::min(mapScrollSpeedAdjuster * async::UnscaledDeltaTime(), 1.0f);
        view->SetOffset(offset);
    }
    view->SetOffset(goal);
}

// ---- the towers -----------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(ChallengeTowerPicker) { FIELDS(includedTowers, excludedTowers, pickerTile); }

// The tiles are made anew each time: undoing replaces the entries that they stand for.
void ChallengeTowerPicker::Show(Challenge edited) {
    dcm = std::move(edited);
    SetActive(true);
    for (const Weak<DCModTowerDisplay>& tile : std::exchange(allTowerDisplays, {})) tile->GetObject().DestroyNow();
    for (player::TowerData& entry : dcm->towers) {
        auto& tile = pickerTile->Instantiate(entry.tower, *excludedTowers).Require<DCModTowerDisplay>();
        tile.Init(entry);
        Listen(tile.addRemoveBtn->onClick, [this, &entry] { AddRemoveTower(entry); });
        allTowerDisplays.emplace_back(&tile);
    }
    SortTowersInOrder();
}

// One hero at a time.
void ChallengeTowerPicker::AddRemoveTower(player::TowerData& entry) {
    // A max of 0 means excluded, so a click on an included tower only has to clear it.
    if (entry.max != 0) {
        entry.max = 0;
    } else if (entry.isHero) {
        for (player::TowerData& other : dcm->towers) {
            if (other.isHero) other.max = 0;
        }
        entry.max = 1;
    } else {
        entry.max = player::kGamesOwn;
    }
    SortTowersInOrder();
}

// Each box has its own running index: max values of 1, 0, 1 put the tiles at included 0, excluded
// 0 and included 1. Both boxes thus keep the challenge's order.
void ChallengeTowerPicker::SortTowersInOrder() {
    int included = 0, excluded = 0;
    for (const Weak<DCModTowerDisplay>& tile : allTowerDisplays) {
        const bool isIncluded = tile->towerData->max != 0;
        Object& container = isIncluded ? *includedTowers : *excludedTowers;
        if (tile->GetObject().Parent() != &container) tile->GetObject().SetParent(&container);
        tile->GetObject().SetSiblingIndex(isIncluded ? included++ : excluded++);
        tile->ShowTowerCounts(isIncluded);
        tile->towerName->SetActive(!tile->plusBtn->GetObject().IsActiveSelf());  // they share one place
    }
}

}  // namespace app
