/*
 * Reads a sound file with libsndfile and fills OpenAL buffers with its 16-bit samples. Ask
 * IsDamaged before Seek or Read, because both use the file without a check.
 */
#include "platform/ClipFile.h"

#include <AL/al.h>

#include <algorithm>
#include <vector>

#include "engine/assets/AudioClip.h"

namespace platform {

ClipFile::ClipFile(const engine::AudioClip& clip) : file_(sf_open(clip.file.c_str(), SFM_READ, &info_), sf_close) {
    // Read has formats for one and two channels only, and without frames the upper limit in Seek
    // would be -1.
    if (info_.channels > 2 || info_.frames <= 0) file_.reset();
}

void ClipFile::Seek(float seconds) {
    // Stops at the last frame, so at least one is left to read after a seek.
    position_ = std::clamp<sf_count_t>(util::TruncToInt(seconds * info_.samplerate), 0, info_.frames - 1);
    sf_seek(file_.get(), position_, SEEK_SET);
}

bool ClipFile::Read(unsigned buffer, float seconds) {
    const auto frames = std::min<sf_count_t>(util::TruncToInt(seconds * info_.samplerate), info_.frames - position_);
    if (frames <= 0) return false;
    std::vector<short> samples(frames * info_.channels);
    if (sf_readf_short(file_.get(), samples.data(), frames) != frames) return false;
    position_ += frames;
    alBufferData(buffer, info_.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(samples.size() * sizeof(short)), info_.samplerate);
    return true;
}

}  // namespace platform
