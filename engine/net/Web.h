#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "base/Signal.h"
#include "engine/time/Routine.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

enum class WebMethod { Get, Post, Patch, Delete, Put, Head };
ENUM_NAMES(WebMethod, Get, Post, Patch, Delete, Put, Head);

struct WebRequest {
    std::string address;
    WebMethod method = WebMethod::Get;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    /// Seconds for the whole exchange. 0 = half a minute, but no limit for a file.
    double timeLimit = 0;
    static constexpr double NoTimeLimit = std::numeric_limits<double>::infinity();
    /// File for the body of the answer. It only exists after a success.
    std::string file;
    /// Bytes per second. A download to a file fails if it is slower for ten seconds; 0 = never.
    int minSpeed = 512;
    /// Maximum size of the unpacked answer in bytes. 0 = a megabyte, or 64 for a file.
    std::int64_t maxBytes = 0;
};

enum class WebResult {
    Success,
    NoConnection,
    HttpError,    // the server answered with a status of 400 or more
    UnusableData, // the answer ended too early, or could not be unpacked
    Cancelled,
    NoRoom, // the answer is larger than `maxBytes`, or could not be written to its file
};
ENUM_NAMES(WebResult, Success, NoConnection, HttpError, UnusableData, Cancelled, NoRoom);

struct WebAnswer {
    WebResult result = WebResult::Cancelled;
    int status = 0;
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string error; // for the log

    explicit operator bool() const { return result == WebResult::Success; }
    /// Returns the value of a header, or an empty text. Ignores the case of the name.
    std::string_view Header(std::string_view name) const;
};

struct WebExchange;

/// Handle of a request that was sent.
class WebHandle {
public:
    WebHandle() = default;
    bool IsDone() const;
    /// Part of the answer that has arrived, from 0 to 1; 0 while the length is unknown.
    float Progress() const;
    std::int64_t BytesReceived() const;
    /// Ends the request. Its handler is not called, and Answer() has the result Cancelled.
    void Abort();
    const WebAnswer& Answer() const;

private:
    friend class Web;
    explicit WebHandle(std::shared_ptr<WebExchange> exchange) : exchange(std::move(exchange)) {}
    std::shared_ptr<WebExchange> exchange;
};

/// Aborts the request in its destructor. For routines, which may be stopped while they wait for an answer.
struct OwnWebHandle : WebHandle {
    explicit OwnWebHandle(WebHandle handle) : WebHandle(std::move(handle)) {}
    OwnWebHandle(const OwnWebHandle&) = delete;
    ~OwnWebHandle() { Abort(); }
};

/// Lets a routine wait for the answer, which it then reads from the handle.
inline auto operator co_await(WebHandle handle) {
    return Until([handle = std::move(handle)] { return handle.IsDone(); });
}

/// Kind of network that the device has: none, a mobile network that may cost money, or Wi-Fi or a cable.
enum class Reachability { None, Mobile, Local };

/// Sends HTTP requests without blocking the frame.
class Web {
public:
    using Handler = std::function<void(const WebAnswer&)>;

    Web();
    ~Web();

    /// Sends a request. `handler` is called once, in a later frame, unless the request is aborted.
    WebHandle Send(WebRequest request, Handler handler = {});

    /// Called once a frame.
    void Run();

    /// Whether addresses that begin with "file:" are allowed. Off, since a server that chooses an address must not read
    /// the player's files. In tests, a folder may replace a server.
    bool readsFiles = false;

    Engine::Reachability Reachability() const { return reachability; }
    bool IsOnline() const { return reachability != Reachability::None; }
    /// If set, answers all requests instead of the servers. For tests, so that the network follows the clock of the
    /// test.
    std::function<void(const WebRequest&, Handler answer)> simulated;

    /// Raises ReachabilityChanged if the value is another one than before. NetworkWatch sets it every second.
    void SetReachability(Engine::Reachability value);
    Base::Signal<Engine::Reachability> ReachabilityChanged;

private:
    void Finish(WebExchange& exchange, int code);
    void Simulate(const std::shared_ptr<WebExchange>& exchange) const;

    void* multi; // libcurl's handle for all requests
    std::vector<std::shared_ptr<WebExchange>> running;
    Engine::Reachability reachability = Reachability::Local;
};

} // namespace Engine
