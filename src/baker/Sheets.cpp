/*
 * Turns the SVG sheets below `art/` into drawings that stand alone: an element with `data-sprite`
 * becomes one SVG text holding the parts and style rules it uses, plus settings from its `data-`
 * attributes. ReadArt fills the Parts of the kit first, then makes one SheetReader per sheet,
 * whose own Parts fall back to the kit's. Drawing starts only when all sheets are registered,
 * since references may cross between sheets through the kit. A part is written once and shared by
 * the drawings that refer to it. A refused reference drops each drawing that needs it. At the end
 * drawings are sorted and namesakes removed.
 */
#include "baker/Sheets.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <filesystem>
#include <list>
#include <map>
#include <ranges>
#include <set>

#include "baker/StyleSheet.h"
#include "baker/TowerSheets.h"
#include "engine/xml/FaultKinds.h"
#include "engine/xml/Library.h"
#include "util/CubicSpline.h"
#include "util/Files.h"
#include "util/TextFormat.h"

namespace baker {
namespace {

using engine::xml::FaultKind;
using engine::xml::Faults;
using engine::xml::Node;

constexpr std::string_view kKitFolder = "art/kit";
// CheckWords reports a `data-` attribute that is not listed here, so one that ReadSettings,
// WriteStart or SheetReader starts to read must be added too.
constexpr std::string_view kDataAttributes[] = {"data-sprite",   "data-unit",  "data-density", "data-atlas",
                                                "data-box",      "data-least", "data-brush",   "data-border",
                                                "data-overhang", "data-fit",   "data-curve",   "data-close"};
// What no style sheet has: two for the brush, and a tint that is left as it is.
constexpr std::string_view kOtherClasses[] = {"brushed", "unbrushed", "c-inherited"};
constexpr float kSmallestWorldUnit = 4;  // what is drawn with fewer pixels to the unit belongs to the interface

// `slice` and `tile` cannot be asked for by name: ReadSettings picks them from the border and the
// atlas. Its message lists these four words, so the two change together.
constexpr std::pair<std::string_view, engine::Fit> kFits[] = {{"contain", engine::Fit::contain},
                                                              {"cover", engine::Fit::cover},
                                                              {"stretch", engine::Fit::stretch},
                                                              {"row", engine::Fit::row}};

// Escapes what would end a double-quoted attribute or open a tag or an entity. Other bytes pass as
// they are, so UTF-8 text stays whole.
void AppendEscaped(std::string& svg, std::string_view text) {
    for (const char byte : text) {
        switch (byte) {
            case '<': svg += "&lt;"; break;
            case '&': svg += "&amp;"; break;
            case '"': svg += "&quot;"; break;
            default: svg += byte;
        }
    }
}

// One with a faulty transform would be drawn in its own size, or somewhere else.
bool IsTransform(std::string_view value) {
    constexpr std::string_view kKinds[] = {"translate", "scale", "rotate", "matrix", "skewX", "skewY"};
    // Takes one `kind(numbers)` in each round: "translate(30 0) scale(0.5)" needs two. Empty text
    // needs none and is accepted.
    for (value = util::Trim(value); !value.empty(); value = util::Trim(value)) {
        const std::size_t open = value.find('('), close = value.find(')');
        // Without an opening bracket `open` is npos, which is greater than `close`, so the second
        // comparison also refuses "30)".
        if (close == value.npos || open > close || std::ranges::count(kKinds, util::Trim(value.substr(0, open))) == 0)
            return false;
        const std::string_view numbers = util::Trim(value.substr(open + 1, close - open - 1));
        if (numbers.empty() || numbers.starts_with(',') || numbers.ends_with(',')) return false;
        for (const std::string_view part : util::Split(numbers, ','))
            for (const std::string_view number : engine::xml::Words(part))
                if (!util::ParseNumber<float>(number)) return false;
        value.remove_prefix(close + 1);
        // SVG allows a comma between two transforms.
        if (value.starts_with(',')) value.remove_prefix(1);
    }
    return true;
}

// A drawing program's own notes, as "inkscape:label".
bool IsForeign(const util::Text& name) { return name.Contains(":") && name != "xlink:href"; }

// SVG's own elements begin with a small letter, and the templates that are known have been expanded.
bool IsUnknownTemplate(const Node& node) {
    // std::isupper is undefined for a negative char, which a byte of a non-ASCII name can be;
    // hence the cast.
    return node.IsElement() && std::isupper(static_cast<unsigned char>(node.name.View()[0]));
}

engine::xml::Fault NoSuchTemplate(const Node& node) {
    return {FaultKind::unknownElement, node.name, fmt::format("there is no template '{}'", node.name.View())};
}

// The template has put the kind before the name: `Thing of="stone"` asks for "thing-stone". The fault tells only the
// name that was written.
engine::xml::Fault NoSuchPart(std::string_view id) {
    // "thing-stone" gives the kind "thing" and the name "stone". The hyphen must follow at once,
    // so "things" falls through to the plain message.
    for (const std::string_view kind : {"thing", "sign"})
        if (id.starts_with(kind) && id.substr(kind.size()).starts_with('-')) {
            const std::string_view name = id.substr(kind.size() + 1);
            return {FaultKind::unknownName, name, fmt::format("there is no {} '{}'", kind, name), kind};
        }
    return {FaultKind::unknownName, id, fmt::format("there is no part '{}'", id)};
}

// Path data for the smooth curve through "x,y x,y …" that a map's CurvedLineNodes makes of the same points. Empty
// unless there are two or more, each apart from the one before.
std::string CurveThrough(std::string_view points, bool isClosed) {
    constexpr int kSamplesBetween = 24;
    std::vector<std::string_view> words = engine::xml::Words(points);
    if (words.size() < 2) return {};
    // The curve returns to its start because the first point is added again. If the last written
    // point already equals the first, the check below finds two equal neighbours and the result is
    // empty.
    if (isClosed) words.push_back(words.front());
    std::vector<float> x, y, curveX, curveY;
    for (const std::string_view word : words) {
        const std::optional<util::Vector2> point = util::ParsePoint(word);
        if (!point || (!x.empty() && *point == util::Vector2(x.back(), y.back()))) return {};
        x.push_back(point->x);
        y.push_back(point->y);
    }
    // Three points that are closed count as four here, which asks for 96 samples.
    util::CubicSpline::FitParametric(x, y, kSamplesBetween * static_cast<int>(x.size()), curveX, curveY);
    std::string data = "M";
    for (std::size_t i = 0; i < curveX.size(); ++i) data += fmt::format(" {:.2f},{:.2f}", curveX[i], curveY[i]);
    return isClosed ? data + 'Z' : data;
}

// The parts and styles of the kit, or of one sheet. A sheet's ids hide the kit's from the sheet, but not from the kit.
// The kit also knows whose each sprite is, so that one sheet can show another's.
class Parts {
public:
    // Some SVG text, and what must come with it.
    struct Written {
        std::string svg;
        // The parts whose text must stand in the `<defs>`. They point into the `parts_` of the kit
        // or of a sheet, a map that does not move its entries.
        std::vector<const Written*> uses;
        // Views into the attributes of the nodes, like the keys of `parts_`, so the nodes must
        // live as long as they are used.
        std::vector<std::string_view> classes;
        // Set by Refuse. As the text is shared, it drops each drawing that reaches this one
        // through `uses`.
        bool isFaulty = false;
    };

    // The prefix keeps its ids apart from all others in one drawing.
    Parts(Parts* kit, std::string prefix, Faults& faults) : kit_(kit), prefix_(std::move(prefix)), faults_(faults) {
        // A copy, so that the rules of one sheet do not reach the others. The kit must therefore
        // have all its styles before the first sheet is made.
        if (kit) styles = kit->styles;
    }

    // Registers the node and all below it. The first of equal ids wins, since try_emplace leaves
    // an entry alone. Only addresses are kept, so the tree must stay where it is afterwards.
    void Add(const Node& node) {
        if (const std::string* id = node.Find("id")) parts_.try_emplace(*id, Part{&node});
        // A sprite can be referred to by its name only if that has a slash and stands in a sheet.
        // Telling the kit whose it is lets the other sheets find it.
        if (const std::string* sprite = node.Find("data-sprite"); sprite && kit_ && sprite->find('/') != sprite->npos) {
            parts_.try_emplace(*sprite, Part{&node});
            kit_->sheetsOfSprites_.try_emplace(*sprite, this);
        }
        for (const Node& child : node.children) {
            if (node.name == "style") styles.Add(child.text);
            Add(child);
        }
    }

    // The last node of the path, drawn with all that its ancestors hand down to it.
    std::string StandAlone(const std::vector<const Node*>& path) {
        Written body;
        // Ancestors become `<g>` elements, whatever they were, so that their attributes still act
        // on the sprite while its siblings stay out.
        for (std::size_t i = 0; i + 1 < path.size(); ++i) WriteStart(*path[i], "g", "", body);
        Write(*path.back(), "", body);
        for (std::size_t i = 0; i + 1 < path.size(); ++i) body.svg += "</g>";

        std::vector<const Written*> needed;
        std::set<std::string_view> classes;
        Gather(body, needed, classes);
        Written rules;
        // The rules can be chosen only when the classes are known. They may themselves refer to
        // parts by `url(#…)`, so they are written like an attribute's value and gathered in turn.
        WriteValue(styles.RulesFor(classes), *path.back(), rules);
        Gather(rules, needed, classes);
        // `body` and `rules` are still in the list here, so their own faults count as well as
        // those of the parts.
        if (std::ranges::any_of(needed, &Written::isFaulty)) return {};

        // These two get their own places below; left in the list, their text would stand in the
        // `<defs>` a second time.
        std::erase(needed, &body);
        std::erase(needed, &rules);
        std::string svg;
        // The four fixed tags take 28 characters, which the 64 cover.
        std::size_t size = rules.svg.size() + body.svg.size() + 64;
        for (const Written* part : needed) size += part->svg.size();
        svg.reserve(size);  // thousands of drawings take ten megabytes
        svg.append("<style>").append(rules.svg).append("</style><defs>");
        for (const Written* part : needed) svg += part->svg;
        return svg.append("</defs>").append(body.svg);
    }

    StyleSheet styles;

private:
    struct Part {
        const Node* node;
        // Empty until the first reference; from then on the drawings share this text.
        std::optional<Written> written;
    };

    // Collects the part and all that it uses, depth first. The check for one already listed keeps
    // each part single in the `<defs>`, and ends the walk when parts refer to each other in a
    // circle.
    static void Gather(const Written& part, std::vector<const Written*>& needed, std::set<std::string_view>& classes) {
        if (std::ranges::find(needed, &part) != needed.end()) return;
        needed.push_back(&part);
        classes.insert(part.classes.begin(), part.classes.end());
        for (const Written* used : part.uses) Gather(*used, needed, classes);
    }

    // Appends `#` with the unique id and notes the use. The search goes from the sheet's own parts
    // to the kit, and from there to the sheet that owns a sprite of that name. `user` is the node
    // at which a failure is reported.
    void WriteReference(std::string_view id, const Node& user, Written& to) {
        const auto found = parts_.find(id);
        if (found == parts_.end() && kit_) return kit_->WriteReference(id, user, to);
        // Only the kit's map has entries. The sheet found in it has the sprite among its own
        // `parts_`, so the call ends there and does not come back to the kit.
        if (const auto sheet = sheetsOfSprites_.find(id); sheet != sheetsOfSprites_.end()) {
            return sheet->second->WriteReference(id, user, to);
        }
        if (found == parts_.end()) return Refuse(user, NoSuchPart(id), to);

        const std::string uniqueId = prefix_ + std::string(id);
        Part& part = found->second;
        // `emplace` fills `written` before Write runs. A part that refers back to itself, directly
        // or through others, finds it set and adds only the use; otherwise the recursion would not
        // end.
        if (!part.written) Write(*part.node, uniqueId, part.written.emplace(Written{}));
        to.uses.push_back(&*part.written);
        to.svg += '#';
        AppendEscaped(to.svg, uniqueId);
    }

    // Copies a value and renames each `url(#id)` in it. In the sheet `art/a.svg`, "url(#glow)"
    // becomes "url(#art/a.svg-glow)" if the sheet itself has that part. It stays as it is if the
    // part is the kit's, whose prefix is empty.
    void WriteValue(std::string_view value, const Node& user, Written& to) {
        for (std::size_t at; (at = value.find("url(#")) != value.npos;) {
            // Copies up to and including `url(`. The `#` is skipped, since WriteReference writes
            // it anew. The closing bracket stays in `value` and is copied in the next round or at
            // the end.
            AppendEscaped(to.svg, value.substr(0, at + 4));
            value.remove_prefix(at + 5);
            const std::string_view id = value.substr(0, value.find(')'));
            WriteReference(id, user, to);
            value.remove_prefix(id.size());
        }
        AppendEscaped(to.svg, value);
    }

    // Writes the opening tag. `element` may differ from the node's own name, which StandAlone
    // needs for its groups, and an empty `id` writes none.
    void WriteStart(const Node& node, std::string_view element, std::string_view id, Written& to) {
        to.svg += fmt::format("<{}", element);
        if (!id.empty()) to.svg += fmt::format(" id=\"{}\"", id);
        for (const auto& [name, value] : node.attributes) {
            // The written id is dropped because one element may be written twice in a drawing, in
            // its place and as a part. Only the part gets an id, the one from WriteReference.
            if (name == "id" || name.StartsWith("data-") || name.StartsWith("xmlns") || IsForeign(name)) continue;
            const bool isLink = name == "href" || name == "xlink:href";
            to.svg += fmt::format(" {}=\"", isLink ? "href" : name.View());
            if (isLink && value.starts_with('#')) {
                WriteReference(std::string_view(value).substr(1), node, to);
            } else if (isLink) {
                Refuse(node, "a drawing refers only to parts of its sheet and of the kit", to);
            } else {
                WriteValue(value, node, to);
            }
            to.svg += '"';
        }
        if (const std::string* points = node.Find("data-curve")) {
            const std::string data = CurveThrough(*points, node.Get("data-close") == "true");
            if (data.empty()) Refuse(node, "data-curve takes two or more points x,y, each apart from the last", to);
            to.svg += fmt::format(" d=\"{}\"", data);
        }
        to.svg += '>';
        for (const std::string_view name : engine::xml::Words(node.Get("class"))) to.classes.push_back(name);
        CheckWords(node);
    }

    // The drawing would be made without what they ask for.
    void CheckWords(const Node& node) {
        for (const auto& [name, value] : node.attributes) {
            if (name.StartsWith("data-") && std::ranges::count(kDataAttributes, name.View()) == 0)
                faults_.Add(node.place,
                            {FaultKind::unknownField, name,
                             fmt::format("{} has no field '{}'", node.name.View(), name.View()), node.name});
        }
        for (const std::string_view name : engine::xml::Words(node.Get("class"))) {
            if (styles.Knows(name) || std::ranges::count(kOtherClasses, name) > 0) continue;
            if (name.starts_with("c-"))
                faults_.Add(node.place,
                            fmt::format("there is no colour '{}' in the palette; there are {}", name.substr(2),
                                        fmt::join(styles.Palette() | std::views::keys, ", ")));
            else
                faults_.Add(node.place,
                            {FaultKind::unknownName, name, fmt::format("there is no class '{}' in the palette", name)});
        }
        if (!IsTransform(node.Get("transform")))
            faults_.Add(node.place, fmt::format("'{}' is no transform: one is written as translate(30 0) scale(0.5)",
                                                node.Get("transform")));
        // Apart from the commands, `e` is allowed for exponents, as in 1e-3.
        const std::string_view path = node.Get("d");
        if (const std::size_t wrong = path.find_first_not_of("MLHVCSQTAZmlhvcsqtaze+-.,0123456789 \t\r\n");
            wrong != path.npos)
            faults_.Add(node.place, fmt::format("'{}' means nothing in a path", path.substr(wrong, 1)));
    }

    void Write(const Node& node, std::string_view id, Written& to) {
        if (!node.IsElement()) return AppendEscaped(to.svg, node.text);
        // Add has already taken the text of the styles, and StandAlone writes the rules that are
        // needed.
        if (node.name == "style" || IsForeign(node.name)) return;
        if (IsUnknownTemplate(node)) return Refuse(node, NoSuchTemplate(node), to);
        WriteStart(node, node.name, id, to);
        for (const Node& child : node.children) Write(child, "", to);
        to.svg += fmt::format("</{}>", node.name.View());
    }

    void Refuse(const Node& node, const engine::xml::Fault& why, Written& to) {
        faults_.Add(node.place, why);
        to.isFaulty = true;
    }

    // Null in the kit itself, which ends the search in WriteReference.
    Parts* kit_;
    std::string prefix_;
    Faults& faults_;
    std::map<std::string_view, Part> parts_;
    // Filled only in the kit, by the Add of each sheet. The pointers hold because ReadArt keeps
    // its readers in a list.
    std::map<std::string_view, Parts*> sheetsOfSprites_;
};

// The `data-` attributes of a sprite, each from the nearest element that has it.
class Settings {
public:
    Settings(const std::vector<const Node*>& path, Faults& faults) : path_(path), faults_(faults) {}

    // Searches from the sprite outwards to the root, so a sheet can set a value once for its
    // sprites. An attribute that is there but empty counts as found.
    std::optional<std::string_view> Text(std::string_view name) const {
        for (auto node = path_.rbegin(); node != path_.rend(); ++node) {
            if (const std::string* value = (*node)->Find(name)) return *value;
        }
        return {};
    }

    template <class T>
    std::optional<T> Four(std::string_view name) {
        const std::vector<float> numbers = Numbers(name, 4);
        return numbers.empty() ? std::nullopt : std::optional(T{numbers[0], numbers[1], numbers[2], numbers[3]});
    }

    engine::Vector2 Two(std::string_view name) {
        const std::vector<float> numbers = Numbers(name, 2);
        return numbers.empty() ? engine::Vector2::zero : engine::Vector2{numbers[0], numbers[1]};
    }

    // `otherwise` also stands in for a faulty value, but then IsSound is false and AddDrawing
    // drops the drawing.
    float Number(std::string_view name, float otherwise) {
        const std::vector<float> numbers = Numbers(name, 1);
        return numbers.empty() ? otherwise : numbers[0];
    }

    // A failed condition is remembered for good; later ones that hold do not clear it. Reading
    // goes on, so that one run can report several faults.
    void Require(bool condition, std::string_view otherwise) {
        if (!condition) faults_.Add(path_.back()->place, otherwise);
        isSound_ &= condition;
    }
    bool IsSound() const { return isSound_; }

private:
    std::vector<float> Numbers(std::string_view name, std::size_t count) {
        const std::optional<std::string_view> text = Text(name);
        if (!text) return {};
        const std::vector<std::string_view> words = engine::xml::Words(*text);
        std::vector<float> numbers;
        for (const std::string_view word : words) {
            const std::optional<float> number = util::ParseNumber<float>(word);
            if (number && std::isfinite(*number)) numbers.push_back(*number);
        }
        // Both counts must fit: in "5 x" one word is a number, which would pass for a single
        // number if the words were not counted too.
        if (numbers.size() == count && words.size() == count) return numbers;
        // `count` picks from this list, so it must lie between 1 and 4.
        constexpr const char* kSoMany[] = {"a number", "two numbers", "three numbers", "four numbers"};
        Require(false, fmt::format("{} takes {}, not '{}'", name, kSoMany[count - 1], *text));
        return {};
    }

    const std::vector<const Node*>& path_;
    Faults& faults_;
    bool isSound_ = true;
};

void ReadSettings(Settings& settings, std::string_view sheetName, Drawing& drawing) {
    // The unit must be read first, because ScreenScale divides by it. Without attributes it is
    // 0.5, which gives a scale of 1 and so a density of 2.
    drawing.unit = settings.Number("data-unit", kPixelsPerCanvasUnit);
    drawing.density = settings.Number("data-density", 2 * drawing.ScreenScale());
    drawing.atlas = settings.Text("data-atlas").value_or(sheetName);
    drawing.box = settings.Four<engine::Rect>("data-box");
    drawing.least = settings.Two("data-least");
    drawing.brush = settings.Two("data-brush");
    drawing.border = settings.Four<engine::Insets>("data-border").value_or(engine::Insets{});
    drawing.overhang = settings.Number("data-overhang", 0);
    settings.Require(drawing.unit > 0 && drawing.density > 0, "data-unit and data-density must be above 0");
    settings.Require(drawing.brush == engine::Vector2::zero || drawing.brush.y > 0,
                     "data-brush needs a wavelength above 0");
    settings.Require(!drawing.box || !drawing.box->IsEmpty(), "data-box is empty");

    const std::string_view fit = settings.Text("data-fit").value_or("contain");
    const auto known = std::ranges::find(kFits, fit, [](const auto& entry) { return entry.first; });
    settings.Require(known != std::end(kFits), "data-fit is one of contain, cover, stretch and row");
    if (known != std::end(kFits)) drawing.fit = known->second;
    // The later line wins: a border turns the chosen fit into `slice`, and the atlas "repeat"
    // turns even that into `tile`. A wrong data-fit is reported all the same.
    if (drawing.border != engine::Insets{}) drawing.fit = engine::Fit::slice;
    if (drawing.atlas == "repeat") drawing.fit = engine::Fit::tile;
}

// Owns the tree of one sheet and makes drawings of its sprites. `parts_` keeps addresses inside
// `root_`, and the kit keeps the address of `parts_`, so a reader must not be moved or copied.
class SheetReader {
public:
    SheetReader(Node root, const std::filesystem::path& file, Parts& kit, Faults& faults,
                std::vector<Drawing>& drawings)
        : root_(std::move(root)),
          name_(file.stem()),
          parts_(&kit, file.string() + '-', faults),
          faults_(faults),
          drawings_(drawings) {
        parts_.Add(root_);
    }

    // Once all sheets are known.
    void AddDrawings() { Visit(root_); }

private:
    // `path_` holds the nodes from the root down to this one, which StandAlone and Settings both
    // read. A sprite inside another becomes a drawing of its own as well.
    void Visit(const Node& node) {
        path_.push_back(&node);
        if (node.Find("data-sprite")) AddDrawing(node);
        // Write meets only the templates inside what it draws; this also finds those outside of
        // sprites.
        if (IsUnknownTemplate(node)) faults_.Add(node.place, NoSuchTemplate(node));
        for (const Node& child : node.children) Visit(child);
        path_.pop_back();
    }

    // An empty `svg` means that StandAlone refused it, since an accepted one has at least its
    // tags. The settings are read even then, so that their faults show in the same run.
    void AddDrawing(const Node& node) {
        Drawing drawing{std::string(node.Get("data-sprite")), node.place, parts_.StandAlone(path_)};
        Settings settings(path_, faults_);
        ReadSettings(settings, name_, drawing);
        settings.Require(engine::xml::Words(drawing.name).size() == 1, "the name of a sprite is one word");
        if (settings.IsSound() && !drawing.svg.empty()) drawings_.push_back(std::move(drawing));
    }

    Node root_;
    std::string name_;
    Parts parts_;
    Faults& faults_;
    std::vector<Drawing>& drawings_;
    std::vector<const Node*> path_;
};

// Follows the uses outwards until a place has none, so that what came from a template counts as
// the sheet's that used it.
const engine::xml::Place& SheetOf(const Drawing& drawing) {
    const engine::xml::Place* sheet = &drawing.place;
    while (sheet->use) sheet = sheet->use.get();
    return *sheet;
}

// "art/towers/stone.svg" gives "stone". Without a slash, rfind returns npos and adding 1 wraps to
// 0, so the whole text is the name.
std::string_view TitleOf(const engine::xml::Place& sheet) {
    const std::string_view file = sheet.file.View(), name = file.substr(file.rfind('/') + 1);
    return name.substr(0, name.find('.'));
}

bool IsCalledAfterItsSheet(const Drawing& drawing) {
    return std::string_view(drawing.name).find(TitleOf(SheetOf(drawing))) != std::string_view::npos;
}

// Sorts by name and keeps the first of those with equal names; the sort is stable, so that is the
// one read first. The comparison also reports the faults, which works because `unique` calls it
// once for each drawing after the first.
void RefuseNamesakes(std::vector<Drawing>& drawings, Faults& faults) {
    std::ranges::stable_sort(drawings, {}, &Drawing::name);
    const auto namesakes = std::ranges::unique(drawings, [&](const Drawing& first, const Drawing& second) {
        if (first.name != second.name) return false;
        // Who copies a sheet may forget to adapt the names in it.
        const bool isFirstCopied = !IsCalledAfterItsSheet(first) && IsCalledAfterItsSheet(second);
        const bool isSecondCopied = !IsCalledAfterItsSheet(second) && IsCalledAfterItsSheet(first);
        // If "stone-top" is in both stone.svg and brick.svg, the fault is put at the one in
        // brick.svg, whichever comes first. If the names do not tell, it is put at the second.
        // Which one is erased does not depend on this.
        const Drawing &copy = isFirstCopied ? first : second, &original = isFirstCopied ? second : first;
        faults.Add(
            copy.place,
            fmt::format("the sprite '{}' is already drawn at {}: {}", first.name, SheetOf(original).ToString(),
                        isFirstCopied || isSecondCopied ? fmt::format("write {} in its name", TitleOf(SheetOf(copy)))
                                                        : "give this one a name of its own"));
        return true;
    });
    drawings.erase(namesakes.begin(), namesakes.end());
}

}  // namespace

// A unit of 4 or more belongs to the world: 10 gives 5.373 / 10 = 0.5373, while 2 gives 0.5 / 2 =
// 0.25.
float Drawing::ScreenScale() const {
    return (unit >= kSmallestWorldUnit ? kPixelsPerWorldUnit : kPixelsPerCanvasUnit) / unit;
}

Art ReadArt(const std::string& contentFolder, Faults& faults) {
    engine::xml::Library library(contentFolder);
    Parts kit(nullptr, "", faults);
    for (const std::string& file : library.List(kKitFolder, ".css")) {
        kit.styles.Add(util::ReadText(contentFolder + '/' + file));
    }
    // All kit files are expanded before the first is added: a growing vector may move its nodes,
    // and the kit keeps their addresses.
    std::vector<Node> kitFiles;
    for (const std::string& file : library.List(kKitFolder, ".svg")) kitFiles.push_back(library.Expand(file, faults));
    for (const Node& root : kitFiles) kit.Add(root);

    // Taken before the sheets are read, and their styles go into copies, so these are the colours
    // of the kit alone.
    Art art{.palette = kit.styles.Palette()};
    // A list leaves its elements where they are when it grows, as SheetReader needs.
    std::list<SheetReader> sheets;
    for (const std::string& file : library.List("art", ".svg")) {
        if (file.starts_with(fmt::format("{}/", kKitFolder))) continue;
        Node sheet = library.Expand(file, faults);
        // This comes before the reader is made, which registers the nodes of the sheet at once.
        if (file.starts_with("art/towers/"))
            FollowTower(sheet, contentFolder, std::filesystem::path(file).stem().string());
        sheets.emplace_back(std::move(sheet), file, kit, faults, art.drawings);
    }
    for (SheetReader& sheet : sheets) sheet.AddDrawings();
    RefuseNamesakes(art.drawings, faults);
    return art;
}

}  // namespace baker
