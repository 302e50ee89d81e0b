/*
 * Gives the menus the powers to sell, priced for this player, and checks whether a price can be
 * paid.
 */
#include "app/menus/Payments.h"

#include "app/Names.h"
#include "models/game/GameModel.h"
#include "models/powers/PowerModels.h"
#include "player/profile/ProfileModel.h"

namespace app {

std::vector<util::Ref<models::PowerModel>> PowersForSale() {
    // With knowledge disabled an empty list is passed, so acquired knowledge does not affect the
    // powers.
    return GameData().GetModdedPowers(Profile().knowledgeDisabled ? std::vector<Text>() : Profile().acquiredKnowledge);
}

bool CanPay(int price, Placement placement) {
    // Having exactly the price is enough. Nothing is deducted here; the caller does the spending.
    if (Profile().vezadoMoney >= price) return true;
    PopupScreen::instance->ShowPopup({.placement = placement,
                                      .title = GetText("kavu_vezadomoney"),
                                      .body = GetText("kavu_needmorevezadomoneyprompt"),
                                      .okString = GetText("Ok"),
                                      .cancelString = GetText("Cancel"),
                                      .background = BackGround::Grey});
    return false;
}

}  // namespace app
