/*
 * Checks that random values follow from the seed alone, stay within their limits, and that
 * unusable seeds throw.
 */
#include "online/network/Randomizer.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace ZephOnline;

TEST(RandomizerTest, IsReproducibleFromItsSeed) {
    Randomizer fixed("abd"); // each byte is the difference of two of these, plus 1 if negative
    // For b - d = -2, adding 1 gives -1, which is the byte 255. Next come d - a = 3 and a - b =
    // -1, which becomes 0. With three characters the sequence repeats after three bytes.
    for (const int byte : {255, 3, 0, 255, 3, 0}) EXPECT_EQ(fixed.GetByte(), byte);
    for (const bool expected : {false, true, true}) EXPECT_EQ(fixed.GetBool(), expected);

    Randomizer first("seed", true), second("seed", true), other("seeds", true);
    const std::string seed = first.GetRandomSeed();
    EXPECT_EQ(seed, second.GetRandomSeed());
    EXPECT_NE(seed, other.GetRandomSeed());
    for (int i = 0; i < 1000; ++i) {
        EXPECT_EQ(first.GetInt(0, 0), 0);
        const int dice = first.GetInt(-2, 3);
        EXPECT_TRUE(dice >= -2 && dice <= 3);
        const float fraction = first.GetFloat01();
        EXPECT_TRUE(fraction >= 0 && fraction <= 1);
        EXPECT_LE(first.GetPointInSphere().Length(), 1.0001f);
    }
    EXPECT_FALSE(first.GetChancedBool(0));
    EXPECT_TRUE(first.GetChancedBool(1));
    EXPECT_EQ(Randomizer(std::int32_t(0)).GetInt(), 0);
    EXPECT_THROW(Randomizer(""), std::invalid_argument);
    EXPECT_THROW(Randomizer("ж"), std::invalid_argument);
}
