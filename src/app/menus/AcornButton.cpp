#include "app/menus/AcornButton.h"

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "player/profile/ProfileModel.h"

namespace app {

DEFINE_COMPONENT(AcornButton) { FIELDS(looks); }

void AcornButton::LateUpdate() { looks->SetBool("TooDear", Profile().vezadoMoney < price); }

}  // namespace app
