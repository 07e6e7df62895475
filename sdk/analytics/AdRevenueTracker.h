#pragma once

#include "base/Fields.h"
#include "base/OrderedMap.h"
#include "sdk/storage/CustomPrefs.h"

#include <optional>
#include <vector>

namespace Modules::General {

/// From which sums on it is told what a player has brought by ads. Countries differ much.
struct AdRevenueAbTestData {
    struct CountryGroup {
        std::vector<std::string> CountryCode;
        std::vector<float> RevenueValue; // in dollars
        void Describe(Base::Fields& f) { FIELDS(f, CountryCode, RevenueValue); }
    };
    Base::OrderedMap<std::string, CountryGroup> CountriesGroups;

    void Describe(Base::Fields& f) { FIELDS(f, CountriesGroups); }
};

/// Adds up what the ads of this player have brought, and reports each sum of his country once. Which sums these are is
/// settled with the first ad, as the game has learnt it at its start.
class AdRevenueTracker {
public:
    AdRevenueTracker();
    /// The first country counts for good.
    void AddRevenue(float revenue, const std::string& countryCode);

private:
    std::vector<float> StepsOf(const std::string& countryCode);
    std::string GroupOf(const std::string& countryCode);

    AdRevenueAbTestData data;
    std::optional<std::vector<float>> steps;
    CustomPref<float> totalRevenue{"total_ad_revenue"}, reachedRevenue{"reached_ad_revenue"};
    CustomPref<std::string> countryGroup{"country_group"}, firstCountryCode{"country_code"};
};

} // namespace Modules::General
