/*
 * Builds a small but complete game model in memory, which the player tests use in place of real
 * content, and offers two helpers for looking at files. SmallGame calls one Add function for each
 * part of the model, and these put their entries into its arrays through Append. Some parts refer
 * to others by name, such as ranks, knowledge and loot, so a name that is changed in one place has
 * to be changed in the others.
 */
#include "player/PlayerTest.h"

#include <algorithm>
#include <filesystem>

#include "models/game/CandyEventModels.h"
#include "models/game/Difficulty.h"
#include "models/game/RankInfoModel.h"
#include "models/game/ShopModels.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/mods/GameRuleModModels.h"
#include "models/powers/PowerModels.h"
#include "models/quorbs/PopBehaviorModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/rounds/RoundModels.h"
#include "models/towers/TowerModel.h"
#include "player/files/Container.h"

namespace player {
namespace {

using namespace models;

template <class T, class Added>
void Append(Array<T>& array, const Ref<Added>& added) {
    // AddElementToArray returns the array with the new element, so the result has to be stored
    // back through the reference.
    array = AddElementToArray(array, added);
}

// Every form of one tower is bought with an upgrade called after that form.
void AddTower(GameModel& game, Text baseId, Text towerSet) {
    // A hero has a single form and goes into the list of heroes; a tower has 64 forms and goes
    // into the list of towers.
    const bool isHero = towerSet == "Hero";
    for (int form = 0; form < (isHero ? 1 : 4 * 4 * 4); ++form) {
        // The number of the form is read as three digits to the base of four: form 27 gives 27 /
        // 16 = 1, 27 / 4 % 4 = 2 and 27 % 4 = 3. Form 0 is the tower without upgrades and keeps
        // the bare name.
        const Tiers tiers{form / 16, form / 4 % 4, form % 4};
        const Text name = form == 0 ? baseId : baseId + ("-" + DigitsOf(tiers));
        Append(game.towers, Make<TowerModel>(name, [&](TowerModel& tower) {
                   tower.baseId = baseId;
                   tower.towerSet = towerSet;
                   // The highest of the three tiers counts, so a tower with tiers 1, 2 and 3 is of
                   // tier 3.
                   tower.tier = std::ranges::max(tiers);
                   tower.tiers = {tiers[0], tiers[1], tiers[2]};
                   // The upgrade's name contains the first tier only, so the sixteen forms that
                   // share this tier also share the upgrade.
                   tower.upgrades = {MakeRecord<UpgradePathModel>(
                       [&](UpgradePathModel& path) { path.upgrade = baseId + std::to_string(tiers[0]); })};
               }));
        // The form has just been appended, so it is the last one in the array.
        game.towers[game.towers.Length() - 1]->name = name;
    }
    Append(isHero ? game.heroSet : game.towerSet, Make<TowerDetailsModel>("", [&](TowerDetailsModel& details) {
               details.towerId = baseId;
               details.towerCount = -1;
           }));
}

void AddRanks(GameModel& game) {
    // One rank is made for each string, and another string adds a rank. Rank 1 unlocks nothing and
    // needs no experience; rank 4 needs 300 and unlocks a hero. The third string holds two
    // rewards, separated by a comma.
    const char* const unlocks[] = {"", "Tower:Primary", "MM:100,Knowledge", "Hero:Second", "MM:50", "Knowledge"};
    for (int i = 0; i < std::ssize(unlocks); ++i) {
        Append(game.rankInfo, Make<RankInfoModel>("Rank", [&](RankInfoModel& rank) {
                   rank.rank = i + 1;
                   rank.totalXpNeeded = 100.0f * static_cast<float>(i);
                   rank.levelUnlockString = unlocks[i];
               }));
    }
}

// Wraps a single rule in a mod that is toggled by its own name, so a test can find it or switch it
// on by that name.
Ref<ModModel> Bundle(Text name, const Ref<MutatorModModel>& rule) {
    const Ref<ModModel> bundle = Make<ModModel>(name, [&](ModModel& mod) {
        mod.toggles = {name};
        mod.mutatorMods = {rule};
    });
    bundle->name = name;
    return bundle;
}

Ref<KnowledgeModel> Item(Text id, Array<Text> prerequisites = {}) {
    return Make<KnowledgeModel>("", [&](KnowledgeModel& item) {
        item.id = id;
        item.prerequisites = prerequisites;
    });
}

Ref<KnowledgeTierModel> Tier(int investmentRequired, Array<KnowledgeModel> items) {
    return Make<KnowledgeTierModel>("", [&](KnowledgeTierModel& tier) {
        tier.investmentRequired = investmentRequired;
        tier.items = items;
    });
}

void AddKnowledge(GameModel& game) {
    // The second tier asks for an investment of 3, and its item also for two of the three items in
    // the first tier. Tests can thus meet a locked tier and a missing prerequisite separately.
    Append(game.knowledgeSets, Make<KnowledgeSetModel>("Primary", [](KnowledgeSetModel& set) {
               set.tiers = {Tier(0, {Item("Sharp"), Item("Quick"), Item("Study")}),
                            Tier(3, {Item("Master", {"Sharp", "Quick"})})};
           }));
    Append(game.knowledgeSets,
           Make<KnowledgeSetModel>("Magic", [](KnowledgeSetModel& set) { set.tiers = {Tier(0, {Item("Spark")})}; }));
    // The mod bears the name of the knowledge item Study, which ties the two together. Its list
    // names DartVezado twice, so whoever works through it has to cope with a repeated tower.
    Append(game.mods, Bundle("Study", Make<OnVezadoKnowledgePurchaseModModel>("", [](auto& grant) {
                                 grant.towers = "DartVezado,BombShooter,DartVezado";
                                 grant.xpToAdd = 500;
                             })));
}

void AddUnits(GameModel& game) {
    for (const Text id : {"Red", "RedCamo", "Ceramic", "CeramicCamo", "Lead", "Rozu"}) {
        Append(game.quorbs, Make<QuorbModel>("", [&](QuorbModel& unit) {
                   unit.id = id;
                   unit.speed = 20;
                   unit.maxHealth = 10;
                   unit.isRozu = id == "Rozu";
                   unit.tags = {id};
                   // Rozu alone has children, a Ceramic and a Red, both of which are in this same
                   // list.
                   if (unit.isRozu)
                       Append(unit.behaviors,
                              Make<SpawnChildrenModel>("", [](auto& spawn) { spawn.children = {"Ceramic", "Red"}; }));
               }));
    }
    // The only round sends one Red and then one Lead, each in a group of its own.
    const Ref<RoundModel> round = Make<RoundModel>("", [](RoundModel& made) {
        for (const Text id : {"Red", "Lead"}) {
            Append(made.groups, Make<QuorbGroupModel>("", [&](QuorbGroupModel& group) {
                       group.quorb = id;
                       group.count = 1;
                   }));
        }
    });
    Append(game.roundSets, Make<RoundSetModel>("", [&](RoundSetModel& set) {
               set.sceneName = "Rounds";
               set.rounds = {round};
           }));
}

void AddGoods(GameModel& game) {
    for (const auto& [name, cost] : {std::pair("RoadSpikes", 30), {"CashDrop", 70}, {"Pontoon", 50}}) {
        const Ref<PowerModel> power = Make<PowerModel>(name, [&](PowerModel& made) { made.cost = cost; });
        power->name = name;
        Append(game.powers, power);
    }
    // The loot refers to RoadSpikes, one of the powers added above, and has a second part after
    // the #.
    Append(game.products, Make<ProductModel>("", [](ProductModel& pack) {
               pack.productID = "kavu_powersattackpack";
               pack.loot = "Power:RoadSpikes,2#PowersPacks:1";
           }));
}

}  // namespace

Ref<GameModel> SmallGame() {
    // A new model is built on each call, so a test may alter its own without touching another's.
    // With four towers of 64 forms and a hero it holds 4 * 64 + 1 = 257 tower models.
    return Make<GameModel>("", [](GameModel& game) {
        for (const Text tower : {"DartVezado", "BombShooter", "IceVezado", "TackShooter"})
            AddTower(game, tower, "Primary");
        AddTower(game, "Ferrin", "Hero");
        AddRanks(game);
        AddKnowledge(game);
        AddUnits(game);
        AddGoods(game);
        Append(game.difficultyModels, Make<DifficultyModel>("Easy", [](DifficultyModel& easy) { easy.endRound = 40; }));
        Append(game.mods, Bundle("DailyChallenge", Make<StartingCashModModel>("")));
        Append(game.mods, Bundle("CandyEvent", Make<CandyEventModModel>("", [](CandyEventModModel& candy) {
                                     candy.managerModelHalloween = Make<CandyEventManagerModel>("Halloween");
                                     candy.managerModelEaster = Make<CandyEventManagerModel>("Easter");
                                 })));
    });
}

std::vector<std::string> FilesBelow(const std::string& folder) {
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        // Folders are passed over, so an empty one leaves no trace in the result.
        if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(folder));
    }
    // A directory is walked in no particular order; sorting makes the list fit for comparison.
    std::ranges::sort(files);
    return files;
}

std::string StoredContentOf(std::string_view json, const PasswordGenerator* passwords) {
    const std::unique_ptr<FileWriter> writer = CreateFileWriter(passwords);
    // The text is complete once this call returns. It is then copied out of the writer, which goes
    // away with the function.
    writer->WriteFileContent(json);
    return writer->BaseStream;
}

}  // namespace player
