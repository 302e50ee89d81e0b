#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "coop/KavuMessage.h"
#include "coop/ObjectSerialiser.h"
#include "player/files/Packing.h"

namespace coop {
namespace {

using namespace models;
using testing::ElementsAre;
using testing::HasSubstr;

struct Order {
    float speed = 0;
    Text name;
    TargetType type;
    CustomInputAnswer answer;
    std::string letter;

    static constexpr const char* kType = "Order";
    void Describe(Fields& f) { FIELDS(speed, name, type, answer, letter); }
};

TEST(KavuMessage, HasAHeaderOfSevenBytes) {
    const Bytes bytes = KavuMessage{.code = 200, .content = {9}, .peerFrom = 1, .messageId = 0x102}.Encode();
    EXPECT_THAT(bytes, ElementsAre(200, 1, 0, 2, 1, 0, 0, 9));
    EXPECT_EQ(KavuMessage::Decode(bytes).code, 200);
    EXPECT_EQ(KavuMessage::Decode(bytes).Encode(), bytes);
    EXPECT_THROW(KavuMessage::Decode(ByteSpan(bytes).first(5)), WireError);
}

TEST(ObjectSerialiser, CarriesWhatSessionsAndMatchesSend) {
    EXPECT_EQ(Deserialise<int>(Serialise(-7)), -7);
    EXPECT_THAT(Deserialise<std::vector<int>>(Serialise(std::vector{1, 2})), ElementsAre(1, 2));
    OrderedMap<int, int> lastIds;
    lastIds[3] = 41;
    EXPECT_EQ((Deserialise<OrderedMap<int, int>>(Serialise(lastIds))[3]), 41);

    PlayerInfo player{.playerNumber = 2, .displayName = "", .requestedMods = {"Thrift"}, .medalCount = 5};
    player.selectedTowerSkins["Dart"] = "Gilded";
    auto came = Deserialise<PlayerInfo>(Serialise(player));
    EXPECT_EQ(came.displayName, "");
    EXPECT_TRUE(came.hero.IsNull());
    EXPECT_EQ(came.requestedMods, player.requestedMods);
    EXPECT_EQ(came.medalCount, 5);
    EXPECT_EQ(came.selectedTowerSkins["Dart"], "Gilded");

    const auto order =
        Deserialise<Order>(Serialise(Order{1.5f, "Go", TargetType::strong, RedeployCIResultData{4, {5, 6}}}));
    EXPECT_EQ(order.type.intID, TargetType::strong.intID);
    EXPECT_EQ(std::get<RedeployCIResultData>(order.answer).position, Vector2(5, 6));
}

TEST(ObjectSerialiser, NamesInAListMakeNoTexts) {
    Bytes bytes = Serialise(std::vector<Text>{"Thrift", "Thrifu"});
    bytes.back() = '?';
    EXPECT_THAT(Deserialise<std::vector<Text>>(bytes), ElementsAre("Thrift", nullptr));
}

TEST(ObjectSerialiser, ALongTextFitsAFrameOfTheRelay) {
    std::string letter;
    for (int i = 0; i < 5000; ++i) letter += "{\"pops\":" + std::to_string(i % 977) + ",\"baseId\":\"Dart\"}";
    const Bytes bytes = Serialise(Order{.letter = letter});
    EXPECT_LT(bytes.size(), 32'000u);
    EXPECT_EQ(Deserialise<Order>(bytes).letter, letter);
}

TEST(ObjectSerialiser, RefusesWhatIsWrongAndNamesThePlace) {
    Bytes longer = Serialise(Order{}), damaged = Serialise(Order{.letter = std::string(2000, 'a')}), bomb{1};
    for (const char byte : player::Deflate(std::string(1'000'000, 'a'))) bomb.push_back(byte);
    longer.push_back(0);
    damaged.back() ^= 1;
    const std::pair<Bytes, const char*> cases[] = {
        {Serialise(5), "Order: the content is of another type"},
        {Serialise(Order{.speed = NAN}), "Order.speed: a number is not finite"},
        {Serialise(Order{.name = std::string(257, 'n')}), "Order.name: a length is above 256"},
        {Serialise(Order{.answer = std::vector<Vector2>(1025)}), "Order.answer: a length is above 1024"},
        {Serialise(Order{.letter = std::string(kLargestContent + 1, 'a')}), "Order.letter: a length is above"},
        {bomb, "the packed content"},
        {longer, "1 bytes are too many"},
        {damaged, "the packed content"},
        {{}, "ends"},
    };
    for (const auto& [bytes, names] : cases)
        EXPECT_THAT([&] { Deserialise<Order>(bytes); }, testing::ThrowsMessage<WireError>(HasSubstr(names)));
}

}  // namespace
}  // namespace coop
