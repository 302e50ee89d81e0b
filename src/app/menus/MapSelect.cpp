/*
 * Shows the groups of maps page by page and opens the maps that are due when their page is shown.
 * Toggles, swipes and the page actions meet in TurnPage, which moves the static MapPages;
 * UpdateMaps then draws the map buttons, the group's texts and badges, and the pips from it.
 * Because that position is static, it outlasts the screen. ShowMaps writes marks into the player's
 * profile that the badges in ShowGroup read, so it runs first, and a save ends the update.
 */
#include "app/menus/MapSelect.h"

#include <algorithm>

#include "app/menus/MapButton.h"
#include "app/menus/UiScreen.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "maps/MapSet.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/sound/Sounds.h"

namespace app {
namespace {

using maps::MapDetails;

static_assert(maps::mapDifficulties.size() == MapPages::kGroups);

std::vector<MapDetails*> AvailableMaps(Text difficulty) {
    std::vector<MapDetails*> found = maps::MapSet::FindOrLoad().Maps();
    // Works on a copy and keeps the order of the set, on which the paging relies.
    std::erase_if(found, [&](const MapDetails* map) { return !map->isAvailable || map->difficulty != difficulty; });
    return found;
}

int GetMapDifficultyCount(Text difficulty) { return static_cast<int>(AvailableMaps(difficulty).size()); }

// Those that are not available count too.
int CountMaps(Text difficulty, bool (player::KavuPlayer::*holds)(Text)) {
    return static_cast<int>(std::ranges::count_if(maps::MapSet::FindOrLoad().Maps(), [&](const MapDetails* map) {
        return map->difficulty == difficulty && (CurrentPlayer().*holds)(map->id);
    }));
}

int GetSeenMapDifficultyCount(Text difficulty) { return CountMaps(difficulty, &player::KavuPlayer::HasSeenMapUnlock); }

int GetCompletedMapDifficultyCount(Text difficulty) {
    return CountMaps(difficulty, &player::KavuPlayer::HasCompletedMap);
}

// A badge on the toggle of a group, which shows while there is something to tell of its maps.
class GroupBadge : public Component {
public:
    COMPONENT(GroupBadge, Component)
    virtual void UpdateSeen() = 0;

protected:
    // Compared with the difficulty of the maps; a text that no map has leaves the badge off.
    Text difficulty;
};
DEFINE_COMPONENT(GroupBadge) { FIELDS(difficulty); }

// Goes off when the last announced map of the group has been shown, for MapButton::ShowNewBanners
// sets the mark that is asked for here.
class NewMapChecker final : public GroupBadge {
public:
    COMPONENT(NewMapChecker, GroupBadge)
    void UpdateSeen() override { SetActive(HasNewMap()); }

private:
    bool HasNewMap() const {
        return std::ranges::any_of(AvailableMaps(difficulty), [](const MapDetails* map) {
            return IsAnnouncedAsNew(map->id) && !CurrentPlayer().HasSeenNewMapDifficulty(map->id);
        });
    }
};
DEFINE_COMPONENT(NewMapChecker) {}

// A map will open when its page is shown.
class SeenMapChecker final : public GroupBadge {
public:
    COMPONENT(SeenMapChecker, GroupBadge)
    void UpdateSeen() override {
        SetActive(std::ranges::any_of(AvailableMaps(difficulty), [](auto* map) { return IsReadyToOpen(*map); }));
    }
};
DEFINE_COMPONENT(SeenMapChecker) {}

}  // namespace

// One after the other, in the order of the menu.
bool IsReadyToOpen(const MapDetails& map) {
    // With 5 wins and 4 unlocks seen, the map with Index 4 is ready, as 5 > 4. Once its unlock is
    // marked, 5 > 5 fails for the rest, so one win opens one map. Index holds back maps further
    // down even when fewer unlocks were seen.
    return !CurrentPlayer().IsMapOpen(map.id) && GetCompletedMapDifficultyCount(map.unlockDifficulty) >
                                                     std::max(GetSeenMapDifficultyCount(map.difficulty), map.Index);
}

class MapPip final : public Component {
public:
    COMPONENT(MapPip, Component)
    void Activate() { pipImage->SetSprite(activatedSprite); }
    void Deactivate() { pipImage->SetSprite(deactivatedSprite); }

private:
    Weak<Image> pipImage;
    const Sprite *activatedSprite = nullptr, *deactivatedSprite = nullptr;
};
DEFINE_COMPONENT(MapPip) { FIELDS(pipImage, activatedSprite, deactivatedSprite); }

DEFINE_COMPONENT(MapSelectTransition) {
    FIELDS(mapButtons, difficultyToggles, genericUIToggleClickSounds, pip, pipParent, anim, groupDescription,
           groupProgress, gestureSetting, unlockSpacing);
    ACTION(NextPage, PrevPage, CheatUnlockAllLevels, CheatLockAllLevels);
}

// Listens to clicks, because one on the toggle that is on counts too.
void MapSelectTransition::OnWake() {
    for (int index = 0; index < MapPages::kGroups; ++index) {
        // Throws if there are fewer toggles than groups; the later uses are unchecked. The index
        // is captured by value, so each toggle keeps its own.
        Listen(difficultyToggles.at(index)->onPointerClick, [this, index](bool) { SetDifficultyIndex(index); });
    }
}

void MapSelectTransition::OnEnable() {
    // Also takes the animator out of kClosing, in which TurnPage refuses, and fills the counts
    // that Next and Previous need.
    UpdateMaps(kOpening);
    StartRoutine(TouchGesture(gestureSetting).CheckHorizontalSwipes([this] { NextPage(); }, [this] { PrevPage(); }));
}

void MapSelectTransition::SetDifficultyIndex(int index) {
    TurnPage([index] { pages.ShowGroup(index); });
}

void MapSelectTransition::NextPage() {
    TurnPage([] { pages.Next(); });
}

void MapSelectTransition::PrevPage() {
    TurnPage([] { pages.Previous(); });
}

// Swipes are heard also while the screen closes.
void MapSelectTransition::TurnPage(util::FunctionRef<void()> turn) {
    // Going on would replace kClosing by kTurning, and maps that he may not get to see would be
    // marked as seen.
    if (anim->GetInteger(openTransitionName) == kClosing) return;
    turn();
    UpdateMaps(kTurning);
    genericUIToggleClickSounds.at(pages.selectedMapDifficultyIndex)->PlaySound();
}

void MapSelectTransition::Close() { anim->SetInteger(openTransitionName, kClosing); }

void MapSelectTransition::UpdateMaps(AnimationIndex animationIndex) {
    for (int group = 0; group < MapPages::kGroups; ++group)
        pages.mapCounts[group] = GetMapDifficultyCount(maps::mapDifficulties[group]);
    const int group = pages.selectedMapDifficultyIndex;
    // Medals wait a second while the screen opens, but not when a page is turned.
    ShowMaps(AvailableMaps(maps::mapDifficulties[group]), animationIndex == kTurning ? 0 : 1);
    ShowGroup(group);
    ShowPips();
    anim->SetInteger(openTransitionName, animationIndex);
    CurrentPlayer().Save();
}

void MapSelectTransition::ShowMaps(const std::vector<MapDetails*>& selectedMaps, float medalDelay) {
    // There must be as many mapButtons as MapPages::kMapsPerPage, by which the pages are counted.
    // With 8 maps, page 1 starts at 6: two buttons show, the other four stay off.
    std::size_t index = pages.startingIndex * mapButtons.size();
    int shown = 0;
    float unlockDelay = 0;
    for (const Weak<MapButton>& button : mapButtons) {
        button->SetActive(false);  // so that it swings in anew
        if (index >= selectedMaps.size()) continue;
        const MapDetails& map = *selectedMaps[index++];
        const bool opensNow = IsReadyToOpen(map);
        // The answer was taken before the mark, which changes it, and the mark is set before the
        // next button asks. Two maps that open together get delays of 0.4 and 0.8 seconds at the
        // default spacing.
        if (opensNow) {
            unlockDelay += unlockSpacing;
            CurrentPlayer().MarkSeenMapUnlock(map.id);
        }
        button->SetActive(true);
        button->Init(map, {.locked = !CurrentPlayer().IsMapOpen(map.id),
                           .showUnlock = opensNow,
                           .unlockDelay = unlockDelay,
                           .delay = medalDelay});
        ++shown;
    }
    anim->SetInteger("Maps", shown);
}

void MapSelectTransition::ShowGroup(int group) {
    const Text difficulty = maps::mapDifficulties[group];
    const int mapCount = pages.mapCounts[group];
    groupDescription->SetText(GetText(difficulty + " Description"));
    // Wins also count maps that are not available, mapCount does not; the limit keeps 7 wins among
    // 6 maps from reading 7 of 6.
    groupProgress->SetText(
        Context().texts.Format("Maps won", std::min(GetCompletedMapDifficultyCount(difficulty), mapCount), mapCount));
    anim->SetInteger("Group", group);
    for (int index = 0; index < MapPages::kGroups; ++index) {
        difficultyToggles[index]->SetOnSilently(index == group);
        // A badge that has switched itself off must be found as well, to come on again.
        for (GroupBadge* badge : difficultyToggles[index]->GetObject().FindAllBelow<GroupBadge>(engine::Reach::all))
            badge->UpdateSeen();
    }
}

void MapSelectTransition::ShowPips() {
    ResetPips();
    // The row spans all groups. Counts of 8, 6, 0 and 3 maps make 2 + 1 + 0 + 1 = 4 pips, and the
    // last group's first page is number 3.
    for (int page = 0; page < pages.Total(); ++page) {
        MapPip& shown = GetInactivePip();
        if (page == pages.Current()) shown.Activate();
        else shown.Deactivate();
    }
}

void MapSelectTransition::ResetPips() {
    for (Object* shown : pipParent->Children()) shown->SetActive(false);
}

MapPip& MapSelectTransition::GetInactivePip() {
    // Takes a pip that ResetPips switched off and makes a new one if none is left, so the row
    // holds no more pips than the largest total needed.
    const auto spare = std::ranges::find(pipParent->Children(), false, &Object::IsActiveSelf);
    Object& taken = spare == pipParent->Children().end() ? pip->Instantiate("pip", *pipParent) : **spare;
    taken.SetActive(true);
    return taken.Require<MapPip>();
}

void MapSelectTransition::CheatUnlockAllLevels() {
    CurrentPlayer().debugUnlockAllModes = true;
    for (const MapDetails* map : maps::MapSet::FindOrLoad().Maps()) {
        if (map->isAvailable) CurrentPlayer().CompleteMap(map->id);
    }
    UpdateMaps(kTurning);
}

void MapSelectTransition::CheatLockAllLevels() {
    CurrentPlayer().Maps().CheatLockAllLevels();
    UpdateMaps(kTurning);
}

DEFINE_COMPONENT(MapSelectScreen) { ACTION(OnBackClicked); }

void MapSelectScreen::LeaveFor(Text screenName) {
    // Close comes first, so that swipes are ignored from here on.
    GetObject().FindBelow<MapSelectTransition>()->Close();
    GetObject().Require<UiScreen>().CloseAndTransitionToSeq(screenName);
}

}  // namespace app
