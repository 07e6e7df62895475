#include "puzzle/diagnostics/Debug.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle {

template <class Message>
Base::Connection LogChannel<Message>::Subscribe(Handler handler) {
    const std::lock_guard guard(mutex);
    Handlers next = *handlers;
    next.emplace_back(++lastId, std::move(handler));
    Replace(std::move(next));
    return {self, lastId};
}

template <class Message>
void LogChannel<Message>::DisconnectAll() {
    const std::lock_guard guard(mutex);
    Replace({});
}

template <class Message>
void LogChannel<Message>::Send(Message message) const {
    if (!IsHeard()) return;
    for (const auto current = Current(); auto& [id, handler] : *current) handler(message);
}

template <class Message>
void LogChannel<Message>::Remove(std::uint64_t id) {
    const std::lock_guard guard(mutex);
    Handlers next = *handlers;
    std::erase_if(next, [&](const auto& slot) { return slot.first == id; });
    Replace(std::move(next));
}

template <class Message>
bool LogChannel<Message>::Has(std::uint64_t id) const {
    const auto current = Current();
    return std::any_of(current->begin(), current->end(), [&](const auto& slot) { return slot.first == id; });
}

template <class Message>
auto LogChannel<Message>::Current() const -> std::shared_ptr<const Handlers> {
    const std::lock_guard guard(mutex);
    return handlers;
}

template <class Message>
void LogChannel<Message>::Replace(Handlers next) {
    heard = !next.empty();
    handlers = std::make_shared<const Handlers>(std::move(next));
}

template class LogChannel<std::string_view>;
template class LogChannel<const std::exception&>;

void Debug::Reset() {
    OnLog.DisconnectAll();
    OnWarning.DisconnectAll();
    OnError.DisconnectAll();
    OnException.DisconnectAll();
}

void Debug::Fail(const char* message) {
    Error(message);
    throw std::runtime_error(message);
}

} // namespace Puzzle
