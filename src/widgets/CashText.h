#pragma once

#include <string>

namespace widgets {

enum class CashForm {
    grouped,  // $1,235: prices, rounded, with the language's separator
    plain,    // $1234: what the player has or gets, cut towards zero
    exact,    // $1234.5
};

std::string CashText(double amount, CashForm form = CashForm::grouped);

}  // namespace widgets
