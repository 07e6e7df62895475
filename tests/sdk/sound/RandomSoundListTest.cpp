#include "sdk/sound/RandomSoundList.h"

#include "tests/TestApplication.h"

#include <gtest/gtest.h>

TEST(RandomSoundList, NeverRepeatsASound) {
    TestApplication app{"content"};
    EXPECT_EQ(Modules::Sound::RandomSoundList().Get(), "");
    Modules::Sound::RandomSoundList three({"a", "b", "c"});
    std::map<std::string, int> heard;
    for (std::string last; heard[last] < 40;) {
        const std::string next = three.Get();
        ASSERT_NE(next, last);
        ++heard[last = next];
    }
    EXPECT_EQ(heard.size(), 4u) << "3 sounds, and the empty name at the start";
}
