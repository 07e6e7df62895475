/*
 * Turns the events of ad units into log lines and analytics events. ReportEvent() logs each event,
 * then decides by its kind, the kind of ad and the service whether analytics gets it.
 * ReportAvailable() and ReportMissed() cover the moments at which the game asks for an ad. They
 * share a counter per kind of ad, which numbers the opportunities and goes up after a show or a
 * miss.
 */
#include "sdk/ads/AdReports.h"

#include "base/Text.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General {

using enum AdModule;

// The number is that of the current opportunity: after two interstitials that were shown or
// missed, the next report carries 3, and the very first carries 1. Banners are reported with 0.
// The status and error stay empty for the caller to fill in.
CommonEvents::AdEvent AdReports::MakeEvent(const AdUnit& unit, const std::string& placement) const {
    const auto found = opportunities.find(unit.Module);
    const int number = found == opportunities.end() ? 1 : found->second + 1;
    return {.serviceName = unit.Service.Settings.Name,
            .adModule = unit.Module == RewardedVideo ? "video" : Base::Lower(Base::NameOf(unit.Module)),
            .adIdentifier = unit.Id,
            .placement = placement,
            .adCounter = unit.Module == Banner ? 0 : number,
            .status = {},
            .errorDescription = {}};
}

static void LogEvent(const AdUnit& unit, const AdUnit::Event& event) {
    // Indexed by Event::Kind, so the names must stay in the order of that enum.
    static constexpr const char* Names[] = {"AdRequested",           "AdRespond", "AdShow", "AdHide", "AdClick",
                                            "ImpressionDataReceive", "AdExpire"};
    std::string text = Base::Format("On {0} {1}: AdType = {2}; AdId = {3};", unit.Service.Settings.Name,
                                    Names[event.kind], unit.Module, unit.Id);
    if (event.kind == event.Responded || event.kind == event.Shown || event.kind == event.Hidden)
        text += Base::Format(" Result = {0}; Error: {1};", event.result, event.error);
    if (event.kind == event.Responded || event.kind == event.Shown || event.kind == event.Expired)
        text += Base::Format(" Delay = {0}", event.delay);
    CustomDebug::Log(text);
}

/// Loading, showing and clicking of cross promotion ads is not reported here, because other services do that.
void AdReports::ReportEvent(const AdUnit& unit, const AdUnit::Event& event, const std::string& placement) {
    LogEvent(unit, event);
    CommonEvents::AdEvent report = MakeEvent(unit, placement);
    report.delay = event.delay;
    report.status = Base::NameOf(event.result);
    report.errorDescription = event.error;
    const bool isThirdParty = !unit.Service.Settings.IsCrossPromotion;
    switch (event.kind) {
    case AdUnit::Event::Requested: return CommonEvents::SendAdRequest(report);
    case AdUnit::Event::Responded:
        // Stored before the filter below, so LastError() also covers banners and cross promotion.
        // The key is the kind of ad alone: if several services load the same kind, the latest
        // answer counts.
        lastErrors[unit.Module] = event.error;
        if (isThirdParty && unit.Module != Banner) CommonEvents::SendAdRespond(report);
        return;
    case AdUnit::Event::Shown:
        if (!isThirdParty) return;
        CommonEvents::SendAdShow(report);
        if (sendsOptimizationEvents) CommonEvents::SendAdShowOptimizationEvent(unit.Module);
        // Raised after sending, so that a show has the same number as the availability check
        // before it. An ad that failed to display also arrives as Shown, with the result Error,
        // and is counted too.
        ++opportunities[unit.Module];
        return;
    case AdUnit::Event::Clicked:
        if (isThirdParty) CommonEvents::SendAdClick(report);
        return;
    case AdUnit::Event::Paid:
        return CommonEvents::SendImpressionData(report.serviceName, event.revenueJson, unit.Id, event.revenue);
    case AdUnit::Event::Expired:
        if (unit.Module != Banner) CommonEvents::SendAdExpire(report);
        return;
    // The end of an ad goes to the log, but not to analytics.
    case AdUnit::Event::Hidden: return;
    }
}

// Does not raise the counter, because the Shown event that follows does. Counting here as well
// would number one opportunity twice.
void AdReports::ReportAvailable(const AdUnit& unit, const std::string& placement) const {
    CommonEvents::SendAdAvailabilityCheck(MakeEvent(unit, placement), true);
}

void AdReports::ReportMissed(const AdUnit& unit, const std::string& placement, std::string reason) {
    CommonEvents::AdEvent event = MakeEvent(unit, placement);
    event.errorDescription = std::move(reason);
    CommonEvents::SendAdAvailabilityCheck(event, false);
    // No Shown event follows a missed ad, so the opportunity is counted here.
    ++opportunities[unit.Module];
}

} // namespace Modules::General
