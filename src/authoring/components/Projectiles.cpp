/*
 * Fills the catalogue with the projectile itself and with the behaviours that move it, age it and
 * decide what it collides with. Rows turn authored fields into models, and callbacks do the
 * arithmetic: curves become arrays of samples, range and speed become a flight time, and point
 * sources become paths. A projectile is completed in two steps, first its own definition and then
 * its behaviours, since some of them ask for the definition of the shot they sit on.
 * AddProjectiles adds the Projectile row and the common base of the behaviours before it runs the
 * groups.
 */
#include <fmt/core.h>

#include <algorithm>

#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/Project.h"
#include "authoring/components/Conversions.h"
#include "authoring/components/Row.h"
#include "models/display/DisplayModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "util/Log.h"

// A shot, its flight and its life.
namespace authoring {
namespace {

constexpr auto kBase = "ProjectileBehavior";

// After the definition stands: a behaviour may refer to its own shot.
void GatherBehaviors(CascadingItem& projectile, ProjectileModel& m) {
    m.behaviors = ToDefArray<Model>(projectile.object.Find(kBase, Scope::Own));
    // The display is appended as one more behaviour, made from the path that the row has already
    // put in the model.
    m.behaviors = AddElementToArray(m.behaviors, Display("ProjectileDisplay", m.display));
    // The order of the last three steps counts: the behaviours have to be children before GetChild
    // looks for a damage modifier among them, and the collision passes are worked out once the
    // list is complete.
    m.AddChild(m.behaviors);
    m.hasDamageModifiers = m.GetChild<DamageModifierModel>();
    m.UpdateCollisionPassList();
}

// Gives the number of samples to take. Below 0 or above 10000 the item fails, 0 is replaced by 30
// with a warning in the log, and any other number is used as it is. The upper bound keeps a typing
// slip from producing a huge array.
int SampleCount(CascadingItem& item) {
    constexpr int kUsual = 30, kMost = 10000;
    const int count = item.Int("numSamples");
    if (count < 0 || count > kMost) Fail(item, fmt::format("numSamples lies between 1 and {}", kMost));
    if (count > 0) return count;
    util::LogWarning(
        fmt::format("Warning: {} ProjectileBehavior numSamples set to invalid value of 0 - setting to 30 by default.",
                    item.type.name));
    return kUsual;
}

// Says whether the last sample falls on t = 1 or one step short of it.
enum class LastSample { AtTheEnd, BeforeTheEnd };

// The curve is dereferenced without a check, so the caller must know that it is there: two rows
// list it in Requires, and SampleScale tests for it first.
Array<float> Sample(CascadingItem& item, std::string_view curveField, LastSample last) {
    CascadingItem& curve = *item.Reference(curveField);
    Array<float> samples(SampleCount(item));
    // With 30 samples, AtTheEnd divides by 29, so t runs from 0 to exactly 1, while BeforeTheEnd
    // divides by 30 and stops at 29/30. The minimum of 1 matters for a single sample AtTheEnd,
    // where the divisor would otherwise be 0; that sample is taken at t = 0.
    const int steps = std::max(1, samples.Length() - (last == LastSample::AtTheEnd ? 1 : 0));
    try {
        for (int i = 0; i < samples.Length(); ++i) {
            const auto position = [&](std::string_view name) {
                // The expression knows one variable, t. The cast makes the division fractional; in
                // whole numbers 15 / 30 would give 0 instead of 0.5.
                return name == "t" ? std::optional(static_cast<double>(i) / steps) : std::nullopt;
            };
            samples[i] = static_cast<float>(Evaluate(curve.String("curve"), position));
        }
    } catch (const ExpressionError& error) { Fail(curve, fmt::format("AnimCurve curve: {}", error.what())); }
    return samples;
}

// A scaleCurve takes precedence over points. Without one, the z of each point becomes a sample, so
// points with z of 1 and 2 give the samples 1 and 2, and numSamples plays no part. If neither
// source yields a sample, the item fails.
void SampleScale(CascadingItem& item, ScaleProjectileModel& m) {
    if (item.Reference("scaleCurve")) {
        m.samples = Sample(item, "scaleCurve", LastSample::BeforeTheEnd);
        return;
    }
    for (const Vector3& point : GetPoints(item.Reference("scale"))) m.samples = AddElementToArray(m.samples, point.z);
    if (!m.samples) Fail(item, "ScaleProjectile needs a scaleCurve, or points as its scale");
}

// A range of 300 at a speed of 150 lasts 2 seconds. A speed of zero is refused before the
// division.
float SecondsOfFlight(CascadingItem& item) {
    if (item.Float("speed") == 0) Fail(item, fmt::format("{} needs a speed", item.type.name));
    return item.Float("range") / item.Float("speed");
}

void AddTravel(Catalogue& c) {
    c.Plain(kBase, {"KeepInBounds", "ProjectileZeroRotation"});
    c.Add("Rotate", kBase).Needs({"angle"});
    c.Add("TrackTarget", kBase).Needs({"turnRate"}).NeedsOneOf({"distance", "useLifetimeAsDistance"});
    c.Add("TrackTargetSharedRange", kBase).Needs({"turnRate"});
    c.Add("TravelTowardsEmitTower", kBase).Needs({"speed", "range"});
    c.Add("RandomRangeTravelStraight", kBase).Needs({"maxRange", "speed"});
    c.Add("FallToGround", kBase).Named(Naming::Object);
    c.Add("Accelerate", kBase).Named(Naming::Object).NeedsOneOf({"acceleration", "turnRateChange"});
    c.Add("Instant", kBase).Start("destroyIfInvalid", "true");
    c.Add("TrackTargetWithinTime", "TrackTarget").Needs({"time"}).Ticks("time", "timeInFrames");
    // Range is declared for reading but is not what the callback stores: together with speed it
    // gives the lifespan, here in seconds.
    c.Add("TravelStrait", kBase)
        .Named(Naming::Object)
        .Has(Kind::Float, {"range"})
        .Then<TravelStraitModel>({"lifespan"},
                                 [](CascadingItem& item, auto& m) { m.lifespan = SecondsOfFlight(item); });
    // Works from the same flight time as TravelStrait but stores ticks: the speed per second
    // becomes a speed per tick, and the seconds become lifespanFrames. Both have to be converted,
    // or distance and duration would no longer agree.
    c.Add("TravelAlongPath", kBase)
        .Has(Kind::Float, {"range", "speed"})
        .Then<TravelAlongPathModel>({"range", "speedFrames", "lifespanFrames"}, [](CascadingItem& item, auto& m) {
            m.speedFrames = PerSecondToPerTick(item.Float("speed"));
            m.lifespanFrames = SecondsToTicks(SecondsOfFlight(item));
        });
    // Path and easePath refer to components that supply points, and the callback stores the points
    // themselves. Only path is listed as needed.
    c.Add("FollowPathProjectile", kBase)
        .Needs({"path", "speed"})
        .Defines("FollowPathModel")
        .Refers(Kind::Component, "path", "PointSource")
        .Refers(Kind::Component, "easePath", "PointSource")
        .ExactTruth("destroyAtEndOfPath")
        .Start("destroyAtEndOfPath", "true")
        .Then<FollowPathModel>({}, [](CascadingItem& item, FollowPathModel& m) {
            m.path = GetPoints(item.Reference("path"));
            m.easePath = GetPoints(item.Reference("easePath"));
        });
    c.Add("ProjectileHeight", kBase)
        .Needs({"height"})
        .Refers(Kind::Component, "height", "PointSource")
        .Then<ProjectileHeightModel>(
            {}, [](CascadingItem& item, auto& m) { m.heightEase = GetPoints(item.Reference("height")); });
}

void AddCurves(Catalogue& c) {
    // The shared start of the three sampled behaviours. Since numSamples begins at 30, a script
    // that leaves it alone gets the usual count without the warning in SampleCount, which is meant
    // for a written 0.
    const auto sampled = [&](Row::Name name, Row::Name curve) -> Row& {
        return c.Add(name, kBase)
            .Has(Kind::Int, {"numSamples"})
            .Start("numSamples", "30")
            .Refers(Kind::Component, curve, "AnimCurve");
    };
    sampled("ArriveAtTarget", "arrivalCurve")
        .Named(Naming::Object)
        .Requires({"arrivalCurve"})
        .Then<ArriveAtTargetModel>({}, [](CascadingItem& item, ArriveAtTargetModel& m) {
            m.curveSamples = Sample(item, "arrivalCurve", LastSample::AtTheEnd);
        });
    sampled("HeightOffsetProjectile", "heightCurve")
        .Named(Naming::Object)
        .Requires({"heightCurve"})
        .Then<HeightOffsetProjectileModel>({}, [](CascadingItem& item, HeightOffsetProjectileModel& m) {
            m.samples = Sample(item, "heightCurve", LastSample::BeforeTheEnd);
        });
    // The curve is not required here, unlike in the two rows above, because points can stand in
    // for it; SampleScale checks that one of them is present.
    sampled("ScaleProjectile", "scaleCurve")
        .Refers(Kind::Component, "scale", "PointSource")
        .Then<ScaleProjectileModel>({}, [](CascadingItem& item, ScaleProjectileModel& m) { SampleScale(item, m); });
}

void AddLife(Catalogue& c) {
    c.Plain(kBase, {"DestroyIfTargetLost", "EndOfRoundClearBypass", "ExpireProjectileAtScreenEdge", "PowerProjectile",
                    "ResetAgeOnContact"});
    c.Add("Pickup", kBase).Needs({"collectRadius"});
    c.Add("FadeProjectile", kBase).Needs({"startFadingAt"});
    c.Plain(kBase, Naming::Object, {"DestroyProjectileIfTowerDestroyed", "DontDestroyOnContinue"});
    // Shared by Age and AgeRandom. The bypass is a script on the same object, and its presence is
    // what counts: if it is absent, the model's field is left untouched.
    const auto takeBypass = [](CascadingItem& item, AgeModel& m) {
        if (CascadingItem* bypass = item.object.Get("EndOfRoundClearBypass"))
            m.endOfRoundClearBypassModel = DefOf<EndOfRoundClearBypassModel>(*bypass);
    };
    c.Add("Age", kBase).Needs({"lifespan"}).Named(Naming::Object).Then<AgeModel>({}, takeBypass);
    c.Add("AgeRandom", kBase).Needs({"maxLifespan"}).Then<AgeModel>({"lifespan"}, takeBypass);
    c.Add("AcidPool", kBase)
        .Needs({"pierceIfMisses", "lifespan", "lifespanIfMisses", "radiusIfMisses"})
        .Named(Naming::Object)
        .Copy("pierceIfMisses", "pierce");
    c.Add("Collect", kBase).Needs({"collectRadius", "timeToTake"}).Sound("sound");
    // The shot's definition is put in the model before the model is noted with the project, so
    // what is noted already has its projectile.
    c.Add("SavedProjectile", kBase)
        .Needs({"saveId"})
        .Then<SavedProjectileModel>({}, [](CascadingItem& item, SavedProjectileModel& m) {
            m.projectileModel = DefOf<ProjectileModel>(Beside(item, "Projectile"));
            item.object.project.savedShots.Note(m);
        });
}

void AddCollisions(Catalogue& c) {
    c.Plain(kBase, {"ClearHitQuorbsWhenNoLongerColliding", "CollideOnlyWithTarget", "DestroyWhenHitImmune",
                    "IgnoreInsufficientPierce", "ProjectileBlockerCollisionRebound"});
    c.Add("ClearHitQuorbs", kBase).Needs({"interval"});
    c.Add("CollideExtraPierceReduction", kBase).Needs({"quorbTag", "extraAmount"});
    c.Add("RetargetOnContact", kBase).Needs({"distance", "maxBounces"});
    c.Add("FilterFractionOfQuorbType", kBase).Needs({"fraction"}).NameOf("quorb", "AnyQuorb").Requires({"quorb"});
    c.Add("ProjectileFilter", kBase).Named(Naming::Object).GatherFilters();
    c.Add("RefreshPierce", kBase).Needs({"refreshInterval"}).Copy("refreshInterval", "interval");
    c.Add("RetargetOnContactDelay", kBase)
        .Needs({"distance"})
        .Start("maxBounces", "2147483647")
        .Ticks("delay", "delayFrames")
        .PathOrEmpty("display", "displayPath")
        .Then<RetargetOnContactDelayModel>({"displayLength"}, [](CascadingItem& item, RetargetOnContactDelayModel& m) {
            // The length is measured from the authored display field, the same one whose path goes
            // into displayPath.
            m.displayLength = LengthOf(item, "display");
        });
}

}  // namespace

void AddProjectiles(Catalogue& c) {
    // The id is the object's name, so renaming the object renames the shot. Afterwards holds the
    // second step, which needs the definition made by the first.
    c.Add("Projectile", "CascadingItemProxy")
        .Caches()
        .Path("display")
        .Copy("ignoreInvulnerable", "ignoreNonTargetable")
        .GatherFilters()
        .Then<ProjectileModel>({"id", "scale"},
                               [](CascadingItem& item, ProjectileModel& m) { m.id = item.object.name; })
        .Afterwards<ProjectileModel>([](CascadingItem& item, ProjectileModel& m) { GatherBehaviors(item, m); });

    // This is the base that Hits.cpp names too, and the text by which GatherBehaviors finds the
    // behaviours on a shot's object. A behaviour given another base has to reach this one to be
    // gathered, as TrackTargetWithinTime does through TrackTarget.
    c.Base(kBase, "CascadingItemProxy").Leaves({"collisionPass"});
    for (auto add : {AddTravel, AddCurves, AddLife, AddCollisions}) add(c);
}

}  // namespace authoring
