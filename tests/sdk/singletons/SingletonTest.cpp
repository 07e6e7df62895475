/*
 * Checks how long two kinds of singletons live: components in the scene, and configs that are read
 * from a file. Both belong to the current TestApplication, so each test makes its own, and the
 * files must be written before the first access to the config.
 */
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/singletons/AssetSingleton.h"
#include "sdk/singletons/SingletonBehaviour.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {

struct Gui : SingletonBehaviour<Gui> {
    int shown = 0;
};

/// Does not register itself as the instance, as it replaces the Created() of the base.
struct Quiet : SingletonBehaviour<Quiet> {
    void Created() override {}
};

struct Prices : AssetSingleton<Prices> {
    int lamp = 5;
    void Describe(Base::Fields& f) override { f("lamp", lamp); }
};

struct Doors : Engine::Config {
    void Describe(Base::Fields&) override {}
};

} // namespace

TEST(SingletonBehaviour, EachApplicationHasItsOwnInstance) {
    // The first round leaves `shown` at 1. The second must start at 0 again, with a new object.
    for (int i = 0; i < 2; ++i) {
        TestApplication app;
        EXPECT_FALSE(Gui::HasFoundInstance());
        EXPECT_FALSE(Gui::InstanceIfExist());
        const auto gui = Gui::Instance();
        EXPECT_EQ(gui->shown++, 0);
        EXPECT_EQ(gui->Object().Parent()->Name(), "AutoSingletons");
        // The end of a scene must not take the singleton along. The value 1 below shows that it is
        // still the same object.
        app.scenes.Unload(app.scenes.Create("room"));
        app.RunFrame(0.1);
        EXPECT_EQ(Gui::Instance()->shown, 1);
    }
    EXPECT_FALSE(Gui::Instance()) << "without an application there must be no instance";
}

TEST(SingletonBehaviour, FirstInstanceWinsAndIsNotRecreatedAfterItsEnd) {
    TestApplication app;
    auto& first = app.scenes.Add("gui").Add<Gui>();
    auto& second = app.scenes.Add("another gui").Add<Gui>();
    EXPECT_EQ(Gui::Instance(), &first);

    // The end of a component that is not the instance must leave the instance alone.
    second.Object().Destroy();
    app.RunFrame(0.1);
    EXPECT_EQ(Gui::Instance(), &first);
    first.Object().Destroy();
    app.RunFrame(0.1);
    // Once a registered instance has ended, Instance() returns null and makes no replacement. Only
    // a new component in a scene takes its place.
    EXPECT_FALSE(Gui::Instance());
    auto& third = app.scenes.Add("gui of the next scene").Add<Gui>();
    EXPECT_EQ(Gui::Instance(), &third);
}

TEST(SingletonBehaviour, UnregisteredInstanceIsRecreated) {
    TestApplication app;
    // Quiet was never registered, so its end is not remembered and Instance() makes another one.
    Quiet::Instance()->Object().Destroy();
    app.RunFrame(0.1);
    EXPECT_TRUE(Quiet::Instance());
}

TEST(AssetSingleton, ReadsItsFileOrUsesDefaults) {
    {
        TestApplication app;
        EXPECT_FALSE(Prices::DoesInstanceExist());
        EXPECT_EQ(Prices::Instance().lamp++, 5);
        EXPECT_EQ(Prices::Instance().lamp, 6);
        EXPECT_TRUE(Prices::DoesInstanceExist());
    }
    TestApplication app;
    Engine::Files::Write(app.settings.contentFolder + "/configs/Prices.json", R"({"lamp": 7})");
    // The file alone is enough for this; Instance() has not been called yet in this application.
    EXPECT_TRUE(Prices::DoesInstanceExist());
    EXPECT_EQ(Prices::Instance().lamp, 7);
}

TEST(AssetSingleton, IgnoresFilesOfOtherClasses) {
    // The first text names a class that is not registered, the second a registered one that is not
    // Prices. In both cases `lamp` starts at its default 5, not at 7.
    for (const char* text : {R"({"$type": "Prizes", "lamp": 7})", R"({"$type": "Doors"})"}) {
        TestApplication app;
        app.content.configs.Add<Doors>();
        Engine::Files::Write(app.settings.contentFolder + "/configs/Prices.json", text);
        EXPECT_FALSE(Prices::DoesInstanceExist());
        EXPECT_EQ(Prices::Instance().lamp++, 5);
        EXPECT_EQ(Prices::Instance().lamp, 6);
    }
}
