/*
 * Builds the rule sets for the test levels: the full set with crackers, or one that leaves out
 * features by name.
 */
#include "tests/match3/rules/playing/Play.h"

namespace Play {

std::shared_ptr<GameRules> MakeRules(std::vector<RareElement> rare) {
    static RulesSettings settings; // must outlive all rules, whose features refer to it
    // Replaces the list for rules made earlier too, as all share these settings.
    settings.RareElements = std::move(rare);
    auto rules = std::make_shared<GameRules>();
    FeatureTable table(*rules);
    AddCommandFeatures(table, settings);
    AddCellFeatures(table);
    AddCellObjectFeatures(table, settings);
    AddCellObjectComponentFeatures(table);
    AddBoardFeatures(table, settings);
    table.Add<WallBorderObjectFeature>();
    rules->Add<CrackerFeature>().AddParameters(FeatureTable::Traits{Swappable(), Tapable(), TapableOnDrag()});
    return rules;
}

std::shared_ptr<GameRules> RulesWithout(std::string_view name) {
    const auto all = MakeRules();
    auto rules = std::make_shared<GameRules>();
    // The new entries share ownership of the full set, which keeps the borrowed features alive.
    for (const Feature* feature : all->AllFeatures())
        if (feature->Id().Name != name) rules->Register(std::shared_ptr<Feature>(all, const_cast<Feature*>(feature)));
    return rules;
}

} // namespace Play
