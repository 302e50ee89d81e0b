#pragma once

#include <memory>

#include "util/Delegate.h"

namespace models {}
namespace simulation {
class RootObject;
}

namespace bridge {

using namespace models;
using namespace simulation;
using namespace util;

class VistaToSimulation;

// Tells how an operation went: at once in single player, in co-op when its step has come. May be empty.
using Completion = Delegate<void(bool success)>;

// What the handles of one simulation share. The bridge empties it when that simulation goes.
struct Attachment {
    VistaToSimulation* bridge = nullptr;
};

// The way from a handle to one life of a simulated object. It may be kept for ever: once the object or its whole match
// is gone, it leads nowhere.
class Link {
public:
    Link() = default;
    Link(std::shared_ptr<const Attachment> attachment, RootObject& object);

    int Id() const { return id_; }  // stays
    VistaToSimulation* Bridge() const { return Object() ? attachment_->bridge : nullptr; }
    template <class T>
    T* Get() const {
        return static_cast<T*>(Object());
    }
    Link To(RootObject& other) const { return {attachment_, other}; }  // of the same match
    void Drop() { object_ = nullptr; }

private:
    RootObject* Object() const;

    std::shared_ptr<const Attachment> attachment_;
    RootObject* object_ = nullptr;
    int id_ = -1;
};

// What the player can point at on the map.
class Selectable {
public:
    virtual ~Selectable() = default;
    virtual int id() const { return -1; }
};

}  // namespace bridge
