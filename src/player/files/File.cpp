#include "player/files/File.h"

#include <fmt/core.h>

#include <filesystem>

#include "player/ServerTime.h"
#include "player/files/Packing.h"
#include "services/Analytics.h"
#include "util/Log.h"
#include "util/Numbers.h"

namespace player {

void FileBase::Load(const std::string& path, const FileOptions& options, Reader read) {
    Name = disk::NameOf(path);
    passwords_ = options.passwordGenerator;
    disk::MakeFolder(disk::FolderOf(path));
    strategy_ = FileSaveStrategy::Choose(path, options.saveStrategy);

    for (const std::string& copy : strategy_->ReadableCopies()) {
        try {
            const std::string whole = disk::Read(copy);
            std::string_view bytes = whole;
            const FileFormatV1 header = ReadFileFormat(bytes);
            read(JsonOf(bytes));
            static_cast<FileFormatV1&>(*this) = header;
            isFromMainCopy = copy == path || options.saveStrategy == SaveStrategy::Revisions;
            return;
        } catch (const std::runtime_error& error) {
            util::LogWarning(fmt::format("{} cannot be read: {}", copy, error.what()));
            strategy_->MarkCorrupt(copy);
            ++failedCopies;
            const std::filesystem::path name = copy;
            if (options.analytics)
                options.analytics->Send(services::DataCorruptionEvent(name.stem(), name.extension()));
        }
    }
    if (failedCopies == 0) return;
    if (!options.ignoreIfNotReadable) throw CorruptedException(path);
    if (options.analytics) options.analytics->Send(services::IgnoreFailedReadEvent(Name));
}

void FileBase::SaveContent(json::Slot content) {
    json::Writer writer({}, std::move(lastJson_));
    content.Write(writer);
    lastJson_ = writer.Take();
    SaveStored(WriteFileContent(lastJson_, passwords_.get()));
}

// The header in memory follows only when the disk has it: a file that was never written must not have a GUID, or the
// next sync would take it for a device with progress of its own.
void FileBase::SaveStored(std::string_view stored) {
    const util::DateTime now = UtcNow();
    const FileFormatV1 next{.SaveCount = util::SaturatingAdd(SaveCount, 1),
                            .Guid = Guid ? *Guid : util::Guid::New(),
                            .DateCreated = DateCreated.value_or(now),
                            .DateModified = now};
    strategy_->Save(WriteFileFormat(next).append(stored));
    static_cast<FileFormatV1&>(*this) = next;
}

std::string FileBase::GetBinary() const {
    for (const std::string& copy : strategy_->ReadableCopies()) {
        try {
            const std::string whole = disk::Read(copy);
            std::string_view bytes = whole;
            ReadFileFormat(bytes);
            JsonOf(bytes);  // what was damaged while the game ran must not replace the cloud's good copy
            return services::ToBase64(bytes);
        } catch (const std::runtime_error&) { strategy_->MarkCorrupt(copy); }
    }
    throw std::runtime_error("couldn't read");
}

std::string FileBase::FromBinary(std::string_view base64) {
    std::optional<std::string> stored = services::FromBase64(base64);
    if (!stored) throw DamagedData("the cloud's copy is no Base64");
    return std::move(*stored);
}

}  // namespace player
