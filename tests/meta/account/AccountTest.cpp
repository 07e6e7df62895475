/*
 * Runs the player's account against a local server and covers start, upload, sign-in, sign-out,
 * gifts, pictures and deletion. The fixture owns the server, which takes its replies from a map by
 * path, and a Game that is destroyed and built again over the same storage file to imitate a
 * restart. A typical test sets replies, starts the game, earns coins, runs frames until a
 * condition holds, and then compares coins, versions, recorded requests and open windows. The
 * server's thread and the test share the recorded fields, so these are accessed under a mutex.
 * Tests that depend on exact timing replace the web with a simulated handler that answers from the
 * frame loop.
 */
#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/economy/UserStorage.h"
#include "app/network/InternetManager.h"
#include "app/shop/Orders.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/drawing/PictureFile.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "meta/RegisterMeta.h"
#include "meta/account/DeleteAccountMediator.h"
#include "meta/account/HelpshiftManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/match3/Match3Progress.h"
#include "online/network/Packing.h"
#include "sdk/RegisterSdk.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/privacy/PrivacyPopups.h"
#include "sdk/services/EventDispatcher.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "sdk/signin/SocialNetwork.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"
#include "tests/online/PatientRequests.h"
#include "ui/RegisterUi.h"
#include "ui/frames/InputManager.h"

#include <gmock/gmock.h>

#include <chrono>
#include <mutex>
#include <thread>

using namespace Dodi;
using Engine::Json;

namespace {

/// Length of a frame in seconds. So short that the server answers before the game's time limits end.
constexpr double Frame = 0.0001;

/// Fixture with the part of the game that knows the player's account, and a fake server that has an account for every
/// login. A new player has 500 coins.
struct AccountTest : testing::Test {
    // Each value is just the `data` part, which the server wraps into a successful reply.
    // Downloads of saves, pictures, configs and deletions have no entry here, so these requests
    // fail with status 500 until a test adds one.
    std::map<std::string, std::string> responses = {{"/account/login", R"({"accessToken":"A","refreshToken":"R"})"},
                                                    {"/saves/meta", R"({"hasSave":false})"},
                                                    {"/saves/send", R"({"absentBinarySaveIds":[]})"},
                                                    {"/versions", "null"}};
    std::string sentSave, sentPicture; // the last requests with a save and with a picture
    std::vector<int> sentVersions;     // of all saves that the server got
    std::string paths;                 // of all requests, each followed by a blank
    std::mutex mutex; // guards the fields: the server has its own thread
    // Declared after the mutex and the fields that the handler uses, so they exist before the
    // first request and are destroyed after the server. The handler holds the lock while it
    // records the path and picks the reply. A test that sees a path in `paths` therefore knows
    // that the reply to it is already chosen, and that a later SetResponse affects only later
    // requests.
    LocalServer server{[this](const std::string& text) {
        const std::lock_guard lock(mutex);
        // The path stands between the first two blanks of the request, so "POST /saves/send
        // HTTP/1.1" gives "/saves/send".
        const auto begin = text.find(' ') + 1;
        const std::string path = text.substr(begin, text.find(' ', begin) - begin);
        paths += path + " ";
        if (path == "/saves/send") {
            sentSave = text;
            const auto body = Json::Parse(text.substr(text.find("\r\n\r\n") + 4));
            sentVersions.push_back(static_cast<int>((*body)["saveVersion"].Integer()));
        }
        if (path == "/saves/binary/send") sentPicture = text;
        const auto response = responses.find(path);
        return response == responses.end()
                   ? LocalServer::Reply(500, "no")
                   : LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + response->second + "}");
    }};
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> settings;
    PatientRequests timeouts;

    // Loads the given configs and points them to the local server. The loop also covers the
    // configs of earlier calls, so a test that wants one of them without an address must clear it
    // after its last call.
    template <class... Config>
    void UseServer() {
        (settings.push_back(app.content.Load<Config>("online/" + std::string(Base::TypeName<Config>()))), ...);
        for (auto& config : settings) {
            config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = server.Address("");
            timeouts.Add(*config);
        }
    }

    /// Sets the data of the response for this path, and returns the former one. The game takes "5", which is no record,
    /// as a failure. Unknown paths get an error.
    std::string SetResponse(const std::string& path, const std::string& data) {
        const std::lock_guard lock(mutex);
        // For a path without an entry this returns an empty text. Putting that back would not
        // restore the error, because the entry then exists.
        return std::exchange(responses[path], data);
    }
    /// Returns a field that the server's thread writes.
    std::string Received(std::string AccountTest::*field) {
        // Returns a copy made under the lock, so the caller can search it while the server goes on
        // recording.
        const std::lock_guard lock(mutex);
        return this->*field;
    }

    // The members are built from top to bottom. The online manager is given the objects above it,
    // and the deletion mediator is given the online manager, so a member must stay below
    // everything that its initializer uses.
    struct Game {
        ZephOnline::RemoteFeaturesContainer configs{{}};
        Analytics analytics;
        StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
        Consumables consumables;
        BaseDataConfig data;
        Currencies currencies{consumables, data};
        Match3Progress progress;
        Engine::SceneObject& blocker = Engine::App().scenes.Add("Blocker");
        InputManager input{blocker};
        TechnicalUiManager windows{input};
        InternetManager internet;
        bool isPlaying = false;
        // `isPlaying` is read through a callback, so a test can begin and end a level while the
        // game runs.
        ZephOnlineManager online{
            {storage, configs, currencies, progress, analytics, windows, [this] { return isPlaying; }}};
        DeleteAccountMediator deletion{online, storage, windows, internet, analytics};

        Game() {
            RegisterAllStorageTypes(storage);
            storage.Load();
            CommonSavedData::Prepare("1.0");
        }
    };
    // Empty until a test starts the game. The application, the server and the files outlive it,
    // which makes a new Game see what a restarted one would see.
    std::optional<Game> game;

    AccountTest() {
        Modules::General::RegisterSdk(app.content);
        RegisterUi(app.content);
        RegisterMeta(app.content);
        app.scenes.Create("Game");
        // The order of these types matters: it makes settings[1] the config of the saves, which a
        // test below changes by its index.
        UseServer<ZephOnline::NetworkConfig, ZephOnline::StorageConfig, ZephOnline::VersionerConfig>();
    }
    /// Starts the game, and lets the player touch the screen. Returns whether the save was replaced by the server's.
    bool Start() {
        game.reset();
        game.emplace();
        // Stays empty until Init calls back, which keeps "no answer yet" apart from "the save was
        // not replaced".
        std::optional<bool> isReplaced;
        game->online.Init([&](bool result) { isReplaced = result; });
        app.RunUntil([&] { return isReplaced.has_value(); }, Frame);
        app.input.PressKey(Engine::Key::Space);
        app.input.ReleaseKey(Engine::Key::Space);
        app.RunFrame(Frame);
        return isReplaced.value_or(false);
    }
    // Each call is a write of its own. The number of calls therefore matters as well as the coins:
    // the first write after a start is not news, so tests that need an upload call this at least
    // twice.
    void Earn(int coins) {
        game->currencies.AddHardCurrency(coins, ExpenseType::Free, "test");
        game->storage.Flush();
    }
    /// Gives the account a save on the server, with gifts of support (`patches`) and further records (`moreRecords`).
    void SetServerSave(int version, int coins, const std::string& patches = "[]", const std::string& moreRecords = "") {
        // The number goes into the save itself and into the server's description of it, so both
        // agree. `moreRecords` is pasted behind the last record and has to begin with a comma.
        const std::string number = std::to_string(version);
        SetServerText(version,
                      R"({"Common":{"Version":1},"Match3":{"Version":1},"User":{"Version":1,"HardCurrency":)" +
                          std::to_string(coins) + R"(},"MetaSystem":{"Version":1,"SaveVersion":)" + number + "}" +
                          moreRecords + "}",
                      patches);
    }
    // Fills two replies: the description with version and gifts, and the packed save. Tests change
    // one of them afterwards to let the server contradict itself or to let just the download fail.
    // Use this directly when the save needs other records, or another inner version, than
    // SetServerSave writes.
    void SetServerText(int version, const std::string& save, const std::string& patches = "[]") {
        const std::string number = std::to_string(version);
        const ZephOnline::Bytes packed{ZephOnline::GZIPCompression::CompressString(save)};
        SetResponse("/saves/meta", R"({"hasSave":true,"saveVersion":)" + number + R"(,"patches":)" + patches + "}");
        SetResponse("/saves/get", R"({"saveVersion":)" + number + R"(,"data":")" + packed.ToText() + "\"}");
    }
    // Raises the click of the button directly, without a touch on the screen. If the window is
    // missing, the assertion leaves only this function, and the calling test goes on with a
    // recorded failure.
    void Press(TechnicalWindow window, Engine::Ref<Engine::Button> TechnicalWindowView::*button) {
        auto* view = game->windows.Find(window);
        ASSERT_TRUE(view) << Base::NameOf(window);
        (view->*button)->Clicked.Raise();
    }
    /// Waits until the server has the newest save, and the game knows this.
    void WaitForUpload() {
        // Version() is read again at each check, because the version may still rise during the
        // wait. An upload of an older save does not end it.
        const auto hasAll = [this] {
            const std::lock_guard lock(mutex);
            return !sentVersions.empty() && sentVersions.back() == Version();
        };
        app.RunUntil(hasAll, Frame);
        // The server has recorded the save, but its answer may still be under way. These frames
        // add just 0.05 s of game time, while the pauses give the server's thread at least half a
        // second of real time.
        for (int i = 0; i < 500; ++i) { // the answer takes longer on a busy machine
            app.RunFrame(Frame);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    /// Returns the coins in the last save that the server got.
    int HardCurrencyOnServer() {
        // Undoes the packing of SetServerText: the body follows the blank line of the request, its
        // `data` is turned from text into bytes, unpacked and parsed. Needs a save that has
        // already arrived, so tests wait for an upload first. A save that cannot be unpacked or
        // parsed counts as 0 coins.
        const std::string request = Received(&AccountTest::sentSave);
        const auto body = Json::Parse(request.substr(request.find("\r\n\r\n") + 4));
        const auto packed = ZephOnline::Bytes::FromText(body ? (*body)["data"].Text() : "");
        const auto save = Json::Parse(ZephOnline::GZIPCompression::DecompressToString(packed->content).value_or(""));
        return save ? static_cast<int>((*save)["User"]["HardCurrency"].Integer()) : 0;
    }
    int Coins() { return game->currencies.GetHardCurrency(); }
    int Version() { return game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion; }

    std::string socialId = "ann"; // the player's id in the social network
    AuthorizedBy provider = AuthorizedBy::Facebook;
    bool isAnswered = false; // true after the callback of a sign-in
    /// Signs in until the game uses the new account. The callback may not have been called yet.
    void BeginSignIn(const std::function<void()>& meanwhile = [] {}) {
        // The simulated network reports this player. After Authorize, `meanwhile` runs before the
        // next frame, so a test can act while the sign-in is pending. A question, if one appears,
        // is confirmed. The function returns as soon as the game uses the new id or the callback
        // has come, which leaves a test the moment between the change of the account and the end
        // of the sign-in.
        Modules::General::SocialNetwork::Instance().user.id = socialId;
        auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
        isAnswered = false;
        game->online.Authorize(provider, [this] { isAnswered = true; });
        meanwhile();
        // Not each sign-in asks the player something, so the wait must also end when the callback
        // comes without a question.
        app.RunUntil([&] { return isAnswered || messages.Shown(); }, Frame);
        if (messages.Shown()) messages.Press(1);
        app.RunUntil([this] { return isAnswered || game->online.Authorization().UserID() == socialId; }, Frame);
    }
    void SignIn(const std::function<void()>& meanwhile = [] {}) {
        // Goes on from BeginSignIn until the callback has come, when the sign-in has either
        // succeeded or been given up. Callers that care check the account afterwards.
        BeginSignIn(meanwhile);
        app.RunUntil([this] { return isAnswered; }, Frame);
    }
};

} // namespace

TEST_F(AccountTest, DeviceSignsInWithoutAProvider) {
    // Uses the authorization without the rest of the game, so no Game is needed.
    ZephOnlineCurrentAuthorization authorization;
    authorization.Authorize(AuthorizedBy::Apple, [this] { isAnswered = true; });
    app.RunUntil([this] { return isAnswered; }, Frame);
    const AccountRecord& account = authorization.Account();
    // Apple was requested, yet the account is stored under Google with an id derived from the
    // device. The same device thus gets the same id each time.
    EXPECT_EQ(account.AuthorizedBy, AuthorizedBy::Google);
    EXPECT_EQ(account.ID, Modules::General::HashUtilities::Sha256Hash("Authorized_" + app.device.id));
}

TEST_F(AccountTest, CancelledSignInChangesNothing) {
    ZephOnlineCurrentAuthorization authorization;
    auto& messages = Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>();
    const auto signIn = [&](AuthorizedBy provider, bool isSure) {
        isAnswered = false;
        authorization.Authorize(provider, [this] { isAnswered = true; });
        // The condition itself presses the button, because a further question may appear some
        // frames after the first answer. `isSure` selects the button: 1 agrees and 0 refuses.
        const auto answerQuestions = [&] { // there may be several questions
            if (messages.Shown()) messages.Press(isSure);
            return isAnswered;
        };
        app.RunUntil(answerQuestions, Frame);
        return authorization.Account();
    };
    Modules::General::SocialNetwork::Instance().user.id = socialId;
    // The order gives each refusal an account to keep: Facebook is accepted, Google is refused and
    // then accepted, and at last Facebook is refused. Comparing whole records also reveals a
    // change of the provider alone.
    const AccountRecord networkAccount = signIn(AuthorizedBy::Facebook, true);
    EXPECT_EQ(networkAccount.ID, socialId);
    EXPECT_EQ(signIn(AuthorizedBy::Google, false), networkAccount);
    const AccountRecord storeAccount = signIn(AuthorizedBy::Google, true);
    EXPECT_EQ(storeAccount.AuthorizedBy, AuthorizedBy::Google);
    EXPECT_EQ(signIn(AuthorizedBy::Facebook, false), storeAccount)
        << "a refused sign-in must change nothing, although the social network knows the player";
}

TEST_F(AccountTest, GameStartsImmediatelyWithoutAServer) {
    // Without an address there is nobody to ask, so the start has to finish within the three
    // frames below instead of waiting for a timeout.
    for (auto& config : settings) config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = "";
    game.emplace();
    bool isReady = false;
    // Turns true only if Init calls back and says that no save was loaded, so one flag checks
    // both.
    game->online.Init([&](bool isReplaced) { isReady = !isReplaced; });
    for (int i = 0; i < 3; ++i) app.RunFrame(Frame);
    EXPECT_TRUE(isReady);
    // Earning over five seconds gives an upload the chance to begin; the empty list of paths then
    // shows that not a single request was sent.
    for (int i = 0; i < 5; ++i) {
        Earn(1);
        app.RunFrame(1);
    }
    EXPECT_EQ(Received(&AccountTest::paths), "");

    HelpshiftManager support(game->online, game->storage, game->progress, [](int) { return "uid"; });
    // Keeps the answer to the permission request, so the test decides when and how the player
    // replies.
    std::function<void(bool)> answerPermission;
    app.device.hasPermission = [](const std::string&) { return false; };
    app.device.askPermission = [&](auto&, auto answer) { answerPermission = answer; };
    app.scenes.Add("help").Add<HelpshiftButton>().Object().Get<Engine::Button>()->Press();
    answerPermission(false); // support can be reached without the permission, too
    const Json& metadata = support.Conversation()["customMetadata"];
    EXPECT_EQ("Player_" + metadata["Quon.ZephOnlineUserId"].Text(), metadata["Quon.UserName"].Text());
    // Support receives a different id for the player than the one that is used to log in. The
    // whole text is searched, so the secret id may not turn up in any other field either.
    EXPECT_THAT(metadata.ToText(), testing::Not(testing::HasSubstr(game->online.Authorization().UserID())))
        << "the data for support must not contain the id that opens the account";
    EXPECT_EQ(metadata["Quon.LevelUid"].Text(), "uid");
    const auto helpConfig = app.content.Load<HelpshiftConfig>("online/HelpshiftConfig");
    helpConfig->domain = "help.test";
    support.ShowFAQ();
    answerPermission(true);
    EXPECT_THAT(app.device.OpenedAddress(), testing::StartsWith("https://help.test/faq?"));
}

TEST_F(AccountTest, ConfigsAndVersionsNeedNoServerForSaves) {
    UseServer<ZephOnline::RemoteConfigsConfig>();
    // Must follow UseServer, which has just given an address to all configs, including this one.
    settings[1]->remoteProdUrlPrefix = settings[1]->remoteDevUrlPrefix = ""; // that of the saves
    SetResponse("/configs/get", R"({"testStateChanging":1,"json":""})");
    Start();
    const std::string received = Received(&AccountTest::paths);
    EXPECT_THAT(received, testing::HasSubstr("/configs/get"));
    // Matches the path "/versions", too. The three checks together show that the services work
    // independently of each other: two of them are asked while the one for saves stays silent.
    EXPECT_THAT(received, testing::HasSubstr("/version"));
    EXPECT_THAT(received, testing::Not(testing::HasSubstr("/saves")));
}

TEST_F(AccountTest, AnalyticsReceivePendingTests) {
    UseServer<ZephOnline::RemoteConfigsConfig>();
    // Reply without a test, used for the start and for the first check, so that the event below
    // can only stem from the second reply.
    const std::string nothing = R"({"testStateChanging":1,"json":""})";
    SetResponse("/configs/get", nothing);
    Start();
    std::string events;
    // Joins the names without a separator. The comparison at the end therefore fails if the event
    // is sent twice or if another one comes with it.
    const auto connection = game->analytics.Sent.Subscribe([&](const std::string& name, auto&) { events += name; });
    const auto checkConfigs = [&] {
        bool isAnswered = false;
        game->online.RemoteConfigs().CheckRemoteConfigChangesAvailability([&] { isAnswered = true; });
        app.RunUntil([&] { return isAnswered; }, Frame);
    };
    checkConfigs();
    // Quitting comes before each comparison, so events that wait for the end of the application
    // are counted as well.
    app.Quitting.Raise();
    EXPECT_EQ(events, "");
    SetResponse("/configs/get", R"({"testStateChanging":3,"json":"{\"Another\":{}}"})");
    checkConfigs();
    app.Quitting.Raise();
    EXPECT_EQ(events, "ab_test_join");
}

TEST_F(AccountTest, StartDoesNotWaitForAFailingServer) {
    {
        // With an empty map each request gets status 500. The lock has to end before Start,
        // because the server's thread needs the mutex to answer, and the game would otherwise wait
        // for a blocked server.
        const std::lock_guard lock(mutex);
        responses.clear();
    }
    EXPECT_FALSE(Start());
    EXPECT_TRUE(game->online.StorageInited());
    EXPECT_EQ(Coins(), 500);
}

TEST_F(AccountTest, StartWaitsForASlowServerUntilItsTimeout) {
    UseServer<ZephOnline::RemoteConfigsConfig>();
    // The other tests run with patient requests. Here the limits themselves are tested, so the
    // usual ones are needed.
    timeouts.UseUsualTimeouts();
    SetServerSave(1000, 7000);
    double delay = 8;
    std::vector<std::pair<double, std::function<void()>>> delayed;
    // Requests never reach the local server here. Each answer is stored together with the game
    // time at which it is due, and the loop in `start` delivers it. The address contains the
    // prefix, so only its end is compared with the paths.
    app.web.simulated = [&](const Engine::WebRequest& request, auto respond) {
        const auto found =
            std::ranges::find_if(responses, [&](auto& entry) { return request.address.ends_with(entry.first); });
        const std::string data = found == responses.end() ? "null" : found->second;
        // Captures by value, because `respond` and `data` are gone by the time the frame loop
        // calls this.
        delayed.emplace_back(app.clock.UnscaledNow() + delay, [=] {
            respond({.result = Engine::WebResult::Success,
                     .status = 200,
                     .body = "{\"isSuccess\":true,\"data\":" + data + "}"});
        });
    };
    const auto start = [&] {
        game.reset();
        game.emplace();
        std::optional<bool> isReplaced;
        game->online.Init([&](bool result) { isReplaced = result; });
        // Gives up after 30 s of game time. The result is then still empty, which differs from a
        // start that reported false.
        for (double seconds = 0; !isReplaced && seconds < 30; seconds += 0.1) {
            app.RunFrame(0.1);
            // Goes by index, because an answer may cause a new request, which appends to the
            // vector and would invalidate iterators. Each entry is emptied before it is called, so
            // no answer is delivered twice.
            for (std::size_t i = 0; i < delayed.size(); ++i)
                if (delayed[i].first <= app.clock.UnscaledNow() && delayed[i].second)
                    std::exchange(delayed[i].second, {})();
        }
        return isReplaced;
    };
    EXPECT_EQ(start(), true);
    EXPECT_EQ(Coins(), 7000);
    // No answer becomes due within the 30 s, so the callback can only come from the game's own
    // time limit.
    delay = 1e9;
    EXPECT_EQ(start(), false);
}

// The parameter tells whether the disk is full when the gift arrives.
struct GiftOfSupport : AccountTest, testing::WithParamInterface<bool> {};

TEST_P(GiftOfSupport, IsSavedBeforeTheServerForgetsIt) {
    Start();
    // The first write after the start is not news, the second one is, so the server gets a save
    // with 502 coins before the gift is prepared.
    Earn(1);
    Earn(1);
    WaitForUpload();
    const auto setPatches = [this](const std::string& patches) {
        // The server names the game's current version, so it has no newer save to offer, and only
        // the gifts can change the coins.
        SetResponse("/saves/meta", R"({"hasSave":true,"saveVersion":)" + std::to_string(Version()) + R"(,"patches":[)" +
                                       patches + "]}");
    };
    setPatches(R"({"Id":"1","Operation":"IncreaseGold","Args":["50"]})");
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(1)).Ticks());
    Earn(1);
    app.Pause();
    const bool isDiskFull = GetParam();
    // The game can no longer write its file from here on, so in this variant the gift must survive
    // through the upload.
    if (isDiskFull) game->storage.Lock("a full disk");
    app.Resume();
    app.RunFrame(100); // the player only returns to the game, and does nothing
    // 500 coins at the beginning, three times 1 earned and 50 as a gift make 553. The server must
    // have this sum before it stops naming the gift.
    app.RunUntil([this] { return HardCurrencyOnServer() == 553; }, Frame);
    setPatches("");
    const std::string sent = Received(&AccountTest::sentSave);
    // The server now returns what it received: the body of the upload has the version and the
    // packed save that a download needs. As the gift is no longer named, 553 coins after the
    // restart can come only from a stored save.
    SetResponse("/saves/get", sent.substr(sent.find("\r\n\r\n") + 4));
    Start();
    EXPECT_EQ(Coins(), 553);
}

INSTANTIATE_TEST_SUITE_P(All, GiftOfSupport, testing::Bool(),
                         [](const auto& info) { return info.param ? "OnAFullDisk" : "OnTheDisk"; });

TEST_F(AccountTest, ProgressCountsAlthoughTheServerHasRaisedTheVersion) {
    Start();
    // The server announces version 1000, while the save itself still says 5. The game has to count
    // on from the announced number. If it went on from 5, its later progress would look older than
    // the server's save and be replaced at the next start.
    SetServerText(1000, R"({"Common":{"Version":1},"Match3":{"Version":1},"User":{"Version":1,"HardCurrency":7000},)"
                        R"("MetaSystem":{"Version":1,"SaveVersion":5}})");
    EXPECT_TRUE(Start());
    Earn(1); // the first write after the start does not count as news
    Earn(30);
    EXPECT_GT(Version(), 1000);
    // The server still offers version 1000 with 7000 coins. The game's own save is ahead of it, so
    // 7000 + 1 + 30 coins remain.
    EXPECT_FALSE(Start());
    EXPECT_EQ(Coins(), 7031);
}

/// The server may read from copies of its database that are out of date.
TEST_F(AccountTest, OutdatedResponseIsRequestedAgain) {
    Start();
    Earn(1);
    SetServerSave(900, 7);
    // The description now promises version 1000, but the download still delivers 900. Such a save
    // must not be loaded, although 900 would be ahead of the device.
    SetResponse("/saves/meta", R"({"hasSave":true,"saveVersion":1000,"patches":[]})");
    EXPECT_FALSE(Start());
    EXPECT_EQ(Coins(), 501);
    // The earlier start has already asked for the save, so the search below begins behind the
    // paths recorded until now.
    const std::size_t before = Received(&AccountTest::paths).size();
    bool isAsked = false;
    game.reset();
    game.emplace();
    std::optional<bool> isReplaced;
    game->online.Init([&](bool result) { isReplaced = result; });
    app.RunUntil(
        [&] {
            const bool isAskedNow = Received(&AccountTest::paths).find("/saves/get", before) != std::string::npos;
            // The first request has received the outdated save by now, since its path is recorded
            // under the same lock. Only then does the database catch up, and this happens once.
            // The game can reach 8000 coins only by asking a second time.
            if (isAskedNow && !std::exchange(isAsked, true)) SetServerSave(1000, 8000);
            return isReplaced.has_value();
        },
        Frame);
    EXPECT_TRUE(isReplaced.value_or(false));
    EXPECT_EQ(Coins(), 8000);
}

TEST_F(AccountTest, MoreAdvancedSaveWins) {
    Start();
    Earn(1); // the first write after the start does not count as news
    Earn(1);
    app.RunUntil([&] { return !Received(&AccountTest::sentSave).empty(); }, Frame);
    EXPECT_EQ(Coins(), 502);

    const int version = game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion;
    // Three starts compare the versions: an equal one keeps the save of the device, and one that
    // is higher by 1 or 2 loads the server's.
    SetServerSave(version, 7000);
    EXPECT_FALSE(Start()) << "a save with the same version must not replace this one";
    SetServerSave(version + 1, 7000);
    EXPECT_TRUE(Start());
    EXPECT_EQ(Coins(), 7000);
    // Of the four gifts only "c" is valid. "a" has an amount that is not a number, "b" has an
    // unknown operation, and the third has no id. So 7000 + 150 coins are expected, and the bad
    // entries must not stop the good one behind them.
    SetServerSave(version + 2, 7000,
                  R"([{"Id":"a","Operation":"IncreaseGold","Args":["abc"]},{"Id":"b","Operation":"Dance"},
                      {"Operation":"IncreaseGold","Args":["5"]},{"Id":"c","Operation":"IncreaseGold","Args":["150"]}])");
    EXPECT_TRUE(Start());
    EXPECT_EQ(Coins(), 7150);
    // The version is the same as before, so the save is not loaded again, and the 30 coins are
    // added to the present 7150.
    SetServerSave(version + 2, 7000, R"([{"Id":"a","Operation":"IncreaseGold","Args":["30"]}])");
    Start();
    EXPECT_EQ(Coins(), 7180) << "a gift that was invalid must be applied when support has corrected it";
}

/// While the save is formatted, the merge board marks its record. This must not count as progress.
TEST_F(AccountTest, IdlePlayersUploadNothingAndFailuresReduceRequests) {
    Start();
    Earn(1);
    // Marks a record each time the save is formatted, as the merge board does. If this counted as
    // news, each write would cause the next upload.
    const auto writing = game->storage.Formatting.Subscribe([this] { game->storage.MarkForSaving<UserStorage>(); });
    int requests = 0;
    std::vector<Engine::Web::Handler> pending;
    // Collects the requests instead of answering them at once. The frame loop below replies, so
    // the answers arrive after the call that sent the request has returned.
    app.web.simulated = [&](auto&, auto respond) {
        pending.push_back(respond);
        ++requests;
    };
    const auto wait = [&](double seconds, int status) {
        requests = 0;
        for (double time = 0; time < seconds; time += 0.1) {
            app.RunFrame(0.1);
            // Takes the list out before answering, because a handler may send a new request, which
            // must wait for the next frame instead of changing the list during the loop. The body
            // is that of a login for all paths, and a status from 400 on makes it a failure.
            for (auto& respond : std::exchange(pending, {}))
                respond({.result = status < 400 ? Engine::WebResult::Success : Engine::WebResult::HttpError,
                         .status = status,
                         .body = R"({"isSuccess":true,"data":{"accessToken":"A","refreshToken":"R"}})"});
        }
        return requests;
    };
    Earn(1);
    const int version = Version();
    // The first minute must show some attempts, from 4 to 14. The ten minutes after it allow no
    // more than 14 in all, so the pauses between the attempts have to grow.
    EXPECT_THAT(wait(60, 500), testing::AllOf(testing::Gt(3), testing::Lt(15)));
    EXPECT_LT(wait(600, 500), 15) << "requests must become fewer while the server fails";
    EXPECT_EQ(Version(), version);
    // The five minutes with a working server let the waiting save go up. Only after that does a
    // count of zero show that an idle player uploads nothing.
    wait(300, 200);
    EXPECT_EQ(wait(600, 200), 0) << "without news nothing may be uploaded";
}

TEST_F(AccountTest, GiftsOfSupportAreAppliedOnceToTheCurrentSave) {
    Start();
    Earn(1);
    // Taken before the 900 coins are earned, so the server's save is older than the device's and
    // only its gift may have an effect.
    const int version = Version();
    Earn(900);
    SetResponse("/saves/send", "5"); // the server refuses the save, so it will name the gift again
    SetServerSave(version, 7, R"([{"Id":"a","Operation":"IncreaseGold","Args":["150"]}])");
    EXPECT_FALSE(Start());
    // 500 coins at the beginning and 901 earned, plus the gift of 150, make 1551. At the next
    // start the server still names gift "a", yet only the 10 coins earned in between are added.
    EXPECT_EQ(Coins(), 500 + 901 + 150);
    Earn(10);
    EXPECT_FALSE(Start());
    EXPECT_EQ(Coins(), 500 + 901 + 150 + 10);

    // A gift with a new id is applied although the server's save with its 7 coins is not taken.
    // This gives 1561 + 20 coins.
    SetServerSave(Version(), 7, R"([{"Id":"b","Operation":"IncreaseGold","Args":["20"]}])");
    EXPECT_FALSE(Start()) << "a save with the same version must not replace newer progress";
    EXPECT_EQ(Coins(), 500 + 901 + 150 + 10 + 20);
}

TEST_F(AccountTest, EmptySaveFromTheServerIsIgnored) {
    Start();
    Earn(8000);
    game->storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
    game->storage.MarkForSaving<CommonStorage>();
    game->storage.Flush();
    // Four kinds of unusable saves: without any record, without the records that a save needs, not
    // an object at all, and with a list where the number of coins belongs. All are offered as
    // version 1000, so the version alone would speak for loading them.
    for (const char* save :
         {"{}", R"({"User":{"Version":1}})", "5",
          R"({"Common":{"Version":1},"Match3":{"Version":1},"User":{"Version":1,"HardCurrency":[]}})"}) {
        SetServerText(1000, save);
        EXPECT_FALSE(Start()) << save;
        EXPECT_EQ(Coins(), 8500) << save;
    }
}

TEST_F(AccountTest, BackKeyClosesAMessageAndReachesNothingBelow) {
    Start();
    for (const auto window : {TechnicalWindow::InternetNeeded, TechnicalWindow::RebootRequest}) {
        game->windows.Open(window);
        app.input.PressKey(Engine::Key::Escape);
        app.RunFrame(Frame);
        // The window must use up the key in both cases, or a screen below would react to it as
        // well. They differ in what follows: the message about the internet closes, but the
        // request to restart stays.
        EXPECT_FALSE(app.input.WentDown(Engine::Key::Escape));
        const bool mustStay = window == TechnicalWindow::RebootRequest;
        EXPECT_EQ(game->windows.Find(window) != nullptr, mustStay);
    }
}

TEST_F(AccountTest, SaveOfALaterVersionWaitsForTheUpdate) {
    Start();
    Earn(1);
    // The record "User" has version 2, while the game writes 1. The game cannot read it, so it
    // must keep its own save and tell the player.
    SetServerText(1000, R"({"Common":{"Version":1},"Match3":{"Version":1},"User":{"Version":2,"HardCurrency":7000}})");
    EXPECT_FALSE(Start());
    Press(TechnicalWindow::LaterSave, &TechnicalWindowView::noButton);
    const int version = game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion;
    // Twenty seconds with news in each would normally lead to an upload. Neither an upload nor a
    // higher version may result while the server holds a later save.
    for (int i = 0; i < 20; ++i) {
        Earn(1);
        app.RunFrame(1);
    }
    EXPECT_EQ(Received(&AccountTest::sentSave), "") << "the save of this version must not be uploaded over a later one";
    EXPECT_EQ(game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion, version);

    // The game must be gone before the file is replaced, or it could still write its own save over
    // it.
    game.reset();
    const std::string file = TestApplication::Folder() + "/storage.json";
    // Uses the same key as the storage of Game, so that the game can open the file and gets as far
    // as comparing the versions.
    SaveFile(file, "key").Save(R"({"Common":{"Version":1,"ApplicationVersion":"99.0"},"User":{"Version":2}})");
    const auto saved = Engine::Files::Read(file);
    EXPECT_FALSE(Start()) << "a later save on the device must be kept, too";
    Press(TechnicalWindow::LaterSave, &TechnicalWindowView::noButton);
    for (int i = 0; i < 20; ++i) {
        Earn(1);
        app.RunFrame(1);
    }
    EXPECT_EQ(Received(&AccountTest::sentSave), "");
    // Compares the stored text itself, so writing the file again with other contents would be
    // noticed even if the records of the later version were kept.
    EXPECT_EQ(Engine::Files::Read(file), saved);
    SignIn();
    EXPECT_FALSE(game->online.IsAuthorized()) << "without a save that can be written, no sign-in may succeed";
}

TEST_F(AccountTest, LatePaymentsAreUploadedToo) {
    Start();
    Earn(1);
    Earn(1);
    WaitForUpload();
    for (int i = 0; i < 70; ++i) app.RunFrame(1); // time passes until the store answers
    const int version = Version();
    // After the pause one more earning is not news yet, and the version stays as it was. The
    // purchase below follows it and has to raise the version, so that it gets to the server.
    Earn(1);
    EXPECT_EQ(Version(), version) << "waiting must not raise the version";
    game->storage.GetOrCreateItem<ShopStorage>().Remember("purchase");
    game->storage.MarkForSaving<ShopStorage>();
    Earn(1000);
    EXPECT_GT(Version(), version);
    // 500 at the beginning, three times 1 earned and 1000 paid make 1503.
    app.RunUntil([&] { return HardCurrencyOnServer() == 1503; }, 0.01); // an earlier answer may have been too late
}

TEST_F(AccountTest, PurchasesFollowIntoAMoreAdvancedSave) {
    Start();
    game->storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
    Earn(100);
    SignIn();
    WaitForUpload();

    SetServerSave(1000, 7000); // save of another device
    // From now on the server refuses uploads because it claims to know a more advanced save. Its
    // former reply is kept, so that it can accept again later.
    const std::string accepted = SetResponse("/saves/send", R"({"hasMoreProgressiveVersion":true})");
    // As the shop does with purchases that it has delivered
    const auto paying = game->online.SaveReplaced.Subscribe([&] {
        // Runs when the game has loaded the other device's save. Only now does the server accept
        // uploads, so the final 8000 coins must have been sent after the replacement.
        SetResponse("/saves/send", accepted);
        game->currencies.AddHardCurrency(1000, ExpenseType::Paid, "test");
    });
    // This payment goes into the progress that is about to be replaced. The handler above pays it
    // once more into the loaded save, which gives 7000 + 1000 coins.
    game->currencies.AddHardCurrency(1000, ExpenseType::Paid, "test");
    isAnswered = false;
    // Signing out must upload first. The attempt is refused, the more advanced save replaces the
    // present one, and the purchase in it has to reach the server before the account is left.
    game->online.LogOut([this] { isAnswered = true; });
    app.RunUntil([this] { return isAnswered; }, Frame);
    EXPECT_EQ(HardCurrencyOnServer(), 8000);
    EXPECT_FALSE(game->online.IsAuthorized());
}

// The reply to "/saves/meta" stays at "no save" throughout. Once an upload has succeeded, this
// means that the account was deleted on another device, and a further upload would create it
// again.
TEST_F(AccountTest, AccountDeletedElsewhereIsNotRecreated) {
    enum { Returns, Restarts, RestartsOffline };
    for (const auto player : {Returns, Restarts, RestartsOffline}) {
        Start();
        Earn(1);
        Earn(100);
        // The application and its files are the same in all three rounds, so each round signs in
        // with an id that has not been used yet.
        socialId += "a";
        SignIn();
        const auto sent = [this] {
            const std::lock_guard lock(mutex);
            return sentVersions.size();
        };
        const int coins = Coins();
        WaitForUpload();
        ASSERT_TRUE(game->online.IsAuthorized());
        const std::size_t before = sent();
        app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(1)).Ticks());
        // A restart alone is enough to notice the deletion. In the other two cases the game is
        // already running when it learns of it, so it must ask for a restart.
        if (player == Restarts) {
            Start();
        } else {
            if (player == RestartsOffline) {
                // The start gets no answer, so the deletion is noticed only after the network has
                // returned.
                app.web.SetReachability(Engine::Reachability::None);
                Start();
                app.web.SetReachability(Engine::Reachability::Local);
                Earn(1); // the first write after the start is not uploaded
            } else {
                app.Pause();
                app.Resume();
            }
            Earn(1);
            app.RunUntil([&] { return game->windows.Find(TechnicalWindow::RebootRequest); }, 0.01);
        }
        app.RunUntil([this] { return !game->online.IsAuthorized(); }, 0.01); // an earlier answer may have been too late
        // The number of uploads must be the same as before the deletion was noticed, although
        // coins were earned in between.
        EXPECT_EQ(sent(), before);
        EXPECT_GE(Coins(), coins) << "the progress must stay on the device";
    }
}

TEST_F(AccountTest, NewAccountIsNotMistakenForADeletedOne) {
    Start();
    Earn(1);
    Earn(1);
    WaitForUpload();
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(1)).Ticks());
    // The new account has no save on the server because the upload failed, not because anybody
    // deleted it. The game sees the same reply "no save" as after a deletion, and has to tell the
    // two apart by whether an upload ever succeeded. It must stay signed in.
    SetResponse("/saves/send", "5"); // the upload fails for now
    SignIn();
    Start();
    EXPECT_EQ(game->online.Authorization().UserID(), "ann");
}

TEST_F(AccountTest, PicturesOfCraftsFollowTheSave) {
    const std::string vase = TestApplication::Folder() + "/vase_0.png";
    // The server asks for two pictures. The first name leads out of the folder of pictures and
    // must not make the game send its storage file; the second is the one expected in the upload.
    SetResponse("/saves/send", R"({"absentBinarySaveIds":["../storage","vase_0"]})");
    SetResponse("/saves/binary/send", "null");
    Start();
    Earn(1);
    // The second picture is mentioned in the save but has no file. The list in the upload must
    // leave it out.
    game->storage.GetOrCreateItem<QuonStorage>().SpritesParams = {{"vase_0", {}}, {"never written", {}}};
    Engine::Files::Write(vase, "pixels");
    Earn(1);
    app.RunUntil([&] { return Received(&AccountTest::paths).find("/binary/send") != std::string::npos; }, Frame);
    EXPECT_THAT(Received(&AccountTest::sentSave), testing::HasSubstr(R"("binarySaves":[{"id":"vase_0","hash":""}])"));
    // The contents of the file travel as encoded text. The same text comes back from the server
    // below and has to become the same file again.
    EXPECT_THAT(Received(&AccountTest::sentPicture), testing::HasSubstr(R"({"id":"vase_0","binaryData":"cGl4ZWxz")"));

    Engine::Files::Delete(vase); // as if on another device
    // The save lists the picture, but the server has no reply for its download yet. The save must
    // load all the same, and a later start has to fetch the file.
    SetServerSave(100, 7, "[]", R"(,"QUON":{"Version":1,"SpritesParams":{"vase_0":{}}})");
    EXPECT_TRUE(Start()) << "a missing picture must not keep the save from loading";
    EXPECT_FALSE(Engine::Files::Exists(vase));
    SetResponse("/saves/binary/get", R"({"id":"vase_0","binaryData":"cGl4ZWxz"})");
    Start();
    app.RunUntil([&] { return Engine::Files::Read(vase) == "pixels"; }, Frame);
}

// The pictures get the numbers 0 to 11, and the server stays silent for those whose name ends in 1
// or 2: vase_1, vase_2 and vase_11.
TEST_F(AccountTest, MissingPicturesDelayNeitherStartNorOtherPictures) {
    constexpr int count = 12;
    Json crafts = Json::Object();
    for (int i = 0; i < count; ++i) crafts.Set("vase_" + std::to_string(i), Json::Object());
    SetServerSave(1000, 7000, "[]", R"(,"QUON":{"Version":1,"SpritesParams":)" + crafts.ToText() + "}");
    const auto isSilent = [](const std::string& name) { return name.ends_with("1") || name.ends_with("2"); };
    app.web.simulated = [&](const Engine::WebRequest& request, auto respond) {
        const auto found =
            std::ranges::find_if(responses, [&](auto& entry) { return request.address.ends_with(entry.first); });
        std::string data = found == responses.end() ? "null" : found->second;
        if (request.address.ends_with("/binary/get")) {
            const std::string name = (*Json::Parse(request.body))["id"].Text();
            // Returns without an answer, so this request stays open until the game's own time
            // limit ends it.
            if (isSilent(name)) return;
            data = Json::Object({{"id", name}, {"binaryData", "cGl4ZWxz"}}).ToText();
        }
        respond({.result = Engine::WebResult::Success,
                 .status = 200,
                 .body = "{\"isSuccess\":true,\"data\":" + data + "}"});
    };
    // Measures the start in game time. The first call loads the save of another device and may
    // wait a little for its pictures. The second finds the save on the device already and must
    // hardly wait at all.
    const auto secondsUntilHome = [&] {
        game.reset();
        game.emplace();
        bool isHome = false;
        game->online.Init([&](bool) { isHome = true; });
        const double begin = app.clock.UnscaledNow();
        app.RunUntil([&] { return isHome; }, 0.1);
        return app.clock.UnscaledNow() - begin;
    };
    EXPECT_LT(secondsUntilHome(), 15) << "the start must not wait long for the pictures of another device's save";
    EXPECT_EQ(Coins(), 7000);
    EXPECT_LT(secondsUntilHome(), 2) << "the start must not wait for pictures of the device's own save";
    // Once only the silent names are missing, the other nine pictures have arrived, so requests
    // without an answer did not block the queue. The count of 3 also rules out that a silent
    // picture was taken off the list.
    app.RunUntil([&] { return std::ranges::all_of(CraftPictures::MissingNames(), isSilent); }, 0.1);
    EXPECT_EQ(CraftPictures::MissingNames().size(), 3u);
}

TEST_F(AccountTest, UploadsWaitForTheEndOfALevel) {
    Start();
    Earn(1);
    // The coins below are news, but during a level they must not lead to an upload even after 20
    // s. When the level ends, the upload has to follow without any further change.
    game->isPlaying = true;
    game->currencies.AddHardCurrency(1, ExpenseType::Free, "test");
    for (int i = 0; i < 20; ++i) app.RunFrame(1);
    EXPECT_EQ(Received(&AccountTest::sentSave), "");
    game->isPlaying = false;
    app.RunUntil([&] { return !Received(&AccountTest::sentSave).empty(); }, Frame);
}

TEST_F(AccountTest, ProgressOfTheDeviceMovesIntoANewAccount) {
    Start();
    Earn(100);
    const std::string device = game->online.Authorization().UserID();
    // This id belongs to the progress and not to the account. It is used further below to build a
    // save that the game recognizes as the device's own.
    const std::string progress = game->storage.GetOrCreateItem<CommonStorage>().UserId;
    SignIn();
    app.RunUntil([&] { return !Received(&AccountTest::sentSave).empty(); }, Frame);
    EXPECT_EQ(game->online.Authorization().UserID(), "ann");
    EXPECT_EQ(Coins(), 600);
    EXPECT_TRUE(game->storage.Save()) << "the game must still be able to save";
    Press(TechnicalWindow::FbAuthSuccess, &TechnicalWindowView::closeButton);

    const auto signOut = [&] {
        isAnswered = false;
        game->online.LogOut([this] { isAnswered = true; });
        app.RunUntil([this] { return isAnswered; }, Frame);
    };
    // The reply becomes unusable, so the game cannot know whether the server has a save for the
    // account it would return to. It has to stay signed in and say that the internet is needed.
    const std::string noSave = SetResponse("/saves/meta", "5");
    signOut();
    EXPECT_EQ(game->online.Authorization().UserID(), "ann")
        << "without an answer of the server the player must not be signed out";
    EXPECT_EQ(Coins(), 600);
    Press(TechnicalWindow::InternetNeeded, &TechnicalWindowView::yesButton);

    SetResponse("/saves/meta", noSave);
    signOut();
    EXPECT_EQ(game->online.Authorization().UserID(), device);
    // The server has no save for the account of the device, so the player starts again with the
    // usual 500 coins.
    EXPECT_EQ(Coins(), 500) << "Ann's progress must not stay on the device";
    Press(TechnicalWindow::FbLogoutSuccess, &TechnicalWindowView::yesButton);
    EXPECT_TRUE(game->windows.Find(TechnicalWindow::RebootRequest));
    Start();
    EXPECT_EQ(Coins(), 500);

    // The save carries the id remembered above, which marks it as the progress that began on this
    // device.
    SetServerText(1000, R"({"Match3":{"Version":1},"User":{"Version":1,"HardCurrency":600},"Common":{"Version":1,)"
                        R"("UserId":")" +
                            progress + "\"}}");
    EXPECT_TRUE(Start());
    EXPECT_EQ(Coins(), 600) << "the device's own save must come back from the server";
    SetResponse("/saves/meta", noSave);
    socialId = "bob";
    SignIn();
    // The progress came back as the device's own, so it may move along into a new account. The
    // same save goes on, and no restart is needed.
    EXPECT_EQ(game->online.Authorization().UserID(), "bob");
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::RebootRequest));
    EXPECT_EQ(Coins(), 600) << "the progress must move into the second account, too";

    // Now the progress belongs to Bob's account. A third account without a save must begin with
    // 500 coins instead of taking it over.
    socialId = "cid";
    SignIn();
    Start();
    EXPECT_EQ(game->online.Authorization().UserID(), "cid");
    EXPECT_EQ(Coins(), 500) << "Bob's progress must not get into another account";
}

TEST_F(AccountTest, RestartIsExplained) {
    using testing::HasSubstr;
    // Looks only at the text and leaves the window open. The Start that begins the next case
    // removes it together with the old game.
    const auto expectText = [this](const char* what, const testing::Matcher<std::string>& text) {
        const auto* window = game->windows.Find(TechnicalWindow::RebootRequest);
        ASSERT_TRUE(window) << what;
        EXPECT_THAT(window->messageText->GetText(), text) << what;
    };
    // Checks the greeting and closes it. The title is compared as well, because a sign-in with
    // Google and a sign-out use the same window and differ only in their texts.
    const auto expectGreeting = [this](TechnicalWindow window, const char* title, const char* text) {
        const auto* view = game->windows.Find(window);
        ASSERT_TRUE(view) << text;
        EXPECT_EQ(view->titleText->GetText(), title);
        EXPECT_THAT(view->messageText->GetText(), HasSubstr(text));
        Press(window, &TechnicalWindowView::yesButton);
    };
    Start();
    Earn(100);
    // Five cases follow, each with its own explanation for the restart: to an account with a save,
    // to a new account, to another account with a save, back to the device, and progress from
    // another device. Each hint must name the way back to the account that was left.
    SetServerSave(1000, 7000); // Ann's save
    SignIn();
    expectGreeting(TechnicalWindow::FbAuthSuccess, "Welcome!", "your friends can see you");
    expectText("from the device to an account with a save", HasSubstr("sign out in the settings"));

    Start();
    SetResponse("/saves/meta", R"({"hasSave":false})");
    provider = AuthorizedBy::Google;
    SignIn();
    expectGreeting(TechnicalWindow::FbLogoutSuccess, "Welcome!", "signed in with Play Games");
    expectText("to a new account", AllOf(HasSubstr("level 1"), HasSubstr("sign in with Facebook")));

    Start();
    Earn(1);
    SetServerSave(1000, 7000);
    provider = AuthorizedBy::Facebook;
    SignIn();
    expectGreeting(TechnicalWindow::FbAuthSuccess, "Welcome!", "your friends can see you");
    expectText("to another account with a save", HasSubstr("sign in with Play Games"));

    Start();
    isAnswered = false;
    game->online.LogOut([this] { isAnswered = true; });
    app.RunUntil([this] { return isAnswered; }, Frame);
    expectGreeting(TechnicalWindow::FbLogoutSuccess, "Signed out", "Come back soon");
    expectText("back to the device", AllOf(HasSubstr("before you signed in"), HasSubstr("sign in with Facebook")));

    Start();
    Earn(1);
    SetServerSave(2000, 7000);
    // The server refuses the upload and points to its save 2000, so the running game learns of the
    // other device without being restarted.
    SetResponse("/saves/send", R"({"hasMoreProgressiveVersion":true})");
    Earn(1);
    app.RunUntil([this] { return game->windows.Find(TechnicalWindow::RebootRequest); }, Frame);
    expectText("progress of another device", HasSubstr("another device"));
}

TEST_F(AccountTest, PlayerIsToldOfTheOtherDeviceBeforePlayingOn) {
    Start();
    Earn(1);
    Earn(1);
    WaitForUpload();
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(1)).Ticks());
    // Together with the clock, which has moved on by an hour, this makes the player return after a
    // long break.
    for (int i = 0; i < 70; ++i) app.RunFrame(1); // the player has put the phone away
    app.Pause();
    SetServerSave(Version() + 1, 7000); // save of another device
    // There is no network at the moment of the return, so the first check cannot even be sent.
    app.web.SetReachability(Engine::Reachability::None);
    app.Resume();
    app.RunFrame(Frame);
    // When the network comes back, the first request gets an unusable answer as well. The game has
    // to try again by itself, without waiting for the player to do something.
    const std::string meta = SetResponse("/saves/meta", "5");
    const std::size_t oldLength = Received(&AccountTest::paths).size();
    app.web.SetReachability(Engine::Reachability::Local);
    // The search begins behind the older paths, so an earlier request does not end the wait. The
    // path is recorded together with the choice of the reply, so the failure has taken effect
    // before the good reply is restored.
    app.RunUntil([&] { return Received(&AccountTest::paths).find("/saves/meta", oldLength) != std::string::npos; },
                 Frame);
    SetResponse("/saves/meta", meta); // only the first request fails
    app.RunUntil([this] { return game->windows.Find(TechnicalWindow::RebootRequest); }, 0.01);
    EXPECT_EQ(Coins(), 7000);
}

TEST_F(AccountTest, OtherDeviceIsNoticedAfterAStartWithoutAnAnswer) {
    Start();
    Earn(1);
    Earn(1);
    WaitForUpload();
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromHours(1)).Ticks());
    // A start can miss the answer in two ways: the network is off, or the server replies with
    // something unusable. The coins are 7000 in the first round and 7001 in the second, so the
    // save of the first cannot pass for that of the second.
    for (const bool hasNetwork : {false, true}) {
        const int coins = 7000 + hasNetwork;
        SetServerSave(Version() + 1, coins); // save of another device
        const std::string meta = hasNetwork ? SetResponse("/saves/meta", "5") : "";
        if (!hasNetwork) app.web.SetReachability(Engine::Reachability::None);
        EXPECT_FALSE(Start());
        if (hasNetwork) SetResponse("/saves/meta", meta);
        app.web.SetReachability(Engine::Reachability::Local);
        // The player earns nothing here. The game must ask again on its own once an answer is
        // possible.
        app.RunUntil([this] { return game->windows.Find(TechnicalWindow::RebootRequest); }, 0.01);
        EXPECT_EQ(Coins(), coins);
    }
}

TEST_F(AccountTest, OldSaveIsNotSentAfterANewOne) {
    Start();
    Earn(1);
    SignIn([this] {
        // These saves wait for the end of the sign-in, which uploads everything
        for (int time = 0; time < 3; ++time) Earn(1);
    });
    Earn(1);
    const int lastVersion = game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion;
    const auto sent = [this] {
        // Received copies only texts, so the list of versions gets its own copy under the lock.
        const std::lock_guard lock(mutex);
        return sentVersions;
    };
    app.RunUntil([&] { return !sent().empty() && sent().back() == lastVersion; }, Frame);
    // The same version may arrive twice in a row, but a lower one may not follow a higher one, or
    // the server would end up with older progress.
    EXPECT_TRUE(std::ranges::is_sorted(sent())) << testing::PrintToString(sent());
}

TEST_F(AccountTest, SaveSentByThisDeviceCausesNoRestart) {
    Start();
    Earn(1);
    // One version ahead of the device at this moment, as if an answer to an earlier upload had
    // been lost. The device's own version rises with the next earnings, so the server's save then
    // is no news from elsewhere.
    SetServerSave(game->storage.GetOrCreateItem<MetaSystemStorage>().SaveVersion + 1, 7);
    SetResponse("/saves/send", R"({"hasMoreProgressiveVersion":true})");
    Earn(1);
    Earn(1);
    // After the refused upload the game must first ask which version the server has. It may
    // replace its own save only if that one is ahead.
    app.RunUntil([&] { return Received(&AccountTest::paths).find("/saves/send /saves/meta ") != std::string::npos; },
                 Frame);
    // Gives a wrong restart the time to appear before the 500 + 3 coins are compared.
    for (int i = 0; i < 500; ++i) app.RunFrame(Frame);
    EXPECT_EQ(Coins(), 503);
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::RebootRequest));
}

TEST_F(AccountTest, ProgressDuringTheDownloadOfANewerSaveIsKept) {
    Start();
    game->storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
    Earn(1);
    Earn(1);
    WaitForUpload();
    const int newer = Version() + 3;
    SetServerSave(1, 7); // the server sends the other device's save only after the first request
    // The description already names the newer version while the download still delivers version 1,
    // so the game has to ask again. This leaves the time in which the player goes on.
    SetResponse("/saves/meta", R"({"hasSave":true,"saveVersion":)" + std::to_string(newer) + R"(,"patches":[]})");
    const std::string accepted = SetResponse("/saves/send", R"({"hasMoreProgressiveVersion":true})");
    Earn(1);
    app.RunUntil([&] { return Received(&AccountTest::paths).find("/saves/get") != std::string::npos; }, Frame);
    // Five earnings lift the device's version above that of the announced save, as the assertion
    // makes sure. From now on loading that save would throw away newer progress.
    for (int i = 0; i < 5; ++i) Earn(1);
    ASSERT_GT(Version(), newer);
    SetServerSave(newer, 7000);
    SetResponse("/saves/send", accepted);
    // Ends with either outcome, so a wrong replacement is reported by the comparisons below. The
    // expected sum is 500 + 2 + 1 + 5 = 508.
    app.RunUntil([&] { return Coins() == 7000 || HardCurrencyOnServer() == 508; }, 0.01);
    EXPECT_EQ(Coins(), 508);
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::RebootRequest));
}

TEST_F(AccountTest, ProgressIsUploadedBeforeTheAccountChanges) {
    Start();
    const std::string device = game->online.Authorization().UserID();
    game->storage.GetOrCreateItem<CommonStorage>().HasProgress = true;
    game->storage.MarkForSaving<CommonStorage>();
    // The picture of this vase hasn't been downloaded yet
    game->storage.GetOrCreateItem<QuonStorage>().SpritesParams = {{"vase_0", {}}};
    game->storage.MarkForSaving<QuonStorage>();
    SetResponse("/saves/binary/get", R"({"id":"vase_0","binaryData":"cGl4ZWxz"})");
    Earn(1);
    Earn(1);
    SetServerSave(1000, 7000, R"([{"Id":"a","Operation":"IncreaseGold","Args":["150"]}])"); // Ann's save
    // The upload of the device's progress fails, so the sign-in has to stop before the account
    // changes. Otherwise these 502 coins would exist nowhere but on the device while Ann's save
    // takes their place.
    const std::string accepted = SetResponse("/saves/send", "5");
    BeginSignIn();
    EXPECT_EQ(game->online.Authorization().UserID(), device)
        << "the account must not change before the progress is uploaded";
    EXPECT_EQ(Coins(), 502);
    Press(TechnicalWindow::InternetNeeded, &TechnicalWindowView::yesButton);

    SetResponse("/saves/send", accepted);
    BeginSignIn();
    EXPECT_EQ(game->online.Authorization().UserID(), "ann");
    // The upload has succeeded and the account has changed, but Ann's save cannot be downloaded.
    // The next start must therefore return to the device's account.
    SetResponse("/saves/get", "5");
    const auto expectNothingOfAnn = [&] {
        EXPECT_EQ(game->online.Authorization().UserID(), device);
        // Ann's description came with a gift of 150 coins. If it had been stored for the wrong
        // account, this call would raise the coins to 652.
        game->online.Patcher.ApplyStoredPatches();
        EXPECT_EQ(Coins(), 502) << "gifts for Ann must not be paid here";
        EXPECT_FALSE(Engine::Files::Exists(TestApplication::Folder() + "/vase_0.png"))
            << "Ann's pictures must not be downloaded here";
    };
    EXPECT_FALSE(Start()) << "without Ann's save the game must go back to the device's own progress";
    expectNothingOfAnn();
    // A second attempt fails at the same download. It must leave no trace either, neither coins
    // nor pictures.
    SignIn();
    expectNothingOfAnn();
}

TEST_F(AccountTest, SignInContinuesAfterARestart) {
    Start();
    Earn(100);
    // Stops as soon as the account has changed, while the callback is still to come. The restart
    // thus hits the sign-in halfway.
    BeginSignIn();
    Start(); // before the game knows whether Ann has a save
    EXPECT_EQ(game->online.Authorization().UserID(), "ann");
    EXPECT_EQ(Coins(), 600);
    Earn(1);
    Earn(1);
    // The server has no save for Ann, so the progress of the device becomes hers and must now be
    // uploaded.
    app.RunUntil([&] { return !Received(&AccountTest::sentSave).empty(); }, Frame);
}

/// The player has signed in as Ann, but her save couldn't be downloaded. What they play until then must not get into
/// her account.
TEST_F(AccountTest, InterruptedSignInLoadsTheSaveLater) {
    Start();
    SetServerSave(1000, 7000); // Ann's save
    // The server still announces version 1000, but the download fails. The game knows that Ann has
    // a save without being able to load it.
    const std::string annsSave = SetResponse("/saves/get", "5");
    BeginSignIn();
    Start();
    EXPECT_EQ(game->online.Authorization().UserID(), "ann");
    for (int i = 0; i < 20; ++i) {
        Earn(1);
        app.RunFrame(1);
    }
    // Twenty seconds of progress must not be sent to Ann's account, where it could take the place
    // of her real save. It is given up when that save arrives at last.
    EXPECT_EQ(Received(&AccountTest::sentSave), "");
    SetResponse("/saves/get", annsSave);
    EXPECT_TRUE(Start());
    EXPECT_EQ(Coins(), 7000);
}

TEST_F(AccountTest, FullDiskDoesNotMoveTheProgressIntoAnotherAccount) {
    Start();
    for (int i = 0; i < 5; ++i) Earn(1);
    // Comparing versions would favor the device here. The saves belong to different accounts,
    // however, so Ann's must be loaded although its version is lower.
    SetServerSave(1, 7000); // Ann's save has fewer changes than that of the device
    ASSERT_GT(Version(), 1);
    BeginSignIn();
    // The disk fills up after the account has changed and before the sign-in ends, so Ann's save
    // cannot be written. The next start has to fetch it instead of treating the progress on the
    // disk as hers.
    game->storage.Lock("The disk is full");
    app.RunUntil([this] { return isAnswered; }, Frame);
    EXPECT_TRUE(Start());
    EXPECT_EQ(Coins(), 7000);
}

TEST_F(AccountTest, EachAccountHasItsOwnPictures) {
    const std::string vase = TestApplication::Folder() + "/vase_0.png";
    Start();
    Earn(1);
    game->storage.GetOrCreateItem<QuonStorage>().SpritesParams = {{"vase_0", {}}};
    // Both accounts have a picture with the same name but different contents. An existing file
    // must therefore not count as downloaded after the account has changed.
    Engine::Files::Write(vase, "his pixels");
    SetServerSave(1000, 7000, "[]", R"(,"QUON":{"Version":1,"SpritesParams":{"vase_0":{}}})"); // Ann's save
    SetResponse("/saves/binary/get", R"({"id":"vase_0","binaryData":"cGl4ZWxz"})");
    SignIn();
    EXPECT_EQ(Coins(), 7000);
    EXPECT_EQ(Engine::Files::Read(vase), "pixels") << "the next start does not wait for the pictures";
    Start();
    EXPECT_EQ(Engine::Files::Read(vase), "pixels");
}

/// Names of pictures come from the server, and must not lead into other folders.
TEST_F(AccountTest, PictureNamesCannotLeaveTheirFolder) {
    Start();
    // A real picture is written for each name, inside and outside the folder. If the second craft
    // yields nothing, this is due to its name and not to a missing or broken file.
    const std::string png = Engine::ToPng(Engine::Texture(2, 2));
    for (const char* name : {"vase", "other/vase"}) {
        for (const char* part : {"_0", "_0_shadow"}) {
            const std::string picture = std::string(name) + part;
            game->storage.GetOrCreateItem<QuonStorage>().SpritesParams[picture] = {};
            Engine::Files::Write(TestApplication::Folder() + "/" + picture + ".png", png);
        }
    }
    SavedCrafts crafts;
    EXPECT_EQ(crafts.LoadPictures("vase", 1).size(), 1u);
    EXPECT_EQ(crafts.LoadPictures("other/vase", 1).size(), 0u);
    // The shadow counts as a stored picture of its own. The two names with a folder must be
    // missing, although the save lists them and their files exist.
    EXPECT_THAT(CraftPictures::StoredNames(), testing::ElementsAre("vase_0", "vase_0_shadow"));
}

TEST_F(AccountTest, DeletingPersonalDataErasesTheProgress) {
    SetResponse("/saves/delete", "null");
    Start();
    Earn(100);
    Modules::General::EventDispatcher::Dispatch(Modules::General::PrivacyPersonalDataDeletingDetected());
    // Save fails once the progress is erased, so the loop uses it to recognize the end of the
    // deletion. Nothing may bring the erased data back afterwards.
    app.RunUntil([&] { return !game->storage.Save(); }, Frame);
    EXPECT_THAT(Received(&AccountTest::paths), testing::HasSubstr("/saves/delete"));
    EXPECT_TRUE(game->windows.Find(TechnicalWindow::Transaction));
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::RebootRequest))
        << "the window that asks for a new installation must be shown instead of a restart";
}

TEST_F(AccountTest, DeletionWithoutANetworkIsRepeatedLater) {
    Start();
    Modules::General::EventDispatcher::Dispatch(Modules::General::PrivacyPersonalDataDeletingDetected());
    // There is no reply for this path yet, so the first attempt fails with status 500. The game
    // must stay able to save until an attempt succeeds.
    app.RunUntil([&] { return Received(&AccountTest::paths).find("/saves/delete") != std::string::npos; }, Frame);
    EXPECT_TRUE(game->storage.Save());
    SetResponse("/saves/delete", "null");
    // The request is not repeated by the test. The game has to remember it and try again by
    // itself.
    app.RunUntil([&] { return !game->storage.Save(); }, 0.01); // a later attempt succeeds
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::InternetNeeded))
        << "no other window may open in front of this one";
}

TEST_F(AccountTest, AccountIsDeletedAfterConfirmation) {
    Start();
    Earn(100);
    const std::string file = TestApplication::Folder() + "/storage.json";
    const std::string level = TestApplication::Folder() + "/levels/mine/1.bytes",
                      log = TestApplication::Folder() + "/Logs/1";
    ASSERT_TRUE(Engine::Files::Exists(file));
    for (auto& otherFile : {level, log}) Engine::Files::Write(otherFile, "of the same folder");
    const auto openDialog = [&] {
        game->deletion.ShowDeleteAccountDialog();
        app.RunFrame(Frame);
        const auto& button = *game->windows.Find(TechnicalWindow::DeleteAccountDescription)->yesButton;
        // Keeps the position before the press, because the first window may be gone when the
        // second one is compared with it.
        const auto yesPosition = button.Object().Position();
        Press(TechnicalWindow::DeleteAccountDescription, &TechnicalWindowView::yesButton);
        app.RunFrame(Frame);
        const auto* question = game->windows.Find(TechnicalWindow::DeleteAccountDialog);
        EXPECT_NEAR((question->noButton->Object().Position() - yesPosition).Length(), 0, 1)
            << "\"no\" must be where \"yes\" was, so that a second tap does not confirm";
    };
    openDialog();
    // Refusing must stop before the window that accompanies the deletion appears.
    Press(TechnicalWindow::DeleteAccountDialog, &TechnicalWindowView::noButton);
    EXPECT_FALSE(game->windows.Find(TechnicalWindow::Transaction));

    openDialog();
    Press(TechnicalWindow::DeleteAccountDialog, &TechnicalWindowView::yesButton);
    EXPECT_TRUE(game->windows.Find(TechnicalWindow::Transaction));
    // The path has no reply yet, so the server refuses. The message offers another try, and the
    // files stay.
    app.RunUntil([&] { return game->windows.Find(TechnicalWindow::InternetNeeded); }, Frame);
    EXPECT_TRUE(Engine::Files::Exists(file)) << "the save must stay when the server refuses the deletion";
    Press(TechnicalWindow::InternetNeeded, &TechnicalWindowView::yesButton);

    SetResponse("/saves/delete", "null");
    openDialog();
    Press(TechnicalWindow::DeleteAccountDialog, &TechnicalWindowView::yesButton);
    app.RunUntil([&] { return game->windows.Find(TechnicalWindow::RebootRequest); }, Frame);
    // The deletion covers the whole folder: besides the storage file, the level and the log
    // written above must be gone.
    for (auto& deleted : {file, level, log}) EXPECT_FALSE(Engine::Files::Exists(deleted));
    EXPECT_FALSE(game->storage.Save()) << "the deleted progress must not be saved again";
    // The button of the last window ends the application, so the player cannot go on with the
    // deleted progress.
    Press(TechnicalWindow::RebootRequest, &TechnicalWindowView::yesButton);
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(AccountTest, PlayerContinuesAfterDeletingTheAccount) {
    SetResponse("/saves/delete", "null");
    Start();
    Earn(100);
    // Here the player is signed in. What is deleted is Ann's account, and the coins that were
    // earned on the device remain after the restart.
    SignIn();
    game->deletion.ShowDeleteAccountDialog();
    Press(TechnicalWindow::DeleteAccountDescription, &TechnicalWindowView::yesButton);
    Press(TechnicalWindow::DeleteAccountDialog, &TechnicalWindowView::yesButton);
    app.RunUntil([&] { return game->windows.Find(TechnicalWindow::RebootRequest); }, Frame);
    Start();
    EXPECT_FALSE(game->online.IsAuthorized())
        << "the player must be signed out, or the server would create the account again";
    EXPECT_EQ(Coins(), 600);
    Earn(20);
    socialId = "bob";
    SignIn();
    // A restart after the sign-in shows that the new account and the moved progress of 600 + 20
    // coins were stored, and did not exist just in memory.
    Start();
    EXPECT_EQ(game->online.Authorization().UserID(), "bob");
    EXPECT_EQ(Coins(), 620) << "the progress of the device must move into the new account";
}
