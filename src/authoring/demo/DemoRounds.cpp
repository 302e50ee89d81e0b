/*
 * Turns two constant tables, one of fixed rounds and one of freeplay groups, into models. Both
 * describe a group with the same small struct and pass it through Units, so seconds become ticks
 * in one place. Units are given by id, and an id must be spelled just as DemoUnits.cpp puts it
 * together, with the suffixes in the order Regrow, Fortified, Camo. Nothing here checks the
 * spelling.
 */
#include <string>
#include <vector>

#include "authoring/demo/DemoData.h"
#include "models/rounds/RoundModels.h"

namespace authoring {
namespace {

struct Group {
    const char* unit;
    int count;
    // Groups of a round may overlap: in the third round the blues start at 6 while the reds go on
    // until 12.
    float start, end;  // seconds
};
using Round = std::vector<Group>;

// The position of a row gives the round its number, so a row put in between renumbers all that
// follow. The vectors are filled at program start, so DemoRounds must not be called from a static
// initialiser of another file.
const Round kRounds[] = {
    {{"Red", 14, 0, 14}},
    {{"Red", 26, 0, 16}},
    {{"Red", 20, 0, 12}, {"Blue", 5, 6, 12}},
    {{"Red", 26, 0, 14}, {"Blue", 14, 8, 18}},
    {{"Blue", 26, 0, 14}, {"Red", 8, 10, 14}},
    {{"Blue", 14, 0, 8}, {"Green", 5, 8, 14}, {"Red", 14, 12, 18}},
    {{"Red", 20, 0, 8}, {"Blue", 20, 4, 14}, {"Green", 6, 12, 18}},
    {{"Blue", 20, 0, 10}, {"Green", 14, 6, 18}},
    {{"Green", 28, 0, 18}},
    {{"Blue", 60, 0, 26}, {"RedCamo", 6, 20, 26}},

    {{"Green", 14, 0, 8}, {"Yellow", 4, 6, 12}, {"BlueRegrow", 8, 10, 18}},
    {{"Yellow", 10, 0, 10}, {"Green", 16, 4, 16}},
    {{"Blue", 50, 0, 18}, {"Green", 24, 8, 22}},
    {{"Red", 40, 0, 8}, {"Yellow", 12, 8, 20}, {"GreenRegrow", 8, 14, 22}},
    {{"Yellow", 12, 0, 8}, {"GreenCamo", 8, 6, 14}, {"Pink", 4, 12, 18}},
    {{"Green", 40, 0, 18}, {"Yellow", 10, 10, 20}},
    {{"YellowRegrow", 12, 0, 12}, {"Yellow", 10, 6, 14}},
    {{"Green", 60, 0, 22}, {"Pink", 6, 14, 22}},
    {{"YellowRegrow", 8, 0, 6}, {"Pink", 14, 6, 18}, {"Green", 20, 10, 20}},
    {{"Lead", 3, 0, 10}, {"Yellow", 20, 6, 18}},

    {{"Pink", 20, 0, 14}, {"YellowCamo", 8, 8, 18}},
    {{"Lead", 8, 0, 14}, {"Pink", 12, 10, 20}},
    {{"Yellow", 30, 0, 14}, {"PinkRegrow", 10, 8, 18}},
    {{"Pink", 26, 0, 16}, {"LeadCamo", 2, 10, 18}},
    {{"YellowRegrow", 30, 0, 16}, {"Lead", 8, 10, 20}},
    {{"Pink", 40, 0, 18}, {"Ceramic", 2, 16, 20}},
    {{"Red", 90, 0, 14}, {"Blue", 60, 4, 18}, {"Green", 45, 8, 22}, {"Yellow", 40, 12, 26}},
    {{"Lead", 18, 0, 14}, {"Ceramic", 5, 10, 20}},
    {{"PinkRegrow", 40, 0, 18}, {"PinkCamo", 12, 10, 20}},
    {{"Ceramic", 12, 0, 18}, {"LeadFortified", 6, 12, 20}},

    {{"Pink", 60, 0, 18}, {"Ceramic", 10, 8, 22}},
    {{"LeadRegrow", 22, 0, 14}, {"Ceramic", 14, 8, 22}},
    {{"PinkCamo", 44, 0, 16}, {"Yellow", 80, 4, 20}},
    {{"Ceramic", 22, 0, 22}, {"Pink", 50, 6, 20}},
    {{"Lead", 36, 0, 16}, {"CeramicRegrow", 12, 8, 22}, {"Pink", 50, 10, 24}},
    {{"Pink", 120, 0, 24}, {"Ceramic", 18, 10, 26}},
    {{"Ceramic", 26, 0, 20}, {"CeramicCamo", 10, 10, 22}, {"LeadFortified", 20, 4, 20}},
    {{"Ceramic", 40, 0, 24}, {"PinkRegrow", 50, 6, 24}},
    {{"CeramicFortified", 18, 0, 20}, {"Pink", 80, 6, 26}, {"Lead", 30, 10, 26}},
    {{"Rozu", 3, 0, 14}, {"Ceramic", 24, 8, 28}},
};

Ref<QuorbGroupModel> Units(const Group& group) {
    return Make<QuorbGroupModel>("", [&](QuorbGroupModel& m) {
        m.quorb = group.unit;
        m.count = group.count;
        // The blues of the third round, from 6 to 12 seconds, get ticks 360 to 720.
        m.start = group.start * 60;  // ticks
        m.end = group.end * 60;
    });
}

// What made-up rounds are put together from. Some modes have no others.
struct FreeplayPlan {
    Group group;
    int firstRound, lastRound;
};
constexpr int kForEver = 99999;
// The ranges overlap, so several plans cover one round: round 28 has Green, YellowRegrow, Yellow,
// Pink, Lead and Ceramic to draw on. Past round 35 only the plans with kForEver are left.
constexpr FreeplayPlan kFreeplay[] = {
    {{"Red", 12, 0, 8}, 1, 20},
    {{"Blue", 10, 0, 6}, 1, 25},
    {{"Green", 8, 0, 6}, 5, 30},
    {{"YellowRegrow", 8, 0, 6}, 10, 35},
    {{"Yellow", 30, 0, 6}, 15, kForEver},
    {{"Pink", 40, 0, 8}, 20, kForEver},
    {{"Lead", 20, 0, 8}, 22, kForEver},
    {{"Ceramic", 8, 0, 8}, 26, kForEver},
    {{"CeramicRegrow", 10, 0, 8}, 34, kForEver},
    {{"CeramicFortifiedCamo", 12, 0, 10}, 41, kForEver},
    {{"Rozu", 1, 0, 0}, 40, kForEver},
    {{"Rozu", 3, 0, 8}, 46, kForEver},
    {{"RozuFortified", 2, 0, 8}, 50, kForEver},
    {{"RozuFortified", 8, 0, 16}, 60, kForEver},
};

}  // namespace

Ref<RoundSetModel> DemoRounds() {
    return Make<RoundSetModel>("DefaultRoundSet", [](RoundSetModel& m) {
        m.sceneName = "DefaultRoundSet";
        m.rounds = Array<RoundModel>(static_cast<int>(std::size(kRounds)));
        for (int i = 0; i < m.rounds.Length(); ++i) {
            // Names count from 1 and the table from 0, so kRounds[0] becomes round "1".
            m.rounds.Set(i, Make<RoundModel>(std::to_string(i + 1), [&](RoundModel& round) {
                                for (const Group& group : kRounds[i])
                                    round.groups = round.groups.With(Units(group).Get());
                            }).Get());
        }
    });
}

Array<FreeplayQuorbGroupModel> DemoFreeplayGroups() {
    Array<FreeplayQuorbGroupModel> groups(0);
    for (const FreeplayPlan& plan : kFreeplay) {
        // Named after the unit alone, so names repeat: Rozu and RozuFortified each come twice,
        // with different bounds and counts. A name doesn't tell one group from another.
        groups = groups.With(Make<FreeplayQuorbGroupModel>(plan.group.unit, [&](FreeplayQuorbGroupModel& m) {
                                 m.bounds = {RoundBounds{plan.firstRound, plan.lastRound}};
                                 m.group = Units(plan.group);
                             }).Get());
    }
    return groups;
}

}  // namespace authoring
