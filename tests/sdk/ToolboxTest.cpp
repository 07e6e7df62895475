/*
 * Small, separate tests for helpers of the toolbox: access to fields by name, serialized values,
 * stack traces, paths, asset links, splash sizes, service slots and sprite atlases. Tests that
 * touch files, scenes or the screen start an application of their own, which has to exist before
 * its folders are filled. Many checks build on the state that the lines before have left, so their
 * order within a test matters.
 */
#include "base/Text.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Screen.h"
#include "sdk/assets/AssetLink.h"
#include "sdk/assets/SpriteAtlases.h"
#include "sdk/services/ServiceSlots.h"
#include "sdk/utilities/PathUtils.h"
#include "sdk/utilities/ReflectionHelper.h"
#include "sdk/utilities/Splash.h"
#include "sdk/values/SerializedValues.h"
#include "tests/sdk/SoundFile.h"
#include "tests/sdk/TestApplication.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace Modules::General;
using namespace testing;

namespace {

struct Lamp {
    int power = 40;
    std::string shade = "green";
    bool isOn = false;
    void Switch() { isOn = !isOn; }
    void Describe(Base::Fields& f) {
        // Just `power` carries the remote mark, by which the fields are filtered further down.
        f.Remote("power", power)("shade", shade)("isOn", isOn).Action<&Lamp::Switch>("Switch", this);
    }
};

} // namespace

TEST(ReflectionHelper, ReachesWhatAClassDescribesByName) {
    using Helper = Reflection::ReflectionHelper;
    Lamp lamp;
    // The result points to the field; an unknown name gives null, but a wrong type throws.
    EXPECT_EQ(*Helper::GetFieldValue<int>(&lamp, "power"), 40);
    Helper::SetFieldValue(&lamp, "power", 60);
    // A misspelt name is passed over in silence and changes nothing.
    Helper::SetFieldValue(&lamp, "pover", 80);
    EXPECT_EQ(lamp.power, 60);
    EXPECT_EQ(Helper::GetFieldValue<int>(&lamp, "pover"), nullptr);
    EXPECT_THROW(Helper::GetFieldValue<std::string>(&lamp, "power"), std::bad_cast);

    // Switches the lamp on, which the next check reads.
    Helper::CreateDelegateToMethod(&lamp, "Switch")({});
    EXPECT_TRUE(Helper::CreateDelegateToPropertyGet<bool>(&lamp, "isOn", true)());
    // The last argument decides what happens when the types don't match: false gives an empty
    // delegate, true an exception.
    EXPECT_FALSE((Helper::CreateDelegateToPropertySet<std::string>(&lamp, "isOn", false)));
    EXPECT_THROW(Helper::CreateDelegateToPropertySet<std::string>(&lamp, "isOn", true), std::invalid_argument);
    EXPECT_THROW(Helper::CreateDelegateToMethod(&lamp, "Burn"), std::invalid_argument);
}

TEST(SerializedValues, KeepTheirTypesInFiles) {
    using namespace Serialization;
    SerializedValue value(Base::Vector2(1, 2), "place"), read;
    EXPECT_TRUE(Engine::FromJson(Engine::ToJson(value), read));
    EXPECT_EQ(std::get<Base::Vector2>(read.Value()), Base::Vector2(1, 2));
    EXPECT_EQ(read.ParameterName(), "place");
    // Once it holds a vector, the value accepts no other type.
    EXPECT_THROW(read.SetValue(true), std::bad_variant_access);

    JSONSerializedValue any;
    any.SetValue(Lamp{.power = 7});
    EXPECT_EQ(any.Value<Lamp>()->power, 7);
    EXPECT_FALSE(any.Value<int>());

    Lamp old, changed{.power = 100, .shade = "red"};
    const auto isRemote = [](const Base::FieldMarks& marks) { return marks.remote != nullptr; };
    const auto difference = SerializeUtility::DiffFields(old, changed, isRemote);
    // Power and shade both differ, but the filter lets only marked fields through.
    ASSERT_EQ(difference.size(), 1u) << "the shade is not marked";
    difference[0].ApplyValue(old);
    EXPECT_EQ(old.power, 100);

    SerializableDictionary<std::string, int> prices;
    EXPECT_TRUE(Engine::FromJsonText(R"({"keysList": ["a", "b", "c"], "valuesList": [1, 2]})", prices));
    // The key "c" has no value and is dropped. So "b" gives 2, "c" gives the fallback 5, and the
    // sum is 7.
    EXPECT_EQ(prices.size(), 2u);
    EXPECT_EQ(prices.Get("b", 0) + prices.Get("c", 5), 7);
}

namespace {

/// What the trace says, and where its caller goes on.
[[gnu::noinline]] std::pair<std::string, void*> Fail(int hiddenCalls) {
    // Must stay a call of its own, or there would be no return address here that belongs to the
    // test.
    return {Assertions::AssertionException("broken", hiddenCalls).StackTrace(), __builtin_return_address(0)};
}

} // namespace

TEST(AssertionException, TellsWhereItWasThrown) {
    const auto whole = Fail(0), shorter = Fail(1);
    for (const auto& [trace, caller] : {whole, shorter}) {
        std::ostringstream address;
        address << caller;
        // The caller is found in the shorter trace too, so the hidden call is not the caller's.
        EXPECT_THAT(trace, HasSubstr(address.str()));
    }
    EXPECT_EQ(Base::Split(whole.first, "\n").size(), Base::Split(shorter.first, "\n").size() + 1);
}

TEST(PathUtils, TakesPathsApart) {
    using HelperClasses::PathUtils;
    // A slash at the end doesn't count as a component of its own: "a/b/" loses its "b".
    for (auto [path, rest] : {std::pair("a/b/c", "a/b"), {"a/b/", "a"}, {"/a", ""}, {"abc", ""}, {"a", ""}})
        EXPECT_EQ(PathUtils::RemoveLastPathComponent(path), rest) << path;
    // The last dot of the whole path counts, even one in a folder's name, so "dir.old/file" gives
    // "dir".
    for (auto [path, rest] : {std::pair("dir/file.txt", "dir/file"),
                              {"dir.old/file", "dir"},
                              {"file.", ""},
                              {"file", ""},
                              {"archive.tar.gz", "archive.tar"}})
        EXPECT_EQ(PathUtils::RemovePathExtension(path), rest) << path;
    EXPECT_EQ(PathUtils::ValidatePathSeparators("a//b\\c/"), "a/b/c");
    EXPECT_EQ(PathUtils::AppendWebFilePrefix("jar:file://a"), "jar:file://a");
    // A second part that starts at the root replaces the first. The two results are "a/b" and
    // "/b", joined here without anything between them.
    EXPECT_EQ(PathUtils::AppendPathComponent("a", "b") + PathUtils::AppendPathComponent("a", "/b"), "a/b/b");

    TestApplication application;
    const std::string root = application.settings.contentFolder;
    Engine::Files::Write(root + "/configs/ui/Shop.json", "{}");
    Engine::Files::Write(root + "/configs/Home.json", "{}");
    using enum PathUtils::PathPatternType;
    // The pattern needs to match only the end of the path, and the star stands for the rest of the
    // name.
    EXPECT_EQ(PathUtils::FindPathByPattern("/ui/S*.json", File), root + "/configs/ui/Shop.json");
    EXPECT_EQ(PathUtils::FindPathByPattern("configs\\ui", Directory), root + "/configs/ui");
    // The file exists, but not in a folder `ui`.
    EXPECT_EQ(PathUtils::FindPathByPattern("ui/Home.json", File), "");
}

TEST(OlderAssetLink, FindsAssetsByTheirIds) {
    TestApplication application;
    const std::string root = application.settings.contentFolder;
    // Links hold ids, and this file leads from an id to a path. "3" points out of the content
    // folder and "4" is left out, so neither may find anything.
    Engine::Files::Write(root + "/guids",
                         R"({"1": "Assets/Ui/Resources/Ui/Click.wav", "2": "Assets/StreamingAssets/a.txt",
                                              "3": "Assets/StreamingAssets/../../secret",
                                              "5": "Assets/Resources/Lamp.prefab"})");
    Engine::Files::Write(root + "/templates/Lamp.json", "{}");
    // Ends in .ogg although the list says .wav: the resource path has no ending, so the sound is
    // found under either.
    WriteSound(root + "/sounds/Ui/Click.ogg", 1);
    Engine::Files::Write(root + "/a.txt", "abc");
    using Link = HelperClasses::AssetLink<Engine::SoundClip>;
    Link click("1"), text("2"), outside("3"), unknown("4");
    EXPECT_EQ(click.Name() + " " + click.ResourcePath(), "Click Ui/Click");
    ASSERT_TRUE(click.GetAsset());
    EXPECT_TRUE(click.Unload());
    EXPECT_FALSE(click.IsLoaded());
    std::shared_ptr<Engine::SoundClip> arrived;
    int answers = 0;
    // The second request comes while the first is still under way; each must get its own answer.
    for (int i = 0; i < 2; ++i) click.GetAssetAsync([&](auto clip) { arrived = clip, ++answers; });
    application.RunUntil([&] { return arrived != nullptr; });
    EXPECT_EQ(answers, 2);

    // What lies in StreamingAssets is found directly in the content folder.
    EXPECT_EQ(*text.GetWeb(), "abc");
    for (Link* link : {&outside, &unknown}) EXPECT_FALSE(link->GetWeb() || link->GetAsset());
    EXPECT_FALSE(unknown.IsAssetExists());

    HelperClasses::AssetLink<Engine::SceneObject> lamp("5");
    Engine::SceneObject* copy = nullptr;
    lamp.GetInstanceAsync([&](auto* made) { copy = made; });
    application.RunUntil([&] { return copy != nullptr; });
    // Each request makes a new copy of the template.
    EXPECT_NE(copy, lamp.GetInstance());
}

TEST(Splash, FitsTheScreen) {
    using namespace Utilities;
    TestApplication application;
    application.screen.SetSize({1000, 2000});
    const auto width = [](int type) { return SplashHelperUtility::CalculateSplashSize({500, 500}, type).x; };
    // Type 0 keeps the size. Type 1 fits the splash into the screen, by 1000 / 500 = 2, and type 2
    // covers the screen, by 2000 / 500 = 4.
    EXPECT_THAT((std::vector{width(0), width(1), width(2)}), ElementsAre(500, 1000, 2000));
    EXPECT_THROW(width(3), std::logic_error);
    PlatformSplash splash{.Description = "Phone", .Width = 1080, .Height = 1920};
    EXPECT_EQ(splash.ToString(), "Phone (1080x1920)");
    splash.Orientation = PlatformSplashOrientation::Portrait;
    EXPECT_EQ(splash.ToString(), "Phone (1080x1920, Portrait)");
    // A size with a zero in it is left out of the text.
    splash.Width = 0;
    EXPECT_EQ(splash.ToString(), "Phone (Portrait)");

    auto& button = application.scenes.Add("button");
    auto& rectangle = button.Add<Engine::RectTransform>();
    auto& area = button.Add<Engine::BoxCollider2D>();
    button.Add<Box2dColliderScaler>();
    // With the pivot in the corner, the centre of the area lies half the size away from it, at
    // (15, 25).
    rectangle.SetPivot({0, 0});
    rectangle.SetSize({30, 50});
    // The collider gets its size during a frame, not when the rectangle is changed.
    application.RunFrame(0.1);
    EXPECT_EQ(area.size, Base::Vector2(30, 50));
    EXPECT_EQ(area.offset, Base::Vector2(15, 25));
}

TEST(ServiceSlots, HandOutOneObjectAType) {
    struct Diary {
        int pages = 3;
    };
    struct IWriter {};
    struct Writer : IWriter {
        Diary* diary = nullptr;
        // Looks for its lamp when asked, so the writer can be filled before any lamp is there.
        Dodi::Ioc::IocProvider<Lamp> lamp;
        void Inject(Dodi::Ioc::Injector& inject) { inject(diary); }
    };
    using Dodi::Service;
    TestApplication application;
    Writer writer;
    EXPECT_EQ(Service<Diary>::Get(true), nullptr);
    EXPECT_THROW(Dodi::Ioc::Injector::Inject(&writer), std::logic_error);
    Diary first, second{5};
    Service<Diary>::Set(&first);
    // Replaces the first diary; what is injected later gets the second.
    Service<Diary>::Set(&second);
    Service<IWriter>::Set(&writer);
    // The writer is filled although it was registered as an `IWriter`, which has no `Inject`.
    Dodi::Ioc::Injector::InjectAll();
    EXPECT_EQ(writer.diary, &second);
    EXPECT_THROW(writer.lamp.Get(), std::logic_error);
    Lamp lamp;
    Service<Lamp>::Set(&lamp);
    EXPECT_EQ(&writer.lamp.Get(), &lamp);
}

TEST(SpriteAtlases, AreHandedToWhoeverHasAskedForThem) {
    TestApplication application;
    SpriteAtlasManager manager;
    manager.Initialize();
    std::string answers;
    const auto ask = [&](const char* name) {
        // The name is copied, because the answer may come long after `ask` has returned.
        SpriteAtlasManager::AtlasRequested().Raise(name, [&, name](auto atlas) { answers += atlas->name + name; });
    };
    const auto icons = std::make_shared<Engine::Atlas>(Engine::Atlas{.name = "icons"});
    for (int i = 0; i < 2; ++i) ask("icons");
    EXPECT_EQ(answers, "");
    // Answers both who wait. Each answer adds ten letters, so three of them make the thirty below.
    manager.AddAtlas(icons);
    // A second atlas of the same name brings no further answers.
    manager.AddAtlas(std::make_shared<Engine::Atlas>(*icons));
    ask("icons");
    EXPECT_EQ(answers, "iconsiconsiconsiconsiconsicons");
    manager.RemoveAtlas(icons);
    ask("icons");
    // Removing the atlas also drops the request made just before, so adding it again answers
    // nobody.
    manager.RemoveAtlas(icons);
    manager.AddAtlas(icons);
    EXPECT_EQ(answers.size(), 30u) << "who waited was forgotten";

    SpriteAtlasLoading::SpriteAtlasLoader loader;
    PreloadSpriteAtlas::SpriteAtlasPreloader preloader(loader, manager);
    int calls = 0;
    for (int i = 0; i < 2; ++i) preloader.Initialize([&] { ++calls; });
    // The second call neither loads again nor calls back.
    EXPECT_EQ(calls, 1);
    SpriteAtlasLoading::SpriteAtlasLoaderProcess process(loader, manager);
    // Missing atlases and a repeated one must not hold up the end, which is reported once.
    process.Load({SpriteAtlasRef("missing"), SpriteAtlasRef("missing"), SpriteAtlasRef("gone")}, [&] { ++calls; });
    application.RunUntil([&] { return calls == 2; });
}
