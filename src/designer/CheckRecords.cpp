/*
 * Compares the members declared in the headers of the player profile with the Describe functions
 * of their records, and refuses a member that is not mentioned there. It works on text alone. All
 * sources are read first, since a record and its Describe may be in different files; then each
 * header is read line by line, and the indentation tells to which record a line belongs.
 */
#include <fmt/core.h>

#include <map>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "util/TextFormat.h"

// A member of the profile that is not among the fields works until the game ends, and is forgotten.
namespace designer {
namespace {

constexpr std::string_view kDescribe = "::Describe(json::Fields& f)";

class RecordCheck {
public:
    explicit RecordCheck(Session& session) : session_(session) {
        ForEachSource(session, [this](Text, std::string_view source) { ReadDescriptions(source); });
    }

    void Look(Text file, std::string_view header) const {
        std::vector<std::string> records;  // around this line, the inner one with the name of the outer
        int number = 0;
        for (const std::string_view line : Split(header, '\n')) {
            ++number;
            const std::string_view code = Trim(line.substr(0, line.find("//")));
            if (code.empty() || code == "public:") continue;
            // Four blanks are one level. A line less deep than the open records closes the inner
            // ones; a deeper one is inside something else, such as a function body, and is
            // skipped. From there on depth equals records.size(), so records.back() exists
            // whenever depth is not 0.
            const std::size_t depth = line.find_first_not_of(' ') / 4;
            if (depth < records.size()) records.resize(depth);
            if (depth > records.size()) continue;
            const bool isRecord = code.starts_with("struct ") || code.starts_with("class ");
            if (isRecord) records.push_back((depth ? records.back() + "::" : "") + std::string(Split(code, ' ')[1]));
            if (records.empty()) continue;
            if (!isRecord) Look({file, number}, records.back(), code);
            else  // all of it may stand in this line
                for (const std::string_view member : Split(code.substr(code.find('{') + 1), ';'))
                    Look({file, number}, records.back(), std::string(member) + ';');
        }
    }

private:
    void Look(const Place& place, const std::string& record, std::string_view declaration) const {
        const auto description = descriptions_.find(record);
        if (description == descriptions_.end()) return;
        // The name must be a whole word of the body or a key in any source, whichever record that
        // key is for.
        for (const std::string_view name : DeclarationIn(declaration).names)
            if (CountWord(description->second, name) == 0 && !keys_.contains(name))
                session_.faults.Refuse(place, fmt::format("this is forgotten when the game ends: write {} into the "
                                                          "FIELDS of {}::Describe",
                                                          name, record));
    }
    void ReadDescriptions(std::string_view source) {
        ForEachAfter(source, kDescribe, [&](std::string_view body) {
            // The body is a view into source, so the pointers give the offset at which
            // '::Describe' begins. In 'void Profile::Item::Describe' the part after the last blank
            // is 'Profile::Item', the form in which Look names a nested record.
            const std::string_view before = source.substr(0, body.data() - kDescribe.size() - source.data());
            // If the first line ends with a brace the whole function is on it; otherwise it ends
            // at the first brace that starts a line.
            const bool isOneLine = body.substr(0, body.find('\n')).ends_with('}');
            descriptions_.emplace(before.substr(before.rfind(' ') + 1),
                                  body.substr(0, body.find(isOneLine ? "}\n" : "\n}")));
        });
        ForEachAfter(source, "f.Key(\"",
                     [this](std::string_view rest) { keys_.emplace(rest.substr(0, rest.find('"'))); });
    }

    Session& session_;
    std::map<std::string, std::string, std::less<>> descriptions_;  // by record: the body of its Describe
    std::set<std::string, std::less<>> keys_;                       // that some records share
};

}  // namespace

void CheckRecords(Session& session) {
    const RecordCheck check(session);
    ForEachSource(session, [&](Text file, std::string_view source) {
        if (file.View().find("src/player/profile/") != std::string_view::npos && file.View().ends_with(".h"))
            check.Look(file, source);
    });
}

}  // namespace designer
