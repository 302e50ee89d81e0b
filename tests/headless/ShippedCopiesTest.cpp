// Many classes forget fields when they are copied: the reach of most supports, the chance of a freeze, the filters of a
// cleanse. A match plays on a copy and every buff makes another, so content that sets such a field, or knowledge that
// changes one, would build and then silently not work.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "authoring/DeepCompare.h"
#include "loader/GameModelLoader.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/knowledge/KnowledgeModels.h"
#include "models/mods/ModModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/SupportModels.h"
#include "models/towers/TowerModel.h"

namespace models {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Losses = std::vector<std::string>;

// But for the child registries, which a copy makes anew.
Losses Differences(const Model& source, const Model& copy) {
    Losses losses;
    authoring::DeepCompare().VisitDifferences(&source, &copy, [&](const authoring::DeepCompare::Difference& found) {
        if (found.path.find("childDependants_") == std::string::npos) {
            losses.push_back(found.path + ": " + found.a + " becomes " + found.b);
        }
        return losses.size() < 10;
    });
    return losses;
}

Losses LostToABuff(const Model& model) { return Differences(model, *model.Clone()); }

class ShippedCopies : public testing::Test {
protected:
    std::vector<Text> AllKnowledge() const {
        std::vector<Text> toggles;
        for (const KnowledgeModel& item : shipped->GetDescendants<KnowledgeModel>()) {
            toggles.insert(toggles.end(), item.mod->toggles.begin(), item.mod->toggles.end());
        }
        return toggles;
    }

    const Ref<GameModel> shipped = loader::GameModelLoader(ASSET_FOLDER "/model.bytes").Load();
};

TEST_F(ShippedCopies, AMatchHasAllThatTheDocumentsSay) {
    shipped->products = nullptr;  // the store's alone
    EXPECT_THAT(Differences(*shipped, *shipped->CreateModded({})), IsEmpty());
}

TEST_F(ShippedCopies, ABuffUndoesNeitherKnowledgeNorTheRulesOfIncome) {
    const std::vector<Text> incomeModes{ModeType::Deflation, ModeType::HalfCash};
    for (const std::vector<Text>& active : {AllKnowledge(), incomeModes, {ModeType::ZEDADA}}) {
        ASSERT_THAT(active, testing::Not(IsEmpty()));
        const Ref<GameModel> match = shipped->CreateModded(active);
        for (const TowerModel* tower : match->towers) ASSERT_THAT(LostToABuff(*tower), IsEmpty()) << tower->name.View();
        for (const QuorbModel* quorb : match->quorbs) ASSERT_THAT(LostToABuff(*quorb), IsEmpty()) << quorb->name.View();
    }
}

TEST(Copies, AForgottenFieldIsNamed) {
    const auto support = Make<VisibilitySupportModel>("Lookout", [](VisibilitySupportModel& m) { m.isGlobal = true; });
    EXPECT_THAT(LostToABuff(*support), ElementsAre(HasSubstr("isGlobal")));
}

}  // namespace
}  // namespace models
