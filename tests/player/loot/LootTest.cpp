/*
 * Takes loot from its text form, in which entries are joined by '#', through reading, conversion
 * and granting to the display of what was won. LootSet::Deserialize turns text into entries,
 * Convert merges them, opens packs and random draws and fills in a missing tower, and Apply books
 * the result on the player's profile. The tests stop at different points of this path: some
 * compare the text written back, others look at the profile, the events and the log. Conversion
 * depends on what the profile already owns, so a test that needs an owned item sets it first.
 */
#include <set>

#include "host/Call.h"
#include "host/Stores.h"
#include "player/PlayerTest.h"
#include "player/loot/LootSet.h"

namespace player {
namespace {

using testing::ElementsAre;

class Loot : public PlayerTest {
protected:
    // Convert puts the given tower where an entry names none, so "TowerXP:5" with IceVezado
    // becomes "TowerXP:IceVezado,5".
    std::string Converted(std::string_view text, Text tower = "") {
        return LootSet::Deserialize(text).Convert(context, tower).Serialize();
    }
    // Walks the whole path of a gift without choosing a tower. The source passed here reaches
    // listeners as the text "gifting".
    void Grant(std::string_view text) { LootSet::Deserialize(text).Convert(context).Apply(context, LootFrom::gifting); }
};

TEST_F(Loot, TextIsReadAndWrittenBack) {
    // Left is what is read, right what is written back. Kinds and badge names depend on case, so
    // "vezadomoney:5" and "RaceBadge:silver" are dropped, as are amounts that are zero, negative
    // or too large for an int. Left-out values are written with their defaults: one power, one
    // insta tower, seed -1. Badge 7 has a name and becomes Bronze, while 9 stays a number. A tier
    // that isn't a digit counts as 0, so 3x0 becomes 300, but two digits are too few and the entry
    // goes.
    const std::pair<const char*, const char*> cases[] = {
        {" VezadoMoney : +100 #", "VezadoMoney:100"},
        {"VezadoMoney:abc#Trophy:3", "Trophy:3"},
        {"vezadomoney:5#BaseQuantity:1#Base#Trophy#Trophy:99999999999#Trophy:0#Power:RoadSpikes,-1000", ""},
        {"Power:RozuMine:2", "Power:RozuMine,1"},
        {"InstaTower:DartVezado,200", "InstaVezado:DartVezado,200,1"},
        {"InstaVezado:DartVezado,3x0,2#InstaVezado:DartVezado,30", "InstaVezado:DartVezado,300,2"},
        {"RaceBadge:Silver#RaceBadge:silver#RaceBadge:7,3#RaceBadge:9",
         "RaceBadge:Silver,1#RaceBadge:Bronze,3#RaceBadge:9,1"},
        {"RandomPower:Best#RandomPower:Attack,2", "RandomPower:Attack,2"},
        {"TowerXP:BombShooter,500#TowerXP:500,BombShooter#TowerXP:5",
         "TowerXP:BombShooter,500#TowerXP:BombShooter,500#TowerXP:,5"},
        {"RandomInstaVezado:3,2#RandomInstaVezado:1,1,IceVezado,7",
         "RandomInstaVezado:3,2,,-1#RandomInstaVezado:1,1,IceVezado,7"},
        {"DoubleCashMode#HeroBooster:1#BigQuorbsMode:#SmallQuorbsMode",
         "DoubleCashMode:#HeroBooster:#BigQuorbsMode:#SmallQuorbsMode:"},
        {"InstaRank:5#FullTowerUnlock#CollectionEvent:2", "InstaRank:5#FullTowerUnlock:#CollectionEvent:2"},
        {"PowersPacks:1#InstaVezadoPacks:2#KnowledgePoints:1", "PowersPacks:1#InstaVezadoPacks:2#KnowledgePoints:1"},
    };
    for (const auto& [text, written] : cases) {
        EXPECT_EQ(LootSet::Deserialize(text).Serialize(), written) << text;
        // Written text must be a fixed point: reading it again may neither lose nor change an
        // entry.
        EXPECT_EQ(LootSet::Deserialize(written).Serialize(), written);
    }
    // One message each, because the bad entries are gone from the written text and the second
    // reading has nothing to report.
    EXPECT_EQ(log.CountOf("Invalid loot type Assets.Scripts.Models.Store.Loot.vezadomoneyLoot"), 1);
    EXPECT_EQ(log.CountOf("Malformed Loot Reward data: VezadoMoney:abc"), 1);
    EXPECT_EQ(log.CountOf("Can't parse first tier: x"), 1);
}

// The host has no game data, so it has a list of its own of what can be given.
TEST_F(Loot, AHostSendsWhatCanBeRead) {
    // The host is stricter than the reader: a trailing '#' or a HeroBooster can be read, yet is
    // refused here.
    const struct {
        const char* text;
        bool isSent;
    } cases[] = {
        {"VezadoMoney:500", true},
        {"Trophy:1#KnowledgePoints:2#CollectionEvent:3#InstaRank:20#PowersPacks:1#InstaVezadoPacks:1", true},
        {"BigQuorbsMode#SmallQuorbsMode#DoubleCashMode#FullTowerUnlock:DartVezado", true},
        {"InstaVezado:DartVezado,000#Power:RoadSpikes,3#RaceBadge:Silver#TowerXP:DartVezado,500", true},
        {"RandomInstaVezado:3,1#RandomPower:Best,2", true},
        {"Nonsense:5", false},
        {"vezadomoney:5", false},
        {"VezadoMoney", false},
        {"VezadoMoney:much", false},
        {"VezadoMoney:0", false},
        {"VezadoMoney:5#", false},
        {"Power:", false},
        {"RandomPower:Best", false},
        {"RaceBadge:Gold", false},
        {"HeroBooster", false},  // which gives nothing
    };
    for (const auto& [text, isSent] : cases) {
        const LootSet loot = LootSet::Deserialize(text);
        // Six parts have five '#', so the set must hold 5 + 1 entries. Fewer would mean that the
        // host lets through something the player's reader drops.
        if (isSent) EXPECT_EQ(std::ssize(loot), std::ranges::count(std::string_view(text), '#') + 1) << text;
        if (isSent) EXPECT_NO_THROW(host::CheckLoot(text)) << text;
        else EXPECT_THROW(host::CheckLoot(text), host::Refusal) << text;
    }
}

TEST_F(Loot, ConvertingMergesOpensAndFillsIn) {
    // Already owning this mode makes BigQuorbsMode convert to nothing, while SmallQuorbsMode
    // stays.
    profile.unlockedBigQuorbs = true;
    // Equal money entries merge at the place of the first, 100 + 50 = 150, and a sum of
    // 4,000,000,000 stops at the largest int instead of wrapping. TowerXP entries stay apart even
    // for the same tower. Two billion random powers come out as 1000, which bounds the work of
    // drawing them.
    const std::pair<const char*, const char*> cases[] = {
        {"VezadoMoney:100#Trophy:1#VezadoMoney:50", "VezadoMoney:150#Trophy:1"},
        {"VezadoMoney:2000000000#VezadoMoney:2000000000", "VezadoMoney:2147483647"},
        {"TowerXP:5#TowerXP:5#InstaVezado:,100", "TowerXP:IceVezado,5#TowerXP:IceVezado,5#InstaVezado:IceVezado,100,1"},
        {"BigQuorbsMode#SmallQuorbsMode#CollectionEvent:5", "SmallQuorbsMode:"},
        {"FullTowerUnlock:#FullTowerUnlock:Nobody", "FullTowerUnlock:IceVezado"},
        {"PowersPacks:3#InstaVezadoPacks:1", "Power:RoadSpikes,2"},  // one contains itself, the other is missing
        {"RandomPower:Attack,2000000000", "Power:RoadSpikes,1000"},
        // Seed 5 first draws 84035, which is 3 modulo the four towers.
        {"RandomInstaVezado:2,1,,5", "InstaVezado:TackShooter,020,1"},
    };
    for (const auto& [text, converted] : cases) EXPECT_EQ(Converted(text, "IceVezado"), converted) << text;

    // A thousand draws leave two entries because equal powers are merged. With a chance of 0.7 the
    // spread is the root of 1000 * 0.7 * 0.3, about 14.5, so a tolerance of 60 is some four times
    // that and a chance failure is very rare.
    const LootSet best = LootSet::Deserialize("RandomPower:Best,1000").Convert(context);
    ASSERT_EQ(best.size(), 2u);
    for (const auto& drawn : best.FindAllLootByType<PowerLoot>()) {
        EXPECT_NEAR(drawn->quantity, drawn->power == "CashDrop" ? 700 : 300, 60);
    }
    EXPECT_TRUE(best.FindAllLootByType<BaseQuantityLoot>().empty());
}

TEST_F(Loot, RandomTowersDifferUnlessASeedFixesThem) {
    // Converts the same text 50 times and counts the distinct results; the set swallows repeats.
    const auto kinds = [&](const char* text) {
        std::set<std::string> drawn;
        for (int i = 0; i < 50; ++i) drawn.insert(Converted(text, "IceVezado"));
        return drawn.size();
    };
    // One tier can lie on any of three paths, hence exactly three results. Tier 3 has more
    // combinations, and a given seed repeats the same draw.
    EXPECT_EQ(kinds("RandomInstaVezado:1,1,DartVezado"), 3u);
    EXPECT_GT(kinds("RandomInstaVezado:3,1,DartVezado"), 10u);
    EXPECT_EQ(kinds("RandomInstaVezado:3,1,DartVezado,7"), 1u);
}

TEST_F(Loot, AddingToACopyLeavesTheOriginalAlone) {
    const LootSet original = LootSet::Deserialize("VezadoMoney:5");
    LootSet copy = original;
    // Entries are reached through pointers, so a merge that changed a shared entry in place would
    // turn the original's 5 into 6 as well.
    copy.AddVezadoMoney(1);
    EXPECT_EQ(original.GetVezadoMoney(), 5);
    EXPECT_EQ(copy.GetVezadoMoney(), 6);
}

TEST_F(Loot, EachKindReachesTheProfile) {
    int instaReports = 0;
    Text source;
    const auto instas = context.events.getInstaVezado.Connect([&](Text, Tiers, LootFrom) { ++instaReports; });
    const auto money = context.events.gainVezadoMoney.Connect([&](float, Text from) { source = from; });
    Grant(
        "VezadoMoney:250#Trophy:3#KnowledgePoints:2#Power:CashDrop,4#InstaVezado:DartVezado,200,2000000000#"
        "RaceBadge:Silver,2#TowerXP:IceVezado,70#DoubleCashMode#BigQuorbsMode#FullTowerUnlock:IceVezado");

    // Silver is slot 6 of the medal data, just before Bronze, which is 7 in the text.
    EXPECT_THAT((std::vector{profile.vezadoMoney, profile.trophies, profile.knowledgePoints, profile.raceMedalData[6],
                             profile.towerXp["IceVezado"]}),
                ElementsAre(250, 3, 2, 2, 70));
    EXPECT_TRUE(profile.newKnowledgePoints && profile.purchase.purchasedDoubleCashMode && profile.unlockedBigQuorbs);
    EXPECT_EQ(player.GetPowerUseCount("CashDrop"), 4);
    EXPECT_EQ(player.GetNumberOfInstaTowers(), 2'000'000'000);
    // The two billion towers are booked in full, but the event stops after 1000 reports, so
    // listeners aren't called two billion times.
    EXPECT_EQ(instaReports, 1000);
    EXPECT_EQ(source, "gifting");
    EXPECT_THAT(profile.acquiredUpgrades, ElementsAre("IceVezado0", "IceVezado1", "IceVezado2", "IceVezado3"));
}

TEST_F(Loot, ARankBringsAllOnTheWayOnce) {
    // The table ends at rank 6, so 7 gives nothing, and neither does 0. The first 5 lifts the
    // player from rank 1 and brings the rewards on the way; the second 5 and the 3 find the player
    // already there.
    Grant("InstaRank:7#InstaRank:0#InstaRank:5#InstaRank:5#InstaRank:3");
    EXPECT_EQ(profile.Rank(), 5);
    EXPECT_EQ(profile.xp, 400);
    EXPECT_EQ(profile.vezadoMoney, 150);
    EXPECT_EQ(profile.KnowledgePoints(), 1);
    EXPECT_THAT(profile.unlockedTowers, ElementsAre("DartVezado", "IceVezado"));
    EXPECT_THAT(profile.unlockedHeroes, ElementsAre("Ferrin", "Second"));
}

TEST_F(Loot, HowItIsShown) {
    // The file has to exist before LoadLanguage reads it. One key ends in a stray byte order mark
    // and must still be found as the title of the packs.
    device.home.Write("content/texts/English.txt",
                      "Loot.Base.Description,x{0}\nDartVezado,Darts\n"
                      "Loot.PowerPacks.Title\ufeff,Pack\nLoot.BaseAdd.Description,+{0}");
    context.texts.LoadLanguage("English");
    LootSet set = LootSet::Deserialize(
        "Trophy:1200#TowerXP:5#InstaVezado:DartVezado,201,3#PowersPacks:1#HeroBooster#RaceBadge:Silver,2#KnowledgePoints:1");
    // Takes out the TowerXP and the HeroBooster, so five of the seven entries remain.
    set.RemoveHiddenLoot();
    std::vector<std::string> shown;
    for (const auto& loot : set) {
        shown.push_back(loot->GetTitle(context) + "|" + loot->GetMinDescription(context) + "|" +
                        loot->GetIcon(context).asset.CString());
    }
    // Each line is title, short description and icon. Knowledge points have no title in the texts,
    // so their key is shown instead.
    EXPECT_THAT(shown, ElementsAre("Trophies|1,200|trophyIcon", "Darts|2-0-1\nx3|", "Pack||powerPacksIcon",
                                   "|x2|raceBadgeIcons", "Loot.KnowledgePoints.Title|+1|knowledgePointsIcon"));
}

}  // namespace
}  // namespace player
