/*
 * Tests the base classes for steps of a flow graph, and a manager that outlives its scene. The
 * graph is read from JSON and creates its items itself, so the items report to a shared string
 * instead of to the test. Starting the graph runs from the forecast along the chosen output to the
 * finish, whose callback writes the diagnostics to the log. Whether a flow belongs to the game
 * depends on the value passed at the start.
 */
#include "spare/meta/start/StartItems.h"

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "tests/TestApplication.h"

using namespace Dodi;
using AppFlow::AppFlowGraphDiagnostics;

namespace {

// Shared by both tests, so each of them clears it before anything is started.
std::string completedItems;

/// Writes down its name, and "+" if the flow is for the game.
struct Greeting final : DodiSingleOutputItem {
    std::string name;
    void Describe(Base::Fields& f) override { FIELDS(f, name); }

protected:
    void Run(AppFlowGraphDiagnostics&, std::function<void()> onCompleted) override {
        run->AddComment("hello");
        completedItems += name + (mainManager ? "+ " : "- ");
        onCompleted();
    }
};

enum class Weather { Sun, Rain };
ENUM_NAMES(Weather, Sun, Rain);

// Chooses one of several outputs by the value passed on completion. It leaves its progress at 0.3,
// so the test can see that completing one output does not finish the step.
struct Forecast final : DodiMultyOutputItem<Weather> {
protected:
    void Run(AppFlowGraphDiagnostics&, std::function<void(Weather)> onCompleted) override {
        run->state.Progress = 0.3f;
        onCompleted(Weather::Rain);
    }
};

struct Gardener final : Core::Manager {
protected:
    void OnStart() override { completedItems += "started "; }
};

} // namespace

TEST(StartItems, CanBeUsedInGraphsOfDesigners) {
    // The classes must be registered before the JSON is read, because "$type" refers to them by
    // name.
    AppFlow::AppFlowGraphItem::AddClass<Greeting>("Dodi");
    AppFlow::AppFlowGraphItem::AddClass<Forecast>("Dodi");
    TestApplication app;
    AppFlow::AppFlowGraph graph;
    // Rain leads from item 1 to 3 and on to the finish, 4. Ann hangs on the output for sun, so her
    // name must not appear.
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"ItemViews": [{"ID": 1, "GraphItem": {"$type": "Forecast"}, "Outputs": {"Sun": [2], "Rain": [3]}},
                          {"ID": 2, "GraphItem": {"$type": "Greeting", "name": "Ann"}},
                          {"ID": 3, "GraphItem": {"$type": "Greeting", "name": "Bob"}, "Outputs": {"Out": [4]}},
                          {"ID": 4, "GraphItem": {"$type": "GraphFinish"}}]})",
        graph, {.types = &Engine::JsonTypes::OfContent()}));
    std::string log;
    const auto listening = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text; });
    const auto finish = [&](AppFlowGraphDiagnostics& diagnostics) {
        // Drops what was logged during the run, so that the log holds just the diagnostics.
        log.clear();
        diagnostics.LogOut(AppFlowGraphDiagnostics::OtherComments, true);
    };
    completedItems.clear();
    const AppFlow::Steps noSteps;
    // The 5 is a value other than a game, so mainManager stays null and the item writes "-".
    const auto run = graph.Start(noSteps, finish, 5);
    EXPECT_EQ(completedItems, "Bob- ") << "this flow is not for the game";
    EXPECT_TRUE(log.ends_with("Item Greeting #3 Comment: hello")) << log;
    EXPECT_FLOAT_EQ(run->at(1).Progress, 0.3f)
        << "the step is not complete, because the output for sun may still follow";

    MainManager* const game = reinterpret_cast<MainManager*>(&app); // only compared with null
    // The same graph can be started again; the new entry is appended to that of the first run.
    graph.Start(noSteps, finish, game);
    EXPECT_EQ(completedItems, "Bob- Bob+ ");
}

TEST(StartItems, ManagerSurvivesItsScene) {
    TestApplication app;
    auto& scene = app.scenes.Create("start");
    completedItems.clear();
    const Engine::Ref<Gardener> gardener = &app.scenes.Add("Gardener").Add<Gardener>();
    app.RunFrame(0.1);
    EXPECT_EQ(completedItems, "started ");
    // Unloading would normally take the objects of the scene with it, and the reference would then
    // test false.
    app.scenes.Unload(scene);
    app.RunFrame(0.1);
    EXPECT_TRUE(gardener);
}
