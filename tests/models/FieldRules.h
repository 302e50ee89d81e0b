#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "models/core/Model.h"
#include "util/Vectors.h"

namespace models {

// What a copy and a comparison do with one field, for tables of what differs from the common rule (copied and
// compared).
struct FieldRule {
    const char* type;
    const char* field;
    bool isCopied;
    bool isCompared;
};

inline void Change(const FieldInfo& field, const Object& object) {
    switch (field.kind) {
        case FieldKind::Int: field.In<int>(object) += 7; break;
        case FieldKind::Float: field.In<float>(object) += 7; break;
        case FieldKind::Bool: field.In<bool>(object) = !field.In<bool>(object); break;
        case FieldKind::Text: field.In<Text>(object) = "changed"; break;
        case FieldKind::Vector3: field.In<Vector3>(object).x += 7; break;
        default: FAIL() << "only for plain values";
    }
}

inline void ExpectFieldRules(std::initializer_list<FieldRule> rules) {
    for (const FieldRule& rule : rules) {
        SCOPED_TRACE(std::string(rule.type) + "." + rule.field);
        const ClassInfo* info = ClassInfo::Find(rule.type);
        ASSERT_TRUE(info);
        const FieldInfo* field = info->Field(rule.field);
        ASSERT_TRUE(field);
        auto make = [&] {
            const Ref<Object> made = Kernel::Begin(*info);
            Kernel::Finish(*made);
            return Ref<Model>(static_cast<Model*>(made.Get()));
        };
        const Ref<Model> one = make(), changed = make();
        ASSERT_TRUE(one->IsEqual(changed.Get()));
        Change(*field, *changed);
        EXPECT_EQ(one->IsEqual(changed.Get()), !rule.isCompared) << "compared";

        const Ref<Model> copy = changed->Clone();
        const bool isSame = std::memcmp(&field->In<char>(*copy), &field->In<char>(*changed), field->size) == 0;
        EXPECT_EQ(isSame, rule.isCopied) << "copied";
    }
}

}  // namespace models
