/*
 * Loads services.json to see whether it can be read, then checks the remote settings twice over:
 * as a tree of nodes, where a fault has its place, and as the parsed SkuSettings, where types and
 * dates are ready to compare. Run fills settings_ and maps_ before the walk over the elements,
 * because the checks in that walk read them. The walk also points events_ at the calendar's node,
 * so CheckCalendar has to come last. Faults go to the session and do not stop the run.
 */
#include <fmt/core.h>

#include <algorithm>
#include <map>

#include "designer/SettingsSource.h"
#include "designer/rules/Rules.h"
#include "engine/xml/FaultKinds.h"
#include "models/game/Difficulty.h"
#include "player/settings/SkuSettings.h"
#include "services/Settings.h"
#include "util/CapturedLog.h"

// That the remote settings name only what the game has, and that their calendar will not run out.
namespace designer {
namespace {

using player::ServerEvent;
using player::ServerEventType;

class SettingsCheck {
public:
    explicit SettingsCheck(Session& session) : session_(session), source_(session.library, session.faults.refused) {}

    void Run() {
        const std::string services = session_.library.Folder() + "/services.json";
        try {
            services::ServicesSettings::Load(services);
        } catch (const std::runtime_error& error) {
            // Cuts the path and the two characters behind it from the message, since the fault
            // names the file already. The message has to begin that way: substr throws
            // std::out_of_range if it is shorter than the cut.
            session_.faults.Refuse({"services.json"}, std::string(error.what()).substr(services.size() + 2));
        }
        // With no settings there is nothing to parse, and settings_ stays null, so none of the
        // checks below may run.
        if (source_.Json().empty()) return;
        const CapturedLog droppedLoot;  // is refused below, with its place
        settings_ = player::SkuSettings::Parse(source_.Json());
        maps_ = session_.Maps();
        ForEachElement(source_.Root(), [&](const Node& node) { CheckElement(node); });
        CheckCalendar();
    }

private:
    // The caller does the lookup and passes its result; the attribute serves to quote the name in
    // the fault. It must therefore be the attribute that holds the name looked up.
    void Need(bool isThere, const Node& node, const char* attribute, const char* what,
              FaultKind kind = FaultKind::unknownName) {
        const std::string_view name = node.Get(attribute);
        if (!isThere) session_.faults.Refuse(node.place, {kind, name, fmt::format("there is no {} '{}'", what, name)});
    }

    void CheckElement(const Node& node) {
        if (node.Find("map")) CheckChallenge(node);
        // CHOSENPRIMARYHERO is accepted although no Tower needs to bear that name.
        if (const std::string* tower = node.Find("tower"))
            Need(*tower == player::DailyChallengeModel::CHOSENPRIMARYHERO || session_.Find("Tower", *tower), node,
                 "tower", "tower");
        for (const char* picture : {"newsPanelImage", "banner"})
            if (node.Find(picture))
                Need(session_.pictures.HasSprite(node.Get(picture)), node, picture, "sprite",
                     FaultKind::unknownPicture);
        // Here "rewards" names a table among those of the races, while in CheckChallenge the
        // attribute of the same name holds the loot itself.
        if (node.Find("newsPanelImage"))
            Need(settings_->gameEvents.races.rewards.Contains(node.Get("rewards")), node, "rewards",
                 "table of rewards");
        if (node.Find("reward")) CheckLoot(session_, node.Get("reward"), node.place);
        if (node.name == "dailyRewards")
            for (const Node& day : node.children) CheckLoot(session_, day.Get("value"), day.place);
        if (node.name == "rotation" || node.name == "rotationAdvanced") CheckRotation(node);
        if (node.name == "events") {
            events_ = &node;
            // Event and node are paired by index, so the parsed list must hold one event for each
            // child, in the same order. Refuse relies on this too.
            for (std::size_t i = 0; i < node.children.size(); ++i) CheckEvent(settings_->events[i], node.children[i]);
        }
    }

    void CheckChallenge(const Node& challenge) {
        Need(maps_.contains(challenge.Get("map")), challenge, "map", "map");
        Need(session_.Find("Difficulty", challenge.Get("difficulty")), challenge, "difficulty", "difficulty");
        Need(std::ranges::count(ModeType::allModes, challenge.Get("mode")) > 0, challenge, "mode", "mode");
        // Rewards are optional here; CheckRotation demands them of the challenges in a rotation.
        if (challenge.Find("rewards")) CheckLoot(session_, challenge.Get("rewards"), challenge.place);
    }

    // A win is remembered by the id.
    void CheckRotation(const Node& rotation) {
        std::set<std::string_view> ids;
        for (const Node& challenge : rotation.children) {
            // insert reports false for an id that is in the set, so the first challenge with an id
            // passes and later ones are refused.
            if (!ids.insert(challenge.Get("id")).second)
                session_.faults.Refuse(challenge.place, "another challenge of the rotation has this id");
            if (!challenge.Find("rewards")) session_.faults.Refuse(challenge.place, "a daily challenge needs rewards");
        }
    }

    void CheckEvent(const ServerEvent& event, const Node& node) {
        const player::GameEvents& known = settings_->gameEvents;
        // An event without children stands in for its own metadata, so that a missing id still has
        // a place to be reported at.
        const Node& metadata = node.children.empty() ? node : node.children.front();
        Need(event.eventType != ServerEventType::NotSet, node, "type", "type of event");
        if (event.eventType == ServerEventType::Race)
            Need(known.races.GetRaceForId(event.metadata.id), metadata, "id", "race");
        if (event.eventType == ServerEventType::CoopChallenge)
            Need(known.coopChallenges.Contains(event.metadata.id), metadata, "id", "co-op challenge");
    }

    // ---- the calendar -----------------------------------------------------------------------------------------------

    // At the rule from which the event comes.
    void Refuse(const ServerEvent* event, const std::string& what) {
        // The pointer's distance from the start of the list is the index of the node: the event at
        // data() + 3 comes from children[3]. The event must lie in settings_->events itself; a
        // copy would give a meaningless index.
        session_.faults.Refuse(events_->children[event - settings_->events.data()].place, what);
    }

    // The game takes the first event of a type that is running, so a second one would never be seen.
    void CheckCalendar() {
        std::map<ServerEventType, std::vector<const ServerEvent*>> byType;
        for (const ServerEvent& event : settings_->events) byType[event.eventType].push_back(&event);
        for (auto& [type, events] : byType) {
            // Events with the same start keep the order of the file, so the one written later gets
            // the blame.
            std::ranges::stable_sort(events, {}, &ServerEvent::start);
            // An event that ends at the very moment the next begins counts as a clash. Neighbours
            // are enough to compare once sorted, and the first clash of a type is the one
            // reported. News banners may overlap.
            const auto clash = std::ranges::adjacent_find(events, [](auto* a, auto* b) { return a->end >= b->start; });
            if (clash != events.end() && type != ServerEventType::NewsBanner)
                Refuse(clash[1],
                       fmt::format("{} is not over when {} begins", clash[0]->id.View(), clash[1]->id.View()));
        }
        // These calls need the lists sorted by start, as the loop above leaves them. A type
        // without events gets an empty list from the brackets and is refused for ending too soon.
        CheckRegular(byType[ServerEventType::Race], "race", 7);
        CheckRegular(byType[ServerEventType::CoopChallenge], "co-op challenge", 7);
        CheckRegular(byType[ServerEventType::Collect], "collection event", 31);
    }

    // Moves the covered day forward from today, event by event. With a limit of 7, if the cover
    // ends on day 10, a start on day 17 passes and one on day 18 is refused. The first gap ends
    // the check.
    void CheckRegular(const std::vector<const ServerEvent*>& events, const char* what, int longestWaitDays) {
        constexpr int kLeastYearsLeft = 5;
        const DateTime today = session_.today.Date();
        DateTime covered = today;
        for (const ServerEvent* event : events) {
            if (event->startDate - covered > TimeSpan::FromDays(longestWaitDays))
                return Refuse(event, fmt::format("there is no {} for over {} days before {}", what, longestWaitDays,
                                                 event->id.View()));
            // The maximum keeps past events, or a short one within a longer one, from moving the
            // covered day back.
            covered = std::max(covered, event->endDate);
        }
        if (covered - today < TimeSpan::FromDays(kLeastYearsLeft * 365))
            session_.faults.Refuse(events_->place,
                                   fmt::format("the last {} is less than {} years away", what, kLeastYearsLeft));
    }

    Session& session_;
    SettingsSource source_;
    std::shared_ptr<player::SkuSettings> settings_;
    std::set<std::string, std::less<>> maps_;
    // Starts at the root so that a calendar without an events node can still be refused at some
    // place. It must stay declared after source_, which its initializer uses.
    const Node* events_ = &source_.Root();  // those of the calendar, one by one
};

}  // namespace

void CheckSettings(Session& session) { SettingsCheck(session).Run(); }

}  // namespace designer
