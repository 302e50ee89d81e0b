/*
 * Answers URL paths from an index of the files found in the folders. Find asks PathOf, which
 * rescans when the index has reached its age limit. The mutex guards the index only; files are
 * read after it is released, so a slow read holds up no other lookup.
 */
#include "host/WebFiles.h"

#include <filesystem>

#include "util/Files.h"

namespace host {
namespace {

namespace fs = std::filesystem;

constexpr std::pair<std::string_view, const char*> kContentTypes[] = {
    {".html", "text/html; charset=utf-8"},
    {".css", "text/css"},
    {".js", "text/javascript"},
    {".json", "application/json"},
    {".svg", "image/svg+xml"},
    {".png", "image/png"},
    {".jpg", "image/jpeg"},
    {".otf", "font/otf"},
};

// Case matters here: "A.PNG" gets the general type at the end.
std::string ContentTypeOf(std::string_view path) {
    for (const auto& [extension, type] : kContentTypes) {
        if (path.ends_with(extension)) return type;
    }
    return "application/octet-stream";
}

}  // namespace

std::optional<WebFiles::File> WebFiles::Find(const std::string& urlPath) {
    const std::optional<std::string> path = PathOf(urlPath);
    if (!path) return std::nullopt;
    // A file can vanish between scan and read, which then counts as not found.
    try {
        return File{util::ReadText(*path), ContentTypeOf(*path)};
    } catch (const std::system_error&) { return std::nullopt; }
}

void WebFiles::Rescan() {
    const std::lock_guard lock(mutex_);
    Scan();
}

std::optional<std::string> WebFiles::PathOf(const std::string& urlPath) {
    const std::lock_guard lock(mutex_);
    if (std::chrono::steady_clock::now() >= nextScan_) Scan();
    auto found = paths_.find(urlPath);
    // "/about" finds "/about.html" only if no file is called "/about".
    if (found == paths_.end()) found = paths_.find(urlPath + ".html");
    return found == paths_.end() ? std::nullopt : std::optional(found->second);
}

void WebFiles::Scan() {
    paths_.clear();
    // Expects mutex_ to be held. emplace keeps an entry that exists, so the order of folders_
    // decides between duplicates. A folder that cannot be opened adds nothing.
    for (const std::string& folder : folders_) {
        std::error_code missing;
        for (fs::recursive_directory_iterator entry(folder, missing), end; entry != end; entry.increment(missing)) {
            if (entry->is_regular_file(missing))
                paths_.emplace("/" + entry->path().lexically_relative(folder).string(), entry->path());
        }
    }
    nextScan_ = std::chrono::steady_clock::now() + std::chrono::seconds(1);
}

}  // namespace host
