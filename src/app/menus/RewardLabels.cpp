/*
 * Fills the labels that show the money and the event items a win would bring. LateStart takes map,
 * difficulty and mode from the shared choice in the context, from a field or from the button
 * above, and hands them or the resulting amount to a Show of the base class. One family shows
 * money, with a large and a small icon; the other shows event items, and its groups pick a label
 * by theme. Nothing here watches the choice, so a change needs another LateStart.
 */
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

// A map that the set does not know gives an empty group, which is passed on to the reward
// calculation as it is.
Text GroupOfSelectedMap() {
    const maps::MapDetails* map = maps::MapSet::FindOrLoad().Find(SelectedMap().View());
    return map ? map->difficulty : Text("");
}

const ModeButton* GetParentModeButton(const Component& label) { return label.GetObject().FindAbove<ModeButton>(); }

// Large while the first win's bonus is still to be had.
class VezadoMoneyLabel : public RewardLabel {
public:
    COMPONENT(VezadoMoneyLabel, RewardLabel)

protected:
    struct Reward {
        int amount = 0;
        bool isBonusTaken = false;
    };

    // The map comes from the choice, but difficulty, mode and co-op are handed in, because the
    // kinds of label take them from different places: the difficulty buttons try several modes,
    // and the co-op label insists on true.
    static Reward RewardOf(Text difficulty, Text mode, bool coopMode) {
        return {Game::GetVezadoMoneyReward(SelectedMap(), difficulty, GroupOfSelectedMap(), mode, GameData(), true,
                                           coopMode),
                CurrentPlayer().HasFirstCompletedMapMmBonusBeenRewarded(SelectedMap(), difficulty, mode)};
    }

    // Exactly one of the two icons is on afterwards. The label that belongs to the other keeps its
    // old text.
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
        // Starts at 0 with the bonus still open, so if no mode is unlocked the large icon shows 0.
        Reward best;
        for (const Text mode : GetModes(difficulty)) {
            if (!CurrentPlayer().IsModeUnlocked(SelectedMap(), difficulty, mode)) continue;
            const Reward reward = RewardOf(difficulty, mode, Context().choice.selectedCoopMode);
            // Strictly more, so of two modes with equal amounts the earlier one decides which icon
            // is shown, and Standard comes first.
            if (reward.amount > best.amount) best = reward;
        }
        Show(best);
    }

private:
    // But for the sandbox, which brings nothing.
    static std::vector<Text> GetModes(Text difficulty) {
        // Standard is offered at whichever difficulty is asked for, so it goes in by hand; the
        // others join the one difficulty that they regularly belong to. A mode listed twice would
        // not alter the result, as the caller just looks for the highest amount.
        std::vector<Text> modes{ModeType::Standard};
        for (const Text mode : ModeType::allModes) {
            if (ModeType::GetRegularDifficultyForMode(mode) == difficulty) modes.push_back(mode);
        }
        return modes;
    }

    Text difficulty;
};
DEFINE_COMPONENT(DifficultySelectMmItems) { FIELDS(difficulty); }

class ModeSelectVezadoMoneyLabel final : public VezadoMoneyLabel {
public:
    COMPONENT(ModeSelectVezadoMoneyLabel, VezadoMoneyLabel)
    void LateStart() override {
        // The label has to sit somewhere below a ModeButton, since the pointer is used without a
        // test.
        Show(RewardOf(SelectedDifficulty(), GetParentModeButton(*this)->modeType, Context().choice.selectedCoopMode));
    }
};
DEFINE_COMPONENT(ModeSelectVezadoMoneyLabel) {}

class CoopVezadoMoneyLabel final : public VezadoMoneyLabel {
public:
    COMPONENT(CoopVezadoMoneyLabel, VezadoMoneyLabel)
    void LateStart() override {
        // In a lobby the map or the difficulty may still be open; the label then stays as it was.
        // Co-op is given as true rather than read from the choice.
        if (AreMapAndDifficultyChosen()) Show(RewardOf(SelectedDifficulty(), Context().choice.selectedMode, true));
    }
};
DEFINE_COMPONENT(CoopVezadoMoneyLabel) {}

// How many items of the running collection event a win brings.
class CollectionEventItemLabel : public RewardLabel {
public:
    COMPONENT(CollectionEventItemLabel, RewardLabel)

protected:
    void Show(Text difficulty, Text mode) {
        const player::CollectionEventDataHelper& collection = Context().collection;
        // Without an event the text is left alone; hiding is the work of CollectionEventItems.
        if (!collection.IsEventActive()) return;
        const int count =
            collection.GetNumOfCollectedItems(mode, SelectedMap(), difficulty, GroupOfSelectedMap(), false, false);
        GetObject().FindBelow<Label>(engine::Reach::all)->SetText(count);
    }
};
DEFINE_COMPONENT(CollectionEventItemLabel) {}

// Takes its difficulty from its own field, as none need be chosen yet on such a button, and counts
// for the Standard mode.
class DifficultyCollectionEventItemLabel final : public CollectionEventItemLabel {
public:
    COMPONENT(DifficultyCollectionEventItemLabel, CollectionEventItemLabel)
    void LateStart() override { Show(difficultyType, ModeType::Standard); }

private:
    Text difficultyType;
};
DEFINE_COMPONENT(DifficultyCollectionEventItemLabel) { FIELDS(difficultyType); }

// For the mode of the button that it is on, else for the one that is chosen.
class ModeCollectionEventItemLabel final : public CollectionEventItemLabel {
public:
    COMPONENT(ModeCollectionEventItemLabel, CollectionEventItemLabel)
    void LateStart() override {
        if (!AreMapAndDifficultyChosen()) return;
        const ModeButton* modeButton = GetParentModeButton(*this);
        Show(SelectedDifficulty(), modeButton ? modeButton->modeType : Context().choice.selectedMode);
    }
};
DEFINE_COMPONENT(ModeCollectionEventItemLabel) {}

// Has a label for each theme, and shows that of the running event. Without one it is not there.
class CollectionEventItems : public RewardLabel {
public:
    COMPONENT(CollectionEventItems, RewardLabel)

protected:
    using Labels = std::vector<Weak<CollectionEventItemLabel>>;

    void Show(const Labels& labels) {
        const player::CollectionEventDataHelper& collection = Context().collection;
        if (!collection.IsEventActive()) return SetActive(false);
        for (int theme = 0; theme < std::ssize(labels); ++theme) {
            // The place in the list is the number of the theme, so the labels must be bound in the
            // order of that enum. With theme 1 the second label is on and the rest are off.
            labels[theme]->SetActive(theme == static_cast<int>(collection.Theme()));
            // Asked directly as well, so that another LateStart of the group also renews the
            // counts of its labels instead of leaving those from their own start.
            labels[theme]->LateStart();
        }
    }
};
DEFINE_COMPONENT(CollectionEventItems) {}

class DifficultyCollectionEventItems final : public CollectionEventItems {
public:
    COMPONENT(DifficultyCollectionEventItems, CollectionEventItems)
    void LateStart() override { Show(difficultyCollectionEventItemLabels); }

private:
    Labels difficultyCollectionEventItemLabels;
};
DEFINE_COMPONENT(DifficultyCollectionEventItems) { FIELDS(difficultyCollectionEventItemLabels); }

class ModeCollectionEventItems final : public CollectionEventItems {
public:
    COMPONENT(ModeCollectionEventItems, CollectionEventItems)
    void LateStart() override { Show(modeCollectionEventItemLabels); }

private:
    Labels modeCollectionEventItemLabels;
};
DEFINE_COMPONENT(ModeCollectionEventItems) { FIELDS(modeCollectionEventItemLabels); }

}  // namespace
}  // namespace app
