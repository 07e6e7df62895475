#include "sdk/analytics/AdRevenueTracker.h"

#include "base/Text.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"

#include <algorithm>

namespace Modules::General {

std::string AdRevenueTracker::GroupOf(const AdRevenueAbTestData& data, const std::string& countryCode) {
    if (!countryGroup.Get().empty()) return countryGroup;
    if (firstCountryCode.Get().empty()) firstCountryCode = countryCode;
    for (auto& [name, group] : data.CountriesGroups)
        for (const std::string& code : group.CountryCode)
            if (Base::EqualIgnoringCase(code, firstCountryCode.Get())) {
                countryGroup = name;
                return name;
            }
    return "";
}

void AdRevenueTracker::AddRevenue(float revenue, const std::string& countryCode) {
    if (!(revenue > 0)) return;
    totalRevenue = totalRevenue + revenue;
    CustomDebug::Log("Ad Revenue Tracker: total revenue " + Base::ToText(totalRevenue.Get()));

    const auto* tests = Services::AbTestService();
    const auto* data = tests ? tests->GetTestData<AdRevenueAbTestData>() : nullptr;
    if (!data) return;
    const auto group = data->CountriesGroups.find(GroupOf(*data, countryCode));
    if (group == data->CountriesGroups.end()) return;

    float reached = 0;
    for (const float value : group->second.RevenueValue)
        if (value <= totalRevenue) reached = std::max(reached, value);
    if (reached <= reachedRevenue)
        return CustomDebug::Log(Base::Format("Ad Revenue Tracker: NO reached revenue out of {0} values",
                                             group->second.RevenueValue.size()));
    CustomDebug::Log("Ad Revenue Tracker: reached revenue " + Base::ToText(reached));
    reachedRevenue = reached;
    std::string sum = Base::ToText(reached);
    std::ranges::replace(sum, '.', '_');
    const std::string name = group->first + "_revenue_" + sum;
    CustomDebug::Log("Ad Revenue Tracker: send event " + name);
    if (auto* manager = Services::AnalyticsManager())
        manager->Send({.name = name, .service = AnalyticsServices::Firebase});
}

} // namespace Modules::General
