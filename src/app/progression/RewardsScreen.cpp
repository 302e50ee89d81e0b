#include "app/progression/RewardsScreen.h"

#include "engine/Input.h"
#include "engine/animation/Animator.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"
#include "engine/xml/Xml.h"
#include "player/loot/LootSet.h"
#include "util/Log.h"
#include "widgets/sound/Sounds.h"

namespace app {

DEFINE_COMPONENT(RewardsScreen) {
    FIELDS(panel, panelAnimator);
    ACTION(Next);
}

void RewardsScreen::Show(const player::LootSet& lootSet, Callback OnClosedCallback) {
    if (lootSet.empty()) return;
    const bool isNew = !instance;
    try {
        if (isNew) {
            engine::Scene& scene = engine::Stage::Current().PrepareScene("RewardsUI");
            scene.Activate();
            instance = scene.Find<RewardsScreen>();
        }
    } catch (const engine::xml::DocumentError& error) {
        util::LogError(error.what());
        if (OnClosedCallback) OnClosedCallback();
        return;
    }
    instance->queue.insert(instance->queue.end(), lootSet.begin(), lootSet.end());
    if (OnClosedCallback) instance->callbacks.push_back(std::move(OnClosedCallback));
    if (!isNew) return;
    instance->escapeLock.emplace();
    instance->ShowNextEntry();
}

bool RewardsScreen::IsInteractable() const {
    return panelAnimator->HasReached("Open") && panelAnimator->GetInteger("AnimationIndex") == 0;
}

void RewardsScreen::Next() {
    if (IsInteractable()) panelAnimator->SetInteger("AnimationIndex", 1);
}

void RewardsScreen::ShowNextEntry() {
    if (queue.empty()) return Close();
    panel->Bind(*queue.front());
    queue.pop_front();
    panelAnimator->SetInteger("AnimationIndex", 0);
    panelAnimator->Restart();
    if (EventSounds::instance) EventSounds::instance->PlayCollectLootSound();
}

void RewardsScreen::Update() {
    const engine::Input& input = engine::Input::Current();
    if (panelAnimator->HasReached("Closed")) ShowNextEntry();
    else if (IsInteractable() && input.WasPressed(engine::Key::Escape)) Close();
    else if (input.WasPressed(engine::Key::Return) || input.WasPressed(engine::Key::Space)) Next();
}

// Its lock on Escape goes with its memory, at the end of the frame: the key that closes it does nothing else.
void RewardsScreen::Close() {
    GetObject().GetScene().Unload();
    for (const Callback& callback : std::exchange(callbacks, {})) callback();
}

}  // namespace app
