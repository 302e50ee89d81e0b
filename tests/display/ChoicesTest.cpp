/*
 * Checks two kinds of choice: the render quality and asset scale a device gets, and the skin a
 * hero wears. The first is a table in which each row gets its own checks. The second starts a
 * player on a test device and follows one selection through SkinManager, the player and the skin
 * data for the simulation, while a counter listens to the switch signal.
 */
#include <gmock/gmock.h>

#include "display/Quality.h"
#include "display/ShownMatch.h"
#include "display/skins/SkinManager.h"
#include "models/skins/SkinModels.h"
#include "player/TestDevice.h"

namespace display {
namespace {

TEST(QualityTest, DevicesAreSortedByNameAndMemory) {
    struct Case {
        DeviceInfo device;
        RenderQuality quality;
        AssetScale scale;
    };
    for (const Case& one : {Case{{}, RenderQuality::High, AssetScale::Full},
                            {{false, "SAMSUNG SM-G960F", 1024}, RenderQuality::High, AssetScale::Half},
                            {{false, "Huawei P9 Lite", 1536}, RenderQuality::High, AssetScale::Quarter},
                            {{false, "Huawei P9 Lite", 2048}, RenderQuality::High, AssetScale::Half},
                            {{false, "Samsung Other", 4096}, RenderQuality::Low, AssetScale::Half},
                            {{false, "Melon 1", 4096}, RenderQuality::High, AssetScale::Half},
                            {{false, "Acorn 1", 4096}, RenderQuality::Low, AssetScale::Half}}) {
        DeviceQualityCheck quality(one.device);
        // The second call has to displace the first: "Acorn 1" is expected Low although acorn is
        // listed as high here, while "Melon 1" gets High from the later list. Case does not
        // matter, as "Samsung Other" meets samsung.
        quality.AddExtraAndroidSettings({.high = {{"acorn"}}});
        quality.AddExtraAndroidSettings({.high = {{"melon", "1"}}, .low = {{"samsung"}}});
        EXPECT_EQ(quality.SelectRenderQualityForDevice(), one.quality) << one.device.modelName;
        EXPECT_EQ(DeviceScaleCheck(one.device).GetDeviceScale(), one.scale) << one.device.modelName;
    }
}

TEST(SkinManagerTest, TheProfileKeepsTheSelection) {
    async::Loop loop({.virtualClock = true});
    player::TestDevice device;
    device.context.SetModel(&ShownWorld::ShippedGame());
    player::KavuPlayer& player = device.Start();
    player.Profile().primaryHero = "Ferrin";
    SkinManager skins(device.context);
    int switches = 0;
    const util::Connection counting = skins.onHeroSwitched.Connect([&] { ++switches; });

    const std::vector<SkinUiData*> ferrins = skins.GetTowerSkins("Ferrin");
    ASSERT_EQ(ferrins.size(), 2u);
    EXPECT_EQ(&skins.GetSelectedTowerSkin("Ferrin"), ferrins.back());
    EXPECT_EQ(player.GetSelectedTowerSkin("Ferrin"), ferrins.back()->id);
    EXPECT_FALSE(skins.IsUsingCustomSkin() || skins.HasTowerSkinUnlocked("Ferrin"));

    const Text festive = ferrins.front()->id;
    player.UnlockHeroSkin("Ferrin", festive);
    // Counting starts here, so whatever unlocking signalled is left out. The known skin gives the
    // one switch, "Unknown" gives none and leaves festive selected.
    switches = 0;
    skins.SetSelectedNewSkin("Ferrin", festive);
    skins.SetSelectedNewSkin("Ferrin", "Unknown");
    EXPECT_EQ(switches, 1);
    EXPECT_TRUE(skins.IsUsingCustomSkin() && skins.HasTowerSkinUnlocked("Ferrin"));
    EXPECT_EQ(*skins.GetSimSkinData().Find("Ferrin"), festive);

    // For this tower the manager answers with a default skin that borrows the icon of the tower
    // model.
    const models::SkinModel& standIn = *skins.GetSelectedTowerSkin("DartVezado").skinModel;
    EXPECT_TRUE(standIn.isDefaultTowerSkin);
    EXPECT_EQ(standIn.iconPath, ShownWorld::ShippedGame().GetTower("DartVezado")->icon);
}

}  // namespace
}  // namespace display
