/*
 * Judges the elements of the scene documents by their attributes and children, without making any
 * objects. CheckControls leaves out the showcase and hands elements to the helpers: some by the
 * element's name, while the checks of dialogs and values get every element and decide themselves.
 * Faults are told at once, except for labels without a font, which wait until the last document is
 * read.
 */
#include <fmt/core.h>

#include <algorithm>

#include "designer/Checks.h"
#include "designer/Sources.h"
#include "engine/draw/Color.h"
#include "engine/objects/Component.h"
#include "engine/ui/Controls.h"
#include "engine/xml/FaultKinds.h"

// What loads and looks right, and yet a player could not use it.
namespace designer {
namespace {

using engine::xml::Node;

void CheckHeader(Faults& faults, const Node& panel) {
    // The attributes have other names here than in the advice: backClicked is told as back=, and
    // showChangeHeroButton as hero=.
    if (panel.Get("backClicked").empty() && panel.Get("showBackButton") != "false")
        faults.Refuse(panel.place,
                      "this screen has no way back: write back=\"UiScreen.CloseAndTransitionTo(HomeScreen)\", or "
                      "showBack=\"false\"");
    // The two sides are equal exactly when one of the pair is missing: shown without a click gives
    // true == true, and a click without being shown gives false == false.
    if ((panel.Get("showChangeHeroButton") == "true") == panel.Get("changeHeroClicked").empty())
        faults.Refuse(panel.place,
                      "hero=\"true\" shows the hero, and changeHero= is what a click on him does: neither works alone");
}

// Made of the template Dialog. With something to choose or to type, one button is not enough.
void CheckDialog(Faults& faults, const Node& dialog) {
    // A direct child named sheet is what makes an element a dialog here, whatever its own name is.
    const auto isSheet = [](const Node& child) { return child.Get("name") == "sheet"; };
    if (std::ranges::none_of(dialog.children, isSheet)) return;
    const bool isOfTemplate = std::ranges::count(dialog.children, "with.DialogKeys", &Node::name) > 0;
    // In the template's box, a word that begins with w or h would set a size, which is to come
    // from width= and height= instead.
    for (const std::string_view word : engine::xml::Words(dialog.Get("box")))
        if (isOfTemplate && (word[0] == 'w' || word[0] == 'h'))
            faults.Refuse(dialog.place, "a Dialog takes its size from width= and height=, and not from its box");
    int buttons = 0, choices = 0;
    ForEachElement(dialog, [&](const Node& node) {
        const engine::ComponentClass* type = engine::ComponentClass::Find(ClassIn(node.name));
        if (!type || !type->IsA(engine::Control::componentClass)) return;
        ++(type->IsA(engine::Button::componentClass) ? buttons : choices);
    });
    // No button is refused, and so is one button beside another control, since it could only
    // accept what was chosen. One button alone passes, as for a mere message, and so do two with
    // any number of choices.
    if (buttons == 0 || (buttons == 1 && choices > 0))
        faults.Refuse(dialog.place,
                      {FaultKind::noWayOut, "",
                       "nobody can leave this dialog with all as it was: add <TextButton slot=\"buttons\" "
                       "name=\"Cancel\" key=\"Cancel\" click=…/>"});
}

// It would be an empty ribbon. A class may fill it in, which then refers to it.
void CheckDialogHeading(Faults& faults, const Node& dialog, const Node& document) {
    const auto findNamed = [](const Node& parent, std::string_view name) {
        const auto found =
            std::ranges::find_if(parent.children, [&](const Node& child) { return child.Get("name") == name; });
        return found == parent.children.end() ? nullptr : &*found;
    };
    // Follows sheet, heading and text through direct children. Where a step is missing the rest
    // stays null, and a dialog without such a heading is passed over.
    const Node *sheet = findNamed(dialog, "sheet"), *heading = sheet ? findNamed(*sheet, "heading") : nullptr,
               *label = heading ? findNamed(*heading, "text") : nullptr;
    if (!label || label->Find("key") || label->Find("text")) return;
    bool isFilledIn = false;
    ForEachElement(document, [&](const Node& node) {
        // An attribute whose value ends in this path counts as a class that will write the
        // heading. The whole document is searched, as that class may stand outside the dialog.
        for (const auto& [name, value] : node.attributes) isFilledIn |= value.ends_with("heading/text");
    });
    if (!isFilledIn) faults.Refuse(dialog.place, "the heading of this dialog is empty: give it a key=");
}

void CheckList(Faults& faults, const Node& view) {
    for (const Node& child : view.children) {
        // Only direct children are the list that scrolls; a Column deeper inside may have a size
        // of its own.
        const bool isList = child.name == "Column" || child.name == "Row" || child.name == "Grid";
        if (isList && child.Get("fit") != "true")
            faults.Refuse(child.place, "a list that scrolls needs fit=\"true\": it is as long as its lines");
    }
}

void CheckValues(Faults& faults, const Node& node) {
    for (const auto& [name, value] : node.attributes) {
        if (value.empty())
            faults.Refuse(node.place,
                          fmt::format("{}=\"\" says nothing: give it a value, or leave it out", name.View()));
        if (name == "gap" && value.starts_with('-'))
            faults.Refuse(node.place, "with a gap below 0 they lie over each other");
        // A value that can be read as hex is a colour written out instead of named. Only the part
        // before the first space is tried, and without a space find gives npos, so that substr
        // keeps the whole value.
        if (engine::Color::FromHex(value.substr(0, value.find(' '))))
            faults.Refuse(node.place, {FaultKind::unknownColour, value,
                                       fmt::format("{}: '{}' is not a colour of the palette", name.View(), value)});
    }
}

}  // namespace

void CheckControls(Session& session) {
    Faults& faults = session.faults;
    std::vector<Place> unstyled;
    bool hasStyles = false;
    for (const auto& [file, document] : session.Documents("scenes")) {
        if (file.starts_with(kShowcase)) continue;
        ForEachElement(document, [&](const Node& node) {
            if (node.name == "with.CommonPanel") CheckHeader(faults, node);
            if (node.name == "ScrollView") CheckList(faults, node);
            if (node.name == "Grid" && node.Get("cell").empty())
                faults.Refuse(node.place, "a Grid needs the size of its cells: cell=\"600 400\"");
            // It is not refused yet, as a label with a font may come in a later document.
            if (node.name == "Label" && !node.Find("font")) unstyled.push_back(node.place);
            hasStyles |= node.name == "Label" && node.Find("font");
            CheckDialog(faults, node);
            CheckDialogHeading(faults, node, document);
            CheckValues(faults, node);
        });
    }
    // If no label in these documents has a font, none is refused. Otherwise the loop goes over a
    // copy of the list, which lives until the loop ends.
    for (const Place& place : hasStyles ? unstyled : std::vector<Place>())
        faults.Refuse(place,
                      {FaultKind::unstyled, "", "a Label needs a style, like style=\"Lead\": ui/styles.xml has them"});
}

}  // namespace designer
