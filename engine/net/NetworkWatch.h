#pragma once

#include "engine/net/Web.h"
#include "engine/time/OwnRoutine.h"

namespace Engine {

/// As the device's network interfaces are now.
Reachability ReadNetwork();

/// Looks at the device's network every second and tells the application's `web` of it, the first time at once.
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
