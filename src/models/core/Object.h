#pragma once

#include "util/Blocks.h"
#include "util/Ref.h"
#include "util/Text.h"

namespace models {

using namespace util;

class ClassInfo;

// Anything that the game data can hold in a slot: a definition, a plain record, a mutator, an array, a list, a
// dictionary. It knows its class at run time. Only the kernel creates objects (see Make in Model.h): every field starts
// as zero.
class Object : public Counted, public InBlocks {
public:
    const ClassInfo& Class() const;
    std::uint32_t ClassNumber() const { return classNumber_; }

    // True for T and everything derived from it.
    template <class T>
    bool Is() const {
        return T::info.Covers(classNumber_);
    }

private:
    friend class ClassInfo;
    std::uint32_t classNumber_ = 0;
};

// The object as a T, or null when it is none or there is none.
template <class T>
T* As(const Object* object) {
    return object && object->Is<T>() ? const_cast<T*>(static_cast<const T*>(object)) : nullptr;
}
template <class T, class U>
T* As(const Ref<U>& object) {
    return As<T>(object.Get());
}

}  // namespace models
