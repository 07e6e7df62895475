/*
 * Tests the avatars of friends and their leaderboard against fake servers. The avatar tests point
 * the library at a local server through a config file, request ids and run the app until enough
 * changes have been reported. The leaderboard tests prepare server answers and saved data first,
 * then open the game and compare the ranked names or look for the friends page in the profile
 * window.
 */
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/friends/FriendsLeaderboard.h"
#include "features/friends/FriendsLeaderboardFeatureController.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/profile/UserProfileFeatureController.h"
#include "features/profile/UserProfileWindow.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/signin/SocialNetwork.h"
#include "sdk/storage/KeyValueStorage.h"
#include "tests/features/GameWithServer.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;
using testing::ElementsAre;

namespace {

/// Fake social network. The picture of a user is as many pixels wide as their id is long.
struct SocialPictures : testing::Test {
    TestApplication app;
    // The server's handler uses the mutex, the requested ids and `brokenId`, so they are declared
    // before the server and outlive it. The handler may run on another thread, hence the lock.
    std::mutex access;
    std::vector<std::string> requestedIds;
    std::string brokenId;
    LocalServer server{[this](const std::string& text) {
        const std::lock_guard lock(access);
        // Cuts out the id after the 5 characters of "GET /". In "GET /ann/picture?type=square" the
        // search stops at 8, which leaves 3 characters, "ann". An encoded id stays encoded.
        const std::string path = text.substr(5, text.find("/picture?type=square") - 5);
        requestedIds.push_back(path);
        if (path == brokenId) return LocalServer::Reply(200, "<html>");
        return LocalServer::Reply(200, ToPng(Engine::Texture(static_cast<int>(path.size()), 1)));
    }};
    std::vector<std::string> loadedIds;
    Base::Connection changes;

    // The config must hold the server's address before the library is first used, which happens in
    // the subscription below.
    SocialPictures() {
        app.content.configs.Add<SocialPicturesConfig>();
        Engine::Files::Write(TestApplication::Folder() + "/content/configs/features/friends/SocialPicturesConfig.json",
                             "{\"address\": \"" + server.Address("") + "\"}");
        changes = Library().AvatarChanged.Subscribe([this](const std::string& id) { loadedIds.push_back(id); });
    }
    static FacebookAvatarsLibrary& Library() { return FacebookAvatarsLibrary::Instance(); }
};

TEST_F(SocialPictures, AreDownloadedOnceAndKept) {
    // Five requests must give three downloads: the empty id is skipped, the second "ann" is a
    // duplicate, and the slash of "../x" travels as %2F.
    for (const char* id : {"ann", "", "bo", "ann", "../x"}) Library().RequestAvatar(id);
    app.RunUntil([this] { return loadedIds.size() == 3; });
    EXPECT_THAT(requestedIds, ElementsAre("ann", "bo", "..%2Fx"));
    EXPECT_EQ(Library().TryGetAvatar("ann")->pixelSize.x, 3);
    EXPECT_FALSE(Library().TryGetAvatar("somebody"));

    // A second library has "ann" at once, without the app running in between, so the picture must
    // come from what the first library stored.
    FacebookAvatarsLibrary next;
    next.RequestAvatar("ann");
    EXPECT_TRUE(next.TryGetAvatar("ann")) << "a known picture must not be requested again";
    next.RequestAvatar("../x");
    EXPECT_FALSE(next.TryGetAvatar("../x")) << "ids that are no file names must be refused";

    // The three known ids load again, which makes 3 + 3 = 6 changes. The server may have seen more
    // requests, since `next` asked for "../x" too.
    Library().ForceReloadAll();
    app.RunUntil([this] { return loadedIds.size() == 6; });
    const std::lock_guard lock(access);
    EXPECT_GE(requestedIds.size(), 6u);
}

TEST_F(SocialPictures, InvalidPicturesDoNotBlockOthers) {
    brokenId = "ann";
    Library().RequestAvatar("ann");
    Library().RequestAvatar("bo");
    app.RunUntil([this] { return !loadedIds.empty(); });
    EXPECT_THAT(loadedIds, ElementsAre("bo"));
    {
        const std::lock_guard lock(access);
        brokenId = "";
    }
    // A picture that couldn't be read must not count as known, or this second request would bring
    // nothing.
    Library().RequestAvatar("ann");
    app.RunUntil([this] { return loadedIds.size() == 2; });
    EXPECT_TRUE(Library().TryGetAvatar("ann"));
}

struct Friends : GameWithServer {
    Friends() : GameWithServer({"FriendsLeaderboardConfig", "UserProfileFeatureConfig", "LeaderboardsConfig"}) {}

    // Dereferences the found feature, so it may be called only once the game has created it.
    FriendsLeaderboardController& Feature() {
        return game->features.FindFeature<FriendsLeaderboardFeatureController>()->Friends;
    }
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (auto& row : Feature().GetPlayersData()) names.push_back(row.userName);
        return names;
    }
};

TEST_F(Friends, AreRankedByTheirLevels) {
    // Ann's blank name on the server gives way to her social one, while "Bob" from the server
    // replaces "Bo". The levels are 30, 12 and the player's own 12.
    Modules::General::SocialNetwork::Instance().friends = {{"f1", "Ann", ""}, {"f2", "Bo", ""}};
    LetServerSay("/tournaments/friends/get", R"({"friends":[
        {"socialId":"f1","playerName":" ","level":30},{"socialId":"f2","playerName":"Bob","level":12}]})");
    LetServerSay("/saves/meta", R"({"hasSave":false})");
    Modules::Vorrel::PersistentStorage::Set("qarn_auth_uid", "me");
    Modules::Vorrel::PersistentStorage::Set("qarn_auth_by", "3");
    game->progress.SetLevelNumber(12);
    game->storage.Flush();
    Open();
    WaitFor([this] { return game->features.FindFeature<FriendsLeaderboardFeatureController>(); });
    ASSERT_TRUE(Feature().IsLoggedIn());
    WaitFor([this] { return Names().size() == 3; });
    EXPECT_THAT(Names(), ElementsAre("Ann", "Gardener", "Bob")) << "with the same level the player must be first";
    int changes = 0;
    const auto changed = Feature().Changed.Subscribe([&] { ++changes; });
    // The new level and the finished match together must report one change, not two.
    game->progress.SetLevelNumber(31);
    game->features.FindFeature<FriendsLeaderboardFeatureController>()->CompleteMatch3(true, 1);
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(Names(), ElementsAre("Gardener", "Ann", "Bob"));
    CommonSavedData::SetProfileName("Rose");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Names()[0], "Rose");
}

TEST_F(Friends, AreAPageOfTheProfileThatStaysSelected) {
    CommonSavedData::SetProfileName("Joe");
    CommonSavedData::SetProfileAvatar("avatars/Leo");
    game->storage.Flush();
    Open();
    ComeHome();
    auto& profiles = *game->features.FindFeature<UserProfileFeatureController>();
    // Finds the window anew on each call, after a second for it to open, because the test closes
    // it in between.
    const auto showsFriends = [this] {
        Play(1);
        return Window<UserProfileWindow>("UserProfileWindow")->Object().FindChild("Panel/Friends")->IsActive();
    };
    profiles.ShowWindow();
    EXPECT_FALSE(showsFriends());
    Window<UserProfileWindow>("UserProfileWindow")->Object().GetBelow<TabSwitcher>()->SelectTab(1);
    CloseWindows();
    profiles.ShowWindow();
    EXPECT_TRUE(showsFriends());
    CloseWindows();
    // The friends tab was the last one selected, yet it must not carry over to another player's
    // profile.
    profiles.ShowWindow({"77", "Zoe"}, 20);
    EXPECT_FALSE(showsFriends()) << "profiles of others must have no page of friends";
}

} // namespace
