// Holds every definition class to the layout that the stored game-data files rely on (data/record-fields.txt).

#include <gtest/gtest.h>

#include <fstream>
#include <string>
#include <vector>

#include "models/core/ClassInfo.h"
#include "util/TextFormat.h"

namespace models {
namespace {

// One class of the table. nameSpace comes from the heading above the row and is empty where no
// namespace applies; base is "-" for a class without one.
struct Row {
    std::string name, nameSpace, base;
    std::vector<std::string> fields;  // "name letter", with the referred type in brackets where it is checked
};

// Copies each trimmed piece into its own string, so the result stays valid after the line it was
// cut from is overwritten by the next getline.
std::vector<std::string> Pieces(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (const std::string_view piece : Split(text, separator)) pieces.emplace_back(Trim(piece));
    return pieces;
}

// The path is relative, so the test depends on the working directory. If the file can't be opened,
// the first getline fails and the result is empty, which the test rejects before it compares
// anything.
std::vector<Row> Table() {
    std::ifstream file("tests/models/data/record-fields.txt");
    std::vector<Row> rows;
    std::string line, nameSpace;
    while (std::getline(file, line)) {
        // Headings are comment lines too, so they must be read before the skip below. "# Assets.X"
        // sets the namespace "Assets.X" for the rows that follow, until another heading replaces
        // it or one starting with "# (" clears it.
        if (line.starts_with("# Assets.")) nameSpace = line.substr(2);
        if (line.starts_with("# (")) nameSpace.clear();
        if (line.empty() || line[0] == '#') continue;
        // Whatever follows a ';' is dropped; without one, find gives npos and substr keeps the
        // whole line. The rest is name : base : fields, and at() throws on a row with fewer than
        // three parts.
        const std::vector<std::string> parts = Pieces(std::string_view(line).substr(0, line.find(';')), ':');
        Row row{parts.at(0), nameSpace, parts.at(1), {}};
        if (parts.at(2) != "-") row.fields = Pieces(parts.at(2), ',');
        rows.push_back(row);
    }
    return rows;
}

const char* ValueName(const FieldInfo& field) {
    switch (field.valueKind) {
        case FieldKind::Int: return "int";
        case FieldKind::Float: return "float";
        case FieldKind::Text: return "string";
        case FieldKind::Vector3: return "Vector3";
        case FieldKind::TargetType: return "TargetType";
        default: return "FreeplayQuorbGroupModel.Bounds";
    }
}

// Empty for kinds that refer to no other type. The spelling has to match the table to the letter,
// because the results are compared as strings.
std::string ReferredType(const FieldInfo& field) {
    switch (field.kind) {
        case FieldKind::Object: return std::string(field.target->Name());
        case FieldKind::Array: return std::string(field.target->Name()) + "[]";
        case FieldKind::List: return "List<" + std::string(field.target->Name()) + ">";
        case FieldKind::ValueArray: return std::string(ValueName(field)) + "[]";
        case FieldKind::ValueList: return field.valueKind == FieldKind::Text ? "List<string>" : "List<StoreFilter>";
        default: return "";
    }
}

// A field as the table writes it.
std::string Written(const FieldInfo& field, bool withReferredType) {
    const std::string name = std::string(field.Name()) + " ";
    switch (field.kind) {
        case FieldKind::Int: return name + "i";
        case FieldKind::Float: return name + "f";
        case FieldKind::Bool: return name + "b";
        case FieldKind::Text: return name + "s";
        case FieldKind::Vector3: return name + "v";
        case FieldKind::TargetType: return name + "t";
        // These kinds have no letter in the table. A field of such a kind that is marked as stored
        // gets a text that shows the reason in the failure message.
        case FieldKind::Date:
        case FieldKind::Live:
        case FieldKind::Opaque: return name + "(cannot be stored)";
        default: return name + "r" + (withReferredType ? "(" + ReferredType(field) + ")" : "");
    }
}

TEST(Layout, ClassesHaveTheFieldsOfTheStoredFiles) {
    const std::vector<Row> table = Table();
    ASSERT_FALSE(table.empty());
    for (const Row& row : table) {
        const ClassInfo* info = ClassInfo::Find(row.name);
        SCOPED_TRACE(row.name);
        // An assertion leaves the whole test at the first class that isn't found, as everything
        // below reads through info. The expectations further down let the loop go on to the next
        // class.
        ASSERT_TRUE(info);
        // Find can return a class whose own name differs from the row's, and then the full name
        // isn't compared.
        if (!row.nameSpace.empty() && row.name == info->Name()) {
            EXPECT_EQ(info->FullName(), row.nameSpace + "." + row.name);
        }
        EXPECT_EQ(info->Base() ? info->Base()->Name() : "-", row.base);

        std::vector<std::string> fields;
        for (const FieldInfo& field : info->OwnFields()) {
            if (field.storing == Storing::NotStored) continue;
            // fields.size() is still the index of the field about to be added, so this looks at
            // the table entry in the same place. A closing bracket there asks for the referred
            // type; without it the type is left out on both sides.
            const bool isChecked = fields.size() < row.fields.size() && row.fields[fields.size()].ends_with(')');
            fields.push_back(Written(field, isChecked));
        }
        // Runs to the longer of the two lists, so a missing field and a surplus one both show up
        // against "(no more fields)".
        for (std::size_t i = 0; i < std::max(fields.size(), row.fields.size()); ++i) {
            const std::string expected = i < row.fields.size() ? row.fields[i] : "(no more fields)";
            const std::string actual = i < fields.size() ? fields[i] : "(no more fields)";
            EXPECT_EQ(actual, expected) << "stored field " << i + 1 << " of " << row.name;
            if (actual != expected) break;  // the rest would only repeat it, moved by one
        }
    }
}

}  // namespace
}  // namespace models
