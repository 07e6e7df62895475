#pragma once

#include "engine/content/Content.h"
#include "online/configs/RemoteConfigs.h"
#include "online/network/NetworkConfig.h"
#include "online/services/SocialTournaments.h"
#include "online/services/Storage.h"
#include "tests/engine/LocalServer.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/online/PatientRequests.h"

#include <mutex>

/// The game's servers, all in one, which say what a test wants.
struct ServersOfTheGame {
    std::mutex access; // the server has a thread of its own
    std::map<std::string, std::string> answers{{"/account/login", R"({"accessToken":"A","refreshToken":"R"})"}};
    std::string paths;   // asked for since the test last said something
    std::string request; // the last one, with its head
    std::function<void(const std::string& path)> whenAsked;
    std::function<std::string(const std::string& path)> reply;
    PatientRequests requests;
    LocalServer server{[this](const std::string& text) {
        const auto begin = text.find(' ') + 1;
        const std::string path = text.substr(begin, text.find(' ', begin) - begin);
        std::unique_lock lock(access);
        paths += path + " ";
        request = text;
        if (const auto whole = reply) {
            lock.unlock(); // it may take its time
            return whole(path);
        }
        if (whenAsked) whenAsked(path);
        const auto answer = answers.find(path);
        if (answer == answers.end()) return LocalServer::Reply(500, "no");
        return LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + answer->second + "}");
    }};

    explicit ServersOfTheGame(Engine::Content& content) {
        LetServerBeThere<ZephOnline::NetworkConfig>(content);
        LetServerBeThere<ZephOnline::StorageConfig>(content);
        LetServerBeThere<ZephOnline::SocialTournamentsConfig>(content);
    }

    /// Whole replies, in place of those answers.
    void LetServerReply(std::function<std::string(const std::string& path)> how) {
        const std::lock_guard lock(access);
        reply = std::move(how);
    }
    /// The server has configs for the features, too.
    void LetConfigsCome(Engine::Content& content) {
        LetServerBeThere<ZephOnline::RemoteConfigsConfig>(content).BuildConfigSource = ZephOnline::ConfigSource::Remote;
    }
    void LetServerSay(const std::string& path, const std::string& data) {
        const std::lock_guard lock(access);
        answers[path] = data;
        paths.clear();
    }

private:
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> settings;

    template <class Config>
    Config& LetServerBeThere(Engine::Content& content) {
        const auto config = content.Load<Config>("online/" + std::string(Base::TypeName<Config>()));
        settings.push_back(config);
        config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = server.Address("");
        requests.Add(*config);
        return *config;
    }
};

struct GameWithServer : GameWithFeatures, ServersOfTheGame {
    explicit GameWithServer(std::vector<std::string> configs)
        : GameWithFeatures(std::move(configs)), ServersOfTheGame(app.content) {}

    /// From its next opening on it gets all configs from the server, as they are now but for what is named here.
    void LetServerConfigure(const std::string& changes) {
        game->configs.SkipSerializeIfDisabled = false;
        Engine::Json all = game->configs.GetAsJson();
        all.Merge(*Engine::Json::Parse(changes));
        LetServerSay("/configs/get", Engine::Json::Object({{"json", all.ToText()}}).ToText());
        LetConfigsCome(app.content);
    }
    template <class Done>
    void WaitFor(Done done) {
        app.RunUntil(done, 0.001);
    }
};
