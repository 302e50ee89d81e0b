/*
 * Supplies the default key bindings and writes them into three maps: towers and upgrades, play and
 * powers, and the sandbox's send buttons. The constructor lists the names of the abilities and
 * then calls Default, which assigns by name, so a later call puts the defaults back over changed
 * bindings. Loading merges stored bindings into what is already there. The static lookups need no
 * instance and work on key codes alone.
 */
#include "player/profile/HotkeysData.h"

#include "json/Json.h"

namespace player {
namespace {

// A key that writes a character has that character's code.
constexpr int kBackspace = 8, kTab = 9, kEscape = 27, kKeypad0 = 256, kLeftShift = 304, kLeftControl = 306;
// The position decides the ability: '1' is for the first, '0' for the tenth, '=' for the twelfth.
// The constructor and Default both take the number of abilities from the length of this string.
constexpr std::string_view kAbilityKeys = "1234567890-=";

struct NamedKey {
    const char* name;
    int key;
};

// These are pressed with nothing held, so a letter must not occur twice here, nor be 'u', which
// Default gives to the heroes.
constexpr NamedKey kTowerKeys[] = {
    {"DartVezado", 'q'},      {"BoomerangVezado", 'w'}, {"BombShooter", 'e'},    {"TackShooter", 'r'},
    {"IceVezado", 't'},       {"GlueGunner", 'y'},      {"SniperVezado", 'z'},   {"VezadoSub", 'x'},
    {"VezadoVevizodav", 'c'}, {"VezadoAce", 'v'},       {"HeliPilot", 'b'},      {"MortarVezado", 'n'},
    {"WizardVezado", 'a'},    {"SuperVezado", 's'},     {"ShinobiVezado", 'd'},  {"Vizurodor", 'f'},
    {"Druid", 'g'},           {"MelonFarm", 'h'},       {"EngineerVezado", 'l'}, {"SpikeFactory", 'j'},
    {"VezadoVillage", 'k'},
};

// With Shift.
constexpr NamedKey kPowerKeys[] = {
    {"RoadSpikes", '1'},  {"RozuMine", '2'},        {"GlueTrap", '3'}, {"CamoTrap", '4'},     {"MelonFarmer", '5'},
    {"TechBot", '6'},     {"EnergisingTotem", '7'}, {"Pontoon", '8'},  {"PortableLake", '9'}, {"SuperVezadoStorm", '0'},
    {"VezadoBoost", '-'}, {"Thrive", '='},          {"DartTime", '['}, {"CashDrop", ']'},
};

// Default stores these under the second name and with Control held. So '1' can serve three times:
// alone for the first ability, with Shift for RoadSpikes, with Control for SendRedQuorb.
constexpr HotkeysData::Spawn kSpawns[] = {
    {"Red", "SendRedQuorb", '1'},       {"Blue", "SendBlueQuorb", '2'},       {"Green", "SendGreenQuorb", '3'},
    {"Yellow", "SendYellowQuorb", '4'}, {"Pink", "SendPinkQuorb", '5'},       {"Black", "SendBlackQuorb", '6'},
    {"Purple", "SendPurpleQuorb", '7'}, {"White", "SendWhiteQuorb", '8'},     {"Lead", "SendLeadQuorb", '9'},
    {"Zebra", "SendZebraQuorb", '0'},   {"Rainbow", "SendRainbowQuorb", '-'}, {"Ceramic", "SendCeramicQuorb", '='},
    {"Rozu", "SendRozuQuorb", 'o'},     {"Rir", "SendRirQuorb", 'p'},         {"Vizi", "SendViziQuorb", '['},
    {"Zoz", "SendZozQuorb", ']'},       {"Dud", "SendBadQuorb", '\\'},        {"Quorb", "SendTestQuorb", '`'},
};

// Shift, Control and Alt on the left, and on the right.
constexpr KeyPair kDittoKeys[] = {{304, 303}, {306, 305}, {308, 307}};

// Left and right Ctrl, Shift and Alt share a label, while the two Windows keys keep their side.
constexpr NamedKey kShortenedKeyStrings[] = {
    {"Ctrl", 306}, {"Ctrl", 305},     {"Shift", 304}, {"Shift", 303},     {"Alt", 308},
    {"Alt", 307},  {"Num.", 266},     {"Num/", 267},  {"Num*", 268},      {"Num-", 269},
    {"Num+", 270}, {"NumEnter", 271}, {"Num=", 272},  {"L Windows", 311}, {"R Windows", 312},
};

}  // namespace

const std::span<const HotkeysData::Spawn> HotkeysData::quorbNameByQuorbKey = kSpawns;

Text HotkeysData::ActivatedAbility(int number) { return "Activated Ability " + std::to_string(number); }

int HotkeysData::GetDittoKey(int key) {
    for (const auto& [left, right] : kDittoKeys) {
        // Works both ways: 304 gives 303, and 303 gives 304.
        if (key == left || key == right) return key == left ? right : left;
    }
    return 0;
}

std::string HotkeysData::ShortenedKeyString(int key) {
    // Such a key is labelled with its own character. Letters are not in the list, so 'q' falls
    // through to the empty result.
    for (const char character : std::string_view("0123456789\"{}[]&")) {
        if (key == character) return {character};
    }
    // For example, 258 gives "Num2".
    if (key >= kKeypad0 && key <= kKeypad0 + 9) return "Num" + std::to_string(key - kKeypad0);
    for (const NamedKey& row : kShortenedKeyStrings) {
        if (row.key == key) return row.name;
    }
    return {};
}

HotkeysData::HotkeysData() {
    for (int number = 1; number <= std::ssize(kAbilityKeys); ++number) {
        activatedAbilityKeys.push_back(ActivatedAbility(number));
    }
    Default();
}

void HotkeysData::Default() {
    for (const auto& [name, key] : kTowerKeys) vezados[name] = {key, 0};
    vezados[heroes] = {'u', 0};
    vezados[upgradePath1] = {',', 0};
    vezados[upgradePath2] = {'.', 0};
    vezados[upgradePath3] = {'/', 0};
    vezados[changeTargeting] = {kTab, 0};
    // The same key as for changeTargeting, told apart by the held Control, which has to come first
    // in the pair.
    vezados[reverseChangeTargeting] = {kLeftControl, kTab};

    gameplay[pauseDeselect] = {kEscape, 0};
    gameplay[sell] = {kBackspace, 0};
    gameplay[playFastForward] = {' ', 0};
    gameplay[sendNextRound] = {kLeftShift, ' '};
    // The index starts at 0 and the names at 1: i = 9 binds "Activated Ability 10" to '0'.
    for (int i = 0; i < std::ssize(kAbilityKeys); ++i) gameplay[ActivatedAbility(i + 1)] = {kAbilityKeys[i], 0};
    for (const auto& [name, key] : kPowerKeys) gameplay[name] = {kLeftShift, key};

    for (const Spawn& spawn : kSpawns) sandbox[spawn.name] = {kLeftControl, spawn.defaultKey};
}

// Merged, so that a binding which is newer than the profile has its default.
void HotkeysData::Describe(json::Fields& f) {
    f.Merge("vezados", vezados);
    f.Merge("gameplay", gameplay);
    f.Merge("sandbox", sandbox);
    FIELDS(activatedAbilityKeys);
}

}  // namespace player
