/*
 * Runs formulas and small documents and checks the values or faults that come out. Line breaks
 * within the documents matter, because faults quote test.xml with the line of the element. Chain()
 * writes the three generations that two table-driven tests share; the others bring documents of
 * their own.
 */
#include <fmt/core.h>

#include "authoring/TestDocuments.h"
#include "authoring/cascade/Evaluator.h"

namespace authoring {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(Evaluator, CalculatesAndRefuses) {
    // Knows only x, as 2, so MAX and FRAME must come from the evaluator itself.
    const auto two = [](std::string_view name) { return name == "x" ? std::optional(2.0) : std::nullopt; };
    // Truth is a number: x>=2 is 1 and !true is 0. round(2.5) gives 3, so halves do not go to the
    // even neighbour.
    const std::pair<const char*, double> sound[] = {
        {"x*3+1", 7},   {"-x", -2},          {"2^x^2", 16},   {"max(x, 5)", 5},  {"round(2.5)", 3},
        {"1e3/x", 500}, {"x>=2 ? 1 : 4", 1}, {"!true", 0},    {"!(x==3)", 1},    {"x!=2 || false", 0},
        {" 0.5 ", 0.5}, {"MAX", 9999999},    {"FRAME", 0.05}, {"floor(x/3)", 0},
    };
    for (const auto& [formula, expected] : sound) EXPECT_DOUBLE_EQ(Evaluate(formula, two), expected) << formula;
    for (const char* wrong : {"x=3", "1,2", "y", "2+", "1/0", "sqrt(-1)", "(x", "", "nan"})
        EXPECT_THROW(Evaluate(wrong, two), ExpressionError) << wrong;
    // Only whole names are replaced, so the x in max and x2 stays. The caller brings the brackets
    // that keep the inserted text together.
    EXPECT_EQ(ReplaceName("max(x, x2) + 1e1*x", "x", "(a)"), "max((a), x2) + 1e1*(a)");
}

// Three generations, each with variables of its own.
std::string Chain(const char* field, const char* first, const char* second, const char* third) {
    // Each generation starts a new line, so test.xml:2 means B. From A to C, v is 2, 10, 100 and s
    // is a, b, c.
    return fmt::format(
        R"(<Slow name="A" {0}="{1}"><with.FloatVariable id="v" value="1+1"/><with.StringVariable id="s" value="a"/></Slow>
        <Slow name="B" parent="A" {0}="{2}"><with.FloatVariable id="v" value="10"/><with.StringVariable id="s" value="b"/></Slow>
        <Slow name="C" parent="B" {0}="{3}"><with.FloatVariable id="v" value="5+95"/><with.StringVariable id="s" value="c"/></Slow>)",
        field, first, second, third);
}

TEST(Cascade, FieldsBuildOnParentBaseAndVariables) {
    // x is the parent's value, b the base's, # the parent's formula read anew. For 2, x+1, x*b, B
    // has 2+1 = 3 and C has 3*2 = 6. The texts {s}1, {x}2, {x}{s} grow from a1 over a12 to a12c,
    // while {s}1 taken over by # uses C's own s and gives c1. An empty value keeps the inherited
    // one.
    const struct {
        const char *field, *first, *second, *third, *expected;
    } cases[] = {
        {"lifespan", "5", "", "", "5"},
        {"lifespan", "2", "x+1", "x*b", "6"},
        {"lifespan", "2", "1+x", "#*3", "12"},  // (1+x)*3, with this one's x = 3
        {"lifespan", "v", "#", "#", "100"},     // the formula is read here
        {"lifespan", "{v}*2", "#", "#", "4"},   // but was filled in there: (1+1)*2
        {"lifespan", "0.85", "x*0.8", "x/0.8", "0.85"},
        {"layers", "7", "x*2", "x/7", "2"},
        {"isUnique", "true", "!x", "{v}>50 || x", "true"},
        {"mutationId", "{s}1", "{x}2", "{x}{s}", "a12c"},
        {"mutationId", "{s}1", "#", "#", "c1"},
        {"mutationId", "x", "{b}{b}", "{x}", "xx"},
        {"mutationId", "Glue", "{empty}", "{x}", ""},
    };
    for (const auto& one : cases) {
        Documents documents(Chain(one.field, one.first, one.second, one.third), Documents::Read);
        const Ref<Object> slow = documents.Item("C/Slow").Def();
        ASSERT_THAT(documents.Refused(), IsEmpty()) << one.third;
        EXPECT_EQ(FieldText(*slow, one.field), one.expected) << one.first << ", " << one.second << ", " << one.third;
    }
}

TEST(Cascade, AFieldWithoutAValueIsRefusedOnceWhereItStands) {
    const struct {
        const char *field, *first, *second, *expected;
    } cases[] = {
        {"lifespan", "x+1", "x", "test.xml:1: Slow lifespan=\"x+1\": there is no parent"},
        {"lifespan", "#", "", "test.xml:1: Slow lifespan=\"#\": there is no parent"},
        {"layers", "7", "x/2", "test.xml:2: Slow layers=\"x/2\": 3.5 is not a whole number"},
        {"isUnique", "2", "", "neither true nor false"},
        {"lifespan", "1", "reach", "test.xml:2: Slow lifespan=\"reach\": nothing is called 'reach'"},
        {"lifespan", "s", "", "'s' is a text"},
        {"lifespan", "1e300", "", "too large"},
        {"mutationId", "{nobody}", "{x}", "nothing is called 'nobody'"},
    };
    for (const auto& one : cases) {
        const Documents documents(Chain(one.field, one.first, one.second, "x"));
        // One matcher means exactly one fault, so a repeat from a descendant fails the test.
        EXPECT_THAT(documents.Refused(), ElementsAre(HasSubstr(one.expected)));
        EXPECT_FALSE(documents.game);
    }
}

TEST(Cascade, ModVariablesTransformTheirNamesakes) {
    // x is the value of the namesake in Source: v is 3 there, so {x}*2+x gives 3*2+3 = 9. w has no
    // namesake and keeps 4; same has no value of its own and takes 5.
    Documents documents(
        R"(<Object name="Source"><with.FloatVariable id="v" value="1+2"/><with.FloatVariable id="same" value="5"/></Object>
        <Slow name="A" lifespan="v" multiplier="w" layers="same"><with.ModVariables from="Source"/>
          <with.FloatVariable id="v" value="{x}*2+x"/><with.FloatVariable id="w" value="4"/><with.FloatVariable id="same"/></Slow>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    EXPECT_EQ(documents.Item("A/Slow").Float("lifespan"), 9);
    EXPECT_EQ(documents.Item("A/Slow").Float("multiplier"), 4);
    EXPECT_EQ(documents.Item("A/Slow").Int("layers"), 5);
}

TEST(Cascade, ReferencesTakeTheNearest) {
    // A takes the Glow beside it, with scale 2, before the one at the top with 1. E stands at the
    // top but inherits from A and still gets 2, so an inherited reference is resolved where it was
    // written.
    Documents documents(R"(<Effect name="Glow" scale="1"/>
        <Object name="Near"><Effect name="Glow" scale="2"/><CreateEffectOnSell name="A" effect="Glow"/></Object>
        <CreateEffectOnSell name="B" effect="Near/Glow"/>
        <CreateEffectOnSell name="C" effect="#two"><with.Effect id="one" scale="3"/><with.Effect id="two" scale="4"/></CreateEffectOnSell>
        <CreateEffectOnSell name="D" effect="Effect"><with.Effect scale="5"/></CreateEffectOnSell>
        <CreateEffectOnSell name="E" parent="A"/>)");
    ASSERT_THAT(documents.Refused(), IsEmpty());
    for (const auto& [name, scale] : {std::pair{"A", "2"}, {"B", "2"}, {"C", "4"}, {"D", "5"}, {"E", "2"}})
        EXPECT_EQ(FieldText(*documents.Item(std::string(name) + "/CreateEffectOnSell").Def(), "effectModel.scale"),
                  scale)
            << name;
}

TEST(Cascade, FaultsOfReadingComeAlone) {
    // The last element refers to the unknown Sloww too, but no fault of that kind is expected:
    // references are not looked up once reading has failed.
    const Documents documents(R"(<Sloww/>
        <Slow name="C" lifespam="1"/>
        <Object name="C"/>
        <Filter/>
        <Object position="1 2">words</Object>
        <CreateEffectOnSell effect="Sloww"/>)");
    EXPECT_THAT(documents.Refused(),
                testing::UnorderedElementsAre(HasSubstr("test.xml:1: there is no component or template 'Sloww'"),
                                              HasSubstr("test.xml:2: Slow has no field 'lifespam'"),
                                              HasSubstr("test.xml:3: a sibling is called 'C'"),
                                              HasSubstr("test.xml:4: Filter is a family"),
                                              HasSubstr("test.xml:5: 'position' is three numbers"),
                                              HasSubstr("test.xml:5: text between elements")));
}

TEST(Cascade, FaultsOfWhatWasReadAreAllNamedInOneRun) {
    // The circle of A and B is told once. The Weapon has two faults: True with a capital is
    // refused, and C exists but holds no Emission.
    const Documents documents(R"(<Slow name="A" parent="B"/><Slow name="B" parent="A"/>
        <CreateEffectOnSell effect="Nothing"/>
        <Effect name="Twin"/><Object><Effect name="Twin"/></Object><CreateEffectOnPlace effect="Twin"/>
        <Object name="C"/><Weapon fireWithoutTarget="True" emission="C"/>
        <EffectOnPop/>
        <Effect display="Prefab:Assets/A.prefab"/>
        <Object><with.FloatVariable id="MAX" value="1"/></Object>
        <RoundSet><Round><QuorbGroup/></Round></RoundSet>)");
    EXPECT_THAT(documents.Refused(),
                testing::UnorderedElementsAre(
                    HasSubstr("test.xml:1: Slow is among its own parents"), HasSubstr("there is no Effect 'Nothing'"),
                    HasSubstr("'Twin' could be"), HasSubstr("test.xml:4: Weapon fireWithoutTarget"),
                    HasSubstr("there is no Emission 'C'"), HasSubstr("test.xml:5: EffectOnPop effect"),
                    HasSubstr("test.xml:6: Effect display"), HasSubstr("test.xml:7: 'MAX' is a constant"),
                    HasSubstr("test.xml:8: QuorbGroup needs a quorb or a templateUnit")));
}

}  // namespace
}  // namespace authoring
