/*
 * Checks how the manager starts, calls, stops and removes game features, and how features get
 * their assets and hooks. Fake features write to one string in the fixture: a plus and the name
 * when activated, a minus and the name when asked to stop, a dot when updated, so many tests
 * compare that string with the expected order of calls. The fixture passes itself to the manager
 * as the source of the player's level and as the downloader, so a test changes `level` or
 * `missingBytes` to change what the manager sees. Work may go on over several frames, which the
 * tests run by hand.
 */
#include "app/features/FeaturesManager.h"

#include "app/features/Hooks.h"
#include "app/features/InTurn.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "tests/TestApplication.h"

using namespace Dodi;

namespace {

// With the default level 1, the feature is within reach of the fixture's player at level 5; a test
// that passes 8 gets a feature the player has not reached. Features look at their config again
// later, so a test can still change it after `AddFeature`.
struct SomeConfig final : RemoteConfigForControllerWithInstance<SomeConfig> {
    explicit SomeConfig(std::vector<std::string> others = {}, int level = 1) {
        enable = true;
        DependenceOnFeaturesNames = std::move(others);
        DownloadTriggerData.Match3LevelIndex = StartEventTriggerData.Match3LevelIndex = level;
    }
    void SwitchOff() { enable = false; }
};

struct Feature : FeatureController, IUpdatable {
    Feature(const char* name, const ControllerConfig& config, std::string& log)
        : FeatureController(name, config), log(log) {}
    void Update() override {
        if (isBroken) throw std::runtime_error("broken");
        log += '.';
    }
    bool isBroken = false, refuses = false;

protected:
    // A broken feature throws before it writes to the log and before it calls `done`, so the
    // manager has to go on without an answer. A refusing one is logged and answers false.
    void Activate(Outcome done) override {
        if (isBroken) throw std::runtime_error("broken");
        log += '+' + FeatureName();
        done(!refuses);
    }
    // The call is logged even if the feature refuses, so the log shows attempts, not successes.
    // When forced, it answers true whatever `refuses` says.
    void Deactivate(Outcome done, bool isForced) override {
        log += '-' + FeatureName();
        done(isForced || !refuses);
    }
    std::string& log;
};

struct Greeting final : Feature, IEnterMetaShowChainHandler {
    using Feature::Feature;
    // Read on each call of `GetPriority`, so a test can set it through the reference that
    // `AddFeature` returns, before the features are activated.
    int priority = 0;
    int GetPriority() const override { return priority; }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState, Engine::Completion<Shown> done) override { done(Shown::Something); }
};

struct Features : testing::Test, IMatch3LevelProvider, IAssetDownloads {
    TestApplication app;
    FeaturesManager manager{*this, *this, true}; // on a device that counts as DevicesQuality::HighEnd
    std::string log;
    std::int64_t missingBytes = 0;
    int level = 5, downloads = 0;

    int CurrentMatch3LevelIndex() const override { return level; }
    std::int64_t GetDownloadSize(const std::vector<std::string>&) const override { return missingBytes; }
    void Download(const std::vector<std::string>&, Engine::Completion<bool> done) override {
        ++downloads;
        // Set before `done` runs, so that a size asked for in the callback is already 0.
        missingBytes = 0;
        done(true);
    }
    /// Activates all features and runs up to 5 frames. Returns whether all have answered.
    bool Activate() {
        bool isDone = false;
        manager.TryActivate([&] { isDone = true; });
        for (int i = 0; i < 5 && !isDone; ++i) app.RunFrame(0.02);
        return isDone;
    }
};

// The features are added in the reverse of the expected order, so the order of adding can't
// explain the result: 9 comes before 5, and the feature without a priority comes last.
TEST_F(Features, AreCalledInOrderOfPriority) {
    SomeConfig config;
    manager.AddFeature<Feature>("Quiet", config, log);
    manager.AddFeature<Greeting>("Low", config, log).priority = 5;
    manager.AddFeature<Greeting>("High", config, log).priority = 9;
    EXPECT_TRUE(Activate());
    EXPECT_EQ(log, "+High+Low+Quiet");
    EXPECT_TRUE(Activate());
    EXPECT_EQ(log, "+High+Low+Quiet") << "active features must not be activated again";
}

TEST_F(Features, WaitForFeaturesTheyDependOn) {
    // A is added first but needs B, so B goes first. B itself needs a feature that was never
    // added, which must not hold it back. C and D need each other: neither is activated, yet the
    // callback must still come within the 5 frames.
    SomeConfig none, needsB({"B"}), needsUnknown({"Unknown"}), circle({"D"}), circleBack({"C"});
    manager.AddFeature<Feature>("A", needsB, log);
    manager.AddFeature<Feature>("B", needsUnknown, log);
    manager.AddFeature<Feature>("C", circle, log);
    manager.AddFeature<Feature>("D", circleBack, log);
    EXPECT_TRUE(Activate()) << "features that need each other must not wait for ever";
    EXPECT_EQ(log, "+B+A");
}

TEST_F(Features, CanBeActivatedWithoutWaiting) {
    SomeConfig none, needsA({"A"});
    manager.AddFeature<Feature>("A", none, log);
    auto& second = manager.AddFeature<Feature>("B", needsA, log);
    bool isDone = false;
    // With false as the second argument, the callback comes during the call itself: no frame has
    // run when `isDone` is checked. B follows in the next frames.
    manager.TryActivate([&] { isDone = true; }, false);
    EXPECT_TRUE(isDone && !second.Activated()) << "without waiting, the call must return before B is active";
    for (int i = 0; i < 3; ++i) app.RunFrame(0.02);
    EXPECT_EQ(log, "+A+B");
}

TEST_F(Features, FailingFeatureDoesNotAffectOthers) {
    SomeConfig config;
    auto& broken = manager.AddFeature<Feature>("Broken", config, log);
    auto& good = manager.AddFeature<Feature>("Good", config, log);
    broken.isBroken = true;
    EXPECT_TRUE(Activate());
    EXPECT_TRUE(good.Activated() && !broken.Activated());
    // Activating again gives the feature that failed a second chance; the count of 2 at the end
    // shows that it took it.
    broken.isBroken = false;
    EXPECT_TRUE(Activate());
    broken.isBroken = true;
    log.clear();
    // Both features are active here, but Broken throws before it writes its dot. The exception
    // must not leave the loop, and the feature stays active afterwards.
    manager.ForeachActiveFeatures<IUpdatable>([](IUpdatable& feature) { feature.Update(); });
    EXPECT_EQ(log, ".");
    EXPECT_EQ(manager.GetActiveFeatures<IUpdatable>().size(), 2u);
}

TEST_F(Features, HaveOnePriorityAtHomeAndAnotherAfterLevels) {
    struct Event final : Feature, IEnterMetaShowChainHandler, IMatch3FinalExtraStepsHandler {
        using Feature::Feature;
        int atHome = 0, afterLevel = 0;
        int GetPriority() const override { return atHome; }
        int GetPriority(AfterLevel) const override { return afterLevel; }
        bool IsNeedLockInputBeforeShowChain() const override { return false; }
        void Show(GameState, Engine::Completion<Shown> done) override { done(Shown::Nothing); }
        void CheckExtraStep(Engine::Completion<> next) override { next(); }
    };
    SomeConfig config;
    auto& first = manager.AddFeature<Event>("First", config, log);
    auto& second = manager.AddFeature<Event>("Second", config, log);
    // The numbers are crossed: at home First has 2 against 1, after a level Second has 2 against
    // 1. If one priority served both hooks, one of the two checks below would fail.
    first.atHome = second.afterLevel = 2;
    first.afterLevel = second.atHome = 1;
    EXPECT_TRUE(Activate());
    EXPECT_EQ(ByPriority<IEnterMetaShowChainHandler>(manager).front(), &first);
    EXPECT_EQ(ByPriority<IMatch3FinalExtraStepsHandler>(manager).front(), &second);
}

TEST_F(Features, SomeAreActivatedBeforeAllOthers) {
    SomeConfig config, early;
    early.IsNeedToBeActivatedOnStartup = true;
    manager.AddFeature<Feature>("Broken", early, log).isBroken = true;
    manager.AddFeature<Feature>("Late", config, log);
    manager.AddFeature<Feature>("Early", early, log);
    bool isDone = false;
    // Late isn't marked for startup, so it stays out of the log. Broken is marked and throws,
    // which must not keep Early from being activated. No frame is run, so the callback has to come
    // during the call.
    manager.TryActivateOnStartup([&] { isDone = true; });
    EXPECT_TRUE(isDone);
    EXPECT_EQ(log, "+Early");
}

TEST_F(Features, GameCanEndWhileTheyAreActivated) {
    SomeConfig config, needsA({"A"});
    {
        // B waits for A, so the activation is still unfinished when the end of this block destroys
        // the manager. The frame after it must not resume that work, hence no B in the log.
        FeaturesManager endingManager{*this, *this, true};
        endingManager.AddFeature<Feature>("B", needsA, log);
        endingManager.AddFeature<Feature>("A", config, log);
        endingManager.TryActivate({});
    }
    app.RunFrame(0.02);
    EXPECT_EQ(log, "+A");
}

TEST_F(Features, CanRefuseDeactivationUnlessForced) {
    SomeConfig config;
    auto& feature = manager.AddFeature<Feature>("Event", config, log);
    EXPECT_TRUE(Activate());
    feature.refuses = true;
    int callbacks = 0;
    // The third round finds the feature inactive already: the callback comes again, but
    // `Deactivate` is not called, hence three callbacks and only two minuses in the log.
    for (const bool isForced : {false, true, true}) {
        manager.TryDeactivate([&] { ++callbacks; }, isForced);
        EXPECT_EQ(feature.Activated(), !isForced);
    }
    EXPECT_EQ(callbacks, 3);
    EXPECT_EQ(log, "+Event-Event-Event");
}

TEST_F(Features, GetTheAssetsThatExist) {
    Engine::Files::Write(TestApplication::Folder() + "/content/templates/Window.json", "{}");
    const std::string name = "Event";
    FeatureAssets assets(name);
    assets.AddAssetRef<Engine::SceneObject>("window", "Window");
    // Nothing exists under this name, nor for the atlas below. Loading must still finish and call
    // back, leaving this key without an asset.
    assets.AddAssetRef<Engine::SceneObject>("lost", "Nowhere");
    EXPECT_THROW(assets.AddAssetRef<Engine::SceneObject>("lost", "Window"), std::invalid_argument);
    const Modules::General::SpriteAtlasRef atlases[]{Modules::General::SpriteAtlasRef("Nowhere")};
    assets.AddSpriteAtlasRefs(atlases);
    bool isLoaded = false;
    assets.LoadAssets([&] { isLoaded = true; });
    app.RunUntil([&] { return isLoaded; });
    EXPECT_TRUE(assets.GetLoadedAsset<Engine::SceneObject>("window"));
    EXPECT_FALSE(assets.GetLoadedAsset<Engine::Sprite>("window")) << "an object must not be returned as a sprite";
    EXPECT_FALSE(assets.GetLoadedAsset<Engine::SceneObject>("lost"));
    assets.UnloadAssets();
    EXPECT_FALSE(assets.GetLoadedAsset<Engine::SceneObject>("window"));
}

TEST_F(Features, HooksCanBeSubscribedByOtherClasses) {
    struct Other final : IUpdatable, IEnterMetaHandler {
        std::string calls;
        void Update() override { calls += "u"; }
        void EnterMeta(GameState) override { calls += "m"; }
    } other;
    // `Other` isn't a feature, but the loops over active features reach it as well. It implements
    // two hooks and subscribes to one, so coming home adds `m` without `u`.
    EXPECT_TRUE(manager.Listeners.Subscribe<IEnterMetaHandler>(other));
    EXPECT_FALSE(manager.Listeners.Subscribe<IEnterMetaHandler>(other));
    const auto comeHome = [this] {
        manager.ForeachActiveFeatures<IEnterMetaHandler>([](auto& feature) { feature.EnterMeta(GameState{}); });
        manager.ForeachActiveFeatures<IUpdatable>([](auto& feature) { feature.Update(); });
    };
    comeHome();
    EXPECT_EQ(other.calls, "m");
    EXPECT_TRUE(manager.Listeners.Unsubscribe<IEnterMetaHandler>(other));
    EXPECT_FALSE(manager.Listeners.Unsubscribe<IEnterMetaHandler>(other));
    comeHome();
    EXPECT_EQ(other.calls, "m");
}

TEST_F(Features, CanBeRemoved) {
    SomeConfig config;
    auto& first = manager.AddFeature<Feature>("One", config, log);
    manager.AddFeature<Greeting>("Other", config, log);
    // Nothing is active yet, so this counts the added features, not the active ones.
    EXPECT_EQ(manager.GetFeatures<IUpdatable>().size(), 2u);
    EXPECT_EQ(manager.RemoveFeature(first).get(), &first);
    EXPECT_TRUE(Activate());
    EXPECT_EQ(log, "+Other");
}

TEST_F(Features, AreActivatedWhenTheirAssetsAreDownloaded) {
    SomeConfig config({}, 8);
    config.RequiredBundleLabels = {"event"};
    auto& feature = manager.AddFeature<Feature>("Event", config, log);
    missingBytes = 100;
    EXPECT_FALSE(manager.TryDownload()) << "features of later levels must not be downloaded";
    EXPECT_TRUE(Activate());
    EXPECT_FALSE(feature.Activated());
    // The cheat lets the feature run although it needs level 8 and the player is at 5. The fake
    // download then sets `missingBytes` back to 0, so the second `TryDownload` finds nothing to
    // do.
    feature.SetCheatActivated(true);
    EXPECT_TRUE(feature.MayRun() && !feature.IsAvailableByLevel());
    EXPECT_TRUE(manager.TryDownload());
    EXPECT_FALSE(manager.TryDownload());
    missingBytes = 100; // the server has a newer package
    const int before = downloads;
    // True doesn't mean here that a download has begun: bytes are missing again, but the count of
    // downloads stays the same.
    EXPECT_TRUE(manager.TryDownload());
    EXPECT_EQ(downloads, before) << "each feature must be downloaded only once per run of the game";
    missingBytes = 0;
    feature.SetCheatActivated(false);
    EXPECT_TRUE(Activate());
    EXPECT_TRUE(feature.Activated());
    EXPECT_FALSE(feature.IsAvailableByLevel());

    // The manager was built for a high-end device, so a config for low-end devices disables the
    // feature, without it being added again.
    config.SupportedDevices = DevicesQuality::LowEnd;
    EXPECT_FALSE(feature.IsEnabled());
    config.SupportedDevices = DevicesQuality::HighEnd;
    EXPECT_TRUE(feature.IsEnabled());
    config.SwitchOff();
    EXPECT_FALSE(feature.IsEnabled());
    // Even force has no effect once the config is switched off, unlike in the test of refused
    // deactivation.
    manager.TryDeactivate({}, true);
    EXPECT_TRUE(feature.Activated()) << "a feature that was switched off must stay active until the next start";
}

} // namespace
