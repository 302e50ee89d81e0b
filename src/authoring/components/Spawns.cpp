/*
 * Registers component classes derived from ProjectileBehavior, each as one chained row in the
 * catalogue. AddSpawns runs three groups in turn, which share the base and do not build on each
 * other; the base has to be in the catalogue already. Rows name what is needed or converted and
 * leave values of the same name to the automatic copy in Row::Finish. Where a value has to be
 * worked out, a step given to Then does it, and some steps read what the row's feeds have written.
 */
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/CreationModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileEffectModels.h"
#include "util/TextFormat.h"

// What a shot brings forth: further shots, towers, effects and sounds.
namespace authoring {
namespace {

constexpr auto kBase = "ProjectileBehavior";
constexpr Row::Names kFourSounds = {"sound1", "sound2", "sound3", "sound4"};
constexpr Row::Names kFiveSounds = {"sound1", "sound2", "sound3", "sound4", "sound5"};
constexpr Row::Names kFiveDisplays = {"display1", "display2", "display3", "display4", "display5"};
// Kept at namespace scope because the lightning step reads it: Then makes its step from the type
// alone, so the lambda cannot capture anything.
constexpr Row::Names kBolts = {"display1Small",  "display2Small", "display3Small", "display1Medium", "display2Medium",
                               "display3Medium", "display1Large", "display2Large", "display3Large"};

void AddCreations(Catalogue& c) {
    for (Row::Name name : {"CreateProjectileOnContact", "CreateProjectileOnExpire"}) c.Add(name, kBase).Emits();
    c.Add("GrabQuorb", kBase).Needs({"grabDuration"}).Emits();
    c.Add("CreateProjectileOnExhaustFraction", kBase)
        .NeedsOneOf({"fraction", "durationFraction"})
        .Emits()
        .Copy("durationFraction", "durationfraction")
        .Start("durationFraction", "-1");
    c.Add("CreateProjectileOnExhaustPierce", kBase)
        .Emits()
        .Ticks("minimumTimeDifference", "minimumTimeDifferenceInFrames")
        .Truth("destroyProjectile")
        .PathOrEmpty("display", "assetId")
        .Lifespan("displayLifetime", "display", Playing::ParticlesAndTheirLife);
    c.Add("CreateProjectileOnInterval", kBase)
        .Needs({"interval"})
        .Emits()
        .Has(Kind::Float, {"interval"})
        .Then<CreateProjectileOnIntervalModel>({"intervalFrames"}, [](CascadingItem& item, auto& m) {
            m.intervalFrames = SecondsToTicksHalfToEven(item.Float("interval"));
        });
    c.Add("CreateTower", kBase).Def("tower", "Tower");
    c.Add("CreateTypedTower", kBase)
        .Needs({"crushingDisplay", "boomDisplay", "coldDisplay", "energyDisplay"})
        .Def("crushingTower", "Tower")
        .Def("boomTower", "Tower")
        .Def("coldTower", "Tower")
        .Def("energyTower", "Tower")
        .Paths({"crushingDisplay", "boomDisplay", "coldDisplay", "energyDisplay"});
    c.Add("EatQuorb", kBase)
        .Needs({"zurCapacity", "zurCashMultiplier"})
        .Emits()
        .Effect("effectOnEat", "effectOnEatModel")
        .Sounds({"quorbTrapOpenSound", "quorbTrapCloseSound"});
    c.Add("Lightning", kBase).Needs({"splits", "splitRange"}).Def("emission", "Emission", "emissionModel");
    c.Add("LightningSplitOnContact", kBase).Needs({"targets", "splitRange"}).Emits("projectileModel", "emissionModel");
    c.Add("WallOfTrees", kBase)
        .Needs({"zurCapacity", "zurCashMultiplier"})
        .Emits()
        .Copy("animationState", "animationStateSpawnIn");
}

// Gives zero for fewer than three entries and ignores those past the third. An entry that is no
// number counts as 0, so "1,x,3" gives (1, 0, 3).
Vector3 OffsetIn(std::string_view list) {
    const std::vector<Text> entries = CommaSeperatedListToStringArray(list);
    if (entries.size() < 3) return {0, 0, 0};
    const auto number = [&](int i) { return ParseNumber<float>(entries[i]).value_or(0); };
    return {number(0), number(1), number(2)};
}

void AddEffects(Catalogue& c) {
    for (Row::Name name : {"BigSqueezeFortifiedEffect", "CreateEffectOnContact", "CreateEffectProjectileAfterTime"})
        c.Add(name, kBase).Needs({"effect"}).Effect();
    const auto atTheEnd = [&](Row::Name name) -> Row& {
        return c.Add(name, kBase)
            .Effect()
            .PathOrEmpty("display", "assetId")
            .Lifespan("lifespan", "display", Playing::ParticlesAndTheirLife);
    };
    atTheEnd("CreateEffectOnExhaustFraction")
        .NeedsOneOf({"effect", "display"})
        .Start("lifespan", "-1")
        .Start("fraction", "1")
        .Start("durationFraction", "-1");
    atTheEnd("CreateEffectOnExhausted").NeedsOneOf({"effect", "display"});
    atTheEnd("CreateEffectOnExpire")
        .NeedsOneOf({"effect", "display"})
        .Defines("Projectiles.Behaviors.CreateEffectOnExpireModel");
    for (Row::Name name : {"CreateTextEffect", "ShowTextOnHit"}) {
        c.Add(name, kBase)
            .Path("display", "assetId")
            .Requires({"display"})
            .Lifespan("lifespan", "display", Playing::ParticlesAndAnimations);
    }
    c.Add("CreateEffectFollowProjectile", kBase)
        .Needs({"effect"})
        .Effect()
        .Has(Kind::Text, {"offset"})
        .Then<CreateEffectFollowProjectileModel>(
            {}, [](CascadingItem& item, auto& m) { m.offset = OffsetIn(item.String("offset")); });
    c.Add("CreateEffectFromCollisionToCollision", kBase)
        .Def("effect", "Effect", "effectModel")
        .Then<CreateEffectFromCollisionToCollisionModel>({"effectLength"}, [](CascadingItem& item, auto& m) {
            m.effectLength = LengthOf(*item.Reference("effect"), "display");
        });
    c.Add("CreateLightningEffect", kBase)
        .Copy("lifespan", "lifeSpan")
        .Start("lifespan", "-1")
        .Has(Kind::Asset, kBolts)
        .Requires(kBolts)
        .Then<CreateLightningEffectModel>({}, [](CascadingItem& item, CreateLightningEffectModel& m) {
            // Each pass adds one path and one length, so the two arrays stay matched by index, in
            // the order of kBolts.
            for (Row::Name bolt : kBolts) {
                m.displayPaths = AddElementToArray(m.displayPaths, item.Asset(bolt));
                m.displayLengths = AddElementToArray(m.displayLengths, LengthOf(item, bolt));
            }
        });
    // The three numbers are passed round by one, and ropes are authored to that.
    c.Add("CreateRopeEffect", kBase)
        .Needs({"display", "spriteSpacing"})
        .Path("display", "assetId")
        .Path("endDisplay", "endAssetId")
        .Copy("spriteRadius", "spriteSpacing")
        .Copy("spriteSpacing", "spriteOffset")
        .Copy("spriteOffset", "spriteRadius");
    c.Add("JungleVineEffect", kBase)
        .Needs({"displayFront", "displayBack"})
        .Path("displayFront", "displayFrontAssetId")
        .Path("displayBack", "displayBackAssetId")
        .Sounds(kFourSounds)
        .Then<JungleVineEffectModel>({}, [](CascadingItem&, JungleVineEffectModel& m) {
            // If either path is unset, both become empty, so no vine has one side only. This needs
            // the two Path feeds to have been written before.
            if (!m.displayFrontAssetId || !m.displayBackAssetId) m.displayFrontAssetId = m.displayBackAssetId = "";
        });
}

void AddLooksAndSounds(Catalogue& c) {
    c.Add("AnimateOnCollide", kBase).Needs({"animationState"});
    c.Add("ProjectileSetAnimationOnContact", kBase).Needs({"onContactAnimationId"});
    c.Add("RandomDisplay", kBase)
        .NeedsOneOf({"display1", "display2", "display3", "display4", "display5"})
        .Named(Naming::Object)
        .Has(Kind::Asset, kFiveDisplays)
        .Then<RandomDisplayModel>({}, [](CascadingItem& item, RandomDisplayModel& m) {
            // Starting from an empty array, unset slots leave no gap: display2 and display5 alone
            // give two paths.
            m.displayPaths = Array<Text>(0);
            for (Row::Name slot : kFiveDisplays)
                if (const Text path = item.Asset(slot)) m.displayPaths = AddElementToArray(m.displayPaths, path);
        });
    c.Add("SetSpriteFromPierce", kBase)
        .Refers(Kind::Component, "spriteGroup", "SpriteGroup")
        .Requires({"spriteGroup"})
        .Then<SetSpriteFromPierceModel>({}, [](CascadingItem& item, SetSpriteFromPierceModel& m) {
            m.sprites = GetSpriteArray(*item.Reference("spriteGroup"));
        });

    const auto sounding = [&](Row::Name name) -> Row& { return c.Add(name, kBase).Named(Naming::Object); };
    sounding("CreateSoundOnDelayedCollision").Sounds(kFourSounds).Requires(kFourSounds);
    sounding("CreateSoundOnPickup").Needs({"sound"}).Sound("sound");
    sounding("CreateSoundOnProjectileCollision").Sounds(kFiveSounds).Requires(kFiveSounds);
    sounding("CreateSoundOnProjectileExhaust").Sounds(kFiveSounds).Requires(kFiveSounds);
    // Only the first sound is needed; the others, when unset, become the blank one.
    sounding("CreateSoundOnProjectileExpire").Needs({"sound1"}).Sounds(kFiveSounds);
}

}  // namespace

void AddSpawns(Catalogue& c) {
    for (auto add : {AddCreations, AddEffects, AddLooksAndSounds}) add(c);
}

}  // namespace authoring
