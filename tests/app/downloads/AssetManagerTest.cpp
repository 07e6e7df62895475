/*
 * Runs the asset manager against a small web server inside the test, from the request to the
 * unpacked config. The server answers HEAD requests with an ETag built from `version`, refuses GET
 * requests while `failures` lasts, and then sends one of two zip archives. The sizes and digests
 * of both archives are written into the loaded packages config, by which a received package is
 * judged. The tests steer the server through the two counters, change the config where needed, and
 * run frames until a callback has been called.
 */
#include "app/downloads/AssetManager.h"

#include "app/analytics/Analytics.h"
#include "app/network/InternetManager.h"
#include "engine/content/Content.h"
#include "engine/files/Base64.h"
#include "engine/files/Files.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <atomic>

using namespace Dodi;

namespace {

// Zip archive with the file "configs/Kitchen.json": {"tiles": 12}
const char* const kitchen =
    "UEsDBBQAAAAAAAAAIVqjpTzdDQAAAA0AAAAUAAAAY29uZmlncy9LaXRjaGVuLmpzb257InRpbGVzIjogMTJ9UEsBAhQDFAAAAAAAAAAhWqOlPN"
    "0NAAAADQAAABQAAAAAAAAAAAAAAIABAAAAAGNvbmZpZ3MvS2l0Y2hlbi5qc29uUEsFBgAAAAABAAEAQgAAAD8AAAAAAA==";
// Zip archive with a file named "../../escaped"
const char* const escape =
    "UEsDBBQAAAAAAAAAIVqDFtyMAQAAAAEAAAANAAAALi4vLi4vZXNjYXBlZHhQSwECFAMUAAAAAAAAACFagxbcjAEAAAABAAAADQAAAAAAAAAAAA"
    "AAgAEAAAAALi4vLi4vZXNjYXBlZFBLBQYAAAAAAQABADsAAAAsAAAAAAA=";

struct Kitchen : Engine::Config {
    int tiles = 0;
    void Describe(Base::Fields& f) override { f("tiles", tiles); }
};

struct AssetManagerTest : testing::Test {
    const std::string package = *Engine::FromBase64(kitchen), outlaw = *Engine::FromBase64(escape);
    std::atomic<int> failures = 4; // number of the first requests that fail; each attempt to download makes two
    std::atomic<int> version = 1;
    // What the handler uses is declared above the server, so it exists before the first request
    // and is destroyed after the server. The counters are atomic, so the handler may also use them
    // on another thread than the test's.
    LocalServer server{[this](const std::string& request) {
        // HEAD requests return before `failures` is lowered, so only GET requests use it up.
        if (request.starts_with("HEAD"))
            return LocalServer::Reply(200, "", "ETag: \"" + std::to_string(version) + "\"\r\n");
        if (failures-- > 0) return LocalServer::Reply(503, std::string(1000, '.')); // longer than the package
        return LocalServer::Reply(200, request.starts_with("GET /Kitchen") ? package : outlaw);
    }};
    TestApplication app{"build/content"};
    Analytics analytics;
    std::string sentEvents;
    Base::Connection connection = analytics.Sent.Subscribe([this](const std::string& name, const Engine::Json& values) {
        sentEvents += name + " " + values["content_id"].Text() + " ";
    });
    // MakeConfig needs the content of `app` and the address of `server`, so both must be declared
    // before this member.
    std::shared_ptr<AssetPackagesConfig> config = MakeConfig();
    InternetManager internet;

    std::shared_ptr<AssetPackagesConfig> MakeConfig() {
        app.content.configs.Add<AssetPackagesConfig>().Add<InternetConfig>().Add<Kitchen>();
        auto result = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig");
        result->address = server.Address("");
        // "Shipped", which the tests also ask for, gets no entry here and therefore has nothing to
        // download.
        for (const auto& [label, bytes] : {std::pair("Kitchen", &package), std::pair("Outlaw", &outlaw)})
            result->packages[label] = {std::ssize(*bytes), Modules::General::HashUtilities::Sha256Hash(*bytes)};
        return result;
    }
};

} // namespace

TEST_F(AssetManagerTest, RetriesUntilEverythingIsDownloaded) {
    // Optional, so that emplace can later destroy this manager and build another one, as a new
    // start of the game would.
    std::optional<AssetManager> assets(std::in_place, internet, analytics);
    EXPECT_EQ(assets->GetDownloadSize({"Kitchen", "Shipped"}), std::ssize(package));
    int failed = 0, done = 0;
    std::vector<float> progress;
    const auto download = [&] {
        return assets->DownloadAssetsByLabels(
            "room", {"Shipped", "Kitchen"}, [&] { ++done; },
            [&](float fraction, auto...) { progress.push_back(fraction); }, [&] { ++failed; });
    };
    EXPECT_TRUE(download());
    EXPECT_FALSE(download()) << "a second download with the same id must not start";
    // This callback shares the counter `done` with "room", and the last check of the test allows
    // one call in all.
    assets->DownloadAssetsByLabels("nothing", {}, [&] { ++done; });
    EXPECT_TRUE(assets->IsMultiLabelDownloadCompleted("nothing"));
    EXPECT_EQ(assets->GetMultiLabelProgress("nothing"), 1);
    app.RunUntil([&] { return done > 0; }, 0.02);
    // The 4 refused requests are two attempts with two requests each. Each attempt reports one
    // failure and sends one event, and the third attempt succeeds.
    EXPECT_EQ(failed, 2);
    EXPECT_EQ(sentEvents, "content_download_failed Kitchen content_download_failed Kitchen ");
    EXPECT_EQ(progress.front(), 0.5f) << "\"Shipped\" must count as downloaded from the beginning";
    EXPECT_EQ(progress.back(), 1);
    EXPECT_TRUE(assets->IsMultiLabelDownloadCompleted("room") && !assets->HasActiveDownloads());
    // The file comes from the downloaded archive, and the manager has not been built anew yet, so
    // a package must be usable without a restart.
    const auto kitchenConfig = app.content.Load<Kitchen>("Kitchen");
    ASSERT_TRUE(kitchenConfig);
    EXPECT_EQ(kitchenConfig->tiles, 12);

    assets.emplace(internet, analytics);
    EXPECT_FALSE(assets->CheckDownloadByLabel("Kitchen"))
        << "a downloaded package must still be there after the next start";
    EXPECT_EQ(assets->GetTotalSize({"Kitchen", "Shipped"}), std::ssize(package));
    app.RunFrame(0.1);
    EXPECT_EQ(done, 1);
}

TEST_F(AssetManagerTest, RejectsInvalidPackages) {
    failures = 0;
    AssetManager assets(internet, analytics);
    const auto download = [&](const char* label) {
        // Stays empty until the completion is called, which lets the loop below tell a failure
        // from an answer that has not come yet.
        std::optional<bool> isDownloaded;
        assets.Download({label}, Engine::Completion<bool>([&](bool isSuccess) { isDownloaded = isSuccess; }, false));
        app.RunUntil([&] { return isDownloaded.has_value(); }, 0.02);
        return isDownloaded.value_or(false);
    };
    EXPECT_FALSE(download("Outlaw")) << "a package must not write outside of its folder";
    EXPECT_FALSE(Engine::Files::Exists(TestApplication::Folder() + "/../escaped"));
    // The bytes and their number stay right while the expected digest is wrong, so the package
    // must be refused because of its digest.
    const std::string digest = std::exchange(config->packages["Kitchen"].sha256, "another");
    EXPECT_FALSE(download("Kitchen"));
    config->packages["Kitchen"].sha256 = digest;
    version = 2; // the package on the server has changed
    EXPECT_TRUE(download("Kitchen"));
}

TEST_F(AssetManagerTest, DamagedPackageIsRetriedWhenTheServerHasANewOne) {
    failures = 0;
    AssetManager assets(internet, analytics);
    int downloads = 0, failed = 0;
    // Counts lines of the log, since a reported failure does not tell whether anything was
    // downloaded for it.
    const Base::Connection connection = Engine::Log::Written().Subscribe(
        [&](auto, const std::string& text, auto&) { downloads += text.starts_with("Start downloading"); });
    assets.DownloadAssetsByLabels("room", {"Outlaw"}, {}, {}, [&] { ++failed; });
    // Attempts 1 and 2 download the package and reject it. Attempt 3 fails without a download, so
    // the count stays at 2. The new version is set before attempt 4, which therefore downloads
    // again, making 3, and fails as well because the content is still the same.
    for (int attempt = 1; attempt <= 3; ++attempt) { // one attempt each 5 seconds
        app.RunUntil([&] { return failed == attempt; });
        EXPECT_EQ(downloads, std::min(attempt, 2))
            << "a damaged package must be downloaded twice at most, until the server has a new one";
        // These 4.9 seconds must bring no new attempt; the 0.2 seconds at the end of the loop then
        // pass the 5 seconds.
        app.RunFrame(4.9);
        EXPECT_EQ(failed, attempt);
        if (attempt == 3) version = 2;
        app.RunFrame(0.2);
    }
    app.RunUntil([&] { return failed == 4; });
    EXPECT_EQ(downloads, 3);
}
