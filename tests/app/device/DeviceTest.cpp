#include "app/device/MemoryUsage.h"
#include "app/network/GeoManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <atomic>
#include <fstream>

using namespace Dodi;

namespace {

TEST(MemoryUsage, LimitDependsOnTheDevice) {
    const TestApplication app;
    MemoryUsageConfig config;
    config.editorSetting = {true, {{0, 2048, 300}, {2048, 3072, 700}}};
    EXPECT_TRUE(config.IsDeviceMemoryLimitReached(3072, 701));
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(3072, 700));
    EXPECT_TRUE(config.IsDeviceMemoryLimitReached(2048, 301));
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(8192, 5000)) << "a device with 8 GB must have no limit";
    config.editorSetting.isEnabled = false;
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(3072, 701));
}

TEST(MemoryUsage, IsReducedAtUnnoticeableMoments) {
    TestApplication app;
    MemoryUsageManager memory;
    app.LowMemory.Raise();
    EXPECT_TRUE(memory.IsNeedToCleanupResources) << "the memory is cleaned up after the level";
    memory.CleanUp();
    EXPECT_FALSE(memory.IsNeedToCleanupResources);
}

struct Geo : testing::Test {
    std::string reply; // the server's thread reads it only while a request is under way
    LocalServer server{[this](const std::string& request) {
        return request.find("Basic dTpw") == std::string::npos ? LocalServer::Reply(401, "") : reply;
    }};
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};

    Geo() {
        RegisterStorageTypes(storage);
        std::filesystem::create_directories(TestApplication::Folder() + "/content/configs/online");
        std::ofstream(TestApplication::Folder() + "/content/configs/online/GeoConfig.json")
            << R"({"address": ")" + server.Address("/api/geo") + R"(", "user": "u", "password": "p"})";
        app.content.configs.Add<GeoConfig>();
        app.content.configs.Add<InternetConfig>();
    }
    /// Creates the managers, with this answer of the server. Returns the country code that is known afterwards.
    std::string Ask(std::string answer) {
        reply = std::move(answer);
        InternetManager internet;
        GeoManager geo(internet, storage);
        bool isOver = false; // the country has changed, or a warning says that the answer was useless
        const auto changed = geo.OnCountryCodeChanged.Subscribe([&](auto&) { isOver = true; });
        const auto warned = Engine::Log::Written().Subscribe([&](auto&&...) { isOver = true; });
        app.RunUntil([&] { return isOver; });
        return geo.CachedCountryCode();
    }
};

TEST(Internet, IsCheckedAgainSoonAfterAFailure) {
    std::atomic<int> lost = 0; // number of the next requests that fail
    const LocalServer server{
        [&](const std::string&) { return LocalServer::Reply(lost > 0 && lost-- > 0 ? 500 : 200, ""); }};
    TestApplication app;
    std::filesystem::create_directories(TestApplication::Folder() + "/content/configs/online");
    std::ofstream(TestApplication::Folder() + "/content/configs/online/InternetConfig.json")
        << R"({"address": ")" + server.Address() + R"("})";
    app.content.configs.Add<InternetConfig>();
    InternetManager internet;
    const auto ask = [&] {
        bool isTold = false;
        internet.ForceUpdate([&](bool) { isTold = true; });
        app.RunUntil([&] { return isTold; });
    };
    const auto isThere = [&] { return internet.IsInternetAvailable(); };
    app.RunUntil(isThere);
    ask();

    lost = 1;
    ask();
    EXPECT_FALSE(isThere());
    app.RunUntil(isThere); // after a first failure the manager repeats the check at once
    ask();

    lost = 2;
    ask();
    ask();
    EXPECT_FALSE(isThere());
    app.RunFrame(5);
    app.RunUntil(isThere);
}

TEST_F(Geo, KeepsTheLastCountry) {
    EXPECT_EQ(Ask(LocalServer::Reply(500, "")), "");
    EXPECT_EQ(Ask(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"de"}}})")), "DE");
    EXPECT_EQ(Ask(LocalServer::Reply(200, R"({"place":{}})")), "DE");
    EXPECT_EQ(Ask(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"Atlantis"}}})")), "DE");
    EXPECT_EQ(Ask(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"FR"}}})")), "FR");
}

TEST_F(Geo, CanBeRequestedAgainAndIsKeptForTheRun) {
    reply = LocalServer::Reply(500, "");
    InternetManager internet;
    GeoManager geo(internet, storage);
    std::vector<std::string> answers;
    const auto ask = [&](auto how) {
        const std::size_t before = answers.size();
        (geo.*how)([&](std::optional<std::string> code) { answers.push_back(code.value_or("none")); });
        app.RunUntil([&] { return answers.size() > before; });
    };
    ask(&GeoManager::TryGetGeoSync);
    reply = LocalServer::Reply(200, R"({"place":{"address":{"country_code":"de"}}})");
    ask(&GeoManager::LoadGeoAsync);
    storage.GetOrCreateItem<CommonStorage>().CachedCountryCode = "FR"; // as if from the save of another device
    reply = LocalServer::Reply(500, "");
    ask(&GeoManager::LoadGeoAsync);
    ask(&GeoManager::TryGetGeoSync);
    EXPECT_EQ(answers, (std::vector<std::string>{"none", "DE", "DE", "DE"}));
}

} // namespace
