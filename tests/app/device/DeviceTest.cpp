/*
 * Checks code that depends on the device and the network: memory limits, cleanup, the internet
 * check and the player's country. The network tests start a local server, write its address into
 * config files and add the configs before they create a manager. The server answers on its own
 * thread while the test runs frames until a callback, a log entry or a state shows the result. In
 * the tests of the country, the storage outlives the managers and carries the code from one to the
 * next.
 */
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
    config.editorSetting = {true, {{0, 2048, 300}, {2048, 3072, 700}}}; // memory of the device (from, to), limit; in MB
    // The limit itself is still allowed: with 700 MB, a use of 701 reaches it and 700 does not.
    EXPECT_TRUE(config.IsDeviceMemoryLimitReached(3072, 701));
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(3072, 700));
    // A device of exactly 2048 MB belongs to the range that ends there. With the next range its
    // limit would be 700, and 301 would not reach it.
    EXPECT_TRUE(config.IsDeviceMemoryLimitReached(2048, 301));
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(8192, 5000)) << "a device with 8 GB must have no limit";
    config.editorSetting.isEnabled = false;
    EXPECT_FALSE(config.IsDeviceMemoryLimitReached(3072, 701));
}

TEST(MemoryUsage, IsReducedAtUnnoticeableMoments) {
    TestApplication app;
    MemoryUsageManager memory;
    // The signal only marks the memory. The work is left to CleanUp, which also removes the mark.
    app.LowMemory.Raise();
    EXPECT_TRUE(memory.IsNeedToCleanupResources) << "the memory must be marked for the next cleanup";
    memory.CleanUp();
    EXPECT_FALSE(memory.IsNeedToCleanupResources);
}

// Members are destroyed in reverse order, so reply, declared before the server, exists as long as
// the server's function can read it.
struct Geo : testing::Test {
    std::string reply; // the server's thread reads it only while a request is under way
    LocalServer server{[this](const std::string& request) {
        // "dTpw" is "u:p" in Base64
        return request.find("Basic dTpw") == std::string::npos ? LocalServer::Reply(401, "") : reply;
    }};
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};

    Geo() {
        RegisterStorageTypes(storage);
        std::filesystem::create_directories(TestApplication::Folder() + "/content/configs/online");
        // The temporary stream closes at the end of this statement, so the file is complete before
        // the configs are added.
        std::ofstream(TestApplication::Folder() + "/content/configs/online/GeoConfig.json")
            << R"({"address": ")" + server.Address("/api/geo") + R"(", "user": "u", "password": "p"})";
        app.content.configs.Add<GeoConfig>();
        app.content.configs.Add<InternetConfig>();
    }
    /// Creates the managers, with this response of the server. Returns the country code that is known afterwards.
    std::string LoadCountry(std::string response) {
        // Set before the managers are created, so that their first request already gets this
        // response.
        reply = std::move(response);
        InternetManager internet;
        GeoManager geo(internet, storage);
        bool isFinished = false; // the country has changed, or a warning says that the response was useless
        const auto changed = geo.OnCountryCodeChanged.Subscribe([&](auto&) { isFinished = true; });
        const auto warned = Engine::Log::Written().Subscribe([&](auto&&...) { isFinished = true; });
        app.RunUntil([&] { return isFinished; });
        return geo.CachedCountryCode();
    }
};

TEST(Internet, IsCheckedAgainSoonAfterAFailure) {
    // Atomic because the test sets it while the server's thread counts it down. With 2, two
    // requests get 500 and the following ones 200, and the number stays at 0.
    std::atomic<int> failures = 0; // number of the next requests that fail
    const LocalServer server{
        [&](const std::string&) { return LocalServer::Reply(failures > 0 && failures-- > 0 ? 500 : 200, ""); }};
    TestApplication app;
    std::filesystem::create_directories(TestApplication::Folder() + "/content/configs/online");
    std::ofstream(TestApplication::Folder() + "/content/configs/online/InternetConfig.json")
        << R"({"address": ")" + server.Address() + R"("})";
    app.content.configs.Add<InternetConfig>();
    InternetManager internet;
    // Waits for the end of one check, whatever its result. The tests read the result from the
    // manager's state.
    const auto check = [&] {
        bool isChecked = false;
        internet.ForceUpdate([&](bool) { isChecked = true; });
        app.RunUntil([&] { return isChecked; });
    };
    const auto isOnline = [&] { return internet.IsInternetAvailable(); };
    app.RunUntil(isOnline);
    check();

    failures = 1;
    check();
    EXPECT_FALSE(isOnline());
    app.RunUntil(isOnline); // after a first failure the manager repeats the check at once
    // No failures are left, so this check succeeds and the next two failures form a new series.
    check();

    failures = 2;
    check();
    check();
    EXPECT_FALSE(isOnline());
    // RunUntil runs frames of 0 seconds, in which the clock stands still. The wait after a second
    // failure must therefore pass in this frame of 5 seconds.
    app.RunFrame(5);
    app.RunUntil(isOnline);
}

TEST_F(Geo, KeepsTheLastCountry) {
    // The storage starts without a code, so a failure leaves it empty. Later "de" is stored in
    // capitals, and neither a missing code nor a name like Atlantis may replace it.
    EXPECT_EQ(LoadCountry(LocalServer::Reply(500, "")), "");
    EXPECT_EQ(LoadCountry(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"de"}}})")), "DE");
    EXPECT_EQ(LoadCountry(LocalServer::Reply(200, R"({"place":{}})")), "DE");
    EXPECT_EQ(LoadCountry(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"Atlantis"}}})")), "DE");
    EXPECT_EQ(LoadCountry(LocalServer::Reply(200, R"({"place":{"address":{"country_code":"FR"}}})")), "FR");
}

TEST_F(Geo, CanBeRequestedAgainAndIsKeptForTheRun) {
    reply = LocalServer::Reply(500, "");
    InternetManager internet;
    GeoManager geo(internet, storage);
    std::vector<std::string> codes;
    const auto request = [&](auto method) {
        // Taken before the call, so that a callback that runs at once is counted too.
        const std::size_t before = codes.size();
        (geo.*method)([&](std::optional<std::string> code) { codes.push_back(code.value_or("none")); });
        app.RunUntil([&] { return codes.size() > before; });
    };
    // The first request fails and gives none, the second loads DE. The last two still give DE,
    // although the storage then says FR and the server fails: the code loaded in this run wins.
    request(&GeoManager::TryGetGeoSync);
    reply = LocalServer::Reply(200, R"({"place":{"address":{"country_code":"de"}}})");
    request(&GeoManager::LoadGeoAsync);
    storage.GetOrCreateItem<CommonStorage>().CachedCountryCode = "FR"; // as if from the save of another device
    reply = LocalServer::Reply(500, "");
    request(&GeoManager::LoadGeoAsync);
    request(&GeoManager::TryGetGeoSync);
    EXPECT_EQ(codes, (std::vector<std::string>{"none", "DE", "DE", "DE"}));
}

} // namespace
