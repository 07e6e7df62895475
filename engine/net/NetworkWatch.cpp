#include "engine/net/NetworkWatch.h"

#include "engine/app/Application.h"

#include <algorithm>
#include <fstream>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <optional>
#include <set>
#include <sstream>
#include <string>

namespace Engine {
namespace {

/// True if the interface has an address that other devices can answer to.
bool HasAddress(const ifaddrs& interface) {
    if (!interface.ifa_addr) return false;
    if (interface.ifa_addr->sa_family == AF_INET) return true;
    // Link-local addresses do not count: each interface has one, with or without a network.
    return interface.ifa_addr->sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(interface.ifa_addr)->sin6_addr);
}

/// Returns the interfaces that have a default route, or nothing if the system does not say. Bridges of containers and
/// virtual machines run even if the cable is unplugged.
std::optional<std::set<std::string>> InterfacesWithDefaultRoute() {
    std::set<std::string> names;
    std::ifstream routes("/proc/net/route"), routes6("/proc/net/ipv6_route");
    if (!routes && !routes6) return {};
    std::string line, name, word;
    while (std::getline(routes, line))
        if (std::istringstream(line) >> name >> word && word == "00000000") names.insert(name);
    while (std::getline(routes6, line)) {
        std::istringstream words(line);
        std::string length;
        words >> word >> length;
        const bool isDefault = length == "00" && word.find_first_not_of('0') == word.npos;
        for (int skipped = 0; skipped < 7; ++skipped) words >> word; // source, gateway, metric and others
        if (words >> name && isDefault) names.insert(name);
    }
    return names;
}

} // namespace

Reachability ReadNetwork() {
    const auto routed = InterfacesWithDefaultRoute();
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return Reachability::Local; // unknown, so requests must find out
    Reachability best = Reachability::None;
    for (const ifaddrs* interface = interfaces; interface; interface = interface->ifa_next) {
        const unsigned flags = interface->ifa_flags;
        if (!(flags & IFF_UP) || !(flags & IFF_RUNNING) || (flags & IFF_LOOPBACK) || !HasAddress(*interface)) continue;
        const std::string_view name = interface->ifa_name;
        if (routed && !routed->contains(std::string(name))) continue;
        const bool isModem = std::ranges::any_of(std::initializer_list<std::string_view>{"wwan", "wwp", "ppp", "rmnet"},
                                                 [&](auto start) { return name.starts_with(start); });
        best = std::max(best, isModem ? Reachability::Mobile : Reachability::Local);
    }
    freeifaddrs(interfaces);
    return best;
}

NetworkWatch::NetworkWatch(std::function<Reachability()> newRead) : read(std::move(newRead)) {
    App().web.SetReachability(read());
    watching.Start([this] { return Watch(); });
}

Routine NetworkWatch::Watch() {
    for (;;) {
        co_await RealSeconds(1);
        App().web.SetReachability(read());
    }
}

} // namespace Engine
