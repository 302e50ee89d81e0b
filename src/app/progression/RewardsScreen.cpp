/*
 * Shows loot one entry at a time, each on a card chosen by its kind. Show brings up the scene if
 * there is none and otherwise adds to the queue of the screen already there. A click or key only
 * starts the card's way out; when its animator has arrived, the card raises OnClosed, and that
 * brings the next entry or, with the queue empty, closes the screen. Closing unloads the scene and
 * then runs the callbacks of all the sets that were added.
 */
#include "app/progression/RewardsScreen.h"

#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/xml/Xml.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "widgets/TowerImages.h"
#include "widgets/sound/Sounds.h"

namespace app {

// The card of one entry. It takes a click once it has come, and says when it has gone.
class BaseRewardPanel : public Component {
public:
    COMPONENT(BaseRewardPanel, Component)

    virtual void Bind(const player::BaseLoot& loot) = 0;
    void Open() {
        // 0 is the way in and 1 the way out. IsInteractable reads the same number.
        panelAnimator->SetInteger("AnimationIndex", 0);
        SetActive(true);
    }
    void Close() { panelAnimator->SetInteger("AnimationIndex", 1); }
    bool IsInteractable() const {
        // Both tests are needed: right after Close the animator may still report "Open", and the
        // index already being 1 keeps a second click out.
        return panelAnimator->HasReached("Open") && panelAnimator->GetInteger("AnimationIndex") == 0;
    }

    util::Event<> OnClosed;

private:
    void Update() override {
        if (!panelAnimator->HasReached("Closed")) return;
        // Hidden before the event is raised, because ShowNextEntry may open this very card for the
        // next entry. The other way round, the card would vanish again at once.
        SetActive(false);
        OnClosed.Raise();
    }

    Weak<Animator> panelAnimator;
};
DEFINE_COMPONENT(BaseRewardPanel) { FIELDS(panelAnimator); }

namespace {

template <class Kind>
bool Is(const player::BaseLoot& loot) {
    // Compares kind names, so it matches the exact kind and needs no cast.
    return loot.KindName() == Kind::kName;
}

// The entry's title, amount and picture.
class GenericRewardPanel : public BaseRewardPanel {
public:
    COMPONENT(GenericRewardPanel, BaseRewardPanel)

    void Bind(const player::BaseLoot& loot) override {
        caption->SetText(loot.GetTitle(Context()));
        quantity->SetText(loot.GetMinDescription(Context()));
        icon->SetSprite(LootScreen::instance->GetIcon(loot));
    }

protected:
    Weak<Label> caption, quantity;
    Weak<Image> icon;
};
DEFINE_COMPONENT(GenericRewardPanel) { FIELDS(caption, quantity, icon); }

// On a card of its own colour.
class PowerRewardPanel final : public GenericRewardPanel {
public:
    COMPONENT(PowerRewardPanel, GenericRewardPanel)
};
DEFINE_COMPONENT(PowerRewardPanel) {}

// In the colour of its set.
class InstaVezadoRewardPanel final : public GenericRewardPanel {
public:
    COMPONENT(InstaVezadoRewardPanel, GenericRewardPanel)

    void Bind(const player::BaseLoot& loot) override {
        Base::Bind(loot);
        // The static cast is unchecked and relies on PanelFor, which sends only InstaVezadoLoot to
        // this card. The base tower is enough, as only its set matters. Without a model the plate
        // stays as it was.
        const auto* tower = GameData().GetTowerFromId(static_cast<const player::InstaVezadoLoot&>(loot).baseTower);
        if (tower) plate->SetSprite(TowerContainerSpritesAsset::instance->large.GetSprite(tower->towerSet));
    }

private:
    Weak<Image> plate;
};
DEFINE_COMPONENT(InstaVezadoRewardPanel) { FIELDS(plate); }

// The prizes of a race. Trophies speak for themselves.
class EventRewardPanel final : public GenericRewardPanel {
public:
    COMPONENT(EventRewardPanel, GenericRewardPanel)

    void Bind(const player::BaseLoot& loot) override {
        // First, since it writes the title that the lines below replace. It also renews the
        // caption on each use of the card, so a blank one does not stay for the next entry.
        Base::Bind(loot);
        if (Is<player::TrophyLoot>(loot)) caption->SetText("");
        if (Is<player::RaceBadgeLoot>(loot)) caption->SetKey("RaceBadgeGift");
    }
};
DEFINE_COMPONENT(EventRewardPanel) {}

// So do the items of a collection event.
class CollectionRewardPanel final : public GenericRewardPanel {
public:
    COMPONENT(CollectionRewardPanel, GenericRewardPanel)

    void Bind(const player::BaseLoot& loot) override {
        Base::Bind(loot);
        if (Is<player::CollectionEventLoot>(loot)) caption->SetText("");
    }
};
DEFINE_COMPONENT(CollectionRewardPanel) {}

// A leap in rank. Its card says all there is to say.
class InstaRankRewardPanel final : public BaseRewardPanel {
public:
    COMPONENT(InstaRankRewardPanel, BaseRewardPanel)
    void Bind(const player::BaseLoot&) override {}
};
DEFINE_COMPONENT(InstaRankRewardPanel) {}

}  // namespace

DEFINE_COMPONENT(RewardsScreen) {
    FIELDS(genericRewardPanel, instaRankRewardPanel, powerRewardPanel, instaVezadoRewardPanel, eventRewardPanel,
           collectionRewardPanel);
    ACTION(Next);
}

void RewardsScreen::OnWake() {
    // Every card leads to the same handler, so it does not matter which of them was on show.
    for (BaseRewardPanel* panel : GetObject().FindAllBelow<BaseRewardPanel>(engine::Reach::all))
        Listen(panel->OnClosed, &RewardsScreen::ShowNextEntry);
}

void RewardsScreen::Show(const player::LootSet& lootSet, Callback OnClosedCallback) {
    // An empty set shows nothing, and its callback is not run.
    if (lootSet.empty()) return;
    // Kept now, because `instance` is set below and could no longer tell a new screen from a
    // running one.
    const bool isNew = !instance;
    try {
        if (isNew) {
            engine::Scene& scene = engine::Stage::Current().PrepareScene("RewardsUI");
            scene.Activate();
            instance = scene.GetComponentInScene<RewardsScreen>();
        }
    } catch (const engine::xml::DocumentError& error) {
        // Without the scene the loot cannot be shown, but the caller still gets its callback at
        // once and can go on.
        util::LogError(error.what());
        if (OnClosedCallback) OnClosedCallback();
        return;
    }
    instance->queue.insert(instance->queue.end(), lootSet.begin(), lootSet.end());
    if (OnClosedCallback) instance->callbacks.push_back(std::move(OnClosedCallback));
    if (EventSounds::instance) EventSounds::instance->PlayCollectLootSound();
    // On a running screen the card on show fetches the new entries when it closes. Going on from
    // here would replace it before the player has dismissed it.
    if (!isNew) return;
    instance->interruption.emplace();
    // Must happen at once for a new screen: Update and Next use `activePanel` without a null test,
    // and this call sets it.
    instance->ShowNextEntry();
}

void RewardsScreen::Next() {
    // Ignored while the card is still coming or already going, so a quick double press cannot skip
    // an entry.
    if (activePanel->IsInteractable()) activePanel->Close();
}

BaseRewardPanel& RewardsScreen::PanelFor(const player::BaseLoot& loot) const {
    using namespace player;
    if (Is<InstaVezadoLoot>(loot)) return *instaVezadoRewardPanel;
    if (Is<PowerLoot>(loot)) return *powerRewardPanel;
    if (Is<InstaRankLoot>(loot)) return *instaRankRewardPanel;
    if (Is<RaceBadgeLoot>(loot) || Is<TrophyLoot>(loot)) return *eventRewardPanel;
    // Any kind not named above falls to the generic card, so a new kind of loot shows up without a
    // change here.
    return Is<CollectionEventLoot>(loot) ? *collectionRewardPanel : *genericRewardPanel;
}

void RewardsScreen::ShowNextEntry() {
    if (queue.empty()) return Close();
    activePanel = &PanelFor(*queue.front());
    activePanel->Bind(*queue.front());
    activePanel->Open();
    // Removed only after Bind, which works on a reference to the entry that the queue holds. The
    // queue thus contains just what is still to come.
    queue.pop_front();
}

void RewardsScreen::Update() {
    const engine::Input& input = engine::Input::Current();
    // Escape ends the whole screen and drops the entries still waiting, whereas Return and Space
    // dismiss one card. With three waiting, Escape shows none of them. While a card is moving,
    // Escape does nothing.
    if (activePanel->IsInteractable() && input.WasPressed(engine::Key::Escape)) Close();
    else if (input.WasPressed(engine::Key::Return) || input.WasPressed(engine::Key::Space)) Next();
}

// Its interruption ends with its memory, at the end of the frame: the key that closes it does nothing else.
void RewardsScreen::Close() {
    GetObject().GetScene().Unload();
    // The list is taken out of the member first, so a callback that leads to another being added
    // does not disturb the loop.
    for (const Callback& callback : std::exchange(callbacks, {})) callback();
}

}  // namespace app
