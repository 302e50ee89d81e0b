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

void PlayTowerSound(Simulation& sim, const SoundModel* sound, Text group) {
    if (!sound || sound->assetId.IsNullOrEmpty()) return;
    sim.audioManager->PlaySound({.assetId = sound->assetId, .groupId = group, .groupLimit = 1});
}

const SoundModel* SoundForSpeed(Simulation& sim, const SoundModel* sound, const SoundModel* shortSound) {
    const bool isFast = sim.host.IsFastForward() && sim.AreRoundsActive();
    return isFast && shortSound && !shortSound->assetId.IsNullOrEmpty() ? shortSound : sound;
}

using Sounds = std::initializer_list<const Ref<SoundModel>*>;
static const SoundModel* OneOf(Simulation& sim, Sounds sounds) {
    return sounds.begin()[sim.unsyncedRandom.Next(static_cast<int>(sounds.size()))]->Get();
}

static bool IsHero(Tower& tower) { return tower.entity->GetBehavior<Hero>(); }
static bool Speaks(Tower& tower) { return IsHero(tower) && tower.Sim().host.IsHeroVoiceActive(); }

// What a hero says; after it no line of this kind comes for so many ticks. Other towers are not held back.
static void PlayLine(Tower& tower, const SoundModel* line, Text limitGroup, int ticks, Text group) {
    if (!IsHero(tower)) return PlayTowerSound(tower.Sim(), line, group);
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
        const CreateSoundOnTowerPlaceModel& sounds = Definition();
        if (Speaks(*tower)) PlayTowerSound(Sim(), OneOf(Sim(), {&sounds.heroSound1, &sounds.heroSound2}), kHeroSpeech);
        else PlayTowerSound(Sim(), OneOf(Sim(), {&sounds.sound1, &sounds.sound2}), kGenericSounds);
    }
};
SIMULATION_CLASS(CreateSoundOnTowerPlace)

class CreateSoundOnUpgrade final : public TowerBehavior {
public:
    RUNS(CreateSoundOnUpgrade, TowerBehavior, CreateSoundOnUpgradeModel)

    void OnUpgrade() override {
        const CreateSoundOnUpgradeModel& s = Definition();
        if (!Speaks(*tower)) return PlayTowerSound(Sim(), s.sound.Get(), "TowerUpgradeSounds");
        const Sounds lines = {&s.sound1, &s.sound2, &s.sound3, &s.sound4, &s.sound5, &s.sound6, &s.sound7, &s.sound8};
        PlayTowerSound(Sim(), OneOf(Sim(), lines), kHeroSpeech);
    }
};
SIMULATION_CLASS(CreateSoundOnUpgrade)

class CreateSoundOnSell final : public TowerBehavior {
public:
    RUNS(CreateSoundOnSell, TowerBehavior, CreateSoundOnSellModel)

    void OnSold(float) override { PlayTowerSound(Sim(), Definition().sound.Get(), "TowerSellSounds"); }
};
SIMULATION_CLASS(CreateSoundOnSell)

class CreateSoundOnVezadoMoneyActivated final : public TowerBehavior {
public:
    RUNS(CreateSoundOnVezadoMoneyActivated, TowerBehavior, CreateSoundOnVezadoMoneyActivatedModel)

    void PerformCustomUIAction() override {
        PlayTowerSound(Sim(), Definition().sound.Get(), "VezadoMoneyActivatedSounds");
    }
};
SIMULATION_CLASS(CreateSoundOnVezadoMoneyActivated)

// Whoever is selected again and again has something else to say about it.
class CreateSoundOnSelected final : public TowerBehavior {
public:
    RUNS(CreateSoundOnSelected, TowerBehavior, CreateSoundOnSelectedModel)

    void OnInitialise() { Sim().OnSelectionChanged.Add<&CreateSoundOnSelected::SelectionChanged>(this); }
    void OnDestroy() { Sim().OnSelectionChanged.Remove<&CreateSoundOnSelected::SelectionChanged>(this); }

    // Selections count once the timer after them has run out.
    void Process(int) {
        if (!isTimerOn_ || --ticksLeft_ >= 0) return;
        isTimerOn_ = false;
        if (IsAnnoyed()) {
            ticksLeft_ = kAltTicks;
            count_ = count_ == kPatience ? kPatience + 1 : 0;
        } else {
            ticksLeft_ = kTicks;
            ++count_;
        }
    }

private:
    static constexpr int kTicks = 60, kAltTicks = 120;
    static constexpr int kPatience = 11;
    bool IsAnnoyed() const { return count_ >= kPatience; }

    void SelectionChanged(SelectableObject* selected) {
        if (selected != tower || IsDestroyed() || !Sim().host.IsHeroVoiceActive()) return;
        isTimerOn_ = true;
        const CreateSoundOnSelectedModel& s = Definition();
        const SoundModel* line = !IsAnnoyed()
                                     ? OneOf(Sim(), {&s.sound1, &s.sound2, &s.sound3, &s.sound4, &s.sound5, &s.sound6})
                                 : count_ == kPatience ? s.altSound1.Get()
                                                       : s.altSound2.Get();
        PlayLine(*tower, line, "HeroSelectSounds", IsAnnoyed() ? kAltTicks : kTicks, kGenericSounds);
    }

    int ticksLeft_ = kTicks;
    int count_ = 0;
    bool isTimerOn_ = false;
};
SIMULATION_CLASS(CreateSoundOnSelected)

// ---- the match ------------------------------------------------------------------------------------------------------

class CreateSoundOnQuorbLeak final : public TowerBehavior {
public:
    RUNS(CreateSoundOnQuorbLeak, TowerBehavior, CreateSoundOnQuorbLeakModel)

    void OnLivesLost(bool fromLeak) override {
        if (!fromLeak || !Sim().host.IsHeroVoiceActive()) return;
        PlayLine(*tower, OneOf(Sim(), {&Definition().sound1, &Definition().sound2}), "HeroQuorbLeakSounds", 1800,
                 "QuorbLeakSounds");
    }
};
SIMULATION_CLASS(CreateSoundOnQuorbLeak)

// Of each large class the first one in a round.
class CreateSoundOnQuorbEnterTrack final : public TowerBehavior {
public:
    RUNS(CreateSoundOnQuorbEnterTrack, TowerBehavior, CreateSoundOnQuorbEnterTrackModel)

    void OnRoundStart(int) override { playedThisRound_ = 0; }
    void OnQuorbEnterTrack(Quorb& quorb) override {
        if (!quorb.HasTag("Rozus") || !Sim().host.IsHeroVoiceActive()) return;
        const CreateSoundOnQuorbEnterTrackModel& sounds = Definition();
        const std::pair<const char*, const Ref<SoundModel>&> classes[] = {{"Rozu", sounds.rozuSound},
                                                                          {"Rir", sounds.rirSound},
                                                                          {"Zoz", sounds.zozSound},
                                                                          {"Vizi", sounds.viziSound},
                                                                          {"Dud", sounds.badSound}};
        for (unsigned i = 0; i < std::size(classes); ++i) {
            if (quorb.quorbModel->baseId != classes[i].first || (playedThisRound_ & 1u << i)) continue;
            playedThisRound_ |= 1u << i;
            PlayTowerSound(Sim(), classes[i].second.Get(), "RozuEnterTrackSounds");
        }
    }

private:
    unsigned playedThisRound_ = 0;  // a bit for each class
};
SIMULATION_CLASS(CreateSoundOnQuorbEnterTrack)

}  // namespace simulation
