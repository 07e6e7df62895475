#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <thread>

/// Small HTTP server on the loopback interface. Calls `respond` on a thread of its own with each request (head and
/// body), sends the returned text unchanged, and closes the connection.
class LocalServer {
public:
    using Answer = std::function<std::string(const std::string& request)>;

    explicit LocalServer(Answer respond);
    ~LocalServer();

    std::string Address(const std::string& path = "/") const;

    /// Returns a complete HTTP response for `respond`. Each line of `moreHeaders` has to end with "\r\n".
    static std::string Reply(int status, const std::string& body, const std::string& moreHeaders = "");

private:
    void Serve();

    const Answer respond;
    int listener;
    int port = 0;
    std::thread thread;
};
