/*
 * Opens a small archive that is embedded as Base64 text and reads its files by name. One test
 * covers intact data, the other damaged data, where either Open() or Read() has to refuse.
 */
#include "engine/content/Package.h"

#include "engine/files/Base64.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// Holds "levels/1.bytes" with "first level" and "levels/2.bytes" with 1000 times "star ".
const char* const archive =
    "UEsDBBQAAAAAAAAAIVoNdd1BCwAAAAsAAAAOAAAAbGV2ZWxzLzEuYnl0ZXNmaXJzdCBsZXZlbFBLAwQUAAAACAAAACFa5W3EmB8A"
    "AACIEwAADgAAAGxldmVscy8yLmJ5dGVz7cQxEQAACASgKlazgm//M4UbDGR7KpIkSZIkSZI+O1BLAQIUAxQAAAAAAAAAIVoNdd1B"
    "CwAAAAsAAAAOAAAAAAAAAAAAAACAAQAAAABsZXZlbHMvMS5ieXRlc1BLAQIUAxQAAAAIAAAAIVrlbcSYHwAAAIgTAAAOAAAAAAAA"
    "AAAAAACAATcAAABsZXZlbHMvMi5ieXRlc1BLBQYAAAAAAgACAHgAAACCAAAAAAA=";

} // namespace

TEST(Package, GivesItsFilesByName) {
    const std::string bytes = *FromBase64(archive);
    const auto package = Package::Open(bytes);
    ASSERT_TRUE(package);
    EXPECT_EQ(package->Names(), (std::vector<std::string>{"levels/1.bytes", "levels/2.bytes"}));
    EXPECT_EQ(package->Read("levels/1.bytes"), "first level");
    EXPECT_EQ(package->Read("levels/2.bytes")->size(), 5000u);
    // The file has 1000 * 5 = 5000 bytes, one more than this limit, so nothing is returned instead
    // of a shortened text.
    EXPECT_EQ(package->Read("levels/2.bytes", 4999), std::nullopt);
    EXPECT_EQ(package->Read("levels/3.bytes"), std::nullopt);
}

TEST(Package, DamageIsNoticed) {
    std::string bytes = *FromBase64(archive);
    // Flips one bit, which turns "first" into "girst" inside the contents. The archive still
    // opens; only reading the file fails.
    bytes[bytes.find("first")] ^= 1;
    EXPECT_EQ(Package::Open(bytes)->Read("levels/1.bytes"), std::nullopt);
    EXPECT_FALSE(Package::Open(bytes.substr(0, bytes.size() / 2)));
    EXPECT_FALSE(Package::Open(""));
}
