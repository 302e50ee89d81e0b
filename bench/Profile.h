#pragma once

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fmt/format.h>
#include <link.h>
#include <signal.h>
#include <sys/time.h>
#include <ucontext.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Cost.h"
#include "util/TemporaryFolder.h"

// Where the time of a program goes, found by looking at its call stack a thousand times a second. What is measured
// knows nothing of it and costs what it always does.
namespace bench {

class Profile {
public:
    static constexpr int kDepth = 48;
    using Stack = std::array<void*, kDepth>;

    using Shares = std::vector<std::pair<std::string, double>>;

    // In place of Start: it looks at the call stack at every allocation.
    void StartOnAllocations() {
        Prepare();
        onAllocation = [] {
            std::vector<Stack>& stacks = active_->stacks_;
            if (stacks.size() < stacks.capacity()) backtrace(stacks.emplace_back().data(), kDepth);
        };
    }
    void Start() {
        Prepare();
        struct sigaction action{};
        action.sa_sigaction = [](int, siginfo_t*, void* context) {
            active_->Sample(*static_cast<ucontext_t*>(context));
        };
        action.sa_flags = SA_RESTART | SA_SIGINFO;
        sigaction(SIGPROF, &action, nullptr);
        SetTimer(1000);
    }
    void Stop() {
        onAllocation = nullptr;
        SetTimer(0);
        signal(SIGPROF, SIG_IGN);
        Resolve();
    }

    // The share of every function that was called from this one, largest first. Without a name: of those that ran
    // themselves, inlined ones too.
    Shares CalledFrom(const std::string& caller) const {
        std::map<std::string, int> counts;
        for (const Stack& stack : stacks_) {
            if (caller.empty()) {
                ++counts[Find(stack[0]).inlined];
                continue;
            }
            for (int i = 1; i < kDepth && stack[i]; ++i) {
                if (Find(stack[i]).name.find(caller) == std::string::npos) continue;
                ++counts[Find(stack[i - 1]).name];
                break;
            }
        }
        return SharesOf(counts);
    }

    // By the innermost three functions of the game.
    Shares Origins() const {
        std::map<std::string, int> counts;
        for (const Stack& stack : stacks_) {
            std::string origin;
            for (int i = 0, found = 0; i < kDepth && stack[i] && found < 3; ++i) {
                const std::string& whole = Find(stack[i]).name;
                const std::string name = whole.substr(0, whole.find_first_of("(<", whole.rfind("namespace)") + 1));
                if (name.find("::") == name.npos || name.find("std::") != name.npos || name.starts_with("bench") ||
                    name.starts_with("util") || name.starts_with("models") || name.starts_with("simulation::Mutable"))
                    continue;
                origin += (found++ ? " < " : "") + name;
            }
            ++counts[origin];
        }
        return SharesOf(counts);
    }

    // The largest of them, as parts of the whole that was measured.
    static void Print(const char* title, const Shares& shares, double whole, const char* unit) {
        fmt::print("\n{}\n", title);
        int rows = 0;
        for (const auto& [name, share] : shares) {
            if (share < 0.005 || ++rows > 25) break;
            fmt::print("  {:>5.1f} %  {:>7.3f} {}  {}\n", share * 100, share * whole, unit, name);
        }
    }

private:
    void Prepare() {
        void* warmUp[2];
        backtrace(warmUp, 2);  // loads the unwinder, which a signal handler must not do
        stacks_.reserve(1 << 20);
        active_ = this;
    }

    Shares SharesOf(const std::map<std::string, int>& counts) const {
        Shares shares;
        for (const auto& [name, count] : counts)
            shares.emplace_back(name, static_cast<double>(count) / static_cast<double>(stacks_.size()));
        std::stable_sort(shares.begin(), shares.end(),
                         [](const auto& a, const auto& b) { return a.second > b.second; });
        return shares;
    }

    // A stack begins where the program was interrupted; the handler's own frames, however many, are left out.
    void Sample(const ucontext_t& context) {
        if (stacks_.size() == stacks_.capacity()) return;
#if defined(__aarch64__)
        char* const at = reinterpret_cast<char*>(context.uc_mcontext.pc);
#else
        char* const at = reinterpret_cast<char*>(context.uc_mcontext.gregs[REG_RIP]);
#endif
        Stack seen{}, stack{};
        const auto end = seen.begin() + backtrace(seen.data(), kDepth);
        std::copy(std::find(seen.begin(), end, at), end, stack.begin());
        stack[0] = at + 1;  // like the others, which are where a call returns to
        stacks_.push_back(stack);
    }
    static void SetTimer(int microseconds) {
        const itimerval timer{{0, microseconds}, {0, microseconds}};
        setitimer(ITIMER_PROF, &timer, nullptr);
    }

    struct Function {
        std::string name = "?";
        std::string inlined = "?";  // the innermost one, often the same
    };
    const Function& Find(void* address) const {
        static const Function unknown;
        const auto found = functions_.find(address);
        return found == functions_.end() ? unknown : found->second;
    }

    // Asks addr2line, which comes with the compiler.
    void Resolve() {
        std::uintptr_t base = 0;
        dl_iterate_phdr(
            [](dl_phdr_info* info, std::size_t, void* out) {
                *static_cast<std::uintptr_t*>(out) = info->dlpi_addr;
                return 1;  // the program itself comes first
            },
            &base);
        std::vector<void*> addresses;
        for (const Stack& stack : stacks_) {
            for (int i = 0; i < kDepth && stack[i]; ++i)
                if (functions_.try_emplace(stack[i]).second) addresses.push_back(stack[i]);
        }
        const util::TemporaryFolder folder;
        const std::string list = folder.PathOf("addresses");
        if (FILE* file = std::fopen(list.c_str(), "w")) {
            for (void* address : addresses)
                fmt::print(file, "{:#x}\n", reinterpret_cast<std::uintptr_t>(address) - base - 1);
            std::fclose(file);
        }
        // For each address a line with it, then a function and a place, from the innermost to the one that was called.
        if (FILE* answers = popen(fmt::format("addr2line -aCfie /proc/{}/exe < {}", getpid(), list).c_str(), "r")) {
            char line[8192];
            Function* function = nullptr;
            for (std::size_t next = 0; std::fgets(line, sizeof line, answers);) {
                const std::string text(line, std::char_traits<char>::length(line) - 1);
                if (text.starts_with("0x")) {
                    if (next == addresses.size()) break;
                    function = &functions_[addresses[next++]];
                    continue;
                }
                if (function->name == "?") function->inlined = text;
                function->name = text;
                if (!std::fgets(line, sizeof line, answers)) break;  // the place
            }
            pclose(answers);
        }
        for (auto& [address, function] : functions_) {  // in a shared library
            Dl_info library;
            if (function.name != "??" || !dladdr(address, &library)) continue;
            function.name = function.inlined = library.dli_sname ? library.dli_sname : library.dli_fname;
        }
    }

    static inline Profile* active_ = nullptr;
    std::vector<Stack> stacks_;
    std::unordered_map<void*, Function> functions_;
};

}  // namespace bench
