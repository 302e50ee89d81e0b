#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "designer/ContentTool.h"
#include "util/Files.h"
#include "util/TemporaryFolder.h"

namespace designer {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// A content folder of the test's own, and the program `content`.
class ContentFolder : public testing::Test {
protected:
    ContentFolder() { Write("game/rounds.xml", "<document><RoundSet name='DefaultRoundSet'/></document>"); }

    void Write(const std::string& file, const std::string& text) { root.Write("content/" + file, text); }
    void WriteGame(const std::string& elements) { Write("game/a.xml", "<document>" + elements + "</document>"); }

    int Run(const std::vector<std::string>& arguments) {
        std::ostringstream outStream, errStream;
        const int result = RunContent(arguments, outStream, errStream, util::DateTime::FromDate(2026, 12, 1));
        out = outStream.str();
        err = errStream.str();
        return result;
    }

    const util::TemporaryFolder root;
    const fs::path folder = root.PathOf("content");
    const std::string data = root.PathOf("model.bytes");
    std::string out, err;
};

}  // namespace designer
