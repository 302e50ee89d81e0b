#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/xml/Library.h"

namespace engine::xml {
namespace {

// What the document comes to, or its faults.
std::string Expanded(const std::string& body) {
    Library library("");
    library.Add("ui/common.xml", R"x(<document>
        <style name="Body" size="48" colour="ink"/>
        <style name="Big" style="Body" size="60"/>
        <template name="Card" w="3" h="$(w)" icon="?" click="">
          <A box="w$(w) h$(h)" click="$(click)"><B sprite="$(icon)"><slot/></B><slot name="foot"><none/></slot></A>
        </template></document>)x");
    library.Add("ui/loop.xml", "<document><include file='loop.xml'/></document>");
    library.Add("a.xml", "<d><include file='ui/common.xml'/><include file='ui/common.xml'/>\n" + body + "</d>");
    Faults faults;
    std::string text = ToString(library.Expand("a.xml", faults));
    if (!faults.IsEmpty()) text.clear();
    for (const std::string& line : faults.Lines()) text += line + ";";
    std::ranges::replace(text, '"', '\'');
    return text;
}

TEST(Xml, WritesOutWhatDocumentsSayInShort) {
    const std::pair<const char*, const char*> cases[] = {
        {"<L style='Big' colour='red'/>", "<L colour='red' size='60'/>"},
        {"<g style='fill:red'><style>a &lt; b</style></g>", "<g style='fill:red'><style>a &lt; b</style></g>"},
        {"<Card icon='x' name='n'/>", "<A box='w3 h3' name='n'><B sprite='x'/><none/></A>"},
        {"<Card icon='x' w='5' click='go'><with.C/><D/><E slot='foot'/></Card>",
         "<A box='w5 h5' click='go'><B sprite='x'><D/></B><E/><with.C/></A>"},
        {"<repeat i='1..2 7' x='a b c'><P n='$(i)$(x)'/></repeat><repeat i=''><Q/></repeat>",
         "<P n='1a'/><P n='2b'/><P n='7c'/>"},
        {"<template name='L'><L a='1'/></template><L b='2'><L/></L>", "<L a='1' b='2'><L a='1'/></L>"},
        {"<template name='T'><Card icon='$(name)'><slot/></Card></template><T name='t'><D/></T>",
         "<A box='w3 h3' name='t'><B sprite='t'><D/></B><none/></A>"},
        {"<template name='T'><Card w='1'/></template><T icon='i' w='2' tag='t'/>",
         "<A box='w2 h2' tag='t'><B sprite='i'/><none/></A>"},
    };
    for (const auto& [body, expected] : cases) EXPECT_EQ(Expanded(body), "<d>" + std::string(expected) + "</d>");
}

TEST(Xml, NamesEveryFaultWithItsPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"<Card/>\n<L style='Bold'/>", "a.xml:2: Card needs 'icon';a.xml:3: there is no style 'Bold';"},
        {"<template name='T'><L a='$(b)'/></template>\n<T/>",
         "a.xml:2: there is no parameter 'b': a <template> or <repeat> around this has to give it (used at a.xml:3);"},
        {"<template name='Card'/>", "a.xml:2: the template 'Card' is already defined at ui/common.xml:4;"},
        {"<include file='ui/loop.xml'/>", "ui/loop.xml:1: 'loop.xml' includes itself;"},
        {"<repeat a='1' b='1 2'/>", "a.xml:2: the lists of a repeat differ in length: 1 in 'a', 2 in 'b';"},
        {"\n<L>", "a.xml:3: </d> stands where <L> of line 3 ends;"},
    };
    for (const auto& [body, expected] : cases) EXPECT_EQ(Expanded(body), expected);
}

}  // namespace
}  // namespace engine::xml
