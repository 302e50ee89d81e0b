/*
 * Checks that a match survives being written to a save record and restored from it. Save passes
 * each record through JSON text and back, so whatever the text loses is missing from the
 * comparison too. A record is restored either by SingleMatch, which makes a new match from it, or
 * by ExeRestart, which loads it into a running one. The SavedMatch tests share one crowded match,
 * built in SetUp, and inspect, repeat, damage or alter its record; the Saving tests build a small
 * match for a single case each.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fmt/format.h>

#include <map>
#include <set>

#include "TestGame.h"
#include "bridge/handles/MapInteractable.h"
#include "bridge/save/SaveCheck.h"
#include "json/Json.h"
#include "models/powers/PowerModels.h"
#include "models/projectiles/CollisionModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "player/MapSaveDataModel.h"
#include "simulation/attacks/CustomMovementPattern.h"
#include "simulation/behaviors/Bank.h"
#include "simulation/behaviors/Brews.h"
#include "simulation/behaviors/TowerBuffs.h"
#include "simulation/behaviors/VezadoTemple.h"
#include "simulation/match/Simulation.h"
#include "simulation/space/DisplayBehavior.h"
#include "simulation/towers/Tower.h"
#include "util/CapturedLog.h"
#include "util/TextFormat.h"

namespace bridge {
namespace {

using player::MapSaveDataModel;
using player::TowerSaveDataModel;
using testing::HasSubstr;

template <class Behavior>
Behavior& PartOf(const TowerHandle& tower) {
    // The tower must have such a behavior, as the result is dereferenced at once.
    return *Inside(tower).entity->GetBehaviorInDependants<Behavior>();
}

MapSaveDataModel Save(VistaToSimulation& match) {
    return json::Read<MapSaveDataModel>(json::Write(match.GetSaveData(match.GetCurrentRound())));
}

// Finds the first tower of that base id, whatever its upgrades: "EngineerVezado" finds the one
// placed as "EngineerVezado-050". There must be one, since the end of the list would be
// dereferenced otherwise.
TowerSaveDataModel& Saved(MapSaveDataModel& record, Text baseId) {
    return *std::ranges::find(record.placedTowers, baseId, &TowerSaveDataModel::baseId);
}

// As text, with the towers numbered in their order and the cooldowns in whole ticks.
std::string Renumbered(MapSaveDataModel record) {
    // Restored towers may get other ids, so records can only be compared by position. The entry
    // for -1 keeps "no tower" as it is and also makes the numbering start at 1: ids 57, 60 and 71
    // become 1, 2 and 3.
    std::map<int, int> numbers{{-1, -1}};
    // All numbers are given out before any is used, because a tower may refer to one that stands
    // later in the list.
    for (const TowerSaveDataModel& tower : record.placedTowers) numbers.emplace(tower.IdLastSave, numbers.size());
    const std::set<std::string_view> withIds{"SoulboundTowerIds", "PermanentBrewTowers", "Tech Bot Link Id",
                                             "OverclockPermanentTowers"},
        abilities{"Loan", "Soulbind", "Redeploy", "Switch", "Overclock", "Link"};
    for (TowerSaveDataModel& tower : record.placedTowers) {
        tower.IdLastSave = numbers.at(tower.IdLastSave);
        // at throws when the parent is not in the record, so a dangling id cannot pass unnoticed.
        tower.parentTowerId = numbers.at(tower.parentTowerId);
        for (auto& [key, text] : tower.metaData) {
            // The text holds seconds, at 60 ticks each. Rounding removes differences in the last
            // digits: 0.98333 becomes 59.
            if (abilities.contains(key)) text = std::to_string(std::lround(std::stod(text) * 60));
            if (!withIds.contains(key)) continue;
            // The text is emptied while its old content is split, and then rebuilt: with the ids
            // above, "57,71" becomes "#1#3".
            for (const Text id : CommaSeperatedListToStringArray(std::exchange(text, "")))
                text += fmt::format("#{}", numbers.at(std::stoi(id.CString())));
        }
    }
    for (auto& shot : record.placedProjectiles) shot.emittedByTowerId = numbers.at(shot.emittedByTowerId);
    return json::Write(record, {.indented = true});
}

// A match in which every key has something to say.
class SavedMatch : public testing::Test {
protected:
    void SetUp() override {
        BuildTemple();
        Place(*match, "Dart", {-100, -90});
        Place(*match, "City", {-90, -90});
        // The sixteen forms stand in a row, 17 apart, from x = -123 to 132. An empty handle fails
        // the assertion and names its form.
        float x = -140;
        for (const char* form :
             {"Nest", "Orchard", "Dart-200", "Ferrin", "Bank", "Binder", "Plane", "Wood", "Mortar", "HeliPilot",
              "Switcher", "Vizurodor-500", "EngineerVezado-050", "TechBot", "Totem", "Raft"})
            ASSERT_TRUE(towers[form] = Place(*match, form, {x += 17, 40})) << form;
        // The Avenger is placed at a health of 120 and the health lowered only afterwards, so the
        // "120" that HasEveryKey expects can only stem from the time of placing.
        match->SetHealth(120);
        towers["Avenger"] = Place(*match, "Avenger", {0, -50});
        match->SetHealth(110);
        GiveOrders();
        PlayRound(*match);
        match->ResetAbilityCooldowns(false);
        // The second use on the same tower, after the one in GiveOrders. It brings the stacks to
        // the 2 that HasEveryKey expects.
        Use("EngineerVezado-050", towers["Dart-200"]->id());
        PlayRound(*match);
    }

    // Each of the two upgrades takes a Dart beside the temple as its sacrifice, so a new one is
    // placed before each. Both leave their mark in the record, one under Temple_Primary and one
    // under TrueTemple_Primary.
    void BuildTemple() {
        const TowerHandle temple = towers["Temple"] = Place(*match, "SuperVezado-300", {100, -90});
        for (int tier = 4; tier <= 5; ++tier) {
            Place(*match, "Dart", {110, -90});
            bridge::Run(*match, 1);
            temple->Upgrade(0);
        }
        PartOf<VezadoTemple>(temple).ApplyTCBOO();
    }

    void GiveOrders() {
        const int dart = towers["Dart-200"]->id();
        // Makes the abilities ready, as they are used right after their towers were placed.
        match->ResetAbilityCooldowns(false);
        Use("Bank");
        Use("Switcher");
        Use("Binder", dart);
        Use("EngineerVezado-050", dart);
        Use("TechBot", towers["Switcher"]->id());
        PartOf<Bank>(towers["Bank"]).SetCash(333.25f);
        PartOf<RangeUpFromUpgrade>(towers["Avenger"]).SetCount(7);
        PartOf<LoadVizurodorBrewInfo>(towers["Vizurodor-500"]).ApplyToTower(Inside(towers["Avenger"]));
        PartOf<CustomMovementPattern>(towers["Plane"]).SetPath(std::vector<Vector2>{{30, 0}, {0, 30}, {-30, 5}});
        towers["Dart-200"]->SetNextTargetType(true);
        towers["Ferrin"]->hero->PurchaseLevelUp();
        match->ApplyTargetTypeData(towers["Mortar"]->id(), towers["Mortar"]->TargetType(), Vector2{12.5f, -3});
        const int heli = towers["HeliPilot"]->id();
        // The orders for one helicopter do not replace each other: the record must hold the locked
        // position and the patrol points, as well as the cursor set below.
        match->ApplyTargetTypeData(heli, TargetType("LockInPlace"), Vector2{20, 21});
        match->ApplyTargetTypeData(heli, TargetType("PatrolPoints"), std::vector<Vector2>{{1, 2}, {60, 4}});
        match->SetCursor(-33, 44, true, false);
        for (PowerModel* power : match->Model().powers) match->ActivatePower(50, 70, *power);
        // Confirms the objects at both sides of the map. HasEveryKey then expects no active
        // removeables, and ComesBackAndDoesNotDrift expects that a tower fits at (130, 100) after
        // a restore.
        for (const float x : {130, -130})
            std::dynamic_pointer_cast<MapInteractable>(match->GetSelection(x, 100, 1))->OnButtonConfirm();
    }

    void Use(const char* form, CustomInputAnswer choice = {}) {
        const AbilityToSimulation ability = towers[form]->Abilities().at(0);
        // An answer made by default holds its first alternative, index 0, which stands for no
        // choice. A tower's id or any other choice goes the way of custom input.
        if (choice.index() == 0) ability.Activate();
        else ability.ApplyCustomInputData(choice);
    }

    std::unique_ptr<VistaToSimulation> match = SingleMatch();
    // By the form as it was placed, except for "Temple". The plain Darts and the City are not in
    // here. A misspelt name gives no error but adds an empty handle.
    std::map<std::string, TowerHandle> towers;
};

TEST_F(SavedMatch, HasEveryKey) {
    MapSaveDataModel record = Save(*match);
    // Ids are asked of the match instead of written out, since they depend on how many towers came
    // before.
    const auto id = [&](const char* form) { return std::to_string(towers[form]->id()); };
    const struct {
        const char *tower, *key;
        std::string value;  // empty for any
    } cases[] = {
        {"SuperVezado", "Temple_Primary", "100"},
        {"SuperVezado", "TrueTemple_Primary", "100"},
        {"SuperVezado", "DarkTemple", "true"},
        {"Bank", "BankValue", "403.2325"},  // a tenth more, twice
        {"Bank", "LoanAmount"},
        {"Bank", "Loan"},
        {"Binder", "SoulboundTowerIds", id("Dart-200")},
        {"Plane", "Plane Points", "30,0,0,30,-30,5,0,0,0,0,0,0,"},
        {"Plane", "AirUnit Position"},
        {"Plane", "AirUnit Rotation"},
        {"Plane", "AirUnit TimeOnPath"},
        {"Wood", "Spirit Radius"},
        {"Mortar", "Mortar Target Position", "12.5,-3"},
        {"HeliPilot", "HeliPilot FollowTouch Position", "-33,44"},
        {"HeliPilot", "HeliPilot LockInPlace Position", "20,21"},
        {"HeliPilot", "HeliPilot Pursuit Position"},
        {"HeliPilot", "HeliPilot PatrolPoints Points", "1,2,60,4"},
        {"Switcher", "Activate Attack Switch Index 0"},
        {"City", "Vizozodidevo Crates", "10"},  // 100 / 8, and the two that are too many are spread over the ten
        {"City", "Vizozodidevo Crate Cash", "12"},
        {"Vizurodor", "PermanentBrewTowers", id("Avenger")},
        {"TechBot", "Tech Bot Link Id", id("Switcher")},
        {"Totem", "Energising Totem Rounds", "0"},
        {"Avenger", "Life Based Attack Speed From", "120"},
        {"Avenger", "Range Ups", "7"},
        {"Raft", "CreatedArea0", "2"},
        {"Raft", "CreatedArea1", "2"},
        {"EngineerVezado", "OverclockPermanentTowers", id("Dart-200")},
        {"EngineerVezado", "OverclockPermanentTowerStacks", "2"},
    };
    for (const auto& c : cases) {
        const std::string* value = Saved(record, c.tower).metaData.Find(c.key);
        ASSERT_TRUE(value) << c.key;
        if (!c.value.empty()) EXPECT_EQ(*value, c.value) << c.key;
    }
    // Two rounds have been played. The record counts from one and GetCurrentRound from zero, so
    // the match itself says 2.
    EXPECT_EQ(record.round, 3);
    EXPECT_EQ(Saved(record, "Ferrin").heroId, "Ferrin 2");
    EXPECT_EQ(Saved(record, "Sentry").parentTowerId, towers["Nest"]->id());
    // The Bank still stands, and its loan is kept in its own metaData.
    EXPECT_TRUE(record.imfLoanAmounts.IsEmpty());
    EXPECT_TRUE(record.activeRemoveablesByName.empty());
    // Two shots come from powers; that there are more than two in all proves that shots of towers
    // are saved as well.
    EXPECT_EQ(std::ranges::count(record.placedProjectiles, true, &player::ProjectileSaveDataModel::power), 2);
    EXPECT_GT(record.placedProjectiles.size(), 2u);
}

TEST_F(SavedMatch, ComesBackAndDoesNotDrift) {
    const MapSaveDataModel first = Save(*match);
    MapSaveDataModel record = first;
    for (int time = 1; time <= 10; ++time) {
        // Each record is made from the match that the previous one restored, but compared with the
        // very first. A small error would thus add up over ten restores instead of hiding in each
        // step.
        record = Save(*SingleMatch(&record));
        ASSERT_EQ(Renumbered(record), Renumbered(first)) << "restore " << time;
    }

    // Lasting buffs are in no field of the record.
    const auto buffs = [](const TowerHandle& tower) {
        std::multiset<std::string_view> ids;
        for (const TimedMutator* held : tower->GetSimTower()->GetMutators())
            if (held->removeAt < 0 || held->removeAt > 1000) ids.insert(held->mutator->id);
        return ids;
    };
    // Taken before the restart, because the old towers are replaced by it.
    std::vector<std::pair<Ref<TowerModel>, std::multiset<std::string_view>>> before;
    for (const auto& [form, tower] : towers) before.emplace_back(tower->Root(), buffs(tower));
    match->ExeRestart(&record);
    for (const auto& [root, held] : before) {
        // The search takes the first tower of a base id. The plain Darts from SetUp must therefore
        // be gone, or "Dart" would not find the Dart-200.
        const TowerHandle after = match->GetFirstTowerWithBaseID(root->baseId, kLocalPlayer);
        // This compares references, not contents. The temple is excepted because its model is a
        // copy made for it alone, and is checked by its values below.
        if (root->baseId != "SuperVezado") EXPECT_EQ(after->Root(), root) << root->name.View();
        EXPECT_EQ(buffs(after), held) << root->name.View();
    }
    const Ref<TowerModel> temple = match->GetFirstTowerWithBaseID("SuperVezado", kLocalPlayer)->Root();  // its own copy
    EXPECT_EQ(temple->name, "SuperVezado-500");
    EXPECT_EQ(temple->GetDescendant<ProjectileModel>()->pierce, 22);  // 2, and 10 for each sacrifice
    EXPECT_TRUE(match->CanPlaceTowerAt(130, 100, *match->Model().GetTower("Dart")));
    PlayRound(*match);
    EXPECT_EQ(match->GetCurrentRound(), 3);
    // The restored Nest already has its Sentry, and the round just played must not add a second
    // one.
    EXPECT_EQ(std::ranges::count(Save(*match).placedTowers, Text("Sentry"), &TowerSaveDataModel::baseId), 1);
}

TEST_F(SavedMatch, ThatIsDamagedIsRefusedAndChangesNothing) {
    const MapSaveDataModel sound = Save(*match);
    // Makes a damage that overwrites one metaData text of one tower.
    const auto key = [](const char* tower, const char* name, const char* value) {
        return [=](MapSaveDataModel& r) { Saved(r, tower).metaData[name] = value; };
    };
    // Each damage is paired with a part of the message that must name the place. Pushing back a
    // copy of the first tower, for instance, gives two towers with one id.
    const std::pair<std::function<void(MapSaveDataModel&)>, const char*> cases[] = {
        {[](auto& r) { r = {}; }, "round: 0"},
        {[](auto& r) { r.health = NAN; }, "health: nan"},
        {[](auto& r) { r.players.Clear(); }, "players"},
        {[](auto& r) { r.players[-1].cash = INFINITY; }, "players[-1].cash"},
        {[](auto& r) { r.imfLoanAmounts[7] = 100; }, "imfLoanAmounts"},
        {[](auto& r) { r.placedTowers[3].worth = -5; }, "placedTowers[3].worth"},
        {[](auto& r) { r.placedTowers[1].position.y = 1e30f; }, "placedTowers[1].position"},
        {[](auto& r) { r.placedTowers.push_back(r.placedTowers[0]); }, "another tower has it too"},
        {[](auto& r) { r.placedTowers.resize(6000); }, "placedTowers: 6000 entries"},
        {[](auto& r) { r.placedProjectiles[0].metaData["CashMaximum"] = "NaN"; }, "placedProjectiles[0].metaData"},
        {key("Bank", "BankValue", "Infinity"), "metaData[\"BankValue\"]"},
        {key("Bank", "LoanAmount", "1,5"), "LoanAmount"},
        {key("Bank", "Loan", "soon"), "metaData[\"Loan\"]"},
        {key("Wood", "Spirit Radius", "1E+30"), "Spirit Radius"},
        {key("Plane", "Plane Points", "1,x,"), "Plane Points"},
        {key("Mortar", "Mortar Target Position", "1"), "expected 2 numbers"},
        {key("Switcher", "Activate Attack Switch Index 0", "2"), "from 0 to 1"},
        {key("EngineerVezado", "OverclockPermanentTowerStacks", "0"), "OverclockPermanentTowerStacks"},
    };
    const std::uint64_t before = match->Fingerprint();
    for (const auto& [damage, names] : cases) {
        // A fresh copy for every case, so that a record has one damage only and the message cannot
        // come from an earlier one.
        MapSaveDataModel record = sound;
        damage(record);
        EXPECT_THAT([&] { match->ExeRestart(&record); }, testing::ThrowsMessage<SaveError>(HasSubstr(names)));
    }
    // Compared once after all cases, so a record must be refused before anything of the match is
    // touched. The Bank's old handle shows in addition that its tower was not replaced by an equal
    // one.
    EXPECT_EQ(match->Fingerprint(), before);
    EXPECT_FALSE(towers["Bank"]->IsDestroyed());
}

TEST_F(SavedMatch, OfOtherGameDataKeepsWhatStillFits) {
    MapSaveDataModel record = Save(*match);
    // The worth has to be set first: after the next line no tower answers to "Nest" any more.
    Saved(record, "Nest").worth = 700;
    Saved(record, "Nest").baseId = "Retired";
    // Written with a hyphen here, while the match itself writes "Ferrin 2". Either must give level
    // 2.
    Saved(record, "Ferrin").heroId = "Ferrin-2";
    Saved(record, "Wood").display = "../../etc/passwd";
    Saved(record, "Wood").metaData["Later Key"] = "words";
    Saved(record, "Bank").metaData["BankValue"] = "90000";
    Saved(record, "Bank").metaData["Loan"] = "5000";
    Saved(record, "Dart").metaData["Overclocked For Good"] = "50";
    std::erase_if(record.placedTowers, [](const auto& tower) { return tower.baseId == "EngineerVezado"; });  // sold
    // Without metaData the Mortar has no saved target, and (0, 0) is expected for it below.
    Saved(record, "Mortar").metaData.Clear();

    // The log must exist before the restart to catch its message.
    const CapturedLog log;
    match->ExeRestart(&record);
    const auto tower = [&](Text baseId) { return match->GetFirstTowerWithBaseID(baseId, kLocalPlayer); };
    EXPECT_EQ(log.CountOf("Retired"), 1);
    // A tower of an unknown kind cannot be placed, so its worth of 700 is paid out. It is also the
    // one tower missing from the count below.
    EXPECT_EQ(match->GetCash(), record.players.At(0).value.cash + 700);
    EXPECT_EQ(match->GetActiveTowerCount(), std::ssize(record.placedTowers) - 1);
    EXPECT_EQ(tower("Ferrin")->hero->level(), 2);
    EXPECT_EQ(tower("Wood")->GetSimTower()->display->node.ObjectId(), "Towers/Wood");
    // The 90000 must come back as 5000. The loan's cooldown is likewise held to its total, and the
    // 50 stacks to 3.
    EXPECT_EQ(tower("Bank")->GetBankAmount(), 5000);
    EXPECT_EQ(tower("Bank")->Abilities()[0].CooldownRemaining(), tower("Bank")->Abilities()[0].CooldownTotal());
    EXPECT_EQ(match->GetPermanentOverclockStacks().At(0).value, 3);
    EXPECT_EQ(tower("Mortar")->GetMortarTargetPosition(), Vector2(0, 0));
}

TEST(Saving, TheDebtOfASoldTowerIsStillCollected) {
    auto match = SingleMatch();
    for (const float x : {0, 20}) {
        const AbilityToSimulation loan = Place(*match, "Bank", {x, 40})->Abilities()[0];
        loan.ResetCooldown();
        loan.Activate();
    }
    bridge::Run(*match, 1);
    // Leaves one loan whose Bank is gone and one whose Bank still stands.
    match->SellTower(match->GetAllTowers()[0]->id());
    const double owed = match->GetIMFLoanAmount();
    ASSERT_GT(owed, 1900);

    // Repeated, since a debt that is dropped or counted twice on loading would change the sum with
    // each pass.
    for (int time = 0; time < 3; ++time) {
        const MapSaveDataModel record = Save(*match);
        match = SingleMatch(&record);
        EXPECT_EQ(match->GetIMFLoanAmount(), owed);
    }
    PlayRound(*match);  // pays 100, of which the older loan takes half
    EXPECT_EQ(match->GetIMFLoanAmount(), owed - 50);
}

TEST(Saving, AnAcademyKeepsWhatItLearntFromTowersThatWereSold) {
    // With a teacher, the 10 of extra range must outlast his sale and every restore. Without one,
    // the Bank that is placed later must not teach the Academy when both are restored together.
    for (const bool hasTeacher : {true, false}) {
        auto match = SingleMatch();
        const TowerHandle teacher = hasTeacher ? Place(*match, "Dart", {0, 40}) : nullptr;
        const TowerHandle academy = Place(*match, "Academy", {10, 40});
        const float range = academy->Def()->range;
        EXPECT_EQ(range, academy->Root()->range + (hasTeacher ? 10 : 0));
        if (teacher) match->SellTower(teacher->id());
        Place(*match, "Bank", {20, 40});  // too late to teach it
        for (int time = 0; time < 3; ++time) {
            const MapSaveDataModel record = Save(*match);
            match = SingleMatch(&record);
            EXPECT_EQ(match->GetFirstTowerWithBaseID("Academy", kLocalPlayer)->Def()->range, range);
        }
    }
}

TEST(Saving, ATowerOnTheHookStandsWhereItWasGoing) {
    const auto match = SingleMatch();
    const TowerHandle dart = Place(*match, "Dart", {0, 40}), heli = Place(*match, "HeliPilot", {10, 40});
    match->ResetAbilityCooldowns(false);
    heli->Abilities()[0].ApplyCustomInputData(RedeployCIResultData{dart->id(), {100, -60}});
    // A carried tower is parked at x = -1000. The loop ends when it gets there, or after 600
    // ticks, in which case the next assertion fails.
    for (int tick = 0; tick < 600 && dart->GetSimPosition().x > -999; ++tick) match->Simulate();
    ASSERT_EQ(dart->GetSimPosition().x, -1000);
    // The record has the destination given to the helicopter, not the parking place, as nothing
    // would carry the tower on after a restore.
    EXPECT_EQ(Save(*match).placedTowers[0].position, Vector3(100, -60, 0));
}

TEST(Saving, CashOnItsWayAndATotemThatRanOutAreKept) {
    auto match = SingleMatch();
    const TowerHandle totem = Place(*match, "Totem", {0, 40});
    for (int round = 0; round < 3; ++round) PlayRound(*match);
    ASSERT_EQ(totem->GetEnergisingTotemRoundsLeft(), -1);
    // Read before the 7 are added, so the restored match must have paid them out by itself.
    const double cash = match->GetCash();
    Inside(totem).AddPoppedCash(7);

    const MapSaveDataModel record = Save(*match);
    match = SingleMatch(&record);
    EXPECT_EQ(match->GetCash(), cash + 7);
    // The -1 of a totem that ran out comes back as 0, so it has not gained any new rounds.
    EXPECT_EQ(match->GetAllTowers()[0]->GetEnergisingTotemRoundsLeft(), 0);
}

TEST(Saving, AShotThatStaysIsThatOfItsTowersForm) {
    auto match = SingleMatch();
    Place(*match, "Orchard-100", {0, 40});
    PlayRound(*match);
    MapSaveDataModel record = Save(*match);
    ASSERT_FALSE(record.placedProjectiles.empty());
    // Reads the record by reference, so the second call sees that its towers were removed.
    const auto salvage = [&] {
        match = SingleMatch(&record);
        return match->GetProjectilesToSave().at(0).Def->GetChild<CashModel>()->salvage;
    };
    EXPECT_EQ(salvage(), 0.5f);
    record.placedTowers.clear();  // sold: the first of that name
    // Without its tower the shot cannot tell which form it came from and takes the plain Orchard's
    // model, which has no salvage.
    EXPECT_EQ(salvage(), 0);
}

TEST(Saving, RestoredTowersArriveQuietly) {
    const auto match = SingleMatch();
    const auto shown = [&] {
        std::set<std::string_view> assets;
        for (const DisplayBehavior* display : match->GetDisplayList()) assets.insert(display->node.ObjectId());
        return assets;
    };
    Place(*match, "Herald", {0, 40});
    // First shows that placing the tower does make dust and a sound. Otherwise their absence after
    // the restart would prove nothing.
    ASSERT_THAT(shown(), testing::IsSupersetOf({"Dust", "Glow"}));
    ASSERT_EQ(match->GetAudioTasks().back().assetId, "Thud");

    const MapSaveDataModel record = Save(*match);
    match->ExeRestart(&record);
    // The glow belongs to the standing tower and has to return, while the dust belongs to the act
    // of placing.
    EXPECT_TRUE(shown().contains("Glow"));
    EXPECT_FALSE(shown().contains("Dust"));
    for (const AudioTask& sound : match->GetAudioTasks()) EXPECT_NE(sound.assetId, "Thud");
}

TEST(Saving, AnOldRecordHasItsPlayerAtTheTop) {
    // Cash and hero stand beside the round here, without a list of players, and have to reach the
    // single player all the same.
    const auto record =
        json::Read<MapSaveDataModel>(R"({"version":1,"round":90,"health":40,"cash":650,"primaryHero":"Other"})");
    const auto match = SingleMatch(&record);
    EXPECT_EQ(match->GetCash(), 650);
    EXPECT_EQ(match->GetHero(kSinglePlayer), "Other");
    EXPECT_FALSE(match->HasTowerInventory(*match->Model().GetTower("Ferrin")));
    // Round 90 of the record is 89 when counted from zero. The record has no field for a won
    // match, so matchWon has to be worked out on loading.
    EXPECT_EQ(match->GetCurrentRound(), 89);
    EXPECT_TRUE(match->matchWon);
}

}  // namespace
}  // namespace bridge
