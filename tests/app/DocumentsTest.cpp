#include <gmock/gmock.h>

#include "engine/TestStage.h"
#include "engine/assets/Assets.h"

namespace app {
namespace {

TEST(Documents, EverySceneAndEveryDisplayAssetLoads) {
    const engine::Assets assets(ASSET_FOLDER);
    engine::Stage stage({.documents = "content", .assets = &assets});
    engine::xml::Faults faults;
    stage.GetDocuments().CheckAll(faults);
    for (const std::string& fault : faults.Lines()) ADD_FAILURE() << fault;
    EXPECT_TRUE(stage.GetDocuments().HasScene("Gallery"));
}

}  // namespace
}  // namespace app
