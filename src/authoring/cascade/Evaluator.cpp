/*
 * Turns the text of a formula into a double. A plain number is parsed at once; anything else goes
 * to Calculate, which refuses units and assignments, fetches a value for each name and lets
 * muParser do the sum. Values come from the caller first and from the table of constants second.
 * The parser and the formula it last worked out are kept per thread, so a repeat of the same text
 * needs only new values. Names decides what counts as a name, for the calculation as for UsesName
 * and ReplaceName.
 */
#include "authoring/cascade/Evaluator.h"

#include <fmt/core.h>
#include <muParser.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <vector>

#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

constexpr std::pair<std::string_view, double> GlobalExpressionParamaters[] = {
    {"XOLT_SCALE", 0.04285714}, {"XOLT_MOBILE_SCALE", 0.04166666666},
    {"MAX", 9999999},           {"FRAME", 0.05},
    {"WORLD_WIDTH", 300},       {"WORLD_HEIGHT", 232},
};

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsInWord(char c) { return IsDigit(c) || c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

// Each occurrence, in order. Functions and the exponents of numbers are no names.
std::vector<std::string_view> Names(std::string_view formula) {
    std::vector<std::string_view> names;
    for (std::size_t start = 0; start < formula.size();) {
        std::size_t end = start;
        while (end < formula.size() && IsInWord(formula[end])) ++end;
        const bool isCalled = end < formula.size() && formula[end] == '(';
        // A word that begins with a digit is dropped whole: "2e5*max(a, b1)" gives a and b1, and
        // neither e5 nor max. The views point into the formula itself, which ReplaceName relies
        // on.
        if (end > start && !IsDigit(formula[start]) && !isCalled) names.push_back(formula.substr(start, end - start));
        start = std::max(end, start + 1);
    }
    return names;
}

bool HasAssignment(std::string_view formula) {
    for (std::size_t i = 0; i < formula.size(); ++i) {
        if (formula[i] != '=') continue;
        // In "a == b" the first '=' is passed over because "==" starts there, the second because
        // '=' stands before it. In "a = b" neither holds.
        const bool endsComparison = i > 0 && std::string_view("=!<>").find(formula[i - 1]) != std::string_view::npos;
        if (!endsComparison && !formula.substr(i).starts_with("==")) return true;
    }
    return false;
}

// Setting a parser up costs more than a hundred formulas do.
mu::Parser& SharedParser() {
    thread_local mu::Parser parser = [] {
        mu::Parser made;
        made.DefineInfixOprt("!", [](double value) { return value == 0 ? 1.0 : 0.0; });
        made.DefineFun("floor", static_cast<double (*)(double)>(std::floor));
        made.DefineFun("ceil", static_cast<double (*)(double)>(std::ceil));
        made.DefineFun("round", static_cast<double (*)(double)>(std::round));
        return made;
    }();
    return parser;
}

double ValueOf(std::string_view name, Parameters parameters) {
    if (name == "true" || name == "false") return name == "true";
    if (const std::optional<double> value = parameters(name)) return *value;
    if (const std::optional<double> value = GlobalExpressionParamater(name)) return *value;
    throw ExpressionError(fmt::format("nothing is called '{}' here", name), engine::xml::FaultKind::unknownName, name);
}

// As in "0.8s", "$380" or "38O". Empty for a formula.
std::string_view UnitIn(std::string_view formula) {
    constexpr const char* kDigits = "0123456789.";
    const std::size_t begin = formula.find_first_of(kDigits), end = formula.find_last_of(kDigits);
    if (begin == formula.npos) return "";
    const std::string_view number = formula.substr(begin, end + 1 - begin);
    const std::string_view before = formula.substr(0, begin), after = formula.substr(end + 1);
    const bool isUnit = before.find_first_of("+-!(") == before.npos && std::ranges::none_of(before, IsInWord) &&
                        after.find_first_of("+-*/()<>=?,") == after.npos;
    // "2*3" passes the test above, as its span runs from 2 to 3 with nothing around it, but it
    // does not parse as a number, so it has no unit.
    return !isUnit || !util::ParseNumber<double>(number) ? "" : util::Trim(before.empty() ? after : before);
}

double Calculate(std::string_view formula, Parameters parameters) {
    if (const std::string_view unit = UnitIn(formula); !unit.empty())
        throw ExpressionError(fmt::format("a number stands alone, without '{}'", unit));
    if (HasAssignment(formula)) throw ExpressionError("'=' assigns; '==' compares");
    // All values first: finding one may need the parser.
    const std::vector<std::string_view> names = Names(formula);
    std::vector<double> values;
    for (std::string_view name : names) values.push_back(ValueOf(name, parameters));
    if (names.size() == 1 && names[0] == formula) return values[0];

    // The points of a curve, and the states of a tower, mostly ask for the same formula again.
    thread_local std::string prepared;
    // The parser holds pointers to these elements. A repeated formula has the same names in the
    // same order, so its values are copied into place; a new one replaces the vector before its
    // variables are defined, since assigning may move the storage.
    thread_local std::vector<double> variables;
    mu::Parser& parser = SharedParser();
    try {
        if (formula == prepared) {
            std::ranges::copy(values, variables.begin());
        } else {
            // Cleared before the parser is touched and set only after a result, so that a formula
            // which throws halfway is not taken for a prepared one next time.
            prepared.clear();
            variables = values;
            parser.ClearVar();
            for (std::size_t i = 0; i < names.size(); ++i) parser.DefineVar(std::string(names[i]), &variables[i]);
            parser.SetExpr(std::string(formula));
        }
        const double result = parser.Eval();
        // Eval gives the last value of a list, so "0,5" would otherwise pass as 5.
        if (parser.GetNumResults() != 1)
            throw ExpressionError("a comma makes it a list: one half is 0.5, and a thousand 1000");
        prepared = formula;
        return result;
    } catch (const mu::Parser::exception_type& error) {
        if (error.GetCode() != mu::ecUNASSIGNABLE_TOKEN) throw ExpressionError(error.GetMsg());
        const std::string token(util::Trim(error.GetToken()));
        if (token.starts_with('%')) throw ExpressionError("'%' means nothing here: 20 % is 0.2");
        throw ExpressionError(fmt::format("'{}' stands where an operator or the end is expected", token));
    }
}

}  // namespace

double Evaluate(std::string_view formula, Parameters parameters) {
    const std::optional<double> plain = util::ParseNumber<double>(formula);
    const double result = plain ? *plain : Calculate(formula, parameters);
    if (!std::isfinite(result)) throw ExpressionError("the result is not a number");
    return result;
}

std::optional<double> GlobalExpressionParamater(std::string_view name) {
    for (const auto& [known, value] : GlobalExpressionParamaters)
        if (known == name) return value;
    return std::nullopt;
}

bool UsesName(std::string_view formula, std::string_view name) {
    const std::vector<std::string_view> names = Names(formula);
    return std::find(names.begin(), names.end(), name) != names.end();
}

std::string ReplaceName(std::string_view formula, std::string_view name, std::string_view with) {
    std::string result;
    const char* copiedTo = formula.data();
    for (std::string_view found : Names(formula)) {
        if (found != name) continue;
        // Copies the text since the last match, then the new name: x by y in "x+max(x, 2)" gives
        // "y+max(y, 2)". What is put in gets no brackets of its own.
        result.append(copiedTo, found.data()).append(with);
        copiedTo = found.data() + found.size();
    }
    return result.append(copiedTo, formula.data() + formula.size());
}

double AsWritten(float value) {
    char text[32];
    // Widening 0.85f alone gives about 0.85000002; its shortest text, "0.85", read back as a
    // double gives 0.85. The widened value stays if the text cannot be read.
    double result = value;
    std::from_chars(text, std::to_chars(text, text + sizeof text, value).ptr, result);
    return result;
}

}  // namespace authoring
