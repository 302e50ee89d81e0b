/*
 * Runs the sandbox panel: it lists the match's units in the chosen variant and sends batches of
 * them into the simulation. The toggles change variant_ and call SortQuorbs, which spreads the
 * result of ListSandboxQuorbs over reusable buttons. A pressed button reads the shared count,
 * spacing and round fields, has SpawnOrder bring the first two within limits, and passes the
 * emissions to the bridge. Whether the panel is out follows from showInternal and hideExternal,
 * which Update compares with showing to call Show or Hide.
 */
#include "app/hud/QuorbMenu.h"

#include <algorithm>
#include <climits>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/hud/Hud.h"
#include "bridge/VistaToSimulation.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "models/game/GameModel.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "player/KavuPlayer.h"
#include "util/Constants.h"
#include "util/Sort.h"
#include "widgets/screens/Ratio.h"

namespace app {

using hud::visibleStateLabel;
using models::QuorbModel;

namespace {

// Text that doesn't parse counts as 1, for the spacing too.
int WholeNumber(std::string_view text) { return util::ParseNumber<int>(text).value_or(1); }

// Null if the match has no such unit. A Rozus unit drops regen and has camo by its Zoz tag,
// whatever was asked; the rest take fortified only with a Lead or Ceramic tag. A wish that doesn't
// fit is thus dropped, and the unit can still be found.
QuorbModel* FindVariant(const models::GameModel& game, QuorbModel& base, QuorbVariant variant) {
    if (base.id == "TestQuorb" || base.id == "ArrowQuorb") return &base;
    if (base.HasTag("Rozus")) variant = {.camo = base.HasTag("Zoz"), .fortified = variant.fortified};
    else variant.fortified &= base.HasTag("Lead") || base.HasTag("Ceramic");

    // The suffixes have to come in the order that the ids use: regrow, fortified, camo.
    std::string id(base.name);
    if (variant.regen) id += util::Constants::regrow;
    if (variant.fortified) id += util::Constants::fortified;
    if (variant.camo) id += util::Constants::camo;
    for (QuorbModel* quorb : game.quorbs)
        if (quorb->id == id) return quorb;
    return nullptr;
}

// Above 0 if `a` comes later. No strict order, so not for the standard library's sorting.
int CompareQuorbs(const models::GameModel& game, QuorbModel& a, QuorbModel& b) {
    const auto compare = [](float x, float y) { return (x > y) - (x < y); };
    const bool isCarrier = a.HasTag("Rozus");
    if (isCarrier != b.HasTag("Rozus")) return isCarrier ? 1 : -1;
    if (!isCarrier) {
        const int order = compare(a.GetTotalLayers(game), b.GetTotalLayers(game));
        return order != 0 ? order : hud::CompareNames(a.baseId, b.baseId);
    }
    // A Zoz unit comes after one without Dud, whatever their damage; against a plain Dud, the
    // damage decides. Two Zoz units without Dud give 1 in either order, which is what breaks
    // strictness.
    if (a.HasTag("Zoz") && !b.HasTag("Dud")) return 1;
    if (b.HasTag("Zoz") && !a.HasTag("Dud")) return -1;
    return compare(a.GetTotalLeakDamage(game), b.GetTotalLeakDamage(game));
}

bool HasPlayerMet(const QuorbModel& quorb) {
    constexpr std::pair<const char*, int> firstRounds[] = {
        {"Rozu", 39}, {"Rir", 59}, {"Vizi", 79}, {"Zoz", 89}, {"Dud", 99}};
    // Every listed tag that the unit has must pass: one with both Rozu and Vizi needs 39 and 79 to
    // have been seen. A unit with none of these tags passes at once.
    return std::ranges::all_of(firstRounds, [&](const auto& first) {
        return !quorb.HasTag(first.first) || CurrentPlayer().HasSeenRound(first.second);
    });
}

// On the shop's button, which shows whether the menu is out.
class QuorbMenuToggle final : public Component {
public:
    COMPONENT(QuorbMenuToggle, Component)
    void ToggleQuorbMenu() { QuorbMenu::instance->Toggle(); }

private:
    void Update() override {
        quorbsButtonAnimator->SetInteger(visibleStateLabel, QuorbMenu::instance && QuorbMenu::instance->IsShowing());
    }

    Weak<Animator> quorbsButtonAnimator;
};
DEFINE_COMPONENT(QuorbMenuToggle) {
    FIELDS(quorbsButtonAnimator);
    ACTION(ToggleQuorbMenu);
}

}  // namespace

SpawnOrder SpawnOrder::Read(std::string_view count, std::string_view spacing) {
    const auto sizeOf = [](std::string_view text, int most) {
        // Clamped before abs, which has no valid result for the lowest int. "-20000" gives 10000
        // and "-5" gives 5.
        return std::abs(std::clamp(WholeNumber(text), -most, most));
    };
    return {std::max(1, sizeOf(count, kMaxCount)), sizeOf(spacing, kMaxSpacing)};
}

// Turns the whole span into ticks and then divides: 5 units at spacing 10 span 4 seconds, and a
// quarter of those ticks lies between two. A remainder is dropped. For a single unit the span is 0
// and the divisor 1.
int SpawnOrder::TicksBetween() const {
    const int total = util::SecondsToTicks(static_cast<float>(spacing) * 0.1f * static_cast<float>(count - 1));
    return total / std::max(1, count - 1);
}

std::vector<QuorbModel*> ListSandboxQuorbs(const models::GameModel& game, QuorbVariant variant) {
    std::vector<QuorbModel*> list;
    for (QuorbModel* base : game.quorbs) {
        // Only what is already listed counts as taken, so if one base has no such variant, a later
        // one of the same baseId still gets its turn.
        if (!base->IsBase() || std::ranges::count(list, base->baseId, &QuorbModel::baseId)) continue;
        if (QuorbModel* quorb = FindVariant(game, *base, variant)) list.push_back(quorb);
    }
    std::vector<QuorbModel*> scratch(list.size());
    auto comparison = [&](QuorbModel* a, QuorbModel* b) { return CompareQuorbs(game, *a, *b); };
    util::StableSort(list.data(), static_cast<int>(list.size()), scratch.data(), comparison);
    return list;
}

// ---- a unit's button ------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(SpawnQuorbButton) {
    FIELDS(button, quorbIcon, lockedIcon);
    ACTION(SpawnQuorb);
}

SpawnQuorbButton::SpawnQuorbButton() = default;
SpawnQuorbButton::~SpawnQuorbButton() = default;

void SpawnQuorbButton::SetQuorb(QuorbModel& quorb, engine::InputField& countField, engine::InputField& rateField,
                                engine::InputField& roundField) {
    model = &quorb;
    count = countField;
    rate = rateField;
    round = roundField;
    // SpawnQuorb names its emissions after this object, so the name has to be the unit's id.
    GetObject().name = quorb.id;
    button->SetInteractable(HasPlayerMet(quorb));
    lockedIcon->SetActive(!IsInteractable());
    quorbIcon->SetSprite(GetSprite(quorb.icon));
}

const QuorbModel* SpawnQuorbButton::Model() const { return model.Get(); }

bool SpawnQuorbButton::IsInteractable() const { return button->IsInteractable(); }

void SpawnQuorbButton::SpawnQuorb() {
    if (!model) return;
    const SpawnOrder order = SpawnOrder::Read(count->Text(), rate->Text());
    const int step = order.TicksBetween();
    models::Array<models::QuorbEmissionModel> emissions(order.count);
    for (int i = 0; i < order.count; ++i) {
        const auto emission = models::Make<models::QuorbEmissionModel>(GetObject().name, [&](auto& m) {
            // Counted from the start of the batch: with a step of 6, the units come at 0, 6, 12.
            m.time = static_cast<float>(i * step);
            m.quorb = model->name;
        });
        emissions.Set(i, emission.Get());
    }
    // The buttons share this offset, and it grows by the size of each batch: after 5 units from 0,
    // the next batch starts at 5. It goes back to 0 when the sum would pass INT_MAX; the test
    // subtracts because adding could itself overflow.
    if (emissionIndexOffset > INT_MAX - order.count) emissionIndexOffset = 0;
    Bridge().SpawnQuorbs(emissions, std::max(1, WholeNumber(round->Text())), emissionIndexOffset);
    emissionIndexOffset += order.count;
}

// ---- the menu -------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(QuorbMenu) {
    FIELDS(spawnQuorbButtonPrefab, quorbButtonContainer, destroyQuorbsButton, destroyTowersButton);
    FIELDS(quorbCount, quorbRate, roundDetails, animator);
    ACTION(Toggle);
    ACTION(ToggleCamo);
    ACTION(ToggleRegen);
    ACTION(ToggleFortified);
    ACTION(OnRoundValueChanged);
    ACTION(OnQuorbValueChanged);
    ACTION(OnSpacingValueChanged);
    ACTION(CheatSpawnRound);
    ACTION(ResetDamages);
    ACTION(ResetCooldowns);
}

void QuorbMenu::Init() {
    Show();
    hideExternal = false;
    showInternal = true;
    SetRoundText(1);
    InputManager& im = *InGame::instance->im;
    Listen(im.OnSceneHit, [this] { showInternal = false; });
    Listen(im.OnHideShowPlacementBlockingUI, &QuorbMenu::HideShowExternal);
}

void QuorbMenu::Enable() {
    SetAvailable(true);
    // Left to Update, which waits for a simulation, as the list is read from the match's model.
    sort = true;
}

void QuorbMenu::Disable() {
    // Also clears showing, so that Update calls Show afresh after the next Enable if the menu is
    // wanted.
    Hide();
    SetAvailable(false);
}

void QuorbMenu::SetAvailable(bool isAvailable) {
    SetActive(isAvailable);
    destroyQuorbsButton->SetActive(isAvailable);
    destroyTowersButton->SetActive(isAvailable);
}

void QuorbMenu::Show() {
    InGame::instance->im->CancelSelection();
    const bool is4_3 = GetRatio() == ScreenRatio::Ratio4_3;
    animator->SetInteger(visibleStateLabel, is4_3 ? animationState4_3Open : animationStateOpen);
    showing = true;
}

void QuorbMenu::Hide() {
    animator->SetInteger(visibleStateLabel, animationStateClosed);
    showing = false;
}

void QuorbMenu::Update() {
    if (!InGame::Simulation()) return;
    const bool isWanted = showInternal && !hideExternal;
    // Called on a change only: Show cancels the player's selection, so running it every frame
    // would keep him from selecting.
    if (isWanted && !showing) Show();
    else if (!isWanted && showing) Hide();
    if (sort) SortQuorbs();
}

void QuorbMenu::SortQuorbs() {
    sort = false;
    const std::vector<QuorbModel*> quorbs = ListSandboxQuorbs(Bridge().Model(), variant_);
    // Buttons are added but not removed; with 20 buttons and 17 units, the last 3 are switched off
    // and kept for a longer list.
    while (quorbButtonContainer->Children().size() < quorbs.size())
        spawnQuorbButtonPrefab->Instantiate("Spare", *quorbButtonContainer);
    std::size_t next = 0;
    for (Object* button : quorbButtonContainer->Children()) {
        button->SetActive(next < quorbs.size());
        if (next < quorbs.size())
            button->Require<SpawnQuorbButton>().SetQuorb(*quorbs[next++], *quorbCount, *quorbRate, *roundDetails);
    }
}

bool QuorbMenu::Spawn(Text baseId) {
    if (baseId == "Quorb") baseId = "TestQuorb";  // so the bindings call it
    for (SpawnQuorbButton* button : quorbButtonContainer->FindAllBelow<SpawnQuorbButton>())
        if (button->Model()->baseId == baseId && button->IsInteractable()) {
            button->SpawnQuorb();
            return true;
        }
    return false;
}

void QuorbMenu::ToggleCamo(bool on) {
    variant_.camo = on;
    SortQuorbs();
}

void QuorbMenu::ToggleRegen(bool on) {
    variant_.regen = on;
    SortQuorbs();
}

void QuorbMenu::ToggleFortified(bool on) {
    variant_.fortified = on;
    SortQuorbs();
}

void QuorbMenu::SetRoundText(int round) { roundDetails->SetText(std::to_string(round)); }

void QuorbMenu::OnRoundValueChanged(std::string text) {
    // The inner max keeps the upper bound at 1 or more for a player who has seen no round, since
    // std::clamp needs its bounds in order. "80" with 50 as the highest becomes 50.
    const int round = std::clamp(WholeNumber(text), 1, std::max(1, CurrentPlayer().GetHighestSeenRound()));
    SetRoundText(round);
    if (InGame::Simulation()) InGame::instance->OnSetRound(round);
}

void QuorbMenu::OnQuorbValueChanged(std::string text) {
    quorbCount->SetText(std::to_string(std::clamp(WholeNumber(text), 1, SpawnOrder::kMaxCount)));
}

void QuorbMenu::OnSpacingValueChanged(std::string text) {
    // 0 is allowed here, and the whole batch then has the same time. A negative number becomes 0.
    quorbRate->SetText(std::to_string(std::clamp(WholeNumber(text), 0, SpawnOrder::kMaxSpacing)));
}

void QuorbMenu::CheatSpawnRound() {
    InGame::instance->OnSetRound(std::max(1, WholeNumber(roundDetails->Text())));
    InGame::instance->StartRound();
}

void QuorbMenu::ResetDamages() { Bridge().ResetDamages(); }

void QuorbMenu::ResetCooldowns() { Bridge().ResetAbilityCooldowns(false); }

}  // namespace app
