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

/// Downloads with one package, which arrives when Bring() is called.
struct Parcels final : IAssetDownloads {
    std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return isThere ? 0 : 100; }
    void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override {
        arrived.SubscribeOnce([done] { done(true); }).Release();
    }
    void Bring() {
        Engine::Files::Write(Engine::App().settings.contentFolder + "/configs/Kitchen.json", R"({"tiles": 12})");
        isThere = true;
        arrived.Raise();
    }
    bool isThere = false;
    Base::Signal<> arrived;
};

TEST(AssetBundleLink, DownloadsItsAsset) {
    TestApplication app;
    app.content.configs.Add<Kitchen>().Add<Cellar>();
    Parcels parcels;
    AssetBundleLink<Kitchen> link("Kitchen", "Kitchen"), lost("Kitchen", "Cellar"), none;
    std::string loaded;
    const auto tell = [&](const std::shared_ptr<Kitchen>& kitchen) {
        loaded += kitchen ? std::to_string(kitchen->tiles) + " " : "none ";
    };
    none.Load(parcels, tell);
    EXPECT_FALSE(none.IsValid());
    int cached = 0;
    link.DownloadAndCache(parcels, [&](const std::shared_ptr<Kitchen>& kitchen, auto status) {
        EXPECT_EQ(kitchen ? kitchen->tiles : 0, 12);
        EXPECT_EQ(status.totalBytes, 100);
        EXPECT_EQ(status.progress, 1);
        ++cached;
    });
    link.Load(parcels, tell);
    link.Load(parcels, tell);
    EXPECT_EQ(link.GetSize(), 100);
    EXPECT_EQ(link.GetDownloadProgress(), 0);
    parcels.Bring();
    app.RunUntil([&] { return loaded.size() > 5; }, 0.02);
    EXPECT_EQ(link.GetDownloadProgress(), 1);
    link.Load(parcels, tell);
    EXPECT_EQ(loaded, "none 12 12 12 ");
    EXPECT_EQ(cached, 1);

    const auto count = [&](const auto&) { ++cached; };
    link.Preload<Kitchen>(parcels, count, [] { FAIL(); });
    link.Preload<Cellar>(parcels, count, [&] { cached += 10; });
    EXPECT_EQ(cached, 12);
    link.Release();
    EXPECT_FALSE(link.IsValid());
    link.Preload<Kitchen>(parcels, count, [] { FAIL(); });
    EXPECT_EQ(cached, 13) << "an asset that is on the device is passed on at once";
    link.Setup("Cellar");
    EXPECT_TRUE(!link.IsValid() && link.package == "Kitchen") << "Setup() releases the asset that was loaded before";
    lost.Load(parcels, tell);
    app.RunUntil([&] { return loaded.ends_with("none "); }, 0.02);
}

} // namespace
