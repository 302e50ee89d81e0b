/*
 * Registers units and their behaviours as rows of the Catalogue, and holds the code that fills a
 * unit's model where a row's plain field rules don't reach. AddUnits is the way in: it adds the
 * kinds of unit first, then the behaviour base, then the behaviours in four groups. When a Quorb
 * is built, BuildUnit looks up components such as Leak, RecieveDamage and DamageStateSet on the
 * unit's object by name and folds their values into the QuorbModel. Those names are plain strings
 * shared by the rows and the lookups, so renaming one means renaming the other; the compiler won't
 * notice a mismatch.
 */
#include <algorithm>

#include "authoring/cascade/UpgradePaths.h"
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "authoring/components/Towers.h"
#include "models/display/DisplayModels.h"
#include "models/mods/ModModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

// Both the base that the behaviour rows name and the key by which the two unit builders collect
// m.behaviors, so the two uses have to stay the same string.
constexpr auto kBase = "QuorbBehavior";
constexpr Row::Names kFiveSounds = {"sound1", "sound2", "sound3", "sound4", "sound5"};
constexpr Row::Names kEightSounds = {"sound1", "sound2", "sound3", "sound4", "sound5", "sound6", "sound7", "sound8"};

// ---- the unit -------------------------------------------------------------------------------------------------------

void SetTags(CascadingItem& unit, QuorbModel& m) {
    // The order is baseId, then the authored list, then the markers found below. With baseId "A",
    // the list "B" and an enabled Camo, the tags come out as A, B, Camo. Nothing removes
    // duplicates, so a marker that is also in the list appears twice.
    std::vector<Text> tags = CommaSeperatedListToStringArray(unit.String("tags"));
    tags.insert(tags.begin(), m.baseId);
    // Answers whether the marker is there and also appends its name to the tags, so dropping a
    // call loses a tag as well as a flag. A disabled marker doesn't count, which is how the
    // Disabling held by BuildUnit can take one away.
    const auto isTagged = [&](const char* component) {
        const bool has = std::ranges::any_of(unit.object.Find(component, Scope::Below), &CascadingItem::enabled);
        if (has) tags.emplace_back(component);
        return has;
    };
    m.isCamo = isTagged("Camo");
    m.isGrow = isTagged("Grow");
    m.isFortified = isTagged("Fortified");
    // Stored only after the three calls above have appended their names. HasTag is asked of the
    // model, so the line below has to come after this one.
    m.tags = Array<Text>(tags);
    m.isRozu = m.HasTag("Rozus");
}

// Gives the damage states in ascending healthPercent, so 0.25 comes before 0.5. DamageState
// components count only when a DamageStateSet is present; without it the result is empty, however
// many states there are.
Array<DamageStateModel> GatherDamageStates(const SceneObject& unit) {
    Items states = unit.Get("DamageStateSet") ? unit.Find("DamageState", Scope::Own) : Items();
    // The sort is stable, so states with equal healthPercent keep the order in which they were
    // found.
    std::ranges::stable_sort(states, {}, [](CascadingItem* state) { return state->Float("healthPercent"); });
    return OrEmpty(ToDefArray<DamageStateModel>(states));
}

// Compares the health of the units that SpawnChildren refers to, reading RecieveDamage on each
// child's object. A child without that component is skipped, not counted as 1 as SetHealthAndLeak
// would do.
bool HasChildrenWithDifferentTotalHealths(const SceneObject& unit) {
    CascadingItem* spawn = unit.Get("SpawnChildren");
    std::vector<float> healths;
    for (const CascadingItem* child : spawn ? spawn->References("children") : Items())
        if (CascadingItem* health = child->object.Get("RecieveDamage")) healths.push_back(health->Float("health"));
    // Comparing with the first value is enough: if none differs from it, all are equal. Healths 1,
    // 1, 3 give true and 2, 2 give false. With no healths the predicate is never called, so
    // front() isn't reached and the answer is false.
    return std::ranges::any_of(healths, [&](float health) { return health != healths.front(); });
}

// Fills in defaults for missing components: no Leak means a leakDamage of 0, and no RecieveDamage
// means a maxHealth of 1 with no damage passed to children.
void SetHealthAndLeak(const SceneObject& unit, QuorbModel& m) {
    CascadingItem* leak = unit.Get("Leak");
    CascadingItem* health = unit.Get("RecieveDamage");
    m.leakDamage = leak ? leak->Float("damage") : 0;
    m.maxHealth = health ? health->Float("health") : 1;
    m.distributeDamageToChildren = health && health->Bool("distributeToChildren");
}

// Completes a Quorb after its row's own field rules. The steps lean on one another: SetTags comes
// before GatherMods, which takes the tags, and the display comes before both the icon and the
// display behaviour that use it.
void BuildUnit(CascadingItem& unit, QuorbModel& m) {
    const SceneObject& object = unit.object;
    // Has to be in place before anything is gathered and to stay until the method ends, since its
    // destructor ends the effect. Creating it as an unnamed temporary would end it at once.
    const Disabling disabling(object);
    m.id = object.name;
    SetTags(unit, m);
    m.display = DrawnObjectOf(unit).GetGameObjectPath();
    // The icon comes from iconObject through the row. Only when that gave nothing does the unit's
    // display stand in for it.
    if (!m.icon) m.icon = m.display;
    m.damageDisplayStates = GatherDamageStates(object);
    // A display behaviour is added to the ones found on the object, made from the path worked out
    // above, so m.display must already be set.
    m.behaviors =
        AddElementToArray(ToDefArray<Model>(object.Find(kBase, Scope::Own)), Display("QuorbDisplay", m.display));
    m.hasChildrenWithDifferentTotalHealths = HasChildrenWithDifferentTotalHealths(object);
    m.depletionEffects = Array<EffectModel>(0);
    for (CascadingItem* depletion : object.Find("CreateEffectOnDepleteProjectile", Scope::Own)) {
        // Depletion components are read straight from the object here, so the missing effect is
        // checked before it is dereferenced. One without an effect stops the build of the whole
        // unit.
        if (!depletion->Reference("effect")) throw BuildFailed();
        m.depletionEffects = AddElementToArray(m.depletionEffects, DefOf<EffectModel>(*depletion->Reference("effect")));
    }
    m.damageTypeImmunities = ToDefArray<DamageTypeImunityModel>(object.Find("DamageTypeImunity", Scope::Own));
    SetHealthAndLeak(object, m);
    m.mods = GatherMods(unit, "units", {m.tags.begin(), m.tags.end()});
}

// The older kind: no layers, no health, and its parents' names for tags.
void BuildOldUnit(CascadingItem& unit, QuorbModel& m) {
    std::vector<Text> tags;
    // Climbs from the unit itself through its parents, so its own name comes first and the
    // outermost last. For X inside Y with the list "Z", the tags are X, Y, Z.
    for (CascadingItem* at = &unit; at; at = at->Parent()) tags.push_back(at->object.name);
    for (Text tag : CommaSeperatedListToStringArray(unit.String("tags"))) tags.push_back(tag);
    m.tags = Array<Text>(tags);
    // This kind has no separate base id: both ids are the object's name.
    m.id = m.baseId = unit.object.name;
    m.display = unit.object.GetGameObjectPath();
    m.icon = "Quorb1";
    m.danger = -1;
    m.maxHealth = 1;
    m.behaviors = ToDefArray<Model>(unit.object.Find(kBase, Scope::Own));
    // The lists this kind has no use for are set to empty arrays, as BuildUnit also leaves an
    // empty array where it finds nothing.
    m.damageDisplayStates = Array<DamageStateModel>(0);
    m.depletionEffects = Array<EffectModel>(0);
    m.damageTypeImmunities = Array<DamageTypeImunityModel>(0);
}

// Turns each listed scene object into a circle, in list order. With no objects the group keeps an
// empty array.
void GetDef(CascadingItem& group, CollisionGroupModel& m) {
    using Circle = CollisionGroupModel::CollisionGroupData;
    m.name = "Collision Group";
    m.collisionGroup = Array<Circle>(0);
    for (const SceneObject* object : group.ObjectsIn("collisionObjects")) {
        const Ref<Circle> circle = MakeRecord<Circle>([&](Circle& made) {
            // Swaps the axes: the scene's y becomes the third coordinate and its z, negated, the
            // second. A position of (1, 2, 3) gives (1, -3, 2). Subtracting from 0 rather than
            // negating keeps a floating-point zero from becoming negative zero.
            made.offset = {object->position.x, 0 - object->position.z, object->position.y};
            // The x scale is taken as the diameter, so a scale of 4 gives a radius of 2. The y and
            // z scales play no part.
            made.radius = object->scale.x / 2;
        });
        m.collisionGroup = AddElementToArray(m.collisionGroup, circle);
    }
}

void AddKindsOfUnit(Catalogue& c) {
    c.Base("AnyQuorb", "Upgradeable")
        .Has(Kind::Text, {"tags"})
        .Leaves({"id", "display", "rotate", "isRozu", "isCamo", "isGrow", "isFortified", "isInvulnerable",
                 "hasChildrenWithDifferentTotalHealths", "distributeDamageToChildren", "maxHealth", "leakDamage"});
    // In the rules with two names the first is the component's field and the second the model's,
    // as dangerAmount and danger. BuildUnit tests m.icon, so it counts on iconObject having been
    // taken before it runs.
    c.Add("Quorb", "AnyQuorb")
        .CascadeProxyAnchor(ParentByUpgradePath)
        .Copy("dangerAmount", "danger")
        .OptionalDef("collisionGroup", "CollisionGroup")
        .Path("iconObject", "icon")
        .Then<QuorbModel>({}, [](CascadingItem& item, QuorbModel& m) { BuildUnit(item, m); });
    c.Add("QuorbOld", "AnyQuorb")
        .Defines("QuorbModel")
        .Then<QuorbModel>({"baseId", "icon", "danger", "layerNumber", "rotateToFollowPath"},
                          [](CascadingItem& item, QuorbModel& m) { BuildOldUnit(item, m); });
    c.Add("CollisionGroup", "Component")
        .Has(Kind::Objects, {"collisionObjects"})
        .Then<CollisionGroupModel>({}, [](CascadingItem& item, CollisionGroupModel& m) { GetDef(item, m); });
}

// ---- its behaviours -------------------------------------------------------------------------------------------------

void AddValuesOfUnits(Catalogue& c) {
    // Most rows here exist for the unit builder to read. SetTags looks for Camo and Fortified,
    // GatherDamageStates for DamageStateSet, SetHealthAndLeak for Leak and RecieveDamage, and
    // BuildUnit for the depletion effect. Grow is a marker too, but has a row with a rate among
    // the pop behaviours.
    for (Row::Name name : {"Camo", "Fortified", "DamageStateSet"}) c.Helper(name, kBase);
    c.Helper("Leak", kBase).Needs({"damage"}).Has(Kind::Float, {"damage"});
    c.Helper("RecieveDamage", kBase)
        .Needs({"health"})
        .Has(Kind::Float, {"health"})
        .Has(Kind::Bool, {"distributeToChildren"});
    c.Helper("CreateEffectOnDepleteProjectile", kBase).Refers(Kind::Component, "effect", "Effect").Requires({"effect"});
    c.Helper("ShowDamageText", kBase)
        .Has(Kind::Float, {"lifespan"})
        .Has(Kind::Asset, {"display"})
        .Has(Kind::Bool, {"showText"});
}

// Hands back the row it was given, so that a caller can wrap Add in it and go on chaining rules.
Row& WithFiveSoundIds(Row& row) {
    for (Row::Name sound : kFiveSounds) row.PathOrEmpty(sound);
    return row;
}

void AddDamageBehaviors(Catalogue& c) {
    c.Add("BadImmunity", kBase);
    c.Add("Hex", kBase).Needs({"damagePercentOfMax", "interval", "totalDuration"});
    c.Add("DamageOverTime", kBase)
        .Needs({"damageType", "damage", "interval"})
        .List("damageType", "damageTypes")
        .List("ignoreImmunityForQuorbTypes")
        .Path("display", "displayPath")
        .Lifespan("displayLifespan", "display", Playing::Particles, "displayLifetime");
    // Names the row above as its base and adds only what differs: the tags, and at least one of
    // multiplier and additive.
    c.Add("DamageOverTimeCustom", "DamageOverTime").Needs({"quorbTags"}).NeedsOneOf({"multiplier", "additive"});
    c.Add("DamageOverTimeForTag", kBase)
        .Needs({"quorbTag", "damage", "interval", "damageType"})
        .Copy("quorbTag", "tag");
    c.Add("DamageState", kBase).Needs({"display", "healthPercent"}).Path("display", "displayPath");
    c.Add("DamageTypeImunity", kBase)
        .Needs({"type"})
        .List("type", "damageTypes")
        .List("blacklist")
        .Truth("destroyProjectile");
    c.Add("IgnoreDmgImmunity", kBase).Needs({"damageType", "chance"}).List("quorbTags");
    c.Add("MutationImunity", kBase)
        .Needs({"mutationId"})
        .Defines("MutationImunityDef")
        .List("mutationId", "mutationIds")
        .Start("modifyEffectScale", "true")
        .Start("modifyDurationScale", "true");
    // The component says splosion where the model says explosion, so these rules spell out both
    // names. The missile's fields need that only for the path.
    WithFiveSoundIds(c.Add("RozuBarrageQuorbBehavior", kBase))
        .Needs({"damageType", "damage", "interval", "numOfMissiles"})
        .Named(Naming::Object)
        .List("damageType", "damageTypes")
        .List("ignoreImmunityForQuorbTypes")
        .AssetPath("missileDisplay", "missileDisplayPath")
        .AssetPath("splosionDisplay", "explosionDisplayPath")
        .Requires({"missileDisplay", "splosionDisplay"})
        .Lifespan("missileDisplayLifespan", "missileDisplay", Playing::Particles)
        .Lifespan("splosionDisplayLifespan", "splosionDisplay", Playing::Particles, "explosionDisplayLifespan");
}

// Fills two parallel arrays: entry 0 of both comes from layerId1 and quorbDmg1, entry 3 from
// layerId4 and quorbDmg4. Each pass appends to both without testing whether the pair was filled
// in, which keeps the indexes in step.
void TakeSplashDamages(CascadingItem& item, UnstableConcoctionSplashModel& m) {
    for (const char* number : {"1", "2", "3", "4"}) {
        m.layerIDs = AddElementToArray(m.layerIDs, item.Int(std::string("layerId") + number));
        m.quorbDamages = AddElementToArray(m.quorbDamages, item.Float(std::string("quorbDmg") + number));
    }
}

void AddPopBehaviors(Catalogue& c) {
    c.Plain(kBase, {"DestroyOnDegrade", "GrowBlock"});
    c.Add("RemoveMutatorsOnDegrade", kBase).Needs({"mutatorIds"});
    c.Add("GiveLife", kBase).Needs({"lifeToGive"});
    c.Add("CarryProjectile", kBase).Emits();
    c.Add("ChangeGrowType", kBase).Def("quorb", "Quorb").Def("newRegenTo", "Quorb", "regenTo");
    c.Add("DistributeCash", kBase)
        .Needs({"cash"})
        .Leaves({"multiplier", "additive", "additionalCash", "giveNoCash", "numMultipliersAdded"});
    c.Add("EmitOnDestroy", kBase).Emits();
    c.Add("EmitOnPop", kBase).Emits().Leaves({"pierceOverride"});
    c.Add("GrappleSlot", kBase).Needs({"slotCount"}).Truncated("slotCount");
    c.Add("Grow", kBase).Needs({"rate"}).NameOf("growTo", "Quorb", "growToId");
    c.Add("MoveWithWind", kBase).Leaves({"distanceMin", "distanceMax"});
    c.Add("SetGrowToOnChildren", kBase)
        .Needs({"quorbBaseId"})
        .Then<SetGrowToOnChildrenModel>({"growToBaseId"}, [](CascadingItem& item, auto& m) {
            // The id is read from the Quorb beside this component, not from a field of the
            // component itself.
            m.growToBaseId = Beside(item, "Quorb").String("baseId");
        });
    // Through the children's definitions, so that a unit inside itself is found.
    c.Add("SpawnChildren", kBase)
        .Needs({"children"})
        .Refers(Kind::Components, "children", "Quorb")
        .Then<SpawnChildrenModel>({}, [](CascadingItem& item, SpawnChildrenModel& m) {
            // Starts from an empty array, so a unit with no children gets an empty list. Each
            // reference adds one name and repeats are kept: two references to the same child spawn
            // two entries.
            m.children = Array<Text>(0);
            for (CascadingItem* child : item.References("children"))
                m.children = AddElementToArray(m.children, DefOf<Model>(*child)->name);
        });
    c.Add("UnstableConconctionSplash", "EmitOnPop")
        .NeedsOneOf({"rozuDamageHealthPercent", "quorbDmg1"})
        .Defines("UnstableConcoctionSplashModel")
        .Without({"ignoreSameFrameDegrade"})
        .Has(Kind::Int,
             {"layerId1", "quorbDmg1", "layerId2", "quorbDmg2", "layerId3", "quorbDmg3", "layerId4", "quorbDmg4"})
        .Copy("rozuDamageHealthPercent", "rozuDamagePercent")
        .Then<UnstableConcoctionSplashModel>({}, [](CascadingItem& item, auto& m) { TakeSplashDamages(item, m); });
}

void AddEffectsAndSounds(Catalogue& c) {
    c.Add("Color", kBase);
    WithFiveSoundIds(c.Add("CreateEffectOnQuorbOverTime", kBase))
        .Needs({"display", "interval"})
        .Named(Naming::Object)
        .Path("display", "displayPath")
        .Lifespan("displayLifespan", "display", Playing::Particles, "displayLifetime");
    // All eight sounds are required here, unlike the five of WithFiveSoundIds, which go through
    // PathOrEmpty.
    c.Add("CreateSoundOnDamageQuorb", kBase)
        .Paths(kEightSounds)
        .Requires(kEightSounds)
        .List("damageTypes")
        .List("altDamageTypes");
    c.Add("CreateSoundOnQuorbDegrade", kBase)
        .Needs({"sound1"})
        .Named(Naming::Object)
        .Sounds({"sound1", "sound2"})
        .Copy("quorbTag", "tag");
    c.Add("EffectOnPop", kBase).Def("effect", "Effect");
    c.Add("IncreaseWorthTextEffect", kBase)
        .Path("display", "assetId")
        .Requires({"display"})
        .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
    c.Add("PopEffect", kBase)
        .Needs({"display"})
        .Path("display", "displayAssetId")
        .Path("soundEffect1", "soundEffect1Id")
        .Path("soundEffect2", "soundEffect2Id")
        .Path("soundEffect3", "soundEffect3Id")
        .Path("soundEffect4", "soundEffect4Id");
}

}  // namespace

void AddUnits(Catalogue& c) {
    AddKindsOfUnit(c);
    c.Base(kBase, "CascadingItemProxy").Leaves({"payloadCount"});
    // The braced list works only while the four functions share one signature, since auto has to
    // deduce a single type from them. A new group must take just the Catalogue.
    for (auto add : {AddValuesOfUnits, AddDamageBehaviors, AddPopBehaviors, AddEffectsAndSounds}) add(c);
}

}  // namespace authoring
