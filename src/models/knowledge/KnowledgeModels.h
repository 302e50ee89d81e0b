#pragma once

#include "models/core/Model.h"

namespace models {

class KnowledgeModel;
class KnowledgeTierModel;
class ModModel;

// One tree of permanent upgrades, which players buy between matches.
class KnowledgeSetModel final : public Model {
public:
    DEFINITION(KnowledgeSetModel, Model)
    Array<KnowledgeTierModel> tiers;
    Text knowledgeSetName;

    void FixedValues() { knowledgeSetName = name; }
};

class KnowledgeTierModel final : public Model {
public:
    DEFINITION(KnowledgeTierModel, Model)
    int tier;
    int investmentRequired;  // items of the tree to be owned before those of this tier can be bought
    Array<KnowledgeModel> items;
};

class KnowledgeModel final : public Model {
public:
    DEFINITION(KnowledgeModel, Model)
    Text id;
    Ref<ModModel> mod;
    Array<Text> prerequisites;  // ids of items to be owned first
    Text display;
    float offsetX, offsetY;
    bool dontPreApply;  // without effect

    void FixedValues() { name = id; }
    void Built();  // hands dontPreApply on to the bundle
};

}  // namespace models
