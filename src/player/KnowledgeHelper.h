#pragma once

#include <vector>

#include "player/Forward.h"
#include "util/Constants.h"

namespace player {

// Why an item cannot be bought. If several reasons apply, it is NotInSet, or else the first in this order.
struct KnowledgeVerdict {
    enum Reason { Purchasable, MissingPrerequisites, TooLittleInvested, NoPoints, NotInSet };

    Reason reason = NotInSet;
    std::vector<Text> prereqIDs;  // the missing ones
    int setLearntTotal = 0;       // once none is missing
};

// The rules of the knowledge tree, for the current player. Made where it is needed: it holds nothing.
class KnowledgeHelper {
public:
    // From here on knowledge can be switched off, and reset.
    static constexpr int kUnlockRank = util::Constants::knowledgeUnlockRank;
    static constexpr const char* kSets[] = {"Primary", "Military", "Magic", "Support", "Heroes", "Powers"};

    explicit KnowledgeHelper(GameContext& context) : context_(context) {}

    int GetTotal() const;
    int GetSetTotal(Text set) const;
    int GetSetLearntTotal(Text set) const;
    Text GetKnowledgeSet(Text knowledgeID) const;  // absent for an unknown id
    int GetTierInvestmentRequirement(Text knowledgeID) const;

    bool IsKnowledgePurchasable(Text knowledgeID, Text knowledgeSet, int tierRequirement) const;
    KnowledgeVerdict IsKnowledgePurchasableReason(Text knowledgeID, Text knowledgeSet, int tierRequirement) const;

    // Buys the item, with the experience that it brings, in one save. False without a point, or when it is owned.
    bool Acquire(Text knowledgeID);
    // Grants that experience and saves; false, and nothing happens, for an item that brings none.
    bool OnVezadoKnowledgePurchase(Text knowledgeName);

    bool IsRespecOffered() const;
    int RespecCost() const;
    bool Respec();                  // every point comes back; false when the player cannot pay
    void SetEnabled(bool enabled);  // for matches; saves when it changes

    void TraceNames() const;

private:
    GameContext& context_;
};

}  // namespace player
