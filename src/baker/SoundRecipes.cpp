/*
 * Reads the recipes of the sound clips below `sounds` in the content folder: tunes from `.abc`
 * files and layered effects from `.txt` files. Both kinds use ReadHeading for the line that names
 * a clip, and both append to one list. Tunes are read first, and of clips with the same name only
 * the first stays, so a tune wins over an effect.
 */
#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <map>

#include "baker/Sounds.h"
#include "engine/xml/FaultKinds.h"
#include "engine/xml/Library.h"
#include "util/TextFormat.h"

namespace baker {
namespace {

using engine::xml::FaultKind;
using engine::xml::Faults;
using engine::xml::Place;
using engine::xml::Words;

// A file that cannot be opened gives no lines.
std::vector<std::string> LinesOf(const std::string& path) {
    std::vector<std::string> lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
}

// `NAME [level=-6] [loop] [tempo=120]`. The tempo is a tune's.
ClipRecipe ReadHeading(std::string_view heading, const Place& place, int* tempo, Faults& faults) {
    ClipRecipe recipe{.place = place};
    for (const std::string_view word : Words(heading)) {
        // Without a `=`, find returns npos and adding 1 wraps to 0, so the whole word is tried. An
        // empty `number` compares as less than 10, which refuses the tempo below.
        const std::optional<float> number = util::ParseNumber<float>(word.substr(word.find('=') + 1));
        if (recipe.name.empty()) {
            recipe.name = word;
        } else if (word == "loop") {
            recipe.loops = true;
        } else if (word.starts_with("level=") && number) {
            recipe.level = *number;
        } else if (word.starts_with("tempo=") && tempo && number >= 10 && number <= 1000) {
            *tempo = static_cast<int>(*number);
        } else {
            faults.Add(place, {FaultKind::unknownName, word,
                               fmt::format("a clip has no setting '{}'; its layers are indented", word)});
            // A layer without its indent ends up here. Stopping at the first strange word gives
            // one fault instead of one for each word.
            break;
        }
    }
    return recipe;
}

void ReadEffects(const std::vector<std::string>& lines, Place place, std::vector<ClipRecipe>& recipes, Faults& faults) {
    // `recipes` already holds the clips of other files, and a layer before the first name here
    // must not join the last of them.
    const std::size_t before = recipes.size();
    for (const std::string& line : lines) {
        ++place.line;
        const std::vector<std::string_view> words = Words(line);
        if (words.empty() || words[0].starts_with('#')) continue;
        // The words are views into `line`, so the first one has the same address only if the line
        // is not indented.
        if (words[0].data() == line.data()) {
            recipes.push_back(ReadHeading(line, place, nullptr, faults));
        } else if (recipes.size() == before) {
            faults.Add(place, "the name of a clip comes before its layers");
        } else if (words[0] == "then") {
            // The text keeps the space after `then`, which parts it from the text of an earlier
            // such line.
            recipes.back().finish += line.substr(line.find("then") + 4);
        } else {
            recipes.back().layers.push_back(line);
        }
    }
}

constexpr std::string_view kClipMark = "% clip ", kOnlyMark = "% only ";

bool IsClipMark(const std::string& line) { return line.starts_with(kClipMark); }

// `% only NAME TEXT` is the text for the clip of that name, and a comment for all others.
std::string_view LineFor(std::string_view clip, std::string_view line) {
    if (!line.starts_with(kOnlyMark)) return line;
    const std::string_view rest = line.substr(kOnlyMark.size());
    // Of "% only wave V:2" the clip "wave" gets "V:2". The clip "wav" gets a bare comment, since
    // an `e` follows and not a space.
    return rest.starts_with(clip) && rest.substr(clip.size()).starts_with(' ') ? rest.substr(clip.size() + 1) : "%";
}

// What stands before the first mark, and the piece below the mark at `mark`. All other lines stay as empty comments, so
// that the numbers in abc2midi's complaints are right; so do blank lines, which would end the tune.
std::string TuneOfClip(std::string_view clip, const std::vector<std::string>& lines, std::size_t mark, int tempo) {
    const auto sharedEnd = std::ranges::find_if(lines, IsClipMark);
    const auto pieceBegin = std::find_if_not(lines.begin() + mark, lines.end(), IsClipMark);
    const auto pieceEnd = std::find_if(pieceBegin, lines.end(), IsClipMark);
    std::string tune;
    for (auto line = lines.begin(); line != pieceEnd; ++line) {
        if (line->empty() || (line >= sharedEnd && line < pieceBegin)) {
            tune += "%\n";
        } else if (tempo > 0 && line->starts_with("Q:")) {
            // A tempo of 0 means that the heading gave none. A `Q:` behind `% only` is not
            // replaced, because its line does not begin with it.
            tune += fmt::format("Q:1/4={}\n", tempo);
        } else {
            tune += LineFor(clip, *line);
            tune += '\n';
        }
    }
    return tune;
}

void ReadTunes(const std::vector<std::string>& lines, Place place, std::vector<ClipRecipe>& recipes, Faults& faults) {
    if (std::ranges::none_of(lines, IsClipMark)) faults.Add({place.file, 1}, "a tune needs a line '% clip NAME'");
    for (std::size_t i = 0; i < lines.size(); ++i) {
        // Counted before use, so the place passed in stands just before the first line.
        ++place.line;
        if (!IsClipMark(lines[i])) continue;
        int tempo = 0;
        recipes.push_back(ReadHeading(lines[i].substr(kClipMark.size()), place, &tempo, faults));
        recipes.back().tune = TuneOfClip(recipes.back().name, lines, i, tempo);
    }
}

}  // namespace

std::vector<ClipRecipe> ReadClipRecipes(const std::string& contentFolder, Faults& faults) {
    const engine::xml::Library library(contentFolder);
    std::vector<ClipRecipe> recipes;
    for (const std::string& file : library.List("sounds", ".abc")) {
        ReadTunes(LinesOf(contentFolder + '/' + file), {file}, recipes, faults);
    }
    for (const std::string& file : library.List("sounds", ".txt")) {
        ReadEffects(LinesOf(contentFolder + '/' + file), {file}, recipes, faults);
    }

    // The places are copies, because erase_if shifts the recipes while it runs.
    std::map<std::string, Place> places;
    std::erase_if(recipes, [&](const ClipRecipe& recipe) {
        const auto [first, isNew] = places.try_emplace(recipe.name, recipe.place);
        if (!isNew) {
            faults.Add(recipe.place,
                       fmt::format("the clip '{}' is already made at {}", recipe.name, first->second.ToString()));
        }
        return !isNew;
    });
    return recipes;
}

}  // namespace baker
