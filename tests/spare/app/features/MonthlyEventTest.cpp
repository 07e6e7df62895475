/*
 * Drives a monthly event through its states by passing chosen times to Refresh(), so no real clock
 * is involved.
 */
#include "spare/app/features/MonthlyEvent.h"

#include <gtest/gtest.h>

using namespace Dodi;
using Base::DateTime;

namespace {

TEST(MonthlyEventTest, OpensAndWaitsToBeSettled) {
    const auto january = [](int day, int hour) { return DateTime(2026, 1, day, hour); };
    MonthlyEvent event({.DayNumberOfStart = 10, .DurationMinutes = 60});
    std::vector<FeatureEventState> states;
    const auto changes = event.StateChanged.Subscribe([&](auto state) { states.push_back(state); });
    // One hour before the start day, the event must not begin.
    event.Refresh(january(9, 23));
    EXPECT_FALSE(event.Save.Started());
    event.Refresh(january(10, 0));
    // Sixty minutes from midnight end at one o'clock.
    EXPECT_EQ(event.Save.EndDateTime(), january(10, 1));
    event.Refresh(january(10, 2));
    // A second refresh after the end adds no state. The event stays in process until it is closed
    // explicitly.
    event.Refresh(january(10, 3));
    EXPECT_TRUE(event.IsInProcess());
    event.CloseCurrentEvent();
    using enum FeatureEventState;
    EXPECT_EQ(states, (std::vector{Active, WaitingForDeactivation, Inactive}));
    EXPECT_EQ(event.Save.InstanceId, 1);
}

} // namespace
