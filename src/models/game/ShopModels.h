#pragma once

#include "models/core/Model.h"

namespace models {

class ApplyModModel;

// A tower or hero that can be bought.
class TowerDetailsModel : public Model {
public:
    DEFINITION(TowerDetailsModel, Model)
    Text towerId;
    int towerIndex;  // place in the shop
    int towerCount;  // how many may be placed; 0 makes it unavailable, -1 sets no limit
    Array<ApplyModModel> mods;

    bool IsAvailable() const { return towerCount != 0; }
    void FixedValues() { name = towerId; }
};

class ShopTowerDetailsModel final : public TowerDetailsModel {
public:
    DEFINITION(ShopTowerDetailsModel, TowerDetailsModel)
    int pathOneMax, pathTwoMax, pathThreeMax;  // the highest tier allowed on each upgrade path

    int GetPathMax(int path) const {
        return path == 0 ? pathOneMax : path == 1 ? pathTwoMax : path == 2 ? pathThreeMax : 5;
    }
};

class HeroDetailsModel final : public TowerDetailsModel {
public:
    DEFINITION(HeroDetailsModel, TowerDetailsModel)
    int upgradeMax;          // without effect
    int visiblePlayerLevel;  // the rank from which on players see the hero
    int vezadoMoneyCost;
    bool newestHero;  // stands at the front of the list
};

// One bundle of the store.
enum class ProductModelType : std::int32_t { Standard = 0, LimitedTime = 1, Sale = 2 };

class ProductModel final : public Model {
public:
    DEFINITION(ProductModel, Model)
    Text productID;
    ProductModelType productType;  // without effect, as overridesProductID
    Text loot;
    int order;
    bool enabled;
    List<StoreFilter> stores;
    Text overridesProductID;
    std::int64_t endDate;
    Text icon;

    void StartValues() { enabled = true; }
    Ref<Model> Clone(CopyFor copyFor) const override;
};

}  // namespace models
