// The basket of the candy event.
#include "bridge/Operation.h"
#include "simulation/rules/CandyEventManager.h"

namespace bridge {

// Lets the basket of the candy event be read, placed, used and filled. The methods fetch the
// manager anew through this one, and in coop, or if the simulation has none, they change nothing
// and return an empty or false result.
CandyEventManager* VistaToSimulation::CandyEvent() const {
    return IsCoop() ? nullptr : simulation_->entity->GetBehavior<CandyEventManager>();
}

std::optional<CandyBasket> VistaToSimulation::GetCandyBasket() const {
    const CandyEventManager* event = CandyEvent();
    if (!event) return std::nullopt;
    return CandyBasket{event->currCandyCount, event->GetMaxCount(), event->Definition().name};
}

void VistaToSimulation::SetCandyBasketPosition(Vector2 place) {
    if (CandyEventManager* event = CandyEvent()) event->SetUIWorldPosition(place.ToVector3());
}

bool VistaToSimulation::ActivateTrickOrTreaters() {
    CandyEventManager* event = CandyEvent();
    if (!event) return false;
    const Operation operation(*this);
    // A basket that is not full is refused before anything is activated, and the sound follows
    // only a success.
    if (event->currCandyCount < event->GetMaxCount() || !event->ActivateTrickOrTreaters()) return false;
    event->PlayActivatedCandySound();
    return true;
}

void VistaToSimulation::CheatFillCandyBasket() {
    if (CandyEventManager* event = CandyEvent()) event->currCandyCount = event->GetMaxCount();
}

}  // namespace bridge
