/*
 * Registers the tables that stand beside towers and units: powers, rounds, difficulties,
 * knowledge, shop entries, ranks, skins and marks on the map. AddGameTables runs one function for
 * each group, and the steps they pass to Then fill what a plain copy cannot. Much of that comes
 * from the scene itself: an object's name serves as an id, its place among its siblings as an
 * order, its position and width as times. Renaming or moving such an object therefore changes the
 * game data.
 */
#include <fmt/core.h>

#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "util/TextFormat.h"

// The tables of the game data beside towers and units.
namespace authoring {
namespace {

// The common start of most tables here; the caller chains the rest onto the row it returns.
Row& Entry(Catalogue& c, Row::Name name) { return c.Add(name, "Component").Named(Naming::Object).Caches(); }

// ---- powers ---------------------------------------------------------------------------------------------------------

void AddPowers(Catalogue& c) {
    constexpr auto base = "PowerBehavior";
    Entry(c, "Power")
        .Path("icon")
        .OptionalDef("tower", "Tower")
        .Gathers(base, Scope::Below, "behaviors")
        .Then<PowerModel>({"isDisabledByGameMode"}, [](CascadingItem& item, PowerModel& m) {
            // Takes the mods on the power and below it, then the AppliesTo components whose
            // "powers" list has this object's name or "*".
            m.mods = GatherMods(item, "powers", {item.object.name});
        });

    c.Base(base, "Component").Named(Naming::Object);
    c.Add("DamageAll", base).Needs({"amount"});
    c.Add("DartTime", base).Needs({"quorbSpeed", "towerAttackSpeed", "duration"});
    c.Add("VezadoBoost", base).Needs({"rateScale", "duration"});
    c.Add("Thrive", base).Needs({"cashScale"});
    // These five differ only in name: each hands over the projectile it refers to.
    for (Row::Name name : {"CamoTrap", "CashDrop", "GlueTrap", "RozuMine", "RoadSpikes"})
        c.Add(name, base).Def("projectile", "Projectile", "projectileModel");
    // One authored field, tower, fills two fields of the model, towerModel and baseTowerModel.
    c.Add("InstaTower", base)
        .Defines("Powers.InstaTowerModel")
        .Def("tower", "Tower", "towerModel")
        .Def("tower", "Tower", "baseTowerModel");
    c.Add("CreateEffectOnPower", base).Needs({"effect"}).Effect();
    c.Add("CreateSoundOnPower", base).Needs({"sound"}).Sound("sound");
}

// ---- rounds ---------------------------------------------------------------------------------------------------------

// A group is a bar on a timeline: its object's x is the start, its width the duration.
void SetTimes(const SceneObject& bar, float x, QuorbGroupModel& m) {
    constexpr float timeScale = 1;  // the length of a second
    // Times are worked out in seconds and divided by kFixedUpdateTime only when stored. A bar at x
    // 2 with width 3 runs from second 2 to second 5.
    const float start = x / timeScale;
    m.start = start / kFixedUpdateTime;
    // Adds the width to the start in seconds, not to m.start, which is already converted.
    m.end = (start + bar.scale.x / timeScale) / kFixedUpdateTime;
}

Row& OfUnits(Row& group) {
    return group.Refers(Kind::Component, "quorb", "AnyQuorb").Refers(Kind::Component, "templateUnit", "QuorbOld");
}

// The quorb wins over templateUnit when both are set; with neither, the build fails. The model
// gets the name of the unit's object, so the unit's definition is not asked for here.
Text UnitOf(CascadingItem& group) {
    const CascadingItem* unit = group.Reference("quorb");
    if (!unit) unit = group.Reference("templateUnit");
    if (!unit) Fail(group, fmt::format("{} needs a quorb or a templateUnit", group.type.name));
    return unit->object.name;
}

// Disabled ones too: without one, all later rounds would come earlier.
Array<RoundModel> GetRounds(const CascadingItem& set) {
    const Items items = set.object.Find("Round", Scope::BelowWithInactive);
    Array<RoundModel> rounds(static_cast<int>(items.size()));
    // A failed round leaves a null in the array for the moment, and the loop goes on so that the
    // remaining rounds are built as well. The throw after the loop keeps such an array from
    // reaching the caller.
    bool isWhole = true;
    for (int i = 0; i < rounds.Length(); ++i) {
        const auto round = items[i]->DefAs<RoundModel>();
        isWhole &= bool(round);
        rounds.Set(i, round.Get());
    }
    if (!isWhole) throw BuildFailed();
    return rounds;
}

void GetFreeplayRoundDef(CascadingItem& item, FreeplayQuorbGroupModel& m) {
    const std::vector<float> rounds = item.Numbers("bounds");
    // The numbers 1 5 10 20 become the bounds {1, 5} and {10, 20}; an odd count is refused.
    if (rounds.size() % 2 != 0) Fail(item, "bounds are pairs of a first and a last round");
    m.bounds = Array<RoundBounds>(static_cast<int>(rounds.size() / 2));
    for (int i = 0; i < m.bounds.Length(); ++i)
        m.bounds[i] = {TruncToInt(rounds[2 * i]), TruncToInt(rounds[2 * i + 1])};
    // The group has no component of its own, so it is made here from the same object and takes its
    // name.
    m.group = Make<QuorbGroupModel>(item.object.name, [&](QuorbGroupModel& group) {
        group.quorb = UnitOf(item);
        group.count = item.Int("count");
        // Passes 0 for x: the group starts at once, and only the object's width sets its end.
        SetTimes(item.object, 0, group);
    });
}

void AddRounds(Catalogue& c) {
    c.Add("RoundSet", "Component")
        .Named(Naming::Object)
        .Then<RoundSetModel>({"sceneName"}, [](CascadingItem& item, RoundSetModel& m) {
            // The set is known by its object's name, so renaming the object renames the set.
            m.sceneName = item.object.name;
            m.rounds = GetRounds(item);
        });
    c.Add("Round", "Component").Named(Naming::Object).Gathers("QuorbGroup", Scope::Below, "groups");
    // The order here matters little, but the unit must be set in one of the two fields that
    // OfUnits adds, or UnitOf fails the group.
    OfUnits(c.Add("QuorbGroup", "Component"))
        .Named(Naming::Object)
        .Then<QuorbGroupModel>({"quorb", "start", "end"}, [](CascadingItem& item, QuorbGroupModel& m) {
            m.quorb = UnitOf(item);
            SetTimes(item.object, item.object.position.x, m);
        });
    OfUnits(Entry(c, "FreeplayQuorbGroup"))
        .Has(Kind::Int, {"count"})
        .Has(Kind::Numbers, {"bounds"})
        .Copy("score")
        .Then<FreeplayQuorbGroupModel>({}, [](CascadingItem& item, auto& m) { GetFreeplayRoundDef(item, m); });
    c.Add("HintMessage", "Component").Needs({"hint"}).Named(Naming::Object);

    Entry(c, "Difficulty")
        .Needs({"startRound", "endRound"})
        .Defines("Difficulty.DifficultyModel")
        .Copy("intermediateMMScale", "intermediateVezadoMoneyScale")
        .Copy("advancedMMScale", "advancedVezadoMoneyScale")
        .Copy("xpertMMScale", "expertVezadoMoneyScale")
        .Then<DifficultyModel>({"id"}, [](CascadingItem& item, DifficultyModel& m) {
            m.id = item.object.name;
            // A Difficulty needs a Mod on the same object. If that is absent or cannot be built,
            // the difficulty fails too.
            m.mod = DefOf<ModModel>(Beside(item, "Mod"));
        });
}

// ---- knowledge ------------------------------------------------------------------------------------------------------

void BuildKnowledge(CascadingItem& item, KnowledgeModel& m) {
    // Starts from an empty array, so knowledge without prerequisites has an array of length 0 and
    // not null.
    m.prerequisites = Array<Text>(0);
    for (CascadingItem* prerequisite : item.object.Find("Prerequisite", Scope::Below)) {
        const std::string_view name = prerequisite->object.name;
        // An unset prerequisite is refused without a throw, so the loop goes on and reports the
        // others that are unset.
        if (const CascadingItem* required = prerequisite->Reference("required"))
            m.prerequisites = AddElementToArray(m.prerequisites, required->object.name);
        else prerequisite->Refuse(fmt::format("Prerequisite not set or not required on: {}", name));
    }
    // An authored id wins; otherwise the object's name stands in.
    m.id = item.id == "" ? item.object.name : item.id;
    m.mod = DefOf<ModModel>(Beside(item, "Mod"));
    m.display = item.object.GetGameObjectPath();
    // Taken straight from x and y, without the swap of axes and the change of sign that an
    // attack's offsets get.
    m.offsetX = item.object.position.x;
    m.offsetY = item.object.position.y;
}

void AddKnowledge(Catalogue& c) {
    Entry(c, "KnowledgeSet").Gathers("KnowledgeTier", Scope::Below, "tiers").Leaves({"knowledgeSetName"});
    Entry(c, "KnowledgeTier")
        .Gathers("Knowledge", Scope::Below, "items")
        .Then<KnowledgeTierModel>({"tier"}, [](CascadingItem& item, KnowledgeTierModel& m) {
            // An object called "3" gives tier 3. A name that does not parse as a number fails the
            // tier, so these objects cannot be named freely.
            const std::optional<int> tier = ParseNumber<int>(item.object.name);
            if (!tier) Fail(item, "a KnowledgeTier is named by its number");
            m.tier = *tier;
        });
    Entry(c, "Knowledge")
        .Then<KnowledgeModel>({"id", "display", "offsetX", "offsetY"},
                              [](CascadingItem& item, KnowledgeModel& m) { BuildKnowledge(item, m); });
    c.Helper("Prerequisite").Refers(Kind::Component, "required", "Knowledge");
}

// ---- shops and progress ---------------------------------------------------------------------------------------------

void AddShopEntries(Catalogue& c) {
    c.Base("TowerDetails", "Component")
        .Then<TowerDetailsModel>({"towerId", "towerIndex"}, [](CascadingItem& item, auto& m) {
            m.towerId = item.id;
            // Follows the order of the objects in the scene: moving one also shifts the index of
            // its siblings.
            m.towerIndex = item.object.SiblingIndex();
            // Matched by the item's id, where powers go by the object's name.
            m.mods = GatherMods(item, "shop", {item.id});
        });
    c.Add("ShopTowerDetails", "TowerDetails");
    c.Add("HeroDetails", "TowerDetails").Copy("visibilePlayerLevel", "visiblePlayerLevel");
    Entry(c, "TowerTierRestriction").Needs({"towerBaseId"});
}

void AddProgress(Catalogue& c) {
    c.Add("RankInfo", "Component")
        .Named(Naming::Object)
        .Copy("xpNeeded", "totalXpNeeded")
        .Copy("levelUnlocks", "levelUnlockString")
        .Then<RankInfoModel>({"xpNeededThisLevel"}, [](CascadingItem& item, RankInfoModel& m) {
            // xpNeeded is authored as a running total, so a rank with 1500 whose parent has 1000
            // needs 500 for itself. Without a parent the whole total counts. totalXpNeeded must
            // already be copied when this runs.
            m.xpNeededThisLevel = m.totalXpNeeded - (item.Parent() ? item.Parent()->Float("xpNeeded") : 0);
        });
    Entry(c, "Achievement").Needs({"achievementId", "goal"}).Copy("goal", "achievementGoal");
    Entry(c, "StoreProduct")
        .Defines("ProductModel")
        .Copy("productEnabled", "enabled")
        .Start("productEnabled", "true")
        .Then<ProductModel>({"productID", "order", "icon"}, [](CascadingItem& item, ProductModel& m) {
            // Id, order and icon all come from the object, so its name, its place among its
            // siblings and its path are part of the data.
            m.productID = item.object.name;
            m.order = item.object.SiblingIndex();
            m.icon = item.object.GetGameObjectPath();
        });
    c.Helper("DailyReward");  // its object's name is the loot
}

// ---- skins ----------------------------------------------------------------------------------------------------------

// Disabled ones too.
template <class Swap>
Array<Swap> Swaps(const CascadingItem& skin, std::string_view className) {
    // Stays an empty array when the skin has no such swaps. Unlike ToDefArray this does not test
    // enabled, and one swap that cannot be built fails the whole skin.
    Array<Swap> swaps(0);
    for (CascadingItem* swap : skin.object.Find(className, Scope::Below))
        swaps = AddElementToArray(swaps, DefOf<Swap>(*swap));
    return swaps;
}

void BuildHeroSkin(CascadingItem& skin, HeroSkinModel& m) {
    // Followed without a test for null, so it counts on the Requires of the HeroSkin row. The
    // model stores the tower's baseId, not its definition.
    m.towerBaseId = skin.Reference("baseTower")->String("baseId");
    m.graphics = Swaps<SwapTowerGraphicModel>(skin, "SwapTowerGraphic");
    m.sprites = Swaps<SwapTowerSpriteModel>(skin, "SwapTowerSprite");
    m.sounds = Swaps<SwapTowerSoundModel>(skin, "SwapTowerSound");
    // The order has meaning: the main portrait comes first, then the three that go with the levels
    // below, which start out as 3, 10 and 20.
    m.uiPortraits = {skin.Asset("storeMainPortrait"), skin.Asset("storeFirstPortrait"),
                     skin.Asset("storeSecondPortrait"), skin.Asset("storeThirdPortrait")};
    m.uiPortraitLvls = {skin.String("firstLvlTxt"), skin.String("secondLvlTxt"), skin.String("thirdLvlTxt")};
}

void AddSkins(Catalogue& c) {
    // HeroSkin builds on this row, so it has to be added first.
    c.Base("Skin", "CascadingItemProxy").Leaves({"display", "headerImageBackground"});
    c.Add("HeroSkin", "Skin")
        .Refers(Kind::Component, "baseTower", "Tower")
        .Requires({"baseTower"})
        .Path("heroIcon", "iconPath")
        .Start("mmCost", "2000")
        .Has(Kind::Asset, {"storeMainPortrait", "storeFirstPortrait", "storeSecondPortrait", "storeThirdPortrait"})
        .Has(Kind::Text, {"firstLvlTxt", "secondLvlTxt", "thirdLvlTxt"})
        .Start("firstLvlTxt", "3")
        .Start("secondLvlTxt", "10")
        .Start("thirdLvlTxt", "20")
        .Copy("textMaterialId", "materialId")
        .Then<HeroSkinModel>({"towerBaseId"}, [](CascadingItem& item, HeroSkinModel& m) { BuildHeroSkin(item, m); });

    Entry(c, "SkinBehavior");
    c.Add("SwapTowerGraphic", "SkinBehavior")
        .Needs({"lodToReplace", "lodReplacement"})
        .Paths({"lodToReplace", "lodReplacement"});
    c.Add("SwapTowerSound", "SkinBehavior")
        .Needs({"soundToReplace", "soundReplacement"})
        .Paths({"soundToReplace", "soundReplacement"});
    c.Add("SwapTowerSprite", "SkinBehavior")
        .Needs({"spriteToReplace", "spriteReplacement"})
        .Paths({"spriteToReplace", "spriteReplacement"});
}

// ---- marks on the map -----------------------------------------------------------------------------------------------

template <class Definition>
Row& Shown(Row& row) {
    // A template so that the step gets the model as its real type, with its displayModel. It
    // returns the row, which lets TrackArrow chain its four colours after it.
    return row.Has(Kind::Asset, {"display"})
        .Requires({"display"})
        .Then<Definition>(
            {}, [](CascadingItem& item, Definition& m) { m.displayModel = Display("Display", item.Asset("display")); });
}

void AddIndicators(Catalogue& c) {
    Shown<TrackArrowModel>(Entry(c, "TrackArrow"))
        .Def("firstColorStart", "Color")
        .Def("firstColorEnd", "Color")
        .Def("secondColorStart", "Color")
        .Def("secondColorEnd", "Color");
    Shown<CoopPlayerIndicatorModel>(Entry(c, "CoopPlayerIndicator"));
    Entry(c, "BuffIndicator");  // for a buff that no definition shows by itself: those are listed anyway
}

}  // namespace

void AddGameTables(Catalogue& c) {
    // Each base named in these functions is added in the same function or by AddBasics, so they
    // can change places. Their order does decide the order of the classes in ItemClass::All.
    for (auto add : {AddPowers, AddRounds, AddKnowledge, AddShopEntries, AddProgress, AddSkins, AddIndicators}) add(c);
}

}  // namespace authoring
