#pragma once

#include "base/Signal.h"
#include "engine/content/Json.h"

#include <map>
#include <string>

namespace Dodi {

/// What the makers of the game want to know of how it is played. Whoever carries the events away listens here.
class Analytics {
public:
    Base::Signal<const std::string& /*name*/, const Engine::Json& /*values*/> Sent;

    /// Events that go wherever another one goes.
    std::map<std::string, std::string> Templates;

    void SendEvent(const std::string& name, const Engine::Json& values) const { Sent.Raise(name, values); }
};

} // namespace Dodi
