#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "authoring/Content.h"
#include "authoring/cascade/CascadingItem.h"
#include "authoring/expander/Reader.h"
#include "engine/xml/Library.h"
#include "models/game/GameModel.h"

namespace authoring {

// One document, "game/test.xml", whose first line is the first of the text.
class Documents {
public:
    enum Stage { Read, Built };

    explicit Documents(const std::string& elements, Stage stage = Built) {
        library_.Add("game/test.xml", "<document>" + elements + "</document>");
        // No game is without it.
        library_.Add("game/usual.xml", "<document><RoundSet name='DefaultRoundSet'/></document>");
        if (stage == Built) game = BuildContent(project, library_);
        else ReadDocuments(project, library_, kGameFolder);
    }

    // As a field at the top of the document would name it.
    CascadingItem& Item(std::string_view reference);
    std::vector<std::string> Refused() const { return project.faults.refused.Lines(); }

    Project project;
    Ref<GameModel> game;

private:
    engine::xml::Library library_{""};
};

// A field of a definition as text: "none", "1.5", "true", "[a|b]"; a definition is its name. The path may lead through
// definitions and elements: "behaviors.0.damage".
std::string FieldText(const Object& definition, std::string_view path);

}  // namespace authoring
