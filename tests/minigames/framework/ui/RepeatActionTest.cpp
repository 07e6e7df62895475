/*
 * Runs a repeating action in steps of 0.01 seconds and checks how often its callback has fired and
 * with which numbers. The interval between calls falls from 0.5 seconds towards 0.1 along the
 * curve while the calling lasts.
 */
#include "minigames/framework/ui/RepeatAction.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(RepeatAction, Accelerates) {
    std::vector<int> numbers;
    RepeatAction repeated([&](int number) { numbers.push_back(number); }, Base::Curve::Linear({0, 0.5f}, {2, 0.1f}));
    const auto hold = [&](float seconds) {
        for (float time = 0; time < seconds; time += 0.01f) repeated.Update(0.01f);
        return numbers.size();
    };
    EXPECT_EQ(hold(1), 0u);
    repeated.StartCalling();
    repeated.CallAction();
    EXPECT_EQ(hold(0.45f), 1u) << "the first call has to come without a pause";
    EXPECT_EQ(hold(0.1f), 2u);
    EXPECT_EQ(hold(0.3f), 3u);
    EXPECT_EQ(hold(0.25f), 5u);
    EXPECT_EQ(numbers, (std::vector<int>{1, 2, 3, 4, 5}));
    repeated.StopCalling(false);
    EXPECT_EQ(hold(1), 5u);
    repeated.StartCalling();
    EXPECT_EQ(hold(0.15f), 6u) << "without a reset, the last pace counts";
    // The number starts again at 1 even though the pace was kept.
    EXPECT_EQ(numbers.back(), 1);
    repeated.StopCalling();
    repeated.StartCalling();
    EXPECT_EQ(hold(0.45f), 6u);
}
