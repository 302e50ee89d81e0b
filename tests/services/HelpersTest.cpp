/*
 * Pins down the helpers beneath the services with fixed inputs and outputs, without a host or a
 * loop: digests, Base64 and forms, web origins, identity file names, the scrambler and the
 * loggers. The cases lean towards the edges, such as damaged text, bytes above 127, odd log levels
 * and listeners that throw. The tests share no state and can run in any order.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "services/Authority.h"
#include "services/Encodings.h"
#include "services/Hashes.h"
#include "services/Logger.h"
#include "services/Settings.h"
#include "services/Url.h"

namespace services {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(Hashes, GiveThePublishedDigests) {
    EXPECT_EQ(HashUtilities::HexMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HashUtilities::HexHmacSha1("Jefe", "what do ya want for nothing?"),
              "effcdf6ae5eb2fa2d27416d5f184df9c259a7c79");
    // A nonce has 19 digits: short numbers are padded with zeros, and the largest 64-bit number,
    // which has 20, loses its leading 1.
    EXPECT_EQ(NonceOf(5), "0000000000000000005");
    EXPECT_EQ(NonceOf(18446744073709551615u), "8446744073709551615");
}

TEST(Encodings, Base64GoesBothWaysAndRefusesWhatIsNone) {
    // The length is given for the last case because a plain literal would end at its zero byte.
    // Its bytes also bring out both + and /.
    const std::pair<std::string, std::string> cases[] = {
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foobar", "Zm9vYmFy"}, {{"\xfb\xff\0", 3}, "+/8A"}};
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(ToBase64(bytes), text);
        EXPECT_EQ(FromBase64(" " + text + "\r\n"), bytes);
    }
    // In turn: missing padding, too much of it, text after the padding, and a character of the URL
    // alphabet.
    for (const char* text : {"Zg", "Z===", "Zg==Zg==", "Z-8A"}) EXPECT_EQ(FromBase64(text), std::nullopt) << text;
}

TEST(Encodings, AFormKeepsOrderAndEveryCharacter) {
    const Form form = Form().Add("b", "1 + 1 = &ü").Add("a", -2);
    EXPECT_EQ(form.Encode(), "b=1%20%2B%201%20%3D%20%26%C3%BC&a=-2");
    EXPECT_EQ(Form::Decode(form.Encode()).fields, form.fields);
    // In "%2%41%" the first escape is incomplete and stays as it is, %41 becomes A, and the lone %
    // at the end is kept. A plus is read as a blank, though Encode writes %20.
    EXPECT_EQ(*Form::Decode("x&y=a+b%2%41%").Find("y"), "a b%2A%");
}

TEST(Url, OnlyWebAddressesHaveAnOrigin) {
    EXPECT_EQ(Origin("HTTPS://Example.org:443/a?b"), "https://example.org");
    // What stands before the @ is user information; the host is the part after it.
    EXPECT_EQ(Origin("http://good.org@[::1]:81"), "http://[::1]:81");
    for (const char* url : {"file:///etc/passwd", "javascript:alert(1)", "ftp://a", "--help", "example.org",
                            "http://a b", "http://evil.org\\@good.org", ""})
        EXPECT_FALSE(IsWebAddress(url)) << url;
}

TEST(Settings, EachHostHasItsIdentityFile) {
    EXPECT_EQ(IdentityFileName(), "identity");
    EXPECT_THAT(IdentityFileName("http://a.org"), testing::MatchesRegex("identity-[0-9a-f]{16}"));
    // The name depends on the origin, so capitals, the default port 80 and the path make no
    // difference. Scheme and other ports do, as the next two lines show.
    EXPECT_EQ(IdentityFileName("http://a.org"), IdentityFileName("http://A.org:80/game/"));
    EXPECT_NE(IdentityFileName("http://a.org"), IdentityFileName("https://a.org"));
    EXPECT_NE(IdentityFileName("http://a.org"), IdentityFileName("http://a.org:81"));
}

TEST(Scrambler, ShiftsInACycleBehindItsOwnKindOfChecksum) {
    EXPECT_EQ(TheRealDravinCypher::getHexCrc(""), "00000000");
    EXPECT_EQ(TheRealDravinCypher::getHexCrc("\1"), "09073096");
    const TheRealDravinCypher scrambler(1, 2);
    EXPECT_EQ(scrambler.Encrypt("abc"), "RIZEDU14ada6d0bdd");  // a + 1, b + 2, c + 1
    // The first byte is 0xff and is shifted by 1, past the end of a byte, and must still come back
    // unchanged.
    EXPECT_EQ(scrambler.Decrypt(scrambler.Encrypt("\xff{ü}"), true), "\xff{ü}");

    // Without the check, the first 14 characters (6 of header, 8 of checksum) are skipped unread.
    // Then b - 1, d - 2 and d - 1 give "abc".
    EXPECT_EQ(scrambler.Decrypt("..............bdd", false), "abc");
    EXPECT_THAT([&] { scrambler.Decrypt("RIZEDU14ADA6D0bdd", true); },
                ThrowsMessage<ScrambleError>("bad CRC - expected 14ada6d0, claimed: 14ADA6D0"));
    EXPECT_THAT([&] { scrambler.Decrypt("rizedu14ada6d0bdd", true); },
                ThrowsMessage<ScrambleError>(HasSubstr("header is not")));
    // Six characters are fewer than those 14, so this fails even without the check.
    EXPECT_THROW(scrambler.Decrypt("RIZEDU", false), ScrambleError);
}

TEST(Logger, KeepsItsNewestEntriesForTheFirstListener) {
    Logger logger(2);
    logger.Level = LogLevel::DEBUG;
    // The logger holds 2 entries, so the first is dropped; the other two reach the listener later
    // as one text.
    for (int i = 1; i <= 3; ++i) logger.Log(LogLevel::INFO, "entry {}", i);
    logger.Log(LogLevel::TRACE, "too quiet");
    std::vector<std::string> texts;
    const util::Connection listening = logger.ConnectLogEvent([&](const std::string& text) {
        texts.push_back(text);
        // The throw neither gets out of the logger nor ends the connection: the next entry still
        // arrives.
        throw std::runtime_error("a faulty listener");
    });
    // Without arguments the text isn't treated as a format, so its braces survive.
    logger.Log(LogLevel::DEBUG, "{braces}");
    const std::string stamp = "[0-9]{4}-[A-Za-z]+-[0-9]{2} [0-9]+:[0-9]{2}:[0-9]{2} - ";
    EXPECT_THAT(texts, testing::ElementsAre(testing::MatchesRegex(stamp + "entry 2\n" + stamp + "entry 3\n"),
                                            testing::EndsWith(" - {braces}\n")));
}

TEST(Logger, HandsEverythingToItsParentWhileThatLives) {
    Logger child;
    // There is no parent yet, so the entry is kept and handed over by SetParent.
    child.Log(LogLevel::DEBUG, "early");
    child.Level = LogLevel::INFO;
    std::string trace, info;
    {
        MultiLevelLogger root;
        child.SetParent(&root);
        // The child's level is INFO by now, but the parent still gets this entry: the level
        // doesn't hold back what is passed on.
        child.Log(LogLevel::TRACE, "quiet");
        child.Log(LogLevel(-1), "never");
        child.Log(LogLevel(5), "loud");
        const auto first = root.ConnectTraceEvent([&](const std::string& text) { trace += text; });
        const auto second = root.ConnectInfoEvent([&](const std::string& text) { info += text; });
    }
    EXPECT_THAT(trace, testing::MatchesRegex(".*early\n.*quiet\n[^\n]*loud\n"));
    EXPECT_THAT(info, testing::MatchesRegex("[^\n]*loud\n"));
    // The parent was destroyed at the end of the block, and the child has let go of it by itself.
    EXPECT_EQ(child.Parent(), nullptr);
}

}  // namespace
}  // namespace services
