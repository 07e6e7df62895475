#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <thread>

/// A small HTTP server on the loopback interface. It hands each request, head and body, to `answer` and sends back
/// what that returns, byte for byte, and closes the connection.
class LocalServer {
public:
    using Answer = std::function<std::string(const std::string& request)>;

    explicit LocalServer(Answer answer);
    ~LocalServer();

    std::string Address(const std::string& path = "/") const;

    /// A complete answer.
    static std::string Reply(int status, const std::string& body, const std::string& moreHeaders = "");

private:
    void Serve();

    const Answer answer;
    int listener;
    int port = 0;
    std::thread thread;
};
