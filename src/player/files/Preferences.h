#pragma once

#include <string>

#include "async/Task.h"
#include "json/Value.h"

namespace player {

// Small settings of this device, whoever plays: volumes, the last known times. A change is written a second later, so
// that a slider does not write in every frame. A damaged file is set aside, and all has its default.
class Preferences : public async::Living {
public:
    explicit Preferences(std::string path);
    ~Preferences() override;

    // The default also for a value of another type.
    bool HasKey(std::string_view key) const { return values_.Find(key); }
    std::string GetString(std::string_view key, std::string otherwise = {}) const;
    int GetInt(std::string_view key, int otherwise = 0) const;
    float GetFloat(std::string_view key, float otherwise = 0) const;

    void SetString(std::string_view key, std::string value) { Set(key, std::move(value)); }
    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void DeleteKey(std::string_view key);

    void Save();  // now, if anything has changed; a failure is logged

private:
    void Set(std::string_view key, json::Value value);
    void Changed();
    async::Routine SaveSoon();

    std::string path_;
    json::Value values_ = json::Value::Object();
    bool hasChanged_ = false;
    async::RoutineHandle saving_;
};

}  // namespace player
