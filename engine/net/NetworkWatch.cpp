#include "engine/net/NetworkWatch.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

namespace Engine {
namespace {

/// One that others can answer to.
bool HasAddress(const ifaddrs& interface) {
    if (!interface.ifa_addr) return false;
    if (interface.ifa_addr->sa_family == AF_INET) return true;
    // Every interface has an address of its own link, with or without a network behind it.
    return interface.ifa_addr->sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(interface.ifa_addr)->sin6_addr);
}

} // namespace

Reachability ReadNetwork() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return Reachability::Local; // nothing is known, so requests find out
    Reachability best = Reachability::None;
    for (const ifaddrs* interface = all; interface; interface = interface->ifa_next) {
        const unsigned flags = interface->ifa_flags;
        if (!(flags & IFF_UP) || !(flags & IFF_RUNNING) || (flags & IFF_LOOPBACK) || !HasAddress(*interface)) continue;
        const std::string_view name = interface->ifa_name;
        const bool isModem = std::ranges::any_of(std::initializer_list<std::string_view>{"wwan", "wwp", "ppp", "rmnet"},
                                                 [&](auto start) { return name.starts_with(start); });
        best = std::max(best, isModem ? Reachability::Mobile : Reachability::Local);
    }
    freeifaddrs(all);
    return best;
}

NetworkWatch::NetworkWatch(std::function<Reachability()> newRead) : read(std::move(newRead)) {
    App().web.SetReachability(read());
    watching = App().scenes.routines.Start([this] { return Watch(); });
}

Routine NetworkWatch::Watch() {
    for (;;) {
        co_await RealSeconds(1);
        App().web.SetReachability(read());
    }
}

} // namespace Engine
