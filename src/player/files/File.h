#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "json/Json.h"
#include "player/files/Container.h"
#include "player/files/SaveStrategy.h"
#include "util/FunctionRef.h"

namespace services {
class Analytics;
}

namespace player {

struct FileOptions {
    std::shared_ptr<const PasswordGenerator> passwordGenerator;  // none for a plain file
    SaveStrategy saveStrategy = SaveStrategy::ReplaceOnDispose;
    bool ignoreIfNotReadable = false;          // if no copy can be read, the file then loads as if there were none
    services::Analytics* analytics = nullptr;  // is told of copies that cannot be read
};

class FileBase;
template <class T>
class File;

class FileStorage {
public:
    // Every copy of the file failed to read.
    class CorruptedException : public std::runtime_error {
    public:
        explicit CorruptedException(const std::string& path) : runtime_error(path + " is damaged") {}
    };

    // Tries the copies that the strategy knows. No copy at all is no error.
    template <class T>
    static File<T> Load(const std::string& path, const FileOptions& options) {
        File<T> file(path, options);
        load(file, options, [&](std::string_view json) { file.Content = json::Read<std::shared_ptr<T>>(json); });
        return file;
    }
    static void InitialiseDirectory(const std::string& path);  // the folder that it lies in

private:
    static void load(FileBase& file, const FileOptions& options, util::FunctionRef<void(std::string_view json)> read);
};

// All of a save file that does not depend on what it holds.
class FileBase : public FileFormatV1 {
public:
    std::string Name;      // without its folder; a cloud copy goes by it too
    int failedCopies = 0;  // when it was loaded
    bool isFromMainCopy = false;

    // The stored content, in Base64: the body of a cloud copy. As it is on the disk, unless that refused the last save.
    std::string GetBinary() const;
    bool IsUnwritten() const { return isUnwritten_; }  // the disk refused the last save
    bool IsAsSaved(json::Slot content) const;          // false before the first save of this run
    void SetCorruptCopiesAside() { strategy_->SetCorruptCopiesAside(); }
    void KeepForRescue() const;  // as NAME.YEAR-MONTH; the first of a month stays

protected:
    FileBase(const std::string& path, const FileOptions& options);

    void SaveContent(json::Slot content);
    void SaveStored(std::string_view stored);
    void RemoveCopies() { strategy_->Remove(); }
    std::string JsonOf(std::string_view stored) const;
    static std::string FromBinary(std::string_view base64);

private:
    friend class FileStorage;

    void WriteWith(util::FunctionRef<void(FileWriter&)> writeContent);

    std::shared_ptr<const PasswordGenerator> passwords_;
    std::unique_ptr<FileSaveStrategy> strategy_;
    std::string lastJson_;  // kept for its memory, too: growing a megabyte anew takes longer than filling it
    bool isUnwritten_ = false;
};

// A save file in memory. Saving throws std::system_error, and leaves the last state readable.
template <class T>
class File : public FileBase {
public:
    std::shared_ptr<T> Content;  // null for none

    void Save() { SaveContent(Content); }
    void SetContentAndSave(std::shared_ptr<T> newContent) {
        Content = std::move(newContent);
        Save();
    }

    // What the body of a cloud copy holds; null for an empty one. Throws DamagedData or json::Error.
    std::shared_ptr<T> ReadBinary(std::string_view base64) const {
        return base64.empty() ? nullptr : json::Read<std::shared_ptr<T>>(JsonOf(FromBinary(base64)));
    }
    // Makes it this file's stored content, byte for byte; the file keeps its own GUID. After a failure nothing has
    // changed.
    void ReloadFromBinary(std::string_view base64) {
        if (base64.empty()) return SetContentAndSave(nullptr);
        std::shared_ptr<T> content = ReadBinary(base64);
        SaveStored(FromBinary(base64));
        Content = std::move(content);
    }

    // Leaves no copy on the disk.
    void Remove() {
        RemoveCopies();
        Content = nullptr;
    }

private:
    friend class FileStorage;
    File(const std::string& path, const FileOptions& options) : FileBase(path, options) {}
};

}  // namespace player
