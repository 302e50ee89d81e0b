/*
 * Looks at projectiles that lie within a tower and refuses those whose parts all count as idle,
 * and those that fly without a part that has a display. The two tests are independent, so one shot
 * can be refused twice.
 */
#include "designer/rules/Rules.h"

// Shots that nobody sees, and that do nothing to whom they hit.
namespace designer {
namespace {

// It is about its way, its time or its targets, or only seen and heard.
bool IsIdle(const std::unique_ptr<CascadingItem>& item) {
    // Whatever is a ProjectileBehavior and not in this list counts as doing something to the
    // target, so a new behavior that does nothing to it has to be added here.
    return !item->Is("ProjectileBehavior") ||
           IsAny(*item, {"Age", "DestroyWhenHitImmune", "Instant", "ProjectileFilter", "Rotate", "TrackTarget",
                         "TravelStrait", "CreateEffectFollowProjectile", "CreateEffectOnContact",
                         "CreateEffectOnExhausted", "CreateEffectOnExpire", "CreateSoundOnProjectileCollision",
                         "CreateSoundOnProjectileExhaust", "CreateSoundOnProjectileExpire"});
}

bool Flies(const std::unique_ptr<CascadingItem>& item) {
    return item->enabled && IsAny(*item, {"TravelStrait", "TravelAlongPath", "ArriveAtTarget", "FallToGround"});
}

bool IsDisplayed(const std::unique_ptr<CascadingItem>& item) {
    // Types without the field are sorted out first, so String is asked only where "display"
    // exists.
    return item->type.FieldIndex("display") >= 0 && item->String("display") != "";
}

}  // namespace

void CheckShots(Session& session) {
    for (const CascadingItem* shot : session.Everything()) {
        if (!shot->Is("Projectile") || !shot->object.GetInParents("Tower")) continue;
        const auto& parts = shot->object.items;
        // all_of holds for an empty list, so a shot without parts is refused as well.
        if ((shot->wasRead || shot->object.GetInParents("Weapon")) && std::ranges::all_of(parts, IsIdle))
            shot->Refuse("this shot does nothing to whom it hits: <with.Hurts type=\"Normal\"/> is damage");
        if (std::ranges::any_of(parts, Flies) && std::ranges::none_of(parts, IsDisplayed))
            shot->Refuse("nobody sees this shot: it needs a display, like display=\"Shots/Dart\"");
    }
}

}  // namespace designer
