#pragma once

#include <memory>
#include <vector>

#include "display/Forward.h"
#include "util/OrderedMap.h"

namespace display {

// Hands out an object for a display id, and takes it back to use it again: nothing is destroyed during play.
//
// "Prefab:Assets/A/B.prefab" is the resource "Generated/Assets/A/B". Any other id with a colon is what was registered
// under it, else a placeholder.
class Factory final : public async::Living {
public:
    Factory(Object& displayObjects, Object& prototypeObjects);
    ~Factory() override;

    // Null for an id without an asset, or at its limit. Keep it as a Weak, and give it back with its Destroy. Without
    // `cache` a prototype that has to be made is not kept.
    VistaDisplayNode* Create(Text id, bool cache = true);
    void Update();  // takes back what was released

    void RegisterPrototype(Text id, Object& object);  // the first one wins; it holds while that object lives
    void RegisterLimit(Text id, int limit);           // of those in use at a time; the lowest one wins
    // Registers what the scene before the colon shows and plays, each under its path. Once for each scene.
    Routine LoadAndSet(Text id);
    util::Event<> onSceneLoaded;

    const engine::Sprite* GetSprite(Text id);
    const engine::AudioClip* GetAudioClip(Text id);
    static int GetId(Text id) { return static_cast<int>(id.Hash()); }

    void SetPrototypesInactive();
    void Flush();         // between matches: every object goes, also those in use
    void PartialFlush();  // prototypes and spare objects

    std::size_t ActiveCount() const { return active_.size(); }

    // The bursts of all colours share the limits of the pop effect, and what bounces off has those of the spark hit.
    // Every other id stands for itself.
    static Text LimitedAs(Text id);
    static Text PopId();
    static Text SparkHitId();

private:
    struct Limit;
    struct Kind;
    struct InUse {
        Weak<VistaDisplayNode> node;
        Kind* kind;
    };

    Kind& KindOf(Text id);
    Limit& LimitOf(Text id);
    const Object* FindAsset(Kind& kind);
    Object& Placeholder(Text name);
    Object& MakePrototype(const Object& asset);
    VistaDisplayNode* MakeNode(Kind& kind, bool cache);

    Weak<Object> displayObjects_, prototypeObjects_;
    util::OrderedMap<Text, std::unique_ptr<Kind>> kinds_;
    util::OrderedMap<Text, std::unique_ptr<Limit>> limits_;
    std::vector<InUse> active_;
    std::vector<Text> loadingScenes_;
    bool alreadySetInactive_ = false;
};

}  // namespace display
