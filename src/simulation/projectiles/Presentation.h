#pragma once

#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileEffectModels.h"
#include "models/projectiles/TravelModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// Sounds, texts and looks of shots, as far as others have a say in them. The rest is in the source file. All that is
// left to chance is drawn in step with every peer, seen and heard or not.
namespace simulation {

class CreateTextEffect final : public ProjectileBehavior {
public:
    RUNS(CreateTextEffect, ProjectileBehavior, CreateTextEffectModel)
    void CreateText(std::string_view content);
    // Through the text effect of a shot, if it has one.
    static void Show(const Projectile& shot, std::string_view content);
};

class RandomDisplay final : public ProjectileBehavior {
public:
    RUNS(RandomDisplay, ProjectileBehavior, RandomDisplayModel)
    void SetSpecificDisplay(int index);
    void PostAttached() override;
};

// One sprite for each state of the pierce.
class SetSpriteFromPierce final : public ProjectileBehavior {
public:
    RUNS(SetSpriteFromPierce, ProjectileBehavior, SetSpriteFromPierceModel)
    void UpdateSprite(int offset);                       // to the pierce
    void Collide(Quorb&) override { UpdateSprite(-2); }  // this hit has not taken its pierce yet
    void OnUpdatedModel() { UpdateSprite(-1); }
    void Process(int elapsed);

private:
    bool firstUpdate_ = true;
};

class ScaleProjectile final : public ProjectileBehavior {
public:
    RUNS(ScaleProjectile, ProjectileBehavior, ScaleProjectileModel)
    void Complete();  // as it will be at the end of its way
    void SetInfoFromData(const MetaData&) override { arrived_ = true; }
    void Process(int elapsed);

private:
    void ScaleTo(float progress);
    bool arrived_ = false;
};

}  // namespace simulation
