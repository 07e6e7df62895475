/*
 * Checks how requests for sprite atlases are answered: they wait in SpriteAtlasManager until an
 * atlas of that name is added, and later requests are served at once. The second half loads
 * atlases through a config and through a loader process, where the callbacks must come even if an
 * atlas can't be found.
 */
#include "sdk/assets/SpriteAtlases.h"

#include "engine/files/Files.h"
#include "sdk/RegisterSdk.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

using namespace Modules::General;
using namespace testing;

TEST(SpriteAtlases, AreDeliveredToAllWaitingRequests) {
    TestApplication application;
    SpriteAtlasManager manager;
    manager.Initialize();
    std::string received;
    const auto request = [&](const char* name) {
        SpriteAtlasManager::AtlasRequested().Raise(name, [&, name](auto atlas) { received += atlas->name + name; });
    };
    const auto icons = std::make_shared<Engine::Atlas>(Engine::Atlas{.name = "icons"});
    for (int i = 0; i < 2; ++i) request("icons");
    EXPECT_EQ(received, "");
    manager.AddAtlas(icons);
    // A second atlas of the same name must not answer the two served requests again. One answer
    // adds 10 characters, so three make 30.
    manager.AddAtlas(std::make_shared<Engine::Atlas>(*icons));
    request("icons");
    EXPECT_EQ(received, "iconsiconsiconsiconsiconsicons") << "each of the 3 requests must get the atlas";
    manager.RemoveAtlas(icons);
    request("icons");
    manager.RemoveAtlas(icons);
    manager.AddAtlas(icons);
    EXPECT_EQ(received.size(), 30u) << "RemoveAtlas() must also drop waiting requests";

    RegisterSdk(application.content);
    Engine::Files::Write(application.settings.contentFolder + "/configs/PreloadSpriteAtlasConfig/Icons.json",
                         R"({"$type": "PreloadSpriteAtlasConfig", "spriteAtlases": ["icons"]})");
    SpriteAtlasLoading::SpriteAtlasLoader loader;
    PreloadSpriteAtlas::SpriteAtlasPreloader preloader(loader, manager);
    int calls = 0;
    for (int i = 0; i < 2; ++i) preloader.Initialize([&] { ++calls; });
    EXPECT_EQ(calls, 0) << "the callbacks must wait for the atlases in the config";
    // The condition is an exact 1, so the two Initialize() calls must not both call back within
    // one frame.
    application.RunUntil([&] { return calls == 1; });
    SpriteAtlasLoading::SpriteAtlasLoaderProcess process(loader, manager);
    // Neither unknown names nor a repeated one may hold back the callback.
    process.Load({SpriteAtlasRef("missing"), SpriteAtlasRef("missing"), SpriteAtlasRef("gone")}, [&] { ++calls; });
    application.RunUntil([&] { return calls == 2; });
}
