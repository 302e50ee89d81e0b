#include "bridge/handles/Selectable.h"

#include "simulation/objects/RootObject.h"

namespace bridge {

Link::Link(std::shared_ptr<const Attachment> attachment, RootObject& object)
    : attachment_(std::move(attachment)), object_(&object), id_(object.Id) {}

// While the match is attached the memory is there, whoever lives in it now.
RootObject* Link::Object() const {
    if (!object_ || !attachment_->bridge) return nullptr;
    return Handle<RootObject>(*object_, id_).Get();
}

}  // namespace bridge
