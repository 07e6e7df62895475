/*
 * Checks that the country is requested from a local web server once there is a connection, saved,
 * and kept when a later answer has none.
 */
#include "app/network/GeoManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/TestApplication.h"

using namespace Dodi;

TEST(GeoManager, KeepsTheCountryForTheTimeWithoutInternet) {
    std::string asked, answer = R"({"place":{"address":{"country_code":"de"}}})";
    LocalServer server([&](const std::string& request) {
        asked = request;
        return LocalServer::Reply(200, answer);
    });
    TestApplication app;
    app.content.configs.Add<GeoConfig>().Add<InternetConfig>();
    Engine::Files::Write(TestApplication::Folder() + "/content/configs/online/GeoConfig.json",
                         "{\"address\": \"" + server.Address("/api/geo") + R"(", "userName": "me", "password": "pw"})");
    StorageManager storage(SaveFile(TestApplication::Folder() + "/storage.json", "key"));
    storage.RegisterStorageType<CommonStorage>();
    // A reference into the storage, so it shows what the manager saves later without being fetched
    // again.
    const std::string& saved = storage.GetOrCreateItem<CommonStorage>().CachedCountryCode;

    app.web.SetReachability(Engine::Reachability::None);
    InternetManager internet;
    {
        GeoManager geo(internet);
        app.RunFrame(0.1);
        EXPECT_EQ(geo.CachedCountryCode(), "");
        app.web.SetReachability(Engine::Reachability::Local);
        app.RunUntil([&] { return !geo.CachedCountryCode().empty(); });
        // The server sent small letters; the code is saved in capitals.
        EXPECT_EQ(saved, "DE");
        EXPECT_NE(asked.find("Basic bWU6cHc="), std::string::npos);
    }
    asked.clear();
    answer = "{}";
    GeoManager later(internet);
    // No frame has run since this manager was made, so the country comes from the storage, not
    // from the server.
    EXPECT_EQ(later.CachedCountryCode(), "DE");
    app.RunUntil([&] { return !asked.empty(); });
    // `asked` is set before the reply goes out, so a few more frames give the empty answer time to
    // arrive.
    for (int i = 0; i < 20; ++i) app.RunFrame(0.01);
    EXPECT_EQ(later.CachedCountryCode(), "DE") << "nobody knows better";
}
