/*
 * Turns a name that was not found into the tail of an error message, or into an empty string when
 * there is nothing to suggest. Pictures and sounds first go through a shared search, which tries a
 * wrong ending or folder, then case, then spelling, and at last lists relatives. When that stays
 * silent, a sound gets a general hint, and a picture gets the known icons or a drawing to copy,
 * depending on the file that asks and on the folder in its name. Parts of a drawing go their own
 * way, by the prefix before the dash.
 */
#include "designer/AssetAdvice.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <ranges>

#include "designer/KnownNames.h"
#include "util/TextFormat.h"

namespace designer {
namespace {

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path comes back.
std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

// "button-gold" and others for "button-blue", "face-hero" for "hero", and "Maps/MillPond/Postcard" for "MillPond".
std::string ListKin(std::string_view word, const Names& known) {
    constexpr int kMost = 6;
    constexpr std::size_t kShortest = 4;
    // The stem keeps its dash: "button-blue" gives "button-". A word without a dash is its own
    // stem. Stems under four characters list nothing, since they would be found in too many names.
    const std::size_t dash = word.rfind('-');
    const std::string_view stem = word.substr(0, dash == word.npos ? dash : dash + 1);
    const std::string folder = fmt::format("/{}/", word);
    std::string kin;
    int count = 0;
    // Names with a slash are searched for "/MillPond/", a whole folder, and the others for the
    // stem. Counting goes on past six, which is how the end knows whether to add "and others".
    for (const auto& [name, uses] : known)
        if (stem.size() >= kShortest && name.find(name.find('/') == name.npos ? stem : folder) != name.npos &&
            ++count <= kMost)
            kin += fmt::format("{}'{}'", kin.empty() ? "" : ", ", name);
    return kin.empty() ? "" : fmt::format(": there are {}{}", kin, count > kMost ? " and others" : "");
}

// "Overlays/Net/Dud" is not meant to be "Overlays/Hex/Dud".
bool IsNearInEachPart(std::string_view word, std::string_view near) {
    // Nearest gets a list of this one name, so an empty answer means that the two are not alike.
    const auto isSlip = [](std::string_view one, std::string_view other) {
        return one == other || !Nearest(one, {{std::string(other), 1}}, true).name.empty();
    };
    // With as many parts on both sides each pair must be alike, so "Net" against "Hex" spoils the
    // match. With different depths just the last parts are compared.
    const std::vector<std::string_view> parts = util::Split(word, '/'), others = util::Split(near, '/');
    return parts.size() == others.size() ? std::ranges::equal(parts, others, isSlip)
                                         : isSlip(parts.back(), others.back());
}

// Often it lacks its folder, or has it twice because a template puts it before the name.
std::string Advise(std::string_view word, const Names& known) {
    constexpr std::size_t kShortest = 3;
    // 'card.png', 'Icons/pencil'
    for (const std::string_view plain : {word.substr(0, word.rfind('.')), LastPart(word)})
        if (plain.size() < word.size() && known.contains(plain)) return Ask(plain);
    // Several names may fit equally well, so they are collected and joined with "or", while a
    // doubled folder or a mere difference in case returns at once.
    std::string meant;
    for (const auto& [name, count] : known) {
        const std::string_view last = LastPart(name),
                               folder = std::string_view(name).substr(0, name.size() - last.size());
        // The folder keeps its slash: for "Icons/pencil" the word "Icons/Icons/pencil" fits here,
        // and the advice is to write 'pencil'.
        if (!folder.empty() && word == std::string(folder) + name)
            return fmt::format(": write only '{}', since '{}' is put before it", last, folder);
        if (util::IsSameIgnoringCase(word, name)) return Ask(name);
        // At least four characters must follow the folder: "Icons/blue" may stand for
        // "Icons/button-blue". This test also keeps the substr below within the word.
        const bool isInFolder = word.size() > folder.size() + kShortest && word.starts_with(folder) && !folder.empty();
        if (util::IsSameIgnoringCase(word, last) || (isInFolder && last.ends_with(word.substr(folder.size()))))
            meant += fmt::format("{}'{}'", meant.empty() ? "" : " or ", name);
    }
    if (!meant.empty()) return fmt::format(": did you mean {}?", meant);
    const std::string_view near = Nearest(word, known, true).name;
    return near.empty() || !IsNearInEachPart(word, near) ? ListKin(word, known) : Ask(near);
}

}  // namespace

std::string AssetAdvice::OnSound(std::string_view word) const {
    // This comes before the search, so a name in this folder gets no advice on its spelling, only
    // the list that it belongs in.
    if (word.starts_with("Sounds/Heroes/"))
        return fmt::format(": write it into sounds/{}.abc", word.find("Festive/") == word.npos ? "heroes" : "festive");
    const std::string advice = Advise(word, known_.sounds);
    return advice.empty() ? ": `grep ^Sounds content/sounds/*.txt` lists all there are, and there you can add it"
                          : advice;
}

std::string AssetAdvice::OnPicture(std::string_view word, std::string_view file) const {
    const bool isOfScreens = file.starts_with("scenes/") || file.starts_with("hud/") || file.ends_with(".cpp");
    const std::string advice = Advise(word, known_.pictures);
    if (!advice.empty()) return advice;
    // A bare name asked for by a screen is taken for a button's icon. With a slash it is treated
    // as a drawing, like those of all other files.
    return isOfScreens && word.find('/') == word.npos
               ? fmt::format(": other buttons have {}", fmt::join(known_.icons | std::views::keys, ", "))
               : OnDrawing(word);
}

std::string AssetAdvice::OnDrawing(std::string_view word) const {
    const std::string folder(word.substr(0, word.rfind('/') + 1));
    if (folder.empty()) return "";
    if (word.ends_with("/Tool") && known_.pictures.contains(folder + "Body"))
        return ": if it holds nothing, write tool=\" \"";
    // Those of others are called 'Towers/VezadoAce/00/Craft' or 'Overlays/Frost/Small', too.
    const std::string_view kind = word.substr(0, word.find('/') + 1);
    // For 'Towers/VezadoAce/00/Craft' the kind is "Towers/" and the ending "/00/Craft", so the
    // same piece of another tower serves as the model. With fewer than two slashes there is no
    // ending, and the loop finds nothing.
    const std::size_t rest = word.find('/', kind.size());
    const std::string_view ending = rest == word.npos || word.ends_with('/') ? "" : word.substr(rest);
    for (const auto& [name, sheet] : known_.drawnIn)
        if (rest != word.npos && name.starts_with(kind) && name.ends_with(ending) && !sheet.StartsWith("art/helpers/"))
            return fmt::format(": draw it like '{}', in {}", name, sheet.View());
    const auto isBesideIt = [&](const auto& known) { return known.first.starts_with(folder); };
    return std::ranges::any_of(known_.pictures, isBesideIt)
               ? fmt::format(": `content sheet content x.png {}` draws what is there", folder)
               : "";
}

// One that family.xml expects of the sheet of each family, as "hat-2", or one of a document that has many of its kind,
// as the thing "bread".
std::string AssetAdvice::OnPart(std::string_view word, std::string_view kind) const {
    constexpr const char* kTemplates[] = {"Base", "First", "Second", "Major"};
    // "hat-2" gives the place "hat" and the tier 2, hence <Second on="hat">. A tier outside 0 to 3
    // falls through to the general search.
    const std::size_t dash = word.find('-');
    const std::string_view place = word.substr(0, dash);
    const auto tier = dash == word.npos ? std::nullopt : util::ParseNumber<int>(word.substr(dash + 1));
    const bool isPlace = place == "tool" || place == "hat" || place == "back";
    if (isPlace && tier && *tier >= 0 && *tier < std::ssize(kTemplates))
        return fmt::format(": the sheet needs a <{} on=\"{}\">", kTemplates[*tier], place);
    constexpr std::size_t kMany = 5;
    // Without a kind the prefix comes from the word itself, and a word without a dash leaves it
    // empty, which ends in no advice.
    const std::string before = kind.empty() ? std::string(word.substr(0, dash + 1)) : fmt::format("{}-", kind);
    Names known;
    std::vector<std::string_view> documents;
    for (const auto& [file, names] : known_.namesOf) {
        Names own;
        // With a kind the prefix is cut off, so that "thing-bread" can be compared with "bread".
        for (const auto& [name, uses] : names)
            if (name.starts_with(before)) own.emplace(name.substr(kind.empty() ? 0 : before.size()), uses);
        // The size must be read before merge, which moves names out of own. Documents with few
        // such names are not pointed to, but their names still count for the spelling.
        if (own.size() >= kMany) documents.push_back(file);
        known.merge(own);
    }
    if (before.empty() || documents.empty()) return "";
    const std::string_view near = Nearest(word, known).name;
    return near.empty() ? fmt::format(": see {}", fmt::join(documents, " and ")) : Ask(near);
}

}  // namespace designer
