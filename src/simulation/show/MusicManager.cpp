/*
 * Picks the map's music by round and hands it to the audio manager as tasks. A round start only
 * notes the tempo that is due; the next Step sees the difference and lets the old track run out. A
 * jump to another round restarts the music at once. The event handlers and the process are
 * attached and detached together, with `musicModel_` telling whether they are.
 */
#include "simulation/show/MusicManager.h"

#include "models/maps/MapModels.h"
#include "simulation/match/Simulation.h"
#include "simulation/show/AudioManager.h"
#include "simulation/track/Map.h"
#include "simulation/units/Spawner.h"

namespace simulation {

SIMULATION_CLASS(MusicManager)

// The rounds from which on the next tempo plays.
static constexpr int kTempoSwitchRoundFirst = 29, kTempoSwitchRoundSecond = 59;

// Adds up the thresholds reached: round 28 gives 0, round 29 gives 1, round 59 gives 2.
static int TempoOf(int round) { return (round >= kTempoSwitchRoundFirst) + (round >= kTempoSwitchRoundSecond); }

static AudioTask TrackOf(const MusicModel& music, int tempo, const AudioManager& audio) {
    // A short list repeats its last track: with two names, tempo 2 plays the second. An empty list
    // gives -1 here and a task without an asset.
    const int last = music.musicTrackNames.Length() - 1;
    return {.assetId = last < 0 ? Text() : music.musicTrackNames[Min(tempo, last)],
            .loop = true,
            .uniqueId = "MapMusic",
            .volume = audio.GetVolume(),
            .audioType = AudioType::MUSIC};
}

void MusicManager::NewTrackLoaded(MusicModel* music) {
    // Must run before `musicModel_` changes, since it goes by the old value to know whether there
    // is anything to detach.
    StopListening();
    musicModel_ = music;
    currentTempo_ = pendingTempo_ = 0;
    if (!music) return;
    PlayFirstTempoMusic();
    Sim().map->spawner->OnRoundStart.Add<&MusicManager::OnRoundStart>(this);
    Sim().map->spawner->OnRoundChanged.Add<&MusicManager::OnRoundChanged>(this);
    AddProcess(Bind<&MusicManager::Step>(this));
}

void MusicManager::PlayFirstTempoMusic() {
    AudioTask first = TrackOf(*musicModel_, currentTempo_, *Sim().audioManager);
    first.unique = true;
    first.delay = 0.6f;  // seconds
    Sim().audioManager->PlaySound(first);
}

void MusicManager::OnRoundStart() { pendingTempo_ = TempoOf(Sim().GetCurrentRound()); }

// The music begins anew, without waiting for the end of a track that belongs to other rounds.
void MusicManager::OnRoundChanged() {
    pendingTempo_ = TempoOf(Sim().GetCurrentRound());
    // The exchange makes both tempos equal, so the next Step does not queue a second switch.
    if (musicModel_ && std::exchange(currentTempo_, pendingTempo_) != pendingTempo_) PlayFirstTempoMusic();
}

void MusicManager::Step(int) {
    // Compares the old tempo with the new one while storing it, so each change switches once.
    if (std::exchange(currentTempo_, pendingTempo_) != pendingTempo_) SwitchTempo();
}

// The track that plays comes to its end first.
void MusicManager::SwitchTempo() {
    // A looping track would have no end to wait for, so its loop is ended before the successor is
    // queued.
    Sim().audioManager->StopLoopingOfSound("MapMusic", AudioType::MUSIC);
    Sim().audioManager->SwitchUniqueSoundWhenFinished(TrackOf(*musicModel_, currentTempo_, *Sim().audioManager));
}

void MusicManager::StopListening() {
    if (!musicModel_) return;
    Sim().map->spawner->OnRoundStart.Remove<&MusicManager::OnRoundStart>(this);
    Sim().map->spawner->OnRoundChanged.Remove<&MusicManager::OnRoundChanged>(this);
    RemoveProcess(Bind<&MusicManager::Step>(this));
}

void MusicManager::OnDestroy() { StopListening(); }

}  // namespace simulation
