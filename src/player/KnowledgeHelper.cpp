/*
 * Answers questions about the knowledge tree and changes the current player's profile when
 * knowledge is bought, reset or switched off. Lookups walk the game model's sets, tiers and items
 * afresh on every call, so there is no index to keep in step with the model. Checking and buying
 * are separate steps: Acquire looks at points and ownership alone, so prerequisites and the tier's
 * investment have to be settled through IsKnowledgePurchasableReason first. Changes end in a save
 * after the profile has been altered, so that points, knowledge and experience reach it together.
 */
#include "player/KnowledgeHelper.h"

#include <fmt/core.h>

#include <algorithm>

#include "models/game/GameModel.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/settings/SkuSettings.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {
namespace {

using models::OnVezadoKnowledgePurchaseModModel;

// The model is borrowed from the game model and must not outlive it. It is null in the empty Item
// that stands for a failed search.
struct Item {
    Text id, set;
    int investmentRequired;
    const models::KnowledgeModel* model;
};

// By set, then tier, then item.
std::vector<Item> AllItems(const GameContext& context) {
    std::vector<Item> items;
    for (const models::KnowledgeSetModel* set : context.Model().knowledgeSets) {
        for (const models::KnowledgeTierModel* tier : set->tiers) {
            for (const models::KnowledgeModel* item : tier->items) {
                items.push_back({item->id, set->knowledgeSetName, tier->investmentRequired, item});
            }
        }
    }
    return items;
}

// All zero for an unknown id. An absent set is any.
Item FindItem(const GameContext& context, Text id, Text set = nullptr) {
    // The list is a temporary that dies with the loop, so the match is handed back as a copy and
    // not by reference.
    for (const Item& item : AllItems(context)) {
        if (item.id == id && (!set || item.set == set)) return item;
    }
    return {};
}

// Finds the bundle that the knowledge item toggles, then the experience grant among that bundle's
// mutators. Null means that the item brings no experience.
const OnVezadoKnowledgePurchaseModModel* ExperienceGrantOf(const models::GameModel& model, Text knowledgeName) {
    for (const models::ModModel& bundle : model.GetDescendants<models::ModModel>()) {
        if (!bundle.toggles.Contains(knowledgeName)) continue;
        for (models::MutatorModModel* entry : bundle.mutatorMods) {
            if (const auto* grant = models::As<OnVezadoKnowledgePurchaseModModel>(entry)) return grant;
        }
        // The search ends at the first bundle that lists the name, even if it holds no grant; a
        // later bundle with the same toggle is not looked at.
        break;
    }
    return nullptr;
}

}  // namespace

int KnowledgeHelper::GetTotal() const { return static_cast<int>(AllItems(context_).size()); }

int KnowledgeHelper::GetSetTotal(Text set) const {
    return static_cast<int>(std::ranges::count(AllItems(context_), set, &Item::set));
}

// Counts from the model's side: knowledge that the player owns but the model does not list in this
// set adds nothing.
int KnowledgeHelper::GetSetLearntTotal(Text set) const {
    return static_cast<int>(std::ranges::count_if(AllItems(context_), [&](const Item& item) {
        return item.set == set && context_.player->HasKnowledge(item.id);
    }));
}

Text KnowledgeHelper::GetKnowledgeSet(Text knowledgeID) const { return FindItem(context_, knowledgeID).set; }

// An unknown id gives 0, which a caller cannot tell from a tier that requires nothing.
int KnowledgeHelper::GetTierInvestmentRequirement(Text knowledgeID) const {
    return FindItem(context_, knowledgeID).investmentRequired;
}

bool KnowledgeHelper::IsKnowledgePurchasable(Text knowledgeID, Text knowledgeSet, int tierRequirement) const {
    return IsKnowledgePurchasableReason(knowledgeID, knowledgeSet, tierRequirement).reason ==
           KnowledgeVerdict::Purchasable;
}

KnowledgeVerdict KnowledgeHelper::IsKnowledgePurchasableReason(Text knowledgeID, Text knowledgeSet,
                                                               int tierRequirement) const {
    const Item item = FindItem(context_, knowledgeID, knowledgeSet);
    // FindItem takes an absent set to mean any set, so it could succeed here without one; that
    // case has to be refused separately.
    if (!item.model || !knowledgeSet) return {KnowledgeVerdict::NotInSet};

    std::vector<Text> missing;
    for (const Text prerequisite : item.model->prerequisites) {
        if (!context_.player->HasKnowledge(prerequisite)) missing.push_back(prerequisite);
    }
    // Leaves before the set is counted, so setLearntTotal stays 0 in this verdict.
    if (!missing.empty()) return {KnowledgeVerdict::MissingPrerequisites, missing};

    const int learnt = GetSetLearntTotal(knowledgeSet);
    // The requirement is the caller's, not the one stored with the item. With 5 learnt and 8
    // required, the verdict is TooLittleInvested and carries the 5.
    if (learnt < tierRequirement) return {KnowledgeVerdict::TooLittleInvested, {}, learnt};
    if (context_.Profile().KnowledgePoints() < 1) return {KnowledgeVerdict::NoPoints, {}, learnt};
    return {KnowledgeVerdict::Purchasable, {}, learnt};
}

bool KnowledgeHelper::Acquire(Text knowledgeID) {
    KavuPlayer& player = *context_.player;
    if (player.Profile().KnowledgePoints() <= 0 || player.HasKnowledge(knowledgeID)) return false;
    player.AcquireKnowledge(knowledgeID);
    // A purchase with a grant has already been saved by the call in the condition, after the
    // experience was added. Saving here is for items without one.
    if (!OnVezadoKnowledgePurchase(knowledgeID)) player.Save();
    return true;
}

bool KnowledgeHelper::OnVezadoKnowledgePurchase(Text knowledgeName) {
    const OnVezadoKnowledgePurchaseModModel* grant = ExperienceGrantOf(context_.Model(), knowledgeName);
    if (!grant) return false;
    const std::vector<Text> listed = util::SplitAtCommas(grant->towers);
    for (const models::TowerModel& tower : context_.Model().GetDescendants<models::TowerModel>()) {
        // Skipping sub-towers and higher tiers keeps a base tower from being paid again for its
        // upgraded models. A listed id without a remaining model gets nothing.
        if (tower.isSubTower || tower.tier != 0) continue;
        for (const Text baseId : listed) {
            if (baseId == tower.baseId) context_.player->AddXP(baseId, grant->xpToAdd);
        }
    }
    // Reached whenever a grant was found, even if no tower matched, because Acquire relies on a
    // true result meaning that the save is done.
    context_.player->Save();
    return true;
}

// Says nothing about money: Respec checks the balance itself.
bool KnowledgeHelper::IsRespecOffered() const {
    return context_.Profile().rank >= kUnlockRank && !context_.Profile().acquiredKnowledge.empty();
}

int KnowledgeHelper::RespecCost() const { return context_.sku.Instance()->settings.mkFullRespecCost; }

bool KnowledgeHelper::Respec() {
    // The balance is cut to whole units before comparing, so 499.9 does not pay for a cost of 500.
    if (util::TruncToInt(context_.Profile().vezadoMoney) < RespecCost()) return false;
    context_.player->SpendVezadoMoney(static_cast<float>(RespecCost()), "VezadoKnowledgeRespec");
    ProfileModel& profile = context_.Profile();
    // One point returns for each acquired item, 12 for 12, so the size must be read before the
    // list is cleared.
    profile.knowledgePoints += static_cast<double>(profile.acquiredKnowledge.size());  // not marked as new
    profile.acquiredKnowledge.clear();
    context_.player->Save();
    return true;
}

void KnowledgeHelper::SetEnabled(bool enabled) {
    // The profile stores the opposite flag, hence the negation. An unchanged setting costs no
    // save.
    if (context_.Profile().knowledgeDisabled == !enabled) return;
    context_.Profile().knowledgeDisabled = !enabled;
    context_.player->Save();
}

void KnowledgeHelper::TraceNames() const {
    for (const Item& item : AllItems(context_)) {
        util::LogWarning(fmt::format("SET: {} ACTUALNAME: {}", item.set.View(), item.id.View()));
    }
}

}  // namespace player
