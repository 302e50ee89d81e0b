#pragma once

#include "models/projectiles/WorthModels.h"
#include "simulation/projectiles/Creation.h"
#include "util/FunctionRef.h"

// Shots that lie on the track and take whole units.
namespace simulation {

// Collects the cash of the units that it takes, and pays it out as a drop when it is full.
class Trap : public CreateProjectileBehavior {
public:
    SIMULATED(Trap, CreateProjectileBehavior)

    virtual void EmitCash() {}  // pays out and ends the shot
    bool HasCash() const { return cashCollected > 0; }

    void SetDataToSave(MetaData& data) override;
    void SetInfoFromData(const MetaData& data) override;
    void State(MatchState& state);

protected:
    // With all that would come out of it; its cash goes in here. False when the unit cannot be hurt just now.
    bool Take(Quorb& unit);
    void PayOut(ProjectileModel& drop, FunctionRef<float(int drops)> share);

    float collected = 0;  // health
    float cashCollected = 0;
};

class EatQuorb final : public Trap {
public:
    RUNS(EatQuorb, Trap, EatQuorbModel)

    void Collide(Quorb& unit) override;
    void EmitCash() override;

    void OnInitialise() { SetEmission(*Definition().emission); }
    void Process(int elapsed);
    void State(MatchState& state);

private:
    void Show(int state);
    void PlaySound(const SoundModel* sound, bool shut);

    int timeOfLastEat_ = -99999;  // tick
    int currentAnimationState_ = 0;
    bool trapShut_ = true;
    Handle<Entity> eatQuorbEffect_;
};

class WallOfTrees final : public Trap {
public:
    RUNS(WallOfTrees, Trap, WallOfTreesModel)

    void Collide(Quorb& unit) override;
    void EmitCash() override;

    void PostAttached() override;

    void OnInitialise() { SetEmission(*Definition().emission); }
};

}  // namespace simulation
