/*
 * Exercises small helpers one by one, from paths and reflection to asset links, versions and
 * splash sizes. Tests that need files, time or a screen first create a TestApplication, write into
 * its folders and run frames until the result arrives. Kettle gives the reflection test private
 * and static members to reach by name, and Fail gives the stack trace test a call of its own to
 * look for.
 */
#include "base/Text.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "engine/window/Screen.h"
#include "spare/sdk/assets/AssetLink.h"
#include "spare/sdk/services/ServiceSlots.h"
#include "spare/sdk/storage/StorageUtility.h"
#include "spare/sdk/utilities/Constants.h"
#include "spare/sdk/utilities/PathUtils.h"
#include "spare/sdk/utilities/ReflectionHelper.h"
#include "spare/sdk/utilities/Splash.h"
#include "spare/sdk/utilities/SystemTime.h"
#include "spare/sdk/values/ExtendedVersion.h"
#include "spare/sdk/values/SerializedValues.h"
#include "tests/TestApplication.h"
#include "tests/sdk/Lamp.h"
#include "tests/sdk/sound/SoundFile.h"

#include <gmock/gmock.h>

#include <sstream>

using namespace Modules::General;
using namespace testing;

TEST(PathUtils, SplitsPaths) {
    using HelperClasses::PathUtils;
    for (auto [path, rest] : {std::pair("a/b/c", "a/b"), {"a/b/", "a"}, {"/a", ""}, {"abc", ""}, {"a", ""}})
        EXPECT_EQ(PathUtils::RemoveLastPathComponent(path), rest) << path;
    // The cut is at the last dot of the whole text, even if it stands in a folder name, and a text
    // without a dot gives an empty result.
    for (auto [path, rest] : {std::pair("dir/file.txt", "dir/file"),
                              {"dir.old/file", "dir"},
                              {"file.", ""},
                              {"file", ""},
                              {"archive.tar.gz", "archive.tar"}})
        EXPECT_EQ(PathUtils::RemovePathExtension(path), rest) << path;
    EXPECT_EQ(PathUtils::ValidatePathSeparators("a//b\\c/"), "a/b/c");
    EXPECT_EQ(PathUtils::AppendWebFilePrefix("jar:file://a"), "jar:file://a");
    // The two results are "a/b" and "/b": a second part with a leading slash replaces the first
    // one instead of being joined to it.
    EXPECT_EQ(PathUtils::AppendPathComponent("a", "b") + PathUtils::AppendPathComponent("a", "/b"), "a/b/b");

    TestApplication application;
    const std::string root = application.settings.contentFolder;
    Engine::Files::Write(root + "/configs/ui/Shop.json", "{}");
    Engine::Files::Write(root + "/configs/Home.json", "{}");
    using enum PathUtils::PathPatternType;
    // A pattern matches the end of a path below the content folder, with either kind of slash. So
    // "ui/Home.json" finds nothing, because Home.json lies directly in configs.
    EXPECT_EQ(PathUtils::FindPathByPattern("/ui/S*.json", File), root + "/configs/ui/Shop.json");
    EXPECT_EQ(PathUtils::FindPathByPattern("configs\\ui", Directory), root + "/configs/ui");
    EXPECT_EQ(PathUtils::FindPathByPattern("ui/Home.json", File), "");
}

TEST(SystemTime, CountsFromTheFirstCall) {
    TestApplication application;
    const double begin = HelperClasses::SystemTime::time();
    for (int second = 0; second < 10; ++second) application.RunFrame(1);
    EXPECT_NEAR(HelperClasses::SystemTime::timeSinceLaunch(), 10, 0.001);
    EXPECT_NEAR(HelperClasses::SystemTime::time() - begin, 10, 0.001);
}

TEST(ReflectionHelper, AccessesDescribedFieldsByName) {
    using Helper = Reflection::ReflectionHelper;
    Lamp lamp;
    EXPECT_EQ(*Helper::GetFieldValue<int>(&lamp, "power"), 40);
    Helper::SetFieldValue(&lamp, "power", 60);
    Helper::SetFieldValue(&lamp, "pover", 80);
    EXPECT_EQ(lamp.power, 60);
    EXPECT_EQ(Helper::GetFieldValue<int>(&lamp, "pover"), nullptr);
    EXPECT_THROW(Helper::GetFieldValue<std::string>(&lamp, "power"), std::bad_cast);
}

namespace {

// Its members are private and can be reached by name only because DescribeMembers registers them.
// The getters return a reference, a value or a static value, so each of these forms gets bound.
class Kettle {
public:
    static void DescribeMembers(Reflection::Members<Kettle>& members) {
        members.StaticField("made", made).Method("Make", &Kettle::Make).Method("Pour", &Kettle::Pour);
        members.Property<int>("Water", &Kettle::Water, &Kettle::Fill).Property<bool>("IsHot", &Kettle::IsHot, nullptr);
        members.Property<int>("Made", &Kettle::Made, nullptr);
    }

private:
    static std::string Make(const std::string& name) { return name + std::to_string(++made); }
    static int Made() { return made; }
    int Pour(int cups) { return water -= cups; }
    const int& Water() const { return water; }
    void Fill(int cups) {
        // Throws before the assignment, so a refused amount leaves the old one in place: the test
        // reads 5 again after trying 10.
        if (cups > 9) throw std::out_of_range("it is too small");
        water = cups;
    }
    bool IsHot() const { return true; }

    // One counter for all kettles, which outlives each of them. Make raises it before use, so the
    // first name ends in 1.
    static inline int made = 0;
    int water = 3;
};

} // namespace

TEST(ReflectionHelper, AccessesPropertiesMethodsAndStaticMembers) {
    using Helper = Reflection::ReflectionHelper;
    using Reflection::BindingFlags;
    // The null pointer still carries the type Kettle and stands for "no object" when static
    // members are accessed. With a real object the static field "made" is not found.
    Kettle kettle, *const noObject = nullptr;
    EXPECT_EQ(Helper::GetPropertyValue<int>(&kettle, "Water"), 3);
    Helper::SetPropertyValue(&kettle, "Water", 5);
    // Writing to an unknown property, or to one whose setter is null, does nothing. Reading with
    // the wrong type throws, and an exception from the setter itself reaches the caller.
    Helper::SetPropertyValue(&kettle, "Tea", 7);
    Helper::SetPropertyValue(&kettle, "IsHot", false);
    EXPECT_EQ(Helper::GetPropertyValue<int>(&kettle, "Water"), 5);
    EXPECT_EQ(Helper::GetPropertyValue<int>(&kettle, "Tea"), std::nullopt);
    EXPECT_THROW(Helper::GetPropertyValue<bool>(&kettle, "Water"), std::bad_cast);
    EXPECT_THROW(Helper::SetPropertyValue(&kettle, "Water", 10), std::out_of_range);
    EXPECT_EQ(Helper::CreateDelegateToPropertyGet<int()>(&kettle, "Water", true)(), 5);
    Helper::CreateDelegateToPropertySet<void(int)>(&kettle, "Water", true)(6);
    EXPECT_THROW(Helper::CreateDelegateToPropertySet<void(bool)>(&kettle, "IsHot", false), std::logic_error);

    // The setter above left 6 cups, so pouring 2 returns 4.
    EXPECT_EQ(Helper::CreateDelegateToMethod<int(int)>("Pour", BindingFlags::Instance, true, &kettle)(2), 4);
    // The signature void() does not fit Pour. The flag decides how that is reported: false gives
    // an empty delegate, true throws. An instance method requested as static throws even with
    // false.
    EXPECT_FALSE(Helper::CreateDelegateToMethod<void()>("Pour", BindingFlags::Instance, false, &kettle));
    EXPECT_THROW(Helper::CreateDelegateToMethod<void()>("Pour", BindingFlags::Instance, true, &kettle),
                 std::invalid_argument);
    EXPECT_THROW(Helper::CreateDelegateToMethod<int(int)>("Pour", BindingFlags::Static, false, noObject),
                 std::logic_error);

    // Without a signature in the call, the delegate comes back in a std::any that holds the exact
    // type made for Make. The cast must name that type, const reference included, or it throws
    // std::bad_any_cast.
    const std::any make = Helper::CreateDelegateToMethod<Kettle>("Make", BindingFlags::Static);
    EXPECT_EQ(std::any_cast<std::function<std::string(const std::string&)>>(make)("tin"), "tin1");
    EXPECT_EQ(*Helper::GetFieldValue<int>(noObject, "made"), 1);
    EXPECT_EQ(Helper::GetFieldValue<int>(&kettle, "made"), nullptr);
    Helper::SetFieldValue(noObject, "made", 8);
    EXPECT_EQ(Helper::GetPropertyValue<int>(noObject, "Made"), 8);
}

TEST(SerializedValues, KeepTheirTypesInFiles) {
    using namespace Serialization;
    SerializedValue value(Base::Vector2(1, 2), "place"), read;
    EXPECT_TRUE(Engine::FromJson(Engine::ToJson(value), read));
    EXPECT_EQ(std::get<Base::Vector2>(read.Value()), Base::Vector2(1, 2));
    EXPECT_EQ(read.ParameterName(), "place");
    EXPECT_THROW(read.SetValue(true), std::bad_variant_access);

    JSONSerializedValue any;
    any.SetValue(Lamp{.power = 7});
    EXPECT_EQ(any.Value<Lamp>()->power, 7);
    EXPECT_FALSE(any.Value<int>());

    Lamp old, changed{.power = 100, .shade = "red"};
    const auto isRemote = [](const Base::FieldMarks& marks) { return marks.remote != nullptr; };
    const auto difference = SerializeUtility::DiffFields(old, changed, isRemote);
    ASSERT_EQ(difference.size(), 1u) << "the field \"shade\" has no such mark";
    difference[0].ApplyValue(old);
    EXPECT_EQ(old.power, 100);

    struct Shop {
        std::map<std::string, int> prices;
        void Describe(Base::Fields& f) { FIELDS(f, prices); }
    } shop{{{"lamp", 1}}};
    // The entry "vase" can be read and "lamp" cannot; the size of 1 shows that the map is not left
    // half filled. The readable text after it replaces the whole map, so "lamp" disappears.
    Serialization::SerializedField{"prices", R"({"vase": 2, "lamp": {}})"}.ApplyValue(shop);
    EXPECT_EQ(shop.prices.size(), 1u) << "a value that can't be read changes nothing";
    Serialization::SerializedField{"prices", R"({"vase": 2})"}.ApplyValue(shop);
    EXPECT_EQ(shop.prices, (std::map<std::string, int>{{"vase", 2}}));

    SerializableDictionary<std::string, int> prices;
    // The third key has no value and is dropped, so Get("c", 5) falls back to 5 and the sum is 2 +
    // 5.
    EXPECT_TRUE(Engine::FromJsonText(R"({"keysList": ["a", "b", "c"], "valuesList": [1, 2]})", prices));
    EXPECT_EQ(prices.size(), 2u);
    EXPECT_EQ(prices.Get("b", 0) + prices.Get("c", 5), 7);
}

namespace {

/// Returns a stack trace, and the address at which the caller of this function continues.
[[gnu::noinline]] std::pair<std::string, void*> Fail(int hiddenCalls) {
    // The address lies in the caller, just after the call. This needs a call that really happens:
    // if the function were inlined, the address would belong to the caller's caller.
    return {Assertions::AssertionException("broken", hiddenCalls).StackTrace(), __builtin_return_address(0)};
}

} // namespace

TEST(AssertionException, ContainsTheCallStack) {
    // A hidden call takes the frame of Fail out of the trace, but the test itself stays in it. So
    // both traces contain the caller's address and differ by one line.
    const auto complete = Fail(0), shorter = Fail(1);
    for (const auto& [trace, caller] : {complete, shorter}) {
        std::ostringstream address;
        address << caller;
        EXPECT_THAT(trace, HasSubstr(address.str()));
    }
    EXPECT_EQ(Base::Split(complete.first, "\n").size(), Base::Split(shorter.first, "\n").size() + 1);
}

TEST(OlderAssetLink, FindsAssetsByTheirIds) {
    TestApplication application;
    const std::string root = application.settings.contentFolder;
    // Maps ids to asset paths. Id 3 leaves the streaming folder through "..", id 4 is absent, and
    // id 6 lies in both a streaming and a Resources folder.
    Engine::Files::Write(root + "/guids",
                         R"({"1": "Assets/Ui/Resources/Ui/Click.wav", "2": "Assets/StreamingAssets/a.txt",
                                              "3": "Assets/StreamingAssets/../../secret",
                                              "5": "Assets/Resources/Lamp.prefab",
                                              "6": "Assets/StreamingAssets/Resources/Ui/Click.wav"})");
    Engine::Files::Write(root + "/templates/Lamp.json", "{}");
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
    for (int i = 0; i < 2; ++i)
        click.GetAssetAsync([&](auto clip) {
            arrived = clip;
            ++answers;
        });
    application.RunUntil([&] { return arrived != nullptr; });
    EXPECT_EQ(answers, 2);

    std::string read;
    text.GetWebAsync([&](auto bytes) { read = *bytes; });
    EXPECT_EQ(read, "") << "the file is read in the background";
    application.RunUntil([&] { return !read.empty(); });
    EXPECT_EQ(read, "abc");
    EXPECT_TRUE(text.Unload());
    EXPECT_EQ(*text.GetWeb(), "abc");
    for (Link* link : {&outside, &unknown}) EXPECT_FALSE(link->GetWeb() || link->GetAsset());
    EXPECT_FALSE(unknown.IsAssetExists());
    Link both("6");
    EXPECT_TRUE(both.IsStreamingAsset() && both.GetAsset()) << "an asset of the content has priority over the file";
    EXPECT_EQ(&both.Copy(), &both);

    HelperClasses::AssetLink<Engine::SceneObject> lamp("5");
    Engine::SceneObject* copy = nullptr;
    for (int i = 0; i < 2; ++i) { // first while the asset is loading, then when it is loaded
        lamp.GetAssetAsync({});
        lamp.GetInstanceAsync({});
        text.GetWebAsync({});
        application.RunUntil([&] { return lamp.IsLoaded(); });
    }
    lamp.GetInstanceAsync([&](auto* made) { copy = made; });
    application.RunUntil([&] { return copy != nullptr; });
    EXPECT_NE(copy, lamp.GetInstance());
}

TEST(ServiceSlots, ProvideOneObjectPerType) {
    struct Diary {
        int pages = 3;
    };
    struct IWriter {};
    struct Writer : IWriter {
        Diary* diary = nullptr;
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
    Service<Diary>::Set(&second);
    // The writer is registered as IWriter, which has no Inject, yet InjectAll() reaches it,
    // because Set is given a pointer to Writer.
    Service<IWriter>::Set(&writer);
    Dodi::Ioc::Injector::InjectAll();
    EXPECT_EQ(writer.diary, &second);
    // The provider looks for its service when Get() is called, so it fails here and works after
    // Set without another injection.
    EXPECT_THROW(writer.lamp.Get(), std::logic_error);
    Lamp lamp;
    Service<Lamp>::Set(&lamp);
    EXPECT_EQ(&writer.lamp.Get(), &lamp);
}

TEST(ExtendedVersion, ComparesPartsAsNumbersAndThenAsTexts) {
    // Parts are compared from left to right, first as numbers and then as texts. So " 1.2" comes
    // before "1": the first parts are equal as numbers, a space sorts before a digit, and the 2 is
    // not reached. In the same way "1.01" precedes "1.1", while 1.2 precedes 1.10 because 2 is
    // less than 10.
    const char* const ascending[] = {" 1.2", "1", "1.0", "1.01", "1.1", "1.2", "1.10", "2"};
    std::vector<ExtendedVersion> versions;
    for (const char* text : ascending) {
        versions.push_back(*ExtendedVersion::FromText(text));
        EXPECT_EQ(versions.back().ToText(), text);
    }
    for (std::size_t i = 1; i < versions.size(); ++i) EXPECT_LT(versions[i - 1], versions[i]) << ascending[i];
    EXPECT_EQ(ExtendedVersion({1, 10}), versions[6]);
    EXPECT_THROW(ExtendedVersion(std::vector<int>()), std::invalid_argument);
    EXPECT_THROW(ExtendedVersion({1, -1}), std::out_of_range);

    const std::pair<const char*, const char*> wrong[] = {
        {" ", "Empty version string is not allowed!"},
        {"1..2", "Can't parse version !"},
        {"1.x", "Can't parse version x!"},
        {"1.-2", "Negative version numbers like -2 are not allowed!"},
    };
    for (auto& [text, message] : wrong) EXPECT_EQ(ExtendedVersion::FromText(text).GetError().text, message);
}

TEST(StorageUtility, WritesWhenAValueIsRemoved) {
    TestApplication application;
    auto& storage = StorageUtility::Instance();
    storage.Save("deviceIdKey", "a1");
    EXPECT_EQ(storage.Load("deviceIdKey") + storage.Load("nothing"), "a1");
    // Opens the file anew, so it shows what is on disk and not what the storage holds in memory.
    const auto isWritten = [] {
        return Engine::Preferences(TestApplication::Folder() + "/preferences.json").Has("deviceIdKey");
    };
    EXPECT_FALSE(isWritten());
    // Removing writes the file even if the key is unknown, and the value saved earlier goes to
    // disk with it.
    storage.Remove("nothing");
    EXPECT_TRUE(isWritten());
}

TEST(Splash, FitsTheScreen) {
    using namespace Utilities;
    TestApplication application;
    application.screen.SetSize({1000, 2000});
    // The screen is 1000 by 2000 and the image is square: type 0 keeps its size, type 1 doubles it
    // to fit the width, type 2 enlarges it four times to fill the height.
    const auto width = [](int type) { return SplashHelperUtility::CalculateSplashSize({500, 500}, type).x; };
    EXPECT_THAT((std::vector{width(0), width(1), width(2)}), ElementsAre(500, 1000, 2000));
    EXPECT_THROW(width(3), std::logic_error);
    PlatformSplash splash{.Description = "Phone", .Width = 1080, .Height = 1920};
    EXPECT_EQ(splash.ToString(), "Phone (1080x1920)");
    splash.Orientation = PlatformSplashOrientation::Portrait;
    EXPECT_EQ(splash.ToString(), "Phone (1080x1920, Portrait)");
    splash.Width = 0;
    EXPECT_EQ(splash.ToString(), "Phone (Portrait)");

    auto& button = application.scenes.Add("button");
    auto& rectangle = button.Add<Engine::RectTransform>();
    auto& area = button.Add<Engine::BoxCollider2D>();
    button.Add<Box2dColliderScaler>();
    rectangle.SetPivot({0, 0});
    rectangle.SetSize({30, 50});
    // The collider takes its size from the rectangle during a frame. With the pivot in the corner,
    // the centre lies half the size away, at (15, 25).
    application.RunFrame(0.1);
    EXPECT_EQ(area.size, Base::Vector2(30, 50));
    EXPECT_EQ(area.offset, Base::Vector2(15, 25));
}
