/*
 * Follows a link to a bundled config from the first request through download, caching, release and
 * a change of asset. FakeDownloads holds back completion until FinishDownload(), which lets the
 * test queue several requests before the config exists on disk. Callbacks append to the text in
 * loaded or raise the number in cached, and both carry over from step to step.
 */
#include "spare/app/downloads/AssetBundleLink.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "tests/TestApplication.h"

using namespace Dodi;

namespace {

struct Kitchen : Engine::Config {
    int tiles = 0;
    void Describe(Base::Fields& f) override { f("tiles", tiles); }
};
struct Cellar : Engine::Config {
    void Describe(Base::Fields&) override {}
};

/// Downloads with one package, which arrives when FinishDownload() is called.
struct FakeDownloads final : IAssetDownloads {
    std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return isDownloaded ? 0 : 100; }
    void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override {
        // The callback has to outlive this call, as it runs only when FinishDownload() raises the
        // signal.
        downloaded.SubscribeOnce([done] { done(true); }).Release();
    }
    void FinishDownload() {
        // The file and the flag come before the signal, because listeners may load the config as
        // soon as they are told.
        Engine::Files::Write(Engine::App().settings.contentFolder + "/configs/Kitchen.json", R"({"tiles": 12})");
        isDownloaded = true;
        downloaded.Raise();
    }
    bool isDownloaded = false;
    Base::Signal<> downloaded;
};

TEST(AssetBundleLink, DownloadsItsAsset) {
    TestApplication app;
    app.content.configs.Add<Kitchen>().Add<Cellar>();
    FakeDownloads downloads;
    AssetBundleLink<Kitchen> link("Kitchen", "Kitchen"), missing("Kitchen", "Cellar"), none;
    std::string loaded;
    const auto recordLoaded = [&](const std::shared_ptr<Kitchen>& kitchen) {
        loaded += kitchen ? std::to_string(kitchen->tiles) + " " : "none ";
    };
    // A link without an asset still answers, with null, which puts "none " at the start of the
    // text.
    none.Load(downloads, recordLoaded);
    EXPECT_FALSE(none.IsValid());
    int cached = 0;
    link.DownloadAndCache(downloads, [&](const std::shared_ptr<Kitchen>& kitchen, auto status) {
        EXPECT_EQ(kitchen ? kitchen->tiles : 0, 12);
        // The status keeps the size from before the download, though GetDownloadSize() returns 0
        // by now.
        EXPECT_EQ(status.totalBytes, 100);
        EXPECT_EQ(status.progress, 1);
        ++cached;
    });
    link.Load(downloads, recordLoaded);
    link.Load(downloads, recordLoaded);
    EXPECT_EQ(link.GetSize(), 100);
    EXPECT_EQ(link.GetDownloadProgress(), 0);
    downloads.FinishDownload();
    // The text "none " has 5 characters, so a longer one means that a kitchen has arrived.
    app.RunUntil([&] { return loaded.size() > 5; }, 0.02);
    EXPECT_EQ(link.GetDownloadProgress(), 1);
    link.Load(downloads, recordLoaded);
    EXPECT_EQ(loaded, "none 12 12 12 ");
    EXPECT_EQ(cached, 1);

    const auto count = [&](const auto&) { ++cached; };
    link.Preload<Kitchen>(downloads, count, [] { FAIL(); });
    // The link holds a Kitchen, so asking for a Cellar takes the failure path. The counter goes
    // from 1 to 2 with the Kitchen and then to 12.
    link.Preload<Cellar>(downloads, count, [&] { cached += 10; });
    EXPECT_EQ(cached, 12);
    link.Release();
    EXPECT_FALSE(link.IsValid());
    link.Preload<Kitchen>(downloads, count, [] { FAIL(); });
    EXPECT_EQ(cached, 13) << "an asset that is on the device is passed on at once";
    // Only the asset changes here, while the package stays "Kitchen".
    link.Setup("Cellar");
    EXPECT_TRUE(!link.IsValid() && link.package == "Kitchen") << "Setup() releases the asset that was loaded before";
    // The package is on the device but no Cellar file was written, so null is passed on. The text
    // ended with "12 " until now, so the wait cannot end on the earlier "none ".
    missing.Load(downloads, recordLoaded);
    app.RunUntil([&] { return loaded.ends_with("none "); }, 0.02);
}

} // namespace
