/*
 * Walks a tree of loaded definitions and collects what is wrong with it as sentences, each with
 * the place of the fault. Visit goes down depth first and remembers for each object how much lies
 * below it, so a shared definition is examined once but counted wherever it is met. References
 * that may lead back are put off in later_ and walked from the top afterwards, outside the walk
 * that found them. For a game, CheckGame then follows the units through the children they spawn.
 * An object whose totals are at fault counts as one from then on, and RequireSound turns the first
 * fault into an exception.
 */
#include "loader/Check.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>

#include "loader/GameModelLoader.h"
#include "loader/Graph.h"
#include "models/abilities/AbilityModel.h"
#include "models/attacks/AttackModels.h"
#include "models/display/DisplayModels.h"
#include "models/emissions/EmissionModels.h"
#include "models/filters/TowerFilterModels.h"
#include "models/game/GameModel.h"
#include "models/maps/MapModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"

namespace loader {
namespace {

constexpr std::size_t kMostFaults = 20;
constexpr int kDeepest = 200;         // copies and comparisons go down by recursion
constexpr double kLargestWalk = 2e7;  // definitions, each as often as it is met
constexpr double kMostLayers = 1e5;   // units that come out of one
constexpr double kMostShots = 2e4;    // that come out of one release, with all that they release in turn

// Behaviours that act on the definition that lists them, and where they find it.
bool MayStandIn(const Object& behavior, const Object& holder) {
    // The tests run from particular to general, and the first base class that matches decides. A
    // behaviour for towers may also sit on an attack or an ability; a class that names no
    // implementation may sit anywhere.
    const bool onTower = holder.Is<TowerModel>() || holder.Is<AttackModel>() || holder.Is<AbilityModel>();
    if (behavior.Is<ProjectileBehaviorModel>()) return holder.Is<ProjectileModel>();
    if (behavior.Is<QuorbBehaviorModel>()) return holder.Is<QuorbModel>();
    if (behavior.Is<AttackBehaviorModel>()) return holder.Is<AttackModel>();
    if (behavior.Is<AbilityBehaviorModel>()) return holder.Is<AbilityModel>();
    if (behavior.Is<TowerBehaviorModel>()) return onTower;
    return behavior.Is<GenericBehaviorModel>() || behavior.Is<TowerFilterModel>() ||
           behavior.Class().ImplementationType().empty();
}

// A reference that no copy, walk or comparison follows blindly may lead back to where it came from.
bool MayLeadBack(const Object& owner, const FieldInfo& field) {
    // Children, deep copies and fields declared as plain Model are always walked on the spot, so a
    // loop through them is reported as a fault and not put off.
    if (field.isChild || field.copying == Copying::Deep || field.target == &Model::info) return false;
    return owner.Class().MayContainItself() || field.comparing == Comparing::Not ||
           field.comparing == Comparing::Identity;
}

// How many of what it holds a definition makes at once, by its fields that are marked as counts and those of its
// emission.
double AtOnce(const Object& object) {
    double count = 1;
    for (const FieldInfo& field : object.Class().AllFields()) {
        // A field passes for a count when its upper limit is tighter than the default and its
        // lower limit is the default one.
        const bool isCount = field.demands.most < Demands().most && field.demands.least == Demands().least;
        // Zero and negative counts are taken as 1, so that they do not wipe out or flip the
        // product.
        if (field.kind == FieldKind::Int && isCount) count *= std::max(field.In<int>(object), 1);
        if (field.target != &EmissionModel::info || field.kind != FieldKind::Object) continue;
        // The emission's own counts multiply in: 3 on the object and 5 in its emission make 15. An
        // emission inside an emission is not followed from here.
        if (const Object* emission = field.Reference(object).Get(); emission && !object.Is<EmissionModel>())
            count *= AtOnce(*emission);
    }
    return count;
}

class Checker {
public:
    Checker(const Object& root, const GameModel* game) : root_(root), game_(game) {
        if (!game) return;
        // Must be filled before the walk, which looks names up in it. Of several units with one id
        // the last one stands. The keys are views, so the ids must outlive the Checker.
        for (const QuorbModel* unit : game->quorbs)
            if (unit) units_[unit->id.View()].definition = unit;
    }

    std::vector<std::string> Run() {
        // Visit may add to later_, so the next object is taken off before the call. An object
        // already measured returns at once, which is what ends the loop when references go round
        // in circles.
        for (later_ = {&root_}; !later_.empty();) {
            const Object* next = later_.back();
            later_.pop_back();
            Visit(*next, 0);
        }
        if (game_) CheckGame();
        return std::move(faults_);
    }

private:
    // Marks an object or unit whose count is still being made; finished counts are at least 1, so
    // the two cannot be confused.
    static constexpr double kUnderWay = -1;

    template <class... Arguments>
    void Fault(const Object& object, std::string_view member, fmt::format_string<Arguments...> what,
               Arguments&&... arguments) {
        // Past the limit faults are dropped, but the walk goes on. Leaving first also spares the
        // search for the path.
        if (faults_.size() >= kMostFaults) return;
        std::string place = PathTo(root_, object);
        // A dot joins two names, as in "a.b", but not a name and an index, as in "a[2]".
        if (!place.empty() && !member.empty() && member[0] != '[') place += '.';
        place += member;
        faults_.push_back(fmt::format("{} {}", place.empty() ? "the root" : place,
                                      fmt::format(what, std::forward<Arguments>(arguments)...)));
    }

    // What is at fault counts as one in every sum, so that its holders are not blamed as well.
    double CountAsOne(const Object& object, std::string_view fault) {
        Fault(object, "", "{}", fault);
        return 1;
    }

    // How many definitions a walk or a copy meets from here.
    double Visit(const Object& object, int depth) {
        const auto [known, isNew] = extents_.try_emplace(&object, Extent{kUnderWay, 0});
        // The reference stays good while the calls below add entries, because an unordered_map
        // does not move its elements when it grows.
        Extent& extent = known->second;
        // Meeting an object that is still being measured means that the way down has come back to
        // it.
        if (!isNew && extent.size == kUnderWay) return CountAsOne(object, "contains itself");
        // The known height counts too: an object 60 high that was fine at depth 5 is too deep when
        // met again at depth 150. One that is new has height 0 here and is given up before
        // anything below it is visited.
        if (depth + extent.height > kDeepest) {
            extent = {1, 0};
            return CountAsOne(object, "is nested too deep");
        }
        if (!isNew) return extent.size;

        double registered = 0, held = 0, shots = 0;
        int height = 0;
        const auto below = [&](const Object& part) {
            // Visit has to run first, since it fills in the height that the next line reads.
            const double size = Visit(part, depth + 1);
            height = std::max(height, extents_[&part].height + 1);
            return size;
        };
        const auto hold = [&](const Object& part) {
            held += below(part);
            shots += extents_[&part].shots;
        };
        for (int i = 0; i < ElementCount(object); ++i) {
            if (const Object* element = ElementAt(object, i)) hold(*element);
            else Fault(object, fmt::format("[{}]", i), "is absent");
        }
        const auto* model = As<Model>(&object);
        for (const FieldInfo& field : object.Class().AllFields()) {
            if (field.storing != Storing::Stored && field.storing != Storing::AsStartValue) continue;
            CheckField(object, field);
            const Object* value = field.IsReference() ? field.Reference(object).Get() : nullptr;
            if (!value) continue;
            // This list is measured apart from the other fields, and its shots are not added. The
            // size below takes the larger of the two sums: 10 registered and 7 held make 11 with
            // the object itself.
            if (model && value == model->childDependants_.Get()) registered = below(*value);
            else if (MayLeadBack(object, field)) later_.push_back(value);
            else hold(*value);
        }
        if (const auto* path = As<PathModel>(&object)) CheckPath(*path);

        extent = {1 + std::max(registered, held), height, CheckShots(object, shots)};
        // Sharing can make few objects count as many: 25 in a row, each holding the next one
        // twice, come to 33554431, beyond the limit.
        if (extent.size > kLargestWalk) {
            Fault(object, "", "holds the same definitions over and over: {:.0f} in all", extent.size);
            extent.size = 1;
        }
        return extent.size;
    }

    // Counts that are fine one by one multiply where shots come out of shots. Returns how many the object stands for.
    double CheckShots(const Object& object, double held) {
        // A projectile is one shot itself, besides those it releases.
        if (object.Is<ProjectileModel>()) return held + 1;
        const double atOnce = held > 0 ? AtOnce(object) : 1;
        // An object that multiplies nothing is let through even above the limit, so the blame
        // falls where the product arises. If 200 shots each release 200 more, the outer count
        // gives 200 * 201 = 40200 and is reported.
        if (atOnce == 1 || atOnce * held <= kMostShots) return atOnce * held;
        Fault(object, "", "ends in {:.0f} shots", atOnce * held);
        return 1;
    }

    void CheckField(const Object& object, const FieldInfo& field) {
        // The index -1 means that the field holds the value itself and not a list of values.
        if (field.kind == FieldKind::Int) return CheckValue(object, field, -1, field.In<int>(object));
        if (field.kind == FieldKind::Float) return CheckValue(object, field, -1, field.In<float>(object));
        if (field.kind == FieldKind::Text) return CheckValue(object, field, -1, field.In<Text>(object));
        if (field.kind == FieldKind::Vector3) return CheckValue(object, field, -1, field.In<Vector3>(object));
        if (!field.IsReference()) return;

        const Object* value = field.Reference(object).Get();
        if (!value) {
            // A demand for a length is also a demand for presence, since an absent list has no
            // entries.
            if (field.demands.isPresent || field.demands.length > 0) Fault(object, field.Name(), "is absent");
            return;
        }
        // CheckValues also tests the entries themselves. It gives 0 for a field of another element
        // type, so at most one of these four calls adds to the sum.
        const int length = ElementCount(*value) + CheckValues<int>(object, field) + CheckValues<float>(object, field) +
                           CheckValues<Text>(object, field) + CheckValues<Vector3>(object, field);
        if (length < field.demands.length)
            Fault(object, field.Name(), "has {} entries and needs {}", length, field.demands.length);
        // Only lists declared to hold plain Models are tested for fit; a narrower element type is
        // not looked at here.
        if (field.kind != FieldKind::Array || field.target != &Model::info) return;
        for (int i = 0; i < length; ++i) {
            const Object* behavior = ElementAt(*value, i);
            if (behavior && !MayStandIn(*behavior, object))
                Fault(object, fmt::format("{}[{}]", field.Name(), ElementLabel(*value, i)),
                      "is a {}, which cannot act on a {}", behavior->Class().Name(), object.Class().Name());
        }
    }

    // Their number; 0 when the field holds something else.
    template <class V>
    int CheckValues(const Object& object, const FieldInfo& field) {
        // Must come before the access below, which takes the field to be an array of exactly this
        // type.
        if (field.target != &ValueArray<V>::info) return 0;
        const Array<V>& values = field.In<Array<V>>(object);
        for (int i = 0; i < values.Length(); ++i) CheckValue(object, field, i, values[i]);
        return values.Length();
    }

    static std::string Member(const FieldInfo& field, int index) {
        return index < 0 ? std::string(field.Name()) : fmt::format("{}[{}]", field.Name(), index);
    }

    template <class Number>
    void CheckValue(const Object& object, const FieldInfo& field, int index, Number value) {
        const Demands& demands = field.demands;
        const double number = value;
        // Tested first because NaN compares false with every limit and would slip through. In the
        // last test zero is exempt: with a smallest step of 0.05, 0.01 is a fault and 0 is not.
        if (!std::isfinite(number)) Fault(object, Member(field, index), "is {}", value);
        else if (number < demands.least) Fault(object, Member(field, index), "is {}, below {}", value, demands.least);
        else if (number > demands.most) Fault(object, Member(field, index), "is {}, above {}", value, demands.most);
        else if (number > 0 && number < demands.smallestStep)
            Fault(object, Member(field, index), "is {}, between 0 and {}", value, demands.smallestStep);
    }

    void CheckValue(const Object& object, const FieldInfo& field, int index, Vector3 value) {
        // The marker for no position is let through whole, before its parts are tested as numbers.
        if (value == Vector3::invalid) return;
        for (const float part : {value.x, value.y, value.z}) CheckValue(object, field, index, part);
    }

    void CheckValue(const Object& object, const FieldInfo& field, int index, Text value) {
        // Names can be looked up only in a game; for a map they are not checked.
        if (!game_) return;
        if (field.demands.name == Demands::Name::Unit && !units_.contains(value.View()))
            Fault(object, Member(field, index), "names no unit: \"{}\"", value.View());
        if (field.demands.name == Demands::Name::RoundSet && !HasRoundSet(value))
            Fault(object, Member(field, index), "names no round set: \"{}\"", value.View());
    }

    bool HasRoundSet(Text name) const {
        return std::any_of(game_->roundSets.begin(), game_->roundSets.end(),
                           [&](const RoundSetModel* set) { return set && set->sceneName == name; });
    }

    void CheckPath(const PathModel& path) {
        float length = 0;
        for (int i = 1; i < path.points.Length(); ++i)
            length += path.points[i - 1].point.Distance(path.points[i].point);
        // Fewer than two points give length 0 and fail. The negated test catches a NaN length as
        // well.
        if (!(length >= 10 && length <= 1e5f)) Fault(path, "points", "make a track of length {}", length);
    }

    void CheckGame() {
        // A match begins with the start values of the rules, whatever the root holds.
        const Text usual = Make<GameModel>("")->quorbSet;
        if (!HasRoundSet(usual)) Fault(*game_, "roundSets", "has none with the sceneName \"{}\"", usual.View());
        for (const QuorbModel* unit : game_->quorbs)
            if (unit) Layers(units_[unit->id.View()], 0);
    }

    struct Unit {
        const QuorbModel* definition = nullptr;
        // 0 until counted, kUnderWay meanwhile, then at least 1.
        double layers = 0;
    };

    double Layers(Unit& unit, int depth) {
        // The mark is left alone here, because the call that set it is still running and will
        // store the final count.
        if (unit.layers == kUnderWay) return CountAsOne(*unit.definition, "is among its own children");
        if (unit.layers > 0) return unit.layers;
        if (depth > kDeepest) return unit.layers = CountAsOne(*unit.definition, "lies under too many layers");
        unit.layers = kUnderWay;
        // The unit itself, to which each child adds all its own: two children of 3 layers each
        // make 7.
        double layers = 1;
        for (const Model* behavior : unit.definition->behaviors) {
            const auto* spawn = As<SpawnChildrenModel>(behavior);
            if (!spawn) continue;
            // A child listed twice counts twice. Unknown names are skipped with find, because []
            // would create an entry without the definition that Layers reads.
            for (const Text child : spawn->children)
                if (const auto found = units_.find(child.View()); found != units_.end())
                    layers += Layers(found->second, depth + 1);
        }
        if (layers <= kMostLayers) return unit.layers = layers;
        Fault(*unit.definition, "", "has {:.0f} units inside", layers);
        return unit.layers = 1;
    }

    struct Extent {
        double size;
        // Steps down to the deepest object below; 0 when it holds nothing.
        int height;
        double shots = 0;
    };

    const Object& root_;
    const GameModel* game_;  // null for a map, which names nothing
    std::unordered_map<const Object*, Extent> extents_;
    std::vector<const Object*> later_;
    std::map<std::string_view, Unit> units_;  // by id
    std::vector<std::string> faults_;
};

}  // namespace

std::vector<std::string> CheckGameData(const GameModel& game) { return Checker(game, &game).Run(); }
// Without a game the checks of names, round sets and units are left out; the walk is the same.
std::vector<std::string> CheckMap(const MapModel& map) { return Checker(map, nullptr).Run(); }

void RequireSound(const GameModel& game) {
    const std::vector<std::string> faults = CheckGameData(game);
    // Only the first fault goes into the message; CheckGameData gives the whole list.
    if (!faults.empty()) throw GameDataError("unsound game data: " + faults[0]);
}

}  // namespace loader
