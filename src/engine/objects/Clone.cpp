/*
 * Copies an object with its components and all that is below it, in two passes. The first builds
 * the tree and marks every original, through copy_, with its copy; the second copies the fields
 * and uses the marks to turn references inside the tree to the copies. The marks are shared state
 * on the originals, so they are cleared before the copy is handed out. CloneNamed then sets the
 * name, flag and parent, and refreshes the copy last.
 */
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"

namespace engine {

// First the whole tree, then the fields: a reference may lead to what comes later.
class Cloner {
public:
    Object& Clone(const Object& original) {
        Object& copy = CopyTree(original, nullptr);
        original.Search(Reach::all, [this](Object& object) {
            for (Component* component : object.Components()) CopyFields(*component);
            return false;
        });
        // Only after the last CopyFields, which still needs the marks. One that stayed would make
        // a later clone of some other tree, with a reference to this one, point into this copy.
        original.Search(Reach::all, [](Object& object) {
            object.copy_ = nullptr;
            for (Component* component : object.Components()) component->copy_ = nullptr;
            return false;
        });
        return copy;
    }

private:
    // Parents come before children, since each child is made with its copied parent. The fields of
    // the components still have their start values after this.
    static Object& CopyTree(const Object& original, Object* parent) {
        Object& copy = Object::MakeAsleep(parent, Stage::Current().LooseObjects());
        original.copy_ = &copy;
        copy.name = original.name;
        copy.tag = original.tag;
        copy.layer = original.layer;
        copy.origin = original.origin;
        copy.isActiveSelf_ = original.isActiveSelf_;
        copy.CopyPlace(original);
        copy.components_.reserve(original.Components().size());
        copy.children_.reserve(original.Children().size());
        for (const Component* component : original.Components())
            component->copy_ = &copy.Adopt(component->Class().make());
        for (const Object* child : original.Children()) CopyTree(*child, &copy);
        return copy;
    }

    // Both components are of the same class, so Describe lists their fields in the same order, and
    // index i means the same field in both. Describe appends, hence the clearing first.
    void CopyFields(Component& original) {
        for (Fields* f : {&from_, &to_}) {
            f->fields.clear();
            f->operations.clear();
        }
        original.Describe(from_);
        static_cast<Component*>(original.copy_)->Describe(to_);
        for (std::size_t i = 0; i < to_.fields.size(); ++i) {
            const Fields::Field& field = to_.fields[i];
            field.kind->copy(field.address, from_.fields[i].address);
            Repoint(*field.kind, field.address);
        }
    }

    // After the plain copy a reference still leads to the original's target. If that target has a
    // copy_, it lies in the cloned tree and the reference moves to the copy; an empty reference,
    // or one that leads outside the tree, stays as it is. Records and lists are searched for
    // references in turn.
    static void Repoint(const FieldKind& kind, void* address) {
        switch (kind.shape) {
            case FieldKind::Shape::value: break;
            case FieldKind::Shape::reference: {
                auto& reference = *static_cast<async::WeakLiving*>(address);
                const auto* target = static_cast<const Part*>(reference.Get());
                if (target && target->copy_) reference = target->copy_;
                break;
            }
            case FieldKind::Shape::record: {
                Fields f;
                kind.describe(address, f);
                for (const Fields::Field& field : f.fields) Repoint(*field.kind, field.address);
                break;
            }
            case FieldKind::Shape::list:
                for (std::size_t i = 0; void* item = kind.at(address, i); ++i) Repoint(*kind.item, item);
                break;
        }
    }

    Fields from_, to_;
};

Object& Object::CloneNamed(util::Text name, Object* parent, bool active) const {
    // Checked before anything is made, so that a dead parent leaves no half-placed copy behind.
    if (parent && !parent->IsAlive()) throw async::Gone();
    static Cloner cloner;  // keeps its lists; nothing wakes while it works
    Object& copy = cloner.Clone(*this);
    copy.name = name;
    // Only the root takes the given flag; the objects below keep those of their originals.
    copy.isActiveSelf_ = active;
    if (parent) {
        // CopyTree made the root without a parent, so it has to leave that place before it gets
        // its own.
        copy.Detach();
        copy.Attach(parent, Stage::Current().LooseObjects());
    }
    copy.Refresh();
    return copy;
}

}  // namespace engine
