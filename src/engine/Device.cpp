/*
 * Checks web addresses for all devices before a browser gets them, and implements the device that
 * has no machine behind it. That one records its calls in public members, and hands over queued
 * events once, at the next poll.
 */
#include "engine/Device.h"

#include <algorithm>

#include <algorithm>
#include <stdexcept>

#include "util/Log.h"

namespace engine {

bool Device::OpenAddress(std::string_view address) {
    const bool isWeb = address.starts_with("https://") || address.starts_with("http://");
    // Bytes are compared unsigned: those of UTF-8 letters, from 0x80 up, would otherwise be
    // negative where char is signed, and count as control characters.
    if (!isWeb || std::ranges::any_of(address, [](unsigned char byte) { return byte < ' ' || byte == 0x7F; })) {
        util::LogError("An address was not opened, because it is not a web address");
        return false;
    }
    std::string escaped;
    // `a b` becomes `a%20b`; other bytes pass unchanged.
    for (const char byte : address) escaped += byte == ' ' ? "%20" : std::string_view(&byte, 1);
    return OpenInBrowser(escaped);
}

void NullDevice::PollEvents(std::vector<InputEvent>& events) {
    events.insert(events.end(), pending.begin(), pending.end());
    pending.clear();
}

void NullDevice::SetScreenSize(Vector2 pixels) {
    size = pixels;
    // The new size holds at once, but its event waits for the next poll.
    pending.push_back({InputEvent::Kind::resize});
}

Pixels NullDevice::Capture(const DrawList&) { throw std::runtime_error("This device cannot draw"); }

void NullDevice::SavePng(const Pixels&, const std::string& path) {
    throw std::runtime_error("This device cannot write " + path);
}

Voice NullDevice::StartVoice(const AudioClip& clip, const VoiceSettings& settings, float) {
    // Counted up first, so the first voice is 1 and differs from `Voice::none`, which is 0.
    voices.push_back({&clip, settings, static_cast<Voice>(++voicesStarted)});
    return voices.back().voice;
}

void NullDevice::ChangeVoice(Voice voice, const VoiceSettings& settings) {
    const auto found = std::ranges::find(voices, voice, &Sounding::voice);
    if (found != voices.end()) found->settings = settings;
}

void NullDevice::StopVoice(Voice voice) {
    std::erase_if(voices, [&](const Sounding& one) { return one.voice == voice; });
}

bool NullDevice::OpenInBrowser(const std::string& address) {
    openedAddresses.push_back(address);
    return true;
}

}  // namespace engine
