/*
 * Shows which buffs a tower has, or would get at a place where it may be put. OnWake makes one
 * hidden icon for each kind of buff. Show and UpdatePlacedTowerBuffs then collect buffs into
 * groups_ through GroupBuff, and ShowGroups places the panel, matches icons to groups and empties
 * the groups again. Show also keeps a list of the giving towers, whose highlight lasts until
 * ClearBuffHighlightUI and is not ended by Hide.
 */
#include "app/hud/BuffIndicatorUi.h"

#include <algorithm>

#include "app/game/InGame.h"
#include "bridge/VistaToSimulation.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "models/display/DisplayModels.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "simulation/match/InputManager.h"
#include "simulation/towers/Tower.h"

namespace app {

using models::BuffIndicatorModel;
using simulation::BuffQuery;

namespace {

// Icon name and buff name together make a kind. The result points into the vector, so it must not
// be used after the vector grows. Each group needs an indicator, which GroupBuff ensures by
// turning away buffs without one.
const BuffQuery* FindKind(const std::vector<BuffQuery>& groups, Text iconName, Text buffName) {
    const auto found = std::ranges::find_if(groups, [&](const BuffQuery& group) {
        return group.buffIndicator->iconName == iconName && group.buffIndicator->buffName == buffName;
    });
    return found == groups.end() ? nullptr : &*found;
}

bool Reaches(const bridge::TowerToSimulation& tower, Vector3 point) {
    const Vector3 way = tower.GetSimPosition() - point;
    const float range = tower.Def()->range;
    // Squares are compared, which spares the root, and height is left out. With a range of 40, an
    // offset of 24 and 32 gives 576 + 1024 = 1600 and is just within reach.
    return way.x * way.x + way.y * way.y <= range * range || tower.HasGlobalRangeBuffBehavior();
}

std::string Times(int count) { return count >= 1 ? "x" + std::to_string(count) : ""; }

}  // namespace

void GroupBuff(std::vector<BuffQuery>& groups, const BuffQuery& buff) {
    if (!buff.buffIndicator) return;
    const BuffIndicatorModel& indicator = *buff.buffIndicator;
    const BuffQuery* known = FindKind(groups, indicator.iconName, indicator.buffName);
    // A new kind starts as a copy of its first buff, counts included. The index turns the const
    // pointer from FindKind into a group that can be changed.
    BuffQuery& group = known ? groups[known - groups.data()] : groups.emplace_back(buff);
    if (group.buffIndicator->maxStackSize < indicator.maxStackSize) group.buffIndicator = buff.buffIndicator;

    // A buff that brings its own available count, or does not stack, adds nothing further: the
    // group keeps the counts it has.
    if (buff.availableBuffCount != 0 || !indicator.stackable) return;
    if (buff.unavailableBuffCount > 0) {
        const int before = known ? group.unavailableBuffCount : 0;  // the first is not to count twice
        // If the first buff has 2 unavailable, its copy already says 2, so counting starts from 0
        // and gives 2, not 4. A second buff with 1 makes it 3, as far as the stack size allows.
        group.unavailableBuffCount = std::min(before + buff.unavailableBuffCount, indicator.maxStackSize);
    } else {
        // Buffs without a count are counted singly: the first raises the copied 0 to 1, the next
        // makes it 2, up to the largest stack size seen for the kind.
        group.availableBuffCount = std::min(group.availableBuffCount + 1, group.buffIndicator->maxStackSize);
    }
}

// The icon of one kind of buff, with one image for a buff that works now and another for one that
// does not. ShowGroups finds its group by the two public names.
class BuffIcon final : public Component {
public:
    COMPONENT(BuffIcon, Component)

    void Initialise(const Sprite* sprite) {
        activeIcon->SetSprite(sprite);
        inactiveIcon->SetSprite(sprite);
    }

    void Show(const BuffQuery& query) {
        SetActive(true);
        if (query.canCurrentlyBuff || query.canEventuallyBuff || query.unavailableBuffCount > 0) {
            activeIcon->SetActive(query.canCurrentlyBuff);
            inactiveIcon->SetActive(!query.canCurrentlyBuff);
        }
        buffMultiplierTxt->SetText(Times(query.availableBuffCount));
        // Unavailable stacks are told only when none is available, so at most one of the two
        // labels has text. With 0 available and 2 unavailable, this one reads "x2".
        buffMultiplierMaxReachedTxt->SetText(Times(query.availableBuffCount == 0 ? query.unavailableBuffCount : 0));
    }

    void Hide() { SetActive(false); }

    Text iconName, buffName;

private:
    Weak<Image> activeIcon, inactiveIcon;
    Weak<Label> buffMultiplierTxt, buffMultiplierMaxReachedTxt;
};
DEFINE_COMPONENT(BuffIcon) { FIELDS(activeIcon, inactiveIcon, buffMultiplierTxt, buffMultiplierMaxReachedTxt); }

DEFINE_COMPONENT(BuffIndicatorUi) { FIELDS(buffsUi, icons, buffPrefab, iconFolder); }

// Defined here, where BuffIcon is complete; the header only declares it.
BuffIndicatorUi::BuffIndicatorUi() = default;
BuffIndicatorUi::~BuffIndicatorUi() = default;

void BuffIndicatorUi::OnWake() {
    instance = this;
    for (const BuffIndicatorModel* indicator : GameData().buffIndicatorModels)
        AddIcon(indicator->iconName, indicator->buffName, indicator->name);
    // Added by hand after the models. It needs no model name, because that is used only where the
    // icon name is missing.
    AddIcon("BuffIconTrueSunGod555", "SuperVezadoTemple", nullptr);
}

void BuffIndicatorUi::AddIcon(Text iconName, Text buffName, Text modelName) {
    const bool isMissing = iconName.IsNullOrEmpty();
    const Text name = isMissing ? Text("MissingIcon-") + modelName : iconName + buffName;
    // The child's name serves as the key, so models that share icon and buff name get a single
    // icon.
    if (icons->FindChild(name)) return;
    BuffIcon& icon = buffPrefab->Instantiate(name, *icons).Require<BuffIcon>();
    icon.Hide();
    // A placeholder without an icon name stays hidden for good, since it does not enter
    // allBuffIcons, which ShowGroups goes through.
    if (isMissing) return;
    icon.Initialise(GetSprite(iconFolder + iconName.CString()));
    icon.iconName = iconName;
    icon.buffName = buffName;
    allBuffIcons.push_back(icon);
}

void BuffIndicatorUi::Show(const simulation::PlacementQuery& placementQuery, const models::TowerModel& towerModel) {
    if (towerModel.isPowerTower) return;
    // Must come before the list is filled anew, because only the list knows which towers are
    // highlighted.
    ClearBuffHighlightUI();
    groups_.clear();
    for (const TowerHandle& tower : Bridge().GetAllTowers()) {
        if (!Reaches(*tower, placementQuery.position)) continue;
        const std::vector<BuffQuery> buffs =
            tower->GetBuffsAffectingPlacementTower(towerModel, placementQuery.position);
        for (const BuffQuery& buff : buffs) GroupBuff(groups_, buff);
        if (!buffs.empty()) towersBuffingThisTower.push_back(tower);
    }
    for (const BuffQuery& buff : placementQuery.supportBuffs) {
        if (!buff.buffIndicator || (!buff.canCurrentlyBuff && !buff.canEventuallyBuff)) continue;
        GroupBuff(groups_, buff);
        // A buff may name no tower, or one that the bridge does not find. It is still counted, but
        // nothing is highlighted for it.
        if (TowerHandle giver = buff.tower ? Bridge().GetTower(buff.tower->Id) : nullptr)
            towersBuffingThisTower.push_back(std::move(giver));
    }
    for (const TowerHandle& tower : towersBuffingThisTower) tower->SetHilight(true);
    ShowGroups(placementQuery.position);
}

void BuffIndicatorUi::UpdatePlacedTowerBuffs(const bridge::TowerToSimulation* tower) {
    if (!tower || tower->IsDestroyed()) return;
    if (tower->Def()->isPowerTower) return Hide();  // the last tower's may still be there
    groups_.clear();
    for (const simulation::TimedMutator* timed : tower->GetSimTower()->GetMutators()) {
        const models::BehaviorMutator& mutator = *timed->mutator;
        if (!mutator.buffIndicator) continue;
        if (mutator.buffIndicator->onlyShowBuffIfMutated && !mutator.WasModelMutated(*tower->Root())) continue;
        // These buffs are already at work, hence the active image. A stack count above zero is
        // shown as it is, while two stackable mutators with a count of 0 are counted singly and
        // read "x2".
        GroupBuff(groups_, {.buffIndicator = mutator.buffIndicator,
                            .canCurrentlyBuff = true,
                            .availableBuffCount = mutator.StackCount()});
    }
    ShowGroups(tower->GetSimPosition());
}

void BuffIndicatorUi::ShowGroups(Vector3 position) {
    buffsUi->SetActive(true);
    const Vector2 pixel = InGame::instance->GetUIFromWorld({position.x, -position.y}, false);
    buffsUi->SetWorldPosition({pixel.x, pixel.y, 0});
    for (const Weak<BuffIcon>& icon : allBuffIcons) {
        // A group for which there is no icon is passed over, and icons without a group are hidden,
        // so nothing stays from the tower shown before.
        if (const BuffQuery* group = FindKind(groups_, icon->iconName, icon->buffName)) icon->Show(*group);
        else icon->Hide();
    }
    groups_.clear();  // they hold on to the match's definitions
}

void BuffIndicatorUi::ClearBuffHighlightUI() {
    for (const TowerHandle& tower : towersBuffingThisTower) tower->SetHilight(false);
    towersBuffingThisTower.clear();
}

void BuffIndicatorUi::Hide() { buffsUi->SetActive(false); }

}  // namespace app
