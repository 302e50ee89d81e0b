#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "designer/SettingsSource.h"
#include "designer/rules/Rules.h"
#include "player/settings/SkuSettings.h"

namespace designer {
namespace {

using player::ServerEventType;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

std::string Document(const std::string& elements) { return "<document>" + elements + "</document>"; }

std::string JsonOf(const std::string& elements, engine::xml::Faults& faults) {
    engine::xml::Library library("content");
    library.Add(kSettingsFile, Document(elements));
    return SettingsSource(library, faults).Json();
}

TEST(SettingsSource, WritesWhatIsStatedInTheTypesOfTheRecords) {
    engine::xml::Faults faults;
    EXPECT_EQ(JsonOf(R"(<versions current="1.0" popupIntervalDays="3"/>
                        <settings coopEnabled="true"><newMapIcon><x key="Mill Pond" value="true"/></newMapIcon></settings>
                        <gameEvents>
                          <dailyRewards><item value="VezadoMoney:5"/></dailyRewards>
                          <collection crateProgressTiers="[-1, 9]"/>
                        </gameEvents>)",
                     faults),
              R"({"versions":{"current":"1.0","popupIntervalDays":3},)"
              R"("settings":{"coopEnabled":true,"newMapIcon":{"Mill Pond":true}},)"
              R"("gameEvents":{"dailyRewards":["VezadoMoney:5"],"collection":{"crateProgressTiers":[-1,9]}}})");
}

TEST(SettingsSource, RulesGiveNumberedEventsThatTakeTurns) {
    engine::xml::Faults faults;
    const auto settings = player::SkuSettings::Parse(JsonOf(R"(<calendar until="2031-02-01">
        <Rule id="week" type="raceEvent" first="2031-01-17T08:00" everyDays="7" days="4"><turn id="a"/><turn id="b"/></Rule>
        <Rule id="month" type="holidaySkin" first="2030-11-28" everyMonths="1" days="1"><turn skin="easter"/></Rule>
      </calendar>)",
                                                            faults));
    std::vector<std::string> events;
    for (const player::ServerEvent& event : settings->events) {
        const Text turn = event.metadata.id ? event.metadata.id : event.metadata.skin;
        events.push_back(std::string(event.id + " " + turn + " " + event.startDate.ToString().substr(0, 13)));
    }
    EXPECT_THAT(events, ElementsAre("week-0000 a 2031-01-17T08", "week-0001 b 2031-01-24T08",
                                    "week-0002 a 2031-01-31T08", "month-0000 easter 2030-11-28T00",
                                    "month-0001 easter 2030-12-28T00", "month-0002 easter 2031-01-28T00"));
    EXPECT_EQ(settings->events[0].end - settings->events[0].start, 4 * 86'400'000 - 1);
}

TEST(SettingsCheck, NamesWhatIsWrong) {
    const auto races = [](const char* until, const char* period) {
        return std::string("<calendar until='") + until +
               "'><Rule id='r' type='raceEvent' first='2020-01-03' days='4' " + period +
               "><turn id='x'/></Rule></calendar>";
    };
    const auto daily = [](const char* challenge) {
        return std::string("<gameEvents><dailyChallenges><rotation>") + challenge +
               "</rotation></dailyChallenges></gameEvents>";
    };
    const std::pair<std::string, const char*> cases[] = {
        {"<settings coopEnabeld='true'/>", "settings/settings.xml:1: the settings know no 'coopEnabeld' in <settings>"},
        {"<settings mkFullRespecCost='much'/>", "settings.mkFullRespecCost"},
        {"<versions/><versions/>", "'versions' is stated twice"},
        {races("2030-01-01", ""), "either everyDays or everyMonths"},
        {races("2021-01-01", "everyDays='7'"), "the last race is less than 5 years away"},
        {races("2100-01-01", "everyMonths='2'"), "there is no race for over 7 days"},
        {races("2021-01-01", "everyDays='3'"), "r-0000 is not over when r-0001 begins"},
        {races("2021-01-01", "everyDays='7'"), "there is no race 'x'"},
        {"<events><item id='e' type='raceEvent'/></events>", "there is no race"},
        {daily("<item map='Moon' rewards='VezadoMoney:1'/>"), "there is no map 'Moon'"},
        {daily("<item map='MillPond' rewards='Power:Magnet'/>"), "there is no Power 'Magnet' to give"},
        {daily("<item map='MillPond' rewards='Cake:1'/>"), "'Cake:1' is no reward"},
        {daily("<item id='1'/><item id='1'/>"), "another challenge of the rotation has this id"},
    };
    Session session("content");
    session.today = DateTime::FromDate(2026, 12, 1);
    for (const auto& [elements, fault] : cases) {
        session.library.Add(kSettingsFile, Document(elements));
        session.faults = {};
        CheckSettings(session);
        EXPECT_THAT(session.faults.refused.Lines(), Contains(HasSubstr(fault))) << elements;
    }
}

TEST(ShippedSettings, HaveARaceOrACoopChallengeOnEveryDayOfTwentyYears) {
    engine::xml::Library library("content");
    engine::xml::Faults faults;
    const SettingsSource source(library, faults);
    ASSERT_THAT(faults.Lines(), ElementsAre());
    const auto settings = player::SkuSettings::Parse(source.Json());
    EXPECT_EQ(settings->gameEvents.dailyChallenges.rotation.size(), 61u);  // none was dropped for its loot
    EXPECT_EQ(settings->gameEvents.dailyChallenges.rotationAdvanced.size(), 31u);
    EXPECT_EQ(settings->gameEvents.dailyRewards.size(), 14u);

    for (DateTime day = DateTime::FromDate(2026, 12, 1); day.ToDay().year < 2047; day = day + TimeSpan::FromDays(1)) {
        const auto running = std::ranges::count_if(settings->events, [=](const player::ServerEvent& event) {
            return (event.eventType == ServerEventType::Race || event.eventType == ServerEventType::CoopChallenge) &&
                   event.Covers(day);
        });
        ASSERT_EQ(running, 1) << day.ToString();
    }
}

}  // namespace
}  // namespace designer
