/*
 * Turns the text of one field into a number, a text or a list of targets, and writes it into the
 * field's slot. Calculate chooses between taking over the parent's result, evaluating a formula,
 * filling in a text and looking up names. Other fields are read through Get, which has
 * CascadingItem calculate them first, so the work follows the dependencies and needs no set order.
 * Failures travel as exceptions: ExpressionError for a fault still to be told, SourceFailed for
 * one told already. The functions at the end work on texts alone, without a component.
 */
#include "authoring/cascade/CascadingExpression.h"

#include <fmt/core.h>

#include <cfloat>
#include <cmath>

#include "authoring/cascade/CascadingItem.h"
#include "authoring/cascade/Evaluator.h"
#include "authoring/cascade/References.h"
#include "engine/xml/FaultKinds.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

std::string ReplaceAll(std::string_view text, std::string_view part, std::string_view with) {
    // `part` must not be empty, or the loop would never advance. Inserted text is not searched
    // again, so `with` may itself contain `part`.
    std::string result;
    for (std::size_t at; (at = text.find(part)) != std::string_view::npos; text.remove_prefix(at + part.size()))
        result.append(text.substr(0, at)).append(with);
    return result.append(text);
}

Items GetVariables(const SceneObject& object) { return object.Find("Variable", Scope::Own); }

// One field of one component.
class CascadingExpression {
public:
    CascadingExpression(CascadingItem& item, int index) : item_(&item), index_(index) {}

    void Calculate() const {
        Slot& slot = item_->slots[index_];
        // Empty text takes over the parent's result, with one exception: a reference stated as
        // empty goes to Resolve and ends with no targets, so a component can drop its parent's
        // references. An unstated field inherits if the parent has the field; a stated empty one
        // without such a parent fails in Required.
        if (OwnText().empty() && (slot.text ? !Declared().IsReference() : bool(Source("x")))) Inherit(slot);
        else if (Declared().IsFormula()) slot.number = CalculateNumber();
        else if (Declared().IsReference()) Resolve(slot);
        else slot.value = CalculateText();

        if (Declared().isRequired && slot.targets.empty() && slot.value.IsNullOrEmpty())
            throw ExpressionError("this field must be set");
    }

private:
    const Field& Declared() const { return item_->type.fields[index_]; }

    // With the start value of the class where there is neither a text nor anything to take over.
    std::string_view OwnText() const {
        // A stated text counts even when it is empty. Without one, a parent comes before the
        // variable on the transformed object, and that before the start value; a formula without a
        // start value reads as 0.
        if (const Text text = item_->slots[index_].text) return text;
        if (Source("x")) return "";
        if (Namesake()) return "{x}";
        return Declared().start.empty() && Declared().IsFormula() ? "0" : Declared().start;
    }

    const Slot& Get() const {
        const Slot& slot = item_->Calculated(index_);
        // Calculated works the slot out if need be. One that is still Calculating lies further up
        // the call stack, so a field reached again through its own sources ends here and does not
        // recurse forever.
        if (slot.state == Slot::State::Calculating) throw ExpressionError("it depends on itself");
        if (slot.state == Slot::State::Invalid) throw SourceFailed();
        return slot;
    }

    void Inherit(Slot& slot) const {
        // The finished result is copied, not the text, so names in the parent's formula keep the
        // meaning they had there.
        const Slot& inherited = Required("x").Get();
        slot.number = inherited.number;
        slot.value = inherited.value;
        slot.targets = inherited.targets;
    }

    // ---- sources ----------------------------------------------------------------------------------------------------

    std::optional<CascadingExpression> SameFieldOf(CascadingItem* other) const {
        if (!other) return std::nullopt;
        const int index = &other->type == &item_->type ? index_ : other->type.FieldIndex(Declared().name);
        return index < 0 ? std::nullopt : std::optional(CascadingExpression(*other, index));
    }

    static std::optional<CascadingExpression> VariableOn(const SceneObject& object, std::string_view name) {
        for (CascadingItem* variable : GetVariables(object))
            if (variable->id == name) return CascadingExpression(*variable, variable->type.FieldIndex("value"));
        return std::nullopt;
    }

    std::optional<CascadingExpression> Source(std::string_view name) const {
        if (name == "x") return SameFieldOf(item_->Parent());
        if (name == "b") return SameFieldOf(item_->GetBase());
        if (name == "t") return SameFieldOf(item_->InNewBase());
        if (item_->Is("Variable")) return std::nullopt;
        // The search starts on the component's own object and climbs, so the nearest variable
        // hides one of the same name further up.
        for (const SceneObject* at = &item_->object; at; at = at->parent)
            if (const auto variable = VariableOn(*at, name)) return variable;
        return std::nullopt;
    }

    CascadingExpression Required(std::string_view name) const {
        if (const auto source = Source(name)) return *source;
        if (name == "x")
            throw ExpressionError(OwnText().empty() ? "it is empty"
                                                    : "there is no parent to take 'x' from; '*' multiplies");
        if (item_->Is("Variable"))
            throw ExpressionError(name == item_->id
                                      ? fmt::format("write x in place of '{}', as it is the value before", name)
                                      : fmt::format("a variable cannot use another one, as '{}': write the formula "
                                                    "where '{}' is used",
                                                    name, item_->id.View()));
        throw ExpressionError(fmt::format("nothing is called '{}' here", name), engine::xml::FaultKind::unknownName,
                              name);
    }

    // For a variable beside a ModVariables: the one of its name on the object that is transformed. `x` stands for the
    // text of that; in later states `x` is the result.
    std::optional<CascadingExpression> Namesake() const {
        if (!item_->Is("Variable")) return std::nullopt;
        for (CascadingItem* mod : item_->object.Find("ModVariables", Scope::Own)) {
            // A ModVariables carried over from an earlier state is passed over; its transformation
            // is already in x.
            const SceneObject* from = mod->IsCopyOfParent() ? nullptr : mod->ObjectIn("from");
            if (const auto namesake = from ? VariableOn(*from, item_->id) : std::nullopt) return namesake;
        }
        return std::nullopt;
    }
    std::optional<std::string_view> Expansion() const {
        const auto namesake = Namesake();
        return namesake ? std::optional(namesake->OwnText()) : std::nullopt;
    }

    std::string FillPlaceholders(std::string_view text, std::string_view open, std::string_view close) const {
        std::string result;
        for (std::size_t at; (at = text.find('{')) != std::string_view::npos;) {
            const std::size_t end = text.find('}', at);
            if (end == std::string_view::npos) throw ExpressionError("a '{' is never closed");
            const std::string_view name = text.substr(at + 1, end - at - 1);
            result.append(text.substr(0, at)).append(open);
            // The brackets keep a source's formula together: '{x}*2' over a parent's 'a+1' becomes
            // '(a+1)*2'. If a is 3 at the parent and 5 here, that is 12, while 'x*2' gives 8. What
            // is filled in is not scanned again; the source has resolved its own braces.
            if (name != "empty" && name != "Empty") result += Required(name).SubstitutedExpression();
            result += close;
            text.remove_prefix(end + 1);
        }
        return result.append(text);
    }

    std::string SubstitutedExpression() const {
        // Get comes first even though a formula leaves the slot unread: it stops on a failed or
        // circular source before the texts are expanded into each other.
        const Slot& slot = Get();
        return Declared().IsFormula() ? Formula() : std::string(slot.value.View());
    }

    // ---- formulas ---------------------------------------------------------------------------------------------------

    // In a truth value `{name}` is the value of that name, not its formula.
    std::string Clean(std::string_view expression) const {
        std::string text(expression);
        // Dropping the braces turns '{x}' into 'x', which is then evaluated. A '#' still brings in
        // the formula, as Formula rewrites it after this step.
        if (Declared().kind == Kind::Bool) std::erase_if(text, [](char c) { return c == '{' || c == '}'; });
        return text;
    }

    std::string Formula() const {
        std::string text = Clean(OwnText().empty() ? "x" : OwnText());
        if (text.find_first_of("#{") == std::string::npos) return text;
        text = ReplaceAll(text, "#", "{x}");
        // The namesake's text goes in before the placeholders are filled, so that those within it
        // are filled from this variable as well.
        if (const auto expansion = Expansion()) text = ReplaceAll(text, "{x}", fmt::format("({})", *expansion));
        return FillPlaceholders(text, "(", ")");
    }

    std::optional<double> Parameter(std::string_view name) const {
        if (GlobalExpressionParamater(name) && !Source(name)) return std::nullopt;
        if (GlobalExpressionParamater(name)) throw ExpressionError(fmt::format("a variable hides '{}'", name));
        const CascadingExpression source = Required(name);
        if (!source.Declared().IsFormula()) throw ExpressionError(fmt::format("'{}' is a text", name));
        return source.Get().number;
    }

    double CalculateNumber() const {
        const auto sources = [&](std::string_view name) { return Parameter(name); };
        const auto withExpansion = [&](std::string_view name) -> std::optional<double> {
            const auto expansion = name == "x" ? Expansion() : std::nullopt;
            // The namesake's text is evaluated with the plain sources, so an x inside it is the
            // parent's value and is not expanded once more.
            return expansion ? Evaluate(*expansion, sources) : sources(name);
        };
        const double value = Evaluate(Formula(), withExpansion);
        if (Declared().kind == Kind::Bool && value != 0 && value != 1)
            throw ExpressionError(fmt::format("{} is neither true nor false", value));
        // A result of 2.5 is refused, not rounded. The range is checked here because converting a
        // larger value to int would be undefined.
        if (Declared().kind == Kind::Int && (value != std::floor(value) || value < INT32_MIN || value > INT32_MAX))
            throw ExpressionError(fmt::format("{} is not a whole number that fits; round() makes one", value));
        if (std::abs(value) > FLT_MAX) throw ExpressionError("the number is too large");
        return Declared().kind == Kind::Float ? AsWritten(static_cast<float>(value)) : value;
    }

    // ---- texts ------------------------------------------------------------------------------------------------------

    Text CalculateText() const {
        // Follows '#' up to the first text that says something else, but fills that in from this
        // component. If the grandparent is 'a', the parent '{x}!' and this one '#', the parent
        // gives 'a!' and this one 'a!!'.
        CascadingExpression author = *this;
        while (author.OwnText() == "#") author = author.Required("x");
        std::string text(author.OwnText());
        if (const auto expansion = Expansion()) text = ReplaceAll(text, "{x}", *expansion);
        text = FillPlaceholders(text, "", "");

        if (Declared().kind == Kind::Numbers && !ParseNumbers(text)) throw ExpressionError("these are not numbers");
        if (Declared().kind == Kind::Asset && text.find_first_of(".:") != std::string::npos)
            throw ExpressionError("an asset goes by its plain name, without '.' or ':'");
        const std::string_view word = std::string_view(text).substr(text.starts_with('!'));
        if (Declared().isTruthText && !text.empty() && word != "true" && word != "false")
            throw ExpressionError("this is 'true' or 'false', letter for letter");
        return text;
    }

    // ---- references -------------------------------------------------------------------------------------------------

    void Resolve(Slot& slot) const {
        const Kind kind = Declared().kind;
        const ItemClass* wanted = ItemClass::Find(Declared().className);
        // Placeholders come first, so one variable can supply several names. Blank pieces are
        // passed over: 'a, ,b' gives two targets.
        for (Text piece : SplitAtCommas(FillPlaceholders(OwnText(), "", ""))) {
            const std::string_view name = Trim(piece);
            if (name.empty()) continue;
            // Targets are untyped: object kinds store SceneObject pointers, the others
            // CascadingItem pointers, and readers must cast back to the same type.
            if (kind == Kind::Object || kind == Kind::Objects) slot.targets.push_back(&FindObject(item_->object, name));
            else slot.targets.push_back(&FindComponent(item_->object, name, wanted));
        }
        if (slot.targets.size() > 1 && (kind == Kind::Component || kind == Kind::Object))
            throw ExpressionError("this field takes one name");
    }

    CascadingItem* item_;
    int index_;
};

}  // namespace

void Calculate(CascadingItem& item, int fieldIndex) { CascadingExpression(item, fieldIndex).Calculate(); }

bool UsesParent(const Field& field, std::string_view text) {
    if (field.IsReference()) return false;
    if (field.IsFormula()) return text.find('#') != std::string_view::npos || UsesName(text, "x");
    // In a text '#' counts if it stands alone; in a formula it may stand anywhere.
    return text == "#" || text.find("{x}") != std::string_view::npos;
}

std::string Compose(const Field& field, std::string_view text, std::string_view inPlaceOfParent) {
    if (!field.IsFormula()) return ReplaceAll(text == "#" ? "{x}" : text, "{x}", inPlaceOfParent);
    // The spellings are brought to a bare x first, so that no braces remain around what is put in:
    // '#*2' with 'a+1' gives '(a+1)*2'.
    const std::string bare = ReplaceAll(ReplaceAll(text, "#", "x"), "{x}", "x");
    return ReplaceName(bare, "x", fmt::format("({})", inPlaceOfParent));
}

std::optional<std::vector<float>> ParseNumbers(std::string_view text) {
    constexpr const char* kBetween = " ,\t\r\n";
    std::vector<float> numbers;
    for (std::size_t start = 0; (start = text.find_first_not_of(kBetween, start)) != std::string_view::npos;) {
        const std::size_t end = text.find_first_of(kBetween, start);
        // One bad piece spoils the whole list, while an empty text gives an empty list. For the
        // last piece `end` is npos; substr cuts the length to what is left, and the next search
        // ends the loop.
        const std::optional<float> number = ParseNumber<float>(text.substr(start, end - start));
        if (!number || !std::isfinite(*number)) return std::nullopt;
        numbers.push_back(*number);
        start = end;
    }
    return numbers;
}

}  // namespace authoring
