#pragma once

#include <memory>
#include <string>
#include <vector>

#include "async/Living.h"

namespace player {

enum class SaveStrategy {
    Basic,             // in place: the only one that a crash can leave without any copy
    ReplaceOnDispose,  // written as .temp, then renamed
    TempAndBackup,     // likewise, and the former file stays as .bak
    Revisions,         // NAME.rev_0, NAME.rev_1...: the newest four
    RenameToBackup,    // the former file becomes .bak, then it is written anew
    TimedBackup,       // the former file becomes .tmp, and .bak once nothing was written for 15 seconds
};

// Where the bytes of one save file go, and in which order its copies are tried.
class FileSaveStrategy : public async::Living {
public:
    static std::unique_ptr<FileSaveStrategy> Choose(std::string path, SaveStrategy saveStrategy);

    // The paths of those that are there and not known to be corrupt, the best first.
    std::vector<std::string> ReadableCopies() const;
    void MarkCorrupt(std::string copy) { corrupt_.push_back(std::move(copy)); }

    // Corrupt copies are set aside first: none is written over, and none takes the place of a good backup.
    void Save(std::string_view bytes);
    void SetCorruptCopiesAside();
    void Remove();  // every copy, and what an interrupted save has left

    const std::string FilePath;

protected:
    explicit FileSaveStrategy(std::string path) : FilePath(std::move(path)) {}
    virtual std::vector<std::string> Copies() const { return {FilePath}; }
    virtual void Write(std::string_view bytes) = 0;

private:
    std::vector<std::string> corrupt_;
};

}  // namespace player
