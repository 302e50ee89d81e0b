/*
 * Declares the components by which other code plays the sounds of events, buttons and toggles. The
 * first two put themselves into a static instance when they wake, so nobody can reach them there
 * before. Their methods only choose a clip, which a static Play then hands on; a toggle's
 * component stands alone and has no instance.
 */
#pragma once

#include "widgets/Context.h"

// Their clips are given by ui/frame/Sounds.xml, which stands on the game's root.
namespace widgets {

class EventSounds final : public Component {
public:
    COMPONENT(EventSounds, Component)
    static inline Weak<EventSounds> instance;

    void PlayTowerLevelUpEventSound() const { Play(towerLevelUpEventSound); }
    void PlayTowerUpgradeEventSound() const { Play(towerUpgradeEventSound); }
    void PlayCollectLootSound() const { Play(collectLootSound); }
    void PlayOpenChestSound() const { Play(openChestSound); }
    void PlaySellSound() const { Play(sellSound); }
    void PlayActivateSound() const { Play(activateSound); }
    void PlayUnlockSound() const { Play(unlockSound); }
    void PlayUnlock2Sound() const { Play(unlock2Sound); }
    void PlayPlayerLevelUpSound() const { Play(playerLevelUpSound); }
    void PlayAlertSound() const { Play(alertSound); }
    void PlayDisconnectedSound() const { Play(disconnectedSound); }
    void PlayVictorySound() const { Play(victorySound); }
    void PlayDefeatSound() const { Play(defeatSound); }
    void PlayRaceStartSound() const;
    void PlayHeroUnlockSound(std::string_view heroID, std::string_view skinID, bool playHeroSelectedSound) const;
    // An empty skinID, or one that equals heroID but for upper and lower case, means the hero
    // without a costume. A missing clip is logged and nothing is played.
    void PlayHeroSelectedSound(std::string_view heroID, std::string_view skinID) const;

private:
    using Clip = const engine::AudioClip*;

    // The last one to wake is the one that callers get, so there should be one at a time.
    void OnWake() override { instance = this; }
    static void Play(Clip clip);

    // A new clip must also be named in FIELDS in Sounds.cpp, or it stays null.
    Clip towerLevelUpEventSound{}, towerUpgradeEventSound{}, collectLootSound{}, openChestSound{}, sellSound{};
    Clip activateSound{}, unlockSound{}, unlock2Sound{}, playerLevelUpSound{}, heroUnlockedSound{}, victorySound{};
    Clip defeatSound{}, raceStartSound{}, alertSound{}, disconnectedSound{};
};

// For clicks that code answers. A control with a Face sounds by itself (ClickSound).
class GenericUIButtonClickSounds final : public Component {
public:
    COMPONENT(GenericUIButtonClickSounds, Component)
    static inline Weak<GenericUIButtonClickSounds> instance;

    void PlayClickSound() const { Play(clickSound); }
    void PlayClick2Sound() const { Play(click2Sound); }
    void PlayClick3Sound() const { Play(click3Sound); }
    void PlayReturnSound() const { Play(returnSound); }
    void PlayReturn2Sound() const { Play(return2Sound); }
    void PlayTickSound() const { Play(tickSound); }
    void PlayRefusedSound() const { Play(refusedSound); }
    // Static, so that ClickSound can play its own clips without an instance.
    static void Play(const engine::AudioClip* clip);  // it cuts off the last click

private:
    void OnWake() override { instance = this; }

    const engine::AudioClip *clickSound{}, *click2Sound{}, *click3Sound{}, *returnSound{}, *return2Sound{},
        *tickSound{}, *refusedSound{};
};

class GenericUIToggleClickSounds final : public Component {
public:
    COMPONENT(GenericUIToggleClickSounds, Component)

    void PlaySound() const;  // both clips, and only while the toggle is on

private:
    const engine::AudioClip *clickSound{}, *returnSound{};
    // Asked at the moment of PlaySound, so the toggle must have changed before that call.
    Weak<Toggle> toggle;
};

}  // namespace widgets
