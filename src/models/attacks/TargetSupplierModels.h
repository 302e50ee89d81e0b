#pragma once

#include "models/attacks/AttackModels.h"

namespace models {

// A way to choose targets that players are offered if its isSelectable says so. kMode is its name there: First, Last
// and so on. Several classes may have one name: an attack follows the one that it has itself.
template <class Self>
class SelectableTargetSupplier : public TargetSupplierModel {
public:
    Text GetName() const override {
        static const Text name = Self::kMode;
        return name;
    }
    bool IsSelectable() const override { return static_cast<const Self*>(this)->isSelectable; }
};

// ---- units ----------------------------------------------------------------------------------------------------------

class TargetFirstModel final : public SelectableTargetSupplier<TargetFirstModel> {
public:
    DEFINITION(TargetFirstModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    bool isSelectable;
};

class TargetLastModel final : public SelectableTargetSupplier<TargetLastModel> {
public:
    DEFINITION(TargetLastModel, TargetSupplierModel)
    static constexpr const char* kMode = "Last";
    bool isSelectable;
};

class TargetCloseModel final : public SelectableTargetSupplier<TargetCloseModel> {
public:
    DEFINITION(TargetCloseModel, TargetSupplierModel)
    static constexpr const char* kMode = "Close";
    bool isSelectable;
};

class TargetStrongModel final : public SelectableTargetSupplier<TargetStrongModel> {
public:
    DEFINITION(TargetStrongModel, TargetSupplierModel)
    static constexpr const char* kMode = "Strong";
    bool isSelectable;
};

// The same four for towers that see what others see (AttackModel::addsToSharedGrid).
class TargetFirstSharedRangeModel final : public SelectableTargetSupplier<TargetFirstSharedRangeModel> {
public:
    DEFINITION(TargetFirstSharedRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    bool isSelectable;
    bool isSharedRangeEnabled;  // else it only sees by itself
    bool isGlobalRange;         // without effect
};

class TargetLastSharedRangeModel final : public SelectableTargetSupplier<TargetLastSharedRangeModel> {
public:
    DEFINITION(TargetLastSharedRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "Last";
    bool isSelectable;
    bool isSharedRangeEnabled;
    bool isGlobalRange;
};

class TargetCloseSharedRangeModel final : public SelectableTargetSupplier<TargetCloseSharedRangeModel> {
public:
    DEFINITION(TargetCloseSharedRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "Close";
    bool isSelectable;
    bool isSharedRangeEnabled;
    bool isGlobalRange;
};

class TargetStrongSharedRangeModel final : public SelectableTargetSupplier<TargetStrongSharedRangeModel> {
public:
    DEFINITION(TargetStrongSharedRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "Strong";
    bool isSelectable;
    bool isSharedRangeEnabled;
    bool isGlobalRange;
};

// The same four for attacks from an air unit: it looks around itself, and not around the tower.
class TargetFirstAirUnitModel final : public SelectableTargetSupplier<TargetFirstAirUnitModel> {
public:
    DEFINITION(TargetFirstAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    bool isSelectable;
};

class TargetLastAirUnitModel final : public SelectableTargetSupplier<TargetLastAirUnitModel> {
public:
    DEFINITION(TargetLastAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "Last";
    bool isSelectable;
};

class TargetCloseAirUnitModel final : public SelectableTargetSupplier<TargetCloseAirUnitModel> {
public:
    DEFINITION(TargetCloseAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "Close";
    bool isSelectable;
};

class TargetStrongAirUnitModel final : public SelectableTargetSupplier<TargetStrongAirUnitModel> {
public:
    DEFINITION(TargetStrongAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "Strong";
    bool isSelectable;
};

// A point straight ahead of the air unit.
class TargetInFrontOfAirUnitModel final : public SelectableTargetSupplier<TargetInFrontOfAirUnitModel> {
public:
    DEFINITION(TargetInFrontOfAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetInFront";
    bool isSelectable;
};

// Units that are about to leave the track come first, then those that carry many others, then the rest by their danger.
class TargetEliteTargettingModel final : public SelectableTargetSupplier<TargetEliteTargettingModel> {
public:
    DEFINITION(TargetEliteTargettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "Elite";
    bool isSelectable;
    float exitDistance;  // this near to the end of the track a unit is about to leave
};

// Carriers that have room for one more hook.
class TargetGrapplableModel final : public SelectableTargetSupplier<TargetGrapplableModel> {
public:
    DEFINITION(TargetGrapplableModel, TargetSupplierModel)
    static constexpr const char* kMode = "Grapplable";
    bool canHitVizi;  // looks for up to nine units, else for one
    bool isSelectable;
};

// Carriers only.
class TargetRozuModel final : public SelectableTargetSupplier<TargetRozuModel> {
public:
    DEFINITION(TargetRozuModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetRozu";
    bool isSelectable;
    bool findStrongest;  // without effect: always the strongest
};

// Units with this tag only.
class TargetTagModel final : public SelectableTargetSupplier<TargetTagModel> {
public:
    DEFINITION(TargetTagModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetTag";
    Text tag;
    bool isSelectable;
    bool findStrongest;  // else the first
};

class RandomTargetModel final : public SelectableTargetSupplier<RandomTargetModel> {
public:
    DEFINITION(RandomTargetModel, TargetSupplierModel)
    static constexpr const char* kMode = "RandomTarget";
    bool isSelectable;
};

// As the player chose, if this attack has that mode; else by its own targetProvider, which players are not offered.
class TargetIndependantModel final : public SelectableTargetSupplier<TargetIndependantModel> {
public:
    DEFINITION(TargetIndependantModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetIndependant";
    bool isSelectable;
    Ref<TargetSupplierModel> targetProvider;
};

// ---- other towers ---------------------------------------------------------------------------------------------------

// The nearest tower that has a weapon.
class BrewTargettingModel final : public SelectableTargetSupplier<BrewTargettingModel> {
public:
    DEFINITION(BrewTargettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "BrewTargetting";
    Array<Text> towerIgnoreList;         // base ids
    Array<Text> ignoreMutationsByOrder;  // a tower with any of these mutators is passed over
    bool isSelectable;
};

// A random tower within range. Those that don't have the buff yet come first.
class TargetFriendlyModel final : public SelectableTargetSupplier<TargetFriendlyModel> {
public:
    DEFINITION(TargetFriendlyModel, TargetSupplierModel)
    static constexpr const char* kMode = "FriendlyTarget";
    Text ignoreList;  // base ids, separated by commas
    bool isSelectable;
    Text mutationId;  // of the buff
    bool mustHaveWeapon;
};

// The tower that is worth most.
class TargetExpensiveFriendlyModel final : public SelectableTargetSupplier<TargetExpensiveFriendlyModel> {
public:
    DEFINITION(TargetExpensiveFriendlyModel, TargetSupplierModel)
    static constexpr const char* kMode = "ExpensiveFriendlyTarget";
    Text ignoreList;      // base ids, separated by commas
    bool ignorePrevious;  // passes over towers with an IgnoreTowerModel whose ignoreId is previousId
    Text previousId;
    bool useRange;  // only towers within range
    bool isSelectable;
};

}  // namespace models
