/*
 * Runs an event whose icon comes from a package handed out by a local server instead of from the
 * game's own content. The test packs a renamed copy of an existing atlas in memory, announces its
 * size and hash to the game, and holds the download back until it has seen that the event has not
 * started. After the release it checks the saved event, the loaded sprite, the event's icon and
 * the lookup of the atlas by name.
 */
#include "app/downloads/AssetManager.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/ui/Image.h"
#include "features/cascade/CascadeEventController.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/assets/SpriteAtlases.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/features/GameWithServer.h"

#include <atomic>
#include <regex>

using namespace Dodi;

namespace {

/// Player who has unlocked the event, on a Tuesday morning.
struct EventFromServer : GameWithServer {
    EventFromServer() : GameWithServer({"CascadeEventControllerConfig"}) {
        SetClock(Base::DateTime(2026, 12, 22, 9));
        game->progress.SetLevelNumber(70);
    }
};

TEST_F(EventFromServer, CanHaveItsOwnPictures) {
    const auto file = [](const char* name) { return *Engine::Files::Read(std::string("build/content/art/") + name); };
    const std::string package = Engine::Archive::Pack(
        {{"art/Leaf.atlas", std::regex_replace(file("Download.atlas"), std::regex("Download"), "Leaf")},
         {"art/Leaf.blocks", file("Download.blocks")}});
    // The server's handler blocks on this flag, so the download stays pending until the test
    // releases it. It is declared before the server because the handler refers to it and the
    // server is destroyed first.
    std::atomic<bool> mayAnswer = false;
    LocalServer packageServer{[&](const std::string&) {
        mayAnswer.wait(false);
        return LocalServer::Reply(200, package);
    }};
    const auto packages = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig");
    packages->address = packageServer.Address("");
    packages->packages["autumn"] = {std::ssize(package), Modules::General::HashUtilities::Sha256Hash(package)};

    const std::string events = game->configs.GetAsJson()["CascadeEventController"]["cascadeEventsConfigs"].ToText();
    LetServerConfigure(R"({"CascadeEventController": {"RequiredBundleLabels": ["autumn"], "SpriteAtlasRefs": ["Leaf"],)"
                       R"("cascadeEventsConfigs": )" +
                       std::regex_replace(events, std::regex("match3/ChipRed"), "Leaf") + "}}");
    Open();
    // Kept as a reference, so that the second check sees what the game has written in the
    // meantime.
    const auto& save = Save<CascadeEventStorage>();
    EXPECT_TRUE(save.CascadeEventId.empty()) << "the event must wait for its pictures";
    mayAnswer = true;
    mayAnswer.notify_all();
    WaitFor([this] { return game->CurrentHome && !game->assets.CheckDownloadByLabel("autumn"); });
    ComeHome();
    EXPECT_EQ(save.CascadeEventId, "strawberries");
    const auto leaf = app.content.Load<Engine::Sprite>("Leaf");
    ASSERT_TRUE(leaf);
    EXPECT_EQ(game->features.FindFeature<CascadeEventController>()->CollectionItemIcon(), leaf);
    std::shared_ptr<Engine::Atlas> atlas; // the atlas must also be found by its name
    // The result is checked right after this call, so the answer must arrive while Raise runs.
    Modules::General::SpriteAtlasManager::AtlasRequested().Raise("Leaf", [&](auto found) { atlas = found; });
    EXPECT_TRUE(atlas && atlas->Find("Leaf"));
}

} // namespace
