#pragma once

#include <deque>
#include <memory>
#include <optional>

#include "app/game/Interruption.h"
#include "app/progression/LootPanels.h"

namespace app {

class BaseRewardPanel;

// Shows loot one entry after the other, over everything. Granting it is the caller's business.
class RewardsScreen final : public Component {
public:
    COMPONENT(RewardsScreen, Component)

    // An empty set never calls back. What comes while the screen shows joins its queue, and calls back with the first.
    static void Show(const player::LootSet& lootSet, Callback OnClosedCallback = {});
    static bool showingRewards() { return bool(instance); }

    void Next();
    void Close();

private:
    void OnWake() override;
    void Update() override;
    void ShowNextEntry();
    BaseRewardPanel& PanelFor(const player::BaseLoot& loot) const;

    static inline Weak<RewardsScreen> instance;
    std::deque<std::shared_ptr<const player::BaseLoot>> queue;
    std::vector<Callback> callbacks;
    std::optional<Interruption> interruption;
    Weak<BaseRewardPanel> genericRewardPanel, instaRankRewardPanel, powerRewardPanel, instaVezadoRewardPanel;
    Weak<BaseRewardPanel> eventRewardPanel, collectionRewardPanel;
    Weak<BaseRewardPanel> activePanel;
};

}  // namespace app
