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

/// Fake of all servers of the game. Answers are set by the test, by their paths.
struct ServersOfTheGame {
    std::mutex access; // guards the fields: the server has its own thread
    std::map<std::string, std::string> answers{{"/account/login", R"({"accessToken":"A","refreshToken":"R"})"}};
    std::string requestedPaths;                                      // all requests since the last LetServerSay()
    std::string lastRequest;                                         // the last request, with its headers
    std::function<void(const std::string& path)> onRequest;          // called before an answer, with `access` locked
    std::function<std::string(const std::string& path)> customReply; // replaces `answers`, see LetServerReply()
    PatientRequests requests;
    LocalServer server{[this](const std::string& text) {
        const auto begin = text.find(' ') + 1;
        const std::string path = text.substr(begin, text.find(' ', begin) - begin);
        std::unique_lock lock(access);
        requestedPaths += path + " ";
        lastRequest = text;
        if (const auto reply = customReply) {
            lock.unlock(); // `reply` may take long
            return reply(path);
        }
        if (onRequest) onRequest(path);
        const auto answer = answers.find(path);
        if (answer == answers.end()) return LocalServer::Reply(500, "no");
        return LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + answer->second + "}");
    }};

    explicit ServersOfTheGame(Engine::Content& content) {
        UseServerFor<ZephOnline::NetworkConfig>(content);
        UseServerFor<ZephOnline::StorageConfig>(content);
        UseServerFor<ZephOnline::SocialTournamentsConfig>(content);
    }

    /// Sets a function that returns whole HTTP replies, in place of `answers`.
    void LetServerReply(std::function<std::string(const std::string& path)> function) {
        const std::lock_guard lock(access);
        customReply = std::move(function);
    }
    /// Lets the game load its remote configs from this server, too.
    void LetServerSendConfigs(Engine::Content& content) {
        UseServerFor<ZephOnline::RemoteConfigsConfig>(content).BuildConfigSource = ZephOnline::ConfigSource::Remote;
    }
    /// Sets the data of the answer for this path, and forgets the requests so far.
    void LetServerSay(const std::string& path, const std::string& data) {
        const std::lock_guard lock(access);
        answers[path] = data;
        requestedPaths.clear();
    }

private:
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> changedConfigs; // kept in memory

    /// Sends the requests of the service with this config to this server.
    template <class Config>
    Config& UseServerFor(Engine::Content& content) {
        const auto config = content.Load<Config>("online/" + std::string(Base::TypeName<Config>()));
        changedConfigs.push_back(config);
        config->remoteProdUrlPrefix = config->remoteDevUrlPrefix = server.Address("");
        requests.Add(*config);
        return *config;
    }
};

struct GameWithServer : GameWithFeatures, ServersOfTheGame {
    explicit GameWithServer(std::vector<std::string> configs)
        : GameWithFeatures(std::move(configs)), ServersOfTheGame(app.content) {}

    /// Lets the server send all configs from the next Open() on: those of now, with `changes` (a JSON object).
    void LetServerConfigure(const std::string& changes) {
        game->configs.SkipSerializeIfDisabled = false;
        Engine::Json all = game->configs.GetAsJson();
        all.Merge(*Engine::Json::Parse(changes));
        LetServerSay("/configs/get", Engine::Json::Object({{"json", all.ToText()}}).ToText());
        LetServerSendConfigs(app.content);
    }
    template <class Done>
    void WaitFor(Done done) {
        app.RunUntil(done, 0.001);
    }
};
