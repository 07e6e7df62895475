/*
 * Registers the bank, its objective, the parts around it, its key and the colourless fireball in
 * the feature table. An entry names a feature and lists its traits; where the feature has values
 * to fill, a lambda copies them from the settings. The bank, defence, gate and fence share most
 * traits, but RichSeekerTarget gets 1500 for the bank and 1000 for the other three.
 */
#include "match3/rules/composition/Elements.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/generators/Fireball.h"

namespace Puzzle::Match3 {

void AddBank(FeatureTable& rules, const RulesSettings& s) {
    // Both goal traits name the data of the bank's objective, not of the bank itself.
    rules.Add<class BankCellObjectFeature>(
        [&](auto& f) {
            f.BeforeCoinSpawnDelay = Ms(s.BankReleaseMs);
            f.BetweenCoinSpawnTimeout = Ms(s.BankBetweenCoinMs);
            f.AfterSpawnDelay = Ms(s.BankAfterCoinSpawnMs);
            f.CoinGroupCount = s.BankCoinGroupCount;
        },
        {MayBeGoal({{Record<class BankObjectiveCellObjectData>()}}), CollectAllObjects(),
         SomeAreGoals({Record<class BankObjectiveCellObjectData>()}), SeekerTarget(1, 1), Group('A'), Tapable(),
         TapableOnDrag(), Pooling(PrebuildType::Normal, 2, 1), RichSeekerTarget({1500})});
    rules.Add<class BankObjectiveCellObjectFeature>(
        [&](auto& f) { f.SpawnTime = Ms(s.DamageCollectorObjectiveSpawnTime); }, {HasSpecialSpawnRules()});
    // The gate, the fence and the colour lightning's gravity lock use ChipDeathDuration as well,
    // so tuning it changes them all.
    rules.Add<class BankDefenseCellObjectFeature>([&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
                                                  {SeekerTarget(1, 1), Group('A'), Tapable(), TapableOnDrag(),
                                                   Pooling(PrebuildType::Normal, 2, 1), RichSeekerTarget({1000})});
    rules.Add<class BankGateCellObjectFeature>([&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
                                               {SeekerTarget(1, 1), Group('A'), Tapable(), TapableOnDrag(),
                                                Pooling(PrebuildType::Normal, 2, 1), RichSeekerTarget({1000})});
    rules.Add<class BankFenceCellObjectFeature>(
        [&](auto& f) {
            // Set in code, so the settings cannot tune it.
            f.MaxHealth = 5;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {SeekerTarget(1, 1), Group('A'), Tapable(), TapableOnDrag(), Pooling(PrebuildType::Normal, 2, 1),
         RichSeekerTarget({1000})});
    rules.Add<class ColorlessFireballCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTimeout = Ms(s.Fireball.ReleaseTimeout);
            SetUpFlight(f, s.Fireball);
            // SetUpFlight leaves the speed curve out, so it is assigned separately.
            f.SpeedCurve = Live(s.Fireball.SpeedCurve);
        },
        {Pooling(PrebuildType::Normal, 2, 1)});
    rules.Add<class BankKeyCellObjectFeature>({HasSpecialSpawnRules()});
}

} // namespace Puzzle::Match3
