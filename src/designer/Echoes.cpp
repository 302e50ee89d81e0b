#include "designer/Echoes.h"

#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>

#include "designer/Spelling.h"
#include "engine/xml/FaultKinds.h"

namespace designer {
namespace {

std::string_view FileOf(std::string_view place) { return place.substr(0, place.rfind(':')); }

// Of "PeaVezado-003" or "Ferrin 12".
std::string_view TowerOf(const Found& found) {
    const std::string_view state = found.fault->state;
    return state.substr(0, state.find_first_of("- "));
}
std::string_view TiersOf(const Found& found) { return found.fault->state.View().substr(TowerOf(found).size()); }

// "PeaVezado-103" has all that "PeaVezado-003" has.
bool Follows(const Found& found, const Found& other) {
    const std::string_view tiers = TiersOf(found), before = TiersOf(other);
    return TowerOf(found) == TowerOf(other) &&
           (before.empty() ||
            (tiers.size() == before.size() && std::ranges::equal(tiers, before, std::greater_equal())));
}

// What a tower lacks from the start, its later states lack too. And an edit that finds nothing leaves out the rest.
auto OrderOfCauses(const Found& found) {
    int steps = 0;
    for (const char digit : TiersOf(found)) steps += digit >= '0' && digit <= '9' ? digit - '0' : 0;
    return std::pair(steps, found.fault->kind != FaultKind::unmatchedEdit);
}

// The faults of one tower change places among themselves, so that the first is the cause of others.
void PutCausesFirst(std::vector<Found>& faults) {
    std::map<std::string_view, std::vector<Found>> ofTower;
    for (const Found& found : faults)
        if (found.fault->state) ofTower[TowerOf(found)].push_back(found);
    for (auto& [tower, own] : ofTower) {
        std::ranges::stable_sort(own, {}, OrderOfCauses);
        std::ranges::reverse(own);
    }
    for (Found& found : faults) {
        if (!found.fault->state) continue;
        std::vector<Found>& own = ofTower[TowerOf(found)];
        found = own.back();
        own.pop_back();
    }
}

// Without a document that it includes, much of another is not there. Of that only the cause is told.
void KeepMissingDocuments(std::vector<Found>& faults, const Spelling& spelling) {
    const auto isNoFile = [](const Found& found) { return found.fault->kind == FaultKind::unknownFile; };
    if (std::ranges::any_of(faults, isNoFile)) {
        std::erase_if(faults, std::not_fn(isNoFile));
        return;
    }
    constexpr std::size_t kMost = 4;  // more lack it only because a document that they share has lost it
    std::map<std::string_view, const Fault*> causes;  // by document
    std::map<std::string, std::size_t> countOf;       // of documents, by what they lack
    for (const Found& found : faults) {
        const std::string missing(spelling.MissingDocument(*found.fault, FileOf(found.places[0])));
        if (found.fault->place.line == 0 || missing.empty()) continue;
        const auto [cause, isNew] = causes.try_emplace(FileOf(found.places[0]), found.fault);
        if (isNew && ++countOf[missing] > kMost) cause->second = nullptr;
    }
    std::erase_if(faults, [&](const Found& found) {
        const auto cause = causes.find(FileOf(found.places[0]));
        const bool isCause = cause != causes.end() && cause->second == found.fault;
        return !isCause &&
               std::ranges::any_of(found.places, [&](auto place) { return causes.contains(FileOf(place)); });
    });
}

// What a tower lacks in one state, it lacks in all that follow. Of these, which often come together, only the first is
// told.
void DropWhatFollows(std::vector<Found>& faults) {
    using enum FaultKind;
    constexpr FaultKind kinds[] = {unmatchedEdit, idleComponent, noEmission, noWeapon};
    std::vector<Found> causes;
    std::erase_if(faults, [&](const Found& found) {
        const bool isOfStructure = std::ranges::count(kinds, found.fault->kind) > 0;
        if (!found.fault->state || !isOfStructure) return false;
        if (std::ranges::any_of(causes, [&](const Found& cause) { return Follows(found, cause); })) return true;
        causes.push_back(found);
        return false;
    });
}

// As long as there is a fault of the first kind, none of the others is told: mending it mostly mends them.
struct Echoes {
    FaultKind cause;
    std::vector<FaultKind> echoes;
};
const std::vector<Echoes>& AllEchoes() {
    using enum FaultKind;
    // Where an element or a parameter is unknown, what it would have brought is missing for others, too.
    static const std::vector<FaultKind> unbound{missingObject,   unseenObject, wrongObject,
                                                ambiguousObject, unknownPose,  unknownReceiver};
    static const std::vector<Echoes> all{
        {misplaced, unbound},
        {unknownElement, unbound},
        {unknownParameter, unbound},
        {unknownSlot, unbound},
        {missingParameter, {unknownPart}},
        {unknownField, {missingObject}},  // as id="title" for name="title"
        {ambiguousObject, {missingObject}},
        {templateTwice, {unknownField}},
        {brokenStates, {unknownState}},
        // Towers
        {componentOutsideAdd, {unmatchedEdit}},
        {componentWithChildren, {unmatchedEdit}},
        {namelessAbility, {unmatchedEdit}},
        {idleComponent, {idleTower}},
        {towerTwice, {unknownTower}},
        {undrawn, {unknownSprite}},
        {unknownSprite, {undisplayed}},
        // Texts
        {placeMissing, {placesDiffer}},
        // Screens
        {screenElsewhere, {unusedClass}},
        {unusedClass, {noReceiver, emptyPattern, unfilled, idleButton}},
        {idleButton, {unusedAction}},
        {noWayOut, {unusedAction}},
        {emptyPattern, {unstyled, unseen, unfilled}},
    };
    return all;
}

void DropConsequences(std::vector<Found>& faults) {
    for (const auto& [cause, echoes] : AllEchoes())
        if (std::ranges::any_of(faults, [&](const Found& found) { return found.fault->kind == cause; }))
            std::erase_if(faults,
                          [&](const Found& found) { return std::ranges::count(echoes, found.fault->kind) > 0; });
}

// Faults of one kind that are about the same word have one cause, as far as it reaches: within a line, a document or a
// tower. Empty for all others.
std::string_view ReachOf(const Found& found) {
    using enum FaultKind;
    switch (found.fault->kind) {
        case missingParameter: return found.Own();                              // the template hands it on to others
        case unknownSprite: return found.places.size() > 1 ? found.Own() : "";  // it puts several names together
        case unknownPart:
        case wrongObject: return FileOf(found.Own());  // a group that is none is named by each of its members
        case valueOfFormula:
        case unknownComponent:
        case unknownName:
        case unknownVariable:
        case unmatchedEdit: return TowerOf(found);
        default: return "";
    }
}

// A template puts the names of several sprites together, and an icon shows a part of the figure.
std::string_view SharedWord(const Fault& fault) {
    std::string_view word = fault.word;
    if (fault.kind == FaultKind::unknownSprite) return "";
    for (const std::string_view prefix : {"#", "icon-"})
        if (word.starts_with(prefix)) word.remove_prefix(prefix.size());
    return word;
}

void DropRepeats(std::vector<Found>& faults) {
    std::set<std::pair<std::string_view, std::string_view>> told;
    std::set<std::string_view> withoutParameter;
    std::map<std::string_view, const Fault*> lastToMiss;
    std::erase_if(faults, [&](const Found& found) {
        const std::string_view reach = ReachOf(found);
        return !reach.empty() && !told.emplace(reach, SharedWord(*found.fault)).second;
    });
    for (const Found& found : faults) {
        if (found.fault->kind == FaultKind::missingParameter) withoutParameter.insert(found.Own());
        if (found.fault->kind == FaultKind::missingObject) lastToMiss[found.fault->word] = found.fault;
    }
    std::erase_if(faults, [&](const Found& found) {
        // What was written in place of a parameter is no field either.
        if (found.fault->kind == FaultKind::unknownField) return withoutParameter.contains(found.Own());
        // Of several who look for one name, the last is the nearest to where it belongs.
        return found.fault->kind == FaultKind::missingObject && lastToMiss[found.fault->word] != found.fault;
    });
}

}  // namespace

void DropEchoes(std::vector<Found>& faults, const Spelling& spelling) {
    // Whatever is missing altogether has no line, and may be missing because of the others.
    std::ranges::stable_partition(faults, [](const Found& found) { return found.fault->place.line > 0; });
    PutCausesFirst(faults);
    KeepMissingDocuments(faults, spelling);
    DropWhatFollows(faults);
    DropConsequences(faults);
    DropRepeats(faults);
}

}  // namespace designer
