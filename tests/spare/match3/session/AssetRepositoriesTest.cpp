/*
 * Tests the sources from which sessions load their assets: plain template folders, a composite of
 * several sources, and packed bundles listed in a JSON file. Each test writes the files it needs
 * into its own folder and then builds the repository, since the constructors read the settings or
 * the bundle list and throw if these are missing. Lookups of unknown assets give null, which
 * NameOf turns into "none".
 */
#include "spare/match3/session/AssetRepositories.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "tests/OwnFolder.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

using Engine::SceneObject;
using namespace Match3AssetRepositoryKeys;
namespace Files = Engine::Files;

// The order of the members matters: root must exist before the application gets its folders, and
// log must exist before the listener that fills it and outlive it.
struct AssetRepositories : testing::Test {
    const std::string root = OwnFolder("asset-repositories");
    Engine::Application app{{.contentFolder = root, .dataFolder = root + "/data"}};
    std::vector<std::string> log;
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind, auto& text, auto&) { log.push_back(text); });

    ~AssetRepositories() override { Files::Delete(root); }
    void Write(const std::string& path, const std::string& text) {
        ASSERT_EQ(Files::Write(root + "/" + path, text), Engine::FileResult::Done);
    }
    // Turns a failed lookup into text, so that hits and misses can stand in the same table of
    // expected names.
    static std::string NameOf(const std::shared_ptr<SceneObject>& found) { return found ? found->Name() : "none"; }
};

TEST_F(AssetRepositories, FoldersReplaceBundlesAndATableListsViews) {
    app.content.configs.Add<ResourceBasedAssetRepositorySettings>();
    // The settings class is registered, but its file does not exist yet.
    EXPECT_THROW(ResourceBasedMatch3AssetRepository(), std::exception);

    // The settings list one view: the key CellObjectChip leads to the template match3/Round.
    Write("configs/SessionPrefabs/ResourceBasedAsssetRepositorySettings.json",
          R"({"$type": "ResourceBasedAssetRepositorySettings",
              "viewFactoryElements": {"views": {"CellObjectChip": "match3/Round"}}})");
    for (const char* asset :
         {"SessionPrefabs/Session", "WindowFactory/Victory", "Elements/Boosters/Hammer", "match3/Round"})
        Write("templates/" + std::string(asset) + ".json", "{}");
    ResourceBasedMatch3AssetRepository folders;
    // Features are found only by their key in the table: "CellObjectChip" gives Round, but asking
    // for "Round" gives nothing although the template exists. An unknown bundle gives nothing
    // either, even for an asset that another bundle has.
    const std::tuple<AssetBundleId, const char*, const char*> requests[] = {
        {Match3SessionsBundle, "Session", "Session"}, {Match3UIBundle, "Victory", "Victory"},
        {MatchIconsBundle, "Hammer", "Hammer"},       {Match3FeaturesBundle, "CellObjectChip", "Round"},
        {Match3FeaturesBundle, "Round", "none"},      {{"others"}, "Hammer", "none"},
    };
    for (auto& [bundle, asset, found] : requests)
        EXPECT_EQ(NameOf(folders.GetAsset<SceneObject>(bundle, {asset})), found) << bundle.Id << " " << asset;
    EXPECT_THROW(folders.GetBinaryAsset({"Hammer"}), std::exception);

    const auto find = [](std::vector<IObjectAssetRepository*> sources) {
        return NameOf(CompositeAssetRepository(std::move(sources)).GetAsset<SceneObject>(MatchIconsBundle, {"Hammer"}));
    };
    // A source that never finds anything and counts how often it is asked.
    struct Nothing final : IObjectAssetRepository {
        int requests = 0;
        std::optional<std::string> GetBinaryAsset(const AssetId&) override { return std::nullopt; }
        std::shared_ptr<void> Find(Base::TypeKey, const AssetBundleId&, const AssetId&) override {
            ++requests;
            return nullptr;
        }
    } nothing;
    EXPECT_EQ(find({&folders, &nothing}), "Hammer");
    // The search ends at the first source with a result, so the later one is not asked at all.
    EXPECT_EQ(nothing.requests, 0);
    // In the reverse order the empty answer of the first source must not end the search.
    EXPECT_EQ(find({&nothing, &folders}), "Hammer");
    EXPECT_EQ(find({}), "none");
    AssetDatabaseBasedMatch3AssetRepository database;
    // This repository refuses the request with an exception instead of returning null, even for an
    // asset that the folders have.
    EXPECT_THROW(database.GetAsset<SceneObject>(MatchIconsBundle, {"Hammer"}), std::logic_error);
}

template <class T>
struct Bundles : AssetRepositories {};
using Variants = testing::Types<BundleBasedMatch3AssetRepository, AndroidBundleBasedMatch3AssetRepository>;
// Runs the same test for both bundle repositories. Inside it the fixture's members need "this->",
// because the base class depends on the tested type.
TYPED_TEST_SUITE(Bundles, Variants);

TYPED_TEST(Bundles, AreUnpackedOnceAfterTheirDependencies) {
    EXPECT_THROW(TypeParam(), std::exception);
    this->Write("AssetBundles/desktop-asset-bundles.json", "[");
    // A list that is present but is not valid JSON is an error too, not an empty list.
    EXPECT_THROW(TypeParam(), std::exception);

    // The icons need "shared", which is listed, and "lost", which is not described anywhere; the
    // missing dependency must not prevent loading.
    this->Write(
        "AssetBundles/desktop-asset-bundles.json",
        R"({"icons": {"crc": 5, "hash": "a", "dependencies": ["shared", "lost"]}, "shared": {"dependency": true}})");
    this->Write("AssetBundles/shared",
                Engine::Archive::Pack({{"templates/shared/Frame.json", R"({"children": {"Gold": {}}})"}}));
    this->Write("AssetBundles/icons",
                Engine::Archive::Pack({{"templates/icons/Hammer.json", R"({"template": "shared/Frame"})"}}));
    TypeParam bundles;
    const auto hammer = bundles.template GetAsset<SceneObject>({"icons"}, {"Hammer"});
    ASSERT_EQ(this->NameOf(hammer), "Hammer");
    // The child comes from shared/Frame, the template of Hammer, so it exists only if the
    // dependency was unpacked as well.
    EXPECT_EQ(hammer->ChildCount(), 1);

    // With the files gone, the next request can succeed only from what was unpacked before.
    Files::Delete(this->root + "/AssetBundles");
    this->log.clear();
    // The same object is returned, not an equal copy.
    EXPECT_EQ(bundles.template GetAsset<SceneObject>({"icons"}, {"Hammer"}), hammer);
    EXPECT_TRUE(this->log.empty());
    EXPECT_EQ(bundles.template GetAsset<SceneObject>({"icons"}, {"Saw"}), nullptr);
    // The log was cleared above, so its first entry belongs to the request for the missing asset.
    EXPECT_EQ(this->log.front(), "bundle=icons, asset=Saw");
}

} // namespace
} // namespace Puzzle::Match3
