/*
 * Compares the stored sum of ad revenue with the steps of the player's group of countries. The
 * constructor copies the config, and the first paid ad of a run chooses the group and its steps;
 * later ads reuse them. The highest step reported is stored as well, so it isn't sent again in a
 * later run.
 */
#include "sdk/analytics/AdRevenueTracker.h"

#include "base/Text.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"

#include <algorithm>

namespace Modules::General {

AdRevenueTracker::AdRevenueTracker() {
    const auto* tests = Services::AbTestService();
    if (const auto* given = tests ? tests->GetTestData<AdRevenueAbTestData>() : nullptr) data = *given;
}

std::string AdRevenueTracker::ChooseGroup(const std::string& countryCode) {
    if (!countryGroup.Get().empty()) return countryGroup;
    if (firstCountryCode.Get().empty()) firstCountryCode = countryCode;
    // If a country is listed in two groups, the first one wins.
    for (auto& [name, group] : data.CountriesGroups)
        for (const std::string& code : group.CountryCode)
            if (Base::EqualIgnoringCase(code, firstCountryCode.Get())) {
                countryGroup = name;
                return name;
            }
    return "";
}

std::vector<float> AdRevenueTracker::ChooseSteps(const std::string& countryCode) {
    // ChooseGroup() stores the country, so it isn't called while there are no groups to choose
    // from.
    if (data.CountriesGroups.empty()) return {};
    const auto group = data.CountriesGroups.find(ChooseGroup(countryCode));
    return group == data.CountriesGroups.end() ? std::vector<float>() : group->second.RevenueValue;
}

void AdRevenueTracker::AddRevenue(float revenue, const std::string& countryCode) {
    // Written this way to reject NaN too, which would spoil the stored sum for good.
    if (!(revenue > 0)) return;
    totalRevenue = totalRevenue + revenue;
    CustomDebug::Log("Ad Revenue Tracker: total revenue " + Base::ToText(totalRevenue.Get()));

    if (!steps) steps = ChooseSteps(countryCode);
    // With steps 1, 5 and 10, a sum that grows from 0.8 to 6 gives 5, and 1 is never reported. The
    // order of the steps doesn't matter.
    float reached = 0;
    for (const float value : *steps)
        if (value <= totalRevenue) reached = std::max(reached, value);
    if (reached <= 0)
        return CustomDebug::Log(
            Base::Format("Ad Revenue Tracker: NO reached revenue out of {0} values", steps->size()));
    CustomDebug::Log("Ad Revenue Tracker: reached revenue " + Base::ToText(reached));
    if (reached <= reachedRevenue) return; // reported already
    reachedRevenue = reached;
    std::string sum = Base::ToText(reached);
    std::ranges::replace(sum, '.', '_');
    const std::string name = countryGroup.Get() + "_revenue_" + sum;
    CustomDebug::Log("Ad Revenue Tracker: send event " + name);
    if (auto* manager = Services::AnalyticsManager())
        manager->Send({.name = name, .service = AnalyticsServices::Firebase});
}

} // namespace Modules::General
