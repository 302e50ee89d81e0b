/*
 * Checks, for each HeroDetails entry whose tower has a Hero, that exactly one skin is its default
 * and that its unlock scene is there. Both faults are told at the tower, since what is missing has
 * no place of its own.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"

// What the screens of heroes ask of each.
namespace designer {

void CheckHeroes(Session& session) {
    for (const CascadingItem* entry : session.project.All("HeroDetails")) {
        const Text hero = entry->id;
        const CascadingItem* tower = session.Find("Tower", hero);
        if (!tower || !tower->object.Get("Hero")) continue;  // which has been told
        const auto isDefaultSkin = [&](CascadingItem* skin) {
            // A skin whose baseTower leads nowhere counts for no hero.
            const CascadingItem* base = skin->Reference("baseTower");
            return base && base->object.name == hero && skin->Bool("isDefaultTowerSkin");
        };
        // Two default skins are refused just as none is.
        if (std::ranges::count_if(session.project.All("HeroSkin"), isDefaultSkin) != 1)
            tower->Refuse(
                fmt::format("a hero needs one default skin: write <Skins of=\"{}\"/> after the Family", hero.View()));
        // For a hero `Ferrin` this has to be scenes/heroes/FerrinUnlockUI.xml, letter for letter.
        const std::string scene = fmt::format("scenes/heroes/{}UnlockUI.xml", hero.View());
        if (std::ranges::count(session.library.List("scenes"), scene) == 0)
            tower->Refuse(
                fmt::format("a hero comes in through a scene of his own: write {}, like those beside it", scene));
    }
}

}  // namespace designer
