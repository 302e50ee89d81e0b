/*
 * Stands between the game's code and the system's file calls, which the linker's wrap option sends
 * to the __wrap_ functions, while __real_ names the originals. Each wrapper asks Strikes whether
 * this call is to fail.
 */
#include "player/files/FailingDisk.h"

#include <sys/types.h>
#include <unistd.h>

#include <cerrno>

using player::FailingDisk;

extern "C" {
int __real_open(const char* path, int flags, ...);
ssize_t __real_write(int file, const void* bytes, size_t count);
int __real_close(int file);
int __real_rename(const char* from, const char* to);
int __real_mkdir(const char* path, mode_t mode);

int __wrap_open(const char* path, int flags, mode_t mode) {
    return FailingDisk::Strikes() ? -1 : __real_open(path, flags, mode);
}
ssize_t __wrap_write(int file, const void* bytes, size_t count) {
    return FailingDisk::Strikes(file, bytes, count) ? -1 : __real_write(file, bytes, count);
}
// Only a power cut would show the difference, and thousands of real ones take half a minute.
int __wrap_fsync(int) { return FailingDisk::Strikes() ? -1 : 0; }
int __wrap_close(int file) {
    const int result = __real_close(file);  // a close that fails has closed all the same
    return FailingDisk::Strikes() ? -1 : result;
}
int __wrap_rename(const char* from, const char* to) { return FailingDisk::Strikes() ? -1 : __real_rename(from, to); }
int __wrap_mkdir(const char* path, mode_t mode) { return FailingDisk::Strikes() ? -1 : __real_mkdir(path, mode); }
}

namespace player {
namespace {

// One per thread, so the file calls of other threads are neither counted nor failed.
thread_local FailingDisk* current = nullptr;

}  // namespace

FailingDisk::FailingDisk(int call, Fault fault) : call_(call), fault_(fault) { current = this; }

FailingDisk::~FailingDisk() { current = nullptr; }

// Counts from 0: with call_ 2, two calls pass and the third fails; under Once the fourth passes
// again. The half write goes to __real_write, so it is not counted itself, and errno is set after
// it, since that write could change it.
bool FailingDisk::Strikes(int writingTo, const void* bytes, unsigned long count) {
    if (!current) return false;
    const int call = current->calls_++;
    if (call < current->call_ || (call > current->call_ && current->fault_ == Fault::Once)) return false;
    if (bytes) __real_write(writingTo, bytes, count / 2);
    if (current->fault_ == Fault::Crash) _exit(1);
    errno = current->fault_ == Fault::Once ? EIO : ENOSPC;
    return true;
}

}  // namespace player
