#include "tests/match3/rules/playing/Play.h"

namespace Play {

std::shared_ptr<GameRules> MakeRules(std::vector<RareElement> rare) {
    static RulesSettings settings; // the features of all rules go by its numbers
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

} // namespace Play
