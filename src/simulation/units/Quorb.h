#pragma once

#include <limits>
#include <vector>

#include "models/core/BehaviorMutator.h"
#include "simulation/objects/Entity.h"
#include "simulation/space/Collidable.h"
#include "simulation/units/DamageResult.h"
#include "util/Constants.h"
#include "util/Event.h"

namespace models {
class DamageModel;
class DamageTypeImunityModel;
class QuorbModel;
}  // namespace models

namespace simulation {

class Path;
class Projectile;
class QuorbBehavior;
class Tower;

// One hit. What is not said is how status effects and other behaviours of units hit.
struct DamageTask {
    float totalAmount = 0;
    Array<Text> types;  // of damage
    Projectile* projectile = nullptr;
    // Damage beyond the layer's health goes on into the layers below, if the unit's type allows it. With the second
    // flag, even if not.
    bool distributeToChildren = true;
    bool overrideDistributeBlocker = false;
    bool createEffect = true;                 // pops may be seen and heard
    Tower* tower = nullptr;                   // gets the credit; null for the one that fired the shot
    bool canDestroyProjectile = true;         // an immunity may use up the shot
    Array<Text> ignoreImmunityForQuorbTypes;  // base ids
    bool ignoreNonTargetable = false;
    bool blockSpawnChildren = false;  // only one unit is left, however many the layer holds
};

// An enemy unit. It walks its path by a distance, loses layers to hits, and costs lives where the track ends. Popping a
// layer turns the unit into its first child; the others are new units.
class Quorb final : public Collidable {
public:
    RUNS(Quorb, Collidable, QuorbModel)

    float health = 0;  // left in this layer
    Path* spawnPath = nullptr;
    Path* path = nullptr;        // where it is now
    Ref<QuorbModel> quorbModel;  // in force now
    int layerId = 0;             // new with every layer
    int lowestLayerNumber = 0;   // reached so far; layers above it pay no cash a second time
    int spawnRound = 0;
    SizedList<int> lineage;     // every layer id that it and its ancestors had
    DamageResult damageResult;  // of the last hit
    SizedList<RootBehavior*> modelBehaviors;
    SizedList<QuorbBehavior*> quorbBehaviors;  // those of them that have the hooks
    SizedList<Quorb*> childrenCreatedOut;      // by the last pop, itself first; empty outside a collision
    bool nonTargetable = true;                 // and not to be hurt
    bool followPath = true;
    float distanceTraveled = 0;  // on `path`
    int offTrackCount = 0;       // what holds it off its track; it does not walk meanwhile
    int recieveDamagePauseCount = 0;
    float nearestToLeak = std::numeric_limits<float>::max();  // the shortest way that it ever had left
    int ticksHeldBack = 0;                                    // in all, without coming nearer
    std::vector<ChargedMutator> chargedMutators;              // last a number of layers
    std::vector<Ref<BehaviorMutator>> roundMutators;          // came with it from its round

    Event<Quorb&, DamageResult&> OnQuorbDegrade;
    Event<Quorb&> OnQuorbExhausted;  // nothing is left of it, just before it is destroyed

    bool Invulnerable() const;
    float PercThroughMap() const;  // a fraction of the way from where it came to the leak
    Vector3 Heading() const;
    bool HasTag(Text tag) const;
    bool HasTags(const Array<Text>& tags) const;

    // ---- on the track -----------------------------------------------------------------------------------------------

    // A new unit starts here, targetable or not as this place says. Its creator then turns it.
    void Enter(Path& at, Path& from, float distance);
    void SetDistanceTravelled(float distance);  // on `path`, and through its junctions
    void Move(float byAmount) { SetDistanceTravelled(distanceTraveled + byAmount); }
    // Nothing holds a unit for ever, or its round would not end: once it has had enough, nothing blows or pushes it
    // back any more, and whatever slows it leaves it a part of its speed.
    bool HasHadEnough() const { return ticksHeldBack >= kPatience; }
    float SpeedFrames() const;
    void SetRotation(float degrees);
    void Leaked();

    // ---- hits -------------------------------------------------------------------------------------------------------

    // A hit that comes while another one is being worked out, or while the unit changes its definition, waits for its
    // turn. True when it has taken effect by now: `damageResult` tells how.
    bool Damage(const DamageTask& hit);
    // Of no special type, nobody's, and through all layers.
    void Damage(float amount, bool ignoreNonTargetable = false);
    static const Array<Text>& DamageListNormal();  // "Normal"

    bool CanDamagePopQuorb(const DamageModel& damage);
    bool CanDamageDestroyQuorb(const DamageModel& damage);
    bool CanDamageHurtQuorb(const DamageModel& damage);                  // its immunities leave something of it
    bool IgnoresImmunityForQuorbType(const Array<Text>& baseIds) const;  // it is one of these
    bool ShouldDestroyProjectile(const Array<Text>& types) const;
    int GetModifiedTotalLeakDamage() const;  // the health of its type with all that comes out of it

    void SetHealth(float value);
    void ResetHealth();
    void UpdateLayerId();

    // Around the collision with a shot: what the shot gives to the unit also reaches the children that it made.
    void BeginCollision();
    void EndCollision();
    class Collision {
    public:
        explicit Collision(Quorb& unit) : unit_(unit) { unit_.BeginCollision(); }
        ~Collision() { unit_.EndCollision(); }
        Collision(const Collision&) = delete;
        Collision& operator=(const Collision&) = delete;

    private:
        Quorb& unit_;
    };

    // ---- buffs and status effects -----------------------------------------------------------------------------------

    void AddMutator(BehaviorMutator& mutator, const MutatorTime& time) override;
    // layerCount: how many layers the mutator lasts; below 1 it does not count them.
    void AddMutatorForNumLayers(BehaviorMutator& mutator, int time, int layerCount, bool updateDuration = true,
                                bool applyMutation = true, bool cascadeMutators = false);
    void AddRoundMutator(BehaviorMutator& mutator, int layerCount = -1);
    void AddRoundMutators(const std::vector<Ref<BehaviorMutator>>& mutators);
    void AddRoundMutators(const std::vector<ChargedMutator>& mutators);
    bool ResetMutatorChargeCountForId(Text mutatorId, bool bailOnFirst);  // false when it has no such one
    void ResetMutatorChargeCount(std::string_view mutatorKey);
    void DepleteMutatorsForNumLayers(int layers);
    void RemoveNonRoundMutators();
    void CopyMutatorsFromQuorb(const Quorb& from);

    void OnInitialise();
    void OnAttatched();
    void OnUpdatedModel();
    void Process(int elapsed);
    void OnDestroy();
    void State(MatchState& state);

protected:
    bool FilterMutation(const BehaviorMutator& mutator, std::vector<BehaviorMutatorFilter>& filters) override;
    void RemovedMutator(BehaviorMutator& mutator) override;
    void MutationApplied() override;

private:
    static constexpr int kPatience = 30 * Constants::framesPerSecond;
    void CountTicksHeldBack();
    float GetModifiedDamage(const DamageTask& hit);
    bool IsImmuneTo(const DamageTypeImunityModel& immunity, const DamageTask& hit);
    void DepleteProjectile(Projectile* projectile);
    void CreateDepletionEffectsForProjectile();
    int ApplyFractionalDamage(float damage);
    bool RunHits(const DamageTask* first);
    bool ExecuteDamageTask(DamageTask task);
    void RecieveDamage(int amount, const DamageTask& hit);
    void Degrade(const DamageTask& hit);
    void ClearCreatedChildren() { childrenCreatedOut.Clear(); }
    void UpdateTracking(int playerId, const Tower* tower);
    void UpdateDisplay();
    void BehaviorsChanged();
    void FlipDisplayLayers(bool flip);
    void TakeShape();
    void Charge(ChargedMutator charged);

    std::vector<DamageTask> pendingDamageTasks_;
    int collisions_ = 0;  // under way
    bool isDamaging_ = false;
    bool isTakingDefinition_ = false;
    float prevRot_ = 0;
};

// Gives the rhythm of something that happens in intervals to the same behaviour on the children.
template <class T>
void HandOver(const T& from, const SizedList<Quorb*>& children) {
    for (Quorb* child : children)
        if (T* same = child->entity->GetBehavior<T>()) same->lastTick = from.lastTick;
}

}  // namespace simulation
