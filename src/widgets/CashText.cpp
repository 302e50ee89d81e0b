/*
 * Writes an amount of money behind a dollar sign, so a plain -5.9 reads "$-5".
 */
#include "widgets/CashText.h"

#include <algorithm>
#include <cmath>

#include "util/TextFormat.h"

namespace widgets {
namespace {

std::string WholeDigits(double amount) {
    constexpr double kMost = 9e18;  // within 64 bits
    // NaN would pass through the clamp, and casting it is undefined, so it becomes 0 first.
    return std::to_string(std::isnan(amount) ? 0 : static_cast<std::int64_t>(std::clamp(amount, -kMost, kMost)));
}

}  // namespace

std::string CashText(double amount, CashForm form) {
    if (form == CashForm::grouped) return "$" + util::ToGrouped(amount);
    return "$" + (form == CashForm::plain ? WholeDigits(amount) : util::ToGeneral(amount));
}

}  // namespace widgets
