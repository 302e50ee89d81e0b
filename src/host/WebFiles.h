#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace host {

// Files that are served as they are on the disk: settings documents, pages, pictures, bundles. The text of a request is
// only looked up in the list of these files. It never becomes part of a path, so nobody gets at other files.
class WebFiles {
public:
    struct File {
        std::string content;
        std::string contentType;
    };

    // Of two files with the same place, the one in the earlier folder counts. A page is also found without ".html".
    explicit WebFiles(std::vector<std::string> folders) : folders_(std::move(folders)) {}

    std::optional<File> Find(const std::string& urlPath);
    // Looks for new files at once. Without it the host finds them within a second.
    void Rescan();

private:
    std::optional<std::string> PathOf(const std::string& urlPath);
    void Scan();

    const std::vector<std::string> folders_;
    std::mutex mutex_;
    std::map<std::string, std::string> paths_;
    std::chrono::steady_clock::time_point nextScan_;
};

}  // namespace host
