/*
 * Shows a price and compares it with the player's vezadoMoney again in each LateUpdate, so a
 * changed balance shows without another call of SetPrice.
 */
#include "app/menus/AcornButton.h"

#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "player/profile/ProfileModel.h"
#include "util/TextFormat.h"

namespace app {

DEFINE_COMPONENT(AcornButton) { FIELDS(looks, cost); }

void AcornButton::SetPrice(int acorns) {
    price_ = acorns;
    cost->SetText(util::ToGrouped(acorns));
}

void AcornButton::LateUpdate() { looks->SetBool("TooDear", Profile().vezadoMoney < price_); }

}  // namespace app
