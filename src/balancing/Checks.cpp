/*
 * Judges towers, upgrades and bundles by measured power, and collects as faults what lies outside
 * its band without a reason. A check names its subject, such as "DartVezado/12", and passes it to
 * Flag or FlagOnce, which ask Reasons first and otherwise add a line to faults_. Powers are cached
 * by state, and told_ remembers causes already reported, so one broken upgrade does not fill the
 * list through every state that contains it. The checks therefore depend on their order: what
 * comes first is blamed first. ReasonsAreNeeded belongs at the end, when the reasons used have
 * been marked.
 */
#include "balancing/Checks.h"

#include <fmt/ranges.h>
#include <fnmatch.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "authoring/DeepCompare.h"
#include "balancing/BalanceTool.h"
#include "balancing/Trial.h"
#include "models/mods/ModModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/towers/BuffModels.h"
#include "models/towers/ZoneModels.h"
#include "models/weapons/WeaponModel.h"
#include "util/Constants.h"
#include "util/TextFormat.h"

namespace balancing {
namespace {

// On both sides of 1: a tower with 75 to 125 % of the power that its price asks passes.
constexpr float kPowerBand = 0.25f;
constexpr float kPowerBandOfHeroes = 0.4f;  // one more point of damage doubles a young one
// A fall from 100 to 96 is let through, one to 94 is not.
constexpr float kMostLossOfAStep = 0.05f;
// The side path is held at this tier while the main path is measured, and it also splits
// PowerFitsPrice into its low and high tiers.
constexpr int kSideTier = 2;

template <class Callback>
void ForEachStep(const GameModel& data, Text baseId, Callback&& callback) {
    // A step is called after both states, as in "PeaVezado-010>PeaVezado-020". The same upgrade
    // can be bought in many states, so a callback sees it once for each of them.
    for (TowerModel* from : StatesOf(data, baseId)) {
        for (const UpgradePathModel* step : from->upgrades)
            callback(fmt::format("{}>{}", from->name.View(), step->tower.View()), *from,
                     *data.GetTowerWithName(step->tower), step->upgrade);
    }
}

// Which no fight shows.
bool LowersPrices(const TowerModel& state) {
    // For such a state, no power and no income do not mean that it is useless.
    return state.GetDescendant<DiscountZoneModel>() || state.GetDescendant<SellIncreaseZoneModel>();
}

// Of "PeaVezado/32" and "PeaVezado-0[1-5]*".
std::string_view TowerIn(std::string_view subject) { return subject.substr(0, subject.find_first_of("/->*?[")); }

// What an upgrade has made worse: mostly a slip, such as a rate that should be divided.
std::string TellWhatFell(const TowerModel& before, const TowerModel& after) {
    const auto tell = [](const char* what, float was, float is) {
        return fmt::format("; this upgrade makes {} {:.3g} in place of {:.3g}", what, is, was);
    };
    // Compares only the first weapon, damage and projectile found in each state, and tells the
    // first thing that got worse, in the order rate, damage, pierce, range. It is a hint behind a
    // fault found by measuring, not a check of its own.
    const auto *weapon = after.GetDescendant<WeaponModel>(), *oldWeapon = before.GetDescendant<WeaponModel>();
    // The rate is a time between shots, so here the larger number is the worse one.
    if (weapon && oldWeapon && weapon->rate > oldWeapon->rate)
        return tell("rate, the seconds from shot to shot,", oldWeapon->rate, weapon->rate);
    const auto *damage = after.GetDescendant<DamageModel>(), *oldDamage = before.GetDescendant<DamageModel>();
    if (damage && oldDamage && damage->damage < oldDamage->damage)
        return tell("damage", oldDamage->damage, damage->damage);
    const auto *shot = after.GetDescendant<ProjectileModel>(), *oldShot = before.GetDescendant<ProjectileModel>();
    if (shot && oldShot && shot->pierce < oldShot->pierce) return tell("pierce", oldShot->pierce, shot->pierce);
    return after.range < before.range ? tell("range", before.range, after.range) : "";
}

}  // namespace

// ---- reasons --------------------------------------------------------------------------------------------------------

Reasons::Reasons(std::string_view text, const std::string& file) {
    const std::vector<std::string_view> checks = CheckNames();
    int number = 0;
    for (const std::string_view line : Split(text, '\n')) {
        // Counts before blank lines and remarks are skipped, so the place is that of the line in
        // the file.
        const std::string place = fmt::format("{}:{}: ", file, ++number);
        if (line.empty() || line.starts_with('#')) continue;
        // The space belongs to the mark, and only the first one splits the line, so the text of a
        // reason may hold further colons.
        const std::size_t colon = line.find(": ");
        const std::vector<std::string_view> words = Split(line.substr(0, colon), ' ');
        if (colon == line.npos || words.size() < 2)
            throw std::runtime_error(fmt::format("{}a reason is \"CHECK PATTERN...: why\", not \"{}\"", place, line));
        if (std::ranges::count(checks, words[0]) == 0)
            throw std::runtime_error(
                fmt::format("{}there is no check '{}'; there are {}", place, words[0], fmt::join(checks, ", ")));
        // "power DartVezado/13 DartVezado/14: strong early" becomes two entries with the same text
        // and place. Each has its own isNeeded, so one pattern can turn out unneeded while the
        // other is used.
        for (std::size_t i = 1; i < words.size(); ++i)
            reasons_.push_back(
                {std::string(words[0]), std::string(words[i]), std::string(line.substr(colon + 2)), place});
    }
}

const std::string* Reasons::For(std::string_view check, const std::string& subject) {
    // The first pattern that matches wins, and it alone is marked. A later one that matches the
    // same subject stays unneeded unless something else asks for it.
    for (Reason& reason : reasons_) {
        if (reason.check != check) continue;
        // Remembered before the match is tried, as it serves the patterns that fail: Unneeded can
        // then show what a subject of this tower really looks like.
        if (TowerIn(reason.pattern) == TowerIn(subject)) reason.like = subject;
        // Without flags a * matches slashes, too, so "DartVezado*" covers both "DartVezado/12" and
        // "DartVezado-020".
        if (fnmatch(reason.pattern.c_str(), subject.c_str(), 0) != 0) continue;
        reason.isNeeded = true;
        return &reason.why;
    }
    return nullptr;
}

std::vector<std::string> Reasons::Unneeded(std::string_view check, const std::vector<Text>& towers) const {
    std::vector<std::string> faults;
    for (const Reason& reason : reasons_) {
        if (reason.check != check || reason.isNeeded ||
            !(towers.empty() || std::ranges::count(towers, TowerIn(reason.pattern), &Text::View) > 0))
            continue;
        // Tells a wrong form of name from a reason out of date. The pattern "PeaVezado/3*" has no
        // dash, but the subject "PeaVezado-020>PeaVezado-030" has one, so the message shows how
        // subjects are written.
        const bool isCalledOtherwise = !reason.like.empty() && reason.like.find('-') != reason.pattern.find('-');
        faults.push_back(fmt::format(
            "{}nothing needs the reason for {} {}{}", reason.place, check, reason.pattern,
            isCalledOtherwise ? fmt::format(": what is out of order is called like '{}'", reason.like) : " any more"));
    }
    return faults;
}

// ---- checks ---------------------------------------------------------------------------------------------------------

Checks::Checks(const GameModel& shipped, Reasons reasons, std::ostream& table, Origins origins)
    : shipped_(shipped),
      data_(Arena::DataFrom(shipped)),
      reasons_(std::move(reasons)),
      origins_(std::move(origins)),
      table_(table) {}

TowerModel* Checks::StateOf(std::string_view subject) const {
    std::string name(subject);
    // The short form is path and tier: "DartVezado/12" puts a 2 at the first place behind the dash
    // and gives "DartVezado-200", without the side path it may have been measured with.
    // "DartVezado/00" changes no digit and gives the plain name.
    if (const std::size_t slash = name.find('/'); slash != name.npos) {
        const std::string_view tier = std::string_view(name).substr(slash + 1);
        std::string state = "-000";
        if (tier.size() == 2 && tier[0] >= '1' && tier[0] <= '3') state[tier[0] - '0'] = tier[1];
        const std::string id = name.substr(0, slash);
        const TowerModel* base = data_->GetTowerWithName(id);
        // For a hero the number is a level, so this replaces whatever the digits have set:
        // "Ferrin/10" becomes "Ferrin 10", while level 1 goes by the plain name.
        if (base && base->IsHero()) state = fmt::format(" {}", tier);
        name = id + (state == "-000" || state == " 1" ? "" : state);
    }
    return data_->GetTowerWithName(name);
}

Text Checks::OriginOf(std::string_view subject) const {
    const TowerModel* tower = StateOf(subject);
    // A step with ">" in its name is no single state and ends here, which is why the checks of
    // steps pass the upgrade themselves.
    if (!tower) return nullptr;
    const Array<Text>& upgrades = tower->appliedUpgrades;
    return tower->IsHero() || upgrades.Length() == 0 ? tower->baseId : Text(upgrades[upgrades.Length() - 1]);
}

std::string Checks::Flag(std::string_view check, const std::string& subject, const std::string& what, Text origin) {
    // Asking also marks the reason as needed, so this must happen even for a subject whose fault
    // would be told only once.
    if (const std::string* why = reasons_.For(check, subject)) return "  (" + *why + ")";
    if (!origin) origin = OriginOf(subject);
    faults_.push_back(fmt::format("{}{} {}: {}", origin ? origins_.PlaceOf(origin) : "", check, subject, what));
    return "  !";
}

std::string Checks::FlagOnce(std::string_view check, const std::string& subject, const std::string& what, Text origin,
                             Text cause) {
    // The reason is asked for first, and then told_ stays untouched. A state that is excused thus
    // does not hide the next one with the same cause but no reason. Where the cause is already
    // known, the table still gets its mark, but no fault is added.
    if (reasons_.For(check, subject) || told_.emplace(check, (cause ? cause : origin).View()).second)
        return Flag(check, subject, what, origin);
    return "  !";
}

void Checks::ReasonsAreNeeded(std::string_view check, const std::vector<Text>& towers) {
    for (const std::string& fault : reasons_.Unneeded(check, towers)) faults_.push_back(fault);
}

// What one upgrade breaks is broken in all states after it.
void Checks::TryState(TowerModel& state) {
    const std::string name(state.name.View());
    // The key is tower and message, not check and cause, so the same message from a later state of
    // the tower is dropped. No reason is asked for: a fault in a trial cannot be excused.
    for (const std::string& fault : Try(*data_, state))
        if (told_.emplace(state.baseId.View(), fault).second)
            faults_.push_back(fmt::format("{}trial {}: {}", origins_.PlaceOf(OriginOf(name)), name, fault));
}

void Checks::TryAll(Text baseId) {
    const std::vector<TowerModel*> states = StatesOf(*data_, baseId);
    for (TowerModel* state : states) TryState(*state);
    table_ << fmt::format("{}: {} states tried\n", baseId.View(), states.size());
}

void Checks::StepsChangeSomething(Text baseId) {
    ForEachStep(*data_, baseId,
                [&](const std::string& step, const TowerModel& from, const TowerModel& to, Text upgrade) {
                    // Compares the two models without a fight. An upgrade told here is in told_
                    // under "steps", and StepsKeepPower passes over it.
                    if (!authoring::DifferInPlay(from, to))
                        FlagOnce("steps", step, "only names, tiers and looks change", upgrade);
                });
}

const Power& Checks::PowerOf(TowerModel& state) {
    // The key is the address of the state, so a state must not be changed after its first
    // measurement. References into a map stay valid when others are added, so callers may hold two
    // powers at once.
    const auto [known, isNew] = powers_.try_emplace(&state);
    if (isNew) known->second = MeasurePower(*data_, state);
    return known->second;
}

void Checks::StepsKeepPower(Text baseId) {
    // Collects what one upgrade does over all states where it can be bought. Its losses are told
    // only if they are more than half of its steps: 3 of 5 are enough, 2 of 4 are not.
    struct Effect {
        Text upgrade;
        int steps = 0;
        std::vector<std::pair<std::string, std::string>> losses;  // with the step
    };
    std::vector<Effect> effects;
    int count = 0;
    ForEachStep(*data_, baseId, [&](const std::string& step, TowerModel& from, TowerModel& to, Text upgrade) {
        if (std::ranges::count(effects, upgrade, &Effect::upgrade) == 0) effects.push_back({upgrade});
        // Looked up anew at each step, since adding an effect may move the others.
        Effect& effect = *std::ranges::find(effects, upgrade, &Effect::upgrade);
        ++effect.steps;
        if (told_.contains({"steps", std::string(upgrade.View())})) return;
        const float before = PowerOf(from).Best(), after = PowerOf(to).Best();
        if (after < before * (1 - kMostLossOfAStep))
            effect.losses.emplace_back(step, fmt::format("power falls from {:.1f} to {:.1f}", before, after));
        else if (before == after && IncomeOf(to) <= 0 && !LowersPrices(to) &&
                 CourseOfAFight(*data_, from) == CourseOfAFight(*data_, to))
            effect.losses.emplace_back(step, "nothing of what it adds comes to pass in a fight");
        ++count;
    });
    TowerModel& base = *data_->GetTower(baseId);
    // If the tower itself does nothing, this one fault stands for all, and the losses of its
    // upgrades are not told.
    if (PowerOf(base).Best() == 0 && IncomeOf(base) <= 0 && !LowersPrices(base)) {
        FlagOnce("steps", std::string(baseId.View()), "the tower does nothing in a fight", baseId);
        return;
    }
    // In a single state it may be chance: with more range a tower aims at a first unit that has fewer others beside it.
    for (const Effect& effect : effects)
        if (2 * std::ssize(effect.losses) > effect.steps)
            for (const auto& [step, what] : effect.losses) FlagOnce("steps", step, what, effect.upgrade);
    table_ << fmt::format("{}: {} steps measured\n", baseId.View(), count);
}

// With two tiers of whichever other path does more for it.
TowerModel& Checks::BestState(Text baseId, int path, int tier) {
    // For the first path at tier 3 this compares 3-2-0 with 3-0-2. At equal power the lower side
    // path stays. All these states must exist, as the result of GetTower is used without a test.
    TowerModel* best = nullptr;
    for (int side = 0; side < Constants::pathCount; ++side) {
        if (side == path) continue;
        int tiers[Constants::pathCount] = {};
        tiers[path] = tier;
        tiers[side] = kSideTier;
        TowerModel& state = *data_->GetTower(baseId, tiers[0], tiers[1], tiers[2]);
        if (!best || PowerOf(state).Best() > PowerOf(*best).Best()) best = &state;
    }
    return *best;
}

// The subject names only path and tier, while the state may have side tiers as well:
// "DartVezado/13" can be measured as 3-2-0.
void Checks::ComparePower(const std::string& subject, TowerModel& state) {
    const Power power = PowerOf(state);
    const float worth = WorthOf(*data_, state);
    table_ << fmt::format("{:22} {:>7.0f} cash  stream {:7.1f}  carrier {:7.1f}  help {:6.1f}", state.name.View(),
                          worth, power.stream, power.carrier, power.help);
    const float share = ShareOf(state);
    table_ << fmt::format("  {:4.0f} %", 100 * share);
    // Excuses only too little power, so a farm that fights too well is still flagged. The income
    // is that of the subject without side tiers, because money from the side path must not excuse
    // a weak main path.
    const bool isForIncome = share < 1 && !state.IsHero() && IncomeOf(*StateOf(subject)) > 0;
    if (isForIncome) table_ << "  (see income)";
    else if (std::abs(share - 1) > (state.IsHero() ? kPowerBandOfHeroes : kPowerBand))
        table_ << FlagPower(subject, state, fmt::format("{:.0f} % of what its price asks", 100 * share));
    // Independent of the share: a tower whose stream is worth its price can still be at fault
    // here.
    if (power.stream > 0 && power.carrier == 0) table_ << Flag("carrier", subject, "it does nothing to a lone carrier");
    table_ << '\n';
}

float Checks::ShareOf(TowerModel& state) { return PowerOf(state).Best() / PlannedPower(*data_, state); }

// At the upgrade that causes it: of those since the power was last on the other side of what the price asks, the one
// that adds most to the damage that is missing or too much. (A cheap one changes the share more, and matters less.) The
// side path comes first, as the lower tiers of the main path have been compared together with it.
std::string Checks::FlagPower(const std::string& subject, TowerModel& state, const std::string& what) {
    // With a reason there is no fault to place, so the search for the cause is spared.
    if (reasons_.For("power", subject)) return Flag("power", subject, what);
    const Array<Text>& mainPath = StateOf(subject)->appliedUpgrades;
    std::vector<Text> upgrades(state.appliedUpgrades.begin(), state.appliedUpgrades.end());
    // Stable, so that within each path the upgrades stay in the order in which they are bought.
    std::ranges::stable_partition(upgrades, [&](Text upgrade) { return !mainPath.Contains(upgrade); });
    // Element i is the tower after i upgrades, so upgrades[i - 1] leads from forms[i - 1] to
    // forms[i].
    const std::vector<TowerModel*> forms = FormsUpTo(*data_, state.baseId, upgrades);
    const bool isWeak = ShareOf(state) < 1;
    // Goes back while the form before is on the same side of 1. With shares of 0.9, 1.1, 0.8 and
    // 0.7 it stops at index 2, so only the last two upgrades can be the cause.
    std::size_t first = forms.size() - 1;  // the base has been compared alone
    while (first > 1 && (ShareOf(*forms[first - 1]) < 1) == isWeak) --first;
    std::size_t cause = first;
    // In power, not as a share, so that changes at cheap and dear upgrades can be weighed against
    // each other.
    const auto excessOf = [&](TowerModel& form) { return PowerOf(form).Best() - PlannedPower(*data_, form); };
    float before = first == 0 ? 0 : excessOf(*forms[first - 1]), most = 0;
    // With an excess of 10 before it, then -40 and -60, the changes of a weak tower are 50 and 20,
    // and the first of the two upgrades is blamed.
    for (std::size_t i = first; i < forms.size(); ++i) {
        const float excess = excessOf(*forms[i]), change = isWeak ? before - excess : excess - before;
        if (change > most) cause = i, most = change;
        before = excess;
    }
    const std::string fall = isWeak && cause > 0 ? TellWhatFell(*forms[cause - 1], *forms[cause]) : "";

    // One that has been told may explain this state, too.
    const auto verdictOn = [isWeak](Text name) { return name + (isWeak ? " is weak" : " is strong"); };
    const Text origin = cause == 0 ? state.baseId : upgrades[cause - 1];
    Text told = verdictOn(origin);
    // Only after the origin has been read, whose index counts upgrades alone. The base joins the
    // list because its own verdict can explain a state, too.
    upgrades.push_back(state.baseId);
    for (const Text upgrade : upgrades)
        if (told_.contains({"power", std::string(verdictOn(upgrade).View())})) told = verdictOn(upgrade);
    return FlagOnce("power", subject, what + fall, origin, told);
}

// Upgrades are measured with the better of two side paths. Where one of these is broken, they would all seem too weak.
bool Checks::ASideTakesPowerAway(TowerModel& base) {
    bool isBroken = false;
    for (int path = 0; path < Constants::pathCount; ++path) {
        TowerModel* before = &base;
        for (int tier = 1; tier <= kSideTier; ++tier) {
            int tiers[Constants::pathCount] = {};
            tiers[path] = tier;
            TowerModel& state = *data_->GetTower(base.baseId, tiers[0], tiers[1], tiers[2]);
            // Against the tier before, not the price: from 30 to 20 is a fall, as 20 is less than
            // 22.5. `before` is captured by reference and moves on only at the end of the turn.
            const auto falls = [&] { return PowerOf(state).Best() < PowerOf(*before).Best() * (1 - kPowerBand); };
            // A fall counts as broken only if ComparePower has added a fault. One that has a
            // reason, or still fits its price, does not stop the other comparisons.
            const std::size_t faultsBefore = faults_.size();
            if (falls()) ComparePower(fmt::format("{}/{}{}", base.baseId.View(), path + 1, tier), state);
            isBroken |= faults_.size() > faultsBefore && falls();
            before = &state;
        }
    }
    return isBroken;
}

void Checks::PowerFitsPrice(Text baseId) {
    TowerModel& base = *data_->GetTower(baseId);
    // Levels of a hero have no side paths, so each is compared as it is.
    if (base.IsHero()) {
        for (TowerModel* level : StatesOf(*data_, baseId))
            ComparePower(fmt::format("{}/{}", baseId.View(), LevelOf(*level)), *level);
        return;
    }
    ComparePower(fmt::format("{}/00", baseId.View()), base);
    // The fault is told by now, and the main paths are left out until it is gone.
    if (ASideTakesPowerAway(base)) return;
    // The low tiers first: each path is measured with those of another.
    for (const auto& [from, to] : {std::pair{1, kSideTier}, {kSideTier + 1, Constants::tierCount}}) {
        for (int path = 0; path < Constants::pathCount; ++path)
            for (int tier = from; tier <= to; ++tier)
                ComparePower(fmt::format("{}/{}{}", baseId.View(), path + 1, tier), BestState(baseId, path, tier));
    }
}

void Checks::BundlesChangeSomething() {
    const Ref<GameModel> plain = shipped_.CreateModded({""});
    for (const ModModel* bundle : shipped_.mods) {
        // A bundle is switched on by its own name if that is among its toggles, else by the first
        // of them, so the list must not be empty. Each is tried alone against the same plain
        // match.
        const Text activation = bundle->toggles.Contains(bundle->name) ? bundle->name : Text(bundle->toggles[0]);
        if (!authoring::DifferInPlay(*plain, *shipped_.CreateModded({"", activation})))
            Flag("bundles", std::string(bundle->name.View()), "the data of a match is the same with it");
    }
    table_ << fmt::format("{} bundles compared\n", shipped_.mods.Length());
}

}  // namespace balancing
