/*
 * Describes one component class line by line: its fields, and the feeds that carry their values
 * into a definition object. A row starts as a copy of its base's row, and the chained calls record
 * fields, feeds, needs and start texts. Finish has to come last: it looks up the definition class,
 * adds plain copies for values that no line spoke of, points each feed at its target field, and
 * then applies the start texts and checks. The conversions at the top run per feed, reading from
 * the item and writing through that target.
 */
#include "authoring/components/Row.h"

#include <fmt/core.h>

#include <algorithm>
#include <cassert>

#include "authoring/cascade/Project.h"
#include "authoring/components/Conversions.h"
#include "models/display/DisplayModels.h"
#include "util/Numbers.h"
#include "util/TextFormat.h"

namespace authoring {
namespace {

// Relies on feed.target, which BindToDefinition fills in; T has to match the type behind the
// field's kind.
template <class T>
T& Target(const Feed& feed, Object& definition) {
    return feed.target->In<T>(definition);
}

// ---- conversions ----------------------------------------------------------------------------------------------------

void CopyValue(CascadingItem& item, const Feed& feed, Object& to) {
    // The definition's field decides the type. KindToCopy lists the same kinds; one added there
    // alone would end in the assert below.
    switch (feed.target->kind) {
        case FieldKind::Float: Target<float>(feed, to) = item.Float(feed.from); break;
        case FieldKind::Int: Target<int>(feed, to) = item.Int(feed.from); break;
        case FieldKind::Bool: Target<bool>(feed, to) = item.Bool(feed.from); break;
        case FieldKind::Text: Target<Text>(feed, to) = item.String(feed.from); break;
        case FieldKind::TargetType: Target<TargetType>(feed, to) = TargetType(item.String(feed.from)); break;
        default: assert(!"a copy needs a number, a flag or a text");
    }
}

void Truncate(CascadingItem& item, const Feed& feed, Object& to) {
    assert(feed.target->kind == FieldKind::Int);
    Target<int>(feed, to) = TruncToInt(item.Float(feed.from));
}

void ToTicks(CascadingItem& item, const Feed& feed, Object& to) {
    const float seconds = item.Float(feed.from);
    if (feed.target->kind == FieldKind::Float) Target<float>(feed, to) = seconds / kFixedUpdateTime;
    else Target<int>(feed, to) = SecondsToTicks(seconds);
}

// The splitter is a template argument because Feed::Convert takes the item, the feed and the
// definition, with no room for a further choice.
template <std::vector<Text> (*split)(std::string_view)>
void ToList(CascadingItem& item, const Feed& feed, Object& to) {
    assert(feed.target->kind == FieldKind::ValueArray);
    Target<Array<Text>>(feed, to) = Array<Text>(split(item.String(feed.from)));
}

constexpr bool IsExactlyTrue(std::string_view text) { return text == "true"; }
// After a leading "!" everything but "true" counts as true, so "!false" and a bare "!" do. Without
// it only "true" does, so "yes" gives false.
constexpr bool IsTrueOrNegated(std::string_view text) {
    return text.starts_with('!') ? text != "!true" : text == "true";
}

template <bool (*isTrue)(std::string_view)>
void ToTruth(CascadingItem& item, const Feed& feed, Object& to) {
    Target<bool>(feed, to) = isTrue(item.String(feed.from));
}

// The target is written either way: an id that tests false goes over as it is, or as an empty text
// with isEmptyForNone.
template <bool isEmptyForNone>
void ToPath(CascadingItem& item, const Feed& feed, Object& to) {
    assert(feed.target->kind == FieldKind::Text);
    const Text id = item.Asset(feed.from);
    Target<Text>(feed, to) = id || !isEmptyForNone ? id : Text("");
}

void ToAssetPath(CascadingItem& item, const Feed& feed, Object& to) {
    const Text id = item.Asset(feed.from);
    if (!id) return;
    Target<Ref<AssetPathModel>>(feed, to) =
        Make<AssetPathModel>(LastName(item.String(feed.from)), [&](AssetPathModel& m) { m.assetPath = id; });
}

void ToSound(CascadingItem& item, const Feed& feed, Object& to) {
    assert(feed.target->kind == FieldKind::Object);
    const Text id = item.Asset(feed.from);
    Target<Ref<SoundModel>>(feed, to) =
        id ? Make<SoundModel>(LastName(item.String(feed.from)), [&](SoundModel& m) { m.assetId = id; })
           : SoundModel::Blank();
}

template <Playing playing>
void ToLifespan(CascadingItem& item, const Feed& feed, Object& to) {
    const AssetMeasure measure = item.object.project.Measure(item.String(feed.detail));
    float longest = playing == Playing::ParticlesAndTheirLife ? measure.particleLifeSeconds : measure.particleSeconds;
    if (playing == Playing::ParticlesAndAnimations) longest = Max(longest, measure.animationSeconds);
    const float stated = item.Float(feed.from);
    // A lifespan is raised, not cut: 1 with particles of 2.5 s gives 2.5, while 4 stays 4. Testing
    // for a positive length keeps an authored -1 when the measured length is 0; Max(-1, 0) would
    // turn it into 0.
    Target<float>(feed, to) = longest > 0 ? Max(stated, longest) : stated;
}

void ToDef(CascadingItem& item, const Feed& feed, Object& to) {
    CascadingItem* other = item.Reference(feed.from);
    // Without a reference the definition keeps the value it already had.
    if (!other) return;
    const Ref<Object> definition = DefOf(*other);
    assert(feed.target->kind == FieldKind::Object && definition->Class().IsA(*feed.target->target));
    feed.target->Reference(to) = definition;
}

void ToListOfOne(CascadingItem& item, const Feed& feed, Object& to) {
    feed.target->Reference(to) = ToDefArray({item.Reference(feed.from)}, *feed.target->target);
}

void ToNameOf(CascadingItem& item, const Feed& feed, Object& to) {
    const CascadingItem* other = item.Reference(feed.from);
    Target<Text>(feed, to) = other ? other->object.name : Text("");
}

template <bool isEmptyForNone>
void ToOverlays(CascadingItem& item, const Feed& feed, Object& to) {
    using Overlays = Dictionary<AssetPathModel>;
    // A given group replaces the dictionary. Without one, Overlays() puts in a new empty
    // dictionary, and OverlaysOrNone() leaves the field as it was.
    if (CascadingItem* group = item.Reference(feed.from)) Target<Overlays>(feed, to) = GetDictionary(*group);
    else if (isEmptyForNone) Target<Overlays>(feed, to) = Overlays::Make();
}

void ToOverlayLayer(CascadingItem& item, const Feed& feed, Object& to) {
    if (CascadingItem* group = item.Reference(feed.from)) Target<int>(feed, to) = group->Int("layer");
}

template <Scope scope>
void Gather(CascadingItem& item, const Feed& feed, Object& to) {
    assert(feed.target->kind == FieldKind::Array);
    // feed.detail holds a class name here, not a field, and feed.from is empty: the components are
    // searched for from the item's object.
    feed.target->Reference(to) = ToDefArray(item.object.Find(feed.detail, scope), *feed.target->target);
}

// No value means that BindToDefinition does not copy the field by itself, so objects and arrays
// need a line of their own. A TargetType is authored as text.
std::optional<Kind> KindToCopy(const FieldInfo& field) {
    switch (field.kind) {
        case FieldKind::Float: return Kind::Float;
        case FieldKind::Int: return Kind::Int;
        case FieldKind::Bool: return Kind::Bool;
        case FieldKind::Text:
        case FieldKind::TargetType: return Kind::Text;
        default: return std::nullopt;
    }
}

}  // namespace

// ---- the class ------------------------------------------------------------------------------------------------------

Row::Row(Name name, const Row* base) {
    // Takes over all that the base has recorded so far, steps and start texts included; lines
    // added to the base afterwards do not reach this row.
    if (base) *this = *base;
    class_.name = name;
    // Points into the base's row, which has to stay at its address. The catalogue's deque allows
    // that, as growing at the end moves no element.
    class_.base = base ? &base->class_ : nullptr;
    // Being abstract and the definition's name are not inherited, so "RateSupport" gets
    // "RateSupportModel" although its base defines nothing.
    class_.isAbstract = false;
    definitionName_ = std::string(name) + "Model";
}

Row& Row::Abstract() {
    class_.isAbstract = true;
    return *this;
}

Row& Row::Defines(Name definitionClass) {
    definitionName_ = definitionClass;
    return *this;
}

Row& Row::Named(Naming naming) {
    class_.naming = naming;
    return *this;
}

Row& Row::Caches() {
    class_.caches = true;
    return *this;
}

Row& Row::Proxy() {
    class_.isProxy = true;
    return *this;
}

Row& Row::CascadeProxyAnchor(ItemClass::Relative getParent, ItemClass::Relative getNewBase) {
    class_.isAnchor = true;
    class_.getParent = getParent;
    class_.getNewBase = getNewBase;
    return *this;
}

const ItemClass& Row::Finish() {
    // Comes first because plain copies get their component fields only here, and the start texts,
    // requirements and needs below look those fields up.
    if (!definitionName_.empty()) BindToDefinition();
    // Those of the base stand first, so a later text for the same field wins. A text for a missing
    // field is passed over, so a row may drop a field that its base gave a start.
    for (const auto& [field, text] : starts_)
        if (class_.FieldIndex(field) >= 0) class_.fields[class_.FieldIndex(field)].start = text;
    // A missing field is an error here: its negative index makes at() throw.
    for (Name field : required_) class_.fields.at(class_.FieldIndex(field)).isRequired = true;
    for (const auto& fields : class_.needs)
        for (Name field : fields)
            if (class_.FieldIndex(field) < 0)
                throw std::logic_error(fmt::format("{} needs a {}, and has no such field", class_.name, field));
    return class_;
}

bool Row::IsSpokenOf(Name definitionField) const {
    return std::ranges::count(left_, definitionField) > 0 ||
           std::ranges::count(class_.feeds, definitionField, &Feed::to) > 0;
}

void Row::BindToDefinition() {
    class_.definition = ClassInfo::Find(definitionName_);
    if (!class_.definition) throw std::logic_error("no class of definitions is called " + definitionName_);
    for (const FieldInfo& field : class_.definition->AllFields()) {
        const bool isGiven = field.storing == Storing::Stored && field.copying != Copying::Computed;
        // Copy appends to the feeds, so the loop below binds these copies as well.
        if (isGiven && KindToCopy(field) && !IsSpokenOf(field.Name())) Copy(field.Name());
    }
    for (Feed& feed : class_.feeds) {
        feed.target = class_.definition->Field(feed.to);
        if (!feed.target) throw std::logic_error(definitionName_ + " has no field " + std::string(feed.to));
        // A plain copy takes its kind from the definition, and value() throws if that field cannot
        // be copied. Other lines have declared their component fields already.
        if (feed.convert == CopyValue) Declare(feed.from, KindToCopy(*feed.target).value());
    }
}

// ---- fields ---------------------------------------------------------------------------------------------------------

Field& Row::Declare(Name field, Kind kind) {
    // The first declaration fixes the kind; a later one finds the field and leaves its kind alone.
    if (class_.FieldIndex(field) < 0) class_.fields.push_back({.name = field, .kind = kind});
    return class_.fields[class_.FieldIndex(field)];
}

Row& Row::Has(Kind kind, Names fields) {
    for (Name field : fields) Declare(field, kind);
    return *this;
}

Row& Row::Refers(Kind kind, Name field, Name className) {
    Declare(field, kind).className = className;
    return *this;
}

Row& Row::Start(Name field, Name text) {
    starts_.emplace_back(field, text);
    return *this;
}

Row& Row::Requires(Names fields) {
    required_.insert(required_.end(), fields);
    return *this;
}

Row& Row::Needs(Names fields) {
    // Each field forms its own group, so all are needed: Needs({a, b}) adds {a} and {b},
    // NeedsOneOf({a, b}) the one group {a, b}.
    for (Name field : fields) NeedsOneOf({field});
    return *this;
}

Row& Row::NeedsOneOf(Names fields) {
    class_.needs.emplace_back(fields);
    return *this;
}

// Stops only the automatic copy. A line that feeds the field by name still works, which is how a
// derived row takes back what its base left.
Row& Row::Leaves(Names to) {
    left_.insert(left_.end(), to);
    return *this;
}

Row& Row::Without(Names from) {
    // Removes only what is recorded so far, so later lines may bring a field back. A group of
    // needs that mentions the field goes entirely.
    for (Name field : from) {
        std::erase_if(class_.feeds, [&](const Feed& feed) { return feed.from == field; });
        std::erase_if(class_.fields, [&](const Field& own) { return own.name == field; });
        std::erase_if(class_.needs, [&](const auto& fields) { return std::ranges::count(fields, field) > 0; });
    }
    // Otherwise BindToDefinition would find the definition's field of that name unfed and copy it
    // in again.
    return Leaves(from);
}

Row& Row::Feeds(Feed::Convert convert, Name from, Name to, Name detail) {
    class_.feeds.push_back({convert, from, to.empty() ? from : to, detail});
    return *this;
}

// ---- values ---------------------------------------------------------------------------------------------------------

Row& Row::Copy(Name from, Name to) { return Feeds(CopyValue, from, to); }
Row& Row::Truncated(Name from, Name to) { return Has(Kind::Float, {from}).Feeds(Truncate, from, to); }
Row& Row::Ticks(Name from, Name to) { return Has(Kind::Float, {from}).Feeds(ToTicks, from, to); }
Row& Row::List(Name from, Name to) {
    return Has(Kind::Text, {from}).Feeds(ToList<CommaSeperatedListToStringArray>, from, to);
}
Row& Row::Split(Name from, Name to) { return Has(Kind::Text, {from}).Feeds(ToList<SplitAtCommas>, from, to); }

Row& Row::TruthText(Feed::Convert convert, Name from, Name to) {
    Declare(from, Kind::Text).isTruthText = true;
    return Feeds(convert, from, to);
}
Row& Row::Truth(Name from, Name to) { return TruthText(ToTruth<IsStringTrue>, from, to); }
Row& Row::ExactTruth(Name from, Name to) { return TruthText(ToTruth<IsExactlyTrue>, from, to); }
Row& Row::NegatableTruth(Name from, Name to) { return TruthText(ToTruth<IsTrueOrNegated>, from, to); }

// ---- assets ---------------------------------------------------------------------------------------------------------

Row& Row::Path(Name from, Name to) { return Has(Kind::Asset, {from}).Feeds(ToPath<false>, from, to); }
Row& Row::PathOrEmpty(Name from, Name to) { return Has(Kind::Asset, {from}).Feeds(ToPath<true>, from, to); }
Row& Row::AssetPath(Name from, Name to) { return Has(Kind::Asset, {from}).Feeds(ToAssetPath, from, to); }
Row& Row::Sound(Name from, Name to) { return Has(Kind::Asset, {from}).Feeds(ToSound, from, to); }

Row& Row::Paths(Names fields) {
    for (Name field : fields) Path(field);
    return *this;
}

Row& Row::Sounds(Names fields) {
    for (Name field : fields) Sound(field);
    return *this;
}

Row& Row::Lifespan(Name from, Name display, Playing playing, Name to) {
    // Indexed by the number of the Playing value, so the order has to follow that enum.
    static constexpr Feed::Convert byPlaying[] = {
        ToLifespan<Playing::Particles>,
        ToLifespan<Playing::ParticlesAndTheirLife>,
        ToLifespan<Playing::ParticlesAndAnimations>,
    };
    // Only `from` is declared here; the display field has to come from another line, such as
    // PathOrEmpty.
    return Has(Kind::Float, {from}).Feeds(byPlaying[static_cast<int>(playing)], from, to, display);
}

// ---- other components -----------------------------------------------------------------------------------------------

Row& Row::Def(Name from, Name className, Name to) { return OptionalDef(from, className, to).Requires({from}); }
Row& Row::OptionalDef(Name from, Name className, Name to) {
    return Refers(Kind::Component, from, className).Feeds(ToDef, from, to);
}
Row& Row::Emits(Name projectileTo, Name emissionTo) {
    return Def("projectile", "Projectile", projectileTo).Def("emission", "Emission", emissionTo);
}
Row& Row::ListOfOne(Name from, Name className, Name to) {
    return Refers(Kind::Component, from, className).Feeds(ToListOfOne, from, to);
}
Row& Row::NameOf(Name from, Name className, Name to) {
    return Refers(Kind::Component, from, className).Feeds(ToNameOf, from, to);
}

Row& Row::Overlays() {
    Refers(Kind::Component, "overlays", "OverlayGroup");
    return Feeds(ToOverlays<true>, "overlays", {}).Feeds(ToOverlayLayer, "overlays", "overlayLayer");
}
Row& Row::OverlaysOrNone() {
    return Refers(Kind::Component, "overlays", "OverlayGroup").Feeds(ToOverlays<false>, "overlays", {});
}

Row& Row::Gathers(Name className, Scope scope, Name to) {
    // Indexed by the number of the scope, so each entry has to stand at its value.
    static constexpr Feed::Convert byScope[] = {
        Gather<Scope::Own>,
        Gather<Scope::OwnAndChildren>,
        Gather<Scope::Below>,
        Gather<Scope::BelowWithInactive>,
    };
    return Feeds(byScope[static_cast<int>(scope)], {}, to, className);
}

}  // namespace authoring
