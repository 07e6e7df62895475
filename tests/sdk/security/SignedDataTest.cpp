/*
 * Checks the signatures by which changes to stored data and to request headers are noticed.
 * SignedData writes its text, a salt and a signature as JSON, and BuildLabelGenerator computes the
 * signature from text and key. The tests change the JSON or the key and expect the check to fail.
 * A last test covers the form of new GUIDs.
 */
#include "sdk/security/SignedData.h"

#include "base/Guid.h"
#include "engine/content/JsonFields.h"

#include <gtest/gtest.h>

using namespace Dodi;

TEST(SignedDataTest, DetectsEveryChange) {
    EXPECT_EQ(BuildLabelGenerator::ComputeBuildLabel("", ""),
              "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
    using enum BuildLabelGenerator::EncodingType;
    // ASCII has no "é", so it is signed as "?".
    EXPECT_EQ(BuildLabelGenerator::GetBuildLabel("caf\u00E9", "key", ASCII),
              BuildLabelGenerator::GetBuildLabel("caf?", "key"));
    EXPECT_THROW(BuildLabelGenerator::GetBuildLabel("", "", None), std::out_of_range);
    const std::string written = Engine::ToJson(SignedData("progress", "key")).ToText();
    // Replaces `from` in the written JSON, reads it back and checks it. An empty `from` changes
    // nothing, and any other must occur in the text, or replace() throws.
    const auto isValid = [&](const std::string& from, const std::string& to, const char* key = "key") {
        std::string text = written;
        if (!from.empty()) text.replace(text.find(from), from.size(), to);
        SignedData read;
        EXPECT_TRUE(Engine::FromJsonText(text, read));
        return read.IsValid(key);
    };
    EXPECT_TRUE(isValid("", ""));
    EXPECT_FALSE(isValid("", "", "another"));
    EXPECT_FALSE(isValid("progress", "Progress"));
    // Renaming the field loses the signature: the JSON can still be read, but must not count as
    // valid.
    EXPECT_FALSE(isValid("\"s1\"", "\"s3\""));
    EXPECT_NE(written, Engine::ToJson(SignedData("progress", "key")).ToText()) << "each signature must use a new salt";
}

TEST(SignedDataTest, AcceptsSignaturesOfOlderVersions) {
    // Older versions signed with a key that lacked the last 5 letters
    const std::string key = BuildLabelGenerator::GetBuildLabelPart("key"), oldKey = key.substr(0, key.size() - 5);
    // The last 64 characters of the old key are themselves a signature of the characters before
    // them.
    const std::string digits = oldKey.substr(oldKey.size() - 64), keyLabel = oldKey.substr(0, oldKey.size() - 64);
    EXPECT_EQ(digits, BuildLabelGenerator::ComputeBuildLabel(keyLabel, "key"));
    SignedData read;
    // What gets signed is the data followed directly by the salt.
    const std::string signature = BuildLabelGenerator::ComputeBuildLabel("progresssalt", oldKey);
    ASSERT_TRUE(Engine::FromJsonText(R"({"s1":")" + signature + R"(","s2":"salt","data":"progress"})", read));
    EXPECT_TRUE(read.IsValidWithOldKey("key"));
    EXPECT_FALSE(read.IsValid("key") || read.IsValidWithOldKey("another"));
}

TEST(SignedDataTest, RequestsCarryTheirSignature) {
    const auto headers = BuildLabelGenerator::GenerateBuildLabel("https://game/{}", "key", "1.2.3");
    ASSERT_EQ(headers.size(), 4u);
    EXPECT_EQ(headers[0].second.size(), 65u);
    // The second header signs the address joined with the first header's value, so neither can
    // change alone.
    EXPECT_EQ(headers[1].second, BuildLabelGenerator::GetBuildLabel("https://game/{}" + headers[0].second, "key"));
    EXPECT_EQ(headers[3], std::pair(std::string("bver"), std::string("1.2.3")));
}

TEST(GuidTest, IsUnique) {
    const std::string guid = Base::NewGuid();
    EXPECT_EQ(guid.size(), 36u);
    // Position 14 holds the version digit, and 4 stands for a random GUID.
    EXPECT_EQ(guid[14], '4');
    EXPECT_NE(guid, Base::NewGuid());
}
