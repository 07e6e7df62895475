/*
 * Registers the basic elements of the board with their times, traits and goal records.
 * AddCellObjectFeatures is the entry point: it runs AddBasicElements, which goes through the four
 * local helpers and then adds the spawner, and after that it calls the functions for bonus pieces
 * and mechanisms. Each Add creates a feature with its traits and at once runs the set-up lambda on
 * it. Values made with Ms, Decimal, Live or Hundredths keep following the settings, while plain
 * numbers are fixed at registration. The sequence of calls is part of the rules, so moving one
 * changes them.
 */
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/FireHydrant.h"
#include "match3/rules/blockers/IceAndChain.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/Elements.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/SeekerTarget.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/pieces/Firework.h"
#include "match3/rules/spawning/Spawner.h"

namespace Puzzle::Match3 {

namespace {

// Carries `minsize` itself, because the attribute on AddBasicElements doesn't reach the functions
// that it calls. Writing `class` in a template argument doesn't replace the include: Add uses
// T::Guid, so the feature must be fully defined here.
[[clang::minsize]] void AddDartsAndHydrants(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class DartCellObjectFeature>(
        [&](auto& f) {
            f.FlyOffset = Decimal(s.BeeProjectileSeeker.FlyOffset);
            f.FlyAngleStart = Live(s.BeeProjectileSeeker.FlyAngleStart);
            f.FlyAngleEnd = Live(s.BeeProjectileSeeker.FlyAngleEnd);
            f.FlyAngular = Live(s.BeeProjectileSeeker.FlyAngular);
            f.FlyLinear = Decimal(s.BeeProjectileSeeker.FlyLinear);
            f.FlyAnimationOverhead = Live(s.BeeProjectileSeeker.FlyAnimationOverhead);
            f.FlyAnimationOverheadMerged = Live(s.BeeProjectileSeeker.FlyAnimationOverheadMerged);
            f.DeathDuration = Ms(s.CandyDeathDuration);
        },
        {Swappable(), Tapable(), Shakable(), Group('A')});
    // A braced list can't be deduced as SetUp, so a call that starts with the traits picks the
    // overload without a set-up function.
    rules.Add<class ShootingRangeCellObjectFeature>({Tapable(), Group('A')});
    rules.Add<class FireHydrantCellObjectFeature>([&](auto& f) { f.FireHydrantCellObjectModel = s.FireHydrant; },
                                                  {SeekerTarget(1, 3), Tapable(), Group('A')});
    rules.Add<class UserActionTokenCellObjectFeature>(
        {SeekerTarget(), DoNotClean(), Pooling(), Layer(LayerType::Special)});
    // The 1000s don't make this a preferred target. An element's value for seekers comes from
    // RichSeekerTarget, and without that trait it is 0.
    rules.Add<class SeekerTargetCellObjectFeature>({SeekerTarget(1000, 1000), Pooling()});
}

[[clang::minsize]] void AddChipsAndFireworks(FeatureTable& rules, const RulesSettings& s) {
    // MayBeGoal gets five lists of one record, so each colour is a goal of its own. Emits has a
    // sixth record with the default Color(), which is no goal. The inner braces of
    // RichSeekerTarget matter: {{50, 5}} is one layer, worth 50 while the chip counts for a goal
    // and 5 otherwise, whereas {50, 5} would be two layers.
    rules.Add<class ChipCellObjectFeature>(
        [&](auto& f) { f.DeathDuration = Ms(s.ChipDeathDuration); },
        {MayBeGoal({{Record<ChipCellObjectData>(ColorEnum::Red)},
                    {Record<ChipCellObjectData>(ColorEnum::Yellow)},
                    {Record<ChipCellObjectData>(ColorEnum::Green)},
                    {Record<ChipCellObjectData>(ColorEnum::Blue)},
                    {Record<ChipCellObjectData>(ColorEnum::Violet)}}),
         Swappable(), BoosterReplacement(true, false), Tapable(), Shakable(),
         Emits(RecordsOf<ChipCellObjectData, Color>(
             {Color(), ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet})),
         Group('G'), Prewarmed("Chip"), SeekerTarget(16, 33), RichSeekerTarget({{50, 5}})});
    rules.Add<class CandyCellObjectFeature>([&](auto& f) { f.DeathDuration = Ms(s.CandyDeathDuration); },
                                            {Swappable(), Tapable(), BoosterReplacement(true, false),
                                             HasSpecialSpawnRules(), Shakable(), SeekerTarget(1, 1)});
    rules.Add<class CandyMachineCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.Candy.CandyMachineDeathDuration);
            f.OffsetCandySpawn = Hundredths(s.Candy.CandySpawnOffsetX, s.Candy.CandySpawnOffsetY);
        },
        {SeekerTarget(1, 1), Tapable(), Pooling(), Group('A')});
    // The two layers are worth 5 and 4 while the firework counts for a goal, but 62 and 61 while
    // it doesn't. That is the reverse of the chip, which is worth more as a goal.
    rules.Add<class FireworkCellObjectFeature>(
        [&](auto& f) {
            f.DeathDuration = Ms(s.FireworkDeathDuration);
            // Computed once, so later changes of these settings don't reach the projectiles. Ms
            // can't be used for the delay, because it needs a setting that lives on and the
            // product is a temporary. With a delay of 200, the projectiles get 200, 400 and 600
            // over 1000. The loop appends, so running it twice on a feature would give six
            // projectiles.
            for (int i = 0; i < 3; ++i)
                f.Projectiles.push_back(Record<class FireworkProjectileCellObjectData>(
                    i, Fixed((i + 1) * s.FireworkProjectileDelay, 1000), Fixed(s.FireworkProjectileSpeed), 1));
        },
        {Swappable(), BoosterReplacement(false, false), Tapable(), Shakable(), Group('G'),
         Emits({Record<class FireworkCellObjectData>()}, {{Record<class FireworkCellObjectData>()}}),
         SeekerTarget(17, 20), RichSeekerTarget({{5, 62}, {4, 61}})});
    rules.Add<class FireworkProjectileCellObjectFeature>(
        [&](auto& f) {
            f.SpawnTime = Ms(s.FireworkProjectileSpawnDuration);
            f.MinFlyTime = Ms(s.FireworkProjectileMinFlyDuration);
            f.MaxFlyTime = Ms(s.FireworkProjectileMaxFlyDuration);
            f.DeathTime = Ms(s.FireworkProjectileDeathDuration);
            // The feature must already point to a settings object here, since the lambda fills it
            // but doesn't create it.
            auto& path = *f.PathSettings;
            path.StartVectorDy = Live(s.startVectorDy);
            path.StartVectorK = Live(s.startVectorK);
            path.KDirection = Decimal(s.kDirection);
            path.KNormal = Decimal(s.kNormal);
            path.MaxKDistance = Decimal(s.maxKDistance);
            path.KDistance = Decimal(s.kDistance);
            path.BoostPointAngle = Decimal(s.BoostPointAngle);
            path.BoostPointMaxDistance = Decimal(s.BoostPointMaxDistance);
            path.BoostFactor = Decimal(s.BoostFactor);
        },
        {Layer(LayerType::Special)});
}

[[clang::minsize]] void AddBoxesAndIce(FeatureTable& rules, const RulesSettings& s) {
    // Collects 16 records: one with the default Color() and health 1, then five colours with three
    // healths each, in the order Red 1, Red 2, Red 3, Yellow 1 and so on. MayBeGoal and
    // AllAreGoals below share these record objects, because copying the list only copies shared
    // pointers.
    Records colorBoxes{Record<class ColorBoxCellObjectData>(1, Color())};
    for (const Color color : {ColorEnum::Red, ColorEnum::Yellow, ColorEnum::Green, ColorEnum::Blue, ColorEnum::Violet})
        for (int health = 1; health <= 3; ++health)
            colorBoxes.push_back(Record<class ColorBoxCellObjectData>(health, color));

    // One list with all five healths makes a single goal, so a box counts for it whatever health
    // from 1 to 5 it has. RichSeekerTarget has five layers, one worth 56 and four worth 55, and a
    // single number applies both while the box is a goal and while it isn't.
    rules.Add<class BoxCellObjectFeature>([&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
                                          {SwapBlocker(), Tapable(), Shakable(true, false), Pooling(),
                                           Layer(LayerType::Box | LayerType::Protection),
                                           MayBeGoal({RecordsUpTo<class BoxCellObjectData>(5)}), CollectAllObjects(),
                                           AllAreGoals(RecordsUpTo<class BoxCellObjectData>(5)), Group('B'),
                                           SeekerTarget(10, 30), RichSeekerTarget({56, 55, 55, 55, 55})});
    rules.Add<class WoodLogCellObjectFeature>(
        [&](auto& f) {
            // Belongs together with the 3 in MayBeGoal, AllAreGoals and Emits. If only this one
            // rose to 4, a log with health 4 would have no goal record.
            f.MaxHealth = 3;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {Shakable(), Swappable(), Tapable(), TapableOnDrag(), MayBeGoal({RecordsUpTo<class WoodLogCellObjectData>(3)}),
         AllAreGoals(RecordsUpTo<class WoodLogCellObjectData>(3)), Group('B'), SeekerTarget(10, 30),
         RichSeekerTarget({51, 50, 50}),
         Emits({Record<class WoodLogCellObjectData>(3)}, {{Record<class WoodLogCellObjectData>(3)}})});
    rules.Add<class ColorBoxCellObjectFeature>(
        [&](auto& f) {
            // Must agree with the loop that fills colorBoxes, which stops at health 3.
            f.MaxHealth = 3;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {SwapBlocker(), Tapable(), Shakable(true, false), Pooling(), Layer(LayerType::Box | LayerType::Protection),
         MayBeGoal({colorBoxes}), AllAreGoals(colorBoxes), Group('B'), SeekerTarget(8, 28),
         RichSeekerTarget({56, 55, 55, 55})});
    rules.Add<class ChainCellObjectFeature>({SeekerTarget(1, 3), SwapBlocker(), Tapable(), Shakable(true, false),
                                             Pooling(), Layer(LayerType::Protection), CollectAllObjects(),
                                             AllAreGoals(RecordsUpTo<class ChainCellObjectData>(2)), Group('D')});
    rules.Add<class IceCellObjectFeature>([&](auto& f) { f.DieTimeout = Ms(s.IceDieTimeoutMs); },
                                          {SeekerTarget(3, 3), SwapBlocker(), Tapable(), Shakable(true, true),
                                           Pooling(), Layer(LayerType::Protection),
                                           MayBeGoal({RecordsUpTo<class IceCellObjectData>(2)}), Group('C')});
}

[[clang::minsize]] void AddEggsAndTiles(FeatureTable& rules, const RulesSettings& s) {
    // Spawners emit eggs with health 1 only, but the limit group holds healths 1 to 3, so a
    // level's limit covers eggs of all three healths together.
    rules.Add<class EggCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
        {Tapable(), Swappable(), Shakable(), MayBeGoal({RecordsUpTo<class EggCellObjectData>(3)}),
         AllAreGoals(RecordsUpTo<class EggCellObjectData>(3)),
         Emits({Record<class EggCellObjectData>(1)}, {RecordsUpTo<class EggCellObjectData>(3)}), Group('G'),
         SeekerTarget(10, 30), RichSeekerTarget({51})});
    // Both healths are emitted and form one limit group, so they share a limit instead of having
    // one each.
    rules.Add<class WatermelonCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
        {Tapable(), Swappable(), Shakable(), MayBeGoal({RecordsUpTo<class WatermelonCellObjectData>(2)}),
         AllAreGoals(RecordsUpTo<class WatermelonCellObjectData>(2)),
         Emits(RecordsUpTo<class WatermelonCellObjectData>(2), {RecordsUpTo<class WatermelonCellObjectData>(2)}),
         Group('G'), SeekerTarget(9, 29), RichSeekerTarget({51, 50})});
    rules.Add<class VaseCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
        {Tapable(), Swappable(), Shakable(), MayBeGoal({RecordsUpTo<class VaseCellObjectData>(2)}),
         AllAreGoals(RecordsUpTo<class VaseCellObjectData>(2)),
         Emits(RecordsUpTo<class VaseCellObjectData>(2), {RecordsUpTo<class VaseCellObjectData>(2)}), Group('G'),
         SeekerTarget(9, 29), RichSeekerTarget({51, 50})});
    rules.Add<class TileCellObjectFeature>(
        {MayBeGoal({RecordsUpTo<class TileCellObjectData>(2)}), CollectAllObjects(),
         AllAreGoals(RecordsUpTo<class TileCellObjectData>(2)), DoNotClean(), Pooling(), Layer(LayerType::Lower),
         Group('I'), Tapable(), SeekerTarget(12, 32, {.LowerPriorityByBonus = true}), RichSeekerTarget({51, 50})});
}

} // namespace

void AddBasicElements(FeatureTable& rules, const RulesSettings& s) {
    AddDartsAndHydrants(rules, s);
    AddChipsAndFireworks(rules, s);
    AddBoxesAndIce(rules, s);
    AddEggsAndTiles(rules, s);
    rules.Add<class SpawnerCellObjectFeature>(
        [&](auto& f) { f.Cooldown = Ms(s.GravityStickDelta); },
        {SeekerTarget(), DoNotClean(), Pooling(), Layer(LayerType::Special), Group('M')});
}

// Whatever is added at the end of AddBasicElements still comes before all bonus pieces and
// mechanisms, so that is not the end of the rules.
void AddCellObjectFeatures(FeatureTable& rules, const RulesSettings& s) {
    AddBasicElements(rules, s);
    AddBonusPieces(rules, s);
    AddMechanisms(rules, s);
}

} // namespace Puzzle::Match3
