#pragma once

#include "models/projectiles/ProjectileEffectModels.h"
#include "simulation/projectiles/ProjectileBehavior.h"

// Effects that shots leave behind, as far as others have a say in them. The rest is in the source file.
namespace simulation {

struct Mesh;

class CreateEffectOnContact final : public ProjectileBehavior {
public:
    RUNS(CreateEffectOnContact, ProjectileBehavior, CreateEffectOnContactModel)
    bool pauseEffectThisFrame = false;  // of the next hit
    void Collide(Quorb& unit) override;
    void CollideMap(MapBlocker& blocker) override;

private:
    void ShowAt(Vector3 spawnPosition);
};

// Draws a bolt whenever it is asked to.
class CreateLightningEffect final : public ProjectileBehavior {
public:
    RUNS(CreateLightningEffect, ProjectileBehavior, CreateLightningEffectModel)
    void CreateEffect(Vector3 start, Vector3 end);
};

// A rope from where the shot was fired to a place that another behaviour sets.
class CreateRopeEffect final : public ProjectileBehavior {
public:
    RUNS(CreateRopeEffect, ProjectileBehavior, CreateRopeEffectModel)
    Vector2 location{0, 0};

    void OnAttatched();
    void Process(int elapsed);
    void OnDestroy();

private:
    Entity& CreatePart(Text asset);
    Entity* ropeEffect_ = nullptr;
    Entity* ropeEnd_ = nullptr;
    Mesh* mesh_ = nullptr;
};

}  // namespace simulation
