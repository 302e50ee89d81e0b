/*
 * Checks the conversions between numbers and text: general and grouped output, strict parsing, the
 * two ways of splitting at commas, and race positions and times. The group separator is state
 * shared by all callers of ToGrouped, so the test that changes it also puts it back.
 */
#include "util/TextFormat.h"

#include <gtest/gtest.h>

namespace util {
namespace {

TEST(TextFormat, GeneralNumbers) {
    // Floats are written with seven significant digits: 123456.789 becomes 123456.8, and a number
    // with eight digits before the point switches to an exponent. On the small side 0.0001 is
    // still written out. Negative zero loses its sign.
    const std::pair<float, const char*> cases[] = {
        {20, "20"},
        {0.1f, "0.1"},
        {-0.0f, "0"},
        {650.5f, "650.5"},
        {123456.789f, "123456.8"},
        {9999999, "9999999"},
        {12345678, "1.234568E+07"},
        {0.0001f, "0.0001"},
        {0.00001f, "1E-05"},
        {-1.5f, "-1.5"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(ToGeneral(value), text);
    // The double sum is 0.30000000000000004, so the last digits have to be rounded away.
    EXPECT_EQ(ToGeneral(0.1 + 0.2), "0.3");
}

TEST(TextFormat, GroupedNumbers) {
    // Halves round away from zero here, and rounding comes before grouping, as 999.5 gains a digit
    // and with it a separator. What rounds to zero has no minus sign.
    const std::pair<double, const char*> cases[] = {
        {0, "0"},
        {-0.4, "0"},
        {2.5, "3"},
        {999, "999"},
        {999.5, "1,000"},
        {-1234.4, "-1,234"},
        {1234567, "1,234,567"},
        {1e15, "1,000,000,000,000,000"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(ToGrouped(value), text);
    SetGroupSeparator("\u202f");
    EXPECT_EQ(ToGrouped(1000000), "1\u202f000\u202f000");
    // Without this, later output in the same process would keep the other separator.
    SetGroupSeparator(",");
}

TEST(TextFormat, ReadsNumbersBack) {
    EXPECT_EQ(ParseNumber<int>(" -42 "), -42);
    EXPECT_EQ(ParseNumber<int>("+007"), 7);
    EXPECT_EQ(ParseNumber<std::int64_t>("637134336000000000"), 637134336000000000);
    EXPECT_EQ(ParseNumber<float>("1.234568E+07"), 12345680.0f);
    EXPECT_EQ(ParseNumber<float>("0.1"), 0.1f);
    // The whole text has to be one number. A value one above INT32_MAX is refused, not held at the
    // limit as in TruncToInt.
    for (const char* text : {"", " ", "x", "1x", "1 2", "+-1", "2147483648", "1.5"}) {
        EXPECT_EQ(ParseNumber<int>(text), std::nullopt) << text;
    }
    EXPECT_EQ(ParseNumber<float>("1,5"), std::nullopt);
}

TEST(TextFormat, CommaLists) {
    // Blanks vanish even inside an entry, so "c d" becomes "cd", and empty entries are dropped.
    EXPECT_EQ(CommaSeperatedListToStringArray(" a, b,,c d"), (std::vector<Text>{"a", "b", "cd"}));
    for (Text none : {Text(), Text(""), Text(",,,"), Text(" , ")})
        EXPECT_TRUE(CommaSeperatedListToStringArray(none).empty());
    // The plain split keeps blanks and empty parts: three commas give four parts, and an empty
    // text gives one empty part.
    EXPECT_EQ(SplitAtCommas("a, b,,"), (std::vector<Text>{"a", " b", "", ""}));
    EXPECT_EQ(SplitAtCommas(""), std::vector<Text>{""});
}

TEST(TextFormat, RacePositionsAndTimes) {
    // The last two digits decide before the last one does: 111 ends in 11 and takes "th", while
    // 121 takes "st". Zero and negative positions get no ending.
    const std::pair<int, const char*> positions[] = {
        {-3, "-3"},     {0, "0"},       {1, "1st"},     {2, "2nd"},     {3, "3rd"},
        {4, "4th"},     {11, "11th"},   {12, "12th"},   {13, "13th"},   {21, "21st"},
        {102, "102nd"}, {111, "111th"}, {112, "112th"}, {113, "113th"}, {121, "121st"},
    };
    for (const auto& [position, text] : positions) EXPECT_EQ(ToRacePosition(position), text);

    // The argument type chooses the unit: an int is in milliseconds, a float in seconds.
    // Hundredths are cut, so 83.456 seconds show .45 and 59.999 does not become a full minute.
    EXPECT_EQ(ToRaceTimeDisplay(83456), "01:23.45");
    EXPECT_EQ(ToRaceTimeDisplay(59.999f), "00:59.99");
    EXPECT_EQ(ToRaceTimeDisplay(3723456), "01:02:03.45");
    EXPECT_EQ(ToRaceTimeDisplay(90000000), "01:00:00.00");  // a day and an hour
}

}  // namespace
}  // namespace util
