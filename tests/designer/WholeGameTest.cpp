// What `content check` says of the whole game, where much else depends on a mistake.

#include "ContentFolder.h"

namespace designer {
namespace {

// A copy of it, with the code beside it.
class WholeGame : public ContentFolder {
protected:
    WholeGame() {
        fs::copy("content", folder, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
        fs::remove(folder / "game/rounds.xml");
        fs::create_directory_symlink(fs::absolute("src"), root.PathOf("src"));
    }

    void Replace(const std::string& file, std::string_view right, std::string_view wrong) {
        std::string text = util::ReadText(folder / file);
        const std::size_t at = text.find(right);
        ASSERT_NE(at, text.npos) << right;
        Write(file, text.replace(at, right.size(), wrong));
    }
};

struct Mistake {
    const char *file, *right, *wrong, *told;
    int lines = 1;  // with what only follows from it
};
void PrintTo(const Mistake& mistake, std::ostream* out) { *out << mistake.file << ": " << mistake.wrong; }

constexpr Mistake kMistakes[] = {
    {"game/towers/DartVezado.xml", "</Weapon>", "", ": </Attack> stands where <Weapon> of line "},
    {"ui/controls.xml", "</template>", "", ": </document> stands where <template> of line "},
    {"game/towers/DartVezado.xml", "<with.Aims/>", "<with.Aim/>",
     ": there is no component or template 'Aim': did you mean 'Aims'?"},
    {"game/towers/DartVezado.xml", "<with.SingleEmission/>", "", ":11: a Weapon needs an emission"},
    {"game/towers/TackShooter.xml", "rate=\"pace\"", "rate=\"1.2\"",
     ": rate=\"1.2\" stays as it is when upgrades change 'pace'"},
    {"game/towers/TackShooter.xml", "<Faster by=\"1.35\"/>", "<Set on=\"Weapon\" rate=\"x*0.7\"/>",
     ":19: rate=\"x*0.7\" stays as it is when upgrades change 'pace': write <Set on=\"#pace\" value=\"x*0.7\"/>"},
    {"game/towers/IceVezado.xml",
     "<with.RemoveDamageTypeModifier type=\"Sharp\" mutationId=\"Brittle\" lifespan=\"3\" layers=\"sting+1\"/>",
     "<with.DamageOverTime damage=\"1\" interval=\"1\" damageType=\"Cold\"/>",
     ": give it a name, and write <with.AddBehaviorToQuorb behavior=\"…\"/>, which refers to it"},
    {"game/towers/VezadoVevizodav.xml", "<with.TravelTowardsEmitTower ",
     "<with.TravelTowardsEmitTower delayedActivation=\"true\" ", "delayedActivation does nothing: no rule"},
    {"game/towers/DartVezado.xml", "<Upgrade name=\"Barbed Quills\"", "<Upgrade name=\"Barbed, Quills\"",
     ": 'Barbed, Quills' has a comma"},
    {"game/towers/DartVezado.xml", "pierce=\"x+1\"", "pierce=\"+1\"",
     ": pierce=\"+1\" sets it to 1: to add 1, write pierce=\"x+1\""},
    {"game/towers/DartVezado.xml", "<Upgrade name=\"Barbed Quills\"", "<Upgrade name=\"Locked Shed\"",
     "game/towers/MelonFarm.xml:52 is called 'Locked Shed' too: give this one another name"},
    {"game/towers/DartVezado.xml", "<with.SingleEmission/>", "<with.SingleEmission/><!-- \xE4 -->",
     ": this is not UTF-8: save the file as such"},
    {"game/towers/VezadoVillage.xml", "<with.EmissionsPerRound count=\"1\"/>", "", ": this throws cash without end"},
    {"texts/English/towers.txt", "Each quill goes through one more quorb.", "\"Each \"quill\" goes through, too.\"",
     ": the game leaves out \" within a text"},
    {"game/shop.xml", "id=\"Ferrin ", "id=\"MelonFarm ", ": 'MelonFarm' stands in the list of heroes"},
    {"display/towers.xml", "<Family id=\"BombShooter\"", "<Family id=\"MelonFarm\"/><Family id=\"BombShooter\"",
     " already"},
    {"game/towers/DartVezado.xml", "pierce=\"x+1\"", "pierce=\"x\"", ":23: this upgrade changes nothing"},
    {"game/towers/DartVezado.xml", "pierce=\"x+1\"", "pierce=\"x-1\"", ":23: this upgrade makes the tower worse"},
    {"game/towers/DartVezado.xml", "animationState=\"1\"", "", ": the tower stands still when this shoots"},
    {"game/towers/DartVezado.xml", "animationState=\"1\"", "animationState=\"3\"",
     ": no figure has the animationState 3: 1 is an attack, 2 an ability"},
    {"game/towers/VezadoVillage.xml", " discountMultiplier=\"0.08\"", "",
     ": DiscountZone has no discountMultiplier: write one"},
    {"game/towers/VezadoVillage.xml", "<Set on=\"Beat\" multiplier=\"0.75\"", "<RateSupport multiplier=\"0.75\"",
     ": <RateSupport> belongs into an <Add>"},
    {"game/ranks.xml", "Hero:Blastorvale,MM:50", "Tower:Magic MM:50", ": 'Tower:MagicMM:50' is no reward of a rank"},
    {"art/towers/IceVezado.svg", "<Second on=\"hat\"", "<Second on=\"head\"", "the sheet needs a <Second on=\"hat\">"},
    {"art/towers/IceVezado.svg", " thing=\"mitten\"", "", ": First needs 'thing'", 2},
    {"art/icons/abilities.svg", "of=\"feather\"", "of=\"fether\"",
     ": there is no thing 'fether': did you mean 'feather'?"},
    {"scenes/menus/MainMenu.xml", "icon=\"book\"", "icon=\"map\"", "'map' is not a sprite: other buttons have acorn, "},
    {"game/towers/GlueGunner.xml", "\"Wide Brush\"", "\"Wide Brsh\"",
     ":98: there is no text 'Wide Brsh': did you mean 'Wide Brush'?"},
    {"texts/English/towers.txt", "Wide Brush,Wide", "Wide Brush;Wide", ": there is no comma between the two"},
    {"texts/English/towers.txt", "\nWide Brush,Wide Brush", "\nWide Brush,An Exceedingly Wide Brush for Painting Walls",
     "is too long for the tower's panel: shorten it"},
    {"maps/layouts/TownCentre.xml", "<Well ", "<Wel ", ": there is no template 'Wel': did you mean 'Well'?"},
    {"settings/daily.xml", "<Challenge difficulty=\"Medium\"", "<Challenge difficulty=\"Midium\"",  // of 31 puzzles
     ": there is no difficulty 'Midium': did you mean 'Medium'?"},
    {"scenes/progression/AchievementsUI.xml", "<include file=\"ui/common.xml\"/>", "",
     ": there is no style 'Heading': write <include file=\"ui/common.xml\"/>, which has it"},
    {"scenes/progression/AchievementsUI.xml", "heading=\"Achievements Title\"", "", ": MenuScreen needs 'heading'"},
    {"scenes/progression/AchievementsUI.xml", "cell=\"1680 400\" ", "", ": a Grid needs the size of its cells"},
    {"scenes/live/ChallengeEditorPlay.xml", "text=\"As a race\" textStyle=\"Heading Light\"",
     "text=\"As a race\" textStyle=\"Heading\"", "dark on the dark wall: add Light to its textStyle"},
    {"scenes/lobby/CoopTypeSelectUI.xml", "<with.CoopTypeSelectScreen/>", "<with.CoopJoinMatchScreen/>",
     ":9: this screen has a class of its own: write <with.CoopTypeSelectScreen/>"},
    {"scenes/settings/HotkeysUI.xml", "HotkeysScreen.RestoreDefaults", "LanguageScreen.RestoreDefaults",
     ": this screen has the class HotkeysScreen, so write HotkeysScreen.RestoreDefaults"},
    {"scenes/menus/VezadoSelectUI.xml", "<Row name=\"tabs\"", "<Row name=\"sets\"",
     ": the toggles in this group look for 'tabs': write name=\"tabs\"", 2},
    {"ui/controls.xml", "<ScrollView name=\"view\" box=\"r44\"><slot/>",
     "<ScrollView name=\"view\" box=\"r44\"><solt/>", ": <solt> cannot stand here"},
    {"game/towers/SpikeFactory.xml", "<Feat name=\"Spore Carpet\"", "<Feat name=\"Forage\"",
     " has the displayName 'Forage' too: give this one another name"},
    {"texts/German/towers.txt", "\nDruid,Druide", "\nDruid,Kräutergärtner",
     " is too wide for the tiles of towers: shorten it, or write it as two words"},
    {"ui/common.xml", "panels.xml", "panel.xml", ": there is no file 'panel.xml'"},
    {"scenes/settings/HotkeysUI.xml", "<with.HotkeysScreen ", "<with.HotkeyScreen ",
     ": there is no class or template 'HotkeyScreen': did you mean 'HotkeysScreen'?"},
};

// Each is a test of its own, so that they can run side by side: all the game is checked each time.
class OneMistake : public WholeGame, public testing::WithParamInterface<Mistake> {};

TEST_P(OneMistake, GetsOneLine) {
    const Mistake& mistake = GetParam();
    Replace(mistake.file, mistake.right, mistake.wrong);
    EXPECT_EQ(Run({"check", folder}), 1);
    EXPECT_THAT(err, AllOf(testing::StartsWith((folder / mistake.file).string() + ':'), HasSubstr(mistake.told)));
    EXPECT_EQ(std::ranges::count(err, '\n'), mistake.lines) << err;
}
INSTANTIATE_TEST_SUITE_P(Of, OneMistake, testing::ValuesIn(kMistakes));

// Numbers unlike those of all other towers, a text without a translation, and a screen without a way in.
TEST_F(WholeGame, GetsNotesOfWhatMayBeMeant) {
    Replace("game/towers/TackShooter.xml", "reach=\"25", "reach=\"400");
    Replace("game/towers/VezadoVillage.xml", " buffIconName=\"BuffIconPierce\"", "");
    Replace("game/towers/VezadoVillage.xml", "lifespan=\"16\"", "lifespan=\"16000\"");
    Replace("game/towers/VezadoVillage.xml", "BonusCashZone multiplier=\"1.35\"", "BonusCashZone multiplier=\"35\"");
    Replace("game/towers/DartVezado.xml", "speed=\"300\"/>",
            "speed=\"300\"/><with.Knockback mutationId=\"Quill\" lifespan=\"2\" lightMultiplier=\"1\"/>");
    Write("texts/English/own.txt", "Odd One,Odd\n");
    Write("scenes/menus/DiaryUI.xml", "<document/>");
    EXPECT_EQ(Run({"check", folder, "texts", "screens", "oddities"}), 0) << err;
    EXPECT_THAT(out, HasSubstr("TackShooter.xml:5: note: Tower range is 400 here, and "));
    EXPECT_THAT(out,
                HasSubstr("CallToArms lifespan is 16000 here, and 0.1 to 30 in all other places: did you mean 16?"));
    EXPECT_THAT(out, HasSubstr("BonusCashZone multiplier is 35 here, and "));
    EXPECT_THAT(out, HasSubstr("Knockback lifespan is 2 here, and 0.3 in all other places"));
    EXPECT_THAT(out, HasSubstr("VezadoVillage.xml:21: note: PierceSupport has no buffIconName here"));
    EXPECT_THAT(out, AllOf(HasSubstr("own.txt:1: note: 'Odd One' is not in German"),
                           HasSubstr("own.txt:1: note: nothing asks for 'Odd One'"),
                           HasSubstr("DiaryUI.xml:1: note: nothing opens the screen 'DiaryUI'")));
}

// Two short slows in a new tower don't make that of an old one too long.
TEST_F(WholeGame, GetsNoNotesOnOldTowersForANewOne) {
    Replace("game/towers/DartVezado.xml", "speed=\"300\"/>",
            "speed=\"300\"/><with.Slow id=\"a\" mutationId=\"Slow:A\" multiplier=\"0.5\" lifespan=\"0.5\"/>"
            "\n<with.Slow id=\"b\" mutationId=\"Slow:B\" multiplier=\"0.5\" lifespan=\"1\"/>");
    const fs::path added = folder / "game/towers/DartVezado.xml";
    fs::last_write_time(added, fs::last_write_time(added) + std::chrono::hours(1));
    EXPECT_EQ(Run({"check", folder, "oddities"}), 0) << err;
    EXPECT_THAT(out, Not(HasSubstr("Slow lifespan")));
}

// A line that was copied, and only half of it changed.
TEST_F(WholeGame, GetsNotesOfWhatWasCopied) {
    Replace("game/towers/EngineerVezado.xml", "mutatorId=\"OilMist\"", "mutatorId=\"VillageRate\"");
    Replace("game/towers/VezadoVillage.xml", "<Set on=\"Verve\" pierce=\"3\"/>", "<Set on=\"Verve\" pierce=\"1\"/>");
    Replace("game/towers/VezadoVillage.xml", "multiplier=\"0.66\"", "multiplier=\"0.86\"");
    Replace("game/towers/IceVezado.xml", "<Set on=\"Rime\" speedScale=\"0.5\"/>",
            "<Set on=\"Rime\" speedScale=\"0.8\"/>");
    Replace("game/towers/IceVezado.xml", "<Farther by=\"4\"/>", "<Farther by=\"1.2\"/>");
    Replace("game/towers/TackShooter.xml", "<Farther by=\"5\"/>", "<Set on=\"Attack\" range=\"reach*1.2\"/>");
    Replace("game/towers/GlueGunner.xml", "<Aimed name=\"Attack\">", "<Aimed name=\"Attack\" range=\"44\">");
    Replace("game/heroes/Morvatha.xml", "targetProvider=\"RandomPosition\"", "targetProvider=\"RandomPositionBasic\"");
    Replace("game/heroes/Morvatha.xml", "<with.RandomPosition areaType=\"Land\" minDistance=\"12\" maxDistance=\"24\" ",
            "<with.RandomPositionBasic minRadius=\"12\" maxRadius=\"24\"/><!-- ");
    Replace("game/heroes/Morvatha.xml", "pointDistance=\"4\" targetRadius=\"4\"/>", "-->");
    Replace("game/towers/GlueGunner.xml", "<with.AcidPool lifespan=\"0.3\" lifespanIfMisses=\"12\" ", "<!-- ");
    Replace("game/towers/GlueGunner.xml", "radiusIfMisses=\"7\"/>", "-->");
    Replace("game/towers/DartVezado.xml", "rate=\"x*1.35\"", "rate=\"x*2.7\"");
    Replace("game/towers/DartVezado.xml", "speed=\"300\"", "speed=\"30\"");
    Replace("game/towers/DartVezado.xml", "pierce=\"x+12\" radius=\"6\"", "pierce=\"3\" radius=\"6\"");
    Replace("game/towers/IceVezado.xml", "layers=\"sting+1\"", "layers=\"2\"");
    Replace("game/heroes/TamGrubble.xml", "<with.Shows display=\"Effects/Blasts/Stun\" scale=\"2\"/>", "");
    Replace("texts/English/towers.txt", "The glue eats much faster.", "Glue slowly eats through the layers.");
    Replace("texts/English/towers.txt", "Twice the damage, a little less often.", "Better than a Boomerang Vezado.");
    Replace("game/towers/VezadoVillage.xml", "<Farther by=\"8\"/>", "<Farther by=\"8\"/><Harder by=\"1\"/>");
    Replace("game/towers/VezadoVillage.xml", "mutatorId=\"VillagePierce\"", "mutatorId=\"VillageRate\"");
    Replace("texts/English/towers.txt", "\nWide Brush,Wide Brush", "\nWide Brush,Full Bucket");
    Replace("texts/English/towers.txt", "Shoots faster and further.", "For the GlueGunner.");
    Replace("texts/German/towers.txt", "Jeder Schuss beleimt einen Quorb mehr.", "Each shot glues one more quorb.");
    Replace("texts/German/towers.txt", "\nPungent Mix,", "\n//");
    Replace("texts/German/towers.txt", "\nPungent Mix Description,", "\n//");
    EXPECT_EQ(Run({"check", folder, "rules", "texts"}), 0) << err;
    EXPECT_THAT(
        out,
        AllOf(HasSubstr("has the mutatorId 'VillageRate' too: give this one"),
              HasSubstr("these are the seconds from shot to shot, and less is faster"),
              HasSubstr("note: nothing moves this shot, nor ends it"),
              HasSubstr("note: this puts some of them onto the road"), HasSubstr("note: nobody sees what this hits"),
              HasSubstr("note: what comes out of small units is not held back"),
              HasSubstr("note: this misses what walks at the edge of its range: write speed=\"150\"\n"),
              HasSubstr("note: this begins where the shot flies out, and not where it hits"),
              HasSubstr("another help of this tower has the mutatorId 'VillageRate' too"),
              HasSubstr("RateSupport multiplier gets weaker here: it was 0.75, and is 0.86"),
              HasSubstr("SlowQuorbsZone speedScale gets weaker here: it was 0.65, and is 0.8"),
              HasSubstr("this reaches 30, and the circle that a player sees 25: write <Set on=\"#reach\""),
              HasSubstr("the range grows only from 25 to 26.2: a distance is added to it"),
              HasSubstr("GlueGunner.xml:19: note: range=\"44\" stays as it is when upgrades change 'reach'"),
              HasSubstr("note: 'Pungent Mix' has the same text: what is different here?"),
              HasSubstr("note: this speaks of the Boomerang Vezado: is it copied?"),
              HasSubstr("VezadoVillage.xml:26: note: this changes nothing: pierce is '1' already"),
              HasSubstr("VezadoVillage.xml:11: note: this changes nothing: no formula of the tower uses 'sting'"),
              HasSubstr("'Full Bucket' is also the name at "), HasSubstr("players would read 'GlueGunner'"),
              HasSubstr("this is still the English text"), HasSubstr("'Pungent Mix' and others up to line ")));
}

}  // namespace
}  // namespace designer
