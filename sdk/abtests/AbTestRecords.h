#pragma once

#include "base/Fields.h"

#include <map>
#include <string>
#include <vector>

namespace Modules::General {

struct RemoteAvailabilityAbTestData {
    bool IsApplicationEnabled = true;
    bool IsAppsflyerInitializationEnabled = true;

    void Describe(Base::Fields& f);
};

/// Analytics events that are not sent for SamplingDropPercent of the players.
struct SamplingAbTestData {
    SamplingAbTestData();

    int SamplingDropPercent = 95;
    std::vector<std::string> SamplingDropEvents;

    void Describe(Base::Fields& f);
};

/// SamplingAbTestData of each analytics service, by its IAnalyticsService::ModuleName().
struct ModulesSamplingAbTestData {
    ModulesSamplingAbTestData();

    bool IsSamplingMigrationAllowed = false;
    std::map<std::string, SamplingAbTestData> SamplingTestDataPerModule;

    void Describe(Base::Fields& f);
};

} // namespace Modules::General
