/*
 * Plays a clip on the device but reckons by itself how far it has come. The position is the last
 * one noted plus the real time since then, multiplied by the pitch, and the end is found by
 * comparing that with the clip's length. Each setter, and pausing too, goes through Change(),
 * which notes the position before the rate alters.
 */
#include "engine/world/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "async/Loop.h"
#include "engine/assets/AudioClip.h"
#include "engine/objects/Describe.h"
#include "engine/objects/Stage.h"

namespace engine {
namespace {

constexpr float kLowestPitch = 0.01f;  // at 0 it would never end

Device& TheDevice() { return Stage::Current().GetDevice(); }

}  // namespace

DEFINE_COMPONENT(AudioSource) {
    FIELDS(clip, playOnEnable, volume_, pitch_, loop_);
    ACTION(Play);
    ACTION(Stop);
}

void AudioSource::OnEnable() {
    if (playOnEnable) Play();
}

double AudioSource::Position() const {
    const double position = position_ + (isPaused_ ? 0 : (async::RealTime() - positionTakenAt_) * pitch_);
    // A looped clip of 10 seconds at pitch 2 is at 2 after 6 seconds. With looping on, playing_
    // must be set, which the callers check first.
    return loop_ && playing_->seconds > 0 ? std::fmod(position, playing_->seconds) : position;
}

bool AudioSource::HasMore() const { return playing_ && Position() < playing_->seconds; }

float AudioSource::Time() const { return HasMore() ? static_cast<float>(Position()) : 0; }

// Notes the position first, since the clip was played by the old settings until now. New settings do not bring back a
// clip that has ended.
template <class T>
void AudioSource::Change(T& setting, T value) {
    if (setting == value) return;
    if (!HasMore()) playing_ = nullptr;
    if (playing_) {
        // If the pitch goes from 1 to 2 after 3 seconds, the clip is at 5 a second later. Without
        // the note it would jump to 8.
        position_ = Position();
        positionTakenAt_ = async::RealTime();
    }
    setting = value;
    if (playing_) TheDevice().ChangeVoice(voice_, Settings());
}

void AudioSource::SetVolume(float volume) { Change(volume_, std::clamp(volume, 0.f, 1.f)); }
void AudioSource::SetPitch(float pitch) { Change(pitch_, std::max(pitch, kLowestPitch)); }
void AudioSource::SetLoop(bool loop) { Change(loop_, loop); }
void AudioSource::Pause() { Change(isPaused_, true); }
void AudioSource::UnPause() { Change(isPaused_, false); }

void AudioSource::Play() {
    // Comes before the check of the clip, so a Play without one still ends the old clip. It also
    // lifts a pause.
    Stop();
    if (!clip || !IsRunning()) return;
    playing_ = clip;
    position_ = 0;
    positionTakenAt_ = async::RealTime();
    voice_ = TheDevice().StartVoice(*clip, Settings(), 0);
    onClipBegun.Raise(*clip);
}

void AudioSource::Stop() {
    if (voice_ != Voice::none) TheDevice().StopVoice(std::exchange(voice_, Voice::none));
    playing_ = nullptr;
    isPaused_ = false;
}

}  // namespace engine
