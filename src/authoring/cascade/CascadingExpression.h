#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// How the text of a field becomes its value.
//
//   text      in a formula                                  in a text
//   empty     the parent's value                            the parent's text
//   x, b, t   the value of parent, base, new base           the letter
//   {x}       their formula, whose names are read here      their text
//   #         as {x}                                        alone: the nearest ancestor's own text, filled in here
//   {empty}                                                 the empty text
//
// A variable is named like x, and seen by the components on its object and below; not by other variables.
namespace authoring {

class CascadingItem;
struct Field;

// What the field builds on has no value, and has said so itself.
struct SourceFailed {};

// Fills the slot. Throws ExpressionError or SourceFailed.
void Calculate(CascadingItem& item, int fieldIndex);

bool UsesParent(const Field& field, std::string_view text);
// The text with what it takes from the parent replaced by another text.
std::string Compose(const Field& field, std::string_view text, std::string_view inPlaceOfParent);

// Separated by blanks or commas.
std::optional<std::vector<float>> ParseNumbers(std::string_view text);

}  // namespace authoring
