#include "baker/Sounds.h"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "baker/Midi.h"
#include "baker/Workshop.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace baker {
namespace {

constexpr int kVersion = 5;  // of this way of mastering: count up to have every clip made anew
constexpr int kRate = 44100;
constexpr double kVorbisQuality = 0.4;  // 0 to 1; 110 kbit/s for a tune
constexpr float kLossless = 1.5f;       // seconds; a shorter clip is small anyway, and mostly attack
constexpr char kSoundFont[] = "/usr/share/sounds/sf3/FluidR3Mono_GM.sf3";

// In decibels below full scale. An effect is measured over its loudest tenth of a second, a loop over all of it.
constexpr float kEffectLoudness = -16, kLoopLoudness = -18.5f, kHighestPeak = -1, kSilence = -60;
constexpr float kHeadroom = 0.25f;  // for the effects of sox, which clips at 1

float Gain(float decibels) { return std::pow(10.f, decibels / 20); }

struct Wave {
    int channels = 1;
    std::vector<float> samples;

    std::size_t SamplesIn(double seconds) const { return static_cast<std::size_t>(seconds * kRate + 0.5) * channels; }
    float Peak() const {
        float peak = 0;
        for (const float sample : samples) peak = std::max(peak, std::abs(sample));
        return peak;
    }
    void Amplify(float gain) {
        for (float& sample : samples) sample *= gain;
    }
};

Wave ReadRaw(const std::string& path, int channels) {
    const util::Bytes bytes = util::ReadFile(path);
    Wave wave{channels, std::vector<float>(bytes.size() / sizeof(float))};
    std::copy_n(bytes.data(), wave.samples.size() * sizeof(float),
                reinterpret_cast<std::uint8_t*>(wave.samples.data()));
    return wave;
}

// Without an input it begins with silence. Its noise is the same every time.
Wave RunSox(const Workshop& workshop, const Wave* input, std::string_view effects) {
    const std::string rate = std::to_string(kRate);
    if (input) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(input->samples.data());
        util::ReplaceFile(workshop.PathOf("in.f32"), {bytes, input->samples.size() * sizeof(float)});
    }
    std::vector<std::string> command{"sox", "-R", "-V1", "-r", rate,     "-c", "1", input ? "in.f32" : "-n",
                                     "-r",  rate, "-c",  "1",  "out.f32"};
    for (const std::string_view word : engine::xml::Words(effects)) command.emplace_back(word);
    command.insert(command.end(), {"trim", "0", "60"});  // a `synth` without a length would fill the disk
    try {
        workshop.Run(command);
    } catch (const std::runtime_error& error) {
        throw std::runtime_error(fmt::format("\"{}\" has a word that is no effect, or not what an effect takes ({})",
                                             util::Trim(effects), error.what()));
    }
    return ReadRaw(workshop.PathOf("out.f32"), 1);
}

Wave MixLayers(const Workshop& workshop, const ClipRecipe& recipe) {
    Wave mix;
    for (const std::string& effects : recipe.layers) {
        const Wave layer = RunSox(workshop, nullptr, effects);
        mix.samples.resize(std::max(mix.samples.size(), layer.samples.size()));
        for (std::size_t i = 0; i < layer.samples.size(); ++i) mix.samples[i] += layer.samples[i];
    }
    if (recipe.finish.empty() || mix.Peak() == 0) return mix;
    mix.Amplify(kHeadroom / mix.Peak());
    return RunSox(workshop, &mix, recipe.finish);
}

Wave PlayTune(const Workshop& workshop, const ClipRecipe& recipe) {
    util::ReplaceFile(workshop.PathOf("tune.abc"), util::Bytes(recipe.tune.begin(), recipe.tune.end()));
    // abc2midi reports success whatever it has found, and a bar of the wrong length is only a warning to it.
    const std::string said = workshop.Run({"abc2midi", "tune.abc", "-o", "tune.mid"});
    if (const std::size_t at = std::min(said.find("Error in"), said.find("Warning in")); at != said.npos) {
        throw std::runtime_error(said.substr(at, said.find('\n', at) - at));
    }
    workshop.Run({"fluidsynth", "-niq", "-o", "synth.dynamic-sample-loading=1", "-r", std::to_string(kRate), "-T",
                  "raw", "-O", "float", "-F", "tune.f32", kSoundFont, "tune.mid"});
    Wave wave = ReadRaw(workshop.PathOf("tune.f32"), 2);
    if (!recipe.loops) return wave;

    // What rings on after the last bar sounds under the first.
    const std::size_t length = wave.SamplesIn(SecondsOfMidi(util::ReadFile(workshop.PathOf("tune.mid"))));
    for (std::size_t i = length; length > 0 && i < wave.samples.size(); ++i)
        wave.samples[i % length] += wave.samples[i];
    wave.samples.resize(length);
    return wave;
}

// The root mean square of the loudest stretch of that many samples; what the wave lacks of it counts as silence.
float Loudness(const Wave& wave, std::size_t stretch) {
    double sum = 0, most = 0;
    for (std::size_t i = 0; i < wave.samples.size(); ++i) {
        sum += wave.samples[i] * wave.samples[i];
        if (i >= stretch) sum -= wave.samples[i - stretch] * wave.samples[i - stretch];
        most = std::max(most, sum);
    }
    return static_cast<float>(std::sqrt(most / static_cast<double>(stretch)));
}

// No silence behind it, and no click at either end.
void SmoothEnds(Wave& wave) {
    const float faint = wave.Peak() * Gain(kSilence);
    std::size_t size = wave.samples.size();
    while (std::abs(wave.samples[size - 1]) < faint) --size;
    wave.samples.resize((size + wave.channels - 1) / wave.channels * wave.channels);

    const auto rise = static_cast<float>(wave.SamplesIn(0.001)), fall = static_cast<float>(wave.SamplesIn(0.008));
    for (std::size_t i = 0; i < wave.samples.size(); ++i) {
        wave.samples[i] *= std::min({1.f, i / rise, (wave.samples.size() - 1 - i) / fall});
    }
}

void Master(Wave& wave, const ClipRecipe& recipe) {
    if (wave.Peak() < Gain(kSilence)) throw std::runtime_error(fmt::format("'{}' is silent", recipe.name));
    if (!recipe.loops) SmoothEnds(wave);
    const float loudness = Loudness(wave, recipe.loops ? wave.samples.size() : wave.SamplesIn(0.1));
    const float wanted = Gain((recipe.loops ? kLoopLoudness : kEffectLoudness) + recipe.level);
    wave.Amplify(std::min(wanted / loudness, Gain(kHighestPeak) / wave.Peak()));
}

// In Vorbis, whose encoder continues a wave beyond both its ends: so it makes no seam in a loop.
util::Bytes CompressWave(const Workshop& workshop, const Wave& wave) {
    const std::string path = workshop.PathOf("clip");
    const bool isShort = wave.samples.size() <= wave.SamplesIn(kLossless);
    SF_INFO info{.samplerate = kRate,
                 .channels = wave.channels,
                 .format = isShort ? SF_FORMAT_FLAC | SF_FORMAT_PCM_16 : SF_FORMAT_OGG | SF_FORMAT_VORBIS};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    if (!file) throw std::runtime_error(fmt::format("{} cannot be written: {}", path, sf_strerror(nullptr)));
    double quality = kVorbisQuality;
    if (!isShort) sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    // In pieces: the encoder keeps a whole one on the stack.
    const std::size_t piece = wave.SamplesIn(0.1);
    bool isWritten = true;
    for (std::size_t at = 0; isWritten && at < wave.samples.size(); at += piece) {
        const auto count = static_cast<sf_count_t>(std::min(piece, wave.samples.size() - at));
        isWritten = sf_write_float(file, &wave.samples[at], count) == count;
    }
    if (sf_close(file) != 0 || !isWritten) throw std::runtime_error(path + " cannot be written");
    return util::ReadFile(path);
}

util::Bytes MakeClip(const ClipRecipe& recipe) {
    const Workshop workshop;
    Wave wave = recipe.tune.empty() ? MixLayers(workshop, recipe) : PlayTune(workshop, recipe);
    Master(wave, recipe);

    return CompressWave(workshop, wave);
}

}  // namespace

BakedClip BakeClip(const ClipRecipe& recipe, const util::BuildCache& cache) {
    const std::string all = fmt::format("clip {} {} {}\n{}\nthen {}\n{}", kVersion, recipe.level, recipe.loops,
                                        fmt::join(recipe.layers, "\n"), recipe.finish, recipe.tune);
    const std::string path = cache.Get(all, [&] { return MakeClip(recipe); });
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) util::BuildCache::Refuse(path);
    sf_close(file);
    return {path, static_cast<float>(info.frames) / static_cast<float>(info.samplerate)};
}

}  // namespace baker
