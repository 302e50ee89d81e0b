#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "designer/Slips.h"
#include "engine/xml/Xml.h"

namespace designer {

struct Session;

// The templates and styles of all documents, and who gets them from where.
class Templates {
public:
    explicit Templates(Session& session);

    // What a document should include for a template or, by its StyleName, for a style: the nearest of its kind; all
    // screens may use those of ui/. Empty if there is none.
    std::string_view DocumentWith(std::string_view name, std::string_view user) const;
    static std::string StyleName(std::string_view style);
    bool Includes(std::string_view user, std::string_view document, int steps = 3) const;
    std::vector<std::string_view> UsersOf(std::string_view document) const;

    bool IsWrittenWith(std::string_view name) const { return with_.contains(name); }  // as <with.NAME/>
    const Names& In(std::string_view document) const;                                 // its own
    Names OfTowers() const;
    // Of screens: the one that brings a class with all it needs, and the only one that has a parameter.
    std::string_view Making(std::string_view className) const;
    std::string_view OnlyWith(std::string_view parameter) const;
    // The one that brings a variable of towers, as <Vezado> does `reach`.
    std::string_view Declaring(std::string_view variable) const;

private:
    void Read(const std::string& file, const engine::xml::Node& definition);

    std::map<std::string, std::vector<std::string>, std::less<>> documents_;  // to include for a template
    std::map<std::string, std::vector<std::string>, std::less<>> users_;      // who includes a document
    std::map<std::string, Names, std::less<>> ofDocument_;
    std::set<std::string, std::less<>> with_;
    std::map<std::string, std::string, std::less<>> making_;                // by the class
    std::map<std::string, std::string, std::less<>> declaring_;             // by the variable
    std::map<std::string, std::set<std::string>, std::less<>> parameters_;  // and the templates that have it
};

}  // namespace designer
