#pragma once

#include <optional>
#include <string>

#include "player/Forward.h"

namespace player {

class Preferences;

// Bytes by name, on this device.
class LocalKeyValueStorage {
public:
    virtual ~LocalKeyValueStorage() = default;
    virtual std::optional<std::string> Load(const std::string& key) = 0;
    virtual void Save(const std::string& key, std::string_view bytes) = 0;
    virtual void Discard(const std::string& key) = 0;  // a value that turned out to be damaged; never fails
};

// A file for each key, in ROOT/kvs/SUBDIRECTORY. Keys may come from outside: none leads out of that folder.
class FileKeyValueStorage final : public LocalKeyValueStorage {
public:
    FileKeyValueStorage(std::string_view subdirectory, std::string rootPath);

    std::optional<std::string> Load(const std::string& key) override;
    void Save(const std::string& key, std::string_view bytes) override;
    void Discard(const std::string& key) override;

private:
    std::string PathOf(const std::string& key) const;

    std::string absolutePath_;
};

class PlayerPrefsKeyValueStorage final : public LocalKeyValueStorage {
public:
    explicit PlayerPrefsKeyValueStorage(Preferences& preferences) : preferences_(preferences) {}

    std::optional<std::string> Load(const std::string& key) override;
    void Save(const std::string& key, std::string_view bytes) override;
    void Discard(const std::string& key) override;

private:
    Preferences& preferences_;
};

}  // namespace player
