/*
 * Checks how amounts of money become text in the grouped, exact and plain forms.
 */
#include "widgets/CashText.h"

#include <gtest/gtest.h>

namespace widgets {
namespace {

TEST(CashText, PricesAreRoundedAndBalancesCutAlsoBeyondThirtyTwoBits) {
    using enum CashForm;
    // Plain cuts the fraction, drops the sign of what becomes zero and stops at nine quintillion,
    // which still fits a signed 64-bit integer.
    const std::tuple<double, CashForm, const char*> cases[] = {
        {1234.5, grouped, "$1,235"}, {1234.5, exact, "$1234.5"},           {1234.9, plain, "$1234"},
        {-0.5, plain, "$0"},         {5000000000.7, plain, "$5000000000"}, {1e300, plain, "$9000000000000000000"},
    };
    for (const auto& [amount, form, text] : cases) EXPECT_EQ(CashText(amount, form), text);
}

}  // namespace
}  // namespace widgets
