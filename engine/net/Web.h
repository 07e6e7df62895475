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
    /// For the whole exchange. 0: half a minute, but as long as it takes for a file.
    double timeLimit = 0;
    static constexpr double NoTimeLimit = std::numeric_limits<double>::infinity();
    /// The answer's body goes into this file, which is there only after a success.
    std::string file;
    /// A file that comes with fewer bytes a second for ten seconds fails. 0: whoever asks looks after that himself.
    int leastSpeed = 512;
    /// An answer that is larger, unpacked, is broken off. 0: a megabyte, but 64 for a file.
    std::int64_t mostBytes = 0;
};

enum class WebResult {
    Success,
    NoConnection,
    HttpError,    // the server answered with a status of 400 or more
    UnusableData, // the answer broke off, or could not be unpacked
    Cancelled,
    NoRoom, // it has come, and is larger than the request takes, or than the disk
};
ENUM_NAMES(WebResult, Success, NoConnection, HttpError, UnusableData, Cancelled, NoRoom);

struct WebAnswer {
    WebResult result = WebResult::Cancelled;
    int status = 0;
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string error; // for the log

    explicit operator bool() const { return result == WebResult::Success; }
    /// The value of a header, whatever its case, or empty.
    std::string_view Header(std::string_view name) const;
};

struct WebExchange;

/// A request that was sent.
class WebHandle {
public:
    WebHandle() = default;
    bool IsDone() const;
    /// The share of the answer that has arrived, 0 while its length is unknown.
    float Progress() const;
    std::int64_t BytesReceived() const;
    /// The handler is not called any more; who awaits the handle reads "cancelled".
    void Abort();
    const WebAnswer& Answer() const;

private:
    friend class Web;
    explicit WebHandle(std::shared_ptr<WebExchange> exchange) : exchange(std::move(exchange)) {}
    std::shared_ptr<WebExchange> exchange;
};

/// Breaks the exchange off when nobody waits for the answer any more: for routines, which may be stopped.
struct OwnWebHandle : WebHandle {
    explicit OwnWebHandle(WebHandle handle) : WebHandle(std::move(handle)) {}
    OwnWebHandle(const OwnWebHandle&) = delete;
    ~OwnWebHandle() { Abort(); }
};

/// A routine goes on when there is an answer; it reads it from the handle.
inline auto operator co_await(WebHandle handle) {
    return Until([handle = std::move(handle)] { return handle.IsDone(); });
}

enum class Reachability { None, Mobile, Local };

/// Talks HTTP without holding up the frame.
class Web {
public:
    using Handler = std::function<void(const WebAnswer&)>;

    Web();
    ~Web();

    /// The handler gets the answer in a later frame, exactly once.
    WebHandle Send(WebRequest request, Handler handler = {});

    /// Once a frame.
    void Run();

    /// Whether "file" addresses count. A server that chooses an address must not read the player's files; in tests a
    /// folder may stand for a server.
    bool readsFiles = false;

    Engine::Reachability Reachability() const { return reachability; }
    bool IsOnline() const { return reachability != Reachability::None; }
    /// Who answers in place of all servers, when he likes: a game in a test has a network that follows its own clock.
    std::function<void(const WebRequest&, Handler answer)> simulated;

    /// What the device reports.
    void SetReachability(Engine::Reachability value);
    Base::Signal<Engine::Reachability> ReachabilityChanged;

private:
    void Finish(WebExchange& exchange, int code);
    void Simulate(const std::shared_ptr<WebExchange>& exchange) const;

    void* multi;
    std::vector<std::shared_ptr<WebExchange>> running;
    Engine::Reachability reachability = Reachability::Local;
};

} // namespace Engine
