/*
 * Collects the weekly times of events from the feature configs and demands that the handbook
 * contains the table made from them. AddTimes searches a config at any depth, the set of rows
 * sorts the times, and the test prints the expected table if it is not found.
 */
#include "base/Text.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "tools/content/Step.h"

#include <gtest/gtest.h>

#include <set>

namespace ContentBuild {
namespace {

/// Time of an event, in minutes since Monday.
struct Time {
    // A negative begin means that no start day was found. Without a duration, an event lasts the
    // whole week.
    int begin = -1, duration = 7 * 24 * 60;
    // Compares begin before duration, which gives the order of the rows.
    auto operator<=>(const Time&) const = default;
};

/// Adds the time that `json` contains, under names such as "EventStartDayOfWeek", and those of its members.
void AddTimes(const Engine::Json& json, std::set<Time>& times) {
    Time time;
    int hour = 0;
    for (const auto& [name, value] : json.Members()) {
        const std::string lowerName = Base::Lower(name);
        const int number = static_cast<int>(value.Integer());
        // Moves Sunday from the first place to the last: 1 becomes 0 for Monday, and 0 becomes 6.
        if (lowerName.find("startday") != lowerName.npos) time.begin = (number + 6) % 7 * 24 * 60; // 0 = Sunday
        if (lowerName.find("starthour") != lowerName.npos) hour = number;
        if (lowerName.find("duration") != lowerName.npos && value.IsNumber()) time.duration = number;
        if (name != "OfferDatesConfig") AddTimes(value, times);
    }
    for (const Engine::Json& entry : json.Entries()) AddTimes(entry, times);
    // An object without a start day adds no time itself, but its members have been searched by
    // now.
    if (time.begin < 0) return;
    time.begin += hour * 60;
    times.insert(time);
}

std::string DayAndHour(int minutes) {
    // The end may lie in the next week: Sunday 0:00 plus two days is 11520 minutes, day 8, and 8 %
    // 7 = 1 gives Tue.
    constexpr const char* days[] = {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
    return Base::Format("{0} {1}:{2:D2}", days[minutes / (24 * 60) % 7], minutes / 60 % 24, minutes % 60);
}

TEST(WeeklyEvents, AreListedInTheHandbook) {
    std::set<std::pair<Time, std::string>> rows;
    for (const Path& file : FilesBelow("content/configs/features", ".json")) {
        if (file.parent_path().filename() == "offers") continue;
        const auto config = Engine::Json::Parse(Engine::Files::Read(file.string()).value_or(""));
        ASSERT_TRUE(config) << file;
        const auto number = [&](const char* path) {
            const auto value = config->At(path).Integer();
            // A missing number and 0 both leave the cell empty.
            return value ? std::to_string(value) : "";
        };
        std::set<Time> times;
        AddTimes(*config, times);
        for (const Time& time : times)
            rows.emplace(time,
                         Base::Format("| {0} | {1} | `{2}` | {3} | {4} | {5} |\n", DayAndHour(time.begin),
                                      DayAndHour(time.begin + time.duration), file.stem().string(),
                                      number("StartEventTriggerData.Match3LevelIndex"), number("ApplyRewardPriority"),
                                      number(config->Has("showPriority") ? "showPriority" : "ShowPriority")));
    }
    std::string table;
    for (const auto& [time, row] : rows) table += row;
    const std::string handbook = Engine::Files::Read("content/README.md").value_or("");
    EXPECT_TRUE(handbook.find(table) != handbook.npos) << "the table of weekly events must contain:\n" << table;
}

} // namespace
} // namespace ContentBuild
