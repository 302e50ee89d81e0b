/*
 * Writes a speaker's sound into a file, at each Update as much as the clock has advanced. What is
 * due is reckoned from the first Update and the frames written so far, not from the last call, so
 * rounding errors do not add up.
 */
#include "platform/Recorder.h"

#include <cmath>
#include <vector>

#include "async/Loop.h"
#include "platform/Platform.h"

namespace platform {

Recorder::Recorder(const std::string& path) {
    SF_INFO info{.samplerate = Speaker::kMemoryRate,
                 .channels = Speaker::kMemoryChannels,
                 .format = SF_FORMAT_WAV | SF_FORMAT_FLOAT};
    file_.reset(sf_open(path.c_str(), SFM_WRITE, &info));
    if (!file_) throw DeviceError(path + " cannot be written");
}

void Recorder::Update() {
    if (!begunAt_) begunAt_ = async::RealTime();
    const sf_count_t due = std::llround((async::RealTime() - *begunAt_) * Speaker::kMemoryRate) - frames_;
    if (due <= 0) return;
    // One frame holds a sample for each channel: the buffer is counted in samples, but `due` and
    // sf_writef_float count frames.
    std::vector<float> samples(due * Speaker::kMemoryChannels);
    speaker.Mix(samples);
    speaker.Update();
    if (sf_writef_float(file_.get(), samples.data(), due) != due) throw DeviceError("The recording cannot be written");
    frames_ += due;
}

}  // namespace platform
