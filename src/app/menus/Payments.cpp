#include "app/menus/Payments.h"

#include "app/Names.h"
#include "player/profile/ProfileModel.h"

namespace app {

bool CanPay(int price, Placement placement) {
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
