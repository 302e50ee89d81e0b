#pragma once

#include <sndfile.h>

#include <memory>

#include "engine/Device.h"

namespace platform {

// The file of a clip, which is read into OpenAL's buffers whole or piece by piece.
class ClipFile {
public:
    explicit ClipFile(const engine::AudioClip& clip);

    bool IsDamaged() const { return !file_; }
    bool IsAtEnd() const { return position_ == info_.frames; }
    void Seek(float seconds);
    // At most so many seconds of what is left. False if nothing is, or the file is shorter than it says.
    bool Read(unsigned buffer, float seconds);

private:
    SF_INFO info_{};
    std::unique_ptr<SNDFILE, decltype(&sf_close)> file_;
    sf_count_t position_ = 0;
};

}  // namespace platform
