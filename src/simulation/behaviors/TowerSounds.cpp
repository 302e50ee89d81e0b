/*
 * Turns events of a tower's life and of the match into calls to the audio managers. A behaviour is
 * told of an event such as placing, upgrading, selling, a leak or a unit entering, picks a sound
 * from its definition and hands it to PlayTowerSound, or to PlayLine where a hero's lines must be
 * spaced out in time. Missing sounds are dropped in those two helpers, so the behaviours pass on
 * what they find unchecked. Only the selection and track behaviours keep fields of their own, to
 * count selections and to remember what was already heard in the round.
 */
#include "simulation/behaviors/TowerSounds.h"

#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerEventModels.h"
#include "simulation/behaviors/Hero.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/AudioLimiterManager.h"
#include "simulation/show/AudioManager.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

// What is heard when something happens to a tower. All of it is for the player alone, so the draws are unsynchronised,
// and nothing here belongs to the state of the match.
namespace simulation {

static constexpr const char* kHeroSpeech = "HeroSpeech";
static constexpr const char* kGenericSounds = "TowerGenericSounds";

// Callers rely on the null and empty check here: a definition without a sound, or a draw that hit
// an empty entry, ends in silence.
void PlayTowerSound(Simulation& sim, const SoundModel* sound, Text group) {
    if (!sound || sound->assetId.IsNullOrEmpty()) return;
    sim.audioManager->PlaySound({.assetId = sound->assetId, .groupId = group, .groupLimit = 1});
}

// Fast forward counts only while rounds are active, so between rounds the normal sound is heard
// even with the fast setting on. A short sound that is null or has no asset falls back to the
// normal one, which may itself be null.
const SoundModel* SoundForSpeed(Simulation& sim, const SoundModel* sound, const SoundModel* shortSound) {
    const bool isFast = sim.host.IsFastForward() && sim.AreRoundsActive();
    return isFast && shortSound && !shortSound->assetId.IsNullOrEmpty() ? shortSound : sound;
}

using Sounds = std::initializer_list<const Ref<SoundModel>*>;
// The list holds addresses of the definition's references, so nothing is copied for the draw. It
// must not be empty. An entry without a sound can be drawn like the others, and the result is then
// null or silent rather than a second draw.
static const SoundModel* OneOf(Simulation& sim, Sounds sounds) {
    return sounds.begin()[sim.unsyncedRandom.Next(static_cast<int>(sounds.size()))]->Get();
}

static bool IsHero(Tower& tower) { return tower.entity->GetBehavior<Hero>(); }
// Being a hero is not enough: with the hero voice switched off, a hero gets the same sounds as an
// ordinary tower when it is placed or upgraded.
static bool Speaks(Tower& tower) { return IsHero(tower) && tower.Sim().host.IsHeroVoiceActive(); }

// What a hero says; after it no line of this kind comes for so many ticks. Other towers are not held back.
static void PlayLine(Tower& tower, const SoundModel* line, Text limitGroup, int ticks, Text group) {
    // The limit group and the ticks matter only for heroes; this path drops them and uses the
    // plain group.
    if (!IsHero(tower)) return PlayTowerSound(tower.Sim(), line, group);
    // This way bypasses PlayTowerSound, so it needs its own check for a missing line.
    if (line && !line->assetId.IsNullOrEmpty())
        tower.Sim().audioLimiterManager->PlaySound({line->assetId, kHeroSpeech, limitGroup, 1, ticks});
}

// ---- the tower's own life -------------------------------------------------------------------------------------------

class CreateSoundOnAttached final : public TowerBehavior {
public:
    RUNS(CreateSoundOnAttached, TowerBehavior, CreateSoundOnAttachedModel)

    void OnAttatched() {
        PlayTowerSound(Sim(), SoundForSpeed(Sim(), Definition().sound.Get(), Definition().altSound.Get()),
                       "PlayOnAttachedSound");
    }
};
SIMULATION_CLASS(CreateSoundOnAttached)

class CreateSoundOnTowerPlace final : public TowerBehavior {
public:
    RUNS(CreateSoundOnTowerPlace, TowerBehavior, CreateSoundOnTowerPlaceModel)

    void OnPlace() override {
        if (Speaks(*tower)) PlayHeroPlaceSound();
        else PlayPlaceSound();
    }

private:
    void PlayPlaceSound() {
        PlayTowerSound(Sim(), OneOf(Sim(), {&Definition().sound1, &Definition().sound2}), kGenericSounds);
    }
    void PlayHeroPlaceSound() {
        PlayTowerSound(Sim(), OneOf(Sim(), {&Definition().heroSound1, &Definition().heroSound2}), kHeroSpeech);
    }
};
SIMULATION_CLASS(CreateSoundOnTowerPlace)

class CreateSoundOnUpgrade final : public TowerBehavior {
public:
    RUNS(CreateSoundOnUpgrade, TowerBehavior, CreateSoundOnUpgradeModel)

    void OnUpgrade() override {
        if (Speaks(*tower)) PlayHeroUpgradeSound();
        else PlayUpgradeSound();
    }

private:
    void PlayUpgradeSound() { PlayTowerSound(Sim(), Definition().sound.Get(), "TowerUpgradeSounds"); }
    void PlayHeroUpgradeSound() {
        const CreateSoundOnUpgradeModel& s = Definition();
        // The named list keeps its array of pointers alive until the draw below is done; the
        // references themselves stay in the definition.
        const Sounds lines = {&s.sound1, &s.sound2, &s.sound3, &s.sound4, &s.sound5, &s.sound6, &s.sound7, &s.sound8};
        PlayTowerSound(Sim(), OneOf(Sim(), lines), kHeroSpeech);
    }
};
SIMULATION_CLASS(CreateSoundOnUpgrade)

class CreateSoundOnSell final : public TowerBehavior {
public:
    RUNS(CreateSoundOnSell, TowerBehavior, CreateSoundOnSellModel)

    void OnSold(float) override { PlaySellSound(); }

private:
    void PlaySellSound() { PlayTowerSound(Sim(), Definition().sound.Get(), "TowerSellSounds"); }
};
SIMULATION_CLASS(CreateSoundOnSell)

class CreateSoundOnVezadoMoneyActivated final : public TowerBehavior {
public:
    RUNS(CreateSoundOnVezadoMoneyActivated, TowerBehavior, CreateSoundOnVezadoMoneyActivatedModel)

    void PerformCustomUIAction() override { PlayMMActivatedSound(); }

private:
    void PlayMMActivatedSound() { PlayTowerSound(Sim(), Definition().sound.Get(), "VezadoMoneyActivatedSounds"); }
};
SIMULATION_CLASS(CreateSoundOnVezadoMoneyActivated)

// Whoever is selected again and again has something else to say about it.
class CreateSoundOnSelected final : public TowerBehavior {
public:
    RUNS(CreateSoundOnSelected, TowerBehavior, CreateSoundOnSelectedModel)

    void OnInitialise() { Sim().OnSelectionChanged.Add<&CreateSoundOnSelected::OnSelectionChanged>(this); }
    // Must name the same method and object as the Add above, or the simulation would go on calling
    // a behaviour that is gone.
    void OnDestroy() { Sim().OnSelectionChanged.Remove<&CreateSoundOnSelected::OnSelectionChanged>(this); }

    // A selection counts only when the timer after it has run out.
    void Process(int) {
        // The countdown moves only while timerOn_ is set. Starting from 60, the 60th call brings
        // it to 0 and still returns; the 61st brings it to -1 and counts the selection. Further
        // clicks in the meantime do not restart it, so a burst of them counts once.
        if (!timerOn_ || --selectTimer_ >= 0) return;
        timerOn_ = false;
        if (IsAnnoyed()) {
            selectTimer_ = kAltTicks;
            // From 11 the counter goes to 12 and from 12 back to 0, so two annoyed selections are
            // followed by the ordinary lines again.
            selectCounter_ = selectCounter_ == kPatience ? kPatience + 1 : 0;
        } else {
            selectTimer_ = kTicks;
            ++selectCounter_;
        }
    }

private:
    static constexpr int kTicks = 60, kAltTicks = 120;
    // Selections counted before the tower is annoyed. With the counter at 0 to 10 an ordinary line
    // is drawn; the eleventh counted selection brings it to 11, and the next one is answered with
    // altSound1.
    static constexpr int kPatience = 11;
    static constexpr const char* kLimitGroup = "HeroSelectSounds";
    bool IsAnnoyed() const { return selectCounter_ >= kPatience; }

    void OnSelectionChanged(SelectableObject* selected) {
        // The event tells of whatever is selected in the match, so other objects, and null, are
        // sorted out here.
        if (selected == tower && !IsDestroyed()) TowerSelected();
    }
    void TowerSelected() {
        // Leaving before the timer starts means that selections made while the voice is off do not
        // make the tower annoyed.
        if (!Sim().host.IsHeroVoiceActive()) return;
        timerOn_ = true;
        if (IsAnnoyed()) PlayAltSelectSound();
        else PlaySelectSound();
    }
    void PlaySelectSound() {
        const CreateSoundOnSelectedModel& s = Definition();
        const SoundModel* line = OneOf(Sim(), {&s.sound1, &s.sound2, &s.sound3, &s.sound4, &s.sound5, &s.sound6});
        PlayLine(*tower, line, kLimitGroup, kTicks, kGenericSounds);
    }
    void PlayAltSelectSound() {
        // Called only when annoyed, so the counter is 11 or 12 here: altSound1 for 11, altSound2
        // for 12.
        const Ref<SoundModel>& line = selectCounter_ == kPatience ? Definition().altSound1 : Definition().altSound2;
        PlayLine(*tower, line.Get(), kLimitGroup, kAltTicks, kGenericSounds);
    }

    int selectTimer_ = kTicks;
    int selectCounter_ = 0;
    bool timerOn_ = false;
};
SIMULATION_CLASS(CreateSoundOnSelected)

// ---- the match ------------------------------------------------------------------------------------------------------

class CreateSoundOnQuorbLeak final : public TowerBehavior {
public:
    RUNS(CreateSoundOnQuorbLeak, TowerBehavior, CreateSoundOnQuorbLeakModel)

    void OnLivesLost(bool fromLeak) override {
        // Lives lost in another way than by a leak pass without a word.
        if (fromLeak && Sim().host.IsHeroVoiceActive()) PlayLeakSound();
    }

private:
    void PlayLeakSound() {
        // For a hero, 1800 ticks must pass before another line of this limit group, so a stream of
        // leaks does not bring a stream of complaints.
        PlayLine(*tower, OneOf(Sim(), {&Definition().sound1, &Definition().sound2}), "HeroQuorbLeakSounds", 1800,
                 "QuorbLeakSounds");
    }
};
SIMULATION_CLASS(CreateSoundOnQuorbLeak)

// Of each large class the first one in a round.
class CreateSoundOnQuorbEnterTrack final : public TowerBehavior {
public:
    RUNS(CreateSoundOnQuorbEnterTrack, TowerBehavior, CreateSoundOnQuorbEnterTrackModel)

    void OnRoundStart(int) override { ResetPlayedBooleans(); }
    void OnQuorbEnterTrack(Quorb& quorb) override {
        // Returns before a flag is touched: a unit that enters while the voice is off does not use
        // up the one sound of its class for the round.
        if (!quorb.HasTag("Rozus") || !Sim().host.IsHeroVoiceActive()) return;
        const Text baseId = quorb.quorbModel->baseId;
        const CreateSoundOnQuorbEnterTrackModel& sounds = Definition();
        // The comparison is with the base id, so units that share one also share a flag. A tagged
        // unit with a base id not listed here stays silent.
        if (baseId == "Rozu") CheckPlayedBoolean(playedRozuThisRound_, sounds.rozuSound);
        else if (baseId == "Rir") CheckPlayedBoolean(playedRIRThisRound_, sounds.rirSound);
        else if (baseId == "Zoz") CheckPlayedBoolean(playedZOZThisRound_, sounds.zozSound);
        else if (baseId == "Vizi") CheckPlayedBoolean(playedVIZIThisRound_, sounds.viziSound);
        else if (baseId == "Dud") CheckPlayedBoolean(playedBADThisRound_, sounds.badSound);
    }

private:
    // Plays it unless it was played.
    void CheckPlayedBoolean(bool& played, const Ref<SoundModel>& sound) {
        // The exchange sets the flag and tells its old value in one step. The flag is set even if
        // the definition has no sound for the class.
        if (!std::exchange(played, true)) PlayTowerSound(Sim(), sound.Get(), "RozuEnterTrackSounds");
    }
    void ResetPlayedBooleans() {
        playedRozuThisRound_ = playedRIRThisRound_ = playedZOZThisRound_ = playedVIZIThisRound_ = playedBADThisRound_ =
            false;
    }

    bool playedRozuThisRound_ = false;
    bool playedRIRThisRound_ = false;
    bool playedZOZThisRound_ = false;
    bool playedVIZIThisRound_ = false;
    bool playedBADThisRound_ = false;
};
SIMULATION_CLASS(CreateSoundOnQuorbEnterTrack)

}  // namespace simulation
