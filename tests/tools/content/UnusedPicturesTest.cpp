#include "tools/content/UnusedPictures.h"

#include "engine/files/Files.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

namespace ContentBuild {
namespace {

TEST(UnusedPictures, AreDeletedUnlessTheyAreReferenced) {
    const Path house = OwnFolder("house");
    const auto write = [&](const char* file, const char* text) { Engine::Files::Write((house / file).string(), text); };
    const auto isThere = [&](const char* file) { return exists(house / "content/art" / file); };
    for (const char* picture :
         {"ui/Star.svg", "ui/Old.svg", "ui/Digit7.svg", "ui/Faces.svg", "ui/Soda.svg", "rooms/Old.svg"})
        write(("content/art/" + std::string(picture)).c_str(), "");
    write("content/templates/Sky.json", R"({"sprite": "ui/Star", "parts": ["ui/Faces 0"]})");
    write("game/Digits.cpp", R"(Load("ui/Digit" + number), Load("ui/" + nameOf("Soda")))");
    EXPECT_EQ(DeleteUnusedPictures(house / "content", {"ui"}), 1u);
    EXPECT_FALSE(isThere("ui/Old.svg"));
    EXPECT_TRUE(isThere("ui/Star.svg") && isThere("ui/Digit7.svg") && isThere("rooms/Old.svg"));
    EXPECT_TRUE(isThere("ui/Faces.svg")) << "templates name its parts by numbers";
    EXPECT_TRUE(isThere("ui/Soda.svg")) << "code puts this name together";
    write("content/art/ui/Older.svg", "");
    write("content/art/ui/Star.png", "");
    EXPECT_THROW(DeleteUnusedPictures(house / "content", {"ui"}), std::runtime_error);
    EXPECT_TRUE(isThere("ui/Older.svg"));
    remove_all(house);
}

} // namespace
} // namespace ContentBuild
