/*
 * Sets up a small project with pictures, a template and a code file, and deletes the pictures that
 * neither of the two refers to. A reference may be a full name, a name with the number of a part,
 * or a piece of a name in code.
 */
#include "tools/content/UnusedPictures.h"

#include "engine/files/Files.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

namespace ContentBuild {
namespace {

TEST(UnusedPictures, AreDeletedUnlessTheyAreReferenced) {
    const Path folder = OwnFolder("house");
    const auto write = [&](const char* file, const char* text) {
        Engine::Files::Write((folder / file).string(), text);
    };
    const auto isKept = [&](const char* file) { return exists(folder / "content/art" / file); };
    for (const char* picture :
         {"ui/Star.svg", "ui/Old.svg", "ui/Digit7.svg", "ui/Faces.svg", "ui/Soda.svg", "rooms/Old.svg"})
        write(("content/art/" + std::string(picture)).c_str(), "");
    write("content/templates/Sky.json", R"({"sprite": "ui/Star", "parts": ["ui/Faces 0"]})");
    write("game/Digits.cpp", R"(Load("ui/Digit" + number), Load("ui/" + nameOf("Soda")))");
    // Just ui/Old.svg goes. The picture of the same name in `rooms` stays, because that folder is
    // not in the list.
    EXPECT_EQ(DeleteUnusedPictures(folder / "content", {"ui"}), 1u);
    EXPECT_FALSE(isKept("ui/Old.svg"));
    EXPECT_TRUE(isKept("ui/Star.svg") && isKept("ui/Digit7.svg") && isKept("rooms/Old.svg"));
    EXPECT_TRUE(isKept("ui/Faces.svg")) << "a picture must stay if templates name its parts by numbers";
    EXPECT_TRUE(isKept("ui/Soda.svg")) << "a picture must stay if code puts its name together";
    write("content/art/ui/Older.svg", "");
    write("content/art/ui/Star.png", "");
    EXPECT_THROW(DeleteUnusedPictures(folder / "content", {"ui"}), std::runtime_error)
        << "two pictures with the same name must be an error";
    // Older.svg has no reference, so it shows that the error comes before anything is deleted.
    EXPECT_TRUE(isKept("ui/Older.svg"));
    remove_all(folder);
}

} // namespace
} // namespace ContentBuild
