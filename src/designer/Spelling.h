#pragma once

#include <string>
#include <string_view>

#include "designer/AssetAdvice.h"
#include "designer/FieldAdvice.h"
#include "designer/KnownNames.h"
#include "designer/ScreenAdvice.h"
#include "designer/SelectorAdvice.h"
#include "designer/Templates.h"
#include "engine/xml/Xml.h"

namespace designer {

using engine::xml::Fault;
using engine::xml::FaultKind;

// Most names that nobody finds are slips of the pen, and stand somewhere else in the content as they should be.
class Spelling {
public:
    explicit Spelling(Session& session);

    // What to write instead, as in ": did you mean 'rate'?". Empty if that is not known. The place is that of the
    // fault, or where its template was used.
    std::string Advise(const Fault& fault, std::string_view place) const;

    // What a document should include, if that is the fault.
    std::string_view MissingDocument(const Fault& fault, std::string_view file) const;

    // For a tower or a state that is not there: what it may mean.
    std::string AdviseOnTower(std::string_view word) const;

private:
    std::string AdviseOnName(std::string_view word, std::string_view file) const;
    std::string AdviseOnElement(std::string_view word, std::string_view file) const;
    std::string GuessComponent(std::string_view word) const;
    std::string AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const;
    std::string AdviseOnSelector(std::string_view word, std::string_view file) const;
    std::string ListShared(std::string_view className) const;
    std::string AdviseOnVariable(std::string_view word) const;
    std::string AdviseOnFile(std::string_view word, std::string_view file) const;
    std::string AdviseOnText(std::string_view key, std::string_view file) const;

    Session& session_;
    const KnownNames known_;
    const Templates templates_;
    const AssetAdvice assets_;
    const ScreenAdvice screen_;
    const Writing writing_;
    const FieldAdvice fields_;
    const SelectorAdvice selectors_;
};

}  // namespace designer
