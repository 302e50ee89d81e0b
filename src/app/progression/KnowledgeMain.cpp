/*
 * Runs the library page: it shows how far each book is learnt, switches all knowledge on or off,
 * and sells a reset. Refresh draws the page from the profile and the switch, and runs again after
 * a change of the switch or a completed reset. Opening a book and leaving are ignored while
 * UiScreen is busy.
 */
#include "app/progression/KnowledgeMain.h"

#include <algorithm>

#include "app/menus/Payments.h"
#include "app/menus/UiScreen.h"
#include "app/progression/KnowledgeSkillTree.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "player/KnowledgeHelper.h"
#include "player/profile/ProfileModel.h"
#include "util/TextFormat.h"
#include "widgets/popups/PopupScreen.h"

namespace app {

using player::KnowledgeHelper;

// A book on the shelf.
class KnowledgeSetButton final : public Component {
public:
    COMPONENT(KnowledgeSetButton, Component)

    void Refresh() {
        const KnowledgeHelper knowledge(Context());
        completedTxt->SetText(CompletedText(set));
        // The divisor is at least 1, so a set without items gives 0 and no division by zero. With
        // 3 of 12 learnt the bar is filled to 0.25.
        bar->fill = static_cast<float>(knowledge.GetSetLearntTotal(set)) /
                    static_cast<float>(std::max(knowledge.GetSetTotal(set), 1));
    }

private:
    Text set;
    Weak<Label> completedTxt;
    Weak<Image> bar;
};
DEFINE_COMPONENT(KnowledgeSetButton) { FIELDS(set, completedTxt, bar); }

DEFINE_COMPONENT(KnowledgeMain) {
    FIELDS(books, levelBanner, respecObject, disableToggle, disableTxt, respecCostTxt);
    ACTION(OpenPage);
    ACTION(OnClose);
    ACTION(RespecClicked);
}

void KnowledgeMain::OnWake() {
    Profile().newKnowledgePoints = false;
    respecCostTxt->SetText(util::ToGrouped(KnowledgeHelper(Context()).RespecCost()));
    // Set silently and before Listen, so restoring the switch does not count as a change by the
    // player.
    disableToggle->SetOnSilently(disabledToggleValue);
    Listen(disableToggle->onValueChanged, &KnowledgeMain::DisableToggleValueChanged);
    Refresh();
}

// Here the profile decides, not the remembered switch. SetOn is used and not SetOnSilently, so
// that the listener from OnWake can carry the value into disabledToggleValue.
void KnowledgeMain::ShownFromMainMenu() { disableToggle->SetOn(!Profile().knowledgeDisabled); }

void KnowledgeMain::Refresh() {
    const bool isUnlocked = Profile().rank >= KnowledgeHelper::kUnlockRank;
    levelBanner->SetActive(!isUnlocked);
    disableToggle->SetActive(isUnlocked);
    disableTxt->SetText(GetText(disableToggle->IsOn() ? "All Knowledge On" : "All Knowledge Off"));
    respecObject->SetActive(KnowledgeHelper(Context()).IsRespecOffered());
    for (const Weak<KnowledgeSetButton>& book : books) book->Refresh();
}

void KnowledgeMain::DisableToggleValueChanged(bool isOn) {
    disabledToggleValue = isOn;
    Refresh();
}

void KnowledgeMain::OpenPage(Text set) {
    if (!UiScreen::IsBusy()) OpenKnowledgeTree(GetObject().Require<UiScreen>(), set);
}

void KnowledgeMain::OnClose() {
    if (UiScreen::IsBusy()) return;
    KnowledgeHelper(Context()).SetEnabled(disabledToggleValue);
    GetObject().Require<UiScreen>().CloseAndTransitionToSeq("HomeScreen");
}

void KnowledgeMain::RespecClicked() {
    PopupScreen::instance->ShowPaymentPopup(
        Question("Respec Vezado Knowledge Confirm Title", "Respec Vezado Knowledge Confirm Body", "Respec Button",
                 WhileAlive(this, &Self::ConfirmRespec)),
        KnowledgeHelper(Context()).RespecCost());
}

void KnowledgeMain::ConfirmRespec() {
    KnowledgeHelper knowledge(Context());
    // Offer and price are asked again, as they may have changed while the popup was open. The
    // order matters: Respec runs only if both hold.
    if (knowledge.IsRespecOffered() && CanPay(knowledge.RespecCost()) && knowledge.Respec()) Refresh();
}

}  // namespace app
