#include "tests/engine/LocalServer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

LocalServer::LocalServer(Answer answer) : answer(std::move(answer)), listener(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listener, 16);
    socklen_t length = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
    port = ntohs(address.sin_port);
    thread = std::thread([this] { Serve(); });
}

LocalServer::~LocalServer() {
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

void LocalServer::Serve() {
    for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client)) {
        const timeval patience{0, 50000}; // some connect and never ask
        setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        std::string request;
        std::size_t head = std::string::npos, length = 0;
        char buffer[4096];
        while (head == std::string::npos || request.size() < head + 4 + length) {
            const auto received = recv(client, buffer, sizeof buffer, 0);
            if (received <= 0) break;
            request.append(buffer, static_cast<std::size_t>(received));
            head = request.find("\r\n\r\n");
            if (const auto at = request.find("Content-Length: "); at != std::string::npos)
                length = std::stoul(request.substr(at + 16));
        }
        if (head == std::string::npos) continue;
        const std::string reply = answer(request);
        send(client, reply.data(), reply.size(), MSG_NOSIGNAL);
    }
}
