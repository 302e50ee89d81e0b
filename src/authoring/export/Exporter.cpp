/*
 * Builds the game model from the project's components and hands it out only if nothing was
 * refused. Export first works out every component, then GatherTables fills the tables by class
 * name, and ListBuffs adds buff indicators that other definitions hold. ListBuffs has to come
 * after GatherTables, since it starts from the indicators already gathered.
 */
#include "authoring/export/Exporter.h"

#include <fmt/core.h>

#include <set>

#include "authoring/cascade/Project.h"
#include "authoring/components/Conversions.h"
#include "authoring/export/ModelStore.h"
#include "models/display/DisplayModels.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/game/SimulationBehaviorModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/maps/MapModels.h"
#include "models/mods/ModModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/skins/SkinModels.h"
#include "models/towers/TowerModel.h"

namespace authoring {
namespace {

template <class T>
Array<T> ToArray(const std::vector<Ref<T>>& definitions) {
    Array<T> array(static_cast<int>(definitions.size()));
    for (int i = 0; i < array.Length(); ++i) array.Set(i, definitions[i].Get());
    return array;
}

enum class Names { Unique, MayRepeat };

// Replaces `into` with the definitions of one class, in the project's order. Disabled components,
// and those that yield no such definition, are passed over. A second definition of the same name
// still enters the table, but its refusal keeps Export from returning the game.
template <class T>
void Gather(Project& project, std::string_view className, Array<T>& into, Names names = Names::Unique) {
    std::vector<Ref<T>> definitions;
    std::set<std::string_view> seen;
    for (CascadingItem* item : project.All(className)) {
        const Ref<T> definition = item->enabled ? item->DefAs<T>() : nullptr;
        if (!definition) continue;
        definitions.push_back(definition);
        if (names == Names::Unique && !seen.insert(definition->name).second)
            item->Refuse(fmt::format("there is another {} '{}'", className,
                                     (item->id != "" ? item->id : definition->name).View()));
    }
    into = ToArray(definitions);
}

// The shop may list a tower before it is written; `content check` refuses that.
Array<TowerDetailsModel> WithoutMissingTowers(const Array<TowerDetailsModel>& entries, const GameModel& game) {
    return entries.Without([&](const TowerDetailsModel* entry) { return !game.GetTowerWithName(entry->towerId); });
}

// What stands at the root of the game data, as far as documents say it.
void GatherTables(Project& project, GameModel& game) {
    // One store serves all documents, so that towers of the same name are found across them.
    ModelStore store;
    for (const auto& document : project.documents) store.Load(*document);
    game.towers = ToArray(store.towers);
    game.upgrades = ToArray(store.upgrades);
    Gather(project, "AnyQuorb", game.quorbs);
    Gather(project, "Difficulty", game.difficultyModels);
    Gather(project, "RoundSet", game.roundSets);
    Gather(project, "FreeplayQuorbGroup", game.freeplayGroups, Names::MayRepeat);
    Gather(project, "KnowledgeSet", game.knowledgeSets);
    Gather(project, "RankInfo", game.rankInfo);
    Gather(project, "Power", game.powers);
    Gather(project, "Achievement", game.achievementModels);
    Gather(project, "ShopTowerDetails", game.towerSet);
    Gather(project, "HeroDetails", game.heroSet);
    // This asks the game for its towers, so game.towers must be filled by now.
    game.towerSet = WithoutMissingTowers(game.towerSet, game);
    game.heroSet = WithoutMissingTowers(game.heroSet, game);
    Gather(project, "Mod", game.mods);
    Gather(project, "StoreProduct", game.products);
    Gather(project, "TowerTierRestriction", game.towerTierRestrictions, Names::MayRepeat);
    Gather(project, "Skin", game.skins);
    Gather(project, "CoopPlayerIndicator", game.coopPlayerIndicators, Names::MayRepeat);
    Gather(project, "BuffIndicator", game.buffIndicatorModels);

    // The game takes one arrow, the first. Without any, the model keeps what it had.
    Array<TrackArrowModel> arrows;
    Gather(project, "TrackArrow", arrows);
    if (arrows.Length() > 0) game.trackArrowModel = arrows[0];
}

// The panel of buffs shows only the icons that this table lists. A definition that gives a buff holds its indicator,
// often where no walk from the root comes, so the components are asked.
void ListBuffs(Project& project, GameModel& game) {
    std::set<std::string_view> listed;
    for (const BuffIndicatorModel* buff : game.buffIndicatorModels) listed.insert(buff->iconName + buff->buffName);
    // A definition is asked for once per class and pair of icon and buff name; the first such
    // component answers for the rest.
    std::set<std::pair<const ItemClass*, std::string_view>> asked;
    for (CascadingItem* item : project.Everything()) {
        const bool namesIcon = item->type.FieldIndex("buffIconName") >= 0;
        if (!item->wasRead || (!namesIcon && !item->Is("LeakDangerAttackSpeed"))) continue;
        // A class without the icon field has the empty key, and so is asked just once.
        const Text key = namesIcon ? item->String("buffIconName") + item->String("buffLocsName") : Text();
        if (!asked.emplace(&item->type, key).second) continue;
        const Ref<Model> giver = item->DefAs<Model>();
        BuffIndicatorModel* buff = giver ? giver->GetChild<BuffIndicatorModel>() : nullptr;
        // The name is entered last, so that an indicator without an icon does not take up an
        // entry. The table gets a clone, and the giver keeps its own.
        if (buff && !buff->iconName.IsNullOrEmpty() && listed.insert(buff->iconName + buff->buffName).second)
            game.buffIndicatorModels = AddElementToArray(game.buffIndicatorModels, Clone(*buff));
    }
}

}  // namespace

Ref<GameModel> Export(Project& project) {
    // The results are dropped: the calls are there so that components no table uses are worked out
    // too, before the verdict below.
    for (CascadingItem* item : project.Everything()) {
        item->Parent();
        for (int i = 0; i < static_cast<int>(item->slots.size()); ++i) item->Calculated(i);
    }
    const Ref<GameModel> game = Make<GameModel>("", [&](GameModel& m) {
        GatherTables(project, m);
        ListBuffs(project, m);
    });
    // Read only after the gathering, which refuses repeated names.
    return project.faults.refused.IsEmpty() ? game : nullptr;
}

}  // namespace authoring
