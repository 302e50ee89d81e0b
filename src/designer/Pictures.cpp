/*
 * Answers what a content folder holds by reading its sources: display documents in the
 * constructor, drawings on a second thread, clip recipes when somebody first asks for sounds.
 * Whatever needs a drawing goes through Art(), whose first call waits for that thread and takes
 * over its faults, so FaultsSoFar() grows with what has been asked. Lengths are worked out on
 * demand and kept, since each may cost a rasterizing.
 */
#include "designer/Pictures.h"

#include <algorithm>
#include <fstream>

#include "authoring/cascade/CascadingExpression.h"
#include "authoring/cascade/Project.h"
#include "baker/Raster.h"
#include "baker/Sounds.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AudioClip.h"

namespace designer {
namespace {

using engine::xml::Node;

constexpr std::string_view kResourcePrefix = "Generated/Assets/";
constexpr float kLengthOfMissingPicture = 10;  // beams are stretched by their length, so it is never 0

// Of a number or a range.
float Largest(const Node& node, std::string_view attribute, float otherwise) {
    // Text that does not parse and an empty list both give `otherwise`. Of a range the larger end
    // counts, so that the measure covers the longest case.
    const std::vector<float> numbers = authoring::ParseNumbers(node.Get(attribute)).value_or(std::vector<float>());
    return numbers.empty() ? otherwise : std::ranges::max(numbers);
}

// Takes the longest part and not the sum, and leaves out what loops. A system with delay 0.5,
// duration 2 and life 1 emits until 2.5, and its last particle is gone at 3.5.
authoring::AssetMeasure MeasureOf(const Node& display) {
    authoring::AssetMeasure measure;
    ForEachElement(display, [&](const Node& node) {
        if (node.Get("loop") == "true") return;
        if (node.name == "state") {
            measure.animationSeconds = std::max(measure.animationSeconds, Largest(node, "seconds", 0));
        } else if (node.name == "ParticleSystem" || node.name == "with.ParticleSystem") {
            const float emitting = Largest(node, "delay", 0) + Largest(node, "duration", 1);
            measure.particleSeconds = std::max(measure.particleSeconds, emitting);
            measure.particleLifeSeconds = std::max(measure.particleLifeSeconds, emitting + Largest(node, "life", 1));
        }
    });
    return measure;
}

}  // namespace

// The thread gets a copy of the folder's path and a fault list of its own, because the body below
// may add to faults_ at the same time.
Pictures::Pictures(engine::xml::Library& content)
    : content_(content), readingArt_(std::async(std::launch::async, [folder = content.Folder()] {
          engine::xml::Faults faults;
          baker::Art art = baker::ReadArt(folder, faults);
          return std::pair(std::move(art), std::move(faults));
      })) {
    for (const std::string& file : content.List("display")) {
        for (Node& root : content.Expand(file, faults_).children) {
            // A copy, so that the key does not hang on the root that is moved into the map.
            const std::string resource(root.Get("resource"));
            if (resource.starts_with(kResourcePrefix))
                displays_[resource.substr(kResourcePrefix.size())] = std::move(root);
        }
    }
}

void Pictures::Measure(authoring::Project& project) {
    for (const auto& [name, display] : displays_) project.measures[name] = MeasureOf(display);
    project.lengthOf = [this](std::string_view name) {
        // A new entry starts as 0 and is overwritten at once; a name that was asked before is not
        // rasterized again.
        const auto [known, isNew] = lengths_.try_emplace(std::string(name));
        return isNew ? known->second = LengthOf(name) : known->second;
    };
}

// The first sprite that the display names stands for its length. A name without a display, or a
// display without a sprite, is looked up as a drawing itself. A box 120 high with a unit of 40
// gives 3.
float Pictures::LengthOf(std::string_view name) {
    std::string_view sprite;
    if (const auto display = displays_.find(name); display != displays_.end()) {
        ForEachElement(display->second, [&](const Node& node) {
            if (sprite.empty()) sprite = node.Get("sprite");
        });
    }
    const baker::Drawing* drawing = FindDrawing(sprite.empty() ? name : sprite);
    if (!drawing) return kLengthOfMissingPicture;
    try {
        return baker::Rasterize(*drawing, drawing->density, util::BuildCache(util::BuildCache::DefaultFolder()))
                   .box.height /
               drawing->unit;
    } catch (const std::runtime_error&) { return kLengthOfMissingPicture; }
}

bool Pictures::HasMotions(std::string_view display) const {
    bool hasThem = false;
    if (const auto found = displays_.find(display); found != displays_.end())
        ForEachElement(found->second, [&](const Node& node) { hasThem |= node.name == "field.animationStates"; });
    return hasThem;
}

const baker::Art& Pictures::Art() {
    // A future hands out its result once, so art_ keeps it for later calls.
    if (!art_) {
        auto [art, faults] = readingArt_.get();
        faults_.Add(faults);
        art_ = std::move(art);
    }
    return *art_;
}

const baker::Drawing* Pictures::FindDrawing(std::string_view name) {
    // The binary search needs the drawings sorted by name. It stops at the first name that is not
    // less, which may be another one, hence the comparison below.
    const auto found = std::ranges::lower_bound(Drawings(), name, std::less<>(), &baker::Drawing::name);
    return found != Drawings().end() && found->name == name ? &*found : nullptr;
}

const std::set<std::string, std::less<>>& Pictures::Sounds() {
    if (!sounds_) {
        // Set before reading, so that a folder without clips also counts as read.
        sounds_.emplace();
        for (const baker::ClipRecipe& clip : baker::ReadClipRecipes(content_.Folder(), faults_))
            sounds_->insert(clip.name);
    }
    return *sounds_;
}

void Pictures::StandIn(engine::Assets& assets) {
    for (const baker::Drawing& drawing : Drawings())
        assets.Add(engine::Sprite{.name = drawing.name, .border = drawing.border});
    for (const std::string& sound : Sounds()) assets.Add(engine::AudioClip{.name = sound});
    // A palette value that is no colour still gets its name, with a default colour, so that
    // documents which use it load.
    for (const auto& [name, value] : Art().palette)
        assets.AddColor(name, assets.FindColor(value).value_or(engine::Color()));
    AddFonts(assets);
}

void Pictures::AddFonts(engine::Assets& assets) const {
    std::ifstream fonts(content_.Folder() + "/fonts.txt");
    for (std::string line; std::getline(fonts, line);) {
        // The words are views into `line`, so they are copied before the next line overwrites it.
        // A missing file adds no fonts.
        const std::vector<std::string_view> words = engine::xml::Words(line);
        if (words.size() > 1 && !line.starts_with('#')) assets.AddFont(std::string(words[0]), std::string(words[1]));
    }
}

}  // namespace designer
