#pragma once

#include <set>
#include <string>

#include "util/BuildCache.h"

namespace baker {

// The folder that the game reads, while it is brought up to date. Only what has changed is written.
class AssetFolder {
public:
    // Throws if it holds anything but built assets: what it no longer needs will be deleted.
    explicit AssetFolder(std::string path);

    // For a name that holds the fingerprint of its content: `make` is called only if there is no such file.
    void Provide(const std::string& name, util::FunctionRef<util::Bytes()> make);
    void Write(const std::string& name, const util::Bytes& content);
    void List(const std::string& line) { index_ += line + '\n'; }

    void Finish();  // writes the index, and deletes what was neither provided nor written

private:
    std::string path_;
    std::string index_;
    std::set<std::string> names_;
};

}  // namespace baker
