/*
 * Builds a tiny playable game around one instance of a chosen class, and lists single-field
 * changes to try on it. Filled walks the class's field list and asks Part for the objects that
 * fields point to, which may call Filled again one level deeper. Add then puts the instance
 * wherever its type fits among otherwise plain towers, units and powers. The game holds the very
 * object that odd refers to, so a change from HarmsOf made through odd reaches the game. Such a
 * change belongs after With and before Play, since Play works on what CreateModded makes of the
 * game at that moment.
 */
#pragma once

#include <fmt/format.h>

#include <functional>

#include "loader/Check.h"
#include "models/core/Describe.h"
#include "models/filters/FilterModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/EffectAndPickupModels.h"
#include "models/projectiles/TravelModels.h"
#include "models/towers/TowerMutatorModels.h"
#include "simulation/abilities/Abilities.h"
#include "simulation/powers/PowerManager.h"
#include "simulation/weapons/Weapons.h"

namespace simulation {

// A small game with one definition of any class in it, made from its field list alone.
class OddGame {
public:
    // With every member present, small numbers, and all switches on or off. Null for what has no place in this game.
    static std::unique_ptr<OddGame> With(const ClassInfo& info, bool switches) {
        if (!info.IsA(Model::info) || info.IsAbstract()) return nullptr;
        std::unique_ptr<OddGame> made(new OddGame(switches));
        // A concrete Model may still fit no slot in Add. That is known only after it has been
        // filled and tried, and then the half-made game is dropped here.
        return made->Add(Ref<Model>(made->Filled(info, 0))) ? std::move(made) : nullptr;
    }

    Ref<GameModel> game;
    Ref<Model> odd;

    // Towers come, fight, use their abilities and modes, and go; rounds begin and end.
    void Play() {
        SmallMatch match;
        match.map->spawner = Make<PathSpawnerModel>("", [](PathSpawnerModel& m) {
            m.forwardSplitter = Junction({"Path"});
            m.reverseSplitter = Junction({"Path"});
        });
        // The toggle "Odd" matches both the bundle in the game's mods and the subscription that
        // Add hands out, so an odd mutator mod takes effect at this point.
        match.game = game->CreateModded({"Odd"}, match.map.Get());
        match.Begin();
        Simulation& sim = match.sim;
        sim.SetHealth(1000);
        match.Rounds().SetRound(0);
        match.Rounds().StartRound();
        // Handles and not references, because a tower may be gone by a later step. Each use asks
        // Get again and passes over a tower that no longer stands.
        const Handle<Tower> towers[] = {&match.Place(*match.game->towers[0], {-80, 12}),
                                        &match.Place(*match.game->towers[0], {-60, -12})};
        for (int step = 0; step < 3; ++step) {
            match.Run(30);
            for (const Handle<Tower>& tower : towers) {
                if (tower.Get()) tower.Get()->SetNextTargetType(false);
                Ability* ability = tower.Get() ? tower.Get()->entity->GetBehaviorInDependants<Ability>() : nullptr;
                if (ability) ability->Activate(true);
            }
            if (step == 0) sim.powerManager->Activate({-70, 0}, *match.game->powers[0], -1);
        }
        // One tower is sold and the other stays, so the long run that follows has both a departure
        // and a continued fight in it.
        if (towers[0].Get()) sim.towerManager->SellTower(*towers[0].Get(), -1);
        match.Run(130);
        if (!match.Rounds().AreRoundsActive()) match.Rounds().StartRound();
        match.Run(5);
    }

private:
    explicit OddGame(bool switches) : switches_(switches) {}

    // The given behaviors stay in front of the two added here. A speed of 100 over a lifespan of
    // 0.5 makes a flight of 50, within the attack range of 60 that Gun uses.
    static Ref<ProjectileModel> Dart(std::vector<Ref<Model>> behaviors = {}) {
        behaviors.push_back(Does<DamageModel>([](DamageModel& m) { m.damage = 1; }));
        behaviors.push_back(Does<TravelStraitModel>([](TravelStraitModel& m) { m.speed = 100, m.lifespan = 0.5f; }));
        return Shot(behaviors, 2);
    }
    static Ref<AttackModel> Gun(const Ref<WeaponModel>& weapon = WeaponOf(0.3f, Dart()),
                                Array<Model> modes = Array<Model>(0)) {
        return AttackOf(60, AddElementToArray(modes, ModeOf<TargetFirstModel>()),
                        [&](AttackModel& m) { m.weapons = {weapon}; });
    }

    // Gives a plain, working object for the common base classes, and otherwise fills the first
    // concrete class that ClassInfo::All lists for the target. The comparisons are by identity, so
    // a field that asks for a particular subclass passes them by and goes on to the search.
    Ref<Object> Part(const ClassInfo& info, int depth) {
        if (&info == &ProjectileModel::info) return Dart();
        if (&info == &WeaponModel::info) return WeaponOf(0.3f, Dart());
        if (&info == &EmissionModel::info) return Make<SingleEmissionModel>("");
        if (&info == &AttackModel::info || &info == &TowerBehaviorModel::info) return Gun();
        if (&info == &TargetSupplierModel::info) return ModeOf<TargetFirstModel>();
        if (&info == &AbilityModel::info) return AbilityOf(Array<Model>(0));
        if (&info == &TowerModel::info) return TowerWith("Helper", {Gun()});
        if (&info == &QuorbModel::info) return Layer("Inner", 1, 1, {});
        // Null ends the descent. A bare Model does not tell which class would fit, and the depth
        // limit stops classes that contain themselves: With starts Filled at 0 and each search
        // passes depth + 1, so objects are filled at depths 0 to 3 and a search from depth 3 gives
        // null. The ready-made parts above are still handed out there.
        if (&info == &Model::info || !info.IsA(Model::info) || depth > 2) return nullptr;
        for (const ClassInfo* candidate : ClassInfo::All())
            if (candidate->IsA(info) && !candidate->IsAbstract()) return Filled(*candidate, depth + 1);
        return nullptr;
    }

    Ref<Object> Filled(const ClassInfo& info, int depth) {
        const Ref<Object> made = Kernel::Begin(info);
        for (const FieldInfo& field : info.AllFields()) {
            if (field.storing != Storing::Stored || field.copying == Copying::Computed) continue;
            const Text name(field.Name());
            // The first letter is left off so that both "range" and "Range" match. A length with
            // "max" in its name gets 80 and other lengths 30, so a maxRange lies above a minRange;
            // a float that is no length gets 0.75.
            const bool isLength = name.Contains("ange") || name.Contains("adius") || name.Contains("istance");
            // Both names exist in the game that Add builds: "Inner" is a unit there and the name
            // of the plain tower, and "DefaultRoundSet" is the scene name of its round set. A text
            // that refers to something by name can thus find it.
            const Text text = field.demands.name == Demands::Name::RoundSet ? "DefaultRoundSet" : "Inner";
            if (field.kind == FieldKind::Bool) field.In<bool>(*made) = switches_;
            if (field.kind == FieldKind::Int) field.In<int>(*made) = 2;
            if (field.kind == FieldKind::Float)
                field.In<float>(*made) = isLength ? (name.Contains("max") ? 80 : 30) : 0.75f;
            if (field.kind == FieldKind::Text) field.In<Text>(*made) = text;
            if (field.kind == FieldKind::Object) field.Reference(*made) = Part(*field.target, depth);
            if (field.target == &ValueArray<int>::info) field.In<Array<int>>(*made) = {0, 1, 2};
            if (field.target == &ValueArray<float>::info) field.In<Array<float>>(*made) = {1, 2, 3};
            if (field.target == &ValueArray<Text>::info) field.In<Array<Text>>(*made) = {text};
            if (field.target == &ValueArray<Vector3>::info)
                field.In<Array<Vector3>>(*made) = {{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 30, 0}};
            if (field.kind == FieldKind::Array) {
                // One part is shared by all slots. A demanded length of 3 gives three entries with
                // the same object, no demand gives one, and a null part leaves the array empty
                // instead of holding nulls.
                const Ref<Object> part = Part(*field.target, depth);
                const Ref<ObjectArray> array =
                    ObjectArray::Make(*field.target, part ? std::max(field.demands.length, 1) : 0);
                for (int i = 0; i < array->Length(); ++i) array->Set(i, part.Get());
                field.Reference(*made) = array;
            }
        }
        Kernel::Finish(*made);
        return made;
    }

    bool Add(const Ref<Model>& one) {
        odd = one;
        bool hasPlace = false;
        // Gives the odd model as an array of one if it is a T, else an empty array, and notes in
        // hasPlace that a slot was found. The result of Add rests on this side effect, so a new
        // kind of slot must go through ODD to count.
        const auto ifOdd = [&]<class T>(std::type_identity<T>) {
            hasPlace = hasPlace || one->Is<T>();
            return one->Is<T>() ? Array<T>{Ref<T>(one)} : Array<T>(0);
        };
#define ODD(T) ifOdd(std::type_identity<T>())
        const auto any = [&](const auto& array) {
            return array.Length() > 0 ? std::vector{one} : std::vector<Ref<Model>>();
        };
        const auto models = [&](const auto& array) { return array.Length() > 0 ? Array<Model>{one} : Array<Model>(0); };

        std::vector<Ref<Model>> onShot = any(ODD(ProjectileBehaviorModel));
        // A filter reaches the shot inside a ProjectileFilterModel, just as a tower mutator
        // further down reaches the tower inside a group.
        if (one->Is<FilterModel>())
            onShot = {Does<ProjectileFilterModel>([&](ProjectileFilterModel& m) { m.filters = ODD(FilterModel); })};
        const Ref<WeaponModel> weapon = WeaponOf(
            0.3f, ODD(ProjectileModel).Length() ? Ref<ProjectileModel>(one) : Dart(onShot), [&](WeaponModel& m) {
                m.behaviors = ODD(WeaponBehaviorModel);
                m.emission = Make<SingleEmissionModel>(
                    "", [&](SingleEmissionModel& e) { e.behaviors = ODD(EmissionBehaviorModel); });
                for (EmissionModel* emission : ODD(EmissionModel)) m.emission = emission;
            });
        Array<Model> onTower = models(ODD(TowerBehaviorModel));
        if (one->Is<TowerMutatorModel>())
            onTower = {
                Does<TowerMutatorGroupModel>([&](TowerMutatorGroupModel& m) { m.mutators = ODD(TowerMutatorModel); })};
        const auto gun =
            Gun(ODD(WeaponModel).Length() ? Ref<WeaponModel>(one) : weapon, models(ODD(AttackBehaviorModel)));
        onTower = CombineArrays(onTower, {gun, AbilityOf(models(ODD(AbilityBehaviorModel)))});
        const Array<ApplyModModel> subscription{Make<ApplyModModel>("", [](ApplyModModel& m) { m.mod = "Odd"; })};

        // A throwaway match, needed only because its SetRounds builds the round set that the new
        // game then takes over.
        SmallMatch parts;
        parts.SetRounds({{Group("Outer", 4, 0, 40)}, {Group("Outer", 1)}, {Group("Inner", 1)}});
        parts.game->roundSetsByName.Find("Rounds")->sceneName = "DefaultRoundSet";
        game = Make<GameModel>("", [&](GameModel& m) {
            m.roundSets = {Ref<RoundSetModel>(parts.game->roundSetsByName.Find("Rounds"))};
            m.quorbs = {Layer("Outer", 2, 2, {"Inner", "Inner"}, any(ODD(QuorbBehaviorModel))),
                        Layer("Inner", 1, 1, {})};
            m.quorbs[0]->isRozu = switches_;
            m.towers = {ODD(TowerModel).Length() ? Ref<TowerModel>(one) : TowerWith("Inner", onTower, 60)};
            m.powers = {Make<PowerModel>("Power", [&](PowerModel& p) { p.behaviors = ODD(PowerBehaviorModel); })};
            m.towers[0]->mods = m.quorbs[0]->mods = m.powers[0]->mods = subscription;
            m.mods = {Make<ModModel>("Odd", [&](ModModel& bundle) {
                bundle.toggles = {"Odd"};
                bundle.mutatorMods = ODD(MutatorModModel);
            })};
            // The rounds call for units by the name "Outer", so an odd unit must take that id to
            // be the one they send. It goes in after mods and isRozu were set on the plain unit,
            // and so keeps its own.
            for (QuorbModel* unit : ODD(QuorbModel)) {
                unit->id = "Outer";
                m.quorbs.Set(0, unit);
            }
        });
#undef ODD
        return hasPlace;
    }

    // The value that Filled gives to bool fields, and Add to isRozu of the plain outer unit.
    bool switches_;
};

// What may be wrong with one field.
struct Harm {
    std::string text;
    std::function<void(Object&)> apply;
};

// The first entry changes nothing, so the object is also tried just as it was filled. A class with
// one int and one float field yields 1 + 3 + 5 = 9 entries. Bool fields add none, as their two
// values come from the switches of OddGame::With.
inline std::vector<Harm> HarmsOf(const ClassInfo& info) {
    std::vector<Harm> harms{{"as it is", [](Object&) {}}};
    for (const FieldInfo& field : info.AllFields()) {
        if (field.storing != Storing::Stored || field.Name() == "childDependants_") continue;
        // The closure copies the value but keeps a reference to the field's description, so what
        // AllFields returns must outlive the harms.
        const auto set = [&]<class T>(T value, const std::string& shown) {
            harms.push_back(
                {fmt::format("{} = {}", field.Name(), shown), [&field, value](Object& o) { field.In<T>(o) = value; }});
        };
        // With 32 bits an int ends at 2147483647, so 2000000000 still fits but overflows as soon
        // as it is doubled.
        if (field.kind == FieldKind::Int)
            for (const int value : {-1, 0, 2000000000}) set(value, std::to_string(value));
        if (field.kind == FieldKind::Float)
            for (const float value : {-1.0f, 0.0f, 1e-7f, 1e7f, 1e30f}) set(value, fmt::format("{}", value));
        if (field.kind == FieldKind::Text) set(Text(), "null");
        if (field.IsReference()) set(Ref<Object>(), "null");
        if (field.target == &ValueArray<int>::info) set(Array<int>{-1}, "[-1]");
        if (field.target == &ValueArray<float>::info) set(Array<float>{0}, "[0]");
        if (field.target == &ValueArray<Vector3>::info) set(Array<Vector3>{Vector3{0, 0, 0}}, "[(0, 0, 0)]");
    }
    return harms;
}

}  // namespace simulation
