/*
 * Packs files into an archive in memory, opens it again and checks names, contents and the refusal
 * of damaged bytes.
 */
#include "engine/files/Archive.h"

#include <gtest/gtest.h>

using Engine::Archive;

TEST(Archive, UnpacksWhatWasPacked) {
    const std::string longText(100'000, 'x');
    const auto archive = Archive::Open(Archive::Pack({{"a/b.txt", "hello"}, {"empty", ""}, {"long", longText}}));
    ASSERT_TRUE(archive);
    EXPECT_EQ(archive->Names(), (std::vector<std::string>{"a/b.txt", "empty", "long"}));
    EXPECT_EQ(archive->Read("a/b.txt"), "hello");
    EXPECT_EQ(archive->Read("empty"), "");
    EXPECT_EQ(archive->Read("long"), longText);
    // The second argument limits the size: 100,000 characters exceed 1000, so nothing is returned.
    EXPECT_EQ(archive->Read("long", 1000), std::nullopt);
    EXPECT_EQ(archive->Read("missing"), std::nullopt);
    EXPECT_LT(archive->Bytes().size(), 2000u);
}

TEST(Archive, RejectsDamagedFiles) {
    EXPECT_EQ(Archive::Open(""), nullptr);
    EXPECT_EQ(Archive::Open("no archive"), nullptr);
    std::string bytes = Archive::Pack({{"name", "some content that can be told from another"}});
    // One changed bit may be noticed when opening or when reading; the test accepts either.
    bytes[40] ^= 1;
    const auto archive = Archive::Open(bytes);
    EXPECT_TRUE(!archive || !archive->Read("name"));
}
