#pragma once

#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"

namespace Engine {

/// Returns the present state of the device's network interfaces.
Reachability ReadNetwork();

/// Checks the device's network every second, beginning in the constructor, and reports it to the application's Web.
class NetworkWatch {
public:
    explicit NetworkWatch(std::function<Reachability()> read = ReadNetwork);
    NetworkWatch(const NetworkWatch&) = delete;

private:
    Routine Watch();

    const std::function<Reachability()> read;
    OwnRoutine watching;
};

} // namespace Engine
