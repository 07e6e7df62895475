/*
 * Loads transition animations that must first be downloaded and checks who releases them. A fake
 * download service reports 100 bytes until Download() is called and then completes at once, so
 * that both loads can finish within a few frames.
 */
#include "spare/ui/transitions/TransitionAnimations.h"

#include "tests/ui/UiOnScreen.h"

using namespace Dodi;

TEST_F(UiOnScreen, AnimationsOfCoversCanBeDownloaded) {
    struct Downloads final : IAssetDownloads {
        bool isDownloaded = false;
        std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return isDownloaded ? 0 : 100; }
        void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override {
            isDownloaded = true;
            done(true);
        }
    } downloads;
    SkeletonTransitionBundleResources resources;
    for (const char* address : {"Transitions/Plant", "Transitions/Roller", "Transitions/Toolbox"})
        resources.transitionAnimations.push_back({{"levels", address}, {}, {}});
    resources.enterAnimation = {"levels", "Transitions/Merge"};
    int loaded = 0;
    const auto count = [&](const std::shared_ptr<Engine::SceneObject>& animation) { loaded += animation ? 1 : 0; };
    // Difficulties count from 0, so 2 selects the third entry, "Transitions/Toolbox".
    auto& pack = resources.GetLoaderAnimationsByDifficulty(2);
    EXPECT_EQ(pack.backgroundAnimation.asset, "Transitions/Toolbox");
    pack.backgroundAnimation.Load(downloads, count);
    resources.enterAnimation.Load(downloads, count);
    app.RunUntil([&] { return loaded == 2; }, 0.02);
    // Releases the enter animation only. The pack stays loaded until its own Unload() is called.
    resources.Unload();
    EXPECT_TRUE(pack.backgroundAnimation.IsValid() && !resources.enterAnimation.IsValid());
    pack.Unload();
    EXPECT_FALSE(pack.backgroundAnimation.IsValid());
}
