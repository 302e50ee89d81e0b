#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace host {

// What is served as it lies on the disk: settings documents, pages, pictures, bundles. A request only ever picks from
// the list of the files that are there; it never becomes part of a path.
class WebFiles {
public:
    struct File {
        std::string content;
        std::string contentType;
    };

    // Of two files with the same place, the one in the earlier folder counts. A page is also found without ".html".
    explicit WebFiles(std::vector<std::string> folders) : folders_(std::move(folders)) {}

    std::optional<File> Find(const std::string& urlPath);
    // Files that come while the host runs are noticed within a second anyway.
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
