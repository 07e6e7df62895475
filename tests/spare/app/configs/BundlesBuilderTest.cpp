/*
 * Runs the bundle builder helpers against config files written into the folder of a test
 * application. Files are added step by step, so each lookup can first be seen to throw and then to
 * succeed. The last part reads build variables relative to the current directory.
 */
#include "spare/app/configs/BundlesBuilder.h"

#include "engine/files/Files.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

#include <filesystem>

using namespace Dodi;
using namespace Dodi::Downloading::AssetBundles;
using Utils = BundlesBuilderUtils;
namespace Files = Engine::Files;

TEST(BundlesBuilder, KnowsTheFoldersOfContent) {
    TestApplication app;
    const std::string& content = app.settings.contentFolder;
    EXPECT_THROW(Utils::LoadAssetBundleManagerData(), std::runtime_error);
    // Two entries share the type Stage and the first one wins: base URL "a" and bucket "b" give
    // "ab" below. The second has no bucket name.
    Files::Write(content + "/configs/Data/AssetBundleManagerData.json",
                 R"({"$type": "AssetBundleManagerData",
                     "urlsData": [{"environmentType": "Stage", "baseUrl": "a", "bucketName": "b"},
                                  {"environmentType": "Stage", "baseUrl": "c"}]})");
    Files::Write(content + "/configs/EnvironmentSettings.json", R"({"environmentType": "Stage"})");
    const auto data = Utils::LoadAssetBundleManagerData();
    const EnvironmentType type = Utils::GetEnvironmentType(*data);
    EXPECT_EQ(Utils::GetBaseUrl(*data, type) + Utils::GetBucketName(*data, type), "ab");
    EXPECT_EQ(Utils::GetEnvironmentName(type), "STAGE");
    // No entry of the list has the type Prod, which is an error rather than an empty address.
    EXPECT_THROW(Utils::GetBaseUrl(*data, EnvironmentType::Prod), std::runtime_error);
    // Settings built by default mean Dev, although the file written above still says Stage.
    data->environmentSettings = std::make_shared<EnvironmentSettings>();
    EXPECT_EQ(Utils::GetEnvironmentType(*data), EnvironmentType::Dev)
        << "the settings of this config have priority over those of the game";

    EXPECT_THROW(AssetBundleManagerData::LoadUrlConfig(), std::runtime_error);
    // Here the type is given as a number, and 1 is read as Prod.
    Files::Write(content + "/configs/URLConfig.json",
                 R"({"environmentTypes": [{"environmentType": 1, "baseUrl": "x"}]})");
    EXPECT_EQ(AssetBundleManagerData::LoadUrlConfig().environmentTypes.at(0).environmentType, EnvironmentType::Prod);

    const auto before = std::filesystem::current_path();
    // A value ends at the second "=", so "main=x" becomes "main". The blank line and the one
    // without "=" yield no pair.
    Files::Write(TestApplication::Folder() + "/Builds/MyBuildVariables.txt", "branch=main=x\n\nnothing\nnumber=7");
    std::filesystem::current_path(TestApplication::Folder());
    const auto variables = Utils::ParseBuildVariablesFile();
    // The current directory belongs to the whole process, so it is put back before the results are
    // checked.
    std::filesystem::current_path(before);
    EXPECT_THAT(variables, testing::ElementsAre(testing::Pair("branch", "main"), testing::Pair("number", "7")));
}
