/*
 * Fills in the request with which this game creates and searches for lobbies, and judges the
 * lobbies that come back. GetVersionBucket ties it together: its text is sent as clientVersion,
 * stands in the bucket names that AddBucketPrefix builds, and is what CheckCompatible compares
 * first. SetPublicBucket also prepares the callback that widens a search to other device specs.
 * The context is kept by reference and read again by later calls, so it has to outlive the object.
 */
#include "coop/lobby/KavuMatchMakingParameters.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "coop/Wire.h"
#include "models/game/Difficulty.h"
#include "player/GameContext.h"
#include "player/settings/SkuSettings.h"
#include "services/Context.h"
#include "services/Hashes.h"
#include "util/Math.h"

namespace coop {
namespace {

using Parameters = KavuMatchMakingParameters;
using player::GameContext;

constexpr char kClientVersion[] = "clientVersion";

player::Coop SettingsOf(const GameContext& context) { return context.sku.Instance()->settings.coop; }

// Two builds that differ in one bit here would play different matches.
std::string SampleOfArithmetic() {
    using namespace util::Math;
    ByteWriter results;
    for (int i = -40; i <= 40; ++i) {
        // The ratio stays within 40/41 of 0, inside the domain of Asin and Acos, and keeps the
        // base of Pow above 0.5.
        const float ratio = static_cast<float>(i) / 41, angle = static_cast<float>(i) * 0.37f;
        for (const float result : {Sin(angle), Cos(angle), Tan(angle), Asin(ratio), Acos(ratio), Atan2(ratio, 0.3f),
                                   Pow(1.5f + ratio, angle)})
            results.Float(result);
    }
    const Bytes bytes = results.Take();
    return {bytes.begin(), bytes.end()};
}

bool IsOneOf(util::Text name, std::span<const char* const> known) {
    return std::ranges::any_of(known, [name](const char* one) { return name == one; });
}

}  // namespace

Parameters::KavuMatchMakingParameters(const GameContext& context) : context_(context) {
    MaxPlayers = kMostPlayers;
    ExpiresIn = std::chrono::seconds(SettingsOf(context).timerSettings.idleLobbyExpireTime);
    SetParameter(kClientVersion, GetVersionBucket(context));
}

Parameters& Parameters::SetLobbyParameters(const coop::LobbyParameters& parameters) {
    const auto set = [this](const char* key, util::Text value) {
        // A null name leaves its key out of the request.
        if (value) SetParameter(key, value.CString());
    };
    set("Difficulty", parameters.Difficulty);
    set("Map", parameters.Map);
    set("Mode", parameters.Mode);
    set("TrackType", parameters.TrackType);
    set("MaxPlayers", std::to_string(parameters.MaxPlayers));
    set("TypeWhenCreated", parameters.TypeWhenCreated);
    set("GameType", std::to_string(parameters.GameType));
    set("GameSettingsId", parameters.GameSettingsId);
    return *this;
}

Parameters& Parameters::SetPrivateBucket() {
    SetBucket(coop::LobbyParameters::PRIVATE);
    return *this;
}

Parameters& Parameters::SetPublicBucket(std::string_view bucket) {
    SetBucket(GeneratePublicBucketName(context_, bucket));
    const player::QuickMatchSkuSettings quickMatch = SettingsOf(context_).quickMatch;
    if (!quickMatch.matchByDeviceSpec) return *this;

    const std::string spec = GetDeviceSpec(context_);
    SetParameter("CreatorSpec", spec);
    // Shared, as the callback shortens the list: copies of the callback go on taking from the same
    // one.
    const auto wider = std::make_shared<services::Texts>();
    if (const auto* others = quickMatch.compatibleSpecs.Find(spec)) {
        for (const util::Text other : *others)
            wider->push_back(AddDeviceSpecSuffix(AddBucketPrefix(context_, bucket), other));
    }
    // With two compatible specs B and C, the first call adds the bucket that ends in -B, the
    // second the one in -C, and the third returns false, at which FindSeat gives up.
    ExpandSearchBuckets = [wider](services::Texts& buckets) {
        if (wider->empty()) return false;
        buckets.push_back(wider->front());
        wider->erase(wider->begin());
        return true;
    };
    return *this;
}

// A stranger wrote these, and the map's name becomes that of a scene to load.
std::optional<std::string> Parameters::CheckCompatible(const services::LobbyModel& lobby) const {
    if (lobby.MetaData[kClientVersion] != json::Value(GetVersionBucket(context_))) return kClientVersion;
    const auto wanted = coop::LobbyParameters::FromMetadata(lobby.MetaData);
    if (std::ranges::count(context_.maps, wanted.Map, &player::MapListing::id) == 0) return "Map";
    if (!IsOneOf(wanted.Difficulty, models::DifficultyType::allDifficulties)) return "Difficulty";
    if (!IsOneOf(wanted.Mode, models::ModeType::allModes)) return "Mode";
    // A lobby with 4 seats for a match of 3 is refused, while one with fewer seats than the match
    // allows passes.
    if (wanted.MaxPlayers < 2 || wanted.MaxPlayers > kMostPlayers || lobby.MaxPlayers > wanted.MaxPlayers)
        return "MaxPlayers";
    if (wanted.GameType != 0 && wanted.GameType != 1) return "GameType";
    return std::nullopt;
}

std::string Parameters::GetVersionBucket(const GameContext& context) {
    // The set sorts and drops duplicates, so a game 1.2 that lists 1.1 and a game 1.1 that lists
    // 1.2 both get "1.1_1.2".
    std::set<std::string> versions{context.GameVersion()};
    for (const util::Text version : SettingsOf(context).compatibleVersions) versions.emplace(version.View());
    // Game data and arithmetic are hashed together, so a difference in either changes the hash, of
    // which the bucket keeps the first eight digits.
    const std::string rules = services::HashUtilities::HexSha256(context.gameDataHash + SampleOfArithmetic());
    return fmt::format("{}+{:.8}", fmt::join(versions, "_"), rules);
}

std::string Parameters::AddBucketPrefix(const GameContext& context, std::string_view bucket) {
    return fmt::format("{}:{}:{}", context.online.settings.appID, GetVersionBucket(context), bucket);
}

std::string Parameters::GetDeviceSpec(const GameContext& context) { return context.deviceSpec; }

std::string Parameters::AddDeviceSpecSuffix(std::string_view bucketName, std::string_view deviceSpec) {
    return fmt::format("{}-{}", bucketName, deviceSpec);
}

// Has to build names as SetPublicBucket does for the wider ones, or a search for another spec
// would miss the lobbies that games of that spec create.
std::string Parameters::GeneratePublicBucketName(const GameContext& context, std::string_view bucket) {
    const std::string name = AddBucketPrefix(context, bucket);
    return SettingsOf(context).quickMatch.matchByDeviceSpec ? AddDeviceSpecSuffix(name, GetDeviceSpec(context)) : name;
}

}  // namespace coop
