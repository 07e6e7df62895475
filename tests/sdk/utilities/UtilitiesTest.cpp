/*
 * Compares hashes with published digests, and takes links apart into path and parameters. Each
 * function is called with fixed text and keeps no state for the next.
 */
#include "sdk/utilities/DeepLinkParser.h"
#include "sdk/utilities/HashUtilities.h"

#include <gtest/gtest.h>

using namespace Modules::General;

TEST(HashUtilities, ComputesKnownDigests) {
    // The two texts are joined before hashing, so this is the digest of "abc".
    EXPECT_EQ(HashUtilities::Md5Hash("ab", "c"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HashUtilities::Sha1Hash("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(HashUtilities::Sha256Hash("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    // The key is the second argument, and the result is Base64 rather than hexadecimal digits like
    // the plain hashes.
    EXPECT_EQ(HashUtilities::SHA256HMAC("what do ya want for nothing?", "Jefe"),
              "W9zBRr9gdU5qBCQmCJV1x1oAPwidJzmDnexYuWTsOEM=");
}

TEST(DeepLinkParser, SplitsPathAndQuery) {
    // Between the two "&" is an empty part, and "y" has no "=". Neither becomes a parameter.
    const std::string link = "game://host/a/b?open=shop&x=1&&y";
    EXPECT_EQ(DeepLinkParser::GetPathChunk(link), "a/b");
    EXPECT_EQ(DeepLinkParser::GetSplittedPath(link), (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(DeepLinkParser::GetParametersChunk("game://host?open=shop"), "open=shop");
    EXPECT_EQ(DeepLinkParser::GetAllParameters(link),
              (std::map<std::string, std::string>{{"open", "shop"}, {"x", "1"}}));
    EXPECT_TRUE(DeepLinkParser::GetSplittedPath("game://host").empty());
}

TEST(DeepLinkParser, FindsParameters) {
    const std::string link = "game://host/a/b?open=shop&x=1";
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "open"), "shop");
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "x"), "1");
    EXPECT_EQ(DeepLinkParser::GetParameterValue(link, "y"), "");
    // The name must be taken literally. As a regular expression, "a?c" would match the "c" before
    // "=1".
    EXPECT_EQ(DeepLinkParser::GetParameterValue("game://host?a.c=1", "a?c"), "");
}
