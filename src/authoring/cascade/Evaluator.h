#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/xml/Xml.h"
#include "util/FunctionRef.h"

// The arithmetic of documents: + - * / ^, comparisons, && || !, `a ? b : c`, true and false (1 and 0), and the usual
// functions (min, max, abs, sqrt, sin, floor, ceil, round). All of it in double.
namespace authoring {

class ExpressionError : public std::runtime_error {
public:
    explicit ExpressionError(const std::string& what, engine::xml::FaultKind kind = {}, std::string_view word = {},
                             std::string_view owner = {})
        : runtime_error(what), kind(kind), word(word), owner(owner) {}

    engine::xml::FaultKind kind;  // with its word and owner, as in engine::xml::Fault
    std::string word, owner;
};

// The value of a name; nothing for one that is not known. May itself evaluate formulas, and throw ExpressionError.
using Parameters = util::FunctionRef<std::optional<double>(std::string_view name)>;

// Throws ExpressionError, also for an assignment, a list and a result that is not a finite number.
double Evaluate(std::string_view formula, Parameters parameters);

// The constants that every formula knows: MAX, FRAME, WORLD_WIDTH and the like.
std::optional<double> GlobalExpressionParamater(std::string_view name);

// Names count as whole words: `max` does not use `x`.
bool UsesName(std::string_view formula, std::string_view name);
std::string ReplaceName(std::string_view formula, std::string_view name, std::string_view with);

// The double that the shortest text of a float stands for: 0.85f is 0.85.
// So errors don't pile up from tier to tier.
double AsWritten(float value);

}  // namespace authoring
