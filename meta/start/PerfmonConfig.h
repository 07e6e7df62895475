#pragma once

#include "engine/content/Config.h"

namespace Dodi {

/// Where reports of the game's performance go. Without an address they stay here.
class PerfmonConfig final : public Engine::Config {
public:
    std::string Endpoint, Url, Username, Password;
    float SendPeriodInSeconds = 60;

    void Describe(Base::Fields& f) override {
        FIELDS(f, Endpoint, Url, Username, Password);
        f("SendPeriodInSeconds", SendPeriodInSeconds, {.atLeast = 1});
    }
};

} // namespace Dodi
