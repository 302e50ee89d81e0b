#include "app/menus/RewardLabels.h"

#include "app/boot/Game.h"
#include "app/menus/ModeSelect.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "widgets/CashText.h"

namespace app {

DEFINE_COMPONENT(RewardLabel) {}

namespace {

using models::ModeType;

Text SelectedMap() { return Context().choice.selectedMap; }

Text SelectedDifficulty() { return Context().choice.selectedDifficulty; }

bool AreMapAndDifficultyChosen() { return !SelectedMap().View().empty() && !SelectedDifficulty().View().empty(); }

Text GroupOfSelectedMap() {
    const maps::MapDetails* map = maps::MapSet::FindOrLoad().Find(SelectedMap().View());
    return map ? map->difficulty : Text("");
}

// That of the button that it is on, if any.
Text ModeOf(const Component& label) {
    const ModeButton* button = label.GetObject().FindAbove<ModeButton>();
    return button ? button->modeType : Context().choice.selectedMode;
}

// Large while the first win's bonus is still to be had.
class VezadoMoneyLabel : public RewardLabel {
public:
    COMPONENT(VezadoMoneyLabel, RewardLabel)

protected:
    struct Reward {
        int amount = 0;
        bool isBonusTaken = false;
    };

    static Reward RewardOf(Text difficulty, Text mode, bool coopMode) {
        return {Game::GetVezadoMoneyReward(SelectedMap(), difficulty, GroupOfSelectedMap(), mode, GameData(), true,
                                           coopMode),
                CurrentPlayer().HasFirstCompletedMapMmBonusBeenRewarded(SelectedMap(), difficulty, mode)};
    }

    void Show(Reward reward) {
        vezadoMoneyIconLarge->SetActive(!reward.isBonusTaken);
        vezadoMoneyIconSmall->SetActive(reward.isBonusTaken);
        (reward.isBonusTaken ? smallTxt : largeTxt)->SetText(CashText(reward.amount, CashForm::plain));
    }

private:
    Weak<Object> vezadoMoneyIconLarge, vezadoMoneyIconSmall;
    Weak<Label> largeTxt, smallTxt;
};
DEFINE_COMPONENT(VezadoMoneyLabel) { FIELDS(vezadoMoneyIconLarge, largeTxt, vezadoMoneyIconSmall, smallTxt); }

// The most that any open mode of a difficulty brings.
class DifficultySelectMmItems final : public VezadoMoneyLabel {
public:
    COMPONENT(DifficultySelectMmItems, VezadoMoneyLabel)

    void LateStart() override {
        Reward best;
        for (const Text mode : ModeType::allModes) {
            const bool isOfDifficulty =
                mode == ModeType::Standard || ModeType::GetRegularDifficultyForMode(mode) == difficulty;
            if (!isOfDifficulty || !CurrentPlayer().IsModeUnlocked(SelectedMap(), difficulty, mode)) continue;
            const Reward reward = RewardOf(difficulty, mode, Context().choice.selectedCoopMode);
            if (reward.amount > best.amount) best = reward;
        }
        Show(best);
    }

private:
    Text difficulty;
};
DEFINE_COMPONENT(DifficultySelectMmItems) { FIELDS(difficulty); }

class ModeSelectVezadoMoneyLabel final : public VezadoMoneyLabel {
public:
    COMPONENT(ModeSelectVezadoMoneyLabel, VezadoMoneyLabel)
    void LateStart() override {
        Show(RewardOf(SelectedDifficulty(), ModeOf(*this), Context().choice.selectedCoopMode));
    }
};
DEFINE_COMPONENT(ModeSelectVezadoMoneyLabel) {}

class CoopVezadoMoneyLabel final : public VezadoMoneyLabel {
public:
    COMPONENT(CoopVezadoMoneyLabel, VezadoMoneyLabel)
    void LateStart() override {
        if (AreMapAndDifficultyChosen()) Show(RewardOf(SelectedDifficulty(), Context().choice.selectedMode, true));
    }
};
DEFINE_COMPONENT(CoopVezadoMoneyLabel) {}

// How many items of the running collection event a win brings. It has a child with a label for each theme, in the
// order of ThemeType, and is not there without such an event.
class CollectionEventItems : public RewardLabel {
public:
    COMPONENT(CollectionEventItems, RewardLabel)

protected:
    void Show(Text difficulty, Text mode) {
        const player::CollectionEventDataHelper& collection = Context().collection;
        if (!collection.IsEventActive()) return SetActive(false);
        int theme = 0;
        for (Object* item : GetObject().Children()) {
            item->SetActive(theme++ == static_cast<int>(collection.Theme()));
            if (!item->IsActiveSelf() || SelectedMap().View().empty() || difficulty.View().empty()) continue;
            const int count =
                collection.GetNumOfCollectedItems(mode, SelectedMap(), difficulty, GroupOfSelectedMap(), false, false);
            item->FindBelow<Label>(engine::Reach::all)->SetText(std::to_string(count));
        }
    }
};
DEFINE_COMPONENT(CollectionEventItems) {}

class DifficultyCollectionEventItems final : public CollectionEventItems {
public:
    COMPONENT(DifficultyCollectionEventItems, CollectionEventItems)
    void LateStart() override { Show(difficultyType, ModeType::Standard); }

private:
    Text difficultyType;
};
DEFINE_COMPONENT(DifficultyCollectionEventItems) { FIELDS(difficultyType); }

class ModeCollectionEventItems final : public CollectionEventItems {
public:
    COMPONENT(ModeCollectionEventItems, CollectionEventItems)
    void LateStart() override { Show(SelectedDifficulty(), ModeOf(*this)); }
};
DEFINE_COMPONENT(ModeCollectionEventItems) {}

}  // namespace
}  // namespace app
