/*
 * Plays with one account on two devices and checks that the more advanced progress wins. There is
 * a single game: a change of device is simulated by deleting its files or by going on with an
 * older save through Kill(). PrepareAnswer() acts as the server, which keeps the last accepted
 * save by account and refuses one with a lower version. The tests wait for an upload before they
 * note versions or change the device, because requests run beside the game; `access` guards what
 * both sides use.
 */
#include "app/economy/Currencies.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Json.h"
#include "engine/drawing/Drawing.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/ui/Button.h"
#include "meta/account/AccountSwitch.h"
#include "meta/account/SavePatcher.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/SettingsScreen.h"
#include "rooms/config/RoomsData.h"
#include "rooms/save/RoomsState.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/Services.h"
#include "sdk/signin/SocialNetwork.h"
#include "tests/features/GameWithServer.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "widgets/Counter.h"

using namespace Dodi;
using Engine::Json;

namespace {

/// Player with a telephone and a tablet, who signs in on both. The fake server keeps one save for each account.
struct PlayerWithTwoDevices : PlayerWithFingers, ServersOfTheGame {
    static constexpr const char* Account = "ann@ab"; // the id of the player, as the game sends it to the server
    std::map<std::string, Json> saves;               // the last save that was sent, by account

    // The order of the bases matters: `app` comes from the first one and must exist when its
    // content is passed to the second.
    PlayerWithTwoDevices() : PlayerWithFingers({"LeaderboardsConfig"}), ServersOfTheGame(app.content) {
        app.drawing.isOn = false;
        Modules::General::SocialNetwork::Instance().user.id = "ann";
        answers["/versions"] = "null";
        onRequest = [this](const std::string& path) { PrepareAnswer(path); };
    }
    // The handler refers to this object, and `saves` is destroyed before the bases are. A request
    // that came in between would use a map that is gone, so the handler is removed here, under the
    // lock.
    ~PlayerWithTwoDevices() override {
        Close();
        const std::lock_guard lock(access);
        onRequest = nullptr; // requests may still be running
    }

    // Fills in the answer for a path just before it is needed, from the text of the last request.
    // Paths that it doesn't know keep the answer they have.
    void PrepareAnswer(const std::string& path) {
        // The body starts after the empty line, whose characters are skipped with the 4. A request
        // without valid JSON counts as an empty one.
        const auto body = Json::Parse(lastRequest.substr(lastRequest.find("\r\n\r\n") + 4));
        const Json sent = body ? *body : Json();
        if (path == "/account/login") {
            // The email doubles as the access token. Later requests send it back, which tells
            // whose save is meant without a list of sessions.
            answers[path] = Json::Object({{"accessToken", sent["email"].Text()}, {"refreshToken", "R"}}).ToText();
            return;
        }
        // Takes what stands between "Bearer " with its 7 characters and the end of the line:
        // "Bearer ann@ab" gives "ann@ab", the key for `saves`.
        const std::size_t token = lastRequest.find("Bearer ") + 7;
        Json& save = saves[lastRequest.substr(token, lastRequest.find("\r\n", token) - token)];
        const Json kept = save;
        const Json& version = kept["saveVersion"];
        if (path == "/saves/meta")
            answers[path] = Json::Object({{"hasSave", !kept.IsNone()}, {"saveVersion", version}}).ToText();
        if (path == "/saves/get")
            answers[path] = Json::Object({{"saveVersion", version}, {"data", kept["data"]}}).ToText();
        if (path != "/saves/send") return;
        // Only a lower version is refused. If the server has version 5, a save with 4 is turned
        // down, but another with 5 replaces it.
        const bool isOld = version.Integer() > sent["saveVersion"].Integer();
        answers[path] = Json::Object({{"hasMoreProgressiveVersion", isOld}}).ToText();
        if (!isOld) save = sent;
    }
    std::int64_t SaveVersionOnServer() {
        const std::lock_guard lock(access);
        return std::as_const(saves[Account])["saveVersion"].Integer();
    }

    int CompletedQuests() const { return static_cast<int>(game->meta.Quests().Completed().size()); }
    int SaveVersion() { return game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion; }
    void WaitFor(const std::function<bool()>& done) { app.RunUntil(done, 0.001); }
    // The local version is read anew at each check. If the game saves again meanwhile, the wait
    // lasts until that save has arrived too.
    void WaitForUpload() {
        game->storage.Flush();
        WaitFor([this] { return SaveVersionOnServer() >= SaveVersion(); });
    }
    // Takes the whole way through a sign-in: the popup of the provider appears, its button 1
    // confirms, the callback reports the end, and the window about the success is closed. That
    // window must be there after the short Play(), as it is used without a check.
    void SignIn() {
        auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
        bool isDone = false;
        game->online.Authorize(AuthorizedBy::Facebook, [&] { isDone = true; });
        WaitFor([&] { return messages.Shown(); });
        messages.Press(1);
        WaitFor([&] { return isDone; });
        Play(0.1);
        Press(game->technicalWindows.Find(TechnicalWindow::FbAuthSuccess)->yesButton->Object());
        Play(0.1);
    }
    /// Plays until so many quests are done, while the network comes and goes.
    void RenovateUntil(int quests) {
        // The limit of 600 steps ends the loop if the quests make no progress; the check below
        // then fails.
        for (int step = 0; step < 600 && CompletedQuests() < quests; ++step) {
            // Changes every five steps: 0 to 4 are offline, 5 to 9 online, 10 to 14 offline again.
            const bool isOnline = step / 5 % 2 == 1;
            app.web.SetReachability(isOnline ? Engine::Reachability::Local : Engine::Reachability::None);
            Renovate();
        }
        EXPECT_EQ(CompletedQuests(), quests);
        // The loop may end while offline, and a following WaitForUpload() needs the network.
        app.web.SetReachability(Engine::Reachability::Local);
    }
};

TEST_F(PlayerWithTwoDevices, ProgressContinuesOnAnotherDevice) {
    Open();
    SignIn();
    RenovateUntil(2);
    WaitForUpload();
    const int coins = game->currencies.GetHardCurrency();
    const std::string player = Save<CommonStorage>().UserId, telephoneSave = ReadSaveFile();

    Close();
    // Without its files and preferences the game starts as on a new device. It is closed first,
    // while the save of the account stays on the server.
    for (const char* file : {"storage.json", "storage.bak", "persistent_storage.json"})
        Engine::Files::Delete(TestApplication::Folder() + "/" + file);
    app.preferences.DeleteAll();
    Open();
    EXPECT_EQ(CompletedQuests(), 1) << "only the quest of the first craft may be done on the new tablet";
    SignIn();
    EXPECT_TRUE(game->technicalWindows.Find(TechnicalWindow::RebootRequest));
    app.clock.SetScale(1); // the request for a restart has stopped the time
    Open();
    EXPECT_EQ(CompletedQuests(), 2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    EXPECT_EQ(Save<CommonStorage>().UserId, player);
    RenovateUntil(3);
    WaitForUpload();

    // Back to the telephone, whose save has two quests. The server has three by now, so the third
    // one must come from there.
    Kill(telephoneSave);
    WaitFor([this] { return CompletedQuests() == 3; });
    {
        const std::lock_guard lock(access); // as if the player had played on the tablet meanwhile
        // Raises just the number and leaves the content alone, which is why three quests are still
        // expected at the end.
        saves[Account].Set("saveVersion", SaveVersion() + 1000);
    }
    TouchAt({});
    // Gives the game something to upload. The server answers that it has a more progressive
    // version, and the player is asked to restart.
    game->currencies.AddHardCurrency(1, ExpenseType::Free, "test");
    game->storage.Flush();
    WaitFor([this] { return game->technicalWindows.Find(TechnicalWindow::RebootRequest); });
    app.clock.SetScale(1);
    Open();
    EXPECT_EQ(CompletedQuests(), 3);
}

/// Opponents play on while the player is away, and catch up at the next start. That must not count as progress.
TEST_F(PlayerWithTwoDevices, LevelsWonElsewhereAreKeptAfterAWeek) {
    Open();
    SignIn();
    game->progress.SetLevelNumber(83);
    const auto comeHome = [this] {
        ComeHome();
        AcceptAll();
        CloseWindows();
        TouchAt({});
    };
    for (int visit = 0; visit < 4; ++visit) comeHome(); // some competitions begin
    WaitForUpload();
    // Taken before the next level is won, so this save is behind the one on the server. Coins and
    // version are noted after that upload.
    const std::string tabletSave = ReadSaveFile();
    PlayLevel();
    comeHome();
    WaitForUpload();
    const int coins = game->currencies.GetHardCurrency();
    const std::int64_t version = SaveVersionOnServer();

    // Runs once with an idle player and once with a touch after the start. Both must end with the
    // progress from the server.
    for (const bool isTouched : {false, true}) {
        Close();
        PassDays(7);
        // The network goes before the game starts, so that it has to begin with the old save
        // instead of fetching the newer one.
        app.web.SetReachability(Engine::Reachability::None);
        Kill(tabletSave); // the tablet has no network yet
        if (isTouched) TouchAt({});
        Play(25);
        // Must be strictly lower, since the server accepts an equal version and would lose the won
        // level.
        EXPECT_LT(SaveVersion(), version);
        app.web.SetReachability(Engine::Reachability::Local);
        WaitFor([this] { return game->technicalWindows.Find(TechnicalWindow::RebootRequest); });
        app.clock.SetScale(1);
        // Checked without another Open(), so the coins of the other device must be there as soon
        // as the restart is requested.
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
    }
}

TEST_F(PlayerWithTwoDevices, LostLevelsDontReplaceAWonOne) {
    Open();
    SignIn();
    game->progress.SetLevelNumber(83);
    const auto playLevel = [this](bool isWon) {
        TouchAt({});
        PlayLevel(isWon);
        ComeHome();
        AcceptAll();
        CloseWindows();
    };
    playLevel(true);
    WaitForUpload();
    const std::string tabletSave = ReadSaveFile();
    playLevel(true);
    WaitForUpload();
    const int level = game->progress.GetMainBranchLevelNumber();

    Close();
    app.web.SetReachability(Engine::Reachability::None);
    Kill(tabletSave); // the tablet has no network yet
    // Makes sure that the older save is in use: it has one of the two wins. Otherwise the last
    // check would prove nothing.
    ASSERT_EQ(game->progress.GetMainBranchLevelNumber(), level - 1);
    // Lost levels change the save as well, but even four of them may not lift its version to that
    // of the win on the server.
    for (int i = 0; i < 4; ++i) playLevel(false);
    ASSERT_LT(SaveVersion(), SaveVersionOnServer());
    app.web.SetReachability(Engine::Reachability::Local);
    WaitFor([this] { return game->technicalWindows.Find(TechnicalWindow::RebootRequest); });
    app.clock.SetScale(1);
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), level);
}

TEST_F(PlayerWithTwoDevices, SignInCanBeRepeatedIfTheProviderNeverAnswers) {
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    const auto isWaiting = [this] { return game->technicalWindows.Find(TechnicalWindow::Transaction) != nullptr; };
    Open();
    game->account.AuthButtonClicked(UiAuthProvider::Facebook);
    WaitFor([&] { return messages.Shown(); }); // the page of the provider
    app.FocusLost.Raise();
    // No time limit may apply while the game is in the background.
    Play(300);
    EXPECT_TRUE(isWaiting()) << "the player may need long on the page";
    // The countdown begins with the return to the game. It still waits after 19 seconds and has
    // given up after 21.
    app.FocusGained.Raise();
    Play(19);
    EXPECT_TRUE(isWaiting());
    Play(2);
    EXPECT_FALSE(isWaiting());
    ASSERT_TRUE(game->technicalWindows.Find(TechnicalWindow::AuthFailed));

    // Answers the page of the first attempt, which has already failed. The same button signs the
    // player in below, once a new attempt runs.
    messages.Press(1);
    Play(1);
    EXPECT_FALSE(game->online.IsAuthorized()) << "a late answer must be ignored";
    Press(game->technicalWindows.Find(TechnicalWindow::AuthFailed)->yesButton->Object());
    WaitFor([&] { return messages.Shown(); });
    messages.Press(1);
    WaitFor([&] { return game->online.IsAuthorized(); });
}

TEST_F(PlayerWithTwoDevices, OlderVersionGoesOnInTheLastRoomThatItKnows) {
    const auto room = [this](std::size_t index) { return game->meta.Rooms().branches.at(0).roomsSequence.at(index); };
    // Edits the save before the start; Save() must follow so that Open() finds the changes. After
    // the start the rooms are fetched again instead of using this reference.
    RoomsState& rooms = Save<RoomsStorage>().roomsStates;
    constexpr auto newRoom = RoomType(999000); // of a later version on the other device
    // The order counts: room(2) is the last entry that this version knows, so the game must choose
    // it rather than room(1).
    for (const RoomType entered : {room(1), room(2), newRoom}) rooms.roomStates.push_back({.Id = entered});
    rooms.CurrentRoomId = newRoom;
    game->storage.Save();
    Open();
    EXPECT_EQ(game->meta.CurrentRoomType(), room(2));
    EXPECT_TRUE(Save<RoomsStorage>().roomsStates.FindRoomState(newRoom)) << "its progress must be kept";
}

} // namespace
