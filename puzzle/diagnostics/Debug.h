#pragma once

#include "base/Function.h"
#include "base/Signal.h"

#include <atomic>
#include <cstdint>
#include <exception>
#include <memory>
#include <mutex>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace Puzzle {

/// One channel of the engine's log. Games run in several threads at once, so every operation is safe from any of them.
template <class Message>
class LogChannel final : public Base::SignalHandlers {
public:
    using Handler = std::function<void(Message)>;

    Base::Connection Subscribe(Handler handler);
    void DisconnectAll();

    /// Calls the handlers in the order in which they subscribed.
    void Send(Message message) const;

    bool IsHeard() const { return heard.load(std::memory_order_relaxed); }

private:
    using Handlers = std::vector<std::pair<std::uint64_t, Handler>>;

    void Remove(std::uint64_t id) override;
    bool Has(std::uint64_t id) const override;
    std::shared_ptr<const Handlers> Current() const;
    void Replace(Handlers next);

    mutable std::mutex mutex;
    std::shared_ptr<const Handlers> handlers = std::make_shared<Handlers>(); // replaced as a whole, never changed
    std::atomic<bool> heard = false;
    std::uint64_t lastId = 0;
    std::shared_ptr<Base::SignalHandlers> self{this, [](Base::SignalHandlers*) {}};
};

extern template class LogChannel<std::string_view>;
extern template class LogChannel<const std::exception&>;

/// The log of the puzzle engine. The host subscribes; without it nothing happens. Messages that take some building are
/// handed over as a function, which is called only when somebody listens:
///
///     Debug::Error([&] { return "Failed to attach " + name; });
class Debug {
public:
    using TextChannel = LogChannel<std::string_view>;
    using ExceptionChannel = LogChannel<const std::exception&>;

    static inline TextChannel OnLog, OnWarning, OnError;
    static inline ExceptionChannel OnException;

    template <class Text>
    static void Log(const Text& text) {
        Send(OnLog, text);
    }
    template <class Text>
    static void Warning(const Text& text) {
        Send(OnWarning, text);
    }
    template <class Text>
    static void Error(const Text& text) {
        Send(OnError, text);
    }
    static void Exception(const std::exception& error) { OnException.Send(error); }

    /// Drops all handlers of all channels.
    static void Reset();

    /// Reports `message` as an error and throws it when `value` is false.
    static void Assert(bool value, const char* message) {
        if (!value) Fail(message);
    }

private:
    [[noreturn]] static void Fail(const char* message);

    template <class Text>
    static void Send(const TextChannel& channel, const Text& text) {
        if (!channel.IsHeard()) return;
        if constexpr (std::is_invocable_v<const Text&>)
            channel.Send(text());
        else
            channel.Send(text);
    }
};

} // namespace Puzzle
