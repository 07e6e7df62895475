/*
 * Plays the whole game against a simulated web server and checks that an untouched hour at home
 * causes few requests. The handler set in the constructor counts each request by address and parks
 * it with its callback; Wait runs frames of a quarter second, and after each one Respond answers,
 * refuses or keeps what is parked, as the test parameter says. The base fixture has opened a game
 * before the simulated server is set, so the test closes that game and opens it again before it
 * measures.
 */
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "meta/match3/Match3Progress.h"
#include "online/services/SocialTournaments.h"
#include "online/services/Storage.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;
using Engine::WebAnswer;
using Engine::WebResult;

namespace {

// Well is answered after the frame that sent the request, Slow at least 12 seconds later, Refusing
// gets status 500, and Gone never gets an answer.
enum class Server { Well, Slow, Refusing, Gone };
ENUM_NAMES(Server, Well, Slow, Refusing, Gone);

/// The game is open, and nobody touches the device.
struct QuietHome : WholeGame, testing::WithParamInterface<Server> {
    struct Request {
        double sent;
        std::string address;
        Engine::Web::Handler respond;
    };
    std::vector<Request> pending;
    std::map<std::string, int> requestCounts; // by address
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> settings;

    QuietHome() {
        app.drawing.isOn = false;
        UseServer<ZephOnline::NetworkConfig>();
        UseServer<ZephOnline::StorageConfig>();
        UseServer<ZephOnline::SocialTournamentsConfig>();
        app.web.simulated = [this](auto& request, auto respond) {
            ++requestCounts[request.address];
            pending.push_back({app.clock.UnscaledNow(), request.address, std::move(respond)});
        };
    }
    // The base would destroy the game only after the lists of this struct are gone, but the
    // handler still writes to them if the game sends something while it closes.
    ~QuietHome() override { game.reset(); }

    template <class Config>
    void UseServer() {
        settings.push_back(app.content.Load<Config>("online/" + std::string(Base::TypeName<Config>())));
        settings.back()->remoteProdUrlPrefix = settings.back()->remoteDevUrlPrefix = "http://server";
    }
    static WebAnswer Reply(const std::string& address) {
        const bool isAboutSaves = address.ends_with("/saves/meta");
        return {.result = WebResult::Success,
                .status = 200,
                .body = isAboutSaves ? R"({"isSuccess":true,"data":{"hasSave":false}})"
                                     : R"({"isSuccess":true,"data":{"accessToken":"A","refreshToken":"R"}})"};
    }
    void Respond() {
        const double delay = GetParam() == Server::Slow ? 12 : 0;
        // The list is emptied first, because a callback may send a new request, which is appended
        // to it. Requests that must wait go back with their old time, so that their delay doesn't
        // start again.
        for (auto& [sent, address, respond] : std::exchange(pending, {}))
            if (GetParam() == Server::Gone || app.clock.UnscaledNow() - sent < delay)
                pending.push_back({sent, address, std::move(respond)});
            else if (GetParam() == Server::Refusing)
                respond({.result = WebResult::HttpError, .status = 500});
            else
                respond(Reply(address));
    }
    void Wait(double seconds) {
        for (double time = 0; time < seconds; time += 0.25) {
            app.RunFrame(0.25);
            Respond();
        }
    }
};

TEST_P(QuietHome, SendsFewRequests) {
    game->progress.SetLevelNumber(40);
    game.reset();
    Open();
    Wait(60);
    app.input.PressKey(Engine::Key::Space);
    Wait(1);
    game->currencies.AddHardCurrency(1, ExpenseType::Free, "test"); // the server doesn't have this coin yet
    game->storage.Flush();
    requestCounts.clear();
    constexpr int minutes = 60;
    Wait(60.0 * minutes);
    int total = 0;
    for (auto& [address, count] : requestCounts) {
        std::printf("%s: %d of %s in %d minutes\n", std::string(Base::NameOf(GetParam())).c_str(), count,
                    address.c_str(), minutes);
        total += count;
    }
    // Requests count when they are sent, not when they are answered, so both limits also hold for
    // Gone. The upper one allows one request per minute on average, over all addresses together.
    EXPECT_LE(total, minutes);
    EXPECT_GT(total, 0) << "the new coin must be uploaded";
    EXPECT_EQ(game->states.State(), GameState::Design);
}

INSTANTIATE_TEST_SUITE_P(Servers, QuietHome,
                         testing::Values(Server::Well, Server::Slow, Server::Refusing, Server::Gone),
                         [](auto& server) { return std::string(Base::NameOf(server.param)); });

} // namespace
