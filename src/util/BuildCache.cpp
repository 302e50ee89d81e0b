/*
 * Keeps made files in a folder, each named by the fingerprint of its recipe, and lets a lock file
 * beside it decide who makes a missing one. Get looks without the lock first, so a hit costs one
 * system call. That look also renews the file's time, by which ForgetUnused later judges what is
 * old.
 */
#include "util/BuildCache.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <system_error>

#include "util/Files.h"
#include "util/Scope.h"

namespace util {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::days kKeptFor{30};
// 128 bits at four to a digit. IsEntry tells entries from foreign files by this length, so it must
// change along with Fingerprint.
constexpr std::size_t kFingerprintLength = 32;

// Also marks it as used.
bool IsThere(const std::string& path) { return ::utimensat(AT_FDCWD, path.c_str(), nullptr, 0) == 0; }

// The folder may be one that holds other things too.
bool IsEntry(const fs::path& file) {
    const std::string name = file.filename();
    const std::string_view stem = std::string_view(name).substr(0, name.find('.'));  // a lock has an ending
    return stem.size() == kFingerprintLength && stem.find_first_not_of("0123456789abcdef") == stem.npos;
}

}  // namespace

// FNV-1a, 128 bits.
std::string Fingerprint(std::string_view text) {
    using Wide = unsigned __int128;
    constexpr Wide prime = Wide{1} << 88 | 0x13b;
    Wide hash = Wide{0x6c62272e07bb0142} << 64 | 0x62b821756295c58d;
    // The product wraps at 128 bits. The bytes are unsigned, or those above 127 would be
    // sign-extended and flip the high bits too.
    for (const unsigned char byte : text) hash = (hash ^ byte) * prime;
    return fmt::format("{:032x}", hash);
}

// A variable that is set but empty counts as not set.
std::string BuildCache::DefaultFolder() {
    const char* caches = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    if (caches && *caches) return fs::path(caches) / "vezado-bake";
    return (home && *home ? fs::path(home) / ".cache" : fs::temp_directory_path()) / "vezado-bake";
}

BuildCache::BuildCache(std::string folder) : folder_(std::move(folder)) { fs::create_directories(folder_); }

// If `make` throws, no entry is written and the lock is released on the way out, so the next one
// waiting makes it instead.
std::string BuildCache::Get(std::string_view recipe, FunctionRef<Bytes()> make) const {
    const std::string path = folder_ + '/' + Fingerprint(recipe);
    if (IsThere(path)) return path;

    const std::string lockPath = path + ".lock";
    const int lock = ::open(lockPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (lock < 0) throw std::system_error(errno, std::generic_category(), lockPath);
    const OnScopeExit unlock([&] { ::close(lock); });
    // The lock belongs to this one opening of the file, so threads of the same program exclude
    // each other too. A signal may break off the wait, which then starts again.
    while (::flock(lock, LOCK_EX) != 0 && errno == EINTR) {}
    // Looks again, since another may have made it during the wait.
    if (!IsThere(path)) ReplaceFile(path, make());
    // Only now that nobody will make it again: else two could hold locks of the same name.
    ::unlink(lockPath.c_str());
    return path;
}

void BuildCache::Refuse(const std::string& entry) { throw std::runtime_error(entry + " is damaged: delete it"); }

void BuildCache::ForgetUnused() const {
    const auto limit = fs::file_time_type::clock::now() - kKeptFor;
    std::error_code ignored;  // another baker may be quicker
    for (const fs::directory_entry& entry : fs::directory_iterator(folder_)) {
        const auto used = entry.last_write_time(ignored);
        // Locks that a failed `make` left behind go this way as well.
        if (!ignored && used < limit && IsEntry(entry)) fs::remove(entry, ignored);
    }
}

}  // namespace util
