/*
 * Fake plugins and lifecycle handlers append short marks to one shared string, and the tests
 * compare that whole string to prove who was called and in which order. Plugins mark their
 * configure and run steps, handlers mark launch, resume, pause and quit. A test registers its
 * fakes first, then calls RunAsync and, where a plugin waits, runs frames before it looks at the
 * marks.
 */
#include "sdk/host/AppHost.h"

#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::Vorrel;

namespace {

// Outlives a single test, so the fixture's constructor has to clear it.
std::string events;

// The name is a template parameter so that plugins with different letters are different types.
// GetPlugin can then find this very one by its type.
template <char name, AppHostLayer layer>
struct Plugin : IAppHostPlugin {
    AppHostLayer Layer() const override { return layer; }
    void Setup(AppHost& host) override { EXPECT_EQ(host.GetPlugin<Plugin>(), this); }
    Engine::Routine ConfigureAsync(AppHost&) override {
        (events += name) += "c ";
        co_await Engine::NextFrame();
    }
    Engine::Routine RunAsync(AppHost&) override {
        (events += name) += "r ";
        co_return;
    }
};

struct BrokenPlugin : IAppHostPlugin {
    Engine::Routine RunAsync(AppHost&) override {
        throw std::runtime_error("broken");
        // Not reached, but the keyword makes this function a coroutine, so the exception ends up
        // in the routine instead of leaving the call.
        co_return;
    }
};

struct Handler : IAppLifecycleHandler {
    explicit Handler(char name) : name(name) {}
    void OnAppLaunch() override { Add("L"); }
    void OnAppResume() override { Add("R"); }
    void OnAppPause() override {
        Add("P");
        // Runs after the mark is written, so "P" is recorded even if the hook throws.
        if (whenPaused) whenPaused();
    }
    void OnAppQuit() override { Add("Q"); }
    void Add(const char* event) { ((events += name) += event) += ' '; }

    const char name;
    std::function<void()> whenPaused;
};

class AppHostTest : public testing::Test {
protected:
    AppHostTest() { events.clear(); }

    TestApplication application;
    Handler a{'a'}, b{'b'}, c{'c'};
    // Declared last and therefore destroyed first, while the application and the handlers still
    // exist.
    AppHost host;
};

} // namespace

TEST_F(AppHostTest, RunsPluginsLayerByLayerAndThenLaunches) {
    host.AddPlugin(std::make_unique<Plugin<'C', AppHostLayer::Application>>())
        .AddPlugin(std::make_unique<Plugin<'A', AppHostLayer::Internal>>())
        .AddPlugin(std::make_unique<Plugin<'B', AppHostLayer::Internal>>());
    // Same letter and layer mean the same type, which a host takes once.
    EXPECT_THROW(host.AddPlugin(std::make_unique<Plugin<'A', AppHostLayer::Internal>>()), std::logic_error);
    host.lifecycle.Add(a);

    const auto start = host.RunAsync();
    EXPECT_EQ(AppHost::Instance(), &host);
    EXPECT_EQ(host.services.GetService<AppHost>(), &host);
    application.Resume(); // means nothing yet
    for (int frame = 0; frame < 4; ++frame) application.RunFrame(0.02);
    EXPECT_FALSE(start.IsRunning());
    // Both Internal plugins configure, then both run. C was added first but belongs to a later
    // layer, so it begins after them, and the handler hears of the launch when all plugins are
    // through.
    EXPECT_EQ(events, "Ac Bc Ar Br Cc Cr aL aR ");

    AppHost another;
    EXPECT_THROW(another.RunAsync(), std::logic_error);
}

TEST_F(AppHostTest, APluginThatFailsEndsTheStart) {
    host.AddPlugin(std::make_unique<BrokenPlugin>());
    host.lifecycle.Add(a);
    // No frame is needed: the plugin throws before it waits for anything.
    EXPECT_TRUE(host.RunAsync().HasFailed());
    EXPECT_EQ(events, "");
}

TEST_F(AppHostTest, TellsHandlersForwardsAndBackwards) {
    host.lifecycle.Add(a, 5);
    host.lifecycle.Add(b, AppHostLayer::PostInternal, -1000);
    host.lifecycle.Add(c, -5);
    // A second registration of the same handler doesn't make it hear an event twice.
    host.lifecycle.Add(c, AppHostLayer::Internal);
    host.RunAsync();
    EXPECT_EQ(events, "bL cL aL bR cR aR ");
    events.clear();

    // Pausing goes backwards, from a to b, so c is removed in the middle of the round, just before
    // its turn.
    a.whenPaused = [&] {
        host.lifecycle.Remove(c);
        throw std::runtime_error("broken");
    };
    application.Pause();
    application.Pause();
    EXPECT_EQ(events, "aP bP ") << "who has gone is not told, and an error stops nobody else";
    application.Resume();
    events.clear();

    application.Quit();
    // Quitting a resumed application pauses it first. The hook throws again here, yet the quit
    // marks still follow.
    EXPECT_EQ(events, "aP bP aQ bQ ");
    EXPECT_EQ(AppHost::Instance(), nullptr);
}
