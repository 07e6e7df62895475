/*
 * Plays starts of the game against a local server and checks which price the shop feature ends up
 * with. The fixture's reply function reads `config` and `isReachable` at each request, so a test
 * changes the server by assigning these fields between two starts. Each start builds new features
 * and a new RemoteConfigs, so a price passes to the next start through what was saved, not through
 * these objects. The order of the starts within a test therefore matters. Other tests look
 * directly at the cache files and at the descriptions of configs and conditions.
 */
#include "online/configs/RemoteConfigs.h"

#include "engine/files/Files.h"
#include "sdk/device/TargetSettings.h"
#include "spare/online/backend/RemoteConfigsBackend.h"
#include "tests/online/GameServer.h"

#include <gtest/gtest.h>

using namespace ZephOnline;

namespace {

struct ShopRemoteConfig final : RemoteConfigWithInstance<ShopRemoteConfig> {
    int price = 5;
    void Describe(Base::Fields& f) override {
        BaseFeatureRemoteConfig::Describe(f);
        f("price", price, {.remote = "price"});
    }
};

struct UserData final : RCUserDataBase {
    // Travels to the server as part of the condition input, where the fixture's reply function
    // checks that it arrives as true.
    bool hasProgress = true;
    void Describe(Base::Fields& f) override {
        RCUserDataBase::Describe(f);
        f("hasProgress", hasProgress);
    }
};

/// The game, and a server that chooses its remote configs.
struct RemoteConfigsTest : GameServer {
    std::shared_ptr<RemoteConfigsConfig> settings = Settings<RemoteConfigsConfig>();
    ApplicationConfig config{"one", true, false, "0", R"({"Shop": {"price": 9}})"};
    bool isReachable = true;
    std::string lastJson;

    RemoteConfigsTest() {
        settings->BuildConfigSource = ConfigSource::Remote;
        respond = [this](const Request& request) -> std::string {
            if (!isReachable) return LocalServer::Reply(500, "");
            UsingConfig reported;
            ConditionInput input;
            EXPECT_TRUE(Engine::FromJson(request.body["usingConfig"], reported));
            EXPECT_TRUE(Engine::FromJson(request.body["conditionInput"], input));
            EXPECT_TRUE(input.Get("hasProgress")->AsBool());
            const auto chosen = (*RemoteConfigsBackend::Create({config}))
                                    ->RequestConfig({.userAppVersion = VersionData("1.0")}, input, reported, {});
            lastJson = chosen.json;
            return Engine::ToJson(chosen).ToText();
        };
    }

    /// Starts the game, and calls `quit` before the start is complete. Returns the price.
    int InterruptStart(const std::function<void()>& quit) {
        const auto shop = std::make_shared<ShopRemoteConfig>();
        RemoteFeaturesContainer features({shop});
        RemoteConfigs configs(*network, *settings, features);
        bool isFinished = false;
        configs.LoadRemoteConfig(UserData(), "id", "", [&] { isFinished = true; });
        application.RunUntil([&] { return isFinished; });
        // Unlike Start(), this method never calls ConfirmStart(), so the next start finds an
        // attempt that was not completed.
        quit();
        return shop->price;
    }
    /// Starts the game, and returns the price.
    int Start(NotExistNetworkStash otherwise = NotExistNetworkStash::Exception) {
        const auto shop = std::make_shared<ShopRemoteConfig>();
        shop->DeserializeBehaviours.notExistNetworkStash = otherwise;
        RemoteFeaturesContainer features({shop});
        RemoteConfigs configs(*network, *settings, features);
        bool isFinished = false;
        configs.LoadRemoteConfig(UserData(), "id", "", [&] { isFinished = true; });
        // The callback writes to a local variable by reference, so the method has to wait for it
        // before it returns.
        application.RunUntil([&] { return isFinished; });
        lastConfigId = configs.UsingConfig().ConfigId;

        // Empty until the answer arrives. A plain bool could not tell the answer false from no
        // answer yet.
        std::optional<bool> hasChanges;
        configs.RequestRemoteConfigChangesAvailability(UserData(), "id", "", [&](bool result) { hasChanges = result; });
        application.RunUntil([&] { return hasChanges.has_value(); });
        hasNewerConfig = *hasChanges;
        // Marks the start as completed. Without it, repeated calls would look like crashes, and
        // the config would be ignored after two of them.
        configs.ConfirmStart();
        return shop->price;
    }
    std::string lastConfigId;
    bool hasNewerConfig = false; // the server has a newer config
};

} // namespace

TEST_F(RemoteConfigsTest, ServerValuesStayUntilTheyAreReplaced) {
    isReachable = false;
    EXPECT_EQ(Start(), 5) << "the shipped price counts without a server";
    isReachable = true;
    EXPECT_EQ(Start(), 9);
    EXPECT_EQ(lastConfigId, "one");
    EXPECT_EQ(Start(NotExistNetworkStash::UseBuildCache), 9);
    EXPECT_EQ(lastJson, "") << "the server does not send an unchanged config again";
    EXPECT_FALSE(hasNewerConfig);
    isReachable = false;
    EXPECT_EQ(Start(), 9);
    isReachable = true;
    // The id is still "one": a change of the json alone makes the server send the config again.
    config.json = R"({"Shop":{"price":10}})";
    EXPECT_EQ(Start(), 10);

    config.json = R"({"Another":{}})";
    EXPECT_EQ(Start(), 10) << "the last price stays if the server's config has none";
    EXPECT_TRUE(hasNewerConfig);

    EXPECT_EQ(Start(NotExistNetworkStash::UseStorageCache), 10);
    EXPECT_EQ(Start(NotExistNetworkStash::UseStorageCache), 10) << "the stored price also counts at later starts";

    // With the local source the saved config does not count either: the price is the shipped 5,
    // and no config id is reported.
    settings->BuildConfigSource = ConfigSource::Local;
    EXPECT_EQ(Start(), 5);
    EXPECT_EQ(lastConfigId, "");
}

TEST_F(RemoteConfigsTest, ConfigThatCrashesTheGameTwiceIsIgnoredButNotAfterAQuit) {
    // Raising Paused before the objects go away is what tells a quit from a crash, so five such
    // starts in a row still get the server's price.
    const auto leave = [this] { application.Paused.Raise(); };
    for (int start = 0; start < 5; ++start) EXPECT_EQ(InterruptStart(leave), 9) << start;
    // Nothing is raised, so these starts count as crashes. The first two still return 9; the third
    // finds two crashes before it and returns the shipped 5.
    const auto crash = [] {};
    for (int start = 0; start < 2; ++start) EXPECT_EQ(InterruptStart(crash), 9);
    EXPECT_EQ(InterruptStart(crash), 5);
}

TEST_F(RemoteConfigsTest, DamagedOrObsoleteCacheIsIgnored) {
    const std::string file = TestApplication::Folder() + "/cdb.data";
    const auto isKept = [](bool discardObsoleteCache = false) {
        return !RemoteConfigsSaves(discardObsoleteCache).ConfigJson().empty();
    };
    Start();
    EXPECT_EQ(Engine::Files::Read(file), config.json);
    EXPECT_TRUE(isKept(true));
    // This is valid JSON, but it no longer matches the hash that was saved beside it, so it is not
    // used.
    Engine::Files::Write(file, R"({"Shop": {"price": 1}})");
    EXPECT_FALSE(isKept());
    // Restoring the old text is enough, because the rejected reading left the saved hash in place.
    Engine::Files::Write(file, config.json);
    EXPECT_TRUE(isKept());
    // Another game version makes the cache obsolete. It is still used unless the caller asks to
    // discard it, and then the file is deleted, too.
    Modules::General::TargetSettings::Instance().versionName = "9.9";
    EXPECT_TRUE(isKept());
    EXPECT_FALSE(isKept(true));
    EXPECT_FALSE(Engine::Files::Exists(file));

    // Other programs read these files, too, so the hash must stay the same.
    RemoteConfigsSaves saves(false);
    saves.TrySet("abc", {});
    EXPECT_EQ(Engine::Files::Read(TestApplication::Folder() + "/cdbc.data"), "-2039406810");
}

TEST(UsingConfigTest, DescribesTheConfigOfThePlayer) {
    UsingConfig config;
    // A missing version, test or group reads NO, while a missing config id leaves empty brackets.
    EXPECT_EQ(config.AsString(), "Config: []\n Version:  NO\n Test:  NO\n Group:  NO");
    config.TestId = "1";
    config.TestName = "Size";
    EXPECT_NE(config.AsString().find(" Test: Size [1]"), std::string::npos);
}

TEST_F(RemoteConfigsTest, ConditionsKnowTheirVariables) {
    // The list starts with a variable that is not declared in UserData, followed by its field
    // hasProgress. The types have .NET names.
    const auto all = UserDataAccumulator::GetClientUserDataFields(UserData()).variables;
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].name, "operationSystem");
    EXPECT_EQ(all[0].fieldType, "System.String");
    EXPECT_EQ(all[0].description, "Operation system");
    EXPECT_EQ(all[0].availableValues.size(), 5u);
    EXPECT_EQ(all[1].fieldType, "System.Boolean");
}
