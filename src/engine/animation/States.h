#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Color.h"
#include "engine/objects/Values.h"

namespace engine {

class Reading;
struct Sprite;
namespace xml {
struct Node;
}

// What an animation can change. The channels before `colour` are numbers, which change the place, turn, size and
// opacity that code and layout have given the object. The others replace what the object had.
enum class Channel : std::uint8_t { x, y, z, turn, yaw, pitch, scaleX, scaleY, alpha, colour, sprite, active };
inline constexpr int kPoseChannels = static_cast<int>(Channel::colour);

enum class Ease : std::uint8_t { smooth, linear, in, out, back };

// How one channel of one object changes during a state. Times run from 0 to 1. If there is only one key, the channel
// goes there from the value that it has.
struct Track {
    int target;  // in its table's targets
    Channel channel;
    Curve numbers;
    bool isShareOfSize = false;  // y="100%" is the object's own height
    std::vector<Color> colors;
    std::vector<const Sprite*> sprites;
    std::vector<bool> flags;
};

// A state of an animator, and the clip that it plays.
struct AnimationState {
    struct Event {
        float at;  // 0 to 1
        Action action;
    };

    util::Text name;
    util::Text parameter;     // starts it, if there is one
    std::vector<int> values;  // of the parameter that start it; none for a trigger
    util::Text next;
    float seconds = 0;
    bool loops = false;
    Ease ease = Ease::smooth;  // from each key to the next
    std::vector<Track> tracks;
    std::vector<Event> events;
    Action begin, end;
};

//     <states name="Popup">
//       <state name="In" when="PopupScaleIn" seconds="0.18" scale="0.85 1.06 1" alpha="0 1 1"/>
//       <state name="Shown" when="Visible=1" seconds="0.2" ease="back" y="0" next="Idle">
//         <pose of="Arm" turn="0 50 0"/><event at="0.5" do="Chest.Opened"/>
//       </state>
//     </states>
//
// The first state plays from the start if it has no `when`. `of="Arm?"`: the object may be missing.
struct StateTable {
    struct Target {
        std::string path;  // empty: the animator's own object
        bool isOptional;
    };
    std::vector<Target> targets;
    std::vector<AnimationState> states;

    const AnimationState* Find(std::string_view name) const;
    void Read(const xml::Node& state, Reading& in);
};

// By the name of a <states> element of the document; several names give the states of all.
void ReadValue(Reading& in, std::string_view names, std::shared_ptr<const StateTable>& table);

float Eased(Ease ease, float share);

}  // namespace engine
