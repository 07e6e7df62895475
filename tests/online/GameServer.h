#pragma once

#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "online/network/Network.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

/// Fixture with the shipped settings of the network, and a local server that responds as the test says.
struct GameServer : testing::Test, ZephOnline::INetworkScreens {
    struct Request {
        std::string path, head;
        Engine::Json body;
    };
    /// Called on the server's thread for each request. Returns the "data" of a successful response, or a whole response
    /// that begins with "HTTP". Read `requests` and other results only while no request is under way.
    std::function<std::string(const Request&)> respond = [](const Request&) { return "null"; };
    std::vector<Request> requests;
    std::string shownErrors;

    LocalServer server{[this](const std::string& text) {
        const auto path = text.find(' ') + 1, end = text.find("\r\n\r\n");
        Request request{text.substr(path, text.find(' ', path) - path), text.substr(0, end), {}};
        if (auto json = Engine::Json::Parse(text.substr(end + 4))) request.body = *std::move(json);
        requests.push_back(request);
        const std::string response = respond(request);
        return response.starts_with("HTTP") ? response
                                            : LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + response + "}");
    }};
    TestApplication application{"content"};

    template <class Config>
    std::shared_ptr<Config> Settings() {
        application.content.configs.Add<Config>();
        auto config = application.content.Load<Config>("online/" + std::string(Base::TypeName<Config>()));
        config->localUrlPrefix = server.Address("");
        return config;
    }
    std::shared_ptr<ZephOnline::NetworkConfig> config = Settings<ZephOnline::NetworkConfig>();
    std::unique_ptr<ZephOnline::Network> network = MakeNetwork();

    std::unique_ptr<ZephOnline::Network> MakeNetwork() {
        return std::make_unique<ZephOnline::Network>(*config, ZephOnline::HostingType::Local, *this);
    }

    /// Returns and forgets the paths requested since the last call, each followed by a blank.
    std::string TakePaths() {
        std::string paths;
        for (auto& request : std::exchange(requests, {})) paths += request.path + " ";
        return paths;
    }

    static std::string Tokens(const std::string& access, const std::string& refresh) {
        return R"({"accessToken":")" + access + R"(","refreshToken":")" + refresh + R"("})";
    }

    void ShowErrorScreen(const std::string& text, Engine::Completion<> onShown) override {
        shownErrors += text + "\n";
        onShown();
    }
    void ShowLoginScreen(ZephOnline::AccountProvider provider) override {
        provider(ZephOnline::AccountChoice::UseAccount, {"", "id@game", "id"});
    }
    void ShowRegistrationScreen(ZephOnline::AccountProvider provider) override {
        provider(ZephOnline::AccountChoice::UseAccount, {"Ann", "id@game", "id"});
    }
};
