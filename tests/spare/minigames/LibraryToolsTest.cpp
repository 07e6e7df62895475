/*
 * Searches a small handmade library by type, loads assets from it by name and looks for names that
 * occur twice.
 */
#include "spare/minigames/repair/LibraryTools.h"

#include "minigames/RegisterMinigames.h"
#include "minigames/repair/Task.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Minigames;

TEST(LibraryTools, FindTheAssetsOfAMinigame) {
    TestApplication app{"build/content"};
    QuonMinigames::RegisterMinigames(app.content);
    ContentLibrary library;
    library.assets = {{"Workshop", "minigames/repair/places/Workshop", "Minigames.Screws.Location"},
                      {"Table", "minigames/repair/Table", "Minigames.Screws.Task"}};
    EXPECT_EQ(GetAllByType(library, "Minigames.Screws.Task"), std::vector<std::string>{"Table"});
    // The asset's type has another namespace and is still found, so the last part of the type name
    // decides.
    EXPECT_EQ(GetAllByType(library, "Elsewhere.Location"), std::vector<std::string>{"Workshop"});
    EXPECT_TRUE(LoadDataAsset<Screws::Task>(library, "Table"));
    EXPECT_FALSE(LoadDataAsset<Screws::Task>(library, "Workshop")) << "this asset is a template, not a config";
    EXPECT_FALSE(LoadDataAsset<Screws::Task>(library, "Cellar"));

    EXPECT_FALSE(GetDuplicatedIDs(library));
    // The path and the type differ from those of the first Table, so the name alone makes a
    // duplicate. The later entry becomes `second` of the result.
    library.assets.push_back({"Table", "elsewhere", ""});
    ASSERT_TRUE(GetDuplicatedIDs(library));
    EXPECT_EQ(GetDuplicatedIDs(library)->second.AssetPath, "elsewhere");
}
