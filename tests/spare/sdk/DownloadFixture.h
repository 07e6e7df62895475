#pragma once

#include "engine/files/Archive.h"
#include "tests/TestApplication.h"
#include "tests/engine/LocalServer.h"

#include <gtest/gtest.h>

#include <future>

/// Test with a server that has good and bad files.
struct DownloadTest : testing::Test {
    std::vector<std::string> requests; // written by the server's thread; must only be read between answers
    std::promise<void> slowAnswer;     // "/slow" is answered when this is set
    std::shared_future<void> isSlowAnswerAllowed = slowAnswer.get_future();
    LocalServer server{[this](const std::string& request) -> std::string {
        requests.push_back(request);
        const auto begin = request.find(' ') + 1;
        const std::string path = request.substr(begin, request.find_first_of(" ?", begin) - begin);
        if (path.starts_with("/slow")) isSlowAnswerAllowed.wait();
        if (path == "/same") return LocalServer::Reply(304, "", "ETag: \"abc\"\r\n");
        if (path == "/old") return LocalServer::Reply(503, R"({"statusCode": 426, "message": "old", "more": 1})");
        if (path == "/busy") return LocalServer::Reply(503, "<html>");
        if (path == "/bundle")
            return LocalServer::Reply(200, Engine::Archive::Pack({{"vase", std::string(100'000, 'x')}}));
        if (path == "/cut") return "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n{";
        if (path == "/gone") return LocalServer::Reply(404, "{}");
        if (path == "/hearsay") return LocalServer::Reply(203, "{}");
        if (path == "/long") return LocalServer::Reply(200, R"({"name": ")" + std::string(2 << 20, 'x') + "\"}");
        return LocalServer::Reply(200, R"({"name": "vase"})", "ETag: \"abc\"\r\n");
    }};
    TestApplication application;
    const std::string file = TestApplication::Folder() + "/downloads/file";

    std::vector<std::string> Paths() const {
        std::vector<std::string> paths;
        for (auto& request : requests) paths.push_back(request.substr(0, request.find(" HTTP")));
        return paths;
    }
};
