#pragma once

#include "models/attacks/AttackModels.h"

namespace models {

// A mode whose own field says whether players can choose it. Self::kMode is its name among a tower's target types;
// several modes may share one, and an attack takes the one that it has.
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

// The same four for towers that see what others see.
class TargetFirstSharedRangeModel final : public SelectableTargetSupplier<TargetFirstSharedRangeModel> {
public:
    DEFINITION(TargetFirstSharedRangeModel, TargetSupplierModel)
    static constexpr const char* kMode = "First";
    bool isSelectable;
    bool isSharedRangeEnabled;
    bool isGlobalRange;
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

// And for attacks that are fired from an air unit.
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

class TargetInFrontOfAirUnitModel final : public SelectableTargetSupplier<TargetInFrontOfAirUnitModel> {
public:
    DEFINITION(TargetInFrontOfAirUnitModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetInFront";
    bool isSelectable;
};

class TargetEliteTargettingModel final : public SelectableTargetSupplier<TargetEliteTargettingModel> {
public:
    DEFINITION(TargetEliteTargettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "Elite";
    bool isSelectable;
    float exitDistance;  // measured back from the end of the track
};

class TargetGrapplableModel final : public SelectableTargetSupplier<TargetGrapplableModel> {
public:
    DEFINITION(TargetGrapplableModel, TargetSupplierModel)
    static constexpr const char* kMode = "Grapplable";
    bool canHitVizi;
    bool isSelectable;
};

class TargetRozuModel final : public SelectableTargetSupplier<TargetRozuModel> {
public:
    DEFINITION(TargetRozuModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetRozu";
    bool isSelectable;
    bool findStrongest;  // else the first
};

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

// Goes by the name of its own provider, whatever the player chose for the tower. The provider is no child of the tower,
// so it is never offered.
class TargetIndependantModel final : public SelectableTargetSupplier<TargetIndependantModel> {
public:
    DEFINITION(TargetIndependantModel, TargetSupplierModel)
    static constexpr const char* kMode = "TargetIndependant";
    bool isSelectable;
    Ref<TargetSupplierModel> targetProvider;
};

// ---- other towers ---------------------------------------------------------------------------------------------------

class BrewTargettingModel final : public SelectableTargetSupplier<BrewTargettingModel> {
public:
    DEFINITION(BrewTargettingModel, TargetSupplierModel)
    static constexpr const char* kMode = "BrewTargetting";
    Array<Text> towerIgnoreList;         // base ids
    Array<Text> ignoreMutationsByOrder;  // a tower with any of these mutators is passed over
    bool isSelectable;
};

class TargetFriendlyModel final : public SelectableTargetSupplier<TargetFriendlyModel> {
public:
    DEFINITION(TargetFriendlyModel, TargetSupplierModel)
    static constexpr const char* kMode = "FriendlyTarget";
    Text ignoreList;
    bool isSelectable;
    Text mutationId;
    bool mustHaveWeapon;
};

class TargetExpensiveFriendlyModel final : public SelectableTargetSupplier<TargetExpensiveFriendlyModel> {
public:
    DEFINITION(TargetExpensiveFriendlyModel, TargetSupplierModel)
    static constexpr const char* kMode = "ExpensiveFriendlyTarget";
    Text ignoreList;
    bool ignorePrevious;
    Text previousId;
    bool useRange;
    bool isSelectable;
};

}  // namespace models
