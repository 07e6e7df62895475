/*
 * Registers blockers, machines, kits and the pieces they release in a FeatureTable. Each entry
 * names a feature class, may set its fields from RulesSettings in a lambda, and lists traits that
 * say how the element can be tapped, swapped, shaken, emitted, targeted or used as a goal.
 * AddMechanisms calls the group functions one after another, and this order is also the order of
 * registration. Two rare elements depend on the settings: one takes the place of another, the
 * other is left out if it isn't wanted. Where an element releases something else, the goal traits
 * often name the released piece and not its container.
 */
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/blockers/Sculpture.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/composition/Elements.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/elements/Damage.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/CannonChips.h"
#include "match3/rules/generators/ChineseShop.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/kinds/ChargedBoxes.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "match3/rules/mechanisms/BigBoxes.h"
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/mechanisms/ClockWithBird.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/mechanisms/DonutsBoxes.h"
#include "match3/rules/mechanisms/Drill.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/mechanisms/Kits.h"
#include "match3/rules/mechanisms/Pots.h"
#include "match3/rules/mechanisms/Shredder.h"
#include "match3/rules/mechanisms/SlotMachine.h"
#include "match3/rules/mechanisms/TeslaCoil.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "match3/rules/movement/Portal.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/pieces/Balls.h"

namespace Puzzle::Match3 {

namespace {

// Turns the nested lists of the settings into the type that the features use. Chunks keep their
// order and their borders: a chunk of one offset and a chunk of two give two lists with one and
// two entries, and an empty chunk stays as an empty list.
std::vector<std::vector<CellOffset>> CellOffsetsOf(const std::vector<RulesSettings::Offsets>& pattern) {
    std::vector<std::vector<CellOffset>> result;
    for (auto& chunk : pattern) {
        // The reference is to the list just added. It is taken anew for each chunk, because the
        // next emplace_back may move the lists.
        auto& offsets = result.emplace_back();
        for (auto& [x, y] : chunk) offsets.push_back({x, y});
    }
    return result;
}

/// Adds a house, and the pieces that it releases.
template <class House, class Piece>
[[clang::minsize]] void AddDamageCollector(FeatureTable& rules, const RulesSettings& s) {
    // The goal traits below name this piece, so a level asks for released pieces and not for
    // houses. The house appears only as the second argument of SomeAreGoals.
    const auto piece = [] { return Record<typename Piece::DataType>(); };
    rules.Add<House>(
        [&](auto& f) {
            // The lambda holds the settings by reference, so it may only run while they exist. Its
            // parameter is `auto` because the type depends on the house.
            f.ScoreSpawnPeriod = Ms(s.DamageCollectorSpawnDelay);
            f.DesyncTimoutRange = Ms(s.DamageCollectorDesyncTimoutRange);
            f.DamageTypes = DamageType::Explosion | DamageType::MatchSibling;
        },
        {Tapable(), TapableOnDrag(), MayBeGoal({{piece()}}),
         SomeAreGoals({piece()}, {Record<typename House::DataType>()}), Layer(LayerType::Special), Group('C'),
         SeekerTarget(10, 30), RichSeekerTarget({1, 51})});
    // The piece needs an entry of its own. It has the same group as its house, and 'C' isn't among
    // the groups that the table of relations allows for 'C'.
    rules.Add<Piece>([&](auto& f) { f.SpawnTime = Ms(s.DamageCollectorObjectiveSpawnTime); },
                     {HasSpecialSpawnRules(), Group('C')});
}

// Both the bird artifact and the bee hive are made here, so they differ only in their class and
// data type. A changed number or trait affects both.
template <class Hive>
[[clang::minsize]] void AddBeeHive(FeatureTable& rules, const RulesSettings& s) {
    const auto hive = [] { return Record<typename Hive::DataType>(); };
    // The model comes from the settings of the bird artifact for either class.
    rules.Add<Hive>(
        [&](auto& f) { f.BeeHiveCellObjectModel = s.BirdArtifact; },
        {Swappable(), Tapable(), MayBeGoal({{hive()}}), CollectAllObjects(), AllAreGoals({hive()}),
         Emits({hive()}, {{hive()}}), Group('L'),
         SeekerTarget(15, 34, {.PrioritySpecial = 15, .PositionSelectorType = PositionSelectorType::Gravity}),
         RichSeekerTarget({41, 1})});
}

// Some elements below have a trait twice. The second one has no effect, but stored rule sets contain both.

[[clang::minsize]] void AddGrassAndMailBoxes(FeatureTable& rules, const RulesSettings& s) {
    // `class` before the name also compiles if no header declares that name, and then it
    // introduces a new local type. The include for each element is therefore needed even where its
    // absence would give no clear error. The goal traits all take records up to 3, so a change of
    // that limit belongs in each of them.
    rules.Add<class GrassCellObjectFeature>(
        [&](auto& f) { f.DelayDie = Ms(s.GrassDieDelay); },
        {Tapable(), TapableOnDrag(), SwapBlocker(), Shakable(true, false), Pooling(),
         MayBeGoal({RecordsUpTo<class GrassCellObjectData>(3)}), AllAreGoals(RecordsUpTo<class GrassCellObjectData>(3)),
         CollectAllObjects(), AllAreGoals(RecordsUpTo<class GrassCellObjectData>(3)), Group('E'), SeekerTarget(12, 32),
         RichSeekerTarget({50, 50})});
    // Has no fields to set, so the lambda is left out. Its traits resemble those of grass, but
    // group 'F' is much narrower than 'E': it allows D, E, I, K and M.
    rules.Add<class FlowerCellObjectFeature>(
        {Tapable(), TapableOnDrag(), SwapBlocker(), SeekerTarget(1, 1),
         MayBeGoal({RecordsUpTo<class FlowerCellObjectData>(3)}), CollectAllObjects(),
         AllAreGoals(RecordsUpTo<class FlowerCellObjectData>(3)), Shakable(true, false), Pooling(), Group('F')});
    // In the table of relations, 'M' allows each listed group but 'N', and each group allows 'M'.
    // That lets a portal share its cell with almost anything, whichever of the two comes first.
    rules.Add<class PortalCellObjectFeature>({DoNotHide(), Pooling(), Layer(LayerType::OffBoardGenerator), Group('M')});
    // Exactly one of the two pairs is registered, at the same place in the order, so the number of
    // entries stays the same and later elements don't move.
    if (s.Has(RareElement::BirdHouse))
        AddDamageCollector<BirdHouseCellObjectFeature, BirdHouseObjectiveCellObjectFeature>(rules, s);
    else
        AddDamageCollector<MailBoxCellObjectFeature, MailBoxObjectiveCellObjectFeature>(rules, s);
    // Works like the houses of AddDamageCollector, but is written out because it takes its times
    // from the cookie jar settings and belongs to group 'G' instead of 'C'. A change to the houses
    // doesn't reach it.
    rules.Add<class CupInSafeCellObjectFeature>(
        [&](auto& f) {
            f.ScoreSpawnPeriod = Ms(s.CookieJarSpawnDelay);
            f.DesyncTimoutRange = Ms(s.CookieJarDesyncTimoutRange);
            // The same two kinds of damage as for the houses, joined as flags.
            f.DamageTypes = DamageType::Explosion | DamageType::MatchSibling;
        },
        {Tapable(), TapableOnDrag(), MayBeGoal({{Record<class CupInSafeObjectiveCellObjectData>()}}),
         SomeAreGoals({Record<class CupInSafeObjectiveCellObjectData>()}, {Record<class CupInSafeCellObjectData>()}),
         Layer(LayerType::Special), Group('G'), SeekerTarget(5, 25), RichSeekerTarget({1, 51})});
    // Has its own spawn time, unlike the lamp, bomb stone and parcel pieces, which share the time
    // of the houses.
    rules.Add<class CupInSafeObjectiveCellObjectFeature>(
        [&](auto& f) { f.SpawnTime = Ms(s.CookieJarObjectiveSpawnTime); }, {HasSpecialSpawnRules(), Group('G')});
}

[[clang::minsize]] void AddCoinsAndNuts(FeatureTable& rules, const RulesSettings& s) {
    // The ordinary coin has no trait for goals, emission or targets. Those belong to the coin of
    // bonus levels below.
    rules.Add<class CoinCellObjectFeature>({Prewarmed("Coin")});
    // BonusGoal stands where other elements have MayBeGoal. Bonus levels need goals without a
    // number, and the level reader rejects such goals in other levels.
    rules.Add<class BonusLevelCoinCellObjectFeature>(
        {BonusGoal({{Record<class BonusLevelCoinCellObjectData>()}}),
         Emits({Record<class BonusLevelCoinCellObjectData>()}, {{Record<class BonusLevelCoinCellObjectData>()}}),
         Swappable(), Tapable(), SeekerTarget(33, 34), RichSeekerTarget({{49, 1}})});
    // Says outright that it is no target for seekers, where other entries simply have no such
    // trait.
    rules.Add<class CandyInstanceCellObjectFeature>(
        [&](auto& f) {
            // The whole flight of the candy comes from its own block of settings. The offset and
            // the linear value go through Decimal, and the three angle values go through Live.
            f.FlyOffset = Decimal(s.Candy.FlyOffset);
            f.FlyAngleStart = Live(s.Candy.FlyAngleStart);
            f.FlyAngleEnd = Live(s.Candy.FlyAngleEnd);
            f.FlyAngular = Live(s.Candy.FlyAngular);
            f.FlyLinear = Decimal(s.Candy.FlyLinear);
        },
        {NoSeekerTarget(), Layer(LayerType::Special), Group('A')});
    // Group 'J' allows E, I, K, M and N, so a sculpture can't arrive in a cell that holds another
    // sculpture.
    rules.Add<class SculptureCellObjectFeature>([&](auto& f) { f.DeathDuration = Ms(s.SculptureDeathDuration); },
                                                {MayBeGoal({RecordsUpTo<class SculptureCellObjectData>(3)}),
                                                 AllAreGoals(RecordsUpTo<class SculptureCellObjectData>(3)), Tapable(),
                                                 Group('J'), SeekerTarget(2, 22), RichSeekerTarget({60, 59, 59})});
    // The two arguments of Emits differ here: the first has only the record with 1, the second has
    // the records up to 3 as one group. The oyster below puts its highest record, 3, first
    // instead.
    rules.Add<class NutCellObjectFeature>(
        {MayBeGoal({RecordsUpTo<class NutCellObjectData>(3)}), AllAreGoals(RecordsUpTo<class NutCellObjectData>(3)),
         Tapable(), Swappable(2000), Shakable(false, false, 1),
         Emits({Record<class NutCellObjectData>(1)}, {RecordsUpTo<class NutCellObjectData>(3)}), Group('G'),
         SeekerTarget(3, 23), RichSeekerTarget({51, 51, 51})});
    // Swaps and shakes with the same arguments as the other nut, but has no trait for goals or
    // emission.
    rules.Add<class Nut2CellObjectFeature>(
        {SeekerTarget(1, 3), Tapable(), Swappable(2000), Shakable(false, false, 1), Group('G')});
    rules.Add<class SlaveCellObjectFeature>({Tapable(), TapableOnDrag(), Layer(LayerType::Special)});
}

[[clang::minsize]] void AddBoxesWithTargets(FeatureTable& rules, const RulesSettings& s) {
    // The donut stands before its box, while the darts below stand after theirs. Both places are
    // part of the order of registration.
    rules.Add<class DonutCellObjectFeature>({HasSpecialSpawnRules()});
    // Counts donuts and not boxes: SomeAreGoals names the donut, and CollectNObjects goes with a
    // number of them.
    rules.Add<class DonutsBoxCellObjectFeature>(
        {CollectNObjects(), SomeAreGoals({Record<class DonutCellObjectData>()}),
         SeekerTarget(1, 1, {.CellReservationType = CellReservationType::BigObject}), Tapable(), TapableOnDrag(),
         Group('A')});
    // This one is registered for all settings. The bee hive uses the same template, but comes last
    // and only on request.
    AddBeeHive<BirdArtifactCellObjectFeature>(rules, s);
    // The traits equal those of AddBeeHive. It can't use that template, because it sets two times
    // where the hives set a model. A change meant for all elements of group 'L' must therefore be
    // made in both places.
    rules.Add<class JumpingFrogCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.JumpingFrogReleaseMs);
            f.SwapDuration = Ms(s.JumpingFrogSwapDurationMs);
        },
        {Swappable(), Tapable(), MayBeGoal({{Record<class JumpingFrogCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class JumpingFrogCellObjectData>()}),
         Emits({Record<class JumpingFrogCellObjectData>()}, {{Record<class JumpingFrogCellObjectData>()}}), Group('L'),
         SeekerTarget(15, 34, {.PrioritySpecial = 15, .PositionSelectorType = PositionSelectorType::Gravity}),
         RichSeekerTarget({41, 1})});
    // A goal counts the darts, not the boxes, so both goal traits name the dart. The dart has its
    // own entry further down.
    rules.Add<class BoxWithTargetsCellObjectFeature>(
        {MayBeGoal({{Record<class BoxTargetDartCellObjectData>()}}), CollectNObjects(),
         SomeAreGoals({Record<class BoxTargetDartCellObjectData>()}), Tapable(), TapableOnDrag(),
         Layer(LayerType::Special), Group('A'),
         SeekerTarget(6, 26, {.CellReservationType = CellReservationType::BigObject}),
         RichSeekerTarget({61, 55, 54, 52, 52, 52, 52, 52, 52, 52, 52})});
    // Built like the box above, with a dart of its own and other numbers for the seekers. Each box
    // must name its own dart, or its hits would count for the other goal.
    rules.Add<class DishWasherCellObjectFeature>(
        {MayBeGoal({{Record<class DishWasherTargetDartCellObjectData>()}}), CollectNObjects(),
         SomeAreGoals({Record<class DishWasherTargetDartCellObjectData>()}), Tapable(), TapableOnDrag(),
         Layer(LayerType::Special), Group('A'),
         SeekerTarget(5, 26, {.CellReservationType = CellReservationType::BigObject}),
         RichSeekerTarget({61, 60, 59, 58, 57, 56, 55, 54, 53, 52, 51})});
    rules.Add<class ArtifactReceiverCellObjectFeature>({DoNotClean(), Layer(LayerType::Special)});
    // The bee's projectile in AddNewest takes the same model, so a change to this setting shows on
    // both.
    rules.Add<class BirdArtifactProjectileCellObjectFeature>(
        [&](auto& f) { f.BeeProjectileCellObjectModel = s.BirdArtifactProjectile; });
    rules.Add<class MigratoryVoidCellObjectFeature>({Layer(LayerType::Special)});
    // Neither dart has goal traits. The boxes that own them carry those.
    rules.Add<class BoxTargetDartCellObjectFeature>({HasSpecialSpawnRules()});
    rules.Add<class DishWasherTargetDartCellObjectFeature>({HasSpecialSpawnRules()});
}

[[clang::minsize]] void AddFridgesAndSafes(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class FridgeCellObjectFeature>(
        [&](auto& f) {
            // RichSeekerTarget has one number for each health point, here four. The other elements
            // with a MaxHealth in this function keep to that as well.
            f.MaxHealth = 4;
            // Shares the duration of a dying chip, as many elements here do. A new value for chips
            // changes them all.
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {MayBeGoal({{Record<class SodaCellObjectData>()}}), CollectNObjects(),
         SomeAreGoals({Record<class SodaCellObjectData>()}), Tapable(), TapableOnDrag(), Group('A'),
         SeekerTarget(6, 26), RichSeekerTarget({61, 60, 60, 60})});
    // The bottles come out of the fridge, which is why they have special spawn rules and no
    // emission.
    rules.Add<class SodaCellObjectFeature>({CollectNObjects(), HasSpecialSpawnRules()});
    rules.Add<class SandcastleCellObjectFeature>(
        [&](auto& f) {
            f.MaxHealth = 5;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
            f.CenterDelay = Ms(s.SandcastleSpawnCenterDelay);
            f.SpawnDelay = Ms(s.SandcastleSpawnDelay);
            f.StartSpawnDelay = Ms(s.SandcastleStartSpawnDelay);
            // The chunks of the settings stay separate lists, so the groups in which the cells are
            // covered are kept.
            f.OffsetPattern = CellOffsetsOf(s.SandcastleOffsetPatternWithChunks);
            // The same tile, with 2, stands in the first AllAreGoals, and LeavesBehind names its
            // kind. These three must agree, or a goal for tiles would miss those that the castle
            // leaves. The second AllAreGoals names the castle itself and is no copy of the first.
            f.CellObjectPattern = Record<class TileCellObjectData>(2);
        },
        {MayBeGoal({{Record<class SandcastleCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class TileCellObjectData>(2)}), AllAreGoals({Record<class SandcastleCellObjectData>()}),
         Tapable(), TapableOnDrag(), Group('A'), LeavesBehind("Tile"), SeekerTarget(6, 26),
         RichSeekerTarget({61, 60, 59, 58, 57})});
    rules.Add<class TeslaCoilCellObjectFeature>(
        [&](auto& f) {
            // The health appears four times: here, in both lists of records from 9 down to 1, and
            // as the length of the list for RichSeekerTarget. They have to change together.
            f.MaxHealth = 9;
            f.ReleaseTime = Ms(s.TeslaCoilReleaseTime);
            f.DelayBeforeStartDistribution = Ms(s.TeslaCoilDelayBeforeStartDistribution);
            f.DelayBeforeStartRepainting = Ms(s.TeslaCoilDelayBeforeStartRepainting);
            f.LineBuildTime = Ms(s.TeslaCoilLineBuildTime);
            f.IntervalBetweenLines = Ms(s.TeslaCoilIntervalBetweenLines);
        },
        {MayBeGoal({RecordsOf<class TeslaCoilCellObjectData>({9, 8, 7, 6, 5, 4, 3, 2, 1})}), CollectAllObjects(),
         AllAreGoals(RecordsOf<class TeslaCoilCellObjectData>({9, 8, 7, 6, 5, 4, 3, 2, 1})), Tapable(), TapableOnDrag(),
         Group('A'), SeekerTarget(6, 26), RichSeekerTarget({61, 60, 59, 58, 57, 57, 57, 57, 57})});
    rules.Add<class Artifact2x2CellObjectFeature>(
        [&](auto& f) {
            // As with the coil above, the lists of records run from this number down to 1, so the
            // goal covers the object at each health.
            f.MaxHealth = 6;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {MayBeGoal({RecordsOf<class Artifact2x2CellObjectData>({6, 5, 4, 3, 2, 1})}), CollectAllObjects(),
         AllAreGoals(RecordsOf<class Artifact2x2CellObjectData>({6, 5, 4, 3, 2, 1})), Tapable(), TapableOnDrag(),
         Group('A'),
         SeekerTarget(6, 26, {.PrioritySpecial = 15, .PositionSelectorType = PositionSelectorType::Gravity}),
         RichSeekerTarget({57, 58, 59, 60, 61, 41})});
    // The goal names one record without a number, although the health is 5, in contrast to the 2x2
    // artifact with its six records.
    rules.Add<class PinataCellObjectFeature>(
        [&](auto& f) {
            f.MaxHealth = 5;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {MayBeGoal({{Record<class PinataCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class PinataCellObjectData>()}), Tapable(), TapableOnDrag(), Group('A'),
         SeekerTarget(1, 21), RichSeekerTarget({61, 60, 60, 60, 60})});
    // Fields and traits are the same as for the piñata above, apart from the class and its data.
    rules.Add<class SafeBoxCellObjectFeature>(
        [&](auto& f) {
            f.MaxHealth = 5;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {MayBeGoal({{Record<class SafeBoxCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class SafeBoxCellObjectData>()}), Tapable(), TapableOnDrag(), Group('A'),
         SeekerTarget(1, 21), RichSeekerTarget({61, 60, 60, 60, 60})});
}

// These entries have neither fields nor traits. They only make the classes known to the table, at
// this place in the order, and so need no settings.
[[clang::minsize]] void AddBulletsAndNotifications(FeatureTable& rules) {
    rules.Add<class BoosterBulletCellObjectFeature>();
    rules.Add<class EventNotificationCellObjectFeature>();
    rules.Add<class PvpEventNotificationCellObjectFeature>();
    rules.Add<class VantorreNotificationCellObjectFeature>();
}

[[clang::minsize]] void AddShreddersAndCannons(FeatureTable& rules, const RulesSettings& s) {
    // Sets two times: one for the shredder itself and a separate one for its slaves. The coin
    // maker in AddDrillsAndIce follows the same scheme with its own settings.
    rules.Add<class ShredderCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.ShredderDeathDuration);
            f.SlaveReleaseTime = Ms(s.ShredderDamageDuration);
        },
        {MayBeGoal({{Record<class ShredderCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class ShredderCellObjectData>()}), Group('A'), TapableOnDrag(), Tapable(),
         SeekerTarget(7, 27), RichSeekerTarget({55, 56})});
    rules.Add<class TreasureMapCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.TreasureMapDeathDuration);
            // The bottle is registered further down. That does no harm, since the record needs
            // only its data type. The goal traits, in contrast, name the map itself.
            f.GoalCellObjectData = GroupOf(RecordsUpTo<class ScrollBottleCellObjectData>(2));
        },
        {MayBeGoal({{Record<class TreasureMapCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class TreasureMapCellObjectData>()}), Layer(LayerType::Special), Group('K'),
         TapableOnDrag(), Tapable()});
    // Both goal traits and the second argument of Emits cover the records up to 3, but the first
    // argument holds only the full one with 3.
    rules.Add<class OysterCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
        {Tapable(), Swappable(), Shakable(), MayBeGoal({RecordsUpTo<class OysterCellObjectData>(3)}),
         AllAreGoals(RecordsUpTo<class OysterCellObjectData>(3)),
         Emits({Record<class OysterCellObjectData>(3)}, {RecordsUpTo<class OysterCellObjectData>(3)}), Group('G'),
         SeekerTarget(8, 28), RichSeekerTarget({52, 51, 50})});
    // Has no goal traits of its own. The treasure map above refers to the bottles, with the same
    // records up to 2.
    rules.Add<class ScrollBottleCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
        {Tapable(), Swappable(), Shakable(),
         Emits(RecordsUpTo<class ScrollBottleCellObjectData>(2), {RecordsUpTo<class ScrollBottleCellObjectData>(2)}),
         Group('G'), SeekerTarget(9, 29), RichSeekerTarget({56, 55})});
    rules.Add<class SlotMachineCellObjectFeature>(
        [&](auto& f) {
            // Counts grades, where most of the big elements here have a MaxHealth.
            f.MaxGrade = 4;
            f.ReleaseTime = Ms(s.SlotMachineDeathDuration);
            f.OpenDelay = Ms(s.SlotMachineOpenDelay);
            f.SpinTime = Ms(s.SlotMachineSpinDuration);
            f.AfterMatchResetImmuneDelay = Ms(s.SlotMachineResetImmuneDelay);
        },
        {MayBeGoal({{Record<class SlotMachineCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class SlotMachineCellObjectData>()}), TapableOnDrag(), Group('A'), SeekerTarget(4, 24),
         RichSeekerTarget({62, 59, 60, 61, 61})});
    rules.Add<class ColorBallCellObjectFeature>(
        {MayBeGoal({{Record<class ColorBallCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class ColorBallCellObjectData>()}), Group('G'), Tapable(), TapableOnDrag(), Shakable(),
         SeekerTarget(10, 30), RichSeekerTarget({51})});
    rules.Add<class CannonChipsCellObjectFeature>(
        [&](auto& f) {
            f.MaxGrade = 3;
            // The same 3 is the last argument of SomeAreGoals below. The empty list before it is
            // there only so that the third argument can be given.
            f.TargetCount = 3;
            f.FlyTime = Ms(s.CannonChipsFlyTime);
            f.SpawnDelay = Ms(s.CannonChipsSpawnDelay);
            f.ShootDelay = Ms(s.CannonChipsShootDelay);
            // Red stands in four places: in this record, in TargetColor, and in both goal traits.
            // If one changes, the others must follow, or the cannon would aim at one colour and
            // count another.
            f.TargetObjectData = Record<ChipCellObjectData>(ColorEnum::Red);
            f.TargetColor = ColorEnum::Red;
            f.DamageTypes = DamageType::Explosion | DamageType::MatchSibling;
        },
        {Pooling(), MayBeGoal({{Record<ChipCellObjectData>(ColorEnum::Red)}}), CollectNObjects(),
         SomeAreGoals({Record<ChipCellObjectData>(ColorEnum::Red)}, {}, 3), Layer(LayerType::Special), Tapable(),
         TapableOnDrag(), Group('C'), SeekerTarget(7, 27), RichSeekerTarget({60, 57, 57, 1})});
}

[[clang::minsize]] void AddLampsAndDynamite(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class BasketballFieldCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.BasketballFieldDeathDuration);
            // The field has no trait for goals. It has this red chip as its default instead, and
            // the drill has the same.
            f.DefaultChipForGoal = GroupOf({Record<ChipCellObjectData>(ColorEnum::Red)});
        },
        {Layer(LayerType::Special), Tapable(), TapableOnDrag(), Group('K')});
    // SomeAreGoals gets the lamp piece for both arguments, where the houses give themselves as the
    // second. The goal therefore never names the kit.
    rules.Add<class LampKitCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.LampKitDeathDuration);
            f.GoalCellObjectData = GroupOf({Record<class LampObjectiveCellObjectData>()});
        },
        {Layer(LayerType::Special), Tapable(), TapableOnDrag(),
         MayBeGoal({{Record<class LampObjectiveCellObjectData>()}}),
         SomeAreGoals({Record<class LampObjectiveCellObjectData>()}, {Record<class LampObjectiveCellObjectData>()}),
         Layer(LayerType::Special), Group('F'),
         SeekerTarget(5, 5, {.CellReservationType = CellReservationType::BigObject}), RichSeekerTarget({62, 52, 1})});
    // Uses the spawn time of the houses' pieces. The same setting drives the pieces of bomb stones
    // and conveyors, so changing it for one changes all of them.
    rules.Add<class LampObjectiveCellObjectFeature>(
        [&](auto& f) { f.SpawnTime = Ms(s.DamageCollectorObjectiveSpawnTime); }, {HasSpecialSpawnRules()});
    rules.Add<class DynamiteBoxCellObjectFeature>(
        [&](auto& f) {
            // The list for RichSeekerTarget has eight numbers to go with this.
            f.MaxHealth = 8;
            f.ReleaseTime = Ms(s.DynamiteBoxReleaseDelay);
            f.ExplodeDelay = Ms(s.DynamiteBoxExplodeDelay);
            f.ExplodeInterval = Ms(s.DynamiteBoxExplodeInterval);
            // The shake takes the delay and the interval of the explosions, so the two stay in
            // step whatever the settings say.
            f.ShakeDelay = Ms(s.DynamiteBoxExplodeDelay);
            f.ShakeInterval = Ms(s.DynamiteBoxExplodeInterval);
        },
        {MayBeGoal({{Record<class DynamiteBarrelCellObjectData>()}}), CollectNObjects(),
         SomeAreGoals({Record<class DynamiteBarrelCellObjectData>()}), Tapable(), TapableOnDrag(), Group('A'),
         SeekerTarget(4, 24), RichSeekerTarget({61, 60, 60, 60, 60, 60, 60, 60})});
    // A goal counts the barrels, and the box above names them in its goal traits.
    rules.Add<class DynamiteBarrelCellObjectFeature>({CollectNObjects(), HasSpecialSpawnRules()});
}

[[clang::minsize]] void AddPotsAndClocks(FeatureTable& rules, const RulesSettings& s) {
    // A basket's record needs a health and the grass inside it, so the list is built by hand. It
    // runs from 1 to 3, and its last entry, the full basket, is the one that is put first in
    // Emits.
    Records baskets;
    for (int health = 1; health <= 3; ++health)
        baskets.push_back(Record<class BasketWithIvyCellObjectData>(health, Record<class GrassCellObjectData>(1)));
    // One record serves for both arguments of Emits: a pot with its full health of 2 and a purple
    // tile with 1 inside.
    const auto flowerPot = Record<class FlowerPotCellObjectData>(2, Record<class PurpleTileCellObjectData>(1));

    rules.Add<class FlowerPotCellObjectFeature>(
        [&](auto& f) {
            f.MaxHealth = 2;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
            f.CenterDelay = Ms(s.FlowerPotSpawnCenterDelay);
            f.SpawnDelay = Ms(s.FlowerPotSpawnDelay);
            f.StartSpawnDelay = Ms(s.FlowerPotStartSpawnDelay);
            f.OffsetPattern = CellOffsetsOf(s.FlowerPotOffsetPatternWithChunks);
            // The pot leaves the same tile that its record contains. The first AllAreGoals and
            // LeavesBehind name it too, so a goal for purple tiles takes account of the pots.
            f.CellObjectPattern = Record<class PurpleTileCellObjectData>(1);
        },
        {MayBeGoal({{Record<class FlowerPotCellObjectData>()}}),
         AllAreGoals({Record<class PurpleTileCellObjectData>(1)}),
         AllAreGoals({Record<class FlowerPotCellObjectData>()}), Tapable(), Group('G'), Swappable(), Shakable(),
         Emits({flowerPot}, {{flowerPot}}), LeavesBehind("PurpleTile"), SeekerTarget(8, 31),
         RichSeekerTarget({56, 55})});
    rules.Add<class BasketWithIvyCellObjectFeature>(
        [&](auto& f) {
            // Must equal the end of the loop above, since baskets.back() stands for the undamaged
            // basket.
            f.MaxHealth = 3;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
            f.CenterDelay = Ms(s.BasketWithIvySpawnCenterDelay);
            f.SpawnDelay = Ms(s.BasketWithIvySpawnDelay);
            f.StartSpawnDelay = Ms(s.BasketWithIvyStartSpawnDelay);
            f.OffsetPattern = CellOffsetsOf(s.BasketWithIvyOffsetPatternWithChunks);
            // Grass with 1, as in each of the basket records and in the first AllAreGoals.
            f.CellObjectPattern = Record<class GrassCellObjectData>(1);
        },
        {MayBeGoal({baskets}), AllAreGoals({Record<class GrassCellObjectData>(1)}), AllAreGoals(baskets), Tapable(),
         Group('G'), Swappable(), Shakable(), Emits({baskets.back()}, {baskets}), LeavesBehind("Grass"),
         SeekerTarget(8, 31), RichSeekerTarget({51, 50, 49})});
    rules.Add<class DiscoBallCellObjectFeature>(
        [&](auto& f) {
            // The field is called Health here and in the clock below, not MaxHealth. Both goal
            // traits take the records up to this 2, while Emits takes only the full one.
            f.Health = 2;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
        },
        {MayBeGoal({RecordsUpTo<class DiscoBallCellObjectData>(2)}),
         AllAreGoals(RecordsUpTo<class DiscoBallCellObjectData>(2)), SeekerTarget(8, 31), RichSeekerTarget({51, 50}),
         Tapable(), TapableOnDrag(), Group('G'), Swappable(), Shakable(),
         Emits({Record<class DiscoBallCellObjectData>(2)}, {{Record<class DiscoBallCellObjectData>(2)}})});
    // Close to the disco ball above, with the same health and group, but it blocks swaps where the
    // ball can be swapped, and it has a delay for switching grades.
    rules.Add<class ClockWithBirdCellObjectFeature>(
        [&](auto& f) {
            f.Health = 2;
            f.ReleaseTime = Ms(s.ClockWithBirdDeathDuration);
            f.GradeSwitchDelay = Ms(s.ClockWithBirdGradeSwitchDelay);
        },
        {MayBeGoal({RecordsUpTo<class ClockWithBirdCellObjectData>(2)}),
         AllAreGoals(RecordsUpTo<class ClockWithBirdCellObjectData>(2)), SeekerTarget(8, 31),
         RichSeekerTarget({50, 57, 57}), Tapable(), TapableOnDrag(), Group('G'), SwapBlocker(), Shakable(),
         Emits({Record<class ClockWithBirdCellObjectData>(2)}, {{Record<class ClockWithBirdCellObjectData>(2)}})});
    // This is the tile that flower pots leave behind. It lies on the lower layer, and group 'I'
    // allows pieces, boxes and machines in the cell, but no second tile.
    rules.Add<class PurpleTileCellObjectFeature>(
        {MayBeGoal({RecordsUpTo<class PurpleTileCellObjectData>(2)}), CollectAllObjects(),
         AllAreGoals(RecordsUpTo<class PurpleTileCellObjectData>(2)), DoNotClean(), Pooling(), Layer(LayerType::Lower),
         Group('I'), SeekerTarget(12, 32, {.LowerPriorityByBonus = true}), RichSeekerTarget({51, 50})});
    rules.Add<class ChineseShopCellObjectFeature>(
        [&](auto& f) {
            f.MaxHealth = 5;
            f.CountSpawn = 3;
            f.ReleaseTime = Ms(s.ChipDeathDuration);
            // The shop spawns bird artifacts, three by CountSpawn. The first AllAreGoals and
            // LeavesBehind name the same element and must change along with this record.
            f.CellObjectPattern = Record<class BirdArtifactCellObjectData>();
        },
        {MayBeGoal({{Record<class ChineseShopCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class BirdArtifactCellObjectData>()}),
         AllAreGoals({Record<class ChineseShopCellObjectData>()}), Tapable(), TapableOnDrag(), Group('A'),
         LeavesBehind("BirdArtifact"), SeekerTarget(6, 26), RichSeekerTarget({61, 60, 59, 58, 57})});
}

[[clang::minsize]] void AddDrillsAndIce(FeatureTable& rules, const RulesSettings& s) {
    rules.Add<class DrillCellObjectFeature>(
        [&](auto& f) {
            f.SetupDelay = Ms(s.DrillSetupDelay);
            f.SetupDelayPerCell = Ms(s.DrillDelayPerCell);
            f.ReleaseTimeout = Ms(s.DrillSettings.ReleaseTimeout);
            // Sets the flight fields from the drill's settings. The lines after it come later, so
            // their values stand.
            SetUpFlight(f, s.DrillSettings);
            f.StartPositionOffset = Decimal(s.DrillSettings.StartPositionOffset);
            f.SpeedCurve = Live(s.DrillSettings.SpeedCurve);
            // The same default as for the basketball field: the drill has no goal traits, only
            // this red chip.
            f.DefaultChipForGoal = GroupOf({Record<ChipCellObjectData>(ColorEnum::Red)});
        },
        {Tapable(), Group('A')});
    rules.Add<class BombStoneKitCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.BombStoneKitDeathDuration);
            f.DelayDestroyBombTime = Ms(s.DelayDestroyStoneBombMs);
            // RichSeekerTarget has five numbers to go with this health.
            f.MaxHealthForBomb = 5;
            // The goal is the piece that the kit releases. As with the lamps, it fills both
            // arguments of SomeAreGoals.
            f.GoalCellObjectData = GroupOf({Record<class BombStoneObjectiveCellObjectData>()});
        },
        {Layer(LayerType::Special), Tapable(), TapableOnDrag(),
         MayBeGoal({{Record<class BombStoneObjectiveCellObjectData>()}}),
         SomeAreGoals({Record<class BombStoneObjectiveCellObjectData>()},
                      {Record<class BombStoneObjectiveCellObjectData>()}),
         Layer(LayerType::Special), Group('F'),
         SeekerTarget(5, 5, {.CellReservationType = CellReservationType::BigObject}),
         RichSeekerTarget({62, 53, 53, 53, 53})});
    rules.Add<class BombStoneObjectiveCellObjectFeature>(
        [&](auto& f) { f.SpawnTime = Ms(s.DamageCollectorObjectiveSpawnTime); }, {HasSpecialSpawnRules()});
    rules.Add<class GrowingIceCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.GrowingIceDeadDuration);
            // With a health of 1 a single record is enough for the goals, and RichSeekerTarget
            // needs one number.
            f.MaxHealthForIceCell = 1;
        },
        {Layer(LayerType::Special), Tapable(), TapableOnDrag(), MayBeGoal({{Record<class GrowingIceCellObjectData>()}}),
         AllAreGoals({Record<class GrowingIceCellObjectData>()}), Layer(LayerType::Special), Group('G'),
         SeekerTarget(12, 32, {.CellReservationType = CellReservationType::BigObject}), RichSeekerTarget({50})});
    // The goal names the target object, not the bar. That object has its own entry further down,
    // after the box with the gem.
    rules.Add<class ColorBarCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.ColorBarReleaseDelay); },
        {MayBeGoal({{Record<class ColorBigBoxTargetCellObjectData>()}}), CollectAllObjects(),
         SomeAreGoals({Record<class ColorBigBoxTargetCellObjectData>()}), Group('A'), Tapable(), TapableOnDrag(),
         SeekerTarget(5, 25), RichSeekerTarget({62, 60, 60, 60, 60, 60, 60, 60, 60})});
    rules.Add<class BoxWithGemCellObjectFeature>(
        [&](auto& f) { f.ReleaseTime = Ms(s.BoxWithGemDeathDuration); },
        {Tapable(), Swappable(), Shakable(), MayBeGoal({{Record<class BoxWithGemCellObjectData>()}}),
         SomeAreGoals({Record<class BoxWithGemCellObjectData>()}),
         Emits({Record<class BoxWithGemCellObjectData>()}, {{Record<class BoxWithGemCellObjectData>()}}), Group('G'),
         SeekerTarget(8, 28), RichSeekerTarget({51, 52})});
    rules.Add<class ColorBigBoxTargetCellObjectFeature>({CollectNObjects(), HasSpecialSpawnRules()});
    // The fields and the kinds of traits are those of the shredder, with times and seeker numbers
    // of its own.
    rules.Add<class CoinMakerCellObjectFeature>(
        [&](auto& f) {
            f.ReleaseTime = Ms(s.CoinMakerDeathDuration);
            f.SlaveReleaseTime = Ms(s.CoinMakerDamageDuration);
        },
        {MayBeGoal({{Record<class CoinMakerCellObjectData>()}}), CollectAllObjects(),
         AllAreGoals({Record<class CoinMakerCellObjectData>()}), Group('A'), TapableOnDrag(), Tapable(),
         SeekerTarget(7, 27), RichSeekerTarget({60, 61})});
    // Dies with the delay of grass, so tuning grass also changes the chains. It belongs to the
    // same group 'E', but has only the record with 1 where grass goes up to 3.
    rules.Add<class IronChainCellObjectFeature>(
        [&](auto& f) { f.DelayDie = Ms(s.GrassDieDelay); },
        {Tapable(), TapableOnDrag(), SwapBlocker(), SeekerTarget(12, 32), Shakable(true, false), Pooling(),
         MayBeGoal({{Record<class IronChainCellObjectData>(1)}}),
         AllAreGoals({Record<class IronChainCellObjectData>(1)}), CollectAllObjects(),
         AllAreGoals({Record<class IronChainCellObjectData>(1)}), Group('E'), SeekerTarget(12, 32),
         RichSeekerTarget({50})});
}

/// New elements must be added at the end of this function.
[[clang::minsize]] void AddNewest(FeatureTable& rules, const RulesSettings& s) {
    // The goal is the parcel, so the conveyor itself is never counted. It has no group, and
    // neither does the parcel's entry below.
    rules.Add<class ConveyorCellObjectFeature>(
        [&](auto& f) {
            f.MoveTime = Ms(s.ConveyorMoveTime);
            f.ReleaseTime = Ms(s.ConveyorReleaseTime);
            f.GoalCellObjectData = GroupOf({Record<class ConveyorParcelObjectiveCellObjectData>()});
        },
        {Tapable(), TapableOnDrag(), SwapBlocker(), SeekerTarget(12, 32), RichSeekerTarget({61, 60, 1}),
         Shakable(true, false), Pooling(), MayBeGoal({{Record<class ConveyorParcelObjectiveCellObjectData>()}}),
         SomeAreGoals({Record<class ConveyorParcelObjectiveCellObjectData>()},
                      {Record<class ConveyorParcelObjectiveCellObjectData>()})});
    rules.Add<class ConveyorParcelCellObjectFeature>(
        [&](auto& f) { f.SpawnTime = Ms(s.DamageCollectorObjectiveSpawnTime); }, {HasSpecialSpawnRules()});
    // The hive and its projectile are registered together or not at all. As they come last,
    // leaving them out doesn't move another entry of these functions.
    if (s.Has(RareElement::BeeHive)) {
        AddBeeHive<BeeHiveCellObjectFeature>(rules, s);
        // Takes the model of the bird artifact's projectile, just as the hive takes the model of
        // the artifact.
        rules.Add<class BeeProjectileCellObjectFeature>(
            [&](auto& f) { f.BeeProjectileCellObjectModel = s.BirdArtifactProjectile; });
    }
}

} // namespace

// The order of these calls is the order in which the features enter the table, so swapping two
// calls or putting a new one in between would move entries that already exist. Elements that
// belong together may be far apart for that reason: the bird artifact is in the third group, and
// the bee hive, made by the same template, is in the last.
void AddMechanisms(FeatureTable& rules, const RulesSettings& s) {
    AddGrassAndMailBoxes(rules, s);
    AddCoinsAndNuts(rules, s);
    AddBoxesWithTargets(rules, s);
    AddFridgesAndSafes(rules, s);
    AddBulletsAndNotifications(rules);
    AddShreddersAndCannons(rules, s);
    AddLampsAndDynamite(rules, s);
    AddPotsAndClocks(rules, s);
    AddDrillsAndIce(rules, s);
    // Must stay between the ice and the newest elements, so that additions to AddNewest don't move
    // the bank's entries.
    AddBank(rules, s);
    AddNewest(rules, s);
}

} // namespace Puzzle::Match3
