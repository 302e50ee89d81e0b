#pragma once

#include <string>
#include <vector>

#include "display/Forward.h"
#include "util/OrderedMap.h"

namespace display {

// When the source of each display was last changed as it was baked, so that only changed ones are baked again. The
// file has two lines for each: its path, and that time.
class FileModifiedLookup {
public:
    using SourceOf = util::Delegate<std::string(Text displayPath)>;  // the file that it is made from
    FileModifiedLookup(std::string folder, SourceOf displayPathToFileSystemPath);

    void Load();
    void Purge();
    bool CheckDirty(Text displayPath) const;
    void GenerateLookupDataFile(const std::vector<Text>& displayPaths);  // these are as of now; others stay

    std::string LookupTimestamp(Text displayPath) const;  // empty for none, as the next
    static std::string GetAssetModifiedTime(const std::string& path);
    std::string GetFileModifiedLookupPath() const { return folder_ + "/Resources/FileModifiedLookup.txt"; }

private:
    std::string folder_;
    SourceOf displayPathToFileSystemPath_;
    util::OrderedMap<Text, std::string> lookup_;
};

}  // namespace display
