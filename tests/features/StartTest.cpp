/*
 * Starts the game against a fake server and checks that the player gets home with the right
 * configs and progress, even if the server fails, answers late or holds back a download. Each test
 * prepares the replies first, then calls Open() and runs the game until CurrentHome is set. Where
 * timing matters, the test and its reply function share a Gate, which keeps an answer back until
 * the test has made its checks.
 */
#include "app/configs/GameConfigs.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/files/Base64.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "features/tournaments/TournamentEventFeatureController.h"
#include "meta/account/TechnicalUiManager.h"
#include "rooms/config/RoomsData.h"
#include "sdk/utilities/HashUtilities.h"
#include "tests/features/GameWithServer.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/TransitionCover.h"
#include "ui/transitions/TransitionProgressBar.h"
#include "ui/transitions/Transitions.h"

#include <atomic>

using namespace Dodi;
using Engine::Json;

namespace {

struct Start : GameWithServer {
    Start() : GameWithServer({"LeaderboardsConfig"}) {}
};

/// Holds up threads in Pass() until Open() is called.
class Gate {
public:
    explicit Gate(bool isOpen) : isOpen(isOpen) {}
    void Open() {
        // The value must change before the notification. A thread that woke up first would still
        // read false and go back to waiting.
        isOpen = true;
        isOpen.notify_all();
    }
    // Returns at once if the gate is open. Nothing closes it again, so later requests pass without
    // a stop.
    void Pass() const { isOpen.wait(false); }

private:
    std::atomic<bool> isOpen;
};

TEST_F(Start, WaitsForTheConfigsOfTheServer) {
    LetServerConfigure(R"({"BaseData": {"HardCurrencyDefault": 777, "LivesRestoreTime": 60},
                           "TournamentFeature": {"Data": {"WeeklyEventConfigs": [{"startDayOfWeek": 1, "startHour": 0,
                           "durationMinutes": 77, "startEventMinimumTimeLeftMinutes": 0}]}}})");
    const Json configs = game->configs.GetAsJson();
    Open();
    WaitFor([this] { return game->CurrentHome; });
    // Goes by the names in the game's own configs, taken before the start, rather than by the two
    // in the JSON above.
    for (const auto& [name, value] : configs.Members()) {
        const auto* config = game->configs.Find(name);
        EXPECT_TRUE(config && config->Source == ZephOnline::FeatureConfigSource::Network) << name;
    }
    EXPECT_EQ(game->currencies.GetHardCurrency(), 777);
    // A life must be missing for the time to the next one to count down. With a LivesRestoreTime
    // of 60 at most one minute may be left, so the value is in seconds.
    game->lives.DecrementLivesCount();
    const auto& tournaments = game->features.FindFeature<TournamentEventFeatureController>()->Tournaments;
    EXPECT_EQ(tournaments.Event.GetWindow(game->now()).DurationMinutes, 77);
    EXPECT_LE(game->lives.NextLifeRecoveryTimeLeft(), Base::TimeSpan::FromMinutes(1));
}

// Inserts `data` as it is, without quotes or escapes, so it must already be JSON. This also allows
// replies that are broken on purpose: "[[[" gives a body whose brackets are not closed, under
// status 200.
std::string SuccessReply(const std::string& data) {
    return LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + data + "}");
}

/// Claims to have a newer save than the game, but sends no valid one.
std::string ReplyWithInvalidData(const std::string& path) {
    // The login has to succeed, so that the game goes on to ask for the save.
    if (path == "/account/login") return SuccessReply(R"({"accessToken":"A","refreshToken":"R"})");
    if (path == "/saves/meta") return SuccessReply(R"({"hasSave":true,"saveVersion":999999,"patches":[]})");
    if (path == "/saves/get") return SuccessReply(R"({"saveVersion":999999,"data":"bm90IGEgc2F2ZQ=="})");
    // The configs are JSON inside a JSON string, hence the second level of escapes. They can be
    // parsed, but hold an array where the game expects a number.
    if (path == "/configs/get") return SuccessReply(R"({"json":"{\"BaseData\":{\"HardCurrencyDefault\":[]}}"})");
    return SuccessReply("[[[");
}

/// Whatever the server answers, the player must be at home in time, and with their progress.
TEST_F(Start, ContinuesWithoutAUsableServer) {
    struct ServerFault {
        const char* name;
        std::string (*reply)(const std::string& path);
        bool isLate = false;
    };
    // The faults follow each other on the same progress, so damage by one of them also shows in
    // the rounds after it. The reply that breaks off announces 900 bytes but has only 15.
    const ServerFault faults[] = {
        {"late", ReplyWithInvalidData, true},
        {"broken", [](auto&) { return LocalServer::Reply(500, "<html>"); }},
        {"breaks off",
         [](auto&) { return std::string("HTTP/1.1 200 OK\r\nContent-Length: 900\r\n\r\n{\"isSuccess\":tr"); }},
        {"somebody else's", [](auto&) { return LocalServer::Reply(200, "Welcome to our hotel"); }},
        {"lies", ReplyWithInvalidData}};
    LetServerSendConfigs(app.content);
    requests.UseUsualTimeouts();
    const std::string player = Save<CommonStorage>().UserId;
    int coins = game->currencies.GetHardCurrency();
    for (const ServerFault& fault : faults) {
        SCOPED_TRACE(fault.name);
        // New progress before each start lets the check notice a return to an older save. The
        // expected amount grows with it: 7 more coins in the first round, 35 more after the fifth.
        game->currencies.AddHardCurrency(7, ExpenseType::Free, "test");
        game->storage.Flush();
        coins += 7;
        // The reply function keeps its own reference, so the gate outlives this round if a request
        // still waits in it. Only the late fault begins with a closed gate.
        const auto gate = std::make_shared<Gate>(!fault.isLate);
        LetServerReply([gate, reply = fault.reply](const std::string& path) {
            gate->Pass();
            return reply(path);
        });
        const double begin = app.clock.UnscaledNow();
        Open();
        app.RunUntil([this] { return game->CurrentHome && !game->states.IsStateSwitching(); }, 0.01);
        EXPECT_LT(app.clock.UnscaledNow() - begin, 26)
            << "the start must take no longer than the time limits of all requests";
        // Opened after the time was measured, so the late answers arrive when the player is
        // already at home. Even then they must not replace the progress, which the checks after
        // Play() verify.
        gate->Open();
        Play(3);
        EXPECT_EQ(Save<CommonStorage>().UserId, player);
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
        EXPECT_FALSE(game->technicalWindows.Find(TechnicalWindow::InternetNeeded))
            << "the window about a missing network must not be shown";
    }
}

TEST_F(Start, WaitsForTheDownloadOfARoomAndShowsProgress) {
    // Zip archive with the file "configs/Kitchen.json"
    const std::string package = *Engine::FromBase64(
        "UEsDBBQAAAAAAAAAIVqjpTzdDQAAAA0AAAAUAAAAY29uZmlncy9LaXRjaGVuLmpzb257InRpbGVzIjogMTJ9UEsBAhQDFAAAAAAAAAAhWqOl"
        "PN0NAAAADQAAABQAAAAAAAAAAAAAAIABAAAAAGNvbmZpZ3MvS2l0Y2hlbi5qc29uUEsFBgAAAAABAAEAQgAAAD8AAAAAAA==");
    // Gives the first room two packages. The labels must match the keys in `packages` below and
    // the names of the requested files, such as "/More.zip".
    app.content.Load<RoomsData>("rooms/RoomsData")->branches.at(0).rooms.at(0).AddressableAssetLabels = {"Room", "More"};
    const auto packages = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig");
    packages->address = server.Address("");
    // Both labels get the same archive, so size and hash are equal too. They must be those of the
    // bytes that the server sends.
    for (const char* label : {"Room", "More"})
        packages->packages[label] = {std::ssize(package), Modules::General::HashUtilities::Sha256Hash(package)};
    const auto secondPackageGate = std::make_shared<Gate>(false);
    // Sends the first package at once and holds the second. Other requests fail, so the start has
    // to succeed with the downloads alone.
    LetServerReply([package, secondPackageGate](const std::string& path) {
        if (path == "/More.zip") secondPackageGate->Pass();
        return path.ends_with(".zip") ? LocalServer::Reply(200, package) : LocalServer::Reply(500, "no");
    });

    app.web.SetReachability(Engine::Reachability::None);
    Open();
    EXPECT_FALSE(game->CurrentHome);
    EXPECT_TRUE(game->technicalWindows.Find(TechnicalWindow::InternetNeeded));
    // The window must close without waiting: no frames are requested between the change and the
    // check.
    app.web.SetReachability(Engine::Reachability::Local);
    EXPECT_FALSE(game->technicalWindows.Find(TechnicalWindow::InternetNeeded));
    // Refers to a member of the current transition, so it is read only while the second package
    // still holds up the start.
    const auto& bar = game->transitions.Current()->bar;
    const float before = bar->Shown();
    // The bar must move when the first of two packages has arrived
    WaitFor([&] { return bar->Shown() > before + 0.05f; });
    secondPackageGate->Open();
    WaitFor([this] { return game->CurrentHome; });
}

/// Testers hold the four corners to start from the beginning. The fake server doesn't delete its save.
TEST_F(Start, ContinuesIfTheServerCannotDeleteAProgress) {
    const int coins = game->currencies.GetHardCurrency();
    const Base::Vector2 size = app.screen.Size();
    app.input.multiTouch = true; // until the game has started
    // The lowest bit of `corner` chooses left or right, the next one the other side of the height.
    // Corner 1 is at (width - 1, 1) and corner 2 at (1, height - 1). The touches are not ended, so
    // they last during the start.
    for (int corner = 0; corner < 4; ++corner)
        app.input.BeginTouch(corner + 1, {corner % 2 ? size.x - 1 : 1, corner / 2 ? size.y - 1 : 1});
    Open();
    WaitFor([this] { return game->CurrentHome; });
    // Without this check the test would also pass if the touches had no effect and no deletion was
    // requested.
    EXPECT_THAT(requestedPaths, testing::HasSubstr("/saves/delete"));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins);
}

} // namespace
