/*
 * Turns the <state> elements of a document into a StateTable, and gives the easing curves by which
 * its keys are blended. ReadValue looks up each named <states> element and passes its children to
 * StateTable::Read, which sends each attribute to a setting or, failing that, to ReadChannel as
 * something to pose. The readers throw BadValue, and ForAttributes catches it for each attribute
 * and records it as a fault, so one bad attribute does not keep the others from being read. Tracks
 * name their objects by index into the table's one list of targets.
 */
#include "engine/animation/States.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/objects/Describe.h"
#include "engine/xml/FaultKinds.h"

namespace engine {

ENUM_NAMES(Ease, smooth, linear, in, out, back)
ENUM_NAMES(Channel, x, y, z, turn, yaw, pitch, scaleX, scaleY, alpha, colour, sprite, active)

namespace {

template <class T>
std::vector<T> ReadKeys(Reading& in, std::string_view text) {
    std::vector<T> keys;
    for (const std::string_view word : SplitList(text, false)) {
        T key{};
        ReadValue(in, word, key);
        keys.push_back(key);
    }
    // Along with the check of the numbers in ReadTrack, this ensures that a track which is kept
    // has at least one key.
    if (keys.empty()) throw BadValue("a list of keys");
    return keys;
}

// Takes the text by value, because the percent signs are cut out of its own copy before the
// numbers are read.
Track ReadTrack(Reading& in, int target, Channel channel, std::string text) {
    Track track{target, channel};
    if (channel == Channel::colour) track.colors = ReadKeys<Color>(in, text);
    else if (channel == Channel::sprite) track.sprites = ReadKeys<const Sprite*>(in, text);
    else if (channel == Channel::active) track.flags = ReadKeys<bool>(in, text);
    else {
        // Relies on x and y standing first in Channel. One '%' counts for the whole track: "0
        // 100%" becomes "0 100" with both keys as shares. For other channels the sign stays in the
        // text.
        track.isShareOfSize = channel <= Channel::y && std::erase(text, '%') > 0;
        ReadValue(in, text, track.numbers);
        if (track.numbers.keys.empty()) throw BadValue("a list of keys");
    }
    return track;
}

void ReadChannel(Reading& in, int target, const xml::Attribute& attribute, AnimationState& state) {
    if (attribute.name == "scale") {
        // One attribute gives two tracks with the same keys, so that the axes remain separate
        // channels.
        for (const Channel axis : {Channel::scaleX, Channel::scaleY})
            state.tracks.push_back(ReadTrack(in, target, axis, attribute.value));
        return;
    }
    Channel channel;
    // Only the name is tried here, so that an unknown attribute is reported as such, while a bad
    // value of a known channel keeps its own message.
    try {
        ReadValue(in, attribute.name, channel);
    } catch (const BadValue&) { throw BadValue("for anything that a state has or can pose", xml::FaultKind::plain); }
    state.tracks.push_back(ReadTrack(in, target, channel, attribute.value));
}

// "Trigger", "Flag=true" or "Index=1 3".
void ReadCondition(Reading& in, std::string_view text, AnimationState& state) {
    const std::size_t equals = text.find('=');
    state.parameter = text.substr(0, equals);
    // Without '=' the values stay empty, which marks the parameter as a trigger.
    if (equals == text.npos) return;
    const std::string_view values = text.substr(equals + 1);
    // A bool is kept as 1 or 0, as Animator::SetBool stores it: "Flag=true" gives {1}, "Index=1 3"
    // gives {1, 3}.
    if (values == "true" || values == "false") state.values = {values == "true"};
    else state.values = ReadKeys<int>(in, values);
}

template <class Read>
void ForAttributes(const xml::Node& node, Reading& in, const Read& read) {
    for (const xml::Attribute& attribute : node.attributes) {
        try {
            read(attribute);
        } catch (const BadValue& wanted) { in.faults.Add(node.place, wanted.In(attribute.name, attribute.value)); }
    }
}

int TargetIndex(std::vector<StateTable::Target>& targets, std::string_view path) {
    const bool isOptional = path.ends_with('?');
    // Cut off before the search, so that "Arm?" and "Arm" share one target. Removes one character
    // or none, as the bool counts as 1 or 0.
    path.remove_suffix(isOptional);
    const auto found = std::ranges::find(targets, path, &StateTable::Target::path);
    if (found != targets.end()) return static_cast<int>(found - targets.begin());
    targets.push_back({std::string(path), isOptional});
    return static_cast<int>(targets.size()) - 1;
}

// Looks through all children before going deeper, so a table directly below `parent` is found
// before one nested in an earlier sibling.
const xml::Node* FindTable(const xml::Node& parent, std::string_view name) {
    for (const xml::Node& node : parent.children) {
        if (node.name == "states" && node.Get("name") == name) return &node;
    }
    for (const xml::Node& node : parent.children) {
        if (const xml::Node* found = FindTable(node, name)) return found;
    }
    return nullptr;
}

}  // namespace

// The first of several states with the same name is found. The pointer leads into `states` and
// would not survive the growth of that vector.
const AnimationState* StateTable::Find(std::string_view name) const {
    const auto found = std::ranges::find_if(states, [&](const AnimationState& state) { return state.name == name; });
    return found == states.end() ? nullptr : &*found;
}

void StateTable::Read(const xml::Node& node, Reading& in) {
    if (node.name != "state") return in.faults.Add(node.place, "only <state> can stand here");
    AnimationState& state = states.emplace_back();
    ForAttributes(node, in, [&](const xml::Attribute& attribute) {
        const auto& [name, text] = attribute;
        if (name == "name") state.name = text;
        else if (name == "when") ReadCondition(in, text, state);
        else if (name == "next") state.next = text;
        else if (name == "seconds") {
            ReadValue(in, text, state.seconds);
            if (state.seconds < 0) throw BadValue("a time of 0 or more");
        } else if (name == "loop") ReadValue(in, text, state.loops);
        else if (name == "ease") ReadValue(in, text, state.ease);
        else if (name == "begin") ReadValue(in, text, state.begin);
        else if (name == "end") ReadValue(in, text, state.end);
        else ReadChannel(in, TargetIndex(targets, ""), attribute, state);
    });
    for (const xml::Node& child : node.children) {
        if (child.name == "pose") {
            const int target = TargetIndex(targets, child.Get("of"));
            ForAttributes(child, in, [&](const xml::Attribute& attribute) {
                if (attribute.name != "of") ReadChannel(in, target, attribute, state);
            });
        } else if (child.name == "event") {
            // An event without `at` keeps 0, the start of the state, as the new element is zeroed.
            AnimationState::Event& event = state.events.emplace_back();
            ForAttributes(child, in, [&](const xml::Attribute& attribute) {
                if (attribute.name == "at") ReadValue(in, attribute.value, event.at);
                else if (attribute.name == "do") ReadValue(in, attribute.value, event.action);
                else throw BadValue("for anything that an event has");
            });
        } else {
            in.faults.Add(child.place, "only <pose> and <event> can stand here");
        }
    }
}

void ReadValue(Reading& in, std::string_view names, std::shared_ptr<const StateTable>& table) {
    // All named tables are read into one, so their states share a single list of targets. `table`
    // is replaced only at the end; an unknown name throws before that and leaves it as it was.
    const auto read = std::make_shared<StateTable>();
    for (const std::string_view name : xml::Words(names)) {
        const xml::Node* node = FindTable(in.document, name);
        if (!node)
            throw BadValue(fmt::format("a list of tables of states: there is no '{}'", name),
                           xml::FaultKind::unknownObject);
        for (const xml::Node& state : node->children) read->Read(state, in);
    }
    table = read;
}

float Eased(Ease ease, float share) {
    const float left = 1 - share;
    switch (ease) {
        case Ease::smooth: return share * share * (3 - 2 * share);
        case Ease::linear: break;
        case Ease::in: return share * share;
        case Ease::out: return 1 - left * left * left;
        // Starts at 0, passes 1 at a share of about 0.43 and comes back to it at the end: a share
        // of 0.5 gives 1 - 0.25 * (1.15 - 1.3) = 1.0375.
        case Ease::back: return 1 - left * left * (2.3f * left - 1.3f);  // overshoots by 6 %
    }
    return share;
}

}  // namespace engine
