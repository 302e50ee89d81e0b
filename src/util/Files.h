#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Whole files. Failures come as std::system_error that names the file.
namespace util {

std::vector<std::uint8_t> ReadFile(const std::string& path);
std::string ReadText(const std::string& path);

// Whom a new file is for. Of a private one nobody but its owner may read anything.
enum class FileKind { Shared, Private };

// Writes beside the file, flushes, then renames: whatever happens on the way, the old content or the new one stands
// there whole. The folder must exist.
void ReplaceFile(const std::string& path, std::span<const std::uint8_t> content, FileKind kind = FileKind::Shared);
void ReplaceFile(const std::string& path, std::string_view content, FileKind kind = FileKind::Shared);

// In place, and flushed. After a failure there is no such file.
void WriteFile(const std::string& path, std::string_view content, FileKind kind);
void AppendToFile(const std::string& path, std::string_view content, FileKind kind);

// Makes the renames in a folder last.
void FlushFolder(const std::string& path);

// Where the running program lies, and with it the files that were built for it.
std::string ProgramFolder();

}  // namespace util
