/*
 * Plays the way from the first room to the second, once with a download from a faulty local server
 * and once with a link that arrives in between. The download test packs a shipped room under
 * another name, offers it through the server and config, and holds back all answers until
 * WakeServer() is called. Meanwhile it checks the notes of the waiting window, then lets the
 * player go on by touches and expects no errors in the log. The link test needs no server, and
 * starts from a room whose quests are all completed.
 */
#include "app/downloads/AssetManager.h"
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Archive.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaScreen.h"
#include "rooms/config/RoomsData.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/engine/LocalServer.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <atomic>
#include <regex>

using namespace Dodi;

namespace {

/// Returns an archive with the files of the second room, renamed to a room that is not shipped.
std::string PackageOfRoom() {
    const auto rename = [](const std::string& text) {
        // Turns "rooms/Kitchen10/Room.json" into "rooms/Faraway/Room.json". The lookahead wants a
        // slash or dot after the name but leaves it in place, so a longer name such as
        // "Kitchen101" stays as it is.
        return std::regex_replace(text, std::regex("(rooms/|\")Kitchen10(?=[/.])"), "$1Faraway");
    };
    std::vector<std::pair<std::string, std::string>> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator("build/content")) {
        const std::string name = std::filesystem::relative(file.path(), "build/content").string();
        if (!file.is_regular_file() || name.find("rooms/Kitchen10") == name.npos) continue;
        const std::string content = Engine::Files::Read(file.path().string()).value();
        // The links inside JSON files must follow the new name. The content of other files is
        // packed unchanged, since a replacement could damage binary data.
        files.emplace_back(rename(name), name.ends_with(".json") ? rename(content) : content);
    }
    return Engine::Archive::Pack(files);
}

/// The player finishes the first room and goes on to one that must be downloaded, from a server with faults.
struct NextRoom : PlayerWithFingers {
    // The package, the flag and the counter are declared before the server, because its handler
    // uses them: they exist before it starts and outlive it.
    const std::string package = PackageOfRoom();
    std::atomic<bool> isServerAwake = false;
    std::atomic<int> requestCount = 0;
    /// Sends an error, half a package and a wrong one, before the right one.
    LocalServer server{[this](const std::string&) {
        // Blocks the answer for as long as the flag is false, so the download can't end before the
        // test wants it to.
        isServerAwake.wait(false);
        switch (requestCount++) {
        case 0: return LocalServer::Reply(500, "<html>");
        // Cuts the whole reply at half the package's length, so the package can't arrive complete.
        case 1: return LocalServer::Reply(200, package).substr(0, package.size() / 2);
        // Has the right length but the wrong content, so a check of the size alone would not
        // notice it.
        case 2: return LocalServer::Reply(200, std::string(package.size(), '?'));
        default: return LocalServer::Reply(200, package);
        }
    }};
    std::vector<std::string> errors;
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind kind, const std::string& text, auto& where) {
            if (kind >= Engine::LogKind::Error) errors.push_back(text + " " + where);
        });

    NextRoom() : PlayerWithFingers({"LeaderboardsConfig"}) {
        const auto packages = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig");
        packages->address = server.Address("");
        // The size and hash are those of the real package, and the key "Kitchen" is the label that
        // the room gets below.
        packages->packages["Kitchen"] = {std::ssize(package), Modules::General::HashUtilities::Sha256Hash(package)};
        RoomPrefab& room = app.content.Load<RoomsData>("rooms/RoomsData")->branches.at(0).rooms.at(1);
        room.AddressableAssetLabels = {"Kitchen"};
        // No shipped file has this path, so the room can only come from the downloaded package.
        room.assetReferenceRoom = Engine::AssetLink<Engine::SceneObject>("rooms/Faraway/Room");
        game->progress.SetLevelNumber(30); // a level without tutorials
        game->currencies.AddSoftCurrency(100);
        // Stops when one quest is left, so the player finishes the room by touches.
        for (auto& quests = game->meta.Quests(); quests.Completed().size() + 1 < quests.All().size();)
            game->meta.CompleteQuest(*quests.Current().at(0));
        game->storage.Save();
        Open();
    }
    // A test that ends early may leave the handler waiting. It must be woken before the members,
    // and with them the server, are destroyed.
    ~NextRoom() override { WakeServer(); }

    void WakeServer() {
        // The flag must change before the notification, since a woken thread looks at it again and
        // would go on waiting if it were still false.
        isServerAwake = true;
        isServerAwake.notify_all();
    }
    template <class Done>
    bool PlayUntil(Done isDone) {
        for (int step = 0; step < 2000 && !isDone(); ++step) Renovate();
        // Asks once more, so that a condition fulfilled by the very last step counts too.
        return isDone();
    }
};

TEST_F(NextRoom, PlayerWaitsForTheDownloadAndRenovates) {
    app.drawing.isOn = false;
    const auto isWaiting = [this] { return game->ui.FindActiveFrame("LoadProgressWindow") != nullptr; };
    ASSERT_TRUE(PlayUntil(isWaiting));
    EXPECT_TRUE(game->meta.Quests().IsRoomComplete());
    Play(60);
    EXPECT_TRUE(isWaiting()) << "the window must be there until the room has been downloaded";
    EXPECT_EQ(game->meta.CurrentRoomIndex(), 0);

    // Looks the window up at each call, so no reference to an earlier one is kept.
    const auto note = [this] {
        const auto& window = game->ui.FindActiveFrame("LoadProgressWindow")->Object();
        return window.FindDescendant("Quotes")->Get<Engine::Text>()->GetText();
    };
    // A reference into the loaded config: the size of 2 to the power of 50 bytes, about a million
    // gigabytes, fits on no usual disk. The exchange keeps the real size, which must be put back
    // for the download to succeed.
    auto& size = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig")->packages["Kitchen"].bytes;
    const auto packageSize = std::exchange(size, std::int64_t(1) << 50);
    Play(1);
    EXPECT_EQ(note(), Engine::Translate("download.diskFull"));
    size = packageSize;
    app.web.SetReachability(Engine::Reachability::None);
    Play(1);
    EXPECT_EQ(note(), Engine::Translate("technical.InternetNeeded.text"));
    app.web.SetReachability(Engine::Reachability::Local);
    Play(1);
    EXPECT_EQ(note(), "");

    WakeServer();
    // The network fails just after the server has begun to answer, so the download must also
    // survive an interruption.
    app.web.SetReachability(Engine::Reachability::None);
    Play(10);
    app.web.SetReachability(Engine::Reachability::Local);
    EXPECT_TRUE(PlayUntil([this] { return game->meta.CurrentRoomIndex() == 1; }));
    // Three faulty answers and at least one right one make four requests.
    EXPECT_GE(requestCount, 4);
    // A quest completed here shows that the new room can be renovated, not only entered.
    EXPECT_TRUE(PlayUntil([this] { return !game->meta.Quests().Completed().empty(); }));
    EXPECT_THAT(errors, testing::IsEmpty()) << "failed downloads must be repeated without errors in the log";
}

// Comes home with every available quest of the first room completed, so the way to the next room
// is open.
struct LeavingHome : GameWithFeatures {
    LeavingHome() {
        app.drawing.isOn = false;
        game->progress.SetLevelNumber(70);
        for (auto& quests = game->meta.Quests(); !quests.Current().empty();)
            game->meta.CompleteQuest(*quests.Current().at(0));
        ComeHome();
        AcceptAll();
        CloseWindows();
    }
};

/// A notification links to the merge board while the first room says goodbye.
TEST_F(LeavingHome, LinksDoNotInterruptTheWayToTheNextRoom) {
    ASSERT_TRUE(game->CurrentHome && IsFreeAtHome(*game));
    game->CurrentHome->Screen()->OnNewPressed.Raise();
    // Gives the way to the next room half a second to begin, so that the link arrives in the
    // middle of it.
    Play(0.5);
    app.OpenedByLink.Raise("game://?open=merge");
    Play(10);
    EXPECT_EQ(game->meta.CurrentRoomIndex(), 1) << "the way to the next room must go on after the link";
    // Waits at most 40 times half a second, which is 20 seconds, for the input to be unlocked.
    for (int wait = 0; wait < 40 && game->ui.UiInput->IsLockAllInput(); ++wait) Play(0.5);
    EXPECT_FALSE(game->ui.UiInput->IsLockAllInput());
}

} // namespace
