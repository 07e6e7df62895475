/*
 * Checks how downloads are grouped under a label, repeated after failures and reported as
 * progress, without any network. The fake downloads hold one package at a time, and Wait
 * alternates a delivery with a frame of the application, so that bytes and time advance in step.
 * The tests start a request, run frames, and then compare the handle, the signals and the number
 * of attempts.
 */
#include "app/downloads/AssetBundleManager.h"

#include "app/features/FeaturesManager.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

using namespace Dodi;

namespace {

/// Fake downloads. Each Deliver() brings 20 bytes of the package that is being downloaded. While `isBroken`, all
/// downloads fail.
struct SlowDownloads final : IAssetDownloads {
    std::map<std::string, std::int64_t> missingBytes;
    bool isBroken = false;
    int attempts = 0;
    std::optional<std::pair<std::string, Engine::Completion<bool>>> running;

    std::int64_t GetDownloadSize(const std::vector<std::string>& labels) const override {
        // Looks at the first label alone, so a sum over several packages needs one question for
        // each of them.
        const auto package = missingBytes.find(labels.front());
        return package == missingBytes.end() ? 0 : package->second;
    }
    void Download(const std::vector<std::string>& labels, Engine::Completion<bool> done) override {
        ++attempts;
        if (isBroken) return done(false);
        running.emplace(labels.front(), std::move(done));
    }
    void Deliver() {
        if (!running || (missingBytes[running->first] -= 20) > 0) return;
        // Emptied before the completion is called, because the completion may start the next
        // package at once and fill `running` again.
        const auto [label, done] = *std::exchange(running, {});
        done(true);
    }
};

struct AssetBundles : testing::Test {
    TestApplication app;
    SlowDownloads downloads;
    AssetBundleManager bundles{downloads};

    void Wait(int frames, double frame = 0.1) {
        for (int i = 0; i < frames; ++i) {
            downloads.Deliver();
            app.RunFrame(frame);
        }
    }
};

TEST_F(AssetBundles, RequestsOfTheSameLabelWaitTogether) {
    downloads.missingBytes = {{"board", 100}, {"items", 100}};
    std::vector<float> progress;
    std::string finished;
    bundles.DownloadAssetsByLabels(
        "prewarm", {"board", "shipped", "items"}, [&] { finished += "first "; },
        [&](float fraction) { progress.push_back(fraction); });
    // This request names another package but the same "prewarm", so it joins the running download
    // and ends together with it.
    const auto handle = bundles.DownloadAssetsByLabels("prewarm", {"others"});
    const auto connection = handle->Done.Subscribe([&] { finished += "second "; });
    EXPECT_TRUE(bundles.WasDownloadStartedOnce("prewarm") && bundles.HasActiveDownloads());
    Wait(20);
    EXPECT_EQ(finished, "first second ");
    EXPECT_TRUE(handle->Finished && bundles.IsDownloadFinished("prewarm") && !bundles.HasActiveDownloads());
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_THAT(progress, testing::Contains(testing::FloatEq(2 / 3.0f)))
        << "\"shipped\" must count as downloaded from the beginning";
    EXPECT_EQ(bundles.GetMultiLabelProgress("prewarm"), 1);
    EXPECT_TRUE(bundles.DownloadAssetsByLabels("prewarm", {"board"})->Finished)
        << "if nothing is missing, the download must end at once";
    EXPECT_TRUE(bundles.DownloadAssetsByLabels("nothing", {})->Finished);
    EXPECT_EQ(downloads.attempts, 2);
}

TEST_F(AssetBundles, FailedDownloadIsRetriedWithoutEnd) {
    downloads.missingBytes = {{"board", 100}};
    downloads.isBroken = true;
    const auto handle = bundles.DownloadAssetsByLabels("prewarm", {"board"});
    // 5 frames of 0.1 seconds are half a second: enough for the first attempt and the immediate
    // retry, but not for the one after.
    Wait(5);
    EXPECT_EQ(downloads.attempts, 2) << "the first retry must begin at once";
    Wait(10);
    EXPECT_EQ(downloads.attempts, 3) << "further retries must begin once a second";
    downloads.isBroken = false;
    // The next retry is at most a second, or 10 frames, away, and 100 bytes then take 5
    // deliveries, so 20 frames are enough.
    Wait(20);
    EXPECT_TRUE(handle->Finished);
}

TEST(DownloadHandle, ReportsTheReasonOfAFailure) {
    DownloadHandle handle;
    std::string error;
    const auto connection = handle.Error.Subscribe([&](const std::string& reason) { error = reason; });
    // A failure finishes the handle too, so `Finished` alone does not tell whether the download
    // succeeded.
    handle.OnError("no room");
    EXPECT_TRUE(handle.Finished);
    EXPECT_EQ(error, "no room");
}

} // namespace
