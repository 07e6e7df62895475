/*
 * Ends, moves and collects subscriptions; a Connection reaches its signal through a weak pointer,
 * so once the signal is gone, ending does nothing.
 */
#include "base/Signal.h"

#include <utility>

namespace Base {

Connection& Connection::operator=(Connection&& other) noexcept {
    if (this == &other) return *this;
    Disconnect();
    handlers = std::move(other.handlers);
    id = std::exchange(other.id, 0);
    return *this;
}

void Connection::Disconnect() {
    const auto signal = std::exchange(handlers, {}).lock();
    if (signal) signal->Remove(id);
}

bool Connection::IsConnected() const {
    const auto signal = handlers.lock();
    return signal && signal->Has(id);
}

Connections& Connections::operator+=(Connection connection) {
    // Ended connections are dropped only when the vector is full, which spreads the cost of the
    // scan.
    if (list.size() == list.capacity()) {
        std::erase_if(list, [](const Connection& old) { return !old.IsConnected(); });
        list.reserve(2 * list.size() + 4);
    }
    list.push_back(std::move(connection));
    return *this;
}

} // namespace Base
