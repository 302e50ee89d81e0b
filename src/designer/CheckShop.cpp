/*
 * Compares the shop lists with the towers of a project, and refuses what cannot be bought or is
 * incomplete. A ShopCheck lives for one run: it first holds both lists against the towers, then
 * looks at each base tower, and last at each listed hero. The first step clears project_.isWhole
 * when an entry is misspelt or in the wrong list, and the second reads that flag, so their order
 * matters. Faults are put where the change belongs, which may be the tower and not the entry.
 */
#include <fmt/ranges.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Slips.h"
#include "designer/Towers.h"
#include "engine/xml/FaultKinds.h"
#include "util/Constants.h"

// That each tower and each hero is to be had, and is whole.
namespace designer {
namespace {

// Both counts include the base: 64 is the base and 63 states under Tiers, 20 is the base and 19
// Levels.
constexpr int kStatesOfATower = 64, kLevelsOfAHero = 20;

class ShopCheck {
public:
    explicit ShopCheck(Session& session) : session_(session), project_(session.project) {}

    void Run() {
        CheckListed("ShopTowerDetails", kStatesOfATower, "15 Upgrades: the tiers 1 to 5 of the paths 1 to 3");
        CheckListed("HeroDetails", kLevelsOfAHero, "the Levels 2 to 20");
        for (CascadingItem* item : session_.Everything()) {
            if (!IsBaseTower(*item)) continue;
            CheckSet(*item);
            CheckThatItIsOfUse(*item);
            // After a misspelt or misplaced entry isWhole is false and this stays silent, or the
            // same mistake would be told a second time as a tower that nobody can buy.
            if (project_.isWhole && !IsListed("TowerDetails", item->object.name))
                item->Refuse(fmt::format("nobody can buy '{}': put it into the list of {} in game/shop.xml",
                                         item->object.name.View(), item->object.Get("Hero") ? "heroes" : "towers"));
        }
        for (const CascadingItem* entry : project_.All("HeroDetails")) CheckHero(entry->id);
    }

private:
    bool IsListed(std::string_view entryClass, Text id) const {
        return std::ranges::count(project_.All(entryClass), id, &CascadingItem::id) > 0;
    }

    void CheckListed(const char* entryClass, int states, const char* whatItNeeds) {
        for (CascadingItem* entry : project_.All(entryClass)) {
            const CascadingItem* base = session_.Find("Tower", entry->id);
            if (!base) {
                RefuseUnknown(*entry);
            } else if (bool(base->object.Get("Hero")) != entry->Is("HeroDetails")) {
                entry->Refuse(fmt::format("'{}' stands in the list of {}: put it into the other", entry->id.View(),
                                          entry->Is("HeroDetails") ? "heroes" : "towers"));
                project_.isWhole = false;  // it lacks what the others of that list have
            } else {
                // The other states hang beside the base, under Tiers, so the base is added to
                // their count. Without Tiers there is nothing to search, and the message names no
                // tier.
                const SceneObject* others = base->object.parent->Child("Tiers");
                if (!others || std::ssize(others->children) + 1 != states)
                    session_.faults.Refuse(base->place, fmt::format("'{}' needs {}{}", entry->id.View(), whatItNeeds,
                                                                    others ? MissingTier(*others, entry->id) : ""));
            }
        }
    }

    // With the wrong name all pictures and texts of a tower would be missing too.
    void RefuseUnknown(const CascadingItem& entry) {
        const Text id = entry.id;
        // Keeps the base towers that no entry names, the only ones that this entry can mean. If
        // just one is left it is taken for the misspelt one, however it reads; of several, the
        // first that IsSlip accepts.
        Items unlisted = project_.All("Tower");
        std::erase_if(unlisted, [&](const CascadingItem* tower) {
            return !IsBaseTower(*tower) || IsListed("TowerDetails", tower->object.name);
        });
        const auto isMisspelt = [&](const CascadingItem* tower) {
            return unlisted.size() == 1 || IsSlip(id, tower->object.name);
        };
        const auto misspelt = std::ranges::find_if(unlisted, isMisspelt);
        // The comma goes first, so that such an id is not matched to some tower. The last branch
        // returns before isWhole is cleared: no tower was found for the entry, so Run may still
        // refuse the unlisted ones.
        if (id.Contains(","))
            entry.Refuse(fmt::format("'{}' has a comma: between the words of this list are only blanks", id.View()));
        else if (misspelt != unlisted.end())
            (*misspelt)->Refuse(fmt::format("'{}' is called '{}' at {}: write the same name in both",
                                            (*misspelt)->object.name.View(), id.View(), entry.place.ToString()));
        else return entry.Refuse({FaultKind::unknownTower, id, fmt::format("there is no tower '{}'", id.View())});
        project_.isWhole = false;
    }

    // The first that a tower has not.
    static std::string MissingTier(const SceneObject& states, Text id) {
        // Tries only states with a single path raised: path index 1 and tier 3 give "030". If
        // these are all there the result is empty, and the message names no tier.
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

    // Ranks unlock the towers of a set.
    static void CheckSet(CascadingItem& tower) {
        const Text set = tower.String("towerSet");
        const std::string sets = fmt::format("{}", fmt::join(kTowerSets, ", "));
        if (set == "") tower.Refuse("a tower needs a towerSet: " + sets);
        if (set.Contains(",")) tower.Refuse("a tower is of one towerSet: " + sets);
    }

    static void CheckThatItIsOfUse(const CascadingItem& tower) {
        // A tower with no behaviour at all is refused too, since none_of holds for an empty list.
        const auto isUseful = [](const CascadingItem* item) { return !item->type.name.starts_with("Create"); };
        if (std::ranges::none_of(tower.object.Find("TowerBehavior", Scope::Below), isUseful))
            tower.Refuse(
                {FaultKind::idleTower, "",
                 "this tower does nothing: give it an attack, or one of `content components SupportBehavior`"});
    }

    void CheckHero(Text hero) {
        const CascadingItem* tower = session_.Find("Tower", hero);
        if (!tower || !tower->object.Get("Hero")) return;  // which has been told
        // The count is of all abilities in the state, not of what the level adds: a state of level
        // 10 with only one is refused. States that are not there are passed over.
        for (const auto& [level, count] : {std::pair{3, 1}, {10, 2}}) {
            const CascadingItem* state = session_.Find("Tower", fmt::format("{} {}", hero.View(), level));
            if (state && std::ssize(state->object.Find("Ability", Scope::Below)) < count)
                state->Refuse(fmt::format("a hero gains an ability at level {}", level));
        }
        const auto isDefaultSkin = [&](CascadingItem* skin) {
            const CascadingItem* base = skin->Reference("baseTower");
            return base && base->object.name == hero && skin->Bool("isDefaultTowerSkin");
        };
        // Two default skins are refused just like none.
        if (std::ranges::count_if(project_.All("HeroSkin"), isDefaultSkin) != 1)
            tower->Refuse(
                fmt::format("a hero needs one default skin: write <Skins of=\"{}\"/> after the Family", hero.View()));
        // The slash in front keeps longer names out: for Bee, heroes/HoneyBeeUnlockUI.xml does not
        // end with /BeeUnlockUI.xml.
        const std::string scene = fmt::format("/{}UnlockUI.xml", hero.View());
        const auto isScene = [&](const std::string& file) { return file.ends_with(scene); };
        if (std::ranges::none_of(session_.library.List("scenes"), isScene))
            tower->Refuse(fmt::format(
                "a hero comes in through a scene of his own: write scenes/heroes{}, like those beside it", scene));
    }

    Session& session_;
    Project& project_;
};

}  // namespace

void CheckShop(Session& session) { ShopCheck(session).Run(); }

}  // namespace designer
