#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "designer/Slips.h"
#include "engine/draw/Color.h"
#include "engine/xml/Xml.h"

namespace designer {

struct Session;

// All names that the content and the code give to something. What is misspelt in one place stands in others as it
// should be.
struct KnownNames {
    explicit KnownNames(Session& session);

    static constexpr int kSure = 3;                          // uses of a name that exists, however seldom it is written
    static std::string OfStyle(std::string_view name);       // among the templates
    static std::string_view LayerOf(std::string_view file);  // "../src/app" of "../src/app/menus/DiaryScreen.cpp"

    Names elements, words, pictures, sounds, towers, variables;
    std::set<std::string, std::less<>> files;
    std::set<std::string, std::less<>> withTemplates;  // those that are written as <with.NAME/>
    std::set<std::string, std::less<>> asElements;     // those that some write as <NAME>
    Names colours, textKeys;
    std::map<std::string, engine::Color, std::less<>> palette;
    std::map<std::string, std::string, std::less<>> keysOf;   // by the English text
    std::set<std::string, std::less<>> tables;                // of English texts: "towers"
    std::set<std::string, std::less<>> declared;              // classes of components, in the code beside the content
    std::map<std::string, std::string, std::less<>> defined;  // where their code lies
    std::map<std::string, std::string, std::less<>> wanted;   // "Popup.title": the class of what the member refers to
    std::set<std::string, std::less<>> layers;                // folders of code that this program is made of
    std::map<std::string, Names, std::less<>> fields;         // by element or class
    std::set<std::string, std::less<>> bare;                  // "a.xml:5 Popup" where <Popup/> has nothing in it
    std::set<std::string, std::less<>> written;               // "a.xml:5 Popup" wherever a class is written
    std::map<std::string, std::set<std::string>, std::less<>> takenBy;  // a parameter, and the templates that have it
    std::map<std::string, std::string, std::less<>> madeBy;  // the template that brings a class with all it needs
    std::map<std::string, Names, std::less<>> namesOf;       // that it gives to things; by document
    std::map<std::string, Names, std::less<>> wordsOf;       // by document
    std::map<std::string, Names, std::less<>> ownTemplates;  // by document
    std::map<std::string, std::vector<std::string>, std::less<>> templates;  // with the documents to include for them
    std::map<std::string, std::vector<std::string>, std::less<>> users;      // who includes a document

private:
    void ReadDocuments(Session& session);
    void ReadTemplate(std::string_view file, const engine::xml::Node& definition);
    void ReadAttributes(const std::string& file, const engine::xml::Node& node);
    void ReadClasses(Session& session);
    void ReadMembers(std::string_view source);
    void ReadTexts(Session& session);
};

}  // namespace designer
