/*
 * Looks in the project for what the code of the game asks for by name or by number, and tells what
 * is missing or does not fit. RuleCheck goes through its checks in a fixed order that begins with
 * the shop. An entry that is misspelt or in the wrong list marks the project as not whole, which
 * holds back faults that would merely follow from it. In the same way surplus rewards of ranks are
 * told only while the session has no fault at all. Lookups that fail give null, and the checks
 * skip what they cannot find.
 */
#include <fmt/ranges.h>

#include <algorithm>
#include <filesystem>

#include "app/progression/AchievementCatalogue.h"
#include "authoring/Content.h"
#include "authoring/checks/Checks.h"
#include "designer/Session.h"
#include "designer/Slips.h"
#include "engine/xml/FaultKinds.h"
#include "models/game/Difficulty.h"
#include "player/KnowledgeHelper.h"
#include "player/loot/LootSet.h"
#include "util/CapturedLog.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

// The names, counts and tiers that the code of the game relies on.
namespace designer {
namespace {

using Names = std::initializer_list<std::string_view>;

// Serves as the test for 'Tower:' rewards and for fields that name a set, and as the list of
// choices in the messages.
constexpr Names kTowerSets = {"Primary", "Military", "Magic", "Support"};
constexpr Names kSmallUnits = {"Red",   "Blue",   "Green", "Yellow", "Pink",    "Black",
                               "White", "Purple", "Lead",  "Zebra",  "Rainbow", "Ceramic"};
constexpr Names kCarriers = {"Rozu", "Zoz", "Rir", "Vizi", "Dud"};
// The base counts as one state, so the 'Tiers' beside a tower must hold 63 objects, and those
// beside a hero 19, the levels 2 to 20.
constexpr int kStatesOfATower = 64, kLevelsOfAHero = 20;
constexpr const char* kShopFile = "game/shop.xml";

class RuleCheck {
public:
    explicit RuleCheck(Session& session) : session_(session), project_(session.project) {}

    // CheckRanks keeps surplus rewards back if any check before it has told a fault, so moving a
    // check across it changes what is told.
    void Run() {
        CheckShop();
        CheckNumbers(session_);
        CheckFields(session_);
        CheckFixedTiers();
        CheckTowerNames(session_);
        CheckShots(session_);
        CheckTowerIds();
        CheckUnits();
        CheckBundles();
        CheckTutorial();
        CheckRanks();
        CheckLongGame();
        CheckRewards();
        CheckScenes();
        CheckUpgrades(session_);
    }

private:
    // For faults that belong to no item; their place is the folder of the game.
    void Refuse(const std::string& what) { session_.faults.Refuse({kGameFolder}, what); }

    // Gives the item, or tells the fault and gives null, so a caller that goes on with the result
    // has to test it.
    CascadingItem* Need(std::string_view className, std::string_view name) {
        if (CascadingItem* item = session_.Find(className, name)) return item;
        const std::string fault = fmt::format("the game needs the {} '{}'", className, name);
        // Often there is one whose name is almost the same.
        constexpr std::size_t kSamePart = 3;
        // A similar name is one that begins with all but the last letter: if 'Medium' is missing,
        // 'Mediun' fits. Names of up to 3 letters, such as 'Red', are not compared, as 2 letters
        // would fit too much. The first that fits takes the fault, in place of the general one.
        for (const CascadingItem* other : project_.All(className)) {
            const std::string_view otherName = other->object.name;
            if (name.size() <= kSamePart || !otherName.starts_with(name.substr(0, name.size() - 1))) continue;
            session_.faults.Refuse(other->place, fmt::format("{}: is it this '{}'?", fault, otherName));
            return nullptr;
        }
        Refuse(fault);
        return nullptr;
    }

    // ---- towers -----------------------------------------------------------------------------------------------------

    void CheckListed(const char* entryClass, int states, const char* whatItNeeds) {
        for (CascadingItem* entry : project_.All(entryClass)) {
            const CascadingItem* base = session_.Find("Tower", entry->id);
            // The other states are not below the tower but beside it, in an object 'Tiers' of the
            // same parent.
            const SceneObject* others = base ? base->object.parent->Child("Tiers") : nullptr;
            // A tower has a Hero exactly when its entry is a HeroDetails. In the wrong list it
            // would be measured by the limits and the number of states of the other kind, so the
            // rest is skipped for it.
            if (base && bool(base->object.Get("Hero")) != entry->Is("HeroDetails")) {
                entry->Refuse(fmt::format("'{}' stands in the list of {}: put it into the other", entry->id.View(),
                                          entry->Is("HeroDetails") ? "heroes" : "towers"));
                project_.isWhole = false;  // it lacks what the others of that list have
                continue;
            }
            CheckLimits(*entry);
            // FindMisspelt tells its own fault, so the plain one below is left for ids that
            // resemble no unlisted tower.
            if (!base && FindMisspelt(*entry)) continue;
            if (!base)
                entry->Refuse(
                    {FaultKind::unknownTower, entry->id, fmt::format("there is no tower '{}'", entry->id.View())});
            else if (!others || std::ssize(others->children) + 1 != states)
                session_.faults.Refuse(base->place, fmt::format("'{}' needs {}{}", entry->id.View(), whatItNeeds,
                                                                others ? MissingTier(*others, entry->id) : ""));
        }
    }

    // In the shop everything is to be had; bundles and challenges are there to limit it.
    static void CheckLimits(CascadingItem& entry) {
        // -1 stands for any number. A hero with -1 is refused just as a tower with 1 is.
        const int usual = entry.Is("HeroDetails") ? 1 : -1;
        if (entry.Int("towerCount") != usual)
            entry.Refuse(fmt::format("towerCount is how many a player may have: {} for a {}", usual,
                                     usual == 1 ? "hero" : "tower, any number"));
        for (const char* field : {"pathOneMax", "pathTwoMax", "pathThreeMax", "upgradeMax"}) {
            const int highest = entry.Is("HeroDetails") ? kLevelsOfAHero : Constants::tierCount;
            // An entry class need not have all four fields; an index below 0 means that it lacks
            // this one, and then its value is not asked for.
            if (entry.type.FieldIndex(field) >= 0 && entry.Int(field) != highest)
                entry.Refuse(fmt::format("the shop offers all there is: {}=\"{}\"", field, highest));
        }
    }

    // With the wrong name all its pictures and texts would be missing too.
    bool FindMisspelt(const CascadingItem& entry) {
        if (entry.id.Contains(",")) {
            entry.Refuse(
                fmt::format("'{}' has a comma: between the words of this list are only blanks", entry.id.View()));
            session_.project.isWhole = false;
            return true;
        }
        // Looks for a base tower that this list does not have and whose name is a slip away from
        // the id. The fault goes to the tower and names the place of the entry. isWhole becomes
        // false because the tower is not listed under its right name, and CheckShop would add that
        // nobody can buy it.
        for (const CascadingItem* tower : project_.All("Tower")) {
            const Text name = tower->object.name;
            if (!IsBaseTower(*tower) || !IsSlip(entry.id, name) || IsListed(entry.type.name, name)) continue;
            tower->Refuse(fmt::format("'{}' is called '{}' at {}: one of them is misspelt", name.View(),
                                      entry.id.View(), entry.place.ToString()));
            session_.project.isWhole = false;
            return true;
        }
        return false;
    }

    // The first that a tower has not.
    static std::string MissingTier(const SceneObject& states, Text id) {
        // Tries only states in which a single path is raised: path 1 and tier 3 give '030', which
        // the message calls path 2, as it counts from 1. If all of these are there and another
        // state is missing, the result is empty and the message ends without a hint.
        for (int path = 0; path < Constants::pathCount; ++path) {
            for (int tier = 1; tier <= Constants::tierCount; ++tier) {
                std::string tiers = "000";
                tiers[path] = static_cast<char>('0' + tier);
                if (!states.Child(fmt::format("{}-{}", id.View(), tiers)))
                    return fmt::format("; path {} has no tier {}", path + 1, tier);
            }
        }
        return "";
    }

    bool IsListed(std::string_view entryClass, Text id) const {
        return std::ranges::count(project_.All(entryClass), id, &CascadingItem::id) > 0;
    }

    void CheckShop() {
        CheckListed("ShopTowerDetails", kStatesOfATower, "15 Upgrades: the tiers 1 to 5 of the paths 1 to 3");
        CheckListed("HeroDetails", kLevelsOfAHero, "the Levels 2 to 20");
        // Has to follow both lists, since they may set isWhole to false. Then an unlisted tower
        // may be one that has just been told, under a wrong name or in the wrong list, and it is
        // not told again.
        for (CascadingItem* item : project_.Everything()) {
            if (!IsBaseTower(*item)) continue;
            CheckThatItIsOfUse(*item);
            const bool isHero = item->object.Get("Hero");
            if (project_.isWhole && !IsListed("TowerDetails", item->object.name))
                item->Refuse(fmt::format("nobody can buy '{}': put it into the list of {} in {}",
                                         item->object.name.View(), isHero ? "heroes" : "towers", kShopFile));
        }
        // What a new profile owns.
        if (!IsListed("ShopTowerDetails", "DartVezado")) Refuse("the shop needs the tower 'DartVezado'");
        if (!IsListed("HeroDetails", "Ferrin")) Refuse("the shop needs the hero 'Ferrin'");
        for (const CascadingItem* entry : project_.All("HeroDetails")) CheckHero(entry->id);
    }

    // Ranks unlock the towers of a set, and each comes to do something.
    static void CheckThatItIsOfUse(CascadingItem& tower) {
        if (tower.String("towerSet") == "")
            tower.Refuse(fmt::format("a tower needs a towerSet: {}", fmt::join(kTowerSets, ", ")));
        // The count of rewards compares the whole field with one set, so 'Primary,Magic' would
        // match neither of the two.
        if (tower.String("towerSet").Contains(","))
            tower.Refuse(fmt::format("a tower is of one towerSet: {}", fmt::join(kTowerSets, ", ")));
        // Behaviors whose class name starts with 'Create' do not count, so a tower with nothing
        // else is called idle.
        const auto isUseful = [](const CascadingItem* item) { return !item->type.name.starts_with("Create"); };
        if (std::ranges::none_of(tower.object.Find("TowerBehavior", Scope::Below), isUseful))
            tower.Refuse(
                {FaultKind::idleTower, "",
                 "this tower does nothing: give it an attack, or one of `content components SupportBehavior`"});
    }

    void CheckHero(Text hero) {
        const CascadingItem* tower = session_.Find("Tower", hero);
        if (!tower || !tower->object.Get("Hero")) return;  // it stands in the wrong list
        // Pairs of a level and the least number of abilities: 'Ferrin 3' needs 1 and 'Ferrin 10'
        // needs 2. A level that is not there is passed over, as CheckListed counts the levels.
        for (const auto& [level, count] : {std::pair{3, 1}, {10, 2}}) {
            const CascadingItem* state = session_.Find("Tower", fmt::format("{} {}", hero.View(), level));
            if (state && std::ssize(state->object.Find("Ability", Scope::Below)) < count)
                state->Refuse(fmt::format("a hero gains an ability at level {}", level));
        }
        const auto isDefaultSkin = [&](CascadingItem* skin) {
            const CascadingItem* base = skin->Reference("baseTower");
            return base && base->object.name == hero && skin->Bool("isDefaultTowerSkin");
        };
        // Exactly one is wanted: no default skin is refused, and so are two. A skin whose
        // baseTower is not found counts for no hero.
        if (std::ranges::count_if(project_.All("HeroSkin"), isDefaultSkin) != 1)
            tower->Refuse(
                fmt::format("a hero needs one default skin: write <Skins of=\"{}\"/> after the Family", hero.View()));
    }

    void CheckFixedTiers() {
        // Pairs of a state and a class that must be found below it. A state that needs two classes
        // stands here twice, as 'EngineerVezado-050' does.
        static constexpr std::pair<const char*, const char*> fixed[] = {
            {"SuperVezado-400", "VezadoTemple"},
            {"SuperVezado-500", "VezadoTemple"},
            {"VezadoVevizodav-400", "AddMakeshiftArea"},
            {"VezadoVevizodav-003", "MerchantShip"},
            {"VezadoVevizodav-005", "TradeEmpireBuff"},
            {"MelonFarm-500", "MelonCentralBuff"},
            {"MelonFarm-003", "PerRoundCashBonusTower"},
            {"Vizurodor-500", "LoadVizurodorBrewInfo"},
            {"EngineerVezado-050", "OverclockPermanent"},
            {"EngineerVezado-050", "LoadOverclockInfo"},
            {"VezadoVillage-500", "Attack"},
            {"VezadoVillage-050", "VisibilitySupport"},
        };
        for (const auto& [name, className] : fixed) {
            const CascadingItem* state = session_.Find("Tower", name);
            // Inactive objects are searched too, so a part that is switched off also fulfils the
            // rule. A state that does not exist gives an empty list and no fault here.
            const Items found = state ? state->object.Find(className, Scope::BelowWithInactive) : Items();
            if (state && found.empty()) state->Refuse(fmt::format("the game relies on a {} here", className));
            if (found.empty() || !found.front()->Is("VezadoTemple")) continue;
            // Both sides must agree: for 'SuperVezado-400' the id has to be 'Temple', for
            // 'SuperVezado-500' it must be something else.
            if ((found.front()->String("templeId") == "Temple") != std::string_view(name).ends_with("400"))
                found.front()->Refuse("the templeId is 'Temple' at tier 4, and another at tier 5");
        }
    }

    void CheckTowerIds() {
        Words sets(kTowerSets), ids;
        // These two are no sets in kTowerSets, but the fields below may name them like one.
        sets.insert({"Hero", "Items"});
        for (CascadingItem* item : project_.Everything())
            if (item->Is("Tower")) ids.insert(item->String("baseId"));
        static constexpr FieldOfClass namingSets[] = {{"towerSet"}, {"towerSets"}, {"towerSetToLock"}};
        CheckWords(project_, namingSets, sets, "tower set");
        // A field alone is meant in whatever class has it; with a second name it is meant in that
        // class only. 'towers' needs this, because in AppliesTo it may also hold a set or '*'.
        static constexpr FieldOfClass namingTowers[] = {
            {"filterTower"},
            {"filterTowers"},
            {"towerBaseId"},
            {"towerId"},
            {"baseTowerID"},
            {"towerToLock"},
            {"towerIgnoreList"},
            {"ignoreList"},
            {"affectList"},
            {"whitelistedTowers"},
            {"filterOutSpecificTowers"},
            {"baseSubTowerId"},
            {"baseId", "FilterInBaseTowerId"},
            {"tower", "SimTowerDiscountMod"},
            {"towers", "OnVezadoKnowledgePurchaseMod"},
        };
        CheckWords(project_, namingTowers, ids, "tower");

        // The wildcard and the sets join the ids only after the fields above are checked. Any
        // earlier, those fields would accept a '*' or a set in place of a tower.
        ids.insert("*");
        ids.insert(sets.begin(), sets.end());
        static constexpr FieldOfClass subscribing[] = {{"towers", "AppliesTo"}, {"shop", "AppliesTo"}};
        CheckWords(project_, subscribing, ids, "tower or set");
        CheckNamesOf("Power", {"powers", "AppliesTo"});
        CheckNamesOf("Upgrade", {"upgradeName"});
        CheckNamesOf("RoundSet", {"sceneName"});
        CheckTargetNames();
    }

    // They are the ends of names.
    void CheckTargetNames() {
        const Items all = project_.Everything();
        for (CascadingItem* item : all) {
            if (item->type.FieldIndex("targetNames") < 0) continue;
            // A target fits if any object in the project has a name that ends with it: 'Dart' is
            // found in 'BigDart'. The object need not be a shot.
            for (Text target : CommaSeperatedListToStringArray(item->String("targetNames")))
                if (std::ranges::none_of(all, [&](auto* other) { return other->object.name.View().ends_with(target); }))
                    item->Refuse(
                        {FaultKind::unknownName, target,
                         fmt::format("there is no shot or other object whose name ends in '{}'", target.View())});
        }
    }

    void CheckNamesOf(const char* className, FieldOfClass field) {
        // '*' passes in these fields too. The names are split by the same function as the lists
        // that refer to them, so that both sides have the same form when they are compared.
        Words names{"*"};
        for (const CascadingItem* item : project_.All(className)) {
            // Lists lose their blanks.
            for (Text name : CommaSeperatedListToStringArray(item->object.name)) names.insert(name);
        }
        CheckWords(project_, {&field, 1}, names, className);
    }

    // ---- units ------------------------------------------------------------------------------------------------------

    void CheckUnits() {
        for (std::string_view unit : kSmallUnits) {
            // Only these two come fortified. For the others the second choice is an empty text,
            // which merely gives the same name again. So 'Lead' needs 8 names, up to
            // 'LeadRegrowFortifiedCamo', and 'Red' needs 4.
            const bool isArmoured = unit == "Lead" || unit == "Ceramic";
            for (const char* regrow : {"", "Regrow"})
                for (const char* fortified : {"", isArmoured ? "Fortified" : ""})
                    for (const char* camo : {"", "Camo"})
                        Need("Quorb", fmt::format("{}{}{}{}", unit, regrow, fortified, camo));
        }
        // The parts come in the same order but without Regrow, and only one carrier has a Camo,
        // which makes Zoz, ZozCamo, ZozFortified and ZozFortifiedCamo.
        for (std::string_view unit : kCarriers) {
            for (const char* fortified : {"", "Fortified"})
                for (const char* camo : {"", unit == "Zoz" ? "Camo" : ""})
                    if (CascadingItem* carrier = Need("Quorb", fmt::format("{}{}{}", unit, fortified, camo)))
                        CheckCarrier(*carrier);
        }
        Need("Quorb", "TestQuorb");
        for (const CascadingItem* unit : project_.All("Quorb"))
            if (!unit->object.Get("DistributeCash")) unit->Refuse("every unit needs a DistributeCash");
    }

    static void CheckCarrier(CascadingItem& unit) {
        CascadingItem* group = unit.Reference("collisionGroup");
        CascadingItem* spawn = unit.object.Get("SpawnChildren");
        if (!unit.String("tags").Contains("Rozus") || !group)
            unit.Refuse("a carrier has the tag Rozus and a collisionGroup");
        // Goes by the baseId and not by the name, so that the rule also holds for variants that
        // share it.
        if (group && unit.String("baseId") == "Zoz" && group->ObjectsIn("collisionObjects").size() != 2)
            unit.Refuse("a Zoz is two circles");
        const Items children = spawn ? spawn->References("children") : Items();
        // The size is compared first, so children[0] is read only if there are four. Equal means
        // four references to the same item, not four items that look alike.
        if (unit.String("baseId") == "Rozu" && (children.size() != 4 || std::ranges::count(children, children[0]) != 4))
            unit.Refuse("a Rozu has four equal children");
    }

    // ---- modes ------------------------------------------------------------------------------------------------------

    void CheckBundles() {
        // Every round set must last as long as the longest match, so the highest round is worked
        // out before any set is looked at. If Hard ended at 80 and an EndRoundMod at 100, a set of
        // 90 rounds would be refused.
        int lastRound = 0;
        for (const char* name : {"Tutorial", "Easy", "Medium", "Hard"})
            if (CascadingItem* difficulty = Need("Difficulty", name))
                lastRound = Max(lastRound, difficulty->Int("endRound"));
        for (CascadingItem* end : project_.All("EndRoundMod")) lastRound = Max(lastRound, end->Int("round"));
        for (const CascadingItem* set : project_.All("RoundSet")) {
            if (std::ssize(set->object.Find("Round", Scope::BelowWithInactive)) < lastRound)
                set->Refuse(fmt::format("matches last up to {} rounds", lastRound));
        }
        Need("RoundSet", "DefaultRoundSet");

        // Each mode needs a bundle of its own name, except Standard.
        for (std::string_view mode : ModeType::allModes)
            if (mode != ModeType::Standard) Need("Mod", mode);
        for (const char* name : {"CoopStandardCash2", "CoopStandardCash3", "CoopStandardCash4", "CoopDeflationCash2",
                                 "CoopDeflationCash3", "CoopDeflationCash4", "DoubleStartingCash", "CandyEvent"})
            Need("Mod", name);
        const CascadingItem* challenge = Need("Mod", "DailyChallenge");
        if (challenge && challenge->object.Find("StartingCashMod", Scope::BelowWithInactive).empty())
            challenge->Refuse("a challenge writes its cash into a StartingCashMod of this bundle");
    }

    // What its first two rounds give must buy what its script asks for.
    void CheckTutorial() {
        // Uses Find and not Need, because CheckBundles has already told it if this difficulty is
        // missing.
        CascadingItem* difficulty = session_.Find("Difficulty", "Tutorial");
        if (difficulty && difficulty->Int("endRound") != 10) difficulty->Refuse("the tutorial has 10 rounds");
        CascadingItem* hero = session_.Find("Tower", "Ferrin");
        if (hero && hero->Float("cost") > 700) hero->Refuse("the tutorial has 700 cash for him");
        const CascadingItem* tower = session_.Find("Tower", "DartVezado");
        // The paths are those of the base tower itself. The limits differ at the edge: a cost of
        // 150 passes and 151 does not, while an xpCost of 99 passes and 100 does not.
        for (CascadingItem* path : tower ? tower->object.Find("UpgradePath", Scope::Own) : Items()) {
            CascadingItem* upgrade = path->Reference("upgrade");
            if (upgrade && (upgrade->Int("cost") > 150 || upgrade->Int("xpCost") >= 100))
                upgrade->Refuse("the tutorial has 150 cash and less than 100 experience for this");
        }
    }

    // ---- the long game ----------------------------------------------------------------------------------------------

    bool IsReward(std::string_view reward) {
        const std::string_view value = reward.substr(reward.find(':') + 1);
        if (reward.starts_with("Tower:")) return std::ranges::count(kTowerSets, value) > 0;
        if (reward.starts_with("Hero:")) return IsListed("HeroDetails", value);
        return reward == "Knowledge" || (reward.starts_with("MM:") && ParseNumber<int>(value));
    }

    void CheckRanks() {
        const Items& ranks = project_.All("RankInfo");
        const std::size_t faultsBefore = session_.faults.Count();
        for (std::size_t i = 0; i < ranks.size(); ++i) {
            CascadingItem& rank = *ranks[i];
            // One missing rank shifts all that follow, and each would be told, so the first ends
            // the check. The return also skips the count of towers below, which relies on ranks in
            // order.
            if (rank.Int("rank") != static_cast<int>(i) + 1)
                return rank.Refuse(fmt::format("this is the place of rank {}", i + 1));
            // The first rank has none before it to compare with. Equal experience is refused too.
            if (i > 0 && rank.Float("xpNeeded") <= ranks[i - 1]->Float("xpNeeded"))
                rank.Refuse("a rank needs more experience than the one before");
            for (Text reward : CommaSeperatedListToStringArray(rank.String("levelUnlocks")))
                if (!IsReward(reward))
                    rank.Refuse(
                        fmt::format("'{}' is no reward of a rank; there are Tower:SET with {}, Hero:NAME, Knowledge "
                                    "and MM:50, with a comma between them",
                                    reward.View(), fmt::join(kTowerSets, ", ")));
        }
        if (ranks.empty()) Refuse("there are no ranks");
        else if (session_.faults.Count() == faultsBefore) CheckThatRanksUnlockAllTowers(ranks);
    }

    // Each `Tower:SET` unlocks one tower of that set, which the player picks.
    void CheckThatRanksUnlockAllTowers(const Items& ranks) {
        // The first that unlocks no tower yet: players wait for the new one no longer than for the others.
        const auto unlocksTower = [](CascadingItem* rank) { return rank->String("levelUnlocks").Contains("Tower:"); };
        // Found from the back, and base() gives the place after it: if rank 7 of 9 is the last
        // with a 'Tower:', this is rank 8. With no such rank it is the first one. If the very last
        // rank has one it is the end, which must not be read, so that rank itself is taken.
        const auto last = std::find_if(ranks.rbegin(), ranks.rend(), unlocksTower).base();
        const CascadingItem& next = last == ranks.end() ? *ranks.back() : **last;
        // Gathered first and told at the end, because a shortage in a later set is a fault as
        // well, and then these may be mistaken.
        std::vector<std::pair<const CascadingItem*, std::string>> needless;
        for (std::string_view set : kTowerSets) {
            // locked counts the towers of this set in the shop, except the one that a new profile
            // owns; unlocked counts the rewards for the set over all ranks.
            int locked = 0, unlocked = 0;
            const std::string reward = fmt::format("Tower:{}", set);
            std::set<std::string_view> entries;  // one that comes twice has been told
            for (const CascadingItem* entry : project_.All("ShopTowerDetails")) {
                if (!entries.insert(entry->id).second) continue;
                CascadingItem* tower = entry->id == "DartVezado" ? nullptr : session_.Find("Tower", entry->id);
                // Adds 1 or 0. An entry whose tower is not found, or which is the free one, adds
                // nothing.
                locked += tower && tower->String("towerSet") == set;
            }
            for (CascadingItem* rank : project_.All("RankInfo")) {
                for (Text given : CommaSeperatedListToStringArray(rank->String("levelUnlocks")))
                    if (given == reward && ++unlocked == locked + 1)
                        needless.emplace_back(
                            rank, fmt::format("by this rank all {} {} towers are unlocked: leave its '{}' out", locked,
                                              set, reward));
            }
            // With 6 locked and 4 unlocked the message asks for 2 more, and it is placed at the
            // rank chosen above.
            if (unlocked < locked)
                next.Refuse(
                    fmt::format("{0} {1} towers are locked at first, and the ranks unlock {2}: put "
                                "'Tower:{1}' into the levelUnlocks of {3} more",
                                locked, set, unlocked, locked - unlocked));
        }
        if (!session_.faults.refused.IsEmpty()) return;  // it may be for a tower that has another set, or is not found
        for (const auto& [rank, what] : needless) rank->Refuse(what);
    }

    void CheckLongGame() {
        for (const char* set : player::KnowledgeHelper::kSets) Need("KnowledgeSet", set);
        for (const CascadingItem* tier : project_.All("KnowledgeTier")) {
            // A new set for each tier, as only items of the same tier can be in each other's way.
            // Nearly equal positions do not count as one column.
            std::set<float> columns;
            for (const CascadingItem* item : tier->object.Find("Knowledge", Scope::Below))
                if (!columns.insert(item->object.position.x).second)
                    item->Refuse("another item of the tier stands in this column");
        }
        for (const char* product : {"kavu_instatowerspack", "kavu_powersattackpack"}) Need("StoreProduct", product);

        std::set<int> ids;
        for (CascadingItem* achievement : project_.All("Achievement")) {
            const int id = achievement->Int("achievementId");
            // insert gives false for a number that is already there, so the first achievement
            // keeps it and the later one takes the fault.
            if (!ids.insert(id).second) achievement->Refuse(fmt::format("there is another achievement {}", id));
            if (!app::FindMeasure(id))
                achievement->Refuse(
                    fmt::format("nothing counts what achievement {} is for: give it a number and a measure in "
                                "src/app/progression/AchievementCatalogue",
                                id));
        }
        std::string missing;
        // Needs the full set of ids, so it has to follow the loop above. Numbers over 999 are not
        // tried; those found go into one fault, such as ' 12 47' after the colon.
        for (int id = 1; id < 1000; ++id)
            if (app::FindMeasure(id) && !ids.contains(id)) missing += fmt::format(" {}", id);
        if (!missing.empty()) Refuse("the code counts for achievements that no document has:" + missing);
    }

    void CheckRewards() {
        for (const char* className : {"Achievement", "StoreProduct", "DailyReward"}) {
            // A DailyReward has no separate field read here: the name of its object is the loot.
            for (CascadingItem* item : project_.All(className))
                CheckLoot(session_, item->Is("DailyReward") ? item->object.name : item->String("loot"), item->place);
        }
    }

    void CheckScenes() {
        std::set<std::string> scenes;
        // Only the bare name is kept, without folder and ending:
        // 'scenes/heroes/FerrinUnlockUI.xml' becomes 'FerrinUnlockUI'. Scenes and maps share one
        // set.
        for (const char* folder : {"scenes", "maps"})
            for (const std::string& file : session_.library.List(folder))
                scenes.insert(std::filesystem::path(file).stem());
        for (const char* map : {"TownCentre", "DevaVorod", "Peninsula"})
            if (!scenes.contains(map)) Refuse(fmt::format("the game needs the map '{}'", map));
        for (const CascadingItem* entry : project_.All("HeroDetails")) {
            const CascadingItem* hero = session_.Find("Tower", entry->id);
            const std::string scene = fmt::format("{}UnlockUI", entry->id.View());
            // An entry without a tower, or with one that is no hero, has been told by CheckListed
            // and is not asked for a scene as well.
            if (hero && hero->object.Get("Hero") && !scenes.contains(scene))
                hero->Refuse(
                    fmt::format("a hero comes in through a scene of his own: write scenes/heroes/{}.xml, like "
                                "those beside it",
                                scene));
        }
    }

    Session& session_;
    // The same object as session_.project, so isWhole set through one is seen through the other.
    Project& project_;
};

}  // namespace

void CheckLoot(Session& session, std::string_view loot, const Place& place) {
    // Has to stand before Deserialize, whose complaints it catches. One complaint is enough to
    // refuse the loot as a whole.
    const CapturedLog complaints;
    const player::LootSet entries = player::LootSet::Deserialize(loot);
    // Asked before the complaints, so that empty loot gets a message of its own and not one that
    // quotes nothing.
    if (loot.empty()) return session.faults.Refuse(place, "No rewards found");
    if (!complaints.Entries().empty()) return session.faults.Refuse(place, fmt::format("Invalid loot format {}", loot));
    const auto need = [&](const char* className, Text name) {
        if (!session.Find(className, name))
            session.faults.Refuse(place,
                                  {FaultKind::unknownComponent, name,
                                   fmt::format("there is no {} '{}' to give", className, name.View()), className});
    };
    // Reached only if the loot was read without complaint. An entry that is neither of these two
    // kinds names nothing that is looked up here.
    for (const auto& entry : entries) {
        if (const auto* power = dynamic_cast<const player::PowerLoot*>(entry.get())) need("Power", power->power);
        if (const auto* tower = dynamic_cast<const player::InstaVezadoLoot*>(entry.get()))
            need("Tower", tower->baseTower);
    }
}

// A base tower lies directly in an object named after it, as 'DartVezado' does in 'DartVezado
// Family'. Its other states lie in 'Tiers' and so do not count, nor does a SubTower or a tower
// without a parent.
bool IsBaseTower(const CascadingItem& item) {
    const SceneObject* family = item.object.parent;
    return item.Is("Tower") && !item.Is("SubTower") && family && family->name == item.object.name + " Family";
}

void CheckRules(Session& session) { RuleCheck(session).Run(); }

}  // namespace designer
