#pragma once

#include <algorithm>
#include <span>
#include <string_view>

// The names and ids by which a match tells things in the game data apart. `content check` holds the documents to them.
namespace models::known {

// Towers that other towers make, and that no ability may pick.
inline constexpr std::string_view kHelperTowers[] = {
    "Sentry",
    "SentryBoom",
    "SentryCrushing",
    "SentryCold",
    "SentryEnergy",
    "SentryParagon",
    "Marine",
    "VevizodavLesserPlane",
    "VevizodavGreaterPlane",
    "VevizodavGreaterPlaneCamo",
};
inline bool IsHelperTower(std::string_view baseId) { return std::ranges::count(kHelperTowers, baseId) > 0; }

// A unit that is stopped has an effect whose id begins with one of these. Late free play shortens them.
inline constexpr const char *kWeakStun = "Stun:Weak", *kStrongStun = "Stun:Strong";

// The Dud shrugs off every effect that has one of these in its id.
inline constexpr std::string_view kMutatorImmunityTags[] = {
    "Slow",       "Knockback",  "Stun", "Ice:Regular", "Ice:Super", "AbsoluteZero:Regular", "Snowstorm:Regular",
    "Permafrost", "ArcticWind",
};
inline bool HasImmunityTag(std::string_view mutatorId) {
    return std::ranges::any_of(kMutatorImmunityTags,
                               [&](std::string_view tag) { return mutatorId.find(tag) != mutatorId.npos; });
}

inline constexpr const char* kMainAttack = "AttackModel_Attack_";
inline constexpr const char* kDivingAttack = "SubmergeAttack";  // part of its name
inline constexpr const char* kFullTrap = "Full";                // the shot that a trap leaves for the player to collect
inline constexpr const char* kWrathfulShot = "Bolt";            // part of its display's name

// A temple that turns dark puts the mark behind the names of the pictures that end like these.
inline constexpr std::string_view kDarkMark = "555";
inline constexpr std::string_view kDarkTurrets[] = {"SunAvatarTurret"};
inline constexpr std::string_view kDarkEffects[] = {"SunAvatarCreateEffect"};
inline constexpr std::string_view kDarkShots[] = {
    "GoldenBlade", "GoldenGlaive", "GoldenHomingMissile", "GoldenSpectreMissile", "BlastSunAvatar", "TrueSunGodBlast",
};
inline bool EndsLikeOneOf(std::string_view name, std::span<const std::string_view> endings) {
    return std::ranges::any_of(endings, [&](std::string_view ending) { return name.ends_with(ending); });
}

}  // namespace models::known
