#pragma once

#include <ostream>
#include <string_view>

#include "engine/xml/Library.h"

namespace authoring {
class SceneObject;
}

namespace models {
class GameModel;
}

namespace designer {

// Without a word, the names of all components by family. With one: the component of that name, the members of that
// family, or else all whose name or fields contain it, each with its fields. False when there is none.
bool ListComponents(std::string_view word, std::ostream& out);

// The same of the templates for the game's documents, with their parameters.
bool ListTemplates(const engine::xml::Library& library, std::string_view word, std::ostream& out);

// A tree as the expander has left it, with the values of its fields, the states that lead to a tower and, if the game
// was built, the scores of rounds.
void ShowObject(authoring::SceneObject& object, const models::GameModel* game, std::ostream& out, int depth = 0);

}  // namespace designer
