// What `content check` says of the mistakes that people make: each in one line, where it was written.

#include <fmt/core.h>

#include "ContentFolder.h"

namespace designer {
namespace {

struct Mistake {
    const char *file, *right, *wrong, *told;
    bool isToldThere = true;  // in that line
};

class Rules : public ContentFolder {
protected:
    // Into a copy of the game, all at once: none may hide another.
    void Make(std::span<const Mistake> mistakes) {
        fs::remove_all(folder);
        fs::copy("content", folder, fs::copy_options::recursive);
        std::vector<std::string> expected;
        for (const auto& [file, right, wrong, told, isToldThere] : mistakes) {
            std::string text = util::ReadText(folder / file);
            const std::size_t at = text.find(right);
            ASSERT_NE(at, text.npos) << right;
            const auto line = std::count(text.begin(), text.begin() + at + 1, '\n') + 1;
            expected.push_back(isToldThere ? fmt::format("{}:{}: {}", file, line, told) : told);
            Write(file, text.replace(at, std::string_view(right).size(), wrong));
        }
        EXPECT_EQ(Run({"check", folder}), 1);
        for (const std::string& told : expected) EXPECT_THAT(err, HasSubstr(told));
        EXPECT_EQ(std::ranges::count(err, '\n'), std::ssize(mistakes)) << err;
    }
};

TEST_F(Rules, TellWhatCannotBeRead) {
    constexpr struct {
        const char *file, *text, *told;
    } mistakes[] = {
        {"game/a.xml", "<document>\n<Tower></document>", "a.xml:2: </document> stands where <Tower> of line 2 ends"},
        {"game/a.xml", "<document>\n<!-- \xE4 --></document>", "a.xml:2: this is not UTF-8"},
        {"game/a.xml", "<document>\n<Towr/></document>",
         "a.xml:2: there is no component or template 'Towr': did you mean 'Tower'?"},
        {"game/a.xml", "<document><Tower rnge='1'/></document>", "Tower has no field 'rnge': did you mean 'range'?"},
        {"game/a.xml", "<document><Weapon rate='0.8s'/></document>", "a number stands alone, without 's'"},
        {"game/a.xml", "<document><Weapon rate='pace*2'/></document>", "nothing is called 'pace' here"},
        {"game/a.xml", "<document><Weapon projectile='Pea'/></document>", "there is no Projectile 'Pea'"},
        {"game/a.txt", "", "game/a.txt: nobody reads this: files in game/ end in .xml"},
        {"towers/a.xml", "<document/>", "towers/a.xml: nobody reads this: documents stand in art"},
        {"texts/a.txt", "A,B", "texts/a.txt: nobody reads this: texts stand in the folder of their language"},
        {"scenes/A.xml", "<document><include file='b.xml'/><Labl/></document>", "there is no file 'b.xml'"},
        {"scenes/A.xml", "<document><Labl/></document>", "there is no class or template 'Labl': did you mean 'Label'?"},
        {"scenes/A.xml", "<document>\n<Button clik='Popup.Open'/></document>", "A.xml:2: Button has no field 'clik'"},
        {"scenes/A.xml", "<document><style name='Lead' size='9'/><Label style='Led'/></document>",
         "there is no style 'Led': did you mean 'Lead'?"},
        {"scenes/A.xml", "<document><Button click='Popup.OKClick'/></document>", "Popup has AnimStateEnd, OKClicked"},
        {"display/a.xml", "<document><SpriteRenderer resource='Generated/Assets/B' sprite='Pea'/></document>",
         "'Pea' is not a sprite"},
        {"display/a.xml", "<document><Famly id='Pea'/></document>", "nothing can show 'Famly'"},
        {"art/a.svg", "<svg xmlns='http://www.w3.org/2000/svg'>\n<g data-sprite='A' class='goold'/></svg>",
         "a.svg:2: there is no class 'goold'"},
        {"sounds/b.txt", "Sounds/Hum\n    synth 0.1 sine 440 hipass 200\n", "has a word that is no effect"},
    };
    for (const auto& [file, text, told] : mistakes) {
        Write(file, text);
        EXPECT_EQ(Run({"check", folder}), 1);
        EXPECT_THAT(err, HasSubstr(told)) << text;
        EXPECT_EQ(std::ranges::count(err, '\n'), 1) << err;
        fs::remove(folder / file);
    }
}

TEST_F(Rules, TellWhatTheGameCannotBeMadeWith) {
    constexpr Mistake mistakes[] = {
        {"game/towers/DartVezado.xml", "<include file=\"game/common/parts.xml\"/>", "",
         "there is no component or template 'Bustle': write <include file=\"game/common/", false},
        {"game/towers/TackShooter.xml", "<Faster by=\"1.35\"/>", "<Faster bye=\"1.35\"/>", "Faster needs 'by'"},
        {"scenes/progression/AchievementsUI.xml", "<include file=\"ui/common.xml\"/>", "",
         ": write <include file=\"ui/common.xml\"/>, which has it", false},
        {"scenes/menus/MainMenu.xml", "icon=\"book\"", "icon=\"bok\"",
         "Image.sprite: 'bok' is not a sprite: did you mean 'book'?"},
        {"scenes/settings/HotkeysUI.xml", "<with.HotkeysScreen ", "<with.HotkeyScreen ",
         "there is no class or template 'HotkeyScreen': did you mean 'HotkeysScreen'?"},
        {"ui/controls.xml", "<Label name=\"text\" style=\"Heading Light\"",
         "<Lable name=\"text\" style=\"Heading Light\"",
         "there is no class or template 'Lable': did you mean 'Label'?"},
    };
    Make(mistakes);
}

TEST_F(Rules, TellWhatTheBuiltTowersLack) {
    constexpr Mistake mistakes[] = {
        {"game/towers/VezadoVillage.xml", " discountMultiplier=\"0.08\"", "", "DiscountZone has no discountMultiplier"},
        {"game/towers/BombShooter.xml", "<with.SingleEmission/>", "", "a Weapon needs an emission", false},
        {"game/towers/DartVezado.xml", "<Set on=\"Projectile\" pierce=\"x+1\"/>", "<Set on=\"Weapon\" rate=\"x-0.1\"/>",
         "Weapon rate depends on the order in which the first two tiers are bought", false},
        {"game/towers/TackShooter.xml", "<Faster by=\"1.1\"/>", "<Set on=\"Weapon\" rate=\"x-0.1\"/>",
         "rate=\"x-0.1\" stays as it is when upgrades change 'pace'"},
    };
    Make(mistakes);
}

TEST_F(Rules, TellWhatAMatchWouldRunWithoutAWord) {
    constexpr Mistake mistakes[] = {
        {"game/shop.xml", " VezadoVillage", "", "nobody can buy 'VezadoVillage'", false},
        {"game/heroes/TamGrubble.xml", "<Skins of=\"TamGrubble\" price=\"7000\"/>", "", "a hero needs one default skin",
         false},
        {"game/towers/Druid.xml", " cost=\"", " cost=\"-", "a tower needs a cost above 0"},
        {"game/towers/BombShooter.xml", "rate=\"pace\"", "rate=\"800\"", "a weapon needs a rate above 0"},
        {"game/towers/TackShooter.xml", "<Faster by=\"1.35\"/>", "<Faster by=\"-1.35\"/>",
         "a weapon needs a rate above 0"},
        {"game/towers/VezadoVillage.xml", "discountMultiplier=\"0.08\"", "discountMultiplier=\"8\"",
         "the multiplier is a share: 0.05 is 5 %"},
        {"game/towers/DartVezado.xml", "<with.Aims/>", "", "this attack never turns to its target", false},
        {"game/towers/DartVezado.xml", "range=\"reach*1.4\"", "range=\"reach/2\"", "this shot ends after "},
        {"game/towers/DartVezado.xml", " animationState=\"1\"", "", "the tower stands still"},
        {"game/towers/DartVezado.xml", " display=\"Shots/Dart\"", "", "nobody sees this shot"},
        {"game/towers/SpikeFactory.xml", "<Feat name=\"Spore Carpet\"", "<Feat name=\"Forage\"",
         "the displayName 'Forage' is taken at "},
        {"game/knowledge/Heroes.xml", "targetNames=\"Arrow,", "targetNames=\"Arow,",
         "there is no shot or other object whose name ends in 'Arow': did you mean 'Arrow'?"},
        {"game/modes.xml", "name=\"Clicks\"", "name=\"Click\"", "the game needs the Mod 'Clicks': is it this 'Click'?"},
        {"texts/English/towers.txt", "\nWide Brush,", "\nWide Brush;", "this is not key,value"},
    };
    Make(mistakes);
}

TEST_F(Rules, TellWhatIsNotFound) {
    constexpr Mistake mistakes[] = {
        {"game/towers/DartVezado.xml", "<Set on=\"Quill\" pierce=\"x+6\"", "<Set on=\"Quil\" pierce=\"x+6\"",
         "'Quil' matches nothing: did you mean 'Quill'?"},
        {"scenes/progression/AchievementsUI.xml", "tally=\"count/value\"", "tally=\"cuont/value\"",
         "AchievementsScreen.tally: 'cuont/value' is not the name of an object"},
    };
    Make(mistakes);
}

TEST_F(Rules, TellTheCauseAndNotWhatFollows) {
    constexpr Mistake mistakes[] = {
        // Upgrades change this damage, too.
        {"game/towers/DartVezado.xml", "<with.Hurts damage=\"sting\" type=\"Sharp\"/>", "",
         "this shot does nothing to whom it hits", false},
        // Another shot refers to what this adds.
        {"game/towers/DartVezado.xml", "to=\"Attack\"", "to=\"Atack\"", "'Atack' matches nothing: did you mean"},
        {"game/towers/BombShooter.xml", "<Burst", "<Object><with.Freeze lifespan=\"3\"/></Object><Burst",
         "nothing gathers this Freeze here"},
    };
    for (const Mistake& mistake : mistakes) Make({&mistake, 1});
}

TEST_F(Rules, TellWhatIsMissingElsewhere) {
    constexpr Mistake mistakes[] = {
        {"game/towers/DartVezado.xml", "pierce=\"x+1\"", "pierce=\"x\"", "this upgrade changes nothing", false},
        {"game/towers/DartVezado.xml", "\"Shots/QuillBallGreat\"", "\"Shots/QuilBallGreat\"",
         "there is no picture 'Shots/QuilBallGreat': did you mean 'Shots/QuillBallGreat'?"},
        {"game/towers/DartVezado.xml", "\"Sounds/AbilityRally", "\"Sounds/AbilityRaly",
         "there is no sound 'Sounds/AbilityRaly': did you mean 'Sounds/AbilityRally'?"},
        {"game/ranks.xml", "Hero:Blastorvale,MM:50", "Tower:Magic MM:50", "'Tower:MagicMM:50' is no reward of a rank"},
        {"game/ranks.xml", "Tower:Primary", "MM:50", "Primary towers are locked at first, and the ranks unlock", false},
        {"game/achievements.xml", "VezadoMoney:400#", "VezadoMony:400#",
         "'VezadoMony:400#RandomInstaVezado:4,1' is no"},
        {"scenes/menus/MainMenu.xml", "key=\"XP\"", "key=\"XPs\"",
         "there is no English text 'XPs': did you mean 'XP'?"},
        {"scenes/menus/MainMenu.xml", "(SettingsUI)", "(SetingsUI)", "there is no screen 'SetingsUI'"},
        {"scenes/menus/MainMenu.xml", " click=\"HomeScreen.ShowQuit\"", "", "nobody hears a click on this button"},
        {"scenes/progression/AchievementsUI.xml", " back=\"UiScreen.CloseAndTransitionToSeq(HomeScreen)\"", "",
         "this screen has no way back"},
        {"scenes/progression/AchievementsUI.xml", " fit=\"true\"", "", "a list that scrolls needs fit=\"true\""},
        {"scenes/settings/HotkeysUI.xml", "key=\"", "text=\"", "players of all languages would read"},
        {"texts/English/towers.txt", "\nWide Brush,Wide Brush",
         "\nWide Brush,An Exceedingly Wide Brush for Painting Walls",
         "'Wide Brush' is too long for the upgrade's button"},
        {"texts/German/towers.txt", "\nPungent Mix,", "\n//", "'Pungent Mix' is not in German", false},
        {"texts/German/menus.txt", "{0}", "{1}", "'Unlock at level' has other {0} places than in English"},
        {"settings/daily.xml", "<Challenge difficulty=\"Medium\"", "<Challenge difficulty=\"Midium\"",
         "there is no difficulty 'Midium': did you mean 'Medium'?", false},
        {"settings/calendar.xml", "everyDays=\"7\" days=\"4\"", "everyDays=\"7\" days=\"8\"",
         "race-0000 is not over when race-0001 begins"},
    };
    Make(mistakes);
    EXPECT_EQ(Run({"build", folder, data}), 0) << "the game goes on meanwhile";
}

}  // namespace
}  // namespace designer
