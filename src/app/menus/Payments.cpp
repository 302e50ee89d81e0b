#include "app/menus/Payments.h"

#include "app/Names.h"
#include "player/profile/ProfileModel.h"
#include "widgets/popups/PopupScreen.h"

namespace app {

bool CanPay(int price) {
    if (Profile().vezadoMoney >= price) return true;
    PopupScreen::instance->ShowPopup({.title = GetText("kavu_vezadomoney"),
                                      .body = GetText("kavu_needmorevezadomoneyprompt"),
                                      .okString = GetText("OK"),
                                      .background = BackGround::Grey});
    return false;
}

}  // namespace app
