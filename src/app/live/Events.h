#pragma once

#include <memory>
#include <string>

#include "app/Names.h"
#include "util/DateTime.h"

namespace player {
struct Race;
struct ServerEvent;
}  // namespace player

// What several screens of the events have in common.
namespace app {

class UiScreen;

// Null without an event, and for a race that the settings do not have. It keeps those settings alive.
std::shared_ptr<const player::Race> RaceOf(const player::ServerEvent* event);
util::TimeSpan RaceGraceTime();  // after its end, for the results of those who are still under way

util::TimeSpan TimeUntil(util::DateTime time);  // by the server's clock
std::string CountdownText(util::TimeSpan left);

void CloseAndReturnTo(Text from, UiScreen& closing);  // the hub for "GameEventsScreen", else home

std::string DailyDateText();                 // 2030-01-04, by the clock of the daily challenges
std::string ClockText(util::TimeSpan span);  // 01:02:03, without whole days

}  // namespace app
