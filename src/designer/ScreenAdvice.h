#pragma once

#include <string>
#include <string_view>

#include "engine/xml/Xml.h"

namespace designer {

struct KnownNames;
struct Session;
class Templates;

// What to write in the document of a screen in place of a field, an action, an object or a colour that there is not.
class ScreenAdvice {
public:
    ScreenAdvice(Session& session, const KnownNames& known, const Templates& templates)
        : session_(session), known_(known), templates_(templates) {}

    std::string OnField(std::string_view word, std::string_view owner) const;
    std::string OnAction(std::string_view word, std::string_view file) const;
    std::string OnReceiver(std::string_view action, std::string_view file) const;
    std::string OnMissingObject(const engine::xml::Fault& fault, std::string_view place) const;
    std::string OnColour(std::string_view word) const;
    std::string OnNewClass(std::string_view name) const;  // one that stands in the code, and not in this program

private:
    std::string OnOtherScreen(std::string_view action, std::string_view file) const;
    std::string_view CallWith(std::string_view argument) const;
    std::string_view OwnerOf(std::string_view operation) const;

    Session& session_;
    const KnownNames& known_;
    const Templates& templates_;
};

}  // namespace designer
