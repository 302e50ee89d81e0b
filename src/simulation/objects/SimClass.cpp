/*
 * Numbers the classes of simulated objects and finds the one that runs a given definition. Each
 * SimClass registers itself when constructed, and the first call of All sorts and numbers what is
 * there by then. A class registered later would be left out. ThatRuns builds its table once, on
 * top of that numbering.
 */
#include "simulation/objects/SimClass.h"

#include <algorithm>
#include <stdexcept>

#include "models/core/ClassInfo.h"

namespace simulation {
namespace {

std::vector<SimClass*>& Registered() {
    // A local static exists as soon as the first constructor asks for it, whichever source file is
    // initialised first.
    static std::vector<SimClass*> classes;
    return classes;
}

}  // namespace

SimClass::SimClass(const char* name, const SimClass* base, const Hooks& hooks, const ClassInfo* definition)
    : name_(name), base_(base), hooks_(hooks), definition_(definition) {
    Registered().push_back(this);
}

const std::vector<const SimClass*>& SimClass::All() {
    static const std::vector<const SimClass*> classes = Prepare();
    return classes;
}

std::vector<const SimClass*> SimClass::Prepare() {
    std::vector<SimClass*> classes = Registered();
    // By name, so that numbers don't depend on the order of linking.
    std::sort(classes.begin(), classes.end(), [](SimClass* a, SimClass* b) { return a->Name() < b->Name(); });
    std::vector<const SimClass*> numbered;
    // Gives a class its number, then those of its whole subtree, so count_ spans the class and all
    // below it. If B and C derive from A, and D from B, the numbers are A 0, B 1, D 2, C 3, and B
    // has count 2. B covers D, as 2 - 1 < 2, but not C. For A the unsigned difference wraps to a
    // huge value and fails too.
    auto number = [&](auto& self, SimClass& info) -> void {
        info.number_ = static_cast<std::uint32_t>(numbered.size());
        numbered.push_back(&info);
        for (SimClass* other : classes)
            if (other->base_ == &info) self(self, *other);
        info.count_ = static_cast<std::uint32_t>(numbered.size()) - info.number_;
    };
    for (SimClass* info : classes)
        if (!info->base_) number(number, *info);
    return numbered;
}

const SimClass* SimClass::ThatRuns(const ClassInfo& definition) {
    static const std::vector<const SimClass*> implemetationLookup = [] {
        // Without this error nobody would notice: the match takes such a definition for one that is only read.
        for (const SimClass* own : All()) {
            const bool isOnlyABase = own->count_ > 1;
            // A class with others derived from it is exempt, since it may serve only as their
            // base.
            if (own->definition_ && !isOnlyABase && own->definition_->ImplementationType().empty())
                throw std::logic_error(std::string(own->name_) + " is never made: the DEFINE_MODEL of " +
                                       own->definition_->UniqueName() + " needs f.Runs()");
        }
        std::vector<const SimClass*> found(ClassInfo::All().size());
        for (const ClassInfo* info : ClassInfo::All()) {
            if (info->ImplementationType().empty()) continue;
            // A definition that names no class of its own is run like its base.
            for (const ClassInfo* level = info; level && level->ImplementationType() == info->ImplementationType();
                 level = level->Base()) {
                // The nearest level with a class wins. If several classes name the same
                // definition, the last in number order is taken, so a derived class comes before
                // its base.
                for (const SimClass* own : All())
                    if (own->definition_ == level) found[info->Number()] = own;
                if (found[info->Number()]) break;
            }
        }
        return found;
    }();
    // Null when no class was found for the definition.
    return implemetationLookup[definition.Number()];
}

}  // namespace simulation
