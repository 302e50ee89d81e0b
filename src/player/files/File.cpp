/*
 * Loads and saves a file made of a header and its content, while a FileSaveStrategy decides which
 * copies there are and how the bytes reach the disk. Loading walks the readable copies until one
 * parses, and marks those that fail as corrupt. Both ways of saving go through WriteWith, which
 * builds the whole file in memory before the strategy gets it. lastJson_ and isUnwritten_ link
 * saving to GetBinary: after a refused save the cloud body comes from memory, otherwise from a
 * copy that has just been read through.
 */
#include "player/files/File.h"

#include <fmt/core.h>

#include <filesystem>

#include "player/ServerTime.h"
#include "player/files/Packing.h"
#include "services/Analytics.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {
namespace {

// The creation date and the GUID are set only while they are empty, so they stay the same from the
// first save on. The save count stops at its largest value instead of wrapping to a low one.
void UpdateStateForSave(FileFormatV1& header) {
    header.SaveCount = util::SaturatingAdd(header.SaveCount, 1);
    header.DateModified = UtcNow();
    if (!header.DateCreated) header.DateCreated = header.DateModified;
    if (!header.Guid) header.Guid = util::Guid::New();
}

}  // namespace

void FileStorage::InitialiseDirectory(const std::string& path) { disk::MakeFolder(disk::FolderOf(path)); }

void FileStorage::load(FileBase& file, const FileOptions& options, util::FunctionRef<void(std::string_view)> read) {
    FileSaveStrategy& strategy = *file.strategy_;
    InitialiseDirectory(strategy.FilePath);
    for (const std::string& copy : strategy.ReadableCopies()) {
        try {
            const std::string bytes = disk::Read(copy);
            const std::unique_ptr<FileReader> reader = CreateFileReader(bytes, options.passwordGenerator.get());
            const FileFormatV1 header = reader->ReadFileFormat();
            // The callback parses the JSON and may throw. The header is taken over only
            // afterwards, so a copy with a good header and bad content leaves nothing of itself in
            // the file.
            read(reader->ReadFileContent());
            static_cast<FileFormatV1&>(file) = header;
            // With revisions, whichever copy was read counts as the main one.
            file.isFromMainCopy = copy == strategy.FilePath || options.saveStrategy == SaveStrategy::Revisions;
            return;
        } catch (const std::runtime_error& error) {
            util::LogWarning(fmt::format("{} cannot be read: {}", copy, error.what()));
            strategy.MarkCorrupt(copy);
            ++file.failedCopies;
            const std::filesystem::path name = copy;
            if (options.analytics)
                options.analytics->Send(services::DataCorruptionEvent(name.stem(), name.extension()));
        }
    }
    // Reached only when no copy was read. Without a failure there was none to read, and the file
    // stays new and empty.
    if (file.failedCopies == 0) return;
    if (!options.ignoreIfNotReadable) throw CorruptedException(strategy.FilePath);
    if (options.analytics) options.analytics->Send(services::IgnoreFailedReadEvent(file.Name));
}

FileBase::FileBase(const std::string& path, const FileOptions& options)
    : Name(disk::NameOf(path)),
      passwords_(options.passwordGenerator),
      strategy_(FileSaveStrategy::Choose(path, options.saveStrategy)) {}

void FileBase::SaveContent(json::Slot content) {
    // The writer gets the old string for its buffer, and Take hands the new text back. Until then
    // lastJson_ is moved from and holds nothing to rely on.
    json::Writer json({}, std::move(lastJson_));
    content.Write(json);
    lastJson_ = json.Take();
    // Set before the attempt, because WriteWith clears it only once the strategy has saved. If
    // that throws, the flag stays and GetBinary still delivers this content.
    isUnwritten_ = true;
    WriteWith([this](FileWriter& writer) { writer.WriteFileContent(lastJson_); });
}

bool FileBase::IsAsSaved(json::Slot content) const { return json::Write(content) == lastJson_; }

void FileBase::SaveStored(std::string_view stored) {
    // The bytes are packed already and go behind the new header as they are. isUnwritten_ is left
    // alone, so that a failure here does not make GetBinary turn to lastJson_.
    WriteWith([stored](FileWriter& writer) { writer.BaseStream += stored; });
}

// A save never writes into the file that stands there, so a second name keeps it.
void FileBase::KeepForRescue() const {
    std::error_code ignored;
    const std::string& path = strategy_->FilePath;
    // Making the link fails if the name is taken, and the error is dropped: that is how the first
    // one of a month stays.
    std::filesystem::create_hard_link(path, path + '.' + UtcNow().ToString().substr(0, 7), ignored);
}

// The header in memory follows only when the disk has it: a file that was never written must not have a GUID, or the
// next sync would take it for a device with progress of its own.
void FileBase::WriteWith(util::FunctionRef<void(FileWriter&)> writeContent) {
    FileFormatV1 next = *this;
    UpdateStateForSave(next);
    const std::unique_ptr<FileWriter> writer = CreateFileWriter(passwords_.get());
    // The header has to come first, since load reads it before the content.
    writer->WriteFileFormat(next);
    writeContent(*writer);
    strategy_->Save(writer->BaseStream);
    static_cast<FileFormatV1&>(*this) = next;
    isUnwritten_ = false;
}

std::string FileBase::GetBinary() const {
    if (isUnwritten_) {
        // No header goes in, because JsonOf reads a cloud body by its content alone.
        const std::unique_ptr<FileWriter> writer = CreateFileWriter(passwords_.get());
        writer->WriteFileContent(lastJson_);
        return services::ToBase64(writer->BaseStream);
    }
    for (const std::string& copy : strategy_->ReadableCopies()) {
        try {
            const std::string bytes = disk::Read(copy);
            const std::unique_ptr<FileReader> reader = CreateFileReader(bytes, passwords_.get());
            reader->ReadFileFormat();
            reader->ReadFileContent();  // what was damaged while the game ran must not replace the cloud's good copy
            return services::ToBase64(reader->BaseStream());
        } catch (const std::runtime_error&) { strategy_->MarkCorrupt(copy); }
    }
    // Each copy has failed by now, or there was none.
    throw std::runtime_error("couldn't read");
}

std::string FileBase::JsonOf(std::string_view stored) const {
    return CreateFileReader(stored, passwords_.get())->ReadFileContent();
}

std::string FileBase::FromBinary(std::string_view base64) {
    std::optional<std::string> stored = services::FromBase64(base64);
    if (!stored) throw DamagedData("the cloud's copy is no Base64");
    return std::move(*stored);
}

}  // namespace player
