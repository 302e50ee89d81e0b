#pragma once

#include <optional>
#include <string>

#include "json/Json.h"

namespace player {

// The form of the game's own small files.
namespace DataEncoder {

template <class T>
std::string Encode(const T& object) {
    return json::Write(object, {.indented = true});
}

template <class T>
std::optional<T> Decode(const std::optional<std::string>& text) {
    return text ? json::Read<std::optional<T>>(*text) : std::nullopt;
}

}  // namespace DataEncoder

// Whole text files below the game's data folder. A path that names nothing, or has ".." in it, is refused with
// std::invalid_argument: it would lead out of the folder, or wipe the saves.
class FileIOUtil {
public:
    explicit FileIOUtil(const std::string& dataFolder) : dataFolder_(dataFolder + "/"), sandboxRoot_(dataFolder_) {}

    void SetSandbox(std::string_view sandbox);  // a folder below the data folder; empty for that itself
    std::string GetSandboxPath(std::string_view path = {}) const;  // in the data folder, whatever the sandbox

    void SaveFile(std::string_view sandboxedFilePath, std::string_view data) const;
    void AppendFile(std::string_view sandboxedFilePath, std::string_view data) const;
    std::optional<std::string> LoadFile(std::string_view sandboxedFilePath) const;

    // The folder itself stays.
    void ClearSandboxedDirectory(std::string_view sandboxedDirectoryPath) const;
    void ClearDirectory(const std::string& fullDirectoryPath) const;

    template <class T>
    void SaveObject(std::string_view fileName, const T& data) const {
        SaveFile(fileName, DataEncoder::Encode(data));
    }
    template <class T>
    std::optional<T> LoadObject(std::string_view fileName) const {
        return DataEncoder::Decode<T>(LoadFile(fileName));
    }

    template <class T>
    void LogToFile(std::string_view fileName, const T& data) const {
        if constexpr (std::is_convertible_v<T, std::string_view>) AppendFile(fileName, std::string(data) + "\n");
        else AppendFile(fileName, DataEncoder::Encode(data));
    }
    void ClearLogFile(std::string_view fileName) const { SaveFile(fileName, ""); }

private:
    std::string dataFolder_, sandboxRoot_;
};

}  // namespace player
