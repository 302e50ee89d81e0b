#pragma once

#include <string>
#include <string_view>

#include "designer/FieldAdvice.h"
#include "designer/KnownNames.h"
#include "engine/xml/Xml.h"

namespace designer {

using engine::xml::Fault;
using engine::xml::FaultKind;

// Most names that nobody finds are slips of the pen, and stand somewhere else in the content as they should be.
class Spelling {
public:
    explicit Spelling(Session& session) : known_(session), tower_(session) {}

    // What to write instead, as in ": did you mean 'rate'?". Empty if that is not known. The place is that of the
    // fault, or where its template was used.
    std::string Advise(const Fault& fault, std::string_view place) const;

    // What a document should include, if that is the fault.
    std::string_view MissingDocument(const Fault& fault, std::string_view file) const;

    // For a tower or a state that is not there: what it may mean.
    std::string AdviseOnTower(std::string_view word) const;

private:
    std::string AdviseOnField(std::string_view word, std::string_view owner) const;
    std::string AdviseOnDrawing(std::string_view word) const;
    std::string AdviseOnPart(std::string_view word) const;
    std::string AdviseOnAsset(std::string_view word, const Names& known) const;
    std::string AdviseOnColour(std::string_view word) const;
    std::string AdviseOnVariable(std::string_view word) const;
    std::string AdviseOnSelector(std::string_view word, std::string_view file) const;
    std::string AdviseOnFile(std::string_view word, std::string_view file) const;
    std::string AdviseOnScreen(std::string_view action, std::string_view file) const;
    std::string AdviseOnAction(std::string_view word, std::string_view file) const;
    std::string AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const;
    std::string AdviseOnElement(std::string_view word, std::string_view file) const;
    std::string GuessComponent(std::string_view word) const;
    bool IsWrittenWith(std::string_view name) const;
    std::string AdviseOnMisplaced(std::string_view word) const;
    std::string AdviseOnMissingObject(const Fault& fault, std::string_view place) const;
    std::string AdviseOnName(std::string_view word, std::string_view file) const;
    std::string_view DocumentWithTemplate(std::string_view name, std::string_view user) const;
    bool Includes(std::string_view user, std::string_view document, int steps = 3) const;
    std::string AdviseOnCode(std::string_view file) const;
    std::string AdviseOnClass(std::string_view member) const;
    std::string AdviseOnKey(std::string_view key) const;
    std::string TableFor(std::string_view file) const;
    std::string_view CallWith(std::string_view argument) const;
    std::string_view OwnerOf(std::string_view operation) const;
    std::string_view NearestName(std::string_view path, std::string_view file) const;
    std::string_view NearestWord(std::string_view word, std::string_view file) const;

    const KnownNames known_;
    const FieldAdvice tower_;
};

}  // namespace designer
