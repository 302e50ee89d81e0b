/*
 * Picks the folders of this run, locks them and writes the entries of the log hook to a file
 * there. The lock comes before the rename and the truncation, so a second game that is refused
 * leaves the first one's log alone. The destructor puts the former hook back.
 */
#include "app/boot/HomeFolder.h"

#include <fcntl.h>

#include <filesystem>

#include "app/boot/Options.h"

namespace app {
namespace {

constexpr std::size_t kLongestLog = 20 << 20;

}  // namespace

HomeFolder::HomeFolder(const Options& options) : printsAll_(options.IsScripted() || options.dev) {
    if (options.home.empty() && options.IsScripted()) temporary_.emplace();
    const std::string home = temporary_ ? temporary_->Path() : options.home;
    folders_ = home.empty() ? player::Folders::OfUser() : player::Folders::Under(std::filesystem::absolute(home));
    lock_.emplace(folders_);

    // Keeps the log of the last run, for a player who starts the game again after a crash.
    std::error_code isFirstRun;
    // Given an error code, rename does not throw when there is no old log.
    std::filesystem::rename(LogFile(), folders_.log + "/vezado-previous.log", isFirstRun);
    log_.reset(fdopen(open(LogFile().c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600), "w"));
    formerHook_ = util::SetLogHook(this);
}

HomeFolder::~HomeFolder() { util::SetLogHook(formerHook_); }

void HomeFolder::OnLog(util::LogLevel level, std::string_view message) {
    if (printsAll_ || level != util::LogLevel::Information) util::PrintLogEntry(level, message);
    // Once the messages' bytes, without prefixes and line breaks, pass 20,971,520, this entry and
    // the later ones are dropped.
    if (!log_ || (logged_ += message.size()) > kLongestLog) return;
    const char* kind = level == util::LogLevel::Error ? "error: " : level == util::LogLevel::Warning ? "warning: " : "";
    std::fprintf(log_.get(), "%s%.*s\n", kind, static_cast<int>(message.size()), message.data());
    std::fflush(log_.get());
}

}  // namespace app
