/*
 * Turns components written as elements into definitions and checks what arrives in their fields.
 * EveryComponent() writes one element for each concrete class, with values from SampleFor(), and
 * the first test looks for references that stayed empty. The conversion table then pins single
 * fields, one small document for each row. The remaining tests follow what a single field cannot
 * show: which graphic is chosen, whether a tower is copied before it changes, and whether a
 * projectile that refers to itself is let go.
 */
#include <fmt/core.h>

#include <map>

#include "authoring/TestDocuments.h"
#include "authoring/components/Conversions.h"
#include "loader/FlatFileCodeGen.h"
#include "loader/GameModelLoader.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "util/CapturedLog.h"

namespace authoring {
namespace {

using testing::IsEmpty;

// ---- every class ----------------------------------------------------------------------------------------------------

std::string SampleFor(const Field& field) {
    // The first match decides. A curve is a formula in t, so its sample is t and not a number.
    if (field.name == "curve") return "t";
    if (field.isTruthText) return "true";
    if (field.IsFormula()) return "1";
    if (field.kind == Kind::Numbers) return field.name == "bounds" ? "1 2" : "1 2 3";
    if (!field.IsReference()) return "Sample";
    // Without a class name there is nothing to match, so FilterAll, one of the generated elements,
    // serves as the target.
    if (field.className.empty()) return "Some/FilterAll";
    // Takes the first concrete class that fits. It must have a definition, unless the field asks
    // for that very class. The path runs from the outer object over the element, named after its
    // class, to the component on it: Some/Slow/Slow for a Slow.
    for (const ItemClass* type : ItemClass::All())
        if (!type->isAbstract && type->IsA(field.className) && (type->definition || type->name == field.className))
            return fmt::format("Some/{0}/{0}", type->name);
    return "no such class";
}

// One object for each class, with every field set and with whatever the class needs around it.
std::string EveryComponent() {
    // Surroundings by class, placed inside the element. An entry written with the prefix becomes a
    // further component on the same object, a plain one becomes a child.
    const std::map<std::string_view, const char*> needs = {
        {"AddAcidicMixtureToProjectile", R"(<with.AcidicMixture primaryBehavior="Some/Cash"/>)"},
        {"AddBerserkerBrewToProjectile", "<with.BerserkerBrew/>"},
        {"Age", "<with.EndOfRoundClearBypass/>"},
        {"AgeRandom", "<with.EndOfRoundClearBypass/>"},
        {"AppliesTo", "<with.Mod/>"},
        {"Difficulty", "<with.Mod/>"},
        {"Knowledge", "<with.Mod/>"},
        {"FilterOveridingMutatedTarget", "<with.Tower/>"},
        {"LinkDisplayScaleToTowerRange", "<with.Tower/>"},
        {"LinkProjectileRadiusToTowerRange", "<with.Tower/>"},
        {"SubmergeEffect", "<with.Tower/>"},
        {"Orbit", "<Projectile/>"},
        {"SavedProjectile", "<with.Projectile/>"},
        {"SetGrowToOnChildren", "<with.Quorb/>"},
        {"Weapon", "<Projectile/>"},
    };
    std::string text;
    for (const ItemClass* type : ItemClass::All()) {
        if (type->isAbstract) continue;
        text += fmt::format("<{} name=\"{}\"", type->name, type->name == "KnowledgeTier" ? "1" : type->name);
        for (const Field& field : type->fields) {
            const bool isCircular = field.name == "tower" && type->name == "UpgradePath";
            // Object fields point at an element, so their path ends one step earlier than that of
            // a component.
            const bool isObject = field.kind == Kind::Object || field.kind == Kind::Objects;
            if (!isCircular && type->name != "QuorbUpgradePath" && type->name != "Disabler")
                text += fmt::format(" {}=\"{}\"", field.name, isObject ? "Some/FilterAll" : SampleFor(field));
        }
        text += fmt::format(">{}</{}>\n", needs.contains(type->name) ? needs.at(type->name) : "", type->name);
    }
    return "<Object name=\"Some\">" + text + "</Object>";
}

// A row that forgot a reference or a list would leave it absent, and nothing else would tell.
TEST(Components, EveryRowFillsEveryFieldOfItsDefinition) {
    Documents documents(EveryComponent(), Documents::Read);
    std::vector<std::string> absent;
    // The first child of the document is Some, and below it stands one object for each class. Its
    // first item is the component the element is named after; those from the surroundings come
    // later.
    for (const auto& object : documents.project.documents.front()->children.front()->children) {
        CascadingItem& item = *object->items.front();
        const Ref<Object> definition = item.Def();
        // Both ways count: a class that declares a definition must yield one, and any other must
        // not.
        ASSERT_EQ(bool(definition), bool(item.type.definition))
            << item.type.name << testing::PrintToString(documents.Refused());
        if (!definition) continue;
        for (const FieldInfo& field : definition->Class().AllFields()) {
            const bool isGiven = field.storing == Storing::Stored && field.copying != Copying::Computed;
            // An array that a feed fills depends on what stands around the component, so its
            // absence says nothing about the row.
            const bool isGathered =
                std::ranges::count(item.type.feeds, field.Name(), &Feed::to) > 0 && field.kind == FieldKind::Array;
            if (field.IsReference() && isGiven && !isGathered && field.Name() != "childDependants_" &&
                !field.Reference(*definition))
                absent.push_back(fmt::format("{}.{}", item.type.name, field.Name()));
        }
    }
    EXPECT_THAT(documents.Refused(), IsEmpty());
    // The list is exact both ways: a newly absent field fails, and so does a listed one that is
    // filled again.
    EXPECT_THAT(absent, testing::UnorderedElementsAreArray<std::string>({
                            // Gathered, and here there is nothing.
                            "AirUnit.behaviors",
                            "Quorb.damageTypeImmunities",
                            "QuorbOld.behaviors",
                            "Power.mods",
                            "ShopTowerDetails.mods",
                            "HeroDetails.mods",
                            // Not for designers.
                            "QuorbOld.mods",
                            "QuorbOld.collisionGroup",
                            "GroundZeroBombBuff.towerMutatorModel",
                            "StripChildren.displayModel",
                            "StoreProduct.stores",
                        }));
}

// ---- conversions ----------------------------------------------------------------------------------------------------

TEST(Components, ConvertAsTheirRowsSay) {
    // Each row builds a document and reads one field of its first element. Neighbouring rows show
    // where classes part: for X and Y, Age is named by its name, AgeRandom by its id and
    // RateSupport by both. The text !true gives true for isGlobal but false for activateOnLeak.
    // FilterWithTags trims its tags and drops empty ones, while Syphon keeps spaces and gaps.
    const struct {
        // Further elements are there to be referred to, as A is for B in the RankInfo row: x+30
        // makes 70+30 = 100 for B, and the 30 above A is what this level needs.
        const char* element;  // the first is asked
        // Times count 60 frames a second and are cut, not rounded: 0.075 s is 4.5 frames and gives
        // 4. A result can end just below a whole number, so 10 s gives 599, and a range of 100 at
        // speed 60 gives 99. timeInFrames keeps its fraction, 0.51*60 = 30.6. Whole-number fields
        // are cut towards zero, so -1.5 becomes -1.
        const char* field;
        // An absent value reads none, an empty array []. Axes change on the way: the position 1 2
        // 3 becomes 1 -3 2 for a collision object, but 1 -4.1547 2 for a makeshift area, where
        // 4.1547 is 3 + 2/sqrt(3). Of five samples, ArriveAtTarget takes i/4 and so reaches the
        // curve's end, while HeightOffsetProjectile takes i/5 and stops at 0.8.
        const char* expected;
    } cases[] = {
        // Names.
        {R"(<Age name="X" id="Y"/>)", "name", "AgeModel_X"},
        {R"(<AgeRandom name="X" id="Y"/>)", "name", "AgeRandomModel_Y"},
        {R"(<RateSupport name="X" id="Y"/>)", "name", "RateSupportModel_X_Y"},
        {R"(<TempleTowerMutatorGroupTierOne name="T1" id="A"/>)", "name",
         "TempleTowerMutatorGroupTierOneModel_test_T1_A"},
        {R"(<Projectile name="X" id="Y"/>)", "name", "ProjectileModel_X"},
        {R"(<Knowledge name="X" id="Y"><with.Mod/></Knowledge>)", "name", "KnowledgeModel_Y"},
        // Start values.
        {"<RateSupport/>", "isUnique", "true"},
        {"<FootprintZone/>", "isUnique", "false"},
        {"<Effect/>", "lifespan", "-1"},
        {"<Ability/>", "maxActivationsPerRound", "-1"},
        {"<AlternateProjectile projectile='Projectile'><Projectile/></AlternateProjectile>", "alternateAnimation",
         "-1"},
        {"<FighterMovement/>", "bankSmoothness", "0.025"},
        // Numbers.
        {R"(<DiscountZone stackLimit="-1.5"/>)", "stackLimit", "-1"},
        {R"(<ArcEmission count="3.7"/>)", "Count", "3"},
        {R"(<RangeUpFromUpgrade upgradePath="0.5"/>)", "upgradePath", "0"},
        {R"(<CashBoost lifespan="10"/>)", "lifespanFrames", "599"},
        {R"(<TrackTargetWithinTime time="0.51"/>)", "timeInFrames", "30.6"},
        {R"(<CreateProjectileOnInterval interval="0.075" projectile="Projectile" emission="."><with.SingleEmission/><Projectile/></CreateProjectileOnInterval>)",
         "intervalFrames", "4"},
        {R"(<TravelStrait range="90" speed="180"/>)", "lifespan", "0.5"},
        {R"(<TravelAlongPath range="100" speed="60"/>)", "lifespanFrames", "99"},
        {R"(<SlowOnPop layers="0"/>)", "layers", "1"},
        {R"(<Slow mutationId="Glue"/>)", "glueLevel", "1"},
        {R"(<SlowOnPop mutationId="Glue"/>)", "glueLevel", "0"},
        {R"(<AddBehaviorToQuorb mutationId="DissolverDot"/>)", "glueLevel", "3"},
        {R"(<CreateRopeEffect spriteRadius="1" spriteSpacing="2" spriteOffset="3"/>)", "spriteRadius", "3"},
        // Texts.
        {R"(<RateSupport isGlobal="!true"/>)", "isGlobal", "true"},
        {R"(<Ability activateOnLeak="!true"/>)", "activateOnLeak", "false"},
        {R"(<FilterInvisible isActive="!false"/>)", "isActive", "true"},
        {R"(<FilterInvisible isActive="!true"/>)", "isActive", "false"},
        {R"(<FilterWithTags quorbTags=" a, b,,c"/>)", "tags", "[a|b|c]"},
        {R"(<Syphon ignoreTags="a, b,,c"/>)", "ignoreTags", "[a| b||c]"},
        {R"(<Mod name="M"/>)", "toggles", "[M]"},
        {R"(<Mod toggles=" ,"/>)", "toggles", "[]"},
        {R"(<CreateEffectFollowProjectile offset="a, 2 ,3"/>)", "offset", "0 2 3"},
        // Assets.
        {"<Effect/>", "assetId", "none"},
        {"<LifeRegen/>", "assetId", ""},
        {"<CreateSoundOnSell/>", "sound.assetId", ""},
        {R"(<CreateSoundOnSell sound="Sounds/Sell"/>)", "sound", "SoundModel_Sell"},
        {R"(<JungleVineEffect displayFront="A"/>)", "displayFrontAssetId", ""},
        {R"(<RandomDisplay display2="A" display5="B"/>)", "displayPaths",
         "[Prefab:Assets/A.prefab|Prefab:Assets/B.prefab]"},
        {R"(<Slow overlays="."><with.OverlayGroup bad="A" redRegrow="B" layer="3"/></Slow>)", "overlays",
         "[RedRegrow|Dud]"},
        {"<Slow/>", "overlays", "[]"},
        {"<StripChildren/>", "overlays", "none"},
        {R"(<Effect display="Burst" lifespan="1"/>)", "lifespan", "2"},
        {R"(<Effect display="Burst" lifespan="10"/>)", "lifespan", "10"},
        {R"(<CreateEffectOnExpire display="Burst"/>)", "lifespan", "2.5"},
        {R"(<Bank display="Burst"/>)", "lifespan", "4.5"},
        {R"(<RetargetOnContactDelay display="Burst"/>)", "displayLength", "12"},
        // Places and curves.
        {R"(<Attack position="1 2 3"/>)", "offsetY", "-3"},
        {R"(<Weapon throwMarker="M"><Projectile/><Object name="M" position="1 2 3"/></Weapon>)", "ejectX", "-1"},
        {R"(<Weapon throwMarker="M"><with.IgnoreThrowMarker/><Projectile/><Object name="M" position="1 2 3"/></Weapon>)",
         "ejectX", "0"},
        {R"(<Weapon throwMarker="M"><with.EmissionWithOffsets/><with.ThrowMarkerOffset offset="M"/><Projectile/><Object name="M" position="1 2 3"/></Weapon>)",
         "ejectX", "0"},
        // The tower's own marker goes before that of an attack, unless the attack is an ability's.
        {R"(<Tower><Object name="Markers"><Object name="Eject" position="1 2 3"/></Object><Attack throwMarker="M"><Object name="M" position="4 5 6"/><Weapon><Projectile/></Weapon></Attack></Tower>)",
         "behaviors.0.weapons.0.ejectX", "-1"},
        {R"(<Tower><Ability><with.ActivateAttack/><Attack throwMarker="M"><Object name="M" position="4 5 6"/><Weapon><Projectile/></Weapon></Attack></Ability></Tower>)",
         "behaviors.0.behaviors.0.attacks.0.weapons.0.ejectX", "-4"},
        {R"(<Tower><Attack><Object name="Markers"><Object name="Eject" position="4 5 6"/></Object><Weapon><Projectile/></Weapon></Attack><Object name="Markers"><Object name="Eject" position="1 2 3"/></Object></Tower>)",
         "behaviors.0.weapons.0.ejectX", "-4"},
        {R"(<AddMakeshiftArea placeableAreaObject="."><with.PointSource points="1 2 3"/></AddMakeshiftArea>)", "points",
         "[1 -4.1547 2]"},
        {R"(<AddMakeshiftArea placeableAreaObject="." areaTypeString="makeshiftIceLand"><with.PointSource/></AddMakeshiftArea>)",
         "newAreaType", "2"},
        {R"(<CollisionGroup collisionObjects="A"><Object name="A" position="1 2 3" scale="8 1 1"/></CollisionGroup>)",
         "collisionGroup.0.offset", "1 -3 2"},
        {R"(<ArriveAtTarget numSamples="5" arrivalCurve="."><with.AnimCurve curve="t"/></ArriveAtTarget>)",
         "curveSamples", "[0|0.25|0.5|0.75|1]"},
        {R"(<HeightOffsetProjectile numSamples="5" heightCurve="."><with.AnimCurve curve="t"/></HeightOffsetProjectile>)",
         "samples", "[0|0.2|0.4|0.6|0.8]"},
        // Gathering: nothing gives none, disabled ones an empty array.
        {"<PierceSupport/>", "filters", "none"},
        {R"(<PierceSupport><with.FilterSet enabled="false"/></PierceSupport>)", "filters", "[]"},
        {R"(<SubCommanderSupport filterTower="A, B"><with.FilterSet id="s"/></SubCommanderSupport>)", "filters",
         "[FilterInBaseTowerIdModel_|FilterInSetModel_s]"},
        {"<AddBehaviorToTowerSupport/>", "behaviors", "[]"},
        {R"(<ActivateAttack><with.Attack id="own"/><Attack name="child"><Attack name="grandchild"/></Attack></ActivateAttack>)",
         "attacks", "[AttackModel_ActivateAttack_own|AttackModel_child_]"},
        {R"(<Mod><Deflation name="A" active="false"/><Reverse enabled="false"/></Mod>)", "mutatorMods", "[A]"},
        {"<Projectile><with.Freeze/><with.Cash/><with.DistributeToChildrenSet/><with.Slow/></Projectile>",
         "collisionPasses", "[-2|-1|0]"},
        {R"(<Projectile><with.DamageModifierForTag/></Projectile>)", "hasDamageModifiers", "true"},
        {R"(<Tower><Attack><with.Hero/><Object><with.Bank/></Object></Attack><SubTower><with.Bank/></SubTower></Tower>)",
         "behaviors", "[AttackModel_Attack_|HeroModel_|DisplayModel_TowerDisplay]"},
        {R"(<Tower><with.Bank id="b"/><with.DisablerTower isDisabled="true" disableComponentById="b"/></Tower>)",
         "behaviors", "[DisplayModel_TowerDisplay]"},
        {R"(<AirUnit><with.HeliMovement/><Attack><Object><with.Bank/></Object></Attack></AirUnit>)", "behaviors",
         "[HeliMovementModel_|AttackModel_Attack_]"},
        {R"(<AirUnit><with.Tower/><with.Bank/><HeliMovement/></AirUnit>)", "behaviors", "[HeliMovementModel_]"},
        {R"(<Attack><Weapon><Projectile/></Weapon><Weapon fireWithoutTarget="true"><Projectile/></Weapon></Attack>)",
         "fireWithoutTarget", "true"},
        {"<RoundSet/>", "rounds", "[]"},
        {R"(<RoundSet><Round name="1" enabled="false"/><Object active="false"><Round name="2"/></Object></RoundSet>)",
         "rounds", "[RoundModel_1|RoundModel_2]"},
        {R"(<QuorbGroup templateUnit="Old"/><QuorbOld name="Old"/>)", "quorb", "Old"},
        {R"(<QuorbGroup templateUnit="Old" quorb="New"/><QuorbOld name="Old"/><Quorb name="New"/>)", "quorb", "New"},
        {R"(<RankInfo name="B" parent="A" xpNeeded="x+30"/><RankInfo name="A" xpNeeded="70"/>)", "xpNeededThisLevel",
         "30"},
    };
    const util::CapturedLog warnings;
    // The rows on gathering fix how far it reaches. ActivateAttack takes its own attack and the
    // child's, not the grandchild's; a Tower takes the Hero on its Attack, but not the Bank one
    // object deeper. A disabled mod is dropped, while a disabled round is kept.
    for (const auto& one : cases) {
        Documents documents(one.element, Documents::Read);
        // Must be set before Def(), which is when the measures are read. The lengths all differ,
        // so a row shows which was taken: an Effect lasts at least the 2 s of its particles,
        // CreateEffectOnExpire takes 2.5, Bank 4.5 and RetargetOnContactDelay the 12 of lengthOf.
        documents.project.measures["Burst"] = {
            .particleSeconds = 2, .particleLifeSeconds = 2.5f, .animationSeconds = 4.5f};
        documents.project.lengthOf = [](std::string_view) { return 12.0f; };
        const Ref<Object> definition = documents.project.documents.front()->children.front()->items.front()->Def();
        EXPECT_THAT(documents.Refused(), IsEmpty()) << one.element;
        // A missing definition is told as failed instead of being dereferenced, so the other rows
        // still run.
        EXPECT_EQ(definition ? FieldText(*definition, one.field) : "failed", one.expected) << one.element;
    }
}

TEST(Components, AGraphicIsTheStatedOneTheLastTaggedOrAGroupNearby) {
    // The stated display goes first, then the last active tagged object in document order, then
    // the first LodGroup among the direct children. In the second row B lies within A and comes
    // after it, and the inactive object does not count. In the last row the group sits one level
    // too deep, so there is no path and a fault is reported.
    const struct {
        const char *children, *display, *expected;
    } cases[] = {
        {"<Object tag='TowerGraphic'/>", "Stated", "Stated"},
        {"<LodGroup/><Object name='A' tag='TowerGraphic'><Object name='B' tag='TowerGraphic'/></Object>"
         "<Object tag='TowerGraphic' active='false'/>",
         nullptr, "test:HeroSkin/A/B"},
        {"<LodGroup name='A'/><LodGroup name='B'/>", nullptr, "test:HeroSkin/A"},
        {"<Object><LodGroup/></Object>", nullptr, nullptr},
    };
    for (const auto& [children, display, expected] : cases) {
        Documents documents(fmt::format("<HeroSkin>{}</HeroSkin>", children), Documents::Read);
        EXPECT_EQ(GetGraphicPath(documents.Item("HeroSkin"), display), Text(expected)) << children;
        const std::vector<std::string>& reported = documents.project.faults.refused.Lines();
        if (expected) EXPECT_THAT(reported, IsEmpty());
        else EXPECT_THAT(reported, testing::ElementsAre(testing::EndsWith("Missing LODGroup on tower: HeroSkin")));
    }
}

TEST(Components, ReinforcementsAreFreeButTheShopsTowerIsNot) {
    // The defence must get a copy of Bee at cost 0. Were the shared definition changed, Bee's own
    // cost, asked for afterwards, would be 0 too.
    Documents documents(R"(<Tower name="Bee" cost="300"/><ZodarariDefence tower="Bee" timeWindow="2.5"/>)",
                        Documents::Read);
    const Ref<Object> defence = documents.Item("ZodarariDefence").Def();
    EXPECT_EQ(FieldText(*defence, "towerModel.cost"), "0");
    EXPECT_EQ(FieldText(*defence, "timeWindowFrames"), "149");
    EXPECT_EQ(FieldText(*documents.Item("Bee").Def(), "cost"), "300");
}

TEST(Components, ASavedShotRefersToItselfAndBuffsAreListed) {
    // The RateSupport has buff names and is listed; the RangeSupport has none and stays out, which
    // leaves a length of 1.
    Documents documents(R"(<Tower><RateSupport mutatorId="Drums" buffLocsName="Drums" buffIconName="Drum"/>
        <RangeSupport mutatorId="Hill" additive="5"/>
        <Attack><Weapon><with.SingleEmission/><Projectile name="Pile"><with.SavedProjectile saveId="pile"/></Projectile></Weapon></Attack></Tower>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    ProjectileModel* pile = documents.game->GetProjectileBySaveId("pile");
    ASSERT_EQ(pile, documents.Item("Pile/Projectile").Def().Get());
    EXPECT_EQ(documents.game->buffIndicatorModels.Length(), 1);
    EXPECT_EQ(FieldText(*documents.game, "buffIndicatorModels.0.iconName"), "Drum");
}

TEST(Components, ASavedShotGoesWithItsGameData) {
    // Held by pointer so that the documents can be destroyed first: the game data has to live on
    // without them.
    auto documents = std::make_unique<Documents>(R"(<Tower><Attack><Weapon><with.SingleEmission/>
        <Projectile name="Pile"><with.SavedProjectile saveId="pile"/></Projectile></Weapon></Attack></Tower>)");
    ASSERT_THAT(documents->Refused(), IsEmpty());
    Ref<GameModel> built = documents->game;
    documents.reset();
    loader::GameModelLoader file;
    // Building, loading and CreateModded() each make a game of their own, and none of the three
    // may leave references behind.
    file.SetBytes(loader::FlatFileCodeGen::Write(*built));
    Ref<GameModel> loaded = file.Load();
    Ref<GameModel> ofMatch = loaded->CreateModded({});

    // The match goes last, and can still restore its shots until then.
    std::vector<Ref<ProjectileModel>> piles;
    // Pointers to the variables, so that setting null lets go of the game itself. The shot is
    // taken first, and later games must still find theirs when the earlier ones are gone.
    for (Ref<GameModel>* game : {&built, &loaded, &ofMatch}) {
        piles.emplace_back((*game)->GetProjectileBySaveId("pile"));
        ASSERT_TRUE(piles.back());
        *game = nullptr;
    }
    // Only piles may hold the shot now; one that still referred to itself would count 2 and never
    // be freed. Going from the back releases the match's shot before the earlier ones are counted.
    for (; !piles.empty(); piles.pop_back()) EXPECT_EQ(piles.back()->References(), 1u) << piles.size();
}

}  // namespace
}  // namespace authoring
