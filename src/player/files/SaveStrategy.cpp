/*
 * Writes a save file in one of six ways, which differ in what an interrupted write leaves behind.
 * Save makes the folder, clears corrupt copies away, lets the chosen strategy write, and then
 * flushes the folder. Copies lists where a strategy's data may lie, and ReadableCopies drops from
 * it what is absent or marked corrupt. A reader is expected to try those in order and to mark the
 * bad ones, which the next Save then sets aside.
 */
#include "player/files/SaveStrategy.h"

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "async/Task.h"
#include "player/files/Disk.h"
#include "util/TextFormat.h"

namespace player {
namespace {

class Strategy : public FileSaveStrategy {
public:
    explicit Strategy(std::string path) : FileSaveStrategy(std::move(path)) {}

protected:
    std::string BackupPath() const { return disk::WithExtension(FilePath, ".bak"); }

    // Only a file that is whole and on the disk gets its name. With `backup`, the former one goes there.
    void WriteBesideAndRename(const std::string& target, std::string_view bytes, const std::string& backup = {}) {
        const std::string temp = disk::WithExtension(FilePath, ".temp");
        disk::Write(temp, bytes);
        // Comes after the new bytes are written, so a failed write leaves both the target and the
        // former backup untouched. On the first save there is no target to keep.
        if (!backup.empty() && disk::Exists(target)) disk::Rename(target, backup);
        disk::Rename(temp, target);
    }
};

class BasicStrategy final : public Strategy {
    using Strategy::Strategy;
    void Write(std::string_view bytes) override { disk::Write(FilePath, bytes); }
};

class ReplaceOnDisposeStrategy final : public Strategy {
    using Strategy::Strategy;
    void Write(std::string_view bytes) override { WriteBesideAndRename(FilePath, bytes); }
};

// Between its two renames only the backup is there, and holds the last state.
class TempAndBackupStrategy final : public Strategy {
    using Strategy::Strategy;
    std::vector<std::string> Copies() const override { return {FilePath, BackupPath()}; }
    void Write(std::string_view bytes) override { WriteBesideAndRename(FilePath, bytes, BackupPath()); }
};

class RevisionStrategy final : public Strategy {
    using Strategy::Strategy;
    static constexpr const char* REVISION_SUFFIX = ".rev_";
    static constexpr std::int64_t kNone = -1;

    std::vector<std::string> Copies() const override {
        const std::int64_t newest = GetMaximumFileVersion(false);
        // Names one path only, the newest revision that has content. Without such a revision it is
        // the plain file.
        return {newest == kNone ? FilePath : PathOf(newest)};
    }

    void Write(std::string_view bytes) override {
        // Empty files count here, so the new number is above every revision found. With revisions
        // 3 to 6 this writes 7 and removes those below 4, which leaves 4 to 7. With none, the
        // highest is -1 and the first file gets number 0.
        const std::int64_t highest = GetMaximumFileVersion(true);
        WriteBesideAndRename(PathOf(highest + 1), bytes);
        RemoveRevisionsBelow(highest - 2);
    }

    std::int64_t GetMaximumFileVersion(bool allowEmptyFiles) const {
        std::int64_t highest = kNone;
        for (const std::int64_t number : Revisions()) {
            std::error_code ignored;
            // If the size cannot be read, file_size gives the largest number, so that file counts
            // as one with content.
            if (allowEmptyFiles || std::filesystem::file_size(PathOf(number), ignored) > 0)
                highest = std::max(highest, number);
        }
        return highest;
    }

    void RemoveRevisionsBelow(std::int64_t oldestKept) const {
        // The numbers are collected before the first removal, so the folder does not change while
        // it is being listed.
        for (const std::int64_t number : Revisions()) {
            if (number < oldestKept) disk::Remove(PathOf(number));
        }
    }

    std::string PathOf(std::int64_t revision) const { return FilePath + REVISION_SUFFIX + std::to_string(revision); }

    std::vector<std::int64_t> Revisions() const {
        const std::string prefix = disk::NameOf(FilePath) + REVISION_SUFFIX;
        std::vector<std::int64_t> numbers;
        // The folder must exist, or the iterator throws. Save makes it before it calls Write.
        for (const auto& entry : std::filesystem::directory_iterator(disk::FolderOf(FilePath))) {
            const std::string name = entry.path().filename();
            if (!name.starts_with(prefix)) continue;
            if (const auto number = util::ParseNumber<int>(name.substr(prefix.size()))) numbers.push_back(*number);
        }
        return numbers;
    }
};

class RenameToBackupStrategy final : public Strategy {
    using Strategy::Strategy;
    std::vector<std::string> Copies() const override { return {FilePath, BackupPath()}; }
    // While the new file is being written, the former state is whole under the backup's name,
    // which Copies lists second.
    void Write(std::string_view bytes) override {
        if (disk::Exists(FilePath)) disk::Rename(FilePath, BackupPath());
        disk::Write(FilePath, bytes);
    }
};

// A burst of saves leaves the backup alone, so that a fault in the burst cannot reach every copy.
class TimedBackupStrategy final : public Strategy {
    using Strategy::Strategy;
    static constexpr double BackupDelay = 15;  // seconds

    std::string TempPath() const { return disk::WithExtension(FilePath, ".tmp"); }
    // From newest to oldest: during a write the former state is in the temporary file, and the
    // backup is older still.
    std::vector<std::string> Copies() const override { return {FilePath, TempPath(), BackupPath()}; }

    void Write(std::string_view bytes) override {
        // If the file is missing, the temporary one is not replaced, and a timer that is already
        // running goes on.
        if (disk::Exists(FilePath)) {
            disk::Rename(FilePath, TempPath());
            // Each save starts the wait anew. With saves at 0, 10 and 20 seconds, the backup is
            // replaced at 35, by the state that was written at 10.
            StopAllRoutines();
            StartRoutine(CreateBackup());
        }
        disk::Write(FilePath, bytes);
    }

    async::Routine CreateBackup() {
        co_await async::RealSeconds(BackupDelay);
        // Remove may have deleted the temporary file during the wait.
        if (disk::Exists(TempPath())) disk::Rename(TempPath(), BackupPath());
    }
};

}  // namespace

std::unique_ptr<FileSaveStrategy> FileSaveStrategy::Choose(std::string path, SaveStrategy saveStrategy) {
    switch (saveStrategy) {
        case SaveStrategy::ReplaceOnDispose: return std::make_unique<ReplaceOnDisposeStrategy>(std::move(path));
        case SaveStrategy::TempAndBackup: return std::make_unique<TempAndBackupStrategy>(std::move(path));
        case SaveStrategy::Revisions: return std::make_unique<RevisionStrategy>(std::move(path));
        case SaveStrategy::RenameToBackup: return std::make_unique<RenameToBackupStrategy>(std::move(path));
        case SaveStrategy::TimedBackup: return std::make_unique<TimedBackupStrategy>(std::move(path));
        // Covers Basic, and a value that is none of the enum's.
        default: return std::make_unique<BasicStrategy>(std::move(path));
    }
}

std::vector<std::string> FileSaveStrategy::ReadableCopies() const {
    std::vector<std::string> copies = Copies();
    // The order stays as Copies gave it, so the first path left is the best one to read.
    std::erase_if(copies, [this](const std::string& copy) {
        return !disk::Exists(copy) || std::ranges::count(corrupt_, copy) > 0;
    });
    return copies;
}

void FileSaveStrategy::Save(std::string_view bytes) {
    disk::MakeFolder(disk::FolderOf(FilePath));
    SetCorruptCopiesAside();
    Write(bytes);
    // Renames change the folder and not the file, so they outlast a loss of power only once the
    // folder is on the disk too.
    disk::FlushFolderOf(FilePath);
}

// The best copy goes last: whatever happens on the way, none is left that is older.
void FileSaveStrategy::Remove() {
    // Copies never lists this file, so it has to be removed by name.
    disk::Remove(disk::WithExtension(FilePath, ".temp"));
    // Copies is asked again after each round, because RevisionStrategy names just one path at a
    // time. The loop ends when none of the paths named exists.
    for (std::vector<std::string> copies = Copies(); std::ranges::any_of(copies, disk::Exists); copies = Copies())
        std::ranges::for_each(copies | std::views::reverse, disk::Remove);
    disk::FlushFolderOf(FilePath);
}

void FileSaveStrategy::SetCorruptCopiesAside() {
    // An entry leaves the list only after its file was set aside, so if that throws, the copy
    // stays marked for the next attempt.
    for (; !corrupt_.empty(); corrupt_.pop_back()) disk::SetAside(corrupt_.back());
}

}  // namespace player
