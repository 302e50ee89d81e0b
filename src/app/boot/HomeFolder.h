#pragma once

#include <cstdio>
#include <memory>
#include <optional>
#include <string>

#include "player/files/Folders.h"
#include "util/Log.h"
#include "util/TemporaryFolder.h"

namespace app {

struct Options;

// The folders in which this run writes, held against a second game, and the log in them. A script that names none gets
// empty ones, which go with it. Throws player::FolderInUse.
class HomeFolder final : util::LogHook {
public:
    explicit HomeFolder(const Options& options);
    ~HomeFolder();

    const player::Folders& Folders() const { return folders_; }
    void EndSoon() const { lock_->EndSoon(); }
    std::string LogFile() const { return folders_.log + "/vezado.log"; }

private:
    void OnLog(util::LogLevel level, std::string_view message) override;

    std::optional<util::TemporaryFolder> temporary_;
    player::Folders folders_;
    std::optional<player::FolderLock> lock_;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> log_{nullptr, std::fclose};
    std::size_t logged_ = 0;
    bool printsAll_;
    util::LogHook* formerHook_;
};

}  // namespace app
