/*
 * Checks how json::Read and json::Write turn described types into text and back. Item and Bag name
 * their fields once in Describe, and both directions go by it. The tests cover exact round trips,
 * lenient reading, output styles, the order in which properties are set, and the messages of
 * errors.
 */
#include "json/Json.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "util/DateTime.h"
#include "util/Guid.h"
#include "util/OrderedSet.h"
#include "util/Vectors.h"

namespace {

enum class Size { Small, Big };
// The names stand in the order of the values, so "Big" is read as 1. Writing gives the number, as
// the "size":1 below shows.
std::string_view JsonNames(Size) { return "Small, Big"; }

struct Item {
    int count = 3;
    util::Text name;
    void Describe(json::Fields& f) { FIELDS(count, name); }
};

struct Bag : Item {
    float weight = 0.1f;
    Size size = Size::Small;
    std::optional<std::string> label;
    std::vector<std::shared_ptr<Item>> items;
    // The list starts with an element so that the tests can tell replacing from appending: reading
    // "flags":[] has to leave it empty.
    std::vector<bool> flags{true};
    util::OrderedSet<std::string> tags;
    util::OrderedMap<float, int> rates;
    std::map<int, std::set<int>> groups;
    std::pair<int, bool> pair;
    util::Vector3 place{};
    util::DateTime when;
    util::Guid id;
    json::Value rest;

    void Describe(json::Fields& f) {
        // The fields of the base come first, which puts count and name at the front of the written
        // text.
        Item::Describe(f);
        FIELDS(weight, size, label, items, flags, tags, rates, groups, pair, place, when, id);
        // else is a keyword of C++ and cannot name a member, so the key is given by hand.
        f.Key("else", rest);
    }
};

TEST(Json, EveryKindComesBackAsItWent) {
    // The text holds the awkward cases: an infinite or undefined float has no JSON number, so NaN
    // is a text. 18446744073709551615 is the largest unsigned 64-bit number. The tags z and a, and
    // the keys b and a, must keep their order, and the date its offset.
    const std::string text =
        R"({"count":-4,"name":"a\"\n\u0001é","weight":7.038531e-26,"size":1,"label":"","items":[null,{"count":1,)"
        R"("name":null}],"flags":[false,true],"tags":["z","a"],"rates":{"0.1":1,"2":2},"groups":{"-1":[1,2]},)"
        R"("pair":{"Item1":1,"Item2":true},"place":{"x":1.0,"y":0.1,"z":"NaN"},"when":"2030-02-28T23:59:01.25+01:30",)"
        R"("id":"00112233-4455-6677-8899-aabbccddeeff","else":{"b":[18446744073709551615,0.5],"a":{}}})";
    EXPECT_EQ(json::Write(json::Read<Bag>(text)), text);
    EXPECT_EQ(json::Write(json::Read<Bag>(json::Write(json::Read<Bag>(text), {.indented = true}))), text);
}

TEST(Json, ReadsWhatOthersWrite) {
    const Bag bag = json::Read<Bag>(
        "\xef\xbb\xbf"
        R"({"size":"Big","Count":9,"flags":[],"weight":null,"name":12})");
    // Keys must match in case, so "Count" is passed over and the start value 3 stays. A null, in
    // contrast, sets the weight to 0 and does not leave its 0.1.
    EXPECT_EQ(bag.count, 3);
    EXPECT_EQ(bag.size, Size::Big);
    EXPECT_TRUE(bag.flags.empty());
    EXPECT_EQ(bag.weight, 0);
    EXPECT_EQ(bag.name, "12");
    // 5.0 has a fraction in writing only, so it fits an int. The 1.5 among the errors below does
    // not.
    EXPECT_EQ(json::Read<Item>(R"({"count":5.0})").count, 5);
}

TEST(Json, StylesAndBrokenText) {
    // The name of a new Item is null and therefore left out, which leaves count as the only line.
    EXPECT_EQ(json::Write(Item(), {.indented = true, .omitNulls = true}), "{\n  \"count\": 3\n}");
    // Broken UTF-8 is replaced and not refused. \xc3 lacks its second byte and becomes one mark,
    // while the ( after it is kept. The three bytes of an encoded surrogate become three marks.
    EXPECT_EQ(json::Write(std::string("a\xc3(\xed\xa0\x80")), "\"a\ufffd(\ufffd\ufffd\ufffd\"");
    EXPECT_EQ(json::Write(json::Value::Object({{"a", 0.1f}, {"b", json::Value::Array({1, "x", true})}})),
              R"({"a":0.1,"b":[1,"x",true]})");
}

TEST(Json, PropertiesAreSetInTheOrderOfTheRecordAndMapsMayMerge) {
    struct Scores {
        int points = 0;
        std::map<std::string, int> keys{{"a", 1}, {"b", 2}};
        void Describe(json::Fields& f) {
            f.Require("points");
            FIELDS(points);
            // Merging keeps entries that the text does not name: a stays 1 while b becomes 5.
            f.Merge("keys", keys);
            // Properties are set in the order of Describe, not of the text. So points is 10 before
            // the bonus makes it 11, though Bonus comes first in the text. In the order of the
            // text the 10 would overwrite the bonus.
            f.Property("Bonus", [] { return 0; }, [&](int bonus) { points += bonus; });
        }
    };
    const auto scores = json::Read<Scores>(R"({"Bonus":1,"keys":{"b":5},"points":10})");
    EXPECT_EQ(json::Write(scores), R"({"points":11,"keys":{"a":1,"b":5},"Bonus":0})");
    EXPECT_THROW(json::Read<Scores>("{}"), json::Error);
}

TEST(Json, ErrorsNameThePlace) {
    // The messages are compared whole. A path joins keys with dots and counts list items from 0,
    // while bytes count from 1, so the x in "{} x" is byte 4. 3000000000 is above the 2147483647
    // that an int can hold.
    const std::pair<std::string, std::string> cases[] = {
        {R"({"items":[{},{"count":[]}]})", "items[1].count: expected a number, found a list"},
        {R"({"count":3000000000})", "count: the number is out of range"},
        {R"({"count":1.5})", "count: expected a whole number"},
        {R"({"groups":{"x":[]}})", "groups.x: expected a number, found a text"},
        {R"({"when":"2030-02-30T00:00:00"})", "when: the text is no date"},
        {R"({"id":"00112233-4455-6677-8899-aabbccddeefg"})", "id: the text is no GUID"},
        {"[]", "expected an object, found a list"},
        {"{} x", "not JSON at byte 4"},
        {"", "not JSON at byte 1"},
        {std::string(100'000, '['), "the document is nested too deeply"},
    };
    for (const auto& [text, expected] : cases) {
        try {
            json::Read<Bag>(text);
            // Reached only if reading succeeds where it should fail.
            ADD_FAILURE() << expected;
        } catch (const json::Error& error) { EXPECT_EQ(error.what(), expected); }
    }
}

}  // namespace
