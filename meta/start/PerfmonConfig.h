#pragma once

#include "engine/content/Config.h"

namespace Dodi {

/// Server that receives reports about the game's performance. Without an Endpoint none are sent.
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
