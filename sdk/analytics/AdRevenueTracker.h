#pragma once

#include "base/Fields.h"
#include "base/OrderedMap.h"
#include "sdk/storage/CustomPrefs.h"

#include <optional>
#include <vector>

namespace Modules::General {

/// A/B test config: at which sums of ad revenue an event is sent, by groups of countries.
struct AdRevenueAbTestData {
    struct CountryGroup {
        std::vector<std::string> CountryCode;
        std::vector<float> RevenueValue; // in dollars
        void Describe(Base::Fields& f) { FIELDS(f, CountryCode, RevenueValue); }
    };
    Base::OrderedMap<std::string, CountryGroup> CountriesGroups;

    void Describe(Base::Fields& f) { FIELDS(f, CountriesGroups); }
};

/// Adds up the ad revenue of this player, and sends an event when it reaches one of the sums of AdRevenueAbTestData. If
/// it reaches several at once, only the highest is reported. The sums are chosen at the first ad of a run, by the
/// configs that were loaded at its start.
class AdRevenueTracker {
public:
    AdRevenueTracker();
    /// The player's country is that of the first call, forever.
    void AddRevenue(float revenue, const std::string& countryCode);

private:
    std::vector<float> ChooseSteps(const std::string& countryCode);
    /// Returns the player's group of countries, or an empty text if there is none. Stores the first `countryCode`, and
    /// later the group: other countries have no effect any more.
    std::string ChooseGroup(const std::string& countryCode);

    AdRevenueAbTestData data;
    std::optional<std::vector<float>> steps;
    CustomPref<float> totalRevenue{"total_ad_revenue"}, reachedRevenue{"reached_ad_revenue"};
    CustomPref<std::string> countryGroup{"country_group"};
    CustomPref<std::string> firstCountryCode{"country_code"}; // the same preference as StatisticsManager::CountryCode
};

} // namespace Modules::General
