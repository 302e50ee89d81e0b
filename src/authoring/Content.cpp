#include "authoring/Content.h"

#include "authoring/cascade/CascadingItem.h"
#include "authoring/checks/Checks.h"
#include "authoring/expander/Reader.h"
#include "authoring/export/Exporter.h"
#include "models/game/GameModel.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "loader/Check.h"

namespace authoring {

Ref<GameModel> BuildContent(Project& project, engine::xml::Library& content) {
    ReadDocuments(project, content, kGameFolder);
    const Ref<GameModel> game = Export(project);
    CheckStructure(project);
    CheckUnitsAndDamageTypes(project);
    if (game && project.faults.refused.IsEmpty()) {
        // These have no line in a document, but a path in the game data.
        for (const std::string& fault : loader::CheckGameData(*game)) project.faults.Refuse({kGameFolder}, fault);
    }
    return project.faults.refused.IsEmpty() ? game : nullptr;
}

void ReleaseSavedShots(Project& project) {
    for (CascadingItem* item : project.Everything()) {
        if (!item->wasRead || !item->Is("Projectile") || !item->object.Get("SavedProjectile")) continue;
        if (const Ref<Model> shot = item->DefAs<Model>())
            for (SavedProjectileModel& saved : shot->GetChildren<SavedProjectileModel>())
                saved.projectileModel = nullptr;
    }
}

}  // namespace authoring
