#pragma once

#include <memory>
#include <string>
#include <vector>

#include "async/Task.h"
#include "player/Forward.h"

namespace player {

// Looks at what players write for others to read. The list is the host's, else the one that came with the game. Nobody
// has signed it, so its patterns get little time.
class ProfanityFilter : public async::Living {
public:
    explicit ProfanityFilter(GameContext& context);
    ~ProfanityFilter() override;

    async::Task<> Init();  // loads the list once; every caller waits for that

    bool Contains(std::string_view text) const;
    std::string Replace(std::string text) const;  // an asterisk for each character

    // A pattern that does not compile is skipped. For a document that cannot be read it throws, and the list stays.
    void CreateListsFromString(std::string_view fileStr);

private:
    class Pattern;
    async::Task<> Load();
    async::Task<> LoadOnlineFile();

    GameContext& context_;
    std::vector<Pattern> blackList_;
    async::Task<> loading_;
};

}  // namespace player
