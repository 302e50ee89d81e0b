/*
 * Sets up a crowded match for measurements. Usual builds one unit definition, with its children
 * named by id. FullTracks hands such definitions to a SmallMatch, sets their speed and then has
 * Fill place units made from them at random distances. The random numbers start from a fixed seed,
 * so two runs place the units alike.
 */
#pragma once

#include "Winding.h"
#include "models/display/DisplayModels.h"
#include "models/quorbs/DamageBehaviorModels.h"
#include "util/MatchRandom.h"

namespace simulation {

// With what every unit has.
inline Ref<QuorbModel> Usual(Text id, int layer, float health, Array<Text> children, bool isRozu = false) {
    std::vector<Ref<Model>> more;
    more.push_back(Make<DisplayModel>("Display", [&](DisplayModel& m) { m.display = id; }));
    more.push_back(Make<PopEffectModel>("Pop", [](PopEffectModel& m) {
        m.displayAssetId = "Pop";
        m.soundEffectGroupID = "Pops";
    }));
    more.push_back(Make<CreateSoundOnDamageQuorbModel>("Sound"));
    more.push_back(Make<MutationImunityDef>("Immunity", [](MutationImunityDef& m) {
        m.mutationIds = {"Freeze"};
        m.durationScale = m.effectScale = 1;
    }));
    const Ref<QuorbModel> unit = Layer(id, layer, health, children, more);
    unit->isRozu = unit->rotateToFollowPath = isRozu;
    if (isRozu) {
        unit->collisionGroup = Make<CollisionGroupModel>("", [](CollisionGroupModel& m) {
            m.collisionGroup = Array<CollisionGroupModel::CollisionGroupData>(3);
            for (int i = 0; i < 3; ++i) {
                m.collisionGroup.Set(i, MakeRecord<CollisionGroupModel::CollisionGroupData>(
                                            [&](CollisionGroupModel::CollisionGroupData& circle) {
                                                // The centres lie at -20, 0 and 20. With a radius of
                                                // 15 neighbours overlap by 10, and the row reaches
                                                // from -35 to 35.
                                                circle.offset = {0, static_cast<float>(i - 1) * 20, 0};
                                                circle.radius = 15;
                                            })
                                            .Get());
            }
        });
    }
    return unit;
}

// 1,500 units on two tracks, a tenth of the large class.
struct FullTracks {
    MatchRandom random{1};
    SmallMatch match{[](SmallMatch& m) {
        m.map->paths = {Winding("one", 0), Winding("two", 5)};
        // Opened to the end, one Large gives 4 Shells, 8 Greens, 8 Blues and 8 Reds.
        m.SetUnits(
            {Usual("Large", 5, 200, {"Shell", "Shell", "Shell", "Shell"}, true),
             Usual("Shell", 4, 10, {"Green", "Green"}), Usual("Green", 3, 1, {"Blue"}), Usual("Blue", 2, 1, {"Red"}),
             Usual("Red", 1, 1, {}),
             Usual("Cluster", 2, 1, {"Red", "Red", "Red", "Red", "Red", "Red", "Red", "Red", "Red", "Red", "Red"})});
    }};

    explicit FullTracks(float speed) {
        for (QuorbModel* unit : match.game->quorbs) unit->SetSpeed(speed);
        match.sim.SandboxModifyHealth(1e9f);
        match.sim.map->spawner->SetSandbox(true);
        Fill();
    }
    void Fill() {
        // Starts at the number of units already there, so a later call only tops up: from 1,493 it
        // adds seven Shells. A first call places 150 Large ones, all on the first track, as
        // multiples of ten are even.
        for (int i = match.sim.factory.GetCount<Quorb>(); i < 1500; ++i) {
            match.Put(match.game->GetQuorb(i % 10 ? "Shell" : "Large"), static_cast<float>(random.NextDouble()) * 1700,
                      i % 2);
        }
    }
};

}  // namespace simulation
