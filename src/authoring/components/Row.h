#pragma once

#include <deque>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "authoring/cascade/CascadingItem.h"

namespace authoring {

// Which running time of a picture a lifespan is raised to.
enum class Playing { Particles, ParticlesAndTheirLife, ParticlesAndAnimations };

// One class of components in the making. It begins as a copy of its base. Every number, flag and text of its definition
// that no line speaks of becomes a field of the same name and kind, so most rows are empty.
//
// Where a line takes `from` and `to`, they name the component's field and the definition's; `to` may be left out when
// it is the same.
class Row {
public:
    using Name = std::string_view;
    using Names = std::initializer_list<Name>;

    Row(Name name, const Row* base);
    const ItemClass& Finish();

    // The class.
    Row& Abstract();
    Row& Defines(Name definitionClass);  // by default its own name and "Model"; empty for none
    Row& Named(Naming naming);
    Row& Caches();
    Row& Proxy();
    Row& CascadeProxyAnchor(ItemClass::Relative getParent, ItemClass::Relative getNewBase = nullptr);

    // Its fields.
    Row& Has(Kind kind, Names fields);  // for a step to read, or another component
    Row& Refers(Kind kind, Name field, Name className);
    Row& Start(Name field, Name text);
    Row& Requires(Names fields);    // nothing is built without them
    Row& Needs(Names fields);       // it is built without them, and does nothing, or not what it is called
    Row& NeedsOneOf(Names fields);  // the same, but any of them will do
    Row& Leaves(Names to);          // at the definition's start values, for classes derived from this one too
    Row& Without(Names from);       // fields of its base that mean nothing here

    // Values.
    Row& Copy(Name from, Name to = {});
    Row& Truncated(Name from, Name to = {});
    Row& Ticks(Name from, Name to);  // of seconds, so that 1 s gives 59
    Row& List(Name from, Name to = {});
    Row& Split(Name from, Name to = {});  // at the commas, blanks and empty pieces kept
    Row& Truth(Name from, Name to = {});  // a text; "!true" counts as true
    Row& ExactTruth(Name from, Name to = {});
    Row& NegatableTruth(Name from, Name to = {});  // "!" turns it round

    // Assets.
    Row& Path(Name from, Name to = {});
    Row& PathOrEmpty(Name from, Name to = {});
    Row& Paths(Names fields);
    Row& AssetPath(Name from, Name to = {});
    Row& Sound(Name from, Name to = {});  // the blank one when it is not set
    Row& Sounds(Names fields);
    Row& Lifespan(Name from, Name display, Playing playing, Name to = {});

    // Other components.
    Row& Def(Name from, Name className, Name to = {});
    Row& OptionalDef(Name from, Name className, Name to = {});
    Row& Effect(Name from = "effect", Name to = "effectModel") { return OptionalDef(from, "Effect", to); }
    Row& Emits(Name projectileTo = "projectile", Name emissionTo = "emission");
    Row& ListOfOne(Name from, Name className, Name to);
    Row& NameOf(Name from, Name className, Name to = {});  // that of its object; empty for none
    Row& Overlays();                                       // and their layer
    Row& OverlaysOrNone();
    Row& Gathers(Name className, Scope scope, Name to);
    Row& GatherFilters(Name className = "Filter") { return Gathers(className, Scope::Own, "filters"); }

    // What is left: `step(item, definition)` works out the fields that it names.
    template <class Definition, class Step>
    Row& Then(Names to, Step) {
        class_.steps.push_back(Wrap<Definition, Step>);
        return Leaves(to);
    }
    template <class Definition, class Step>
    Row& Afterwards(Step) {
        class_.laterSteps.push_back(Wrap<Definition, Step>);
        return *this;
    }

private:
    template <class Definition, class Step>
    static void Wrap(CascadingItem& item, Object& definition) {
        Step()(item, static_cast<Definition&>(definition));
    }

    Field& Declare(Name field, Kind kind);
    Row& Feeds(Feed::Convert convert, Name from, Name to, Name detail = {});
    Row& TruthText(Feed::Convert convert, Name from, Name to);
    bool IsSpokenOf(Name definitionField) const;
    void BindToDefinition();

    ItemClass class_;
    std::string definitionName_;
    std::vector<Name> left_;
    std::vector<Name> required_;
    std::vector<std::pair<Name, Name>> starts_;
};

// All rows. A base stands before the classes derived from it.
class Catalogue {
public:
    using Name = Row::Name;

    Row& Base(Name name, Name base) { return Helper(name, base).Abstract(); }
    Row& Helper(Name name, Name base = "Component") { return Add(name, base).Defines(""); }
    Row& Add(Name name, Name base);
    void Plain(Name base, Row::Names names);
    void Plain(Name base, Naming naming, Row::Names names);

    std::deque<Row> rows;

private:
    std::vector<Name> names_;
};

void AddBasics(Catalogue& c);
void AddTowers(Catalogue& c);
void AddFilters(Catalogue& c);
void AddSupports(Catalogue& c);
void AddTowerBehaviors(Catalogue& c);
void AddAttacks(Catalogue& c);
void AddWeapons(Catalogue& c);
void AddAbilities(Catalogue& c);
void AddProjectiles(Catalogue& c);
void AddHits(Catalogue& c);
void AddSpawns(Catalogue& c);
void AddUnits(Catalogue& c);
void AddMods(Catalogue& c);
void AddGameTables(Catalogue& c);

}  // namespace authoring
