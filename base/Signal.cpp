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
    const auto living = std::exchange(handlers, {}).lock();
    if (living) living->Remove(id);
}

bool Connection::IsConnected() const {
    const auto living = handlers.lock();
    return living && living->Has(id);
}

} // namespace Base
