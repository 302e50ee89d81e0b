#include "authoring/TestDocuments.h"

#include <fmt/core.h>
#include <fmt/ranges.h>

#include "authoring/cascade/References.h"
#include "loader/Graph.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

std::string ToText(Text text) { return text ? std::string(text.View()) : "none"; }
std::string ToText(int number) { return std::to_string(number); }
std::string ToText(float number) { return ToGeneral(number); }
std::string ToText(const Vector3& v) { return fmt::format("{:.5g} {:.5g} {:.5g}", v.x, v.y, v.z); }

template <class V>
bool AddValues(const Object& object, std::vector<std::string>& texts) {
    const auto* array = As<ValueArray<V>>(&object);
    for (int i = 0; array && i < array->Length(); ++i) texts.push_back(ToText(array->Values()[i]));
    return array;
}

std::string ToText(const Object* object) {
    if (!object) return "none";
    if (const Model* model = As<Model>(object)) return ToText(model->name);
    std::vector<std::string> texts;
    AddValues<Text>(*object, texts) || AddValues<int>(*object, texts) || AddValues<float>(*object, texts) ||
        AddValues<Vector3>(*object, texts);
    const auto* dictionary = As<ObjectDictionary>(object);
    for (int i = 0; i < loader::ElementCount(*object); ++i)
        texts.push_back(dictionary ? ToText(dictionary->Key(i)) : ToText(loader::ElementAt(*object, i)));
    return fmt::format("[{}]", fmt::join(texts, "|"));
}

}  // namespace

CascadingItem& Documents::Item(std::string_view reference) {
    return FindComponent(*project.documents.front(), reference, nullptr);
}

std::string FieldText(const Object& definition, std::string_view path) {
    const std::size_t dot = path.find('.');
    const std::string_view name = path.substr(0, dot);
    const Object* next = nullptr;
    if (const std::optional<int> index = ParseNumber<int>(name)) {
        if (*index < loader::ElementCount(definition)) next = loader::ElementAt(definition, *index);
    } else {
        const FieldInfo* field = definition.Class().Field(name);
        if (!field) return "no such field";
        switch (field->kind) {
            case FieldKind::Int: return ToText(field->In<int>(definition));
            case FieldKind::Float: return ToText(field->In<float>(definition));
            case FieldKind::Bool: return field->In<bool>(definition) ? "true" : "false";
            case FieldKind::Text: return ToText(field->In<Text>(definition));
            case FieldKind::Vector3: return ToText(field->In<Vector3>(definition));
            default: next = field->Reference(definition).Get();
        }
    }
    return next && dot != path.npos ? FieldText(*next, path.substr(dot + 1)) : ToText(next);
}

}  // namespace authoring
