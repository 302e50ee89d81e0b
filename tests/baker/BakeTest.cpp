#include "baker/Bake.h"

#include <fmt/core.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sndfile.h>

#include <filesystem>
#include <fstream>

#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/Texture.h"
#include "util/CapturedLog.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace baker {
namespace {

namespace fs = std::filesystem;
using engine::Color;
using engine::Rect;
using testing::HasSubstr;

constexpr Color kRed{1, 0, 0}, kBlue{0, 0, 1};

struct BakeTest : testing::Test {
    BakeTest() {
        Write("art/kit/palette.css",
              "/* two */ .red { fill: #ff0000 } .c-red { color: #ff0000 }\n.blue { fill: #0000ff }");
        Write("art/kit/parts.svg",
              R"(<svg><rect id="bar" width="20" height="10"/><use id="flag" href="#bar" y="-10"/></svg>)");
    }

    void Write(const std::string& name, const std::string& text) { folder.Write("content/" + name, text); }
    void Sheet(const std::string& sprites) {
        Write("art/sheet.svg", "<svg data-unit='10' data-density='1'>\n" + sprites + "</svg>");
    }
    std::vector<std::string> Bake() {
        engine::xml::Faults faults;
        BakeAssets({folder.PathOf("content"), folder.PathOf("cache"), 2}, folder.PathOf("assets"), faults);
        assets = std::make_unique<engine::Assets>(folder.PathOf("assets"));
        return faults.Lines();
    }
    long FilesIn(const std::string& name) const {
        return std::distance(fs::directory_iterator(folder.PathOf(name)), {});
    }

    // At a point in the sprite's own units.
    Color ColorOf(const std::string& name, engine::Vector2 point) const {
        const engine::Sprite& sprite = *assets->FindSprite(name);
        const engine::Vector2 from = point - sprite.bounds.Min();
        const engine::Vector2 uv = sprite.uv.At({from.x / sprite.bounds.width, from.y / sprite.bounds.height});
        const engine::Pixels pixels = sprite.texture->Read();
        return pixels.Get(static_cast<int>(uv.x * pixels.width), static_cast<int>(uv.y * pixels.height));
    }

    std::vector<short> SamplesOf(const std::string& name) const {
        SF_INFO info{};
        SNDFILE* file = sf_open(assets->FindClip(name)->file.c_str(), SFM_READ, &info);
        std::vector<short> samples(info.frames * info.channels);
        sf_readf_short(file, samples.data(), info.frames);
        sf_close(file);
        return samples;
    }

    util::TemporaryFolder folder;
    std::unique_ptr<engine::Assets> assets;
};

TEST_F(BakeTest, TheBrushMovesAnEdgeWithinItsReachAndLeavesWhatLiesOnItAlone) {
    Sheet(R"(<g data-sprite="Ground" data-atlas="own" data-box="0 0 400 100" data-brush="8 40">
        <g class="brushed"><rect class="blue" width="400" height="100"/><rect class="red" width="400" height="30"/></g>
        <rect class="unbrushed red" y="70" width="400" height="30"/></g>)");
    ASSERT_TRUE(Bake().empty());
    const auto redsInRow = [&](float y) {
        int reds = 0;
        for (int x = 0; x < 40; ++x) reds += ColorOf("Ground", {x + 0.05f, -y}) == kRed;
        return reds;
    };
    EXPECT_EQ(redsInRow(2.05f), 40);
    EXPECT_NEAR(redsInRow(2.95f), 20, 14);
    EXPECT_EQ(redsInRow(3.95f), 0);
    EXPECT_EQ(redsInRow(6.95f), 0);
    EXPECT_EQ(redsInRow(7.05f), 40);
}

TEST_F(BakeTest, ASpriteStandsOnItsPivotInUnitsWithTheKitsPartsAndColours) {
    Sheet(R"(<g class="red"><g data-sprite="Flag"><use href="#flag"/><use href="#bar" class="blue"/></g></g>
        <defs><rect id="bar" x="-30" width="30" height="10"/></defs>
        <use data-sprite="Slice" href="#flag" data-box="0 -10 40 10" data-border="1 2 3 4" data-atlas="own"/>)");
    Write("ui/common.xml", "<document/>");
    ASSERT_THAT(Bake(), testing::IsEmpty());

    const Rect bounds = assets->FindSprite("Flag")->bounds;  // with a clear rim of two texels
    EXPECT_NEAR(bounds.Min().Distance({-3.2f, -1.2f}) + bounds.Max().Distance({2.2f, 1.2f}), 0, 1e-4f);
    EXPECT_EQ(ColorOf("Flag", {1, 0.5f}), kRed);  // the kit's #bar, although the sheet has one of its own
    EXPECT_EQ(ColorOf("Flag", {-1, -0.5f}), kBlue);
    EXPECT_EQ(ColorOf("Flag", {-1, 0.5f}), Color::clear);

    const engine::Sprite& slice = *assets->FindSprite("Slice");
    EXPECT_EQ(slice.bounds, (Rect{0, 0, 4, 1}));
    EXPECT_EQ(slice.border, (engine::Insets{0.1f, 0.2f, 0.3f, 0.4f}));
    EXPECT_EQ(slice.texture->Width(), 40);

    EXPECT_EQ(assets->FindColor("red 50%"), kRed.WithAlpha(0.5f));
    EXPECT_EQ(assets->FindColor("red 50"), std::nullopt);
    EXPECT_EQ(assets->ReadFile("ui/common.xml"), "<document/>");
    EXPECT_THROW(assets->ReadFile("../index.txt"), engine::AssetError);
}

TEST_F(BakeTest, ATowerWearsTheColourOfItsSetAndItsIconsTellWhatTheUpgradesGive) {
    Write("art/kit/palette.css", ".primary { fill: #ff0000 } .magic { fill: #0000ff }");
    // Each sign is a bar of its own length.
    Write("art/kit/signs.svg", R"x(<svg><repeat sign="speed power more range ability slow" w="10 20 30 40 50 60">
        <rect id="sign-$(sign)" width="$(w)" height="10"/></repeat></svg>)x");
    Write("game/towers/Pea.xml",
          R"(<document><Family><Helper name="Pod" towerSet="Primary"/><Vezado name="Pea" towerSet="Magic"/>
        <Upgrade path="1" tier="1"><Faster by="2"/></Upgrade>
        <Upgrade path="1" tier="2"><Farther by="2"/><Deeper by="1"/></Upgrade>
        <Upgrade path="2" tier="1"><Farther by="2"/><Faster by="2"/></Upgrade>
        <Upgrade path="2" tier="2"><Faster by="2"/><Add><Feat name="Honey"/></Add></Upgrade>
        <Upgrade path="3" tier="1"><Faster by="2"/><Set on="Pea" radius="9"/></Upgrade>
        <Upgrade path="3" tier="3"><Harder by="2"/><Set on="Damage" damageType="Normal"/></Upgrade>
        <Upgrade path="3" tier="4"><Add to="Weapon"><with.ArcEmission count="3"/></Add></Upgrade></Family></document>)");
    const struct {
        const char *upgrade, *drawn;
        float width;
    } signs[] = {{"tool 1", "slow", 1},  {"tool 2", "", 4},     {"hat 1", "speed", 1},    {"hat 2", "slow", 5},
                 {"back 1", "slow", 6},  {"back 1", "", 2},     {"back 1", "ability", 2}, {"back 2", "more", 3},
                 {"back 3", "range", 2}, {"back 3", "slow", 6}, {"back 4", "range", 3}};
    std::string sheet =
        "<svg data-unit='10' data-density='1'><rect data-sprite='Apron' data-follows='set' width='9' height='9'/>";
    for (const auto& sign : signs)
        sheet += fmt::format("<use data-sprite='{}' href='#sign-{}' data-follows='{}'/>", &sign - signs, sign.drawn,
                             sign.upgrade);
    Write("art/towers/Pea.svg", sheet + "</svg>");
    ASSERT_THAT(Bake(), testing::IsEmpty());
    EXPECT_EQ(ColorOf("Apron", {0.5f, -0.5f}), kBlue);
    for (const auto& sign : signs)
        EXPECT_NEAR(assets->FindSprite(std::to_string(&sign - signs))->bounds.width, sign.width, 0.5f)
            << sign.upgrade << ' ' << sign.drawn;
}

TEST_F(BakeTest, APartThatItsIconsCutOffIsToldOnceWhereItIsDrawn) {
    Write("art/towers/Pea.svg", R"x(<svg data-unit="10" data-density="1">
        <template name="Major"><g id="icon-hat-3"><slot/></g></template>
        <template name="Family"><g data-box="0 0 20 20"><repeat tier="3 4">
          <g data-sprite="Upgrades/Pea/2$(tier)"><use href="#icon-hat-3"/></g></repeat></g></template>
        <Major><rect width="20" height="32"/></Major>
        <Family/></svg>)x");
    EXPECT_THAT(Bake(), testing::ElementsAre(HasSubstr("Pea.svg:5")));
}

TEST_F(BakeTest, ASheetShowsTheSpriteOfAnotherAndEachKeepsItsOwnParts) {
    Write("art/zoo.svg", "<svg><use id='own' href='#bar' class='blue'/><use data-sprite='Zoo/Bar' href='#own'/></svg>");
    Sheet("<use id='own' href='#flag' class='red'/><g data-sprite='Both'><use href='#own'/><use href='#Zoo/Bar'/></g>");
    ASSERT_THAT(Bake(), testing::IsEmpty());
    EXPECT_EQ(ColorOf("Both", {1, 0.5f}), kRed);
    EXPECT_EQ(ColorOf("Both", {1, -0.5f}), kBlue);
}

TEST_F(BakeTest, OnlyWhatAChangeTouchesIsDrawnAgainAndNothingStaleIsLeft) {
    Sheet(R"(<use data-sprite="Red" href="#flag" class="red"/><use data-sprite="Blue" href="#flag" class="blue"/>)");
    Write("old.txt", "old");
    Bake();
    EXPECT_EQ(FilesIn("cache"), 2);

    Write("art/kit/palette.css", ".red { fill: #ff0000 } .blue { fill: #00ffff } .new { fill: #123456 }");
    fs::remove(folder.PathOf("content/old.txt"));
    Bake();
    EXPECT_EQ(FilesIn("cache"), 3);
    EXPECT_EQ(ColorOf("Blue", {1, 0.5f}), (Color{0, 1, 1}));
    EXPECT_EQ(FilesIn("assets/textures"), 1);
    EXPECT_EQ(FilesIn("assets/files"), 0);
}

TEST_F(BakeTest, TheCacheForgetsItsOwnOldEntriesAndNobodyElsesFiles) {
    const std::string entry = "cache/" + util::Fingerprint("unused"), letter = "cache/letter.txt";
    for (const std::string& name : {entry, letter}) {
        folder.Write(name, "old");
        fs::last_write_time(folder.PathOf(name), fs::file_time_type::clock::now() - std::chrono::days(31));
    }
    Bake();
    EXPECT_FALSE(fs::exists(folder.PathOf(entry)));
    EXPECT_TRUE(fs::exists(folder.PathOf(letter)));
}

TEST_F(BakeTest, EveryFaultIsNamedAndTheRestIsMade) {
    Sheet(R"(<use data-sprite="Good" href="#bar"/>
        <use data-sprite="Good" href="#flag"/>
        <use data-sprite="Lost" href="#nothing"/>
        <use data-sprite="Boxed" href="#bar" data-box="1 2 3"/>
        <g data-sprite="Empty"/>
        <image data-sprite="Foreign" href="/etc/passwd"/>
        <rect data-sprite="Huge" width="9000" height="9"/>
        <rect data-sprite="Cut" data-box="0 0 20 20" x="10" width="18" height="9"/>
        <Tower/>)");
    Write("sounds/bad.txt", "Sounds/Bad\n  synth 0.1 sine 440 nonsense\nSounds/Mute loud\n");
    Write("sounds/bad.abc", "% clip Music/Bad\nX:1\nM:4/4\nL:1/4\nK:C\nCDEF|CDE|CDEF|\n");
    EXPECT_THAT(
        Bake(),
        testing::UnorderedElementsAre(
            "art/sheet.svg:3: the sprite 'Good' is already drawn at art/sheet.svg:2: give this one a name of its own",
            "art/sheet.svg:4: there is no part 'nothing'", "art/sheet.svg:5: data-box takes four numbers, not '1 2 3'",
            "art/sheet.svg:6: 'Empty' shows nothing", HasSubstr("sheet.svg:7: a drawing refers only"),
            HasSubstr("sheet.svg:8: 'Huge' would take"),
            "art/sheet.svg:9: 'Cut' is cut off by its frame: it reaches from 10,0 to 28,9, and the frame from 0,0 to "
            "20,20. Draw it smaller, or widen its data-box",
            "art/sheet.svg:10: there is no template 'Tower'",
            HasSubstr("sounds/bad.txt:1: \"synth 0.1 sine 440 nonsense\" has a word that is no effect"),
            "sounds/bad.txt:3: a clip has no setting 'loud'; its layers are indented",
            "sounds/bad.txt:3: 'Sounds/Mute' is silent", HasSubstr("sounds/bad.abc:1: Warning in")));
    EXPECT_THAT(assets->SpriteNames(), testing::ElementsAre("Good"));
}

TEST_F(BakeTest, AFolderWithOtherFilesIsNotTakenOver) {
    engine::xml::Faults faults;
    const std::string content = folder.PathOf("content");
    EXPECT_THROW(BakeAssets({content, folder.PathOf("cache")}, content, faults), std::runtime_error);
    EXPECT_EQ(FilesIn("content/art/kit"), 2);
}

TEST_F(BakeTest, ADamagedTextureIsNamedAndShowsThePlaceholder) {
    Sheet(R"(<use data-sprite="Red" href="#flag" class="red"/>)");
    Bake();
    const std::string path = fs::directory_iterator(folder.PathOf("assets/textures"))->path();
    const util::Bytes sound = util::ReadFile(path);
    const engine::Texture& texture = *assets->FindSprite("Red")->texture;
    const engine::Pixels placeholder = engine::Pixels::Placeholder(texture.Width(), texture.Height());

    // Cut short; far outside the page; a changed texel.
    for (const std::size_t at : {sound.size(), std::size_t{3}, sound.size() - 9}) {
        util::Bytes damaged = sound;
        if (at == sound.size()) damaged.pop_back();
        else damaged[at] ^= 0x55;
        util::ReplaceFile(path, damaged);
        const util::CapturedLog log;
        EXPECT_EQ(texture.Read().bytes, placeholder.bytes);
        EXPECT_EQ(log.CountOf("The picture sheet is damaged"), 1);
    }
    std::ofstream(folder.PathOf("assets/index.txt"), std::ios::app) << "sprite\tHalf\t0\t0\n";
    EXPECT_THROW(engine::Assets{folder.PathOf("assets")}, engine::AssetError);
}

TEST_F(BakeTest, EffectsComeOutEquallyLoudAndWithoutClicks) {
    Write(
        "sounds/a.txt",
        "Faint\n  synth 0.3 square 200 gain -30\nLoud\n  synth 0.3 square 200\n  synth 0.2 square 200\n  then pad 0 1\n"
        "Softer level=-6\n  synth 0.3 square 200\n");
    ASSERT_THAT(Bake(), testing::IsEmpty());
    // A square wave's peak is its loudness: -16 dB.
    for (const auto& [name, peak] : {std::pair{"Faint", 5193}, {"Loud", 5193}, {"Softer", 2603}}) {
        const std::vector<short> samples = SamplesOf(name);
        EXPECT_NEAR(std::ranges::max(samples), peak, 60) << name;
        EXPECT_EQ(samples.front(), 0);
        EXPECT_EQ(samples.back(), 0);
        EXPECT_NEAR(assets->FindClip(name)->seconds, 0.3f, 0.001f);
    }
}

TEST_F(BakeTest, ATuneThatLoopsLastsExactlyItsBarsInEachTempo) {
    Write("sounds/a.abc", "% clip Slow loop\n% clip Fast loop tempo=180\nX:1\nM:3/4\nL:1/4\nQ:1/4=90\nK:C\nCEG|cGz|\n");
    ASSERT_THAT(Bake(), testing::IsEmpty());
    EXPECT_NEAR(assets->FindClip("Slow")->seconds, 4, 0.0001f);
    EXPECT_NEAR(assets->FindClip("Fast")->seconds, 2, 0.0001f);
}

TEST_F(BakeTest, ThePiecesOfAFileShareItsBeginningAndNothingElse) {
    Write(
        "sounds/a.abc",
        "X:1\nM:2/4\nL:1/4\nQ:1/4=120\nK:C\nCE|\n% only Long EG|\n\n% clip Long loop\nGc|eg|\n\n% clip Short loop\nGC|\n"
        "% clip Bad\nGc|C|Gc|\n");
    EXPECT_THAT(Bake(), testing::ElementsAre(HasSubstr("sounds/a.abc:14: Warning in line-char 15-")));
    EXPECT_NEAR(assets->FindClip("Long")->seconds, 4, 0.001);
    EXPECT_NEAR(assets->FindClip("Short")->seconds, 2, 0.001);
}

TEST_F(BakeTest, AContactSheetShowsWhatItIsAskedFor) {
    Write("art/kit/more.css", ".c-ink { color: #000000 } .c-cream { color: #ffffff }");
    Sheet(R"xml(<repeat name="A/1 A/2 B/1"><use data-sprite="$(name)" href="#flag"/></repeat>)xml");
    engine::xml::Faults faults;
    const Bakery bakery{folder.PathOf("content"), folder.PathOf("cache"), 2};
    EXPECT_EQ(DrawContactSheet(bakery, {{"A/"}, 2, "red"}, folder.PathOf("sheet.png"), faults), 2);
    EXPECT_TRUE(faults.IsEmpty());
    EXPECT_GT(fs::file_size(folder.PathOf("sheet.png")), 200u);
}

}  // namespace
}  // namespace baker
