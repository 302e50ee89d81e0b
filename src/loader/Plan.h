#pragma once

#include <cstdint>
#include <string>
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

// The sequence of a game-data file. Neither class names nor type tags stand in the file, so reader and writer both go
// by this.
struct Plan {
    struct Set {
        SetKind kind;
        std::string name;
        const ClassInfo* element;  // null for plain elements, and if the program has no such class
    };
    struct Record {
        std::string name;
        const ClassInfo* info;  // null if the program has no such class
    };
    std::vector<Set> sections;
    std::vector<Record> records;
    std::vector<Set> links;

    // The sequence that every file without a trailer has.
    static const Plan& Fixed();

    // Classes that came later have their place at the end of their band: arrays after arrays, lists after lists. The
    // file then ends with a trailer that lists them.
    void AddSection(SetKind kind, const ClassInfo& element);
    void AddRecord(const ClassInfo& info);
};

// The trailer, the last bytes of a file:
//   Int32 count, then for each class a byte (0 record, 1 array, 2 list, 3 dictionary) and its full name like any other
//   text, Int32 length of all this, and trailerMark.
inline constexpr char trailerMark[] = "added classes";
enum class Added : std::uint8_t { Record, Array, List, Dictionary };

}  // namespace loader
