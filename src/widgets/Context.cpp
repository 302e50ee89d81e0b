/*
 * Holds one pointer to the game's records for the screens to share, and finds sprites and sounds
 * by asset id. SetContext has to come first, since Context throws while the pointer is null, and
 * the accessors built on it throw with it. Texts go another way: GetText asks engine::Translation,
 * whose source SetContext installs. GetSprite and GetAudioClip use the current stage instead, its
 * assets first and then its documents.
 */
#include "widgets/Context.h"

#include "engine/assets/Assets.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Label.h"
#include "engine/ui/Translations.h"
#include "engine/world/AudioSource.h"
#include "engine/world/SpriteRenderer.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/texts/MissingTexts.h"

namespace widgets {
namespace {

player::GameContext* theContext = nullptr;

template <class T>
const T* FindInResource(std::string_view id) {
    const Object* resource = engine::Stage::Current().GetDocuments().FindResource(ResourcePathOf(id));
    return resource ? resource->FindBelow<T>() : nullptr;
}

// A sprite or clip of the asset's name spares looking through the display documents.
std::string_view PlainName(std::string_view id) {
    constexpr std::string_view kPrefix = "Prefab:Assets/";
    // "Prefab:Assets/Shots/Quill.prefab" has its dot at 25 and a prefix of 14, which leaves the 11
    // letters of "Shots/Quill". Without a dot the count stays huge and substr takes the rest.
    return id.starts_with(kPrefix) ? id.substr(kPrefix.size(), id.find('.') - kPrefix.size()) : id;
}

void NoteMissing(std::string_view what, std::string_view id) {
    engine::Stage::Current().NoteDefect("there is no " + std::string(what) + " '" + std::string(id) + "'");
}

}  // namespace

void SetContext(player::GameContext* context) {
    static util::Connection missing;
    theContext = context;
    // The old listener and adviser go before the null check, because their lambdas hold the
    // previous context's pointer.
    missing.Disconnect();
    engine::SetKeyAdviser(nullptr);
    if (!context) return engine::Translation::SetSource(nullptr);
    engine::SetKeyAdviser([context](std::string_view key) { return context->texts.KeyLike(key); });
    missing = player::OnMissingText().Connect([](std::string_view key) { engine::Translation::Find(key); });
    engine::Translation::SetSource([context](std::string_view key) {
        // An absent key has to give nullopt, so ContainsKey is asked before GetText.
        return context->texts.ContainsKey(key) ? std::optional(context->texts.GetText(key)) : std::nullopt;
    });
}

player::GameContext& Context() {
    if (!theContext) throw async::Gone();
    return *theContext;
}

player::KavuPlayer& CurrentPlayer() { return *Context().player; }

player::ProfileModel& Profile() { return Context().Profile(); }

const models::GameModel& GameData() { return Context().Model(); }

std::string GetText(std::string_view key) { return engine::Translation::Find(key); }

void ShowLanguage() { engine::Translation::OnChanged().Raise(); }

std::string ResourcePathOf(std::string_view assetId) {
    constexpr std::string_view kPrefix = "Prefab:";
    if (!assetId.starts_with(kPrefix)) return {};
    assetId.remove_prefix(kPrefix.size());
    return "Generated/" + std::string(assetId.substr(0, assetId.find('.')));
}

const Sprite* GetSprite(std::string_view id) {
    const engine::Assets* assets = engine::Stage::Current().GetAssets();
    if (id.empty() || !assets) return nullptr;
    if (const Sprite* sprite = assets->FindSprite(PlainName(id))) return sprite;
    // The renderer's sprite is returned as it is; only a failed search is noted and ends in the
    // placeholder.
    if (const auto* renderer = FindInResource<engine::SpriteRenderer>(id)) return renderer->sprite;
    NoteMissing("sprite", id);
    return &assets->Placeholder();
}

const engine::AudioClip* GetAudioClip(std::string_view id) {
    const engine::Assets* assets = engine::Stage::Current().GetAssets();
    if (id.empty() || !assets) return nullptr;
    if (const engine::AudioClip* clip = assets->FindClip(PlainName(id))) return clip;
    if (const auto* source = FindInResource<engine::AudioSource>(id)) return source->clip;
    NoteMissing("sound", id);
    // A sound has no placeholder, so callers must expect null.
    return nullptr;
}

}  // namespace widgets
