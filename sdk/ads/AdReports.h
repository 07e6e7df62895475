#pragma once

#include "sdk/ads/AdService.h"
#include "sdk/analytics/CommonEvents.h"

namespace Modules::General {

/// Sends analytics events for ads that were loaded, shown or missed.
class AdReports {
public:
    bool sendsOptimizationEvents = false; // see SendAdShowOptimizationEvent()

    void ReportEvent(const AdUnit& unit, const AdUnit::Event& event, const std::string& placement);
    /// Reports that an ad was ready when the game wanted to show one.
    void ReportAvailable(const AdUnit& unit, const std::string& placement) const;
    /// Reports that the game wanted to show an ad of `unit`, but there was none, or it was blocked (see `reason`).
    void ReportMissed(const AdUnit& unit, const std::string& placement, std::string reason);
    /// The error of the module's last request; empty after one that brought an ad.
    const std::string& LastError(AdModule module) { return lastErrors[module]; }

private:
    CommonEvents::AdEvent MakeEvent(const AdUnit& unit, const std::string& placement) const;

    std::map<AdModule, std::string> lastErrors;
    std::map<AdModule, int> opportunities; // number of ads that were shown or missed
};

} // namespace Modules::General
