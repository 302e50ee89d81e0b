#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sstream>

#include "frozen/FrozenGame.h"
#include "headless/MatchTool.h"

namespace headless {
namespace {

// Each file holds the arguments of a match behind a "#", then all that the match told. Where a rule of the game has
// changed on purpose, RECORD_MATCHES=1 writes them anew; else a difference means that peers of different builds would
// part.
class Recorded : public testing::TestWithParam<const char*> {};

TEST_P(Recorded, ComesOutTheSame) {
    const std::string file = std::string("tests/headless/recorded/") + GetParam() + ".txt";
    std::ifstream recording(file);
    std::string header, arguments;
    ASSERT_TRUE(std::getline(recording, header) && header.starts_with("# ")) << file;
    std::vector<std::string> all{"--data", frozen::File(), "--content", frozen::kFolder};
    std::istringstream words(header.substr(2));
    for (std::string word; words >> word;) all.push_back(word);
    std::ostringstream out, err;
    ASSERT_EQ(RunMatch(all, out, err), 0) << err.str();

    if (std::getenv("RECORD_MATCHES")) {
        std::ofstream(file) << header << '\n' << out.str();
        return;
    }
    std::istringstream lines(out.str());
    for (std::string expected, line; std::getline(recording, expected);) {
        std::getline(lines, line);
        ASSERT_EQ(line, expected) << "the first difference in " << file;
    }
}

INSTANTIATE_TEST_SUITE_P(, Recorded, testing::Values("won-on-easy", "lost-on-hard", "deflation-and-free-play"),
                         [](const auto& info) {
                             std::string name = info.param;
                             std::replace(name.begin(), name.end(), '-', '_');
                             return name;
                         });

}  // namespace
}  // namespace headless
