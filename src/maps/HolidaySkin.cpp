/*
 * Fits a scene to the events whose names are handed in. The base class only answers whether one of
 * its own events is among them, and the derived classes ask it before they switch objects, swap
 * pictures or materials, or destroy their own object. Dress takes them in the order given and
 * passes over those destroyed on the way.
 */
#include "maps/HolidaySkin.h"

#include <algorithm>

#include "engine/objects/Describe.h"
#include "engine/world/MeshRenderer.h"
#include "engine/world/SpriteRenderer.h"

namespace maps {

ENUM_NAMES(EventName, None, Halloween, Christmas, Race, Easter, Fireworks, FourthOfJuly, BastilleDay)

namespace {

using async::Weak;
using engine::Object;
using Skins = std::span<const std::string>;

// In the order of EventName.
constexpr std::string_view kSkinTexts[] = {"none",   "halloween", "christmas", "race",
                                           "easter", "fireworks", "4thOfJuly", "bastilleDay"};

void SetAllActive(const std::vector<Weak<Object>>& objects, bool active) {
    for (const Weak<Object>& object : objects) {
        // References that are unset, or whose object is gone, are passed over.
        if (object) object->SetActive(active);
    }
}

class DisableEventObjects : public HolidaySkin {
public:
    COMPONENT(DisableEventObjects, HolidaySkin)
    bool OnSkin(Skins skins) override {
        // Without a match the objects stay as they are; they are not switched on.
        if (HolidaySkin::OnSkin(skins)) SetAllActive(objects, false);
        return true;
    }

private:
    std::vector<Weak<Object>> objects;
};

class EnableEventObjects : public HolidaySkin {
public:
    COMPONENT(EnableEventObjects, HolidaySkin)
    bool OnSkin(Skins skins) override {
        // Without a match its own object goes, while the listed ones are left alone.
        if (HolidaySkin::OnSkin(skins)) SetAllActive(objects, true);
        else GetObject().DestroyNow();
        return true;
    }

private:
    std::vector<Weak<Object>> objects;
};

class SwapEventObject : public HolidaySkin {
public:
    COMPONENT(SwapEventObject, HolidaySkin)
    bool OnSkin(Skins skins) override {
        if (!HolidaySkin::OnSkin(skins)) return true;
        // The display comes first, because this component, which holds the reference, may go with
        // its object in the next line.
        if (display) display->SetActive(true);
        GetObject().DestroyNow();
        return true;
    }

private:
    Weak<Object> display;
};

class SwapEventSprite : public HolidaySkin {
public:
    COMPONENT(SwapEventSprite, HolidaySkin)
    bool OnSkin(Skins skins) override {
        engine::SpriteRenderer* renderer = Get<engine::SpriteRenderer>();
        if (renderer && HolidaySkin::OnSkin(skins)) renderer->sprite = sprite;
        return true;
    }

private:
    const engine::Sprite* sprite = nullptr;
};

class SwapEventTexture : public HolidaySkin {
public:
    COMPONENT(SwapEventTexture, HolidaySkin)
    bool OnSkin(Skins skins) override {
        if (!HolidaySkin::OnSkin(skins)) return true;
        // Replaces the whole list of materials on each renderer found, not single entries.
        for (engine::MeshRenderer* renderer : GetObject().FindAllBelow<engine::MeshRenderer>())
            renderer->materials = materials;
        return true;
    }

private:
    std::vector<std::shared_ptr<engine::Material>> materials;
};

DEFINE_COMPONENT(DisableEventObjects) { FIELDS(objects); }
DEFINE_COMPONENT(EnableEventObjects) { FIELDS(objects); }
DEFINE_COMPONENT(SwapEventObject) { FIELDS(display); }
DEFINE_COMPONENT(SwapEventSprite) { FIELDS(sprite); }
DEFINE_COMPONENT(SwapEventTexture) { FIELDS(materials); }

}  // namespace

DEFINE_COMPONENT(HolidaySkin) { FIELDS(eventNames); }

bool HolidaySkin::OnSkin(Skins skins) {
    return std::ranges::any_of(eventNames, [&](EventName event) {
        // The enum's value is the index into the texts, so both must keep the same order:
        // FourthOfJuly is 6 and gives "4thOfJuly". One match is enough, and a component without
        // events matches nothing.
        return std::ranges::find(skins, kSkinTexts[static_cast<int>(event)]) != skins.end();
    });
}

void HolidaySkin::Dress(const std::vector<HolidaySkin*>& all, Skins skins) {
    // The weak copies are made before the first call. A skin that another one destroys then reads
    // as empty, where a plain pointer would dangle.
    for (const Weak<HolidaySkin>& skin : std::vector<Weak<HolidaySkin>>(all.begin(), all.end())) {
        if (skin) skin->OnSkin(skins);
    }
}

}  // namespace maps
