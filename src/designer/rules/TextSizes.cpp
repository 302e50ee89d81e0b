/*
 * Lays out the names of towers and the names and descriptions of upgrades in each language, with
 * the fonts of the session's pictures, and refuses a text that overflows its box. The boxes are
 * constants here, so no panel has to be opened for the check.
 */
#include <fmt/core.h>

#include "designer/rules/Rules.h"
#include "engine/assets/Assets.h"
#include "engine/draw/TextLayout.h"
#include "player/texts/LocalizationManager.h"

// That the names and descriptions of towers and upgrades fit, in each language: there are too many to look at.
namespace designer {
namespace {

// The values mirror the layouts in the files named beside the constants; if a box changes there,
// it has to change here, or the check measures the wrong space.
struct Box {
    const char *font, *where;
    float minSize, lineHeight;
    bool wraps;
    util::Vector2 size;
};
constexpr Box kRibbon = {"head", "the tower's panel", 44, 1, false, {560, 98}};          // hud/panels/parts.xml
constexpr Box kTile = {"text", "the tiles of towers", 36, 0.86f, true, {206, 84}};       // ui/live/challenge.xml
constexpr Box kButton = {"text", "the upgrade's button", 36, 0.95f, true, {286, 86}};    // hud/panels/upgrades.xml
constexpr Box kCard = {"text", "the card beside the upgrade", 32, 1, true, {804, 174}};  // hud/panels/parts.xml

}  // namespace

void CheckTextSizes(Session& session) {
    engine::Assets fonts;
    session.pictures.AddFonts(fonts);
    const auto check = [&](const std::string& key, const Box& box) {
        for (const Text language : player::LocalizationManager::languageCodes) {
            const auto text = session.Texts(language).find(key);
            // A language without this text is passed over; for English, CheckTextKeys tells of it.
            if (text == session.Texts(language).end()) continue;
            engine::TextLayout layout;
            layout.Set(text->second.value,
                       {.font = fonts.FindFont(box.font),
                        .minSize = box.minSize,
                        .wrap = box.wraps,
                        .lineHeight = box.lineHeight},
                       box.size);
            // The fault is placed at the text in its own language, so one key can be refused in
            // several tables.
            if (layout.Overflows())
                session.faults.Refuse(text->second.place,
                                      fmt::format("'{}' is too long for {}: shorten it", key, box.where));
        }
    };
    // A tower's name must fit both boxes, and can be refused for each.
    for (const CascadingItem* entry : session.project.All("TowerDetails"))
        for (const Box* box : {&kRibbon, &kTile}) check(std::string(entry->id), *box);
    for (const CascadingItem* upgrade : session.project.All("Upgrade")) {
        check(std::string(upgrade->object.name), kButton);
        check(std::string(upgrade->object.name) + " Description", kCard);
    }
}

}  // namespace designer
