#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/xml/Xml.h"

namespace designer {

using engine::xml::Fault;
using engine::xml::FaultKind;

struct Session;

// A letter too many, too few, wrong or in its neighbour's place.
bool IsSlip(std::string_view word, std::string_view name);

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
    using Names = std::map<std::string, int, std::less<>>;  // with how often they stand there

    void ReadDocuments(Session& session);
    std::string AdviseOnField(std::string_view word, std::string_view owner) const;
    std::string AdviseOnAsset(std::string_view word, const Names& known) const;
    std::string AdviseOnColour(std::string_view word) const;
    std::string AdviseOnVariable(std::string_view word) const;
    std::string AdviseOnSelector(std::string_view word, std::string_view file) const;
    std::string AdviseOnFile(std::string_view word) const;
    std::string AdviseOnAction(std::string_view word, std::string_view file) const;
    std::string AdviseOnComponent(std::string_view word, std::string_view owner, std::string_view file) const;
    std::string AdviseOnElement(std::string_view word, std::string_view file) const;
    std::string AdviseOnMisplaced(std::string_view word) const;
    std::string AdviseOnMissingObject(const Fault& fault, std::string_view place) const;
    std::string AdviseOnName(std::string_view word, std::string_view file) const;
    std::string_view DocumentWithTemplate(std::string_view name, std::string_view user) const;
    bool Includes(std::string_view user, std::string_view document, int steps = 3) const;
    void ReadMembers(std::string_view source);
    std::string AdviseOnCode(std::string_view file) const;
    std::string AdviseOnClass(std::string_view member) const;
    std::string AdviseOnKey(std::string_view key) const;
    std::string_view CallWith(std::string_view argument) const;
    std::string_view OwnerOf(std::string_view operation) const;
    std::string_view NearestName(std::string_view path, std::string_view file) const;
    std::string_view NearestWord(std::string_view word, std::string_view file) const;

    Names elements_, words_, pictures_, sounds_, towers_, variables_;
    std::set<std::string, std::less<>> files_;
    std::set<std::string, std::less<>> withTemplates_;  // those that are written as <with.NAME/>
    Names colours_, textKeys_;
    std::map<std::string, engine::Color, std::less<>> palette_;
    std::map<std::string, std::string, std::less<>> keysOf_;   // by the English text
    std::set<std::string, std::less<>> declared_;              // classes of components, in the code beside the content
    std::map<std::string, std::string, std::less<>> defined_;  // where their code lies
    std::map<std::string, std::string, std::less<>> wanted_;   // "Popup.title": the class of what the member refers to
    std::set<std::string, std::less<>> layers_;                // folders of code that this program is made of
    std::map<std::string, Names, std::less<>> fields_;         // by element or class
    std::set<std::string, std::less<>> bare_;                  // "a.xml:5 Popup" where <Popup/> has nothing in it
    std::set<std::string, std::less<>> written_;               // "a.xml:5 Popup" wherever a class is written
    std::map<std::string, std::set<std::string>, std::less<>> takenBy_;  // a parameter, and the templates that have it
    std::map<std::string, std::string, std::less<>> madeBy_;  // the template that brings a class with all it needs
    std::map<std::string, Names, std::less<>> namesOf_;       // that it gives to things; by document
    std::map<std::string, Names, std::less<>> wordsOf_;       // by document
    std::map<std::string, Names, std::less<>> ownTemplates_;  // by document
    std::map<std::string, std::vector<std::string>, std::less<>> templates_;  // with the documents to include for them
    std::map<std::string, std::vector<std::string>, std::less<>> users_;      // who includes a document
};

}  // namespace designer
