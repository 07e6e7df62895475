#include "app/downloads/AssetBundleManager.h"

#include "app/features/FeaturesManager.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

using namespace Dodi;

namespace {

/// Fake downloads. Each Bring() delivers 20 bytes of the package that is being downloaded. While `isBroken`, all
/// downloads fail.
struct SlowDownloads final : IAssetDownloads {
    std::map<std::string, std::int64_t> left;
    bool isBroken = false;
    int attempts = 0;
    std::optional<std::pair<std::string, Engine::Completion<bool>>> coming;

    std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const override {
        const auto package = left.find(labels.front());
        return package == left.end() ? 0 : package->second;
    }
    void Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) override {
        ++attempts;
        if (isBroken) return done(false);
        coming.emplace(labels.front(), std::move(done));
    }
    void Bring() {
        if (!coming || (left[coming->first] -= 20) > 0) return;
        const auto [label, done] = *std::exchange(coming, {});
        done(true);
    }
};

struct AssetBundles : testing::Test {
    TestApplication app;
    SlowDownloads downloads;
    AssetBundleManager bundles{downloads};

    void Wait(int frames, double frame = 0.1) {
        for (int i = 0; i < frames; ++i) {
            downloads.Bring();
            app.RunFrame(frame);
        }
    }
};

TEST_F(AssetBundles, RequestsOfTheSameLabelWaitTogether) {
    downloads.left = {{"board", 100}, {"items", 100}};
    std::vector<float> progress;
    std::string told;
    bundles.DownloadAssetsByLabels(
        "prewarm", {"board", "shipped", "items"}, [&] { told += "first "; },
        [&](float share) { progress.push_back(share); });
    const auto handle = bundles.DownloadAssetsByLabels("prewarm", {"others"});
    const auto listening = handle->Done.Subscribe([&] { told += "second "; });
    EXPECT_TRUE(bundles.WasDownloadStartedOnce("prewarm") && bundles.HasActiveDownloads());
    Wait(20);
    EXPECT_EQ(told, "first second ");
    EXPECT_TRUE(handle->Finished && bundles.IsDownloadFinished("prewarm") && !bundles.HasActiveDownloads());
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_THAT(progress, testing::Contains(testing::FloatEq(2 / 3.0f)))
        << "\"shipped\" counts as downloaded from the beginning";
    EXPECT_EQ(bundles.GetMultiLabelProgress("prewarm"), 1);
    EXPECT_TRUE(bundles.DownloadAssetsByLabels("prewarm", {"board"})->Finished)
        << "nothing is missing, so the download ends at once";
    EXPECT_TRUE(bundles.DownloadAssetsByLabels("nothing", {})->Finished);
    EXPECT_EQ(downloads.attempts, 2);
}

TEST_F(AssetBundles, FailedDownloadIsRetriedWithoutEnd) {
    downloads.left = {{"board", 100}};
    downloads.isBroken = true;
    const auto handle = bundles.DownloadAssetsByLabels("prewarm", {"board"});
    Wait(5);
    EXPECT_EQ(downloads.attempts, 2) << "the first retry begins at once";
    Wait(10);
    EXPECT_EQ(downloads.attempts, 3) << "further retries begin once a second";
    downloads.isBroken = false;
    Wait(20);
    EXPECT_TRUE(handle->Finished);
}

TEST(DownloadHandle, ReportsTheReasonOfAFailure) {
    DownloadHandle handle;
    std::string told;
    const auto listening = handle.Error.Subscribe([&](const std::string& why) { told = why; });
    handle.OnError("no room");
    EXPECT_TRUE(handle.Finished);
    EXPECT_EQ(told, "no room");
}

} // namespace
