#include "tests/engine/LocalServer.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

LocalServer::LocalServer(Answer respond) : respond(std::move(respond)), listener(socket(AF_INET, SOCK_STREAM, 0)) {
    // The port stays 0, which lets the system choose a free one; getsockname() then tells which.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listener, 16);
    socklen_t length = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    port = ntohs(address.sin_port);
    // Started last, because Serve() uses the members set before.
    thread = std::thread([this] { Serve(); });
}

LocalServer::~LocalServer() {
    // Wakes the thread, which waits in poll() without a time limit: accept() then fails and
    // Serve() ends. The socket is closed only after the join, so the thread never polls a closed
    // one.
    shutdown(listener, SHUT_RDWR);
    thread.join();
    close(listener);
}

std::string LocalServer::Address(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(port) + path;
}

std::string LocalServer::Reply(int status, const std::string& body, const std::string& moreHeaders) {
    return "HTTP/1.1 " + std::to_string(status) + " X\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n" + moreHeaders + "\r\n" + body;
}

/// Whether a request is complete.
static bool IsComplete(const std::string& request) {
    const auto head = request.find("\r\n\r\n");
    if (head == std::string::npos) return false;
    const auto length = request.find("Content-Length: ");
    // Without the header, `length` is npos and thus not below `head`; the same test skips a match
    // in the body. "GET / HTTP/1.1" with its empty line is complete at 14 + 4 = 18 bytes.
    return request.size() >= head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
}

/// Serves all connections at once: a client may connect long before it sends its request, or never send one.
void LocalServer::Serve() {
    std::vector<pollfd> sockets{{listener, POLLIN, 0}};
    // Runs parallel to `sockets`; entry 0 belongs to the listener and stays empty.
    std::vector<std::string> requests(1);
    const auto disconnect = [&](std::size_t i) {
        close(sockets[i].fd);
        sockets.erase(sockets.begin() + static_cast<std::ptrdiff_t>(i));
        requests.erase(requests.begin() + static_cast<std::ptrdiff_t>(i));
    };
    while (poll(sockets.data(), sockets.size(), -1) > 0) {
        // Goes backwards, since disconnect() moves the later entries down.
        for (std::size_t i = sockets.size() - 1; i > 0; --i) {
            if (!sockets[i].revents) continue;
            char buffer[4096];
            const auto received = recv(sockets[i].fd, buffer, sizeof buffer, 0);
            if (received > 0) requests[i].append(buffer, static_cast<std::size_t>(received));
            if (IsComplete(requests[i])) {
                const std::string reply = respond(requests[i]);
                // MSG_NOSIGNAL keeps a client that has already gone from ending the process with
                // SIGPIPE.
                send(sockets[i].fd, reply.data(), reply.size(), MSG_NOSIGNAL);
                disconnect(i);
            } else if (received <= 0) {
                disconnect(i);
            }
        }
        if (!sockets[0].revents) continue;
        const int client = accept(listener, nullptr, nullptr);
        if (client < 0) break;
        sockets.push_back({client, POLLIN, 0});
        requests.emplace_back();
    }
    while (sockets.size() > 1) disconnect(sockets.size() - 1);
}
