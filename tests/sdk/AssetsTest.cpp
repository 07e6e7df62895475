/*
 * Checks three helpers for game data: links that lead from an identifier to an asset, points along
 * Bezier curves, and reading and writing of CSV. The link test writes its own content folder with
 * a table of identifiers before it resolves any link. The curve and line tests mostly compare
 * small inputs with results worked out by hand.
 */
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "sdk/assets/AssetLink.h"
#include "sdk/assets/Bezier.h"
#include "sdk/assets/CsvReader.h"
#include "tests/sdk/SoundFile.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;
using Base::Vector3;
using Texts = std::vector<std::string>;

TEST(AssetLink, FollowsItsIdentifierToTheContentOrAFile) {
    TestApplication app;
    const std::string& content = app.settings.contentFolder;
    // Maps identifiers to project paths. The entry for c3 is a number instead of a text, so its
    // link must count as missing.
    Engine::Files::Write(content + "/guids", R"({"a1": "Assets/Sub/Resources/Sounds/click.wav",
                                                 "b2": "Assets/StreamingAssets/notes.txt", "c3": 5})");
    WriteSound(content + "/sounds/click.wav", 1);
    Engine::Files::Write(content + "/notes.txt", "la la");

    auto click = *AssetLink::FromText("a1");
    EXPECT_EQ(click.Name(), "click");
    // The path is what follows "Resources/", without the extension.
    EXPECT_EQ(click.ResourcePath(), "Sounds/click");
    // Nothing has been loaded yet, so there is nothing to unload and Unload() returns false.
    EXPECT_FALSE(click.IsStreamingAsset() || click.IsLoaded() || click.Unload());
    EXPECT_EQ(click.GetAsset<Engine::SoundClip>()->Name(), "click");
    // Asking for the wrong type gives null and doesn't spoil the next request for the right one.
    EXPECT_EQ(click.GetAsset<Engine::SceneObject>(), nullptr);
    EXPECT_TRUE(click.GetAsset<Engine::SoundClip>());
    EXPECT_TRUE(click.Unload());

    const auto notes = *AssetLink::FromText("b2");
    EXPECT_FALSE(notes.IsResource());
    EXPECT_EQ(notes.GetWeb(), "la la");

    for (AssetLink missing : {*AssetLink::FromText("nobody"), *AssetLink::FromText("c3"), AssetLink()}) {
        EXPECT_FALSE(missing.IsAssetExists());
        int answers = 0;
        // A clip would add 10 and null adds 1, so a sum of 1 means exactly one call, with null,
        // made before GetAssetAsync returned.
        const auto connection = missing.GetAssetAsync<Engine::SoundClip>([&](auto clip) { answers += clip ? 10 : 1; });
        EXPECT_EQ(answers, 1);
        EXPECT_FALSE(missing.GetInstance() || missing.GetWeb());
    }
    EXPECT_TRUE(AssetLink::ToPath("Resources/Sounds/click.wav").IsResource());
}

TEST(Bezier, CurvesEndAtTheirEndAndLeanTowardsTheirPivots) {
    const Vector3 end(10, 0, 0), pivot1(0, 8, 2), pivot2(10, 8, 2);
    // The start isn't part of the curve but the end is: 4 points over a length of 4 lie at 1, 2, 3
    // and 4.
    EXPECT_EQ(Bezier::GetLinearCurve({}, {4, 0, 0}, 4),
              (std::vector<Vector3>{{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}}));
    // The first of 2 points lies halfway. A pivot at (5, -5, 0) explains it: y is 0.5 * -5 = -2.5.
    // A negative bend goes to the other side.
    EXPECT_EQ(Bezier::GetQuadraticCurve({}, end, 1.0f, 2)[0], Vector3(5, -2.5f, 0));
    EXPECT_EQ(Bezier::GetQuadraticCurve({}, end, -1.0f, 2)[0], Vector3(5, 2.5f, 0));
    EXPECT_EQ(Bezier::GetQuadraticCurve({}, end, 0.0f, 3), Bezier::GetLinearCurve({}, end, 3));
    // Halfway the weights are 1/8, 3/8, 3/8 and 1/8, so y = 3/8 * 8 + 3/8 * 8 = 6 and z = 3/8 * 2
    // + 3/8 * 2 = 1.5.
    EXPECT_EQ(Bezier::GetCubicPoint({}, end, pivot1, pivot2, 0.5f), Vector3(5, 6, 1.5f));
    // Equal pivots count as one. The plain cubic formula would give another curve, with a pivot
    // weight of 3/4 halfway instead of 1/2.
    EXPECT_EQ(Bezier::GetCubicCurve({}, end, pivot1, pivot1, 5), Bezier::GetQuadraticCurve({}, end, pivot1, 5));
    EXPECT_TRUE(Bezier::GetLinearCurve({}, end, 0).empty());
    EXPECT_THROW(Bezier::GetLinearCurve({}, end, -1), std::invalid_argument);
}

TEST(CSVReader, SplitsLinesIntoFields) {
    // Empty fields at the start and in the middle are kept, but a comma that ends the line stays
    // in the last field: "a,b," gives "a" and "b,".
    const std::pair<const char*, Texts> lines[] = {
        {"", {}}, {"a", {"a"}}, {"a,,c", {"a", "", "c"}}, {"a,b,", {"a", "b,"}}, {",b", {"", "b"}}};
    for (auto& [line, fields] : lines) EXPECT_EQ(CSVReader::SplitCsvLine(line), fields) << line;

    const std::string json = R"({"names":["a","b"],"n":1,"x":2})";
    EXPECT_EQ(CSVReader::SplitCsvLine("key," + CSVReader::GetJsonStringWithCsvFormat(json)), (Texts{"key", json}));
    // The marked line is dropped entirely, while the line break at the end leaves one empty row.
    EXPECT_EQ(CSVReader::SplitCsvGrid("a,b\n# [@comment] x\nc\n"), (std::vector<Texts>{{"a", "b"}, {"c"}, {}}));

    const std::string path = TestApplication::Folder() + "/table.csv";
    EXPECT_EQ(CSVReader::SaveCSV({{"b", "1"}, {"a", "2"}}, path), Engine::FileResult::Done);
    EXPECT_EQ(Engine::Files::Read(path), "b,1\na,2\n");
    Engine::Files::Delete(TestApplication::Folder());
}
