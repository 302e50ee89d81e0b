#include "app/menus/MapSelect.h"

#include <algorithm>

#include <fmt/format.h>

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

static_assert(maps::kMapDifficulties.size() == MapPages::kGroups);

std::vector<MapDetails*> AvailableMaps(Text difficulty) {
    std::vector<MapDetails*> found = maps::MapSet::FindOrLoad().Maps();
    std::erase_if(found, [&](const MapDetails* map) { return !map->isAvailable || map->difficulty != difficulty; });
    return found;
}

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

bool IsOpen(const MapDetails& map) { return map.difficulty == "Beginner" || CurrentPlayer().HasSeenMapUnlock(map.id); }

bool IsReadyToOpen(const MapDetails& map) {
    return !IsOpen(map) &&
           GetCompletedMapDifficultyCount(map.unlockDifficulty) > GetSeenMapDifficultyCount(map.difficulty);
}

// A badge on the toggle of a group, which shows while there is a map of some kind in it.
class GroupBadge : public Component {
public:
    COMPONENT(GroupBadge, Component)
    void UpdateSeen() {
        SetActive(
            std::ranges::any_of(AvailableMaps(difficulty), [this](const MapDetails* map) { return Tells(*map); }));
    }

private:
    virtual bool Tells(const MapDetails& map) const = 0;

    Text difficulty;
};
DEFINE_COMPONENT(GroupBadge) { FIELDS(difficulty); }

class NewMapChecker final : public GroupBadge {
public:
    COMPONENT(NewMapChecker, GroupBadge)

private:
    bool Tells(const MapDetails& map) const override {
        return IsAnnouncedAsNew(map.id) && !CurrentPlayer().HasSeenNewMapDifficulty(map.id);
    }
};
DEFINE_COMPONENT(NewMapChecker) {}

class SeenMapChecker final : public GroupBadge {
public:
    COMPONENT(SeenMapChecker, GroupBadge)

private:
    bool Tells(const MapDetails& map) const override { return IsReadyToOpen(map); }
};
DEFINE_COMPONENT(SeenMapChecker) {}

class MapPip final : public Component {
public:
    COMPONENT(MapPip, Component)
    void Show(bool isLit) { pipImage->SetSprite(isLit ? activatedSprite : deactivatedSprite); }

private:
    Weak<Image> pipImage;
    const Sprite *activatedSprite = nullptr, *deactivatedSprite = nullptr;
};
DEFINE_COMPONENT(MapPip) { FIELDS(pipImage, activatedSprite, deactivatedSprite); }

}  // namespace

DEFINE_COMPONENT(MapSelectTransition) {
    FIELDS(mapButtons, difficultyToggles, pip, pipParent, anim, groupDescription, groupProgress, gestureSetting,
           unlockSpacing);
    ACTION(NextPage);
    ACTION(PrevPage);
    ACTION(CheatUnlockAllLevels);
    ACTION(CheatLockAllLevels);
}

// By their clicks, because one on the toggle that is on counts too.
void MapSelectTransition::OnWake() {
    for (int index = 0; index < MapPages::kGroups; ++index) {
        Listen(difficultyToggles.at(index)->onPointerClick, [this, index](bool) { SetDifficultyIndex(index); });
    }
}

void MapSelectTransition::OnEnable() {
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
    if (anim->GetInteger("AnimationIndex") == kClosing) return;
    turn();
    GenericUIButtonClickSounds::instance->PlayClick3Sound();
    UpdateMaps(kTurning);
}

void MapSelectTransition::Close() { anim->SetInteger("AnimationIndex", kClosing); }

void MapSelectTransition::UpdateMaps(AnimationIndex animationIndex) {
    for (int group = 0; group < MapPages::kGroups; ++group) {
        pages.mapCounts[group] = static_cast<int>(AvailableMaps(maps::kMapDifficulties[group]).size());
    }
    ShowMaps(AvailableMaps(maps::kMapDifficulties[pages.group]), animationIndex == kTurning ? 0 : 1);
    ShowGroup(pages.mapCounts[pages.group]);
    ShowPips();
    anim->SetInteger("AnimationIndex", animationIndex);
    CurrentPlayer().Save();
}

void MapSelectTransition::ShowMaps(const std::vector<MapDetails*>& selectedMaps, float medalDelay) {
    std::size_t index = pages.page * mapButtons.size();
    int shown = 0;
    float unlockDelay = 0;
    for (const Weak<MapButton>& button : mapButtons) {
        button->SetActive(false);  // so that it swings in anew
        if (index >= selectedMaps.size()) continue;
        const MapDetails& map = *selectedMaps[index++];
        const bool opensNow = IsReadyToOpen(map);
        if (opensNow) {
            unlockDelay += unlockSpacing;
            CurrentPlayer().MarkSeenMapUnlock(map.id);
        }
        button->SetActive(true);
        button->Init(map,
                     {.locked = !IsOpen(map), .showUnlock = opensNow, .unlockDelay = unlockDelay, .delay = medalDelay});
        ++shown;
    }
    anim->SetInteger("Maps", shown);
}

void MapSelectTransition::ShowGroup(int mapCount) {
    const Text group = maps::kMapDifficulties[pages.group];
    groupDescription->SetText(GetText(fmt::format("{} Description", group.View())));
    groupProgress->SetText(
        Context().texts.Format("Maps won", std::min(GetCompletedMapDifficultyCount(group), mapCount), mapCount));
    anim->SetInteger("Group", pages.group);
    for (int index = 0; index < MapPages::kGroups; ++index) {
        difficultyToggles[index]->SetOnSilently(index == pages.group);
        for (GroupBadge* badge : difficultyToggles[index]->GetObject().FindAllBelow<GroupBadge>(engine::Reach::all)) {
            badge->UpdateSeen();
        }
    }
}

void MapSelectTransition::ShowPips() {
    while (std::ssize(pipParent->Children()) < pages.Total()) pip->Instantiate("pip", *pipParent);
    int index = 0;
    for (Object* shown : pipParent->Children()) shown->Require<MapPip>().Show(index++ == pages.Current());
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
    GetObject().FindBelow<MapSelectTransition>()->Close();
    GetObject().Require<UiScreen>().CloseAndTransitionToSeq(screenName);
}

}  // namespace app
