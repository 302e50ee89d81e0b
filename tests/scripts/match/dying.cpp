// Loaded into the game by `kills`: once the file $DYING exists, the game is killed before its Nth operation that would
// change a file, N being what stands there.
#include <dlfcn.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace {

int left = -1;  // -1 until the file is there

void Count() {
    if (left < 0) {
        const char* path = std::getenv("DYING");
        std::FILE* file = path ? std::fopen(path, "re") : nullptr;
        if (!file) return;
        if (std::fscanf(file, "%d", &left) != 1) left = -1;
        std::fclose(file);
    }
    if (left > 0 && --left == 0) ::kill(::getpid(), SIGKILL);
}

template <class Function>
Function Real(const char* name, Function) {
    return reinterpret_cast<Function>(::dlsym(RTLD_NEXT, name));
}

// The log, which is appended to, is nothing to lose.
bool IsKept(int file) {
    struct stat info;
    return ::fstat(file, &info) == 0 && S_ISREG(info.st_mode) && !(::fcntl(file, F_GETFL) & O_APPEND);
}

}  // namespace

extern "C" {

int open(const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = flags & O_CREAT ? va_arg(more, mode_t) : 0;
    va_end(more);
    if (flags & O_CREAT && !(flags & O_APPEND)) Count();
    return Real("open", open)(path, flags, mode);
}

ssize_t write(int file, const void* bytes, size_t count) {
    if (IsKept(file)) Count();
    return Real("write", write)(file, bytes, count);
}

int fsync(int file) {
    Count();
    return Real("fsync", fsync)(file);
}

int rename(const char* from, const char* to) {
    Count();
    return Real("rename", rename)(from, to);
}

int unlink(const char* path) {
    Count();
    return Real("unlink", unlink)(path);
}
}
