#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "player/settings/ServerSettings.h"

namespace display {

enum class RenderQuality : std::int32_t { Low, High };
enum class AssetScale : std::int32_t { Full, Half, Quarter };

// Handheld devices are sorted by their names. A desktop gets the best of everything, if it has a graphics card.
struct DeviceInfo {
    bool isDesktop = true;
    std::string modelName;
    int memoryMegabytes = 0;
    bool drawsInSoftware = false;
};

// It fits a device in whose name all of its texts occur, in either case.
template <class Answer>
struct DeviceRule {
    std::vector<std::string> matchStrings;
    Answer answer;
};
using QualitySetting = DeviceRule<RenderQuality>;
using DeviceScaleSetting = DeviceRule<AssetScale>;

// How richly the game draws.
class DeviceQualityCheck {
public:
    explicit DeviceQualityCheck(DeviceInfo device = {}) : device_(std::move(device)) { ResetToDefaults(); }

    // The rules of the remote settings, in place of earlier ones. The built-in ones come first.
    void AddExtraAndroidSettings(const player::Quality::RenderQualityData& extra);
    RenderQuality SelectRenderQualityForDevice();  // the first answer stays

private:
    void ResetToDefaults();

    DeviceInfo device_;
    std::vector<QualitySetting> androidDeviceQualities_;
    std::optional<RenderQuality> cachedDeviceQuality_;
};

// At which resolution its pictures are loaded.
class DeviceScaleCheck {
public:
    explicit DeviceScaleCheck(DeviceInfo device = {}) : device_(std::move(device)) { ResetToDefaults(); }

    void AddExtraAndroidSettings(const player::Quality::ResolutionData& extra);
    AssetScale GetDeviceScale() const;
    const char* GetDeviceScaleName() const { return GetScaleName(GetDeviceScale()); }
    static const char* GetScaleName(AssetScale scale);

private:
    void ResetToDefaults();

    DeviceInfo device_;
    std::vector<DeviceScaleSetting> androidDeviceScaleSettings_;
};

}  // namespace display
