#pragma once

namespace player {

// While it lives, the n-th call that this thread makes to the file system goes wrong. The test program is linked so
// that all such calls of the game's code pass through here.
class FailingDisk {
public:
    enum class Fault {
        Once,        // with an I/O error
        FromThenOn,  // as on a full disk; a write still gets half of its bytes through
        Crash,       // the process ends there, half way through a write
    };

    FailingDisk(int call, Fault fault);
    ~FailingDisk();

    bool HasStruck() const { return calls_ > call_; }

    // For the wrappers: counts a call, and tells whether it is to fail.
    static bool Strikes(int writingTo = -1, const void* bytes = nullptr, unsigned long count = 0);

private:
    int call_, calls_ = 0;
    Fault fault_;
};

}  // namespace player
