// The basket of the candy event: treats fly into it, and when it is full it calls the guests.

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

namespace app {
namespace {

class CandyEventDisplay final : public InGameBehavior {
public:
    COMPONENT(CandyEventDisplay, InGameBehavior)

    void OnSetup() override {
        const std::optional<bridge::CandyBasket> basket = Bridge().GetCandyBasket();
        panel->SetActive(basket.has_value());
        if (!basket) return;
        lastCandyCount = basket->candies;
        for (const Weak<Object>& season : seasons) season->SetActive(basket->season.Contains(season->tag.View()));
        InGame::instance->ShowEventPopup({.eventName = "ft_candyevent", .image = EventPicture::candy});
    }

private:
    void Update() override {
        if (!panel->IsActive() || !InGame::Simulation()) return;
        if (const std::optional<bridge::CandyBasket> basket = Bridge().GetCandyBasket()) Show(*basket);
    }

    void Show(const bridge::CandyBasket& basket) {
        // Each frame, because a restart makes a new match that has not been told.
        const Vector2 pixel = basketAnimator->GetObject().WorldRect().Center();
        Bridge().SetCandyBasketPosition(InGame::instance->GetWorldFromPointer(pixel));

        if (basket.candies > std::exchange(lastCandyCount, basket.candies)) basketAnimator->SetTrigger("Caught");
        candyCountText->SetText(fmt::format("{}/{}", basket.candies, basket.capacity));
        ShowHeap(basket);

        const bool isFull = basket.candies >= basket.capacity;
        collectingObj->SetActive(!isFull);
        fullObj->SetActive(isFull);
        activateButton->SetInteractable(Bridge().AreRoundsActive());
        activateText->SetKey(Bridge().AreRoundsActive() ? "Candy Call" : "Candy Wait");
    }

    // The first treat shows at once, the last only in a full basket.
    void ShowHeap(const bridge::CandyBasket& basket) {
        for (const Weak<Object>& season : seasons) {
            const engine::Objects& treats = season->Children();
            const int steps = static_cast<int>(treats.size()) - 1;
            for (int index = 0; index <= steps; ++index)
                treats[index]->SetActive(basket.candies > 0 && index * basket.capacity <= basket.candies * steps);
        }
    }

    void Activate() {
        if (Bridge().ActivateTrickOrTreaters()) basketAnimator->SetTrigger("Emptied");
    }
    void CheatFill() { Bridge().CheatFillCandyBasket(); }

    Weak<Object> panel, collectingObj, fullObj;
    std::vector<Weak<Object>> seasons;  // each tagged with a word of its rules' name, and holding its treats
    Weak<Animator> basketAnimator;
    Weak<Label> candyCountText, activateText;
    Weak<Button> activateButton;
    int lastCandyCount = 0;
};
DEFINE_COMPONENT(CandyEventDisplay) {
    FIELDS(panel, collectingObj, fullObj, seasons, basketAnimator, candyCountText, activateText, activateButton);
    ACTION(Activate);
    ACTION(CheatFill);
}

}  // namespace
}  // namespace app
