#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "models/core/ClassInfo.h"

namespace loader {

using namespace models;

// What one set of collections in the file is made of. The plain ones have their elements with them, the others get
// theirs from a link at the end of the file.
enum class SetKind : std::uint8_t {
    Array,
    Int32Array,
    SingleArray,
    StringArray,
    Vector3Array,
    BoundsArray,
    TargetTypeArray,
    List,
    StringList,
    StoreFilterList,
    Dictionary,
    ModelDictionary,  // in links only: no keys in the file, they are the names of the values
};

// As what a class comes into a file whose fixed sequence lacks it: itself, or as the element of a collection.
enum class Added : std::uint8_t { Record, Array, List, Dictionary };

// The sequence of a game-data file. Neither class names nor type tags stand in the file, so reader and writer both go
// by this.
struct Plan {
    struct Set {
        SetKind kind;
        std::string name;
        const ClassInfo* element;  // null for plain elements
    };
    struct Record {
        std::string name;
        const ClassInfo* info;
    };
    std::vector<Set> sections;
    std::vector<Record> records;
    std::vector<Set> links;

    // The sequence that every file without a trailer has.
    static const Plan& Fixed();

    // Classes that came later have their place at the end of their band: arrays after arrays, lists after lists. The
    // file then ends with a trailer that lists them.
    void Add(Added kind, const ClassInfo& info);
};

// The trailer, the last bytes of a file:
//   Int32 count, then for each class a byte (Added) and its full name like any other text, Int32 length of all this,
//   and kTrailerMark.
inline constexpr std::string_view kTrailerMark = "added classes";

}  // namespace loader
