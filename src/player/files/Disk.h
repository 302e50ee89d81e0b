#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The player's own files: nobody else may read them, and what is written is on the disk when the call returns. Failures
// come as std::system_error that names the file.
namespace player::disk {

// Of a file, and of what it inflates to.
inline constexpr std::size_t kLargestFile = 64 << 20;

bool Exists(const std::string& path);
std::string Read(const std::string& path);

void MakeFolder(const std::string& path);  // with its parents
std::string FolderOf(const std::string& path);
std::string NameOf(const std::string& path);
std::string WithExtension(const std::string& path, std::string_view extension);  // in place of the one it has

// In place. After a failure there is no such file.
void Write(const std::string& path, std::string_view bytes);
void Append(const std::string& path, std::string_view bytes);
// Beside, then renamed: whatever happens, the old content or the new one stands there whole.
void Replace(const std::string& path, std::string_view bytes);
void Rename(const std::string& from, const std::string& to);
void FlushFolderOf(const std::string& path);  // makes the renames in it last
void Remove(const std::string& path);         // if it is there

// Keeps a damaged file, if it is there, as NAME.damaged or NAME.damaged-2 and so on, for whoever wants to rescue it.
void SetAside(const std::string& path);
void TrySetAside(const std::string& path);  // a failure is logged

}  // namespace player::disk
