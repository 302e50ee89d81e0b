#include "engine/Device.h"
#include "engine/assets/Sprite.h"
#include "engine/draw/GatheredAtlas.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Pointer.h"

namespace engine {
namespace {

// Stands on objects that lead to other screens. The pictures of those are read while this screen is shown, so that they
// open without a wait. One sprite is enough for an atlas.
class Foresight final : public Component, public HoverHandler {
public:
    COMPONENT(Foresight, Component)

private:
    void OnEnable() override {
        if (!pointedAt) ExpectAll();
    }
    void OnPointerEnter() override { ExpectAll(); }

    void ExpectAll() const {
        Device& device = Stage::Current().GetDevice();
        for (const Sprite* sprite : sprites) {
            if (sprite && sprite->texture) device.Expect(*sprite->texture);
        }
        if (world) device.Expect(Stage::Current().GetGatheredAtlas().Page());
    }

    std::vector<const Sprite*> sprites;
    bool world = false;      // they show a world: it is drawn from a page of its own
    bool pointedAt = false;  // on a button: only when the pointer reaches it, for what few players open
};
DEFINE_COMPONENT(Foresight) { FIELDS(sprites, world, pointedAt); }

}  // namespace
}  // namespace engine
