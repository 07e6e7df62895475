#pragma once

#include "engine/content/Content.h"
#include "online/network/NetworkConfig.h"
#include "online/services/SocialTournaments.h"
#include "online/services/Storage.h"
#include "tests/engine/LocalServer.h"
#include "tests/features/GameWithFeatures.h"

#include <mutex>

/// The same with a server, which says what a test wants.
struct GameWithServer : GameWithFeatures {
    std::mutex access; // the server has a thread of its own
    std::map<std::string, std::string> answers{{"/account/login", R"({"accessToken":"A","refreshToken":"R"})"}};
    std::string paths; // asked for since the test last said something
    std::function<void(const std::string& path)> whenAsked;
    std::function<std::string(const std::string& path)> reply;
    LocalServer server{[this](const std::string& text) {
        const auto begin = text.find(' ') + 1;
        const std::string path = text.substr(begin, text.find(' ', begin) - begin);
        std::unique_lock lock(access);
        paths += path + " ";
        if (const auto whole = reply) {
            lock.unlock(); // it may take its time
            return whole(path);
        }
        if (whenAsked) whenAsked(path);
        const auto answer = answers.find(path);
        if (answer == answers.end()) return LocalServer::Reply(500, "no");
        return LocalServer::Reply(200, "{\"isSuccess\":true,\"data\":" + answer->second + "}");
    }};

    explicit GameWithServer(std::vector<std::string> configs) : GameWithFeatures(std::move(configs)) {
        LetServerBeThere<ZephOnline::NetworkConfig>();
        LetServerBeThere<ZephOnline::StorageConfig>();
        LetServerBeThere<ZephOnline::SocialTournamentsConfig>();
    }

    /// Whole replies, in place of those answers.
    void LetServerReply(std::function<std::string(const std::string& path)> how) {
        const std::lock_guard lock(access);
        reply = std::move(how);
    }
    void LetServerSay(const std::string& path, const std::string& data) {
        const std::lock_guard lock(access);
        answers[path] = data;
        paths.clear();
    }
    template <class Done>
    void WaitFor(Done done) {
        app.RunUntil(done, 0.001);
    }

private:
    std::vector<std::shared_ptr<ZephOnline::ZephOnlineFeatureConfig>> settings;

    template <class Config>
    void LetServerBeThere() {
        settings.push_back(app.content.Load<Config>("online/" + std::string(Base::TypeName<Config>())));
        settings.back()->remoteProdUrlPrefix = settings.back()->remoteDevUrlPrefix = server.Address("");
    }
};
