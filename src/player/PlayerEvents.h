#pragma once

#include <string_view>

#include "player/Forward.h"
#include "player/loot/LootFrom.h"
#include "player/profile/Holdings.h"
#include "util/Event.h"

namespace player {

// What happens to the player, for achievements, analytics and screens. They belong to the context, so a listener need
// not wait for a player, nor follow him when another is loaded. Each is raised after the change.
struct PlayerEvents {
    // Raised before a profile is first compared with the cloud's, and before the cloud's replaces it. Listeners put
    // what belongs to the profile and still lies elsewhere into it, and save it. This player need not be the current
    // one yet.
    util::Event<KavuPlayer&> gathering;
    util::Event<> replaced;  // the profile, by the cloud's

    util::Event<> saved;               // achievements follow the profile here, and must never save
    util::Event<KavuPlayer&> written;  // the disk has his profile
    util::Event<Text /* accountId */> accountMerged;

    util::Event<int /* rank */> rankUp;
    util::Event<Text /* hero */, int /* rank */> unlockHero;
    util::Event<Text /* hero */, Text /* skin */, int /* rank */> unlockHeroSkin;
    util::Event<std::string_view /* tiers */, Text /* tower */, Text /* upgrade */, float /* xpCost */,
                int /* xpLeft */>
        unlockTowerTier;
    util::Event<int /* spent */, Text /* id */, Text /* tree */, int /* pointsLeft */> unlockKnowledge;
    util::Event<float /* amount */, Text /* from */> gainVezadoMoney;
    util::Event<float /* amount */, Text /* on */, int /* balance */> spendVezadoMoney;
    util::Event<Text /* baseTower */, Tiers> useInstaVezado;

    // From loot.
    util::Event<int /* points */, Text /* from */> gainKnowledgePoints;
    util::Event<Text /* baseTower */, Tiers, LootFrom> getInstaVezado;  // once for each tower
    util::Event<Text /* power */, int /* quantity */, LootFrom> getPower;
    util::Event<> doubleCashGranted, towerXpGranted, upgradesChanged, unlocksChanged;
};

}  // namespace player
