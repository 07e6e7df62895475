/*
 * Draws from a list of three sounds and checks that none follows itself.
 */
#include "sdk/sound/RandomSoundList.h"

#include "tests/TestApplication.h"

#include <gtest/gtest.h>

TEST(RandomSoundList, NeverRepeatsASound) {
    TestApplication app{"content"};
    EXPECT_EQ(Modules::Sound::RandomSoundList().Get(), "");
    Modules::Sound::RandomSoundList three({"a", "b", "c"});
    std::map<std::string, int> counts;
    // Reading counts[""] adds the fourth entry. The loop ends after 3 * 39 + 1 = 118 draws at the
    // latest.
    for (std::string previous; counts[previous] < 40;) {
        const std::string next = three.Get();
        ASSERT_NE(next, previous);
        ++counts[next];
        previous = next;
    }
    EXPECT_EQ(counts.size(), 4u) << "there must be 3 sounds, and the empty name at the start";
}
