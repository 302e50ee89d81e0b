#pragma once

#include <string_view>
#include <vector>

#include "app/Names.h"
#include "util/Ref.h"

namespace engine {
class InputField;
}
namespace models {
class GameModel;
class QuorbModel;
}  // namespace models

// The sandbox: any unit, as many as the player likes.
namespace app {

// What the fields ask for, brought within what a match can take.
struct SpawnOrder {
    static constexpr int kMaxCount = 10000;
    static constexpr int kMaxSpacing = 10000;  // with the most units, still within the ticks that an int counts

    static SpawnOrder Read(std::string_view count, std::string_view spacing);
    int TicksBetween() const;

    int count;
    int spacing;  // tenths of a second
};

struct QuorbVariant {
    bool camo = false, regen = false, fortified = false;
};

// Each kind once, in that variant as far as it has one, from the smallest to the largest.
std::vector<models::QuorbModel*> ListSandboxQuorbs(const models::GameModel& game, QuorbVariant variant);

class SpawnQuorbButton final : public Component {
public:
    COMPONENT(SpawnQuorbButton, Component)
    SpawnQuorbButton();
    ~SpawnQuorbButton() override;

    void SetQuorb(models::QuorbModel& quorb, engine::InputField& count, engine::InputField& rate,
                  engine::InputField& round);
    void SpawnQuorb();
    const models::QuorbModel* Model() const;
    bool IsInteractable() const;  // not for a carrier that the player has yet to meet

private:
    static inline int emissionIndexOffset = 0;

    util::Ref<models::QuorbModel> model;
    Weak<engine::InputField> count, rate, round;

    Weak<Button> button;
    Weak<Image> quorbIcon;
    Weak<Object> lockedIcon;
};

class QuorbMenu final : public Component {
public:
    COMPONENT(QuorbMenu, Component)
    static inline Weak<QuorbMenu> instance;  // also while it is disabled

    void Init();  // for every match
    void Enable();
    void Disable();
    void Show();
    void Hide();
    void Toggle() { showInternal = !showInternal; }
    bool IsShowing() const { return showing; }
    void HideShowExternal(bool hide) { hideExternal = hide; }

    void SortQuorbs();
    bool Spawn(Text baseId);  // as by its button, if that is there and can be used
    void SetRoundText(int round);

private:
    static constexpr int animationStateClosed = 0, animationStateOpen = 1, animationState4_3Open = 2;

    void OnWake() override { instance = this; }
    void Update() override;
    void SetAvailable(bool isAvailable);
    void ToggleCamo(bool on);
    void ToggleRegen(bool on);
    void ToggleFortified(bool on);
    void OnRoundValueChanged(std::string text);
    void OnQuorbValueChanged(std::string text);
    void OnSpacingValueChanged(std::string text);
    void CheatSpawnRound();
    void ResetDamages();
    void ResetCooldowns();

    QuorbVariant variant_;
    bool showing = false, sort = false, hideExternal = false, showInternal = false;

    Weak<Object> spawnQuorbButtonPrefab, quorbButtonContainer, destroyQuorbsButton, destroyTowersButton;
    Weak<engine::InputField> quorbCount, quorbRate, roundDetails;
    Weak<Animator> animator;
};

}  // namespace app
