#pragma once

#include <string>
#include <string_view>

namespace designer {

struct KnownNames;

// What to write in place of a picture, a sound or a part of a drawing that there is not.
class AssetAdvice {
public:
    explicit AssetAdvice(const KnownNames& known) : known_(known) {}

    std::string OnPicture(std::string_view word, std::string_view file) const;
    std::string OnSound(std::string_view word) const;
    std::string OnPart(std::string_view word, std::string_view kind) const;

private:
    std::string OnDrawing(std::string_view word) const;

    const KnownNames& known_;
};

}  // namespace designer
