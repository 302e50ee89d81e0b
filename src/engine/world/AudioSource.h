#pragma once

#include "engine/Device.h"
#include "engine/objects/Component.h"

namespace engine {

// Plays one clip at a time, on real time. It keeps that time itself, so the game runs the same with a sound device,
// without one, and on the virtual clock. It stops when it is disabled.
class AudioSource : public Component {
public:
    COMPONENT(AudioSource, Component)

    const AudioClip* clip = nullptr;  // for the next Play
    bool playOnEnable = false;

    float Volume() const { return volume_; }
    void SetVolume(float volume);
    void SetPitch(float pitch);
    void SetLoop(bool loop);

    void Play();  // from the beginning; without a clip, nothing
    void Stop();
    void Pause();
    void UnPause();
    bool IsPlaying() const { return !isPaused_ && HasMore(); }
    float Time() const;  // seconds into the clip; 0 when it has ended

    // Of all sources, whether anybody hears it or not.
    static inline util::Event<const AudioClip&> onClipBegun;

private:
    void OnEnable() override;
    void OnDisable() override { Stop(); }
    double Position() const;
    bool HasMore() const;
    VoiceSettings Settings() const { return {volume_, pitch_, loop_, isPaused_}; }
    template <class T>
    void Change(T& setting, T value);

    float volume_ = 1, pitch_ = 1;
    bool loop_ = false, isPaused_ = false;
    const AudioClip* playing_ = nullptr;
    Voice voice_ = Voice::none;
    double position_ = 0, positionTakenAt_ = 0;
};

}  // namespace engine
