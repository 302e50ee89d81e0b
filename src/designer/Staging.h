#pragma once

#include <map>
#include <string>
#include <vector>

#include "designer/Preview.h"

namespace widgets {
class CommonPanel;
}

namespace designer {

// Fits out a scene as the game does before a player sees it: with the header over it, a few entries in its lists, and
// its texts in one language.
class Staging {
public:
    Staging(Session& session, Preview& preview);
    Staging(const Staging&) = delete;
    ~Staging();

    static constexpr std::string_view kSample = "8";  // stands where the game will write

    void Prepare(engine::Scene& scene);  // before it wakes
    std::size_t CountLanguages() const { return languages_.size(); }
    void Speak(std::size_t language);

    bool IsOfHeader(const engine::Object& object) const { return header_ && object.IsWithin(*header_); }
    const widgets::CommonPanel* Headed() const { return headed_; }  // what the screen asks of the header, if it has one

private:
    using Table = std::map<std::string, std::string, std::less<>>;

    void LoadHeader();
    void ShowHeader(engine::Scene& scene);
    void FillLists(engine::Scene& scene);
    void CheckList(const engine::Object& list);

    Session& session_;
    Preview& preview_;
    engine::Object* header_ = nullptr;
    const widgets::CommonPanel* headed_ = nullptr;
    std::vector<Table> languages_;
    std::size_t language_ = 0;
};

}  // namespace designer
