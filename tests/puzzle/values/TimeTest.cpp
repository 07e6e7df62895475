/*
 * Checks times in whole milliseconds, a trigger that fires at intervals, and a seeded source of
 * random numbers. The source must repeat its sequence exactly, including how many numbers a call
 * uses up, because one extra draw shifts all later results.
 */
#include "puzzle/values/Time.h"

#include "puzzle/values/EntropySource.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

using namespace Puzzle;

TEST(DeltaTime, RoundsSecondsToTheEvenMillisecond) {
    // Halves go to the even neighbour: 2.5 ms becomes 2 and 3.5 ms becomes 4.
    const std::pair<float, int> rows[] = {{0.0025f, 2}, {0.0035f, 4}, {0.0165f, 16}, {0.0166f, 17}, {-0.0025f, -2}};
    for (auto [seconds, milliseconds] : rows)
        EXPECT_EQ(DeltaTime::FromSeconds(seconds).Milliseconds(), milliseconds) << seconds << " s";
    EXPECT_EQ(DeltaTime(16).FloatSeconds(), 16 * 0.001f);
    EXPECT_EQ(Time(500) + DeltaTime(250), Time(750));
    EXPECT_EQ(Time(500) - Time(750), DeltaTime(-250));
    EXPECT_EQ((Time(500) - DeltaTime(750)).ToString(), "-250");
    EXPECT_EQ(std::hash<Time>()(Time(750)), std::hash<DeltaTime>()(DeltaTime(750)));
}

TEST(TimeIntervalTrigger, CatchesUpAfterALongStep) {
    TimeIntervalTrigger steady(100);
    EXPECT_FALSE(steady.Check(DeltaTime(100))); // only after more than 100 ms
    EXPECT_TRUE(steady.Check(DeltaTime(100)));

    TimeIntervalTrigger late(100);
    std::vector<bool> results;
    // A true result uses up one interval of 100 ms: 350 leaves 250, 150 and then 50, which is too
    // little.
    for (int step : {350, 0, 0, 0}) results.push_back(late.Check(DeltaTime(step)));
    EXPECT_EQ(results, (std::vector{true, true, true, false}));
}

TEST(EntropySource, GivesTheNumbersOnWhichLevelsWereBuilt) {
    const std::pair<int, std::vector<int>> rows[] = {
        {0, {1'559'595'546, 1'755'192'844, 1'649'316'166}},
        {42, {1'434'747'710, 302'596'119, 269'548'474}},
    };
    for (auto& [seed, numbers] : rows) {
        EntropySource source(seed);
        for (int number : numbers) EXPECT_EQ(source.GetRandom(), number) << "seed " << seed;
    }
    EntropySource ranged(1);
    for (int number : {2, 1, 4, 7, 6}) EXPECT_EQ(ranged.GetRandom(0, 10), number);
    EXPECT_EQ(EntropySource(7).GetRandom(), EntropySource(-7).GetRandom());
    EXPECT_THROW(ranged.GetRandom(2, 1), std::out_of_range);
}

TEST(EntropySource, DrawsOneNumberPerItemOrRange) {
    EntropySource used(42), plain(42);
    std::vector<int> list{1, 2, 3}, single{7}, none;
    // Each place in turn is swapped with the one drawn: 2, 0 and 1 turn 1 2 3 into 3 2 1, 2 3 1
    // and 2 1 3.
    used.RandomShuffle(list);
    used.RandomShuffle(single);
    used.RandomShuffle(none);
    // The shuffles used 3, 1 and 0 numbers. A range with a single value still uses one, which
    // makes five.
    EXPECT_EQ(used.GetRandom(5, 5), 5);
    for (int i = 0; i < 5; ++i) plain.GetRandom();
    EXPECT_EQ(used.GetRandom(), plain.GetRandom());
    // 1434747710 % 3 = 2, 302596119 % 3 = 0, 269548474 % 3 = 1
    EXPECT_EQ(list, (std::vector{2, 1, 3}));

    for (int i = 0; i < 100; ++i) {
        // The width of this range does not fit into an int, and such a call uses two numbers.
        used.GetRandom(-2'147'483'647 - 1, 2'147'483'647);
        plain.GetRandom();
        plain.GetRandom();
    }
    EXPECT_EQ(used.GetRandom(), plain.GetRandom());
}
