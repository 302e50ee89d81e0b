/*
 * Describes the entries of the tower and hero selection and of the store, and gives copied
 * products their own store list.
 */
#include "models/game/ShopModels.h"

#include "models/core/Describe.h"
#include "models/mods/ModModels.h"

namespace models {

DEFINE_MODEL(TowerDetailsModel, "Assets.Scripts.Models.TowerSets") {
    FIELDS(towerId, towerIndex, towerCount, mods);
    f.Children({mods});
    // Entries that differ only in towerId count as equal.
    f.ComparesNot({towerId});
}

DEFINE_MODEL(ShopTowerDetailsModel, "Assets.Scripts.Models.TowerSets") {
    FIELDS(pathOneMax, pathTwoMax, pathThreeMax);
    f.ComparesLikeBase();
}

DEFINE_MODEL(HeroDetailsModel, "Assets.Scripts.Models.TowerSets") {
    FIELDS(upgradeMax, visiblePlayerLevel, vezadoMoneyCost, newestHero);
    f.ComparesLikeBase();
}

DEFINE_MODEL(ProductModel, "Assets.Scripts.Models.Store") {
    FIELDS(productID, productType, loot, order, enabled, stores, overridesProductID, endDate, icon);
    f.NotStored({endDate});
    f.ComparesNot({productType});
}

Ref<Model> ProductModel::Clone(CopyFor copyFor) const {
    const Ref<Model> copy = Model::Clone(copyFor);
    // The base copy would share the list, so a store added to one product would show up in the
    // other. Without a list there is nothing to separate.
    if (stores) {
        List<StoreFilter> own = List<StoreFilter>::Make();
        for (StoreFilter store : stores) own.Add(store);
        static_cast<ProductModel&>(*copy).stores = own;
    }
    return copy;
}

}  // namespace models
