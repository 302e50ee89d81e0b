/*
 * Writes the numbers of a running match into labels. A common base hands the simulation to Show
 * once a frame, and without a simulation the labels keep what they held. Some displays remember
 * their last state, so that an animation or a text follows a change and not each frame. The
 * performance bar for developers stands apart: it counts frames itself and writes its report about
 * once a second.
 */
#include "app/hud/StatDisplays.h"

#include <fmt/format.h>
#include <malloc.h>

#include <algorithm>
#include <cmath>

#include "app/boot/Program.h"
#include "app/game/InGame.h"
#include "app/game/UI.h"
#include "app/hud/Hud.h"
#include "app/hud/ShopMenu.h"
#include "app/hud/TowerPurchaseButton.h"
#include "async/Loop.h"
#include "bridge/NetworkedVistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/profile/ProfileModel.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"
#include "widgets/CashText.h"

namespace app {

using bridge::VistaToSimulation;

std::string RoundCount::ToText() const {
    // Rounds count from 0. A current of 4 shows as 5 while rounds are active and as 4 otherwise,
    // and before the first wave 0 shows as 1. In a race, 3 spawned and 2 sent early give 3 + 2 + 1
    // = 6.
    const int shown = isRace ? spawned + b4FirstWave + sentEarly + 1 : current + (b4FirstWave || roundsActive);
    // The end counts from 0 too, so an end of 39 reads as "5/40". Past the end, or in the sandbox,
    // a total would mean nothing and the number stands alone.
    return current > end || isSandbox ? std::to_string(shown) : fmt::format("{}/{}", shown, end + 1);
}

namespace {

class MatchDisplay : public Component {
public:
    COMPONENT(MatchDisplay, Component)

protected:
    virtual void Show(const VistaToSimulation& match) = 0;

    // For a value that the player may set in the sandbox; elsewhere a click goes through to the map.
    void OfferButtonInSandbox() {
        // The button is looked for above this object, and a display that has none is left as it
        // is.
        Button* button = GetObject().FindAbove<Button>();
        if (button) button->SetEnabled(Context().choice.sandbox);
    }

    Weak<Label> text;

private:
    void Update() override {
        if (const VistaToSimulation* match = InGame::Simulation()) Show(*match);
    }
};
// The label is listed here for all displays, so a subclass lists only the fields that it adds.
DEFINE_COMPONENT(MatchDisplay) { FIELDS(text); }

class CashDisplay final : public MatchDisplay {
public:
    COMPONENT(CashDisplay, MatchDisplay)

private:
    // Show writes nothing until the player is in the game, so without this an old amount would
    // stand there until then.
    void OnEnable() override { text->SetText(""); }
    void Show(const VistaToSimulation& match) override {
        OfferButtonInSandbox();
        if (match.IsPlayerInGame()) text->SetText(CashText(match.GetCash(), CashForm::plain));
    }
};
DEFINE_COMPONENT(CashDisplay) {}

class HealthDisplay final : public MatchDisplay {
public:
    COMPONENT(HealthDisplay, MatchDisplay)

private:
    void Show(const VistaToSimulation& match) override {
        OfferButtonInSandbox();
        // Health below zero is shown as 0.
        text->SetText(util::ToGeneral(std::max(0.0f, match.GetHealth())));
    }
};
DEFINE_COMPONENT(HealthDisplay) {}

class ShieldDisplay final : public MatchDisplay {
public:
    COMPONENT(ShieldDisplay, MatchDisplay)

private:
    void OnEnable() override {
        showingShield = false;
        animator->SetInteger("State", 0);
    }

    // The animator gets 1 or 2 only in the frame in which the shield comes or goes, not in each
    // one. The text is written only while there is a shield, so the label keeps its last amount
    // afterwards and never reads "+0".
    void Show(const VistaToSimulation& match) override {
        const float shield = match.GetShield();
        if (shield > 0 && !showingShield) ShowShield();
        else if (shield <= 0 && showingShield) HideShield();
        if (showingShield) text->SetText("+" + util::ToGeneral(shield));
    }
    void ShowShield() {
        showingShield = true;
        animator->SetInteger("State", 1);
    }
    void HideShield() {
        showingShield = false;
        animator->SetInteger("State", 2);
    }

    Weak<Animator> animator;
    bool showingShield = false;
};
DEFINE_COMPONENT(ShieldDisplay) { FIELDS(animator); }

class LoanDisplay final : public MatchDisplay {
public:
    COMPONENT(LoanDisplay, MatchDisplay)

private:
    void Show(const VistaToSimulation& match) override {
        const double debt = match.GetIMFLoanAmount();
        // Without a debt the plate is hidden and the label under it keeps its old text.
        plate->SetActive(debt > 0);
        if (debt > 0) text->SetText("-" + CashText(debt));
    }

    Weak<Object> plate;
};
DEFINE_COMPONENT(LoanDisplay) { FIELDS(plate); }

class RoundDisplay final : public MatchDisplay {
public:
    COMPONENT(RoundDisplay, MatchDisplay)

private:
    void Show(const VistaToSimulation& match) override {
        RoundCount count{.current = match.GetCurrentRound(),
                         .end = match.GetEndRound(),
                         .isSandbox = match.IsSandboxMode(),
                         .isRace = Context().choice.IsRace(),
                         .spawned = match.GetSpawnedRound(),
                         .sentEarly = match.GetRaceSendRoundCount()};
        // Fills in the two flags through its arguments, so it has to come before ToText, which
        // reads them.
        match.GetRoundDisplayInfo(count.b4FirstWave, count.roundsActive);
        text->SetText(count.ToText());
    }
};
DEFINE_COMPONENT(RoundDisplay) {}

class VezadoMoney final : public MatchDisplay {
public:
    COMPONENT(VezadoMoney, MatchDisplay)

private:
    void Show(const VistaToSimulation&) override {
        // Fractions are cut off, not rounded: 12.9 shows as 12.
        text->SetText(util::ToGrouped(util::TruncToInt(Profile().vezadoMoney)));
    }
};
DEFINE_COMPONENT(VezadoMoney) {}

// The name of the tower that is chosen in the shop. "VisibleState" is 1 in the frame in which it gives way.
class SelectedTowerDisplay final : public MatchDisplay {
public:
    COMPONENT(SelectedTowerDisplay, MatchDisplay)

private:
    void Show(const VistaToSimulation&) override {
        const TowerPurchaseButton* selected = ShopMenu::instance ? ShopMenu::instance->GetSelected() : nullptr;
        const Text name = selected ? selected->GetBaseTowerModel()->name : Text("");
        // Has to run before the exchange below, which overwrites the old name. Going from one
        // tower to another, or to none, gives 1 for this frame and 0 in the next. Going from none
        // to a tower stays at 0.
        if (animator)
            animator->SetInteger(hud::visibleStateLabel, !prevTowerName.IsNullOrEmpty() && name != prevTowerName);
        if (std::exchange(prevTowerName, name) == name) return;
        if (name.IsNullOrEmpty()) text->SetText("");
        else text->SetKey(name);
    }

    Weak<Animator> animator;
    Text prevTowerName;
};
DEFINE_COMPONENT(SelectedTowerDisplay) { OPTIONAL_FIELDS(animator); }

// For developers: how far each peer has come.
class NetworkDisplay final : public MatchDisplay {
public:
    COMPONENT(NetworkDisplay, MatchDisplay)

private:
    void OnEnable() override { text->SetText(""); }

    void Show(const VistaToSimulation&) override {
        // Stops at 0 and is set to 0.1 only after a text was written, so the first text appears as
        // soon as there is a co-op bridge, and later ones at most ten times a second.
        updateSpan = std::max(0.0f, updateSpan - async::DeltaTime());
        const bridge::NetworkedVistaToSimulation* coop = UI::instance->CoopBridge();
        if (updateSpan > 0 || !coop || !IsDevelopment()) return;
        text->SetText(coop->GetMultiStats());
        updateSpan = 0.1f;
    }

    float updateSpan = 0;
};
DEFINE_COMPONENT(NetworkDisplay) {}

}  // namespace

DEFINE_COMPONENT(StatBar) { FIELDS(text); }

// lastUpdateTime grows by just 1 with each report. Starting from 0 would bring a report in every
// frame until it had caught up with the clock.
void StatBar::OnStart() { lastUpdateTime = async::RealTime(); }

void StatBar::Update() {
    const VistaToSimulation* match = InGame::Simulation();
    text->SetEnabled(match && match->debugPerformance);
    if (!text->IsEnabled()) return;
    ++updateCount;
    if (async::RealTime() - lastUpdateTime < 1) return;
    std::string more;
    OnBuildText.Raise(more);
    text->SetText(UpdatePerformance() + more);
    // Adding 1 instead of taking the clock's time keeps the remainder: after a report at 1.02 s
    // the next is due at 2 s, not at 2.02 s, so delays do not add up.
    lastUpdateTime += 1;
}

std::string StatBar::UpdatePerformance() {
    VistaToSimulation& match = Bridge();
    const auto bytesInUse = static_cast<std::uint32_t>(mallinfo2().uordblks);
    // Both counters are read and set back to 0 in one step, so each holds what came since the last
    // report. The first line is the frames of this bar, the second the simulation's own count.
    std::string report = fmt::format("FPS: {}\nFPS: {}\nWave: {}\nMemory In Use: {} MB\n",
                                     std::exchange(updateCount, 0), std::exchange(match.simCount, 0),
                                     match.GetCurrentRound(), util::ToGeneral(util::BytesToMegabytes(bytesInUse)));
    if (const bridge::NetworkedVistaToSimulation* coop = UI::instance->CoopBridge())
        report += coop->GetMultiStats() + "\n";
    // Here -1 means that there is no pool to report, while an empty pool of 0 still gets its line.
    if (const int pool = match.GetCurrentNecromancerPoolCount(); pool != -1)
        report += fmt::format("Necromancer Pool Count: {}/{}\n", pool, match.GetCurrentNecromancerPoolCountMax());
    return report;
}

}  // namespace app
